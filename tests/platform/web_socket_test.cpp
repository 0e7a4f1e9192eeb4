/*
 * Connects VoiceWs and WebSocket to small servers inside the test, some of them well behaved and
 * others broken, silent or slow. Sending and receiving go through queues, so a test can send
 * before the connection is open and afterwards see what arrived, what was dropped and whether the
 * connection failed. A server's function mostly ends by waiting in receive() or read(), which
 * keeps the connection open until the client leaves.
 */
#include "platform/voice_ws.h"

#include "platform/web_socket_frames.h"
#include "tests/hostile/outside.h"
#include "tests/platform/threads.h"
#include "tests/platform/web_server.h"

#include <gtest/gtest.h>

namespace {

using namespace std::chrono_literals;

std::string next(WebSocket &socket)
{
    std::optional<WebSocketMessage> message;
    // Asks for a message before it looks at the state, so what arrived ahead of a failure is still
    // handed out. Running out of patience also gives "failed".
    comesTrue([&] { return (message = socket.receive()) || socket.state() == WebSocket::kFailed; });
    return message ? (message->isBinary ? "binary:" : "text:") + message->bytes : "failed";
}

void echo(WebClient &client)
{
    client.acceptSocket();
    while (const std::optional<WebClient::Message> message = client.receive())
        client.send(message->bytes, message->isBinary);
}

TEST(WebSockets, MessagesGoBothWaysWithAndWithoutTls)
{
    const TestCertificate certificate;
    certificate.trust();
    // The cast gives both entries the same type, which the list in braces needs.
    for (const TestCertificate *used : {&certificate, static_cast<const TestCertificate *>(nullptr)}) {
        WebServer server(echo, used);
        // Declared before the socket, whose callback counts here, so that it outlives it.
        std::atomic<i32> wakes = 0;
        VoiceWs socket(
            server.url("/v4/room?x=1"), "key", -3, "A b", true,
            [](void *user) { ++*static_cast<std::atomic<i32> *>(user); }, &wakes);
        const std::string longest(WebSocket::kLongestMessage, 'l');
        socket.send("before it is open", false);
        socket.send(longest, true);
        // One byte too long: it is left out without harm to the connection, so the next answer
        // after the longest message is the empty text.
        socket.send(longest + "x", true);
        socket.send("", false);
        EXPECT_EQ(next(socket), "text:before it is open");
        EXPECT_EQ(next(socket), "binary:" + longest);
        EXPECT_EQ(next(socket), "text:");
        EXPECT_EQ(socket.state(), WebSocket::kOpen);
        // One wake for each message received; opening the connection adds none.
        EXPECT_EQ(wakes, 3);

        WebRequest request = server.requests().at(0);
        EXPECT_EQ(request.path, "/v4/room?x=1");
        EXPECT_EQ(request.headers["authorization"], "Bearer key");
        EXPECT_EQ(request.headers["x-klx-seat"], "-3");
        EXPECT_EQ(request.headers["x-klx-name"], "A%20b");
    }
}

TEST(WebSockets, WithoutATokenNoneIsSent)
{
    WebServer server(echo);
    VoiceWs socket(server.url(), "", 0, "");
    ASSERT_TRUE(comesTrue([&] { return socket.state() == WebSocket::kOpen; }));
    WebRequest request = server.requests().at(0);
    EXPECT_FALSE(request.headers.contains("authorization"));
    // Unlike the token, an empty name is still sent, as a header without a value.
    EXPECT_EQ(request.headers.at("x-klx-name"), "");
}

TEST(WebSockets, WhatServersSendIsPutTogetherOrRefused)
{
    const std::string longest(WebSocket::kLongestReceived, 'l');
    const struct {
        const char *name;
        std::function<void(WebClient &)> send;
        std::vector<std::string> heard;
    } cases[] = {
        {"fragments with a sign between them",
         [](WebClient &client) {
             // The high bit of the first byte marks the last fragment and the low four bits give
             // the kind, 0 being a continuation. The sign in the middle must neither end the
             // message nor get into it.
             client.sendFrame(0x02, "a");
             client.sendFrame(0x00, "b");
             client.sendFrame(0x89, "sign");
             client.sendFrame(0x80, "c");
             client.send("next");
         },
         {"binary:abc", "text:next"}},
        {"the longest message, and one too long",
         [&](WebClient &client) {
             client.send(longest);
             client.send(longest + "x");
         },
         {"text:" + longest, "failed"}},
        {"fragments too long together",
         [&](WebClient &client) {
             // Each fragment is within the limit, but together they are one byte over it, so the
             // sum has to be checked.
             client.sendFrame(0x01, longest);
             client.sendFrame(0x80, "x");
         },
         {"failed"}},
        {"the end of nothing", [](WebClient &client) { client.sendFrame(0x80, "x"); }, {"failed"}},
        {"an unknown kind", [](WebClient &client) { client.sendFrame(0x83, "x"); }, {"failed"}},
        {"reserved bits", [](WebClient &client) { client.sendFrame(0xC1, "x"); }, {"failed"}},
        {"a message and a goodbye",
         [](WebClient &client) {
             client.send("last");
             // The literal is split because the b of "bye" would otherwise be read as another
             // digit of \xE8.
             client.sendFrame(0x88, "\x03\xE8"
                                    "bye");
         },
         {"text:last", "failed"}},
        {"a length beyond all memory",
         [](WebClient &client) { client.write("\x82\x7F\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF"); },
         {"failed"}},
        {"closed in the middle",
         [](WebClient &client) {
             // Announces five bytes and sends four, so the end comes inside a frame.
             client.write("\x81\x05half");
             client.end();
         },
         {"failed"}},
    };
    for (const auto &server : cases) {
        SCOPED_TRACE(server.name);
        WebServer running([&](WebClient &client) {
            client.acceptSocket();
            server.send(client);
            // Holds the connection open, so that a failure comes from what was sent and not from
            // the server leaving.
            client.receive();
        });
        VoiceWs socket(running.url(), "", 0, "");
        for (const std::string &expected : server.heard)
            EXPECT_EQ(next(socket), expected);
    }
}

TEST(WebSockets, WhoIsNoWebSocketServerIsLeft)
{
    const std::function<void(WebClient &)> answers[] = {
        [](WebClient &client) { client.answer(200, "<html>"); },
        [](WebClient &) {},
        [](WebClient &client) {
            // The status is right and just the key's answer is wrong. The read() then waits for
            // the client to leave by itself.
            client.write("HTTP/1.1 101 Yes\r\nSec-WebSocket-Accept: wrong\r\n\r\n");
            client.read();
        },
        [](WebClient &client) {
            // A greeting without end: the loop stops only once the client has given up and the
            // write fails.
            while (client.write("HTTP/1.1 101 Yes ")) {
            }
        },
    };
    for (const auto &answer : answers) {
        WebServer server(answer);
        VoiceWs socket(server.url(), "", 0, "");
        EXPECT_TRUE(comesTrue([&] { return socket.state() == WebSocket::kFailed; }));
        // One request shows that a failed connection isn't tried again.
        EXPECT_EQ(server.requests().size(), 1u);
    }
}

TEST(WebSockets, SurviveWhateverServersGreetWith)
{
    Outside outside;
    WebServer server([&](WebClient &client) {
        // The answer has to fit the key of this very request, or even an unchanged greeting would
        // be refused.
        const std::string &key = client.request().headers.at("sec-websocket-key");
        client.write(outside.change("HTTP/1.1 101 Yes\r\nUpgrade: websocket\r\nSec-WebSocket-Accept: " +
                                    WebSocket_KeyAnswer(key) + "\r\n\r\n\x81\2hi"));
    });
    u32 greeted = 0;
    tryHostile(20, [&] {
        VoiceWs socket(server.url(), "", 0, "");
        greeted += next(socket) == "text:hi";
    });
    // At least one greeting must come through, or the test would pass with a client that refuses
    // everything.
    EXPECT_GT(greeted, 0u);
}

TEST(WebSockets, KeysStaySecretAndWhole)
{
    WebServer server(echo);
    // Both addresses lead to this server, so an empty list of requests at the end means that the
    // key was held back, not that nobody listened.
    const std::string here = "127.0.0.1:" + std::to_string(server.port()),
                      elsewhere = "0.0.0.0:" + std::to_string(server.port()); // as far as the program can tell
    const std::pair<std::string, const char *> cases[] = {{"http://" + elsewhere, "key"}, // in the clear
                                                          {"ws://" + here, "key"},
                                                          {"file:///dev/zero", "key"},
                                                          {server.url(), "key\r\nX-KLX-Seat: 0"}};
    for (const auto &[address, key] : cases) {
        VoiceWs socket(address, key, 1, "");
        EXPECT_TRUE(comesTrue([&] { return socket.state() == WebSocket::kFailed; }, 500ms)) << address;
    }
    EXPECT_TRUE(server.requests().empty());
}

TEST(WebSockets, ASilentServerIsAskedForASignAndThenLeft)
{
    WebServer living([](WebClient &client) {
        // This server answers pings inside receive(), while the dead one below reads them and
        // stays silent.
        client.acceptSocket();
        client.receive(); // gives signs
    });
    WebServer dead([](WebClient &client) {
        client.acceptSocket();
        while (!client.read().empty()) {
        }
    });
    WebSocket alive({.url = living.url(), .silenceLimit = 300});
    WebSocket lost({.url = dead.url(), .silenceLimit = 300});
    EXPECT_TRUE(comesTrue([&] { return lost.state() == WebSocket::kFailed; }));
    // The living connection has to outlast its own limit too, not just the moment at which the
    // other one failed.
    std::this_thread::sleep_for(400ms);
    EXPECT_EQ(alive.state(), WebSocket::kOpen);
}

// Before the connection is open, everything waits.
class WaitingMessages : public testing::Test {
protected:
    // The request has been read by now, but the greeting is held back until isOpen, so the client
    // stays in kConnecting and its messages pile up.
    WebServer server{[this](WebClient &client) {
        while (!isOpen)
            std::this_thread::sleep_for(1ms);
        echo(client);
    }};
    std::atomic<bool> isOpen = false;
};

TEST_F(WaitingMessages, OldSoundIsDropped)
{
    VoiceWs socket(server.url(), "", 0, "");
    socket.send("too old", true);
    std::this_thread::sleep_for(200ms);
    for (i32 i = 0; i < 9; i++)
        socket.send(std::to_string(i), true);
    // After the pause come 9 sounds and 57 texts, 66 messages in all. 64 arrive: the sounds 1 to 8
    // and 56 texts. Sound 0 and one text are missing, as is "too old".
    for (i32 i = 8; i < 65; i++)
        socket.send("text", false);
    isOpen = true;
    for (i32 i = 1; i < 9; i++)
        EXPECT_EQ(next(socket), "binary:" + std::to_string(i));
    for (i32 i = 8; i < 64; i++)
        EXPECT_EQ(next(socket), "text:text");
    // Losing messages leaves this connection open, as it wasn't made reliable.
    EXPECT_TRUE(socket.state() == WebSocket::kOpen && !socket.receive());
}

TEST_F(WaitingMessages, AReliableConnectionFailsRatherThanLoseOne)
{
    VoiceWs socket(server.url(), "", 0, "", true);
    // 2048 messages may wait. The next one would mean a loss, which a reliable connection answers
    // by failing.
    for (i32 i = 0; i < 2048; i++)
        socket.send("x", true);
    EXPECT_EQ(socket.state(), WebSocket::kConnecting);
    socket.send("x", true);
    EXPECT_EQ(socket.state(), WebSocket::kFailed);
    // Lets the server's thread out of its loop, which would otherwise go on sleeping.
    isOpen = true;
}

TEST_F(WaitingMessages, AConnectionCanBeGivenUpWhileItIsMade)
{
    const auto start = std::chrono::steady_clock::now();
    {
        // One socket waits for the greeting, the other still for its connection. Both are
        // destroyed at the end of the block, and neither may sit out a time limit there.
        VoiceWs greeting(server.url(), "", 0, ""), connecting("https://192.0.2.1/", "", 0, "");
        std::this_thread::sleep_for(50ms);
    }
    EXPECT_LT(std::chrono::steady_clock::now() - start, 1s);
    isOpen = true;
}

TEST(WebSockets, AReceiverWhoDoesNotReadLosesTheOldestOrTheConnection)
{
    WebServer server([](WebClient &client) {
        client.acceptSocket();
        // Sends 2049 messages, 0 to 2048, one more than a reliable connection keeps for a reader
        // who doesn't come.
        for (i32 i = 0; i <= 2048; i++)
            client.send(std::to_string(i));
        client.receive();
    });
    VoiceWs lossy(server.url(), "", 0, ""), reliable(server.url(), "", 0, "", true);
    EXPECT_TRUE(comesTrue([&] { return reliable.state() == WebSocket::kFailed; }));
    // What was received before the failure can still be read, from the oldest on.
    EXPECT_EQ(next(reliable), "text:0");
    // Nothing shows from outside when the lossy one has taken in everything, so this gives it
    // time. Its last 64 messages remain, and 2048 - 64 + 1 = 1985 is the first of them.
    std::this_thread::sleep_for(300ms);
    EXPECT_EQ(next(lossy), "text:1985");
    EXPECT_EQ(lossy.state(), WebSocket::kOpen);
}

} // namespace
