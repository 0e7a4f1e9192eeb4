// The effects that belong to a stage: weather, smoke, water.
#pragma once

#include "core/math/types.h"

// Around an exchange of the stage.
void EftStage_ResetAll();
void EftStage_Recreate();

// Whether they are seen. All but the storm obey.
void EftStage_SetDrawOn(i32 on);
i32 EftStage_IsDrawOn();

Real EftStage_GetTintScale(); // how bright they are: half when a tint makes the stage dark

// A picture of the stage's own that transformations show.
void EftStage_UpdateSprite();
void EftStage_DrawSprite(const Vec4 *position);
