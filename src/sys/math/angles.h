// Pi as the console's game has it: one step below the nearest float.
#pragma once

#include "core/real.h"

constexpr Real kPi = Real::fromBits(0x40490FDA);
constexpr Real kTwoPi = Real::fromBits(0x40C90FDA);
constexpr Real kHalfPi = Real::fromBits(0x3FC90FDA);
