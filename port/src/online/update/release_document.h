// Reads what the release service says of a release. The document stays as it came: a value is the text that begins with
// it, and an empty text is a value that isn't there.
#pragma once

#include "platform/types.h"

#include <optional>
#include <string>
#include <string_view>

// A member of the object that the text begins with.
std::string_view js_get(std::string_view object, std::string_view key);

// Nothing when the text doesn't begin with a string.
std::optional<std::string> js_string(std::string_view text);

// One of the files that belong to a release. What the service doesn't say is empty.
struct UpdateAsset {
    std::string url;
    i64 size = 0;
    std::string sha256; // in hexadecimal digits
};

UpdateAsset js_asset(std::string_view document, std::string_view name);
