// How each banner comes and goes.
#pragma once

#include "core/real.h"
#include "platform/types.h"

#include <span>

// A light that runs over the letters.
enum HudNoticeLight : u8 { kNoLight, kLightEnters, kLightShakes, kLightLeaves };

struct HudNoticeStep {
    Real seconds, from, to;
    void (*show)(Real value); // null holds the picture
    HudNoticeLight light = kNoLight;
    bool waitsForEchoes = false;
};

struct HudNotice {
    static constexpr i32 kWhole = -1, kRowHeight = 64;
    static constexpr i32 kNoVoice = -1, kAnyVoice = -2; // the latter: one of those for a knock-out

    i32 tex;
    i32 row; // of a picture that holds two banners
    i32 y;
    i32 voice;
    bool isMasked;
    u8 light[3];
    std::span<const HudNoticeStep> steps;
};

constexpr i32 kHudNotices = 9;
extern const HudNotice kHudNotice[kHudNotices];
