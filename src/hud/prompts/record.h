// The record behind the prompts, for the sources in this folder.
#pragma once

#include "core/ref.h"
#include "hud/node.h"
#include "hud/prompts/icons.h"
#include "hud/sprites.h"
#include "sys/ramp.h"

struct TexSet;

constexpr i32 kCommandIcons = 4;

enum HudPromptPicture : i32 { kRingPicture, kStickPicture, kArrowPicture = 7, kCueRingPicture };

enum HudPromptSprite : i32 {
    kRing,
    kButton,
    kArrow,
    kCueRing,
    kCueIcon,
    kCommandIcon,                           // four
    kCommandArrow = kCommandIcon + 4,       // the same
    kIconBurst = kCommandArrow + 4,         // copies that fly off
    kHudPromptSprites = kIconBurst + 4 + 4, // also of the arrows
};

enum HudPromptNode : i32 { kPromptRoot, kButtonNode, kCueNode, kCommandNode, kHudPromptNodes };

struct HudButtonPrompt {
    enum State : i32 { kGone, kAppears, kShown, kLeaves };
    // How to press it. There are four types of each, but one with the stick.
    enum Kind : i32 { kAgainAndAgain, kHeld, kInTime, kStick };
    static constexpr u32 kTypes = 13;

    i32 state;
    u32 type; // the kind, and which button
    i32 layout;
    i32 turn; // of the stick, in eighths
    HudIconAnim icon;
    Ramp appearRamp, ringRamp, arrowRamp;

    i32 kind() const { return static_cast<i32>(type / 4); }
};

struct HudCommandPrompt {
    enum State : i32 { kGone, kAppears, kShown, kBursts, kLeaves };
    static constexpr i32 kNoName = -1;

    i32 state;
    i32 count;
    HudIconAnim icons[kCommandIcons];
    Ramp iconRamp, arrowRamp; // the second one also runs the burst
    i32 name;                 // that was asked for
    i32 shownName;            // it may still fade
    Ramp nameRamp;
    i32 nameX, nameY;

    bool isOffered() const { return state == kAppears || state == kShown; }
};

struct HudPromptWork {
    Ref<TexSet> texSet;
    HudSprite sprites[kHudPromptSprites];
    HudNode nodes[kHudPromptNodes];
    i32 side; // whose turn it is with the sprites
    HudButtonPrompt buttons[2];
    HudCommandPrompt commands[2];
    Ramp slideRamp;

    enum Cue : i32 { kCueGone, kCueAppears, kCueShown, kCueLeaves };
    i32 cue;
    i32 isCueDim;
    Ramp cueRamp, cueRingRamp;
};
extern Ref<HudPromptWork> gHudPrompt;

// Without a split screen the second side's prompts are fed, which mods see, but never run. So they go at once.
bool HudPrompt_Runs(i32 side);

HudSprite *HudPrompt_GetSprite(i32 sprite);
void HudPrompt_Draw(i32 sprite); // with the prompts' own pictures

// In the middle of its node.
HudSprite *HudPrompt_Place(i32 sprite, i32 tex);

// A ring behind a button, which swells again and again: its size now.
void HudPrompt_StartRing(Ramp *ramp);
Real HudPrompt_RunRing(Ramp *ramp);
void HudPrompt_PlaceRing(i32 sprite, i32 tex, Real size);

void HudPrompt_SetAlpha(i32 sprite, Real alpha); // 1 is solid

// An arrow that taps a button every one and a half seconds: how near it is, from below 0 to above 1.
void HudPrompt_StartArrow(Ramp *ramp);
void HudPrompt_RunArrow(Ramp *ramp);
Real HudPrompt_GetArrow(const Ramp *ramp);
constexpr Real kArrowPresses = 0.9_r, kArrowWay = -16.0_r;

void HudPrompt_UpdateButton(HudNode *node);
void HudPrompt_DrawButton(HudNode *node);
void HudPrompt_UpdateCue(HudNode *node);
void HudPrompt_DrawCue(HudNode *node);
void HudPrompt_UpdateCommand(HudNode *node);
void HudPrompt_DrawCommand(HudNode *node);
