// Requests to the matchmaking service that prove that an official release has sent them.
#pragma once

#include "platform/types.h"

#include <array>
#include <optional>
#include <string>

using Sha256 = std::array<u8, 32>;

// What this build signs with. Empty: nothing is signed, and the service may refuse some requests.
extern const char *gSigningKey;

Sha256 Sign_Sha256(std::string_view data);
Sha256 Sign_Hmac256(std::string_view key, std::string_view data);

// What is signed. The time is that of the service, in seconds since 1970.
std::string Sign_Canonical(const char *method, const std::string &path, i32 release, i64 time, const std::string &body);

bool Sign_HasKey();
std::optional<std::string> Sign_Request(const char *method, const std::string &path, i32 release, i64 time,
                                        const std::string &body);

// Prints what another implementation can be compared with.
void Sign_SelfTest();
