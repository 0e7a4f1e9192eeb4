// What the game tells the renderer between its draws, and the screen effects that the renderer carries out itself.
#pragma once

#include "platform/types.h"

// A marker value, which the game writes to the GS register 0x7F.
void GsGpu_Native(u32 value);

// The screen position, 0 to 1, of anchor n (0 to 9) of a side in a tag-team battle; 0 when it is not known.
i32 Port_TagRenderAllyAnchor(i32 side, i32 n, float *x, float *y);

// Lights of the energy effects: x, y, radius, depth, red, green, blue, strength.
struct GsLight {
    float x, y, radius, depth, red, green, blue, strength;
};
constexpr i32 kMaxLights = 16;

// The lights of each grade record, by its nativeArg.
constexpr i32 kGradeLightSets = 8;
extern GsLight gsGradeLights[kGradeLightSets][kMaxLights];
extern i32 gsGradeLightCount[kGradeLightSets];
