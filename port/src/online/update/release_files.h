// The files that belong to a release, as the release service lists them.
#pragma once

#include "online/json.h"

struct UpdateAsset {
    std::string url;
    i64 size = 0;
    std::string sha256; // in hexadecimal digits
};

// What the service doesn't say is empty.
UpdateAsset js_asset(const online::json &release, const std::string &name);
