// The planes of the current view, against which effects clip what they draw.
#pragma once

#include "core/math/types.h"

constexpr i32 kEftClipPlanes = 5;

void EftGfx_UpdateClipPlanes();
const Vec4 *EftGfx_GetClipPlanes(); // for ClipPoly_ClipPlane
