// The built-in emotes.
#pragma once

#include "objects/animation.h"

#include <array>

constexpr i32 kEmotes = 27;
extern const std::array<const u8 *, kEmotes> kBattleEmotes; // a clip each, as the disc's are when unpacked
