// For tests that play a screen on their own: buttons that both controllers press at fixed frames.
#pragma once

#include "sys/pads/pad.h"

#include <span>

struct ScriptedPress {
    i32 frame;
    u32 buttons; // GameButton
};

void ScriptedPad_Press(u32 buttons);
void ScriptedPad_Play(std::span<const ScriptedPress> presses, i32 frame);
