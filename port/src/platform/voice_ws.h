// A WebSocket connection that says who connects, as the services for players expect it.
#pragma once

#include "platform/web_socket.h"

class VoiceWs : public WebSocket {
public:
    // An empty token isn't sent; seat and name always are.
    VoiceWs(const std::string &url, const std::string &token, i32 seat, const std::string &name,
            bool isReliable = false, void (*callback)(void *user) = nullptr, void *user = nullptr);
};
