// From a shape's part to a quad on the screen.
#pragma once

#include "sys/flash/draw.h"

struct FlashCxform;
struct FlashMatrix;
struct FlashPlayer;

constexpr u32 kFlashPartSize = 24;

struct FlashShapePart {
    i16 bitmap; // negative for a flat rectangle
    u16 unused;
    u32 colour; // red in the top byte
    i32 left, right, top, bottom;
};
static_assert(sizeof(FlashShapePart) == kFlashPartSize);

FlashShapePart FlashDraw_ReadPart(const u8 *data);
FlashQuad FlashDraw_PartQuad(const FlashShapePart &part);
void FlashDraw_TransformQuad(FlashQuad *quad, const FlashMatrix &matrix, const FlashCxform &colour,
                             const FlashDrawState *state, const FlashPlayer *player);
