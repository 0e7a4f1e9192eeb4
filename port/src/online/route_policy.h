// The database service runs in two projects, and a signed document, the route policy, says which one is in use and who
// must update before he plays online.
#pragma once

#include "online/version.h"
#include "platform/types.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace klxroute {

inline constexpr std::size_t kLongestDocument = 8192;

struct Endpoint {
    const char *name; // what a policy calls the project
    const char *base; // https://host, with a port if it isn't the usual one
    const char *key;  // says which program asks; no secret

    std::string host() const; // without the port
};
Endpoint endpoints(i32 project);

struct Policy {
    u64 epoch = 1;
    u64 issuedAt = 0, expiresAt = 0; // seconds since 1970
    i32 project = 0;
    i32 capability = 1;
    bool isValid = false;
    bool requiresUpdate = false;
    std::string minimum = kOwnVersion;
};

// Takes a document only when the project's key has signed it, it holds now, and it isn't older than the held one. Else
// it leaves `out` as it is.
bool decode(std::string_view document, u64 now, const Policy &held, Policy *out);

// Whether a signalling command opens or looks for a room or a match.
bool admission(std::string_view command);

} // namespace klxroute

// The newest document. The caller waits for it as long as `goesOn` says true.
std::optional<std::string> Update_FetchOnlineRoute(std::function<bool(i64 received)> goesOn);
