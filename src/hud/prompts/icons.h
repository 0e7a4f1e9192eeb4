// Pictures of buttons that move: for the display's prompts.
#pragma once

#include "hud/prompts.h"
#include "platform/types.h"

struct HudSprite;

// The first half of its frames has the button free, the rest pressed.
struct HudIconDef {
    static constexpr i32 kFrames = 6;

    u8 tex;       // in the set of the texts' icons
    u8 cell;      // two frames to a row
    u8 lastPixel; // of a frame's width
    u8 firstPressed;
    u16 lastFrame;
    i8 durations[kFrames]; // 0 behind the last
};
static_assert(sizeof(HudIconDef) == 12);

struct HudIconAnim {
    enum Kind : i32 { kFree, kPressed, kMoves, kStill };
    static constexpr i32 kEnded = -1;

    i32 id; // up to 15 buttons, up to 32 directions and signs, then the icons of texts
    i32 frame;
    i32 timer; // prompts count it up
    i32 kind;
    i32 last; // the frame that stays when the run has ended
    i32 loop;

    bool isButton() const { return id < 16 || id >= kShoulderIcons; }
};

void HudPrompt_ApplyIcon(HudSprite *sprite, HudIconAnim *icon);

// One of the four buttons of a controller, with the animation of an icon without an id.
void HudPrompt_ApplyButton(HudSprite *sprite, HudIconAnim *icon, i32 layout, i32 button);

// What the first player presses to go on.
void HudPrompt_SetCueIcon(HudSprite *sprite);

void HudPrompt_DrawIcon(const HudSprite *sprite);
