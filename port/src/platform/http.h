// Requests to web services. The caller's thread waits for the answer, so the game thread never asks.
#pragma once

#include "platform/types.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

struct HttpRequest {
    std::string url;
    std::vector<std::string> headers = {}; // "Name: value"

    // Sent with POST. Without one it is a GET, and only that one follows redirects, though never from https to http.
    std::optional<std::string> body = {};
    const char *agent = "Klexane";

    // In milliseconds; 0 for none.
    i32 connectLimit = 10'000;
    i32 silenceLimit = 20'000; // without anything that comes or goes, once connected
    i32 totalLimit = 0;

    i64 sizeLimit = 1 << 20; // of the answer's body

    // Where the body goes. Then every status but 200 is a failure, and after a failure there is no file.
    std::string file = {};

    // Asked many times a second, with what has arrived of the body. The request ends when it says false.
    std::function<bool(i64 received)> goesOn = {};
};

enum HttpStatus : i32 { kHttpOk = 200, kHttpUnauthorized = 401, kHttpNotFound = 404, kHttpTooManyRequests = 429 };

struct HttpAnswer {
    enum Outcome { kComplete, kFailed, kTooLong, kStopped };
    Outcome outcome = kFailed;
    i32 status = 0;       // any counts as an answer; 0 if there was none
    bool wasSent = false; // the service may have worked it off, whatever came back
    std::string body;     // as far as it came, within the limit
    std::string error;    // why it isn't complete
};

HttpAnswer Http_Ask(const HttpRequest &request);

bool Url_IsHttp(const std::string &url); // whether it begins with http:// or https://
