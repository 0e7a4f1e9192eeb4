// Where water, camera and the way of a shot meet.
#pragma once

#include "core/math/types.h"

// Turns an effect that stands along an axis (its third row) towards the camera.
void EftUtil_MakeFacingMtx(Mtx *out, const Vec4 *axis, const Vec4 *position);

void EftUtil_ClipSegToWater(Vec4 *out, const Vec4 *a, const Vec4 *b);
i32 EftUtil_IsCamUnderWater();
