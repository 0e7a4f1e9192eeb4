// A fighter's portrait, and where his head and face are in it.
#pragma once

#include "text/picture.h"

#include <optional>
#include <string>

constexpr i32 kPortraitWidth = 256, kPortraitHeight = 512;

// From a disc file. Without pixels when that is damaged.
RgbaPicture Portrait_Decode(const std::string &file);

struct PortraitLook {
    float headX, headY, headSize; // a square
    float faceX, faceY;
    float colour[3]; // which he wears most, 0 to 1
};
PortraitLook Portrait_Look(const RgbaPicture &portrait);
