#include "post/depth_fog.h"

#include "post/kit.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/texture_set.h"
#include "sys/gif.h"

GfxClutPacket gGfxDepthFog;

void GfxDepthFog_Init(i32 block)
{
    GfxClut_InitPacket(&gGfxDepthFog, static_cast<u16>(block));
    GfxPost_FillClut(gGfxDepthFog.colours, 256, [](i32 i) { return static_cast<u32>(255 - i) << 24; });
}

// The distance takes its way through the picture's alpha: the depth buffer can't be read and written at once.
void GfxDepthFog_Draw()
{
    constexpr i32 kRowsIn16Bits = 2 * kScreenHeight;
    GfxPost_LoadClut(&gGfxDepthFog);
    Dma_AddZbuf(kGfxDepthPage, 1);
    GfxPost_ShiftHighWord(Gfx_FramePage(), kGfxDepthBlock, kRowsIn16Bits);
    Dma_AddFrame(kGfxDepthPage, 8, kGfxAlphaOnly);
    Dma_AddFillRect(kScreenLeft, kScreenTop, kScreenWidth, kScreenHeight, 0);
    GfxPost_DrawDepthClut(1, Gfx_FramePage() * kGsBlocksPerPage, gGfxDepthFog.block, kGfxBlend);
    Dma_AddFrame(Gfx_FramePage(), 8, 0);
}
