// The key that everything is signed with that this program accepts of its makers: releases and route policies.
#pragma once

#include <string_view>

extern const char *gReleaseKey; // its public half in 64 hexadecimal digits; zeros: this build has none

bool ReleaseKey_IsThere();

// Without a key nothing is signed. The signature has 128 hexadecimal digits, which no other digit may follow.
bool ReleaseKey_HasSigned(std::string_view message, std::string_view signature);
