// Rain before the cameras, as short lines that lean against a camera's own movement.
#pragma once

#include "core/math/types.h"

struct EftRain {
    Vec4 drops[64];
    Vec4 eyes[2]; // where each view's camera was
};

void EftStorm_InitRain(EftRain *rain);
void EftStorm_MoveRain(EftRain *rain);
void EftStorm_DrawRain(EftRain *rain);
