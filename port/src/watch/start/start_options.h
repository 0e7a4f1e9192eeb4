// What the game's loop runs before the front end: the content set-up and the battles and menus that a start asks for.
#pragma once

#include "platform/types.h"

// Stages that the selection screens show in place of others.
constexpr i32 kMaxStageReplacements = 16;
extern i32 gPortStageReplaceCount;
extern i32 gPortReplaceOld[kMaxStageReplacements];
extern i32 gPortReplaceNew[kMaxStageReplacements];

// The menus have run, and did so for an online session.
extern i32 sFromMenu;
extern i32 sNetEntered;

// Stands in front of Progress_Main in the game's loop. Returns when a battle is set up.
i32 __wrap_Progress_Main(i32 mode);
