// The frames that a WebSocket connection consists of (RFC 6455), as a client writes and reads them.
#pragma once

#include "platform/types.h"

#include <optional>
#include <string>
#include <string_view>

enum class WebSocketKind : u8 { kMore = 0, kText = 1, kBinary = 2, kClose = 8, kPing = 9, kPong = 10 };

struct WebSocketContent {
    WebSocketKind kind;
    std::string bytes;
};

std::string WebSocket_Frame(WebSocketKind kind, std::string_view bytes);

// Puts messages together from what arrives.
class WebSocketReader {
public:
    explicit WebSocketReader(std::size_t longestMessage) : longest_(longestMessage) {}

    void add(const char *bytes, std::size_t count) { waiting_.append(bytes, count); }

    // The next whole message or control frame. Nothing when more has to arrive, or when the other side has broken the
    // rules, after which nothing comes any more.
    std::optional<WebSocketContent> next();
    bool isBroken() const { return isBroken_; }

private:
    struct Frame {
        bool isLast;
        WebSocketKind kind;
        std::string bytes;
    };
    std::optional<Frame> nextFrame();
    bool isAllowed(const Frame &frame) const;

    std::size_t longest_;
    std::string waiting_;
    std::optional<WebSocketContent> message_; // whose end hasn't arrived
    bool isBroken_ = false;
};

// The opening of a connection: the request for a random key, and the answer that proves that the server has read it.
std::string WebSocket_Key();
std::string WebSocket_KeyAnswer(const std::string &key);
