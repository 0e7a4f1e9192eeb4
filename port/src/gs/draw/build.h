// What the two builders of draw records leave for one another and for the frame's end.
#pragma once

#include "platform/types.h"

extern u32 sPortraitFrame; // the last frame with a portrait in it

// Texture scales of the last wall triangles.
extern float sWallUs;
extern float sWallVs;

// A record draws into the target: it holds what GS memory held at this moment.
void noteTargetUse(i32 target);
