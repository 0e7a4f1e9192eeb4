// Quads of the world: first the corners of one end, then those of the other.
#pragma once

#include "effects/primitives.h"
#include "sys/math/clip.h"

// As one strip, whole or not at all.
constexpr i32 kEftRowOfDepth = -1;
void EftStrip_Draw(const ClipVtx corners[4], i32 layer, i32 inFront, u64 tex0, i32 row = kEftRowOfDepth);

// As two triangles, cut at the view's edges. The second form sorts them as if they were twice as near.
void EftStrip_DrawClipped(const ClipVtx corners[4], i32 layer, i32 inFront, u64 tex0);
void EftStrip_DrawClippedNearer(const ClipVtx corners[4], i32 layer, i32 inFront, u64 tex0);

// Lays a band along a direction. It turns about that to face the camera; the texture's top is where it begins.
void EftStrip_Place(ClipVtx corners[4], const Vec4 &start, const Vec4 &direction, Real halfWidth, Real length,
                    const Vec4 &colour, const EftTexRect &part);

// How a band along a unit direction turns aside when the camera looks along it: by `amount` at most.
Vec4 EftStrip_Lean(const Vec4 &direction, Real amount);

// A quad of the screen, in pixels from its top left corner, at a projected depth. The texture's bottom is at the first
// two corners. It is drawn in pieces, so that only those are missing that reach out of the drawing space.
void EftStrip_DrawOnScreen(const Vec4 corners[4], const Vec4 &colour, i32 layer, i32 depth, i32 row, u64 tex0);
