// Requests to the services and signing in. The client's thread waits for them; when the client closes, they end at
// once.
#pragma once

#include "online/json.h"

#include <string>

namespace signalling {

extern i32 lastHttpStatus; // 0 when no complete answer came

struct ServiceRequest {
    std::string path;
    online::json body;
    bool authorize = false;     // with `bearer`, else with the active project's access token
    bool quick = false;         // gives up within a second
    const char *host = nullptr; // the service's address; null: the active project's, which also gets its key
    std::string bearer = {};
    bool outlivesClient = false; // is sent and answered even while the client closes
};

// False unless it succeeded. The answer may say why.
bool http(const ServiceRequest &request, online::json &answer);

// Make sure that there is an access token, of the active project and of the worker service.
bool authenticate();
bool cloudAuthenticate();

} // namespace signalling
