// Puts the distance of each pixel into the depth buffer's spare byte, where the stage's screen effects read it.
#pragma once

#include "platform/types.h"

void GfxDepthFog_Init(i32 block);
void GfxDepthFog_Draw();
