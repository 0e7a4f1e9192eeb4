/*
 * Draw turns the object number of each pixel, read from the depth buffer's spare byte, into a
 * strength by way of a palette, and the glow pass then works from that alpha. The numbers must be
 * in the spare byte beforehand.
 */
#include "post/object_glow.h"

#include "post/kit.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/texture_set.h"
#include "sys/heap.h"

#include <algorithm>

struct ObjGlow {
    GfxClutPacket clut;
    u8 alphas[256];
    u8 unused1472[1344];
};
static_assert(sizeof(ObjGlow) == 2816);

Ref<ObjGlow> gObjGlow;

static constexpr u16 kClutBlock = 16016;

void ObjGlow_Init()
{
    gObjGlow = Heap_New<ObjGlow>();
    GfxClut_InitPacket(&gObjGlow->clut, kClutBlock);
}

void ObjGlow_Term()
{
    Heap_Free(gObjGlow);
    gObjGlow = nullptr;
}

void ObjGlow_SetAlphaTable(const u8 table[256])
{
    std::copy_n(table, 256, gObjGlow->alphas);
}

void ObjGlow_Draw()
{
    GfxPost_FillClut(gObjGlow->clut.colours, 256,
                     [](i32 object) { return 0xFFFFFF | u32{gObjGlow->alphas[object]} << 24; });
    GfxPost_LoadClut(&gObjGlow->clut);
    // The colours must survive this pass, as the glow blurs them afterwards.
    Dma_AddFrame(Gfx_FramePage(), 8, kGfxAlphaOnly);
    GfxPost_DrawDepthClut(0, kGfxDepthBlock, kClutBlock, kGfxBlend);
    Dma_AddFrame(Gfx_FramePage(), 8, 0);
    GfxPost_DrawGlow(10, kGfxPlain, kGfxPlain);
}
