// How the overlay looks: colours, sizes, fonts.
#pragma once

#include "platform/types.h"

#include <imgui.h>

// Of lines that tell something new, and of those that warn.
inline constexpr ImVec4 kNewsColour(1, 0.85F, 0.3F, 1), kWarningColour(1, 0.55F, 0.35F, 1);

void Style_Init(); // of a new context of the library

i32 Style_Percent(); // the size that the player wants

// Before each frame of the library: follows the player's wish and the height of the window.
void ui_scale_apply();
