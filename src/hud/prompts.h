// What the display asks the player for.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"

struct HudNode;
struct TexSet;

void HudPrompt_Init(Ref<HudNode> *root, TexSet *set);
void HudPrompt_Term();
void HudPrompt_Reset();
void HudPrompt_SelectSide(i32 side); // before its update and drawing
void HudPrompt_SlideOut(Real seconds);
void HudPrompt_SlideIn(Real seconds);

// The disc has no icons for L2, R2, L1 and R1, so their names are shown. Prompts know them by these numbers.
constexpr i32 kShoulderIcons = 1000, kShoulderLayout = kShoulderIcons / 4;

// The type is four times how to press it (0 again and again, 1 hold, 2 in time) and the button, or 12 for the stick.
void HudPrompt_SetButton(i32 side, u32 type, i32 layout);
void HudPrompt_ClearButton(i32 side);

// Up to four icons, each with its kind: 0 press, 1 hold, 2 animated, 3 still. The name is an entry of the fighter's
// skill list, -1 for none.
void HudPrompt_SetCommand(i32 side, u32 count, const i32 *icons, const i32 *kinds, i32 name);
void HudPrompt_ClearCommand(i32 side);
void HudPrompt_AcceptCommand(i32 side);
void HudPrompt_DrawNames();

// A scene of the story waits until the fighters can be interrupted.
void HudPrompt_ShowCue();
void HudPrompt_HideCue();
void HudPrompt_SetCueDim(i32 canAct);

// For the port's panels: whether a side's prompt is on the screen.
i32 Port_HudPromptVisible(u32 side);
