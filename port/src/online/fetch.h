// Loads small texts and releases from the web. The caller's thread waits.
#pragma once

#include "platform/types.h"

#include <functional>
#include <optional>
#include <string>

// Nothing unless the whole text came and has at most so many bytes. It ends early when `goesOn`, which is asked many
// times a second, says false.
std::optional<std::string> http_get(const std::string &url, i64 limit, const char *accept = nullptr,
                                    std::function<bool(i64 received)> goesOn = {});

// After a failure there is no file.
bool Http_GetFile(const std::string &url, const std::string &path, i64 limit);
