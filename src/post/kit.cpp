/*
 * Builds the GS packets that the screen effects share: full-screen passes that read the frame or
 * the depth buffer as a texture, and the stripes of sprites that they are drawn with. A pass opens
 * a direct packet, sets its registers, puts its sprites and closes the packet, while one cursor
 * moves through it. Registers that a pass doesn't set come from what was sent before, and those it
 * doesn't put back stay changed. A depth pass needs its table loaded with GfxPost_LoadClut first.
 */
#include "post/kit.h"

#include "cameras/view.h"
#include "stages/stage.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/texture_set.h"
#include "sys/gif.h"
#include "sys/math/matrix.h"

namespace {

// Sixteen stripes of 32 reach 512 pixels across; a wider screen would need more of them.
constexpr i32 kStripes = 16;
constexpr i32 kStripeWidth = 32;
constexpr GfxRect kFirstTexels = {0, 0, kStripeWidth, kScreenHeight};
constexpr GfxRect kFirstPixels = {kScreenLeft, kScreenTop, kStripeWidth, kScreenHeight};

constexpr u64 kBlackIsClear = 0x8000; // in TEXA
// Gives 16-bit texels an alpha of 0x80 where their top bit is set and 0 where it isn't.
constexpr u64 kDefaultTexa = 0x8000000000;

// Shown as it is, with its alpha.
GsTex0 decal(u32 block, GsPixelFormat format, u32 size)
{
    GsTex0 tex0 = GfxPost_Layout(block, format, kScreenWidth, size);
    tex0.hasAlpha = 1;
    tex0.function = 1;
    return tex0;
}

// The upper byte of each 32-bit pixel becomes an index into the table. With clutLoad 1 the GS
// fetches the table when TEX0 is written, so it must be in memory by then.
GsTex0 depthByte(u32 block, u32 clut)
{
    GsTex0 tex0 = decal(block, kGsT8H, 512);
    tex0.clutBase = clut;
    tex0.clutLoad = 1;
    return tex0;
}

// Each corner is two quadwords, texel then pixel, in the order that putQuadTag announces. The
// masks keep a negative coordinate from spilling over into its neighbour's bits.
void putPackedQuad(u64 **cursor, const GfxPostQuad &q, u32 depth)
{
    const auto put = [cursor](u32 x, u32 y, u64 z) {
        *(*cursor)++ = u64{y & 0xFFFF} << 32 | (x & 0xFFFF);
        *(*cursor)++ = z;
    };
    put(q.u0, q.v0, 0);
    put(q.x0, q.y0, depth);
    put(q.u1, q.v1, 0);
    put(q.x1, q.y1, depth);
}

// The count is in quads, and exactly as many must follow, or the GIF takes other data for
// vertices.
void putQuadTag(u64 **cursor, bool end, i32 count)
{
    Gif_PutPackedTag(cursor, end, count, {kGsUv, kGsXyz2, kGsUv, kGsXyz2});
}

} // namespace

u64 GfxPost_FrameTexture()
{
    constexpr u64 kLoadsClut = 1ull << 61;
    // A frame is placed in pages and a texture in blocks, hence the factor.
    return GfxPost_Texture(Gfx_FramePage() * kGsBlocksPerPage, kScreenWidth, true) | kLoadsClut;
}

// Turns pixels and texels into sixteenths: ox 10, x 5 and w 32 give x0 = 240 and x1 = 752. With
// half set, the texels move by kHalfTexel and the pixels stay.
void GfxPostQuad_Set(GfxPostQuad *q, i32 ox, i32 oy, i32 u0, i32 v0, i32 u1, i32 v1, i32 x, i32 y, i32 w, i32 h,
                     i32 half)
{
    constexpr u64 kColour = 0x8000000080;
    const i32 shift = half ? kHalfTexel : 0;
    *q = {.colours = {kColour, kColour},
          .x0 = 16 * (ox + x),
          .y0 = 16 * (oy + y),
          .x1 = 16 * (ox + x + w),
          .y1 = 16 * (oy + y + h),
          .u0 = 16 * u0 + shift,
          .v0 = 16 * v0 + shift,
          .u1 = 16 * u1 + shift,
          .v1 = 16 * v1 + shift,
          .width = 16 * w,
          .height = 16 * h,
          .x = 16 * x,
          .y = 16 * y};
}

