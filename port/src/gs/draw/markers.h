// What the game's markers have said about the draws that follow. GsGpu_Native writes it, the record builders read it.
#pragma once

#include "platform/types.h"

extern u32 sPresentationObject;
extern i32 sPresentationHudScope;
extern u32 sHudScope; // a bit for each HUD group being drawn

// The glow chain: its work buffers stay at the console's resolution.
extern i32 sInGlowChain;

// Placement of menus.
extern i32 sEdgeTop; // 1 or 2: special rules for panels at the top edge
extern i32 sFillWide;
extern float sNudge;
extern float sNudgeY;
extern i32 sMenuFree; // moving pieces are not clipped to the 4:3 area
