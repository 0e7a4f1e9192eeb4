#include "platform/http.h"

#include "tests/platform/web_server.h"

#include <gmock/gmock.h>

#include <atomic>

namespace {

using testing::HasSubstr;

TEST(Http, APostArrivesAsItIsAndAnyStatusIsAnAnswer)
{
    WebServer server([](WebClient &client) { client.answer(503, "{\"error\":\"busy\"}"); });
    const std::string body(5000, 'x');
    const HttpAnswer answer = Http_Ask({.url = server.url("/v1/quick?a=b"),
                                        .headers = {"Content-Type: application/json", "X-Time: 12"},
                                        .body = body,
                                        .agent = "Tester"});
    EXPECT_EQ(answer.outcome, HttpAnswer::kComplete) << answer.error;
    EXPECT_EQ(answer.status, 503);
    EXPECT_EQ(answer.body, "{\"error\":\"busy\"}");
    const WebRequest request = server.requests().at(0);
    EXPECT_EQ(request.method, "POST");
    EXPECT_EQ(request.path, "/v1/quick?a=b");
    EXPECT_EQ(request.body, body);
    EXPECT_EQ(request.headers.at("content-type"), "application/json");
    EXPECT_EQ(request.headers.at("x-time"), "12");
    EXPECT_EQ(request.headers.at("user-agent"), "Tester");
}

TEST(Http, BadServersHarmNobody)
{
    const struct {
        const char *name;
        WebServer::Answer answer;
        HttpAnswer::Outcome outcome;
        std::string body;
    } cases[] = {
        {"closes", [](WebClient &) {}, HttpAnswer::kFailed, ""},
        {"never answers", [](WebClient &client) { client.read(); }, HttpAnswer::kFailed, ""},
        {"is no web server", [](WebClient &client) { client.write("220 mail\r\n"); }, HttpAnswer::kFailed, ""},
        {"half a text", [](WebClient &client) { client.write("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf"); },
         HttpAnswer::kFailed, "half"},
        {"stops in the middle",
         [](WebClient &client) {
             client.write("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf");
             client.read();
         },
         HttpAnswer::kFailed, "half"},
        {"more than it said",
         [](WebClient &client) { client.write("HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nhalf and more"); },
         HttpAnswer::kComplete, "half"},
        {"endless body",
         [](WebClient &client) {
             client.write("HTTP/1.1 200 OK\r\n\r\n");
             while (client.write(std::string(1000, 'x'))) {
             }
         },
         HttpAnswer::kTooLong, std::string(5000, 'x')},
        {"endless headers",
         [](WebClient &client) {
             client.write("HTTP/1.1 200 OK\r\n");
             while (client.write("More: and more\r\n")) {
             }
         },
         HttpAnswer::kFailed, ""},
        {"a body as long as allowed", [](WebClient &client) { client.answer(200, std::string(5000, 'x')); },
         HttpAnswer::kComplete, std::string(5000, 'x')},
    };
    for (const auto &bad : cases) {
        SCOPED_TRACE(bad.name);
        WebServer server(bad.answer);
        const HttpAnswer answer =
            Http_Ask({.url = server.url(), .silenceLimit = 300, .totalLimit = 3000, .sizeLimit = 5000});
        EXPECT_EQ(answer.outcome, bad.outcome) << answer.error;
        EXPECT_EQ(answer.body, bad.body);
        EXPECT_EQ(answer.error.empty(), bad.outcome == HttpAnswer::kComplete);
    }
}

TEST(Http, OnlyWebAddressesAndWholeHeadersAreSent)
{
    WebServer server([](WebClient &client) { client.answer(200, ""); });
    for (const char *address : {"file:///etc/passwd", "-o/tmp/x", "ftp://127.0.0.1/", "127.0.0.1", ""})
        EXPECT_EQ(Http_Ask({.url = address}).outcome, HttpAnswer::kFailed) << address;
    EXPECT_EQ(Http_Ask({.url = server.url(), .headers = {"Key: a\r\nOther: b"}}).outcome, HttpAnswer::kFailed);
    EXPECT_TRUE(server.requests().empty());
}

TEST(Http, CertificatesAreChecked)
{
    const TestCertificate certificate;
    WebServer server([](WebClient &client) { client.answer(200, "safe"); }, &certificate);
    EXPECT_EQ(Http_Ask({.url = server.url()}).outcome, HttpAnswer::kFailed);
    certificate.trust();
    const HttpAnswer answer = Http_Ask({.url = server.url()});
    EXPECT_EQ(answer.body, "safe") << answer.error;
}

TEST(Http, OnlyAGetFollowsRedirectsAndNeverToSomethingLessSafe)
{
    const TestCertificate certificate;
    certificate.trust();
    WebServer open([](WebClient &client) { client.answer(200, "open"); });
    const std::string openUrl = open.url();
    WebServer server(
        [&openUrl](WebClient &client) {
            const std::map<std::string, std::string> targets = {
                {"/near", "/there"}, {"/open", openUrl}, {"/disk", "file:///etc/passwd"}, {"/round", "/round"}};
            const auto target = targets.find(client.request().path);
            if (target == targets.end())
                client.answer(200, "there");
            else
                client.answer(302, "moved", "Location: " + target->second + "\r\n");
        },
        &certificate);
    EXPECT_EQ(Http_Ask({.url = server.url("/near")}).body, "there");
    const HttpAnswer posted = Http_Ask({.url = server.url("/near"), .body = "x"});
    EXPECT_EQ(posted.status, 302);
    EXPECT_EQ(posted.body, "moved");
    for (const char *path : {"/open", "/disk", "/round"})
        EXPECT_EQ(Http_Ask({.url = server.url(path)}).outcome, HttpAnswer::kFailed) << path;
    EXPECT_TRUE(open.requests().empty());
}

TEST(Http, AFileIsThereWholeOrNotAtAll)
{
    const TestFolder folder;
    const std::string content(3'000'000, 'f'), file = folder / "archive";
    WebServer server([&content](WebClient &client) {
        if (client.request().path == "/missing")
            client.answer(404, "no such file");
        else if (client.request().path == "/half")
            client.write("HTTP/1.1 200 OK\r\nContent-Length: 3000001\r\n\r\n" + content);
        else
            client.answer(200, client.request().path == "/empty" ? "" : content);
    });
    const i64 size = static_cast<i64>(content.size());
    i64 seen = 0;
    const auto watch = [&seen](i64 received) {
        EXPECT_GE(received, seen);
        seen = received;
        return true;
    };
    EXPECT_EQ(Http_Ask({.url = server.url("/all"), .sizeLimit = size, .file = file, .goesOn = watch}).outcome,
              HttpAnswer::kComplete);
    EXPECT_EQ(folder.read("archive"), content);

    for (const char *path : {"/missing", "/half"}) {
        const HttpAnswer answer = Http_Ask({.url = server.url(path), .sizeLimit = size + 1, .file = file});
        EXPECT_EQ(answer.outcome, HttpAnswer::kFailed) << path;
        EXPECT_FALSE(folder.has("archive")) << path;
    }
    EXPECT_EQ(Http_Ask({.url = server.url("/all"), .sizeLimit = size - 1, .file = file}).outcome, HttpAnswer::kTooLong);
    EXPECT_FALSE(folder.has("archive"));
    EXPECT_EQ(Http_Ask({.url = server.url("/empty"), .file = file}).outcome, HttpAnswer::kComplete);
    EXPECT_TRUE(folder.has("archive"));
    EXPECT_EQ(Http_Ask({.url = server.url("/all"), .file = folder / "none/archive"}).outcome, HttpAnswer::kFailed);
}

TEST(Http, ARequestEndsWhenItsOwnerWantsIt)
{
    WebServer server([](WebClient &client) {
        client.write("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf");
        client.read();
    });
    const HttpAnswer answer = Http_Ask({.url = server.url(), .goesOn = [](i64 received) { return received < 4; }});
    EXPECT_EQ(answer.outcome, HttpAnswer::kStopped);
}

} // namespace
