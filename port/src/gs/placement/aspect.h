// The shape of the picture, in thousandths of its height: 1333 is the console's 4:3.
#pragma once

#include "core/real.h"
#include "platform/types.h"

#include <atomic>

// 1 while the menus run without a 3D scene.
extern std::atomic<i32> gPortMenuMode;

i32 Port_AspectMilli();
i32 Port_SetAspectMilli(i32 value);
i32 Port_IsWide();

// How much wider the game's views are; 1 in the menus.
Real Port_WideFactor();

// The player's choices for the menus: kept at 4:3, or using the wide picture.
i32 Port_Menus43();
void Port_Menus43Set(i32 on);
i32 Port_MenusWide();
void Port_MenusWideSet(i32 on);

// Keeps the port's own menu text at its proportions.
Real Port_MenuTextNarrow();
i32 Port_PageAspectMilli();

// 0 the console's layout, 2 keeps the HUD in the middle.
i32 Port_HudLayout();
