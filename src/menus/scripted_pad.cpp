/*
 * Adds the buttons due at a frame to every pad's pressed and repeating ones, keeping those already
 * set there.
 */
#include "menus/scripted_pad.h"

void ScriptedPad_Press(u32 buttons)
{
    for (PadState &pad : gPad) {
        pad.gamePressed |= buttons;
        pad.gameRepeat |= buttons;
    }
}

void ScriptedPad_Play(std::span<const ScriptedPress> presses, i32 frame)
{
    for (const ScriptedPress &press : presses) {
        if (press.frame == frame)
            ScriptedPad_Press(press.buttons);
    }
}
