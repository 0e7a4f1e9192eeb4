// The page of the pause menu with which players train: gauges that stay as they are, an opponent who does what he is
// told or repeats what the player recorded, and input that comes late.
//
// Outside offline training none of this does anything.
#pragma once

#include "hud/menu/tree.h"
#include "platform/types.h"

void Training_Init();
i32 Training_Active();
BtlMenuDef *Training_Menu();
const char16_t *Training_Text(i32 text);  // null for numbers that aren't the page's
const char *Training_L(const char *word); // in the menu's language
const char *Training_BehaviorName();

void Training_Tick();
void Training_Restart();
void Training_SwapControl();

// Which fighter pad 0 plays; -1 outside offline training.
i32 Training_ControlledActor();
void Training_FilterInput(i32 actor, u32 *buttons, u8 stick[2]);
