// What presentation mods do to the colours of a battle: effects glow, and light up what is near them.
#pragma once

#include "gs/draw/effects.h"
#include "platform/types.h"

struct GsDraw;
struct GsDrawVertex;

// This frame's energy effects as lights.
extern GsLight sLights[kMaxLights];
extern i32 sLightCount;
extern u32 sLightFrame;

// For a primitive that a mod's look applies to. Takes it for a light when it shines, then strengthens its colours.
void applyLook(const GsDraw &record, i32 context, GsDrawVertex *vertices, i32 count);
