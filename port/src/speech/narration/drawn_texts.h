// Texts that the game's font has drawn lately. Each showing has a slot of its own.
#pragma once

#include "platform/types.h"

#include <array>
#include <string>

struct ShownText {
    u64 hash;
    u32 address;
    std::u16string text; // a copy: the game may have freed its own by the time this is spoken
    i32 firstSeen, lastSeen;
    i32 order;
    bool isDone; // spoken, or not to be
};
extern std::array<ShownText, 64> gShownTexts;