// The two windows are those of the first stripe, and each further one stands a width on in both.
// With 32 texels to 16 pixels, stripe 3 reads from 96 and is drawn at 48.
void GfxPost_PutStripes(u64 **cursor, bool end, const GfxStripes &stripes)
{
    const GfxRect &t = stripes.texels, &p = stripes.pixels;
    putQuadTag(cursor, end, stripes.count);
    for (i32 i = 0; i < stripes.count; i++) {
        const i32 u = t.x + i * t.width;
        GfxPostQuad q;
        GfxPostQuad_Set(&q, p.x, p.y, u, t.y, u + t.width, t.y + t.height, i * p.width, 0, p.width, p.height, 0);
        // Added after the scaling, so shift is in sixteenths of a texel.
        for (i32 *texel : {&q.u0, &q.v0, &q.u1, &q.v1})
            *texel += stripes.shift;
        putPackedQuad(cursor, q, stripes.depth);
    }
}

void GfxPost_LoadClut(const GfxClutPacket *clut)
{
    Dma_AddData(clut->chain, sizeof clut->chain);
    // The flush follows the upload, so that no texels from before it are used.
    Dma_AddTexFlush();
}

// Without depthTest the stripes' depth has no say in what is drawn. ZBUF isn't set here: whether
// the pass may write depth is up to the caller.
void GfxPost_DrawDepthClut(i32 depthTest, u32 image, u32 clut, u64 alpha)
{
    constexpr u32 kFarthest = 0xFFA8;
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, true,
                     {
                         {kGsTest_1, depthTest ? kGfxDrawNearer : kGfxDrawAlways},
                         {kGsAlpha_1, alpha},
                         {kGsTexflush, 0},
                         {kGsTexa, kDefaultTexa},
                         {kGsTex1_1, 0},
                         {kGsTex0_1, std::bit_cast<u64>(depthByte(image, clut))},
                         {kGsPrim, kGfxBlendSprite},
                         {kGsRgbaq, Gif_Rgbaq(kGfxPlain)},
                     });
    GfxPost_PutStripes(&out, true,
                       {.count = kStripes,
                        .texels = kFirstTexels,
                        .pixels = kFirstPixels,
                        .shift = kHalfTexel,
                        .depth = depthTest ? kFarthest : 0});
    Dma_EndDirect(out);
}

void GfxPost_DrawDepthClutAt(i32 filter, u32 image, u32 clut, u64 alpha, i32 dx, i32 dy)
{
    // The GS takes the offset off each vertex, so a positive dx moves the picture left, and 16 is
    // one pixel. The offset and COLCLAMP stay changed after the pass.
    const u64 offset = static_cast<u64>(kScreenX + dx) | static_cast<u64>(kScreenY + dy) << 32;
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, true,
                     {
                         {kGsTest_1, kGfxDrawAlways},
                         {kGsAlpha_1, alpha},
                         {kGsColclamp, 0},
                         {kGsXyoffset_1, offset},
                         {kGsTexflush, 0},
                         {kGsTexa, kBlackIsClear},
                         {kGsTex1_1, filter ? kGfxBilinear : 0},
                         {kGsTex0_1, std::bit_cast<u64>(depthByte(image, clut))},
                         {kGsPrim, kGfxBlendSprite},
                         {kGsRgbaq, Gif_Rgbaq(kGfxPlain)},
                     });
    GfxPost_PutStripes(
        &out, true,
        {.count = kStripes, .texels = kFirstTexels, .pixels = kFirstPixels, .shift = filter ? kHalfTexel : 0});
    Dma_EndDirect(out);
}

// Texels with a clear top bit get textureAlpha, unless they are black; black ones, and those with
// the top bit set, get 0 and are left out by the alpha test. A textureAlpha of 0 therefore draws
// nothing.
void GfxPost_DrawTex16Texa(u32 image, u64 alpha, u32 textureAlpha)
{
    constexpr u64 kDrawOpaque = 0x3000F; // where alpha isn't 0
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, true,
                     {
                         {kGsTest_1, kDrawOpaque},
                         {kGsAlpha_1, alpha},
                         {kGsTexflush, 0},
                         {kGsTexa, kBlackIsClear | (textureAlpha & 0xFF)},
                         {kGsTex1_1, kGfxBilinear},
                         {kGsTex0_1, std::bit_cast<u64>(decal(image, kGsCt16, 512))},
                         {kGsPrim, kGfxBlendSprite},
                         {kGsRgbaq, Gif_Rgbaq(kGfxPlain)},
                     });
    GfxPost_PutStripes(&out, true,
                       {.count = kStripes,
                        .texels = kFirstTexels,
                        .pixels = {kScreenLeft, kScreenTop - 1, kStripeWidth, kScreenHeight},
                        .shift = kHalfTexel});
    Dma_EndDirect(out);
}

