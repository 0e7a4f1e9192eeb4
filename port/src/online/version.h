// The versions of releases: two to four numbers, and perhaps a release of that version with its own second number, as
// in 0.1.39.6-R3. The setup program uses this, too.
#pragma once

#include "core/version.h"
#include "platform/types.h"

#include <array>
#include <compare>
#include <optional>
#include <string>
#include <string_view>

struct ReleaseVersion {
    std::array<i32, 4> parts;
    i32 release, subRelease; // 0: none

    auto operator<=>(const ReleaseVersion &) const = default;
};

std::optional<ReleaseVersion> UpdateVer_Parse(std::string_view text);

// -1 when the first is older, 0 when both are the same, 1 when it is newer.
inline constexpr i32 kNoVersion = -2; // one of the texts isn't one
i32 UpdateVer_Compare(std::string_view first, std::string_view second);

std::string UpdateVer_Display(std::string_view text); // as players know it
