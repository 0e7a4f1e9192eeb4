// What the screen effects of a battle are made of.
//
// They read the finished picture, its depth or small work buffers in GS memory and draw them back through palettes and
// blending. The depth buffer has a spare byte for each pixel, which holds one of two things: the fog, made from depth,
// or a copy of the picture's alpha, where the models have written their numbers. The renderer knows the passes by what
// is written here, so values without an effect must stay too.
#pragma once

#include "core/math/types.h"
#include "sys/gfx/registers.h"

struct GfxClutPacket;
struct View;

// A square buffer for small copies of the picture.
struct GfxWorkBuffer {
    u32 page;
    i32 size; // in pixels

    constexpr u32 block() const { return page * 32; }
    constexpr i32 origin() const { return 2048 - size / 2; } // in the drawing space, both ways
    constexpr u64 frame() const { return static_cast<u64>(size / 64) << 16 | page; }
    constexpr u64 offset() const { return Gfx_Offset(origin(), origin()); }
    constexpr u64 scissor() const { return Gfx_Scissor(0, 0, size, size); }
};
constexpr GfxWorkBuffer kWork256 = {336, 256};
constexpr GfxWorkBuffer kWork128 = {368, 128};
constexpr GfxWorkBuffer kWork64a = {502, 64};
constexpr GfxWorkBuffer kWork64b = {504, 64};

// TEX0 for a square picture, which is multiplied with the sprite's colour.
constexpr GsTex0 GfxPost_Layout(u32 block, GsPixelFormat format, u32 width, u32 size)
{
    GsTex0 tex0{};
    tex0.base = block;
    tex0.width = width / 64;
    tex0.psm = format;
    tex0.log2Width = tex0.log2Height = std::bit_width(size) - 1;
    return tex0;
}
constexpr u64 GfxPost_Texture(u32 block, u32 size, bool withAlpha)
{
    GsTex0 tex0 = GfxPost_Layout(block, kGsCt32, size, size);
    tex0.hasAlpha = withAlpha;
    return std::bit_cast<u64>(tex0);
}
constexpr u64 GfxPost_Texture(const GfxWorkBuffer &buffer, bool withAlpha)
{
    return GfxPost_Texture(buffer.block(), static_cast<u32>(buffer.size), withAlpha);
}

// The picture that is being drawn, with its alpha.
u64 GfxPost_FrameTexture();

// What a view shows of the picture. Two halves leave a column each to the black line between them, and effects that
// bend the picture must neither take that from there nor paint over it.
struct GfxPostColumns {
    i32 first, count;

    constexpr u64 scissor() const { return Gfx_Scissor(first, 0, count, kScreenHeight); }
    constexpr u64 texels() const { return Gfx_ClampRegion(first, first + count - 1, 0, kScreenHeight - 1); }
};
constexpr GfxPostColumns GfxPost_SeenColumns(i32 x, i32 width)
{
    return width == kScreenWidth ? GfxPostColumns{x, width} : GfxPostColumns{x ? x + 1 : x, width - 1};
}

struct GfxRect {
    i32 x, y, width, height;
};

// Rectangles side by side, each with the next part of a texture: the console draws tall narrow ones fastest.
struct GfxStripes {
    i32 count;
    GfxRect texels; // of the first
    GfxRect pixels; // in the drawing space
    i32 shift = 0;  // of the texels, in sixteenths
    u32 depth = 0;
};
constexpr i32 kHalfTexel = 8;

void GfxPost_PutStripes(u64 **cursor, bool end, const GfxStripes &stripes);

// One textured rectangle, in sixteenths of pixels and texels.
struct GfxPostQuad {
    u64 colours[2];
    i32 x0, y0, x1, y1;
    i32 u0, v0, u1, v1;
    i32 width, height;
    i32 x, y; // on the screen
};

// From whole pixels and texels; `half` moves the texels by a half.
void GfxPostQuad_Set(GfxPostQuad *q, i32 ox, i32 oy, i32 u0, i32 v0, i32 u1, i32 v1, i32 x, i32 y, i32 w, i32 h,
                     i32 half);

// Palettes of 256 colours lie in GS memory with bits 3 and 4 of their index exchanged.
template <class ColourOf>
void GfxPost_FillClut(u32 *entries, i32 count, ColourOf colourOf)
{
    for (i32 i = 0; i < count; i++)
        entries[(i & 0xE7) | (i & 0x08) << 1 | (i & 0x10) >> 1] = colourOf(i);
}
void GfxPost_LoadClut(const GfxClutPacket *clut);

// Draws the spare byte through a palette over the whole screen. With a depth test, near pixels stay as they are.
void GfxPost_DrawDepthClut(i32 depthTest, u32 image, u32 clut, u64 alpha);
// Moved by sixteenths of a pixel.
void GfxPost_DrawDepthClutAt(i32 filter, u32 image, u32 clut, u64 alpha, i32 dx, i32 dy);

// Draws a work picture in 16-bit colours, black left out, with one alpha for all the rest.
void GfxPost_DrawTex16Texa(u32 image, u64 alpha, u32 textureAlpha);

void GfxPost_CopyAlphaToDepth();
// Brings the lower halves of the depth buffer's words into the upper halves of a picture's.
void GfxPost_ShiftHighWord(u32 page, u32 image, i32 height);
void GfxPost_DrawTintRect(u64 alpha, const Vec4 *colour);

// Cuts out the picture by its alpha, blurs that and adds it to the picture. A colour with alpha 0 marks a glare, which
// players can set apart from the glow.
void GfxPost_DrawGlow(i32 passes, u32 copyColour, u32 addColour);

// Whether a view's camera stands below the stage's water level.
bool GfxPost_IsUnderWater(const View *view);

inline void GfxPost_InitNop() {}
inline void GfxPost_TermNop() {}
