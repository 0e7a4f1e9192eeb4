// What a camera sees under water: the picture through ripples, in the water's colour.
#pragma once

#include "platform/types.h"

void GfxWater_Init();
void GfxWater_Term();
void GfxWater_LoadStageColor();
void GfxWater_Draw();
void GfxWater_DrawView(i32 split, i32 view);
