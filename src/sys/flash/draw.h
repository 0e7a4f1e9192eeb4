// Drawing a running animation: every part of every placed shape becomes one quad with its own texture transfer.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct FlashDrawState;
struct FlashTimeline;
struct TexRecord;

struct FlashQuad {
    enum Flag : u32 {
        kFlipU = 0x01,
        kFlipV = 0x02,
        kRepeat = 0x04,
        kAdditive = 0x08,
        kSubtractive = 0x10,
        kMasked = 0x20,
        kMaskSource = 0x40,
    };
    struct Corner {
        Real x, y;
    };

    u32 flags;
    Corner corners[4]; // left top, right top, left bottom, right bottom
    i32 uv[4];
    i32 textureRecord;
    i32 colour[4]; // red, green, blue, alpha
};

// Draws the clips and shapes of a timeline inside a parent's state, or on their own.
void FlashTl_Draw(FlashTimeline *timeline, const FlashDrawState *parent);

// Nothing is drawn for a missing texture list but a flat quad in its colour.
void FlashDraw_Quad(const TexRecord *textures, const FlashQuad *quad);

// The pictures of the two fighters that a select screen shows, which the renderer treats in a way of its own.
void Flash_PortPortraits(const TexRecord *first, const TexRecord *second);
