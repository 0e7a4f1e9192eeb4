// Where the clips of the 2D menus go in a wide picture, by their names.
#pragma once

#include "platform/types.h"

#include <string_view>

struct MenuClip {
    std::string_view name;
    i32 x;
    bool top;
    bool hasFace;
};

// The part, or one of kClipKeepsPart and kClipIsMeasured (placement.h).
i32 ClipRules_Find(i32 screen, const MenuClip &clip, bool duelSettings);
