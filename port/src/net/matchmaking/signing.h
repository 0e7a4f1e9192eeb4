// Requests to the matchmaking service that prove that an official release has sent them.
#pragma once

#include "platform/types.h"

#include <optional>
#include <string>

// What this build signs with. Empty: nothing is signed, and the service may refuse some requests.
extern const char *gSigningKey;

// What is signed. The time is that of the service, in seconds since 1970.
std::string Sign_Canonical(const char *method, const std::string &path, i32 release, i64 time, const std::string &body);

bool Sign_HasKey();
std::optional<std::string> Sign_Request(const char *method, const std::string &path, i32 release, i64 time,
                                        const std::string &body);

// Prints what another implementation can be compared with.
void Sign_SelfTest();
