// What makes a second. Battles compute a frame in two vertical blanks, menus one in each.
#pragma once

#include "core/real.h"
#include "platform/types.h"

constexpr i32 kFramesPerSecond = 30;
constexpr i32 kBlanksPerSecond = 60;
constexpr Real kSecondsPerFrame = Real::fromBits(0x3D088888);
