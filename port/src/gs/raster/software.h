// The software rasteriser: draws into local memory pixel by pixel, without a graphics driver. What the other renderers
// draw is measured against it.
//
// `target` is an index into sTargets, `context` one of the two drawing contexts.
#pragma once

#include "platform/types.h"

// Texels read in this frame from memory that no image was ever sent to.
extern u32 sMissingTex;

// Tests and writes one fragment; colours are R in the low byte to alpha in the high one, 0x80 opaque.
void pixel(i32 target, i32 context, i32 x, i32 y, u32 z, u32 rgba);

// The texture's colour at a whole texel.
u32 texel(i32 context, i32 u, i32 v);

// The fragment's colour after texturing.
u32 shade(i32 context, u32 rgba, float s, float t, float q, i32 u, i32 v);

// Draw the vertices queued in gGs.
void draw_line(i32 target, i32 context);
void draw_triangle(i32 target, i32 context);
void draw_sprite(i32 target, i32 context);