// The depth buffer's memory is drawn into as a picture of which only alpha can be written.
void GfxPost_CopyAlphaToDepth()
{
    constexpr u64 kSpareByte = u64{kGfxAlphaOnly} << 32 | 8 << 16 | kGfxDepthPage;
    u64 *out = Dma_BeginDirect();
    // Depth writes must be off, or the stripes' own depth of 0 would replace the values that are
    // to be kept.
    Gif_PutRegisters(&out, false,
                     {
                         {kGsFrame_1, kSpareByte},
                         {kGsZbuf_1, kGfxKeepDepth},
                         {kGsTest_1, kGfxDrawAlways},
                         {kGsAlpha_1, 0x8000000044},
                         {kGsTex1_1, 0},
                         {kGsTexflush, 0},
                         {kGsTex0_1, std::bit_cast<u64>(decal(Gfx_FramePage() * kGsBlocksPerPage, kGsCt32, 512))},
                         {kGsPrim, kGfxBlendSprite},
                         {kGsRgbaq, Gif_Rgbaq(kGfxPlain)},
                     });
    GfxPost_PutStripes(&out, false,
                       {.count = kStripes, .texels = kFirstTexels, .pixels = kFirstPixels, .shift = kHalfTexel});
    Gif_PutRegisters(&out, true, {{kGsFrame_1, Gfx_FrameRegister()}});
    Dma_EndDirect(out);
}

// In 16 bits a pixel, 8 columns of lower halves stand before 8 columns of upper ones.
void GfxPost_ShiftHighWord(u32 page, u32 image, i32 height)
{
    // The mask counts in 32-bit colour even for a 16-bit frame. It leaves the two top bits of
    // green, all of blue and alpha open, which are bits 8 to 15 of the 16.
    constexpr u64 kHighByteOnly = 0x3FFF;
    constexpr i32 kColumns = 8;
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, false,
                     {
                         {kGsFrame_1, kHighByteOnly << 32 | u64{kGsCt16} << 24 | 8 << 16 | page},
                         {kGsTest_1, kGfxDrawAlways},
                         {kGsScissor_1, Gfx_Scissor(0, 0, kScreenWidth, height)},
                         {kGsTexflush, 0},
                         {kGsTexa, kDefaultTexa},
                         {kGsTex1_1, 0},
                         {kGsTex0_1, std::bit_cast<u64>(decal(image, kGsZ16, 1024))},
                         {kGsPrim, kGfxCopySprite},
                         {kGsRgbaq, Gif_Rgbaq(kGfxPlain)},
                         {kGsFba_1, 0},
                         {kGsXyoffset_1, kGfxScreenOffset + (8ull << 32)},
                     });
    putQuadTag(&out, false, kScreenWidth / (2 * kColumns));
    // Columns 0 to 7 are drawn at 8 to 15, columns 16 to 23 at 24 to 31, and so on. Bits 8 to 15
    // of each depth value thus land in the top byte of the picture's pixel, its alpha.
    for (i32 u = 0; u < kScreenWidth; u += 2 * kColumns) {
        GfxPostQuad q;
        GfxPostQuad_Set(&q, kScreenLeft, kScreenTop, u, 0, u + kColumns, height, u + kColumns, 0, kColumns, height, 0);
        putPackedQuad(&out, q, 0);
    }
    // FRAME still points at the page in 16 bits; the caller has to set it again, as
    // GfxDepthFog_Draw does.
    Gif_PutRegisters(&out, true, {{kGsScissor_1, kGfxScreenScissor}, {kGsXyoffset_1, kGfxScreenOffset}});
    Dma_EndDirect(out);
}

// Sets the environment and the depth register itself, and the latter again afterwards, so a caller
// needs to send nothing around it.
void GfxPost_DrawTintRect(u64 alpha, const Vec4 *colour)
{
    Gfx_AddDefaultEnv();
    Dma_AddZbuf(kGfxDepthPage, 1);
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, false,
                     {
                         {kGsAlpha_1, alpha},
                         {kGsTest_1, kGfxDrawAlways},
                         {kGsFba_1, 0},
                         {kGsPrim, kGfxPlainSprite},
                         {kGsRgbaq, Gif_Rgbaq(Gfx_Rgba(colour->x, colour->y, colour->z, colour->w))},
                     });
    Gfx_PutScreen(&out, true);
    Dma_EndDirect(out);
    Dma_AddZbuf(kGfxDepthPage, 0);
}

bool GfxPost_IsUnderWater(const View *view)
{
    Real level;
    // A stage without water ends here, before level is read.
    if (!BtlStage_GetWaterLevel(&level))
        return false;
    Mtx camera;
    Mtx_InverseRT(&camera, &view->view);
    // The last row of the inverted view is the camera's place, and y grows downwards: with the
    // level at 0, a camera at 5 is under water and one at -5 isn't.
    return level < camera.row[3].y;
}
