/*
 * Carries records over a WebSocket, one binary message for each. Entering a room opens the socket,
 * and sending or receiving works only after that. The socket's callback rings the wake object,
 * which ends the game thread's short wait. Errors end in fail, where the first reason stands.
 */
#include "peer/tag/web_transport.h"

#include "core/version.h"

#include <array>
#include <openssl/rand.h>

static std::string newCode()
{
    constexpr std::string_view kLetters = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";

    std::array<u8, 6> random;
    if (RAND_bytes(random.data(), random.size()) != 1)
        return "";
    std::string code;
    // There are 32 letters, which divide 256 evenly, so each is equally likely. A byte of 200
    // gives 200 % 32 = 8, the letter J.
    for (const u8 byte : random)
        code += kLetters[byte % kLetters.size()];
    return code;
}

void TagWeb::enter(const char *code)
{
    const std::string room = code ? code : newCode();
    if (room.empty())
        return fail("Cannot create a secure room code.");
    // A second call does not replace the socket but fails the transport.
    if (!socket_)
        socket_ = std::make_unique<WebSocket>(
            WebSocketSetup{.url = service_ + "/v2/room/" + room,
                           .agent = "KLX-Tag-Team/" KLEXANE_MAIN_VERSION,
                           .isReliable = true,
                           .callback = [](void *transport) { static_cast<TagWeb *>(transport)->wake(); },
                           .user = this});
    else
        fail("Cannot open secure ZUV URAV room.");
}

// What came before the connection's end can still be received, and then that says what has happened.
void TagWeb::send(const TagCommandRecord &record)
{
    if (!socket_ || (socket_->state() == WebSocket::kFailed && !received()))
        return fail("ZUV URAV WebSocket send failed.");
    socket_->send(Ttw_Bytes(record), true);
}

std::optional<TagArrival> TagWeb::receive()
{
    if (!socket_)
        return std::nullopt;
    const bool isOver = socket_->state() == WebSocket::kFailed; // asked first, since more may come until then
    const std::optional<WebSocketMessage> message = socket_->receive();
    // A text message or one of the wrong size gives no record, and below that ends the connection
    // like a lost socket. An empty queue on a living socket is no failure.
    const std::optional<TagCommandRecord> record =
        message && message->isBinary ? Ttw_Receive(message->bytes) : std::nullopt;
    if (record)
        return TagArrival{.record = *record, .milliseconds = message->milliseconds};
    if (message || isOver)
        fail("ZUV URAV connection was lost.");
    return std::nullopt;
}

void TagWeb::wait()
{
    constexpr u64 kLongest = 4;

    // A ring between this test and the wait is not lost, since the wake object remembers it and
    // returns at once.
    if (!received())
        wake_.wait(kLongest);
}

// The service has its own numbers for them.
i32 TagWeb::abilities() const
{
    constexpr i32 kBasic = 3;
    return kBasic;
}
