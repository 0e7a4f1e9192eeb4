/*
 * Turns a token, a seat and a name into the request headers of a WebSocket and leaves the rest to
 * the base class.
 */
#include "platform/voice_ws.h"

#include <cstdio>

namespace {

// Percent-encodes all but ASCII letters and digits, byte by byte, so the name can't bring a line
// break into its header: "a b" becomes "a%20b".
std::string escaped(const std::string &name)
{
    std::string text;
    // Unsigned, since a negative char would be widened to eight hex digits.
    for (const unsigned char letter : name) {
        const bool isPlain =
            (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z') || (letter >= '0' && letter <= '9');
        // The rest is zero, so a plain letter is already a whole string.
        char code[4] = {static_cast<char>(letter)};
        if (!isPlain)
            std::snprintf(code, sizeof(code), "%%%02X", letter);
        text += code;
    }
    return text;
}

std::vector<std::string> headers(const std::string &token, i32 seat, const std::string &name)
{
    std::vector<std::string> list = {"X-KLX-Seat: " + std::to_string(seat), "X-KLX-Name: " + escaped(name)};
    if (!token.empty())
        list.insert(list.begin(), "Authorization: Bearer " + token);
    return list;
}

} // namespace

VoiceWs::VoiceWs(const std::string &url, const std::string &token, i32 seat, const std::string &name, bool isReliable,
                 void (*callback)(void *user), void *user)
    : WebSocket({.url = url,
                 .headers = headers(token, seat, name),
                 .agent = "KLX-Voice/1",
                 .isReliable = isReliable,
                 .callback = callback,
                 .user = user})
{
}
