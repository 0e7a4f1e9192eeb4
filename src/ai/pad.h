// The pad that the computer plays with.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlAiPadState;
struct BtlAiSide;

// Its buttons, as the disc's commands number them. The rest are only known to the disc.
constexpr u32 kPadGuard = 1 << 0, kPadDash = 1 << 1, kPadBlast = 1 << 2, kPadRush = 1 << 3;
constexpr u32 kPadForward = 1 << 4, kPadBackward = 1 << 5, kPadToLeft = 1 << 6, kPadToRight = 1 << 7;
constexpr u32 kPadCharge = 1 << 9, kPadRise = 1 << 11, kPadSink = 1 << 12;

void BtlAiPad_Clear(BtlAiPadState *pad, i32 keep); // keep: the buttons' states
u32 BtlAiPad_AddButtons(u32 buttons, u32 mask);    // to a word of the game's buttons

// What this frame's input is made of: mashed buttons are pressed in every other frame, those of `once` in a single one.
void BtlAiPad_Set(BtlAiSide *side, u32 held, u32 mashed, u32 once = 0, i32 type = 0, Real x = 0.0_r, Real y = 0.0_r);
void BtlAiPad_TrackStill(BtlAiSide *side);
void BtlAiPad_EndFrame(BtlAiPadState *pad);
