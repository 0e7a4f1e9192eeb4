/*
 * Finds the edges of objects by laying down a value for each object number and subtracting the
 * same picture, slightly moved, so that equal neighbours cancel out. What remains becomes the
 * picture's alpha, and the alpha decides how much darker a pixel gets. Draw expects the numbers in
 * the depth buffer's spare byte, and its steps must keep their order, as each needs the result of
 * the one before.
 */
#include "post/outline.h"

#include "gs/placement/placement.h"
#include "post/kit.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/texture_set.h"
#include "sys/gif.h"
#include "sys/heap.h"

struct ObjOutline {
    GfxClutPacket clut;
    u8 unused1216[64];
};
static_assert(sizeof(ObjOutline) == 1280);

Ref<ObjOutline> gObjOutline;

namespace {

constexpr u16 kClutBlock = 16012;
constexpr i32 kNoObject = 255;

// Neighbouring numbers get values far apart.
u32 valueOf(i32 object)
{
    if (object == kNoObject)
        return 0;
    // Work colours keep five bits a channel, so steps of 8 are the smallest that survive: object 1
    // gives 8, object 3 gives 24. Multiples of 32 would become 0 like the background and take 0x80
    // instead.
    const u32 value = object * 8 & 0xFF;
    const u32 visible = value ? value : 0x80;
    return 0x80000000 | visible << 8 | visible;
}

// A picture in 16-bit colours, as large as the screen.
u64 workFrame(u32 mask)
{
    return u64{mask} << 32 | u64{kGsCt16} << 24 | 8 << 16 | kWork256.page;
}

void clearWork()
{
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, false,
                     {
                         {kGsFrame_1, workFrame(0)},
                         {kGsZbuf_1, kGfxKeepDepth},
                         {kGsXyoffset_1, kGfxScreenOffset},
                         {kGsAlpha_1, kGfxReplace},
                         {kGsTest_1, kGfxDrawAlways},
                         {kGsFba_1, 0},
                         {kGsPrim, kGfxPlainSprite},
                         {kGsRgbaq, Gif_Rgbaq(0)},
                     });
    Gfx_PutScreen(&out, true);
    Dma_EndDirect(out);
}

// Each object's value less that of what lies below it, in red, and of what lies to its right, in green.
void drawDifferences()
{
    constexpr u32 kAlphaStays = 0xFF000000, kRedOnly = 0xFFFFFF00, kGreenOnly = 0xFFFF00FF;
    Dma_AddRegisters({{kGsFrame_1, workFrame(kAlphaStays)}});
    GfxPost_DrawDepthClutAt(0, kGfxDepthBlock, kClutBlock, 0x8000000044, 0, 0);
    Dma_AddRegisters({{kGsFrame_1, workFrame(kRedOnly)}});
    GfxPost_DrawDepthClutAt(0, kGfxDepthBlock, kClutBlock, kGfxSubtract, 0, 8);
    Dma_AddRegisters({{kGsFrame_1, workFrame(kGreenOnly)}});
    GfxPost_DrawDepthClutAt(0, kGfxDepthBlock, kClutBlock, kGfxSubtract, 16, 0);
}

// The picture's alpha becomes the line, softer above and below it.
void drawMask()
{
    Dma_AddRegisters({{kGsFrame_1, Gfx_FrameRegister()}, {kGsXyoffset_1, kGfxScreenOffset}});
    // Black in the work picture is left out when drawing, so the object numbers still in the alpha
    // would otherwise remain and darken whole objects.
    Gfx_ClearScreen(kGfxAlphaOnly, 0);
    Dma_AddZbuf(kGfxDepthPage, 1);
    Dma_AddFrame(Gfx_FramePage(), 8, kGfxAlphaOnly);
    Dma_AddColClamp(1);

    struct Pass {
        i32 y;
        u64 blending;
        u32 alpha;
    };
    // The middle pass comes last, so that 128 wins where it meets the soft 48 of the rows beside
    // it.
    for (const Pass &pass : {Pass{1, kGfxReplace, 48}, Pass{-1, kGfxReplace, 48}, Pass{0, kGfxBlend, 128}}) {
        Dma_AddXyOffset(kScreenLeft, kScreenTop + pass.y);
        GfxPost_DrawTex16Texa(kWork256.block(), pass.blending, pass.alpha);
    }
    Dma_AddFrame(Gfx_FramePage(), 8, 0);
}

void darken()
{
    // An alpha of 128 counts as one: the line loses 100 from each channel, the soft rows about 37,
    // and pixels with alpha 0 stay as they are.
    constexpr u64 kSubtractByFrameAlpha = 0x52;
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, false,
                     {
                         {kGsColclamp, 1},
                         {kGsAlpha_1, kSubtractByFrameAlpha},
                         {kGsTest_1, kGfxDrawAlways},
                         {kGsFba_1, 0},
                         {kGsPrim, kGfxPlainSprite},
                         {kGsRgbaq, Gif_Rgbaq(0x80646464)},
                     });
    Gfx_PutScreen(&out, true);
    Dma_EndDirect(out);
}

} // namespace

void ObjOutline_Init()
{
    gObjOutline = Heap_New<ObjOutline>();
    GfxClut_InitPacket(&gObjOutline->clut, kClutBlock);
    GfxPost_FillClut(gObjOutline->clut.colours, 256, valueOf);
}

void ObjOutline_Term()
{
    Heap_Free(gObjOutline);
    gObjOutline = nullptr;
}

void ObjOutline_Draw()
{
    Port_GsMarker(kMarkerOutline);
    GfxPost_LoadClut(&gObjOutline->clut);
    clearWork();
    drawDifferences();
    drawMask();
    darken();
}
