/*
 * Colours the picture by the upper byte of each depth value, which picks one of 256 table entries.
 * Init allocates and fills the table and must come before Draw, which loads it for each pass; Term
 * frees it.
 */
#include "post/alpha_key.h"

#include "gs/placement/placement.h"
#include "post/kit.h"
#include "sys/dma.h"
#include "sys/gfx/texture_set.h"
#include "sys/heap.h"

#include <iterator>

Ref<GfxClutPacket> gGfxAlphaKey;

namespace {

constexpr u16 kClutBlock = 16020;
constexpr i32 kFirstKey = 0xF4; // objects that are seen through write this number and up

constexpr u32 kColours[] = {
    0x30FF3F3F, 0x30FF0080, 0x3020FFFF, 0x300000FF, 0x3000FF00, 0x30FFFD54,
    0x30FF00FF, 0x30FF0040, 0x3020FFFF, 0x302AFFFF, 0x3034FFFF,
};

u32 colourOf(i32 object)
{
    // Key 0xF4 takes the first of eleven colours and 0xFE the last; 0xFF and the numbers below
    // 0xF4 get 0, alpha included.
    const i32 key = object - kFirstKey;
    return key >= 0 && key < static_cast<i32>(std::size(kColours)) ? kColours[key] : 0;
}

} // namespace

void GfxAlphaKey_Init()
{
    gGfxAlphaKey = GfxClut_InitPacket(Heap_New<GfxClutPacket>(), kClutBlock);
    GfxPost_FillClut(gGfxAlphaKey->colours, 256, colourOf);
}

void GfxAlphaKey_Term()
{
    Heap_Free(gGfxAlphaKey);
    gGfxAlphaKey = nullptr;
}

void GfxAlphaKey_Draw()
{
    Port_GsMarker(kMarkerAlphaKey);
    GfxPost_LoadClut(gGfxAlphaKey);
    Dma_AddZbuf(kGfxDepthPage, 1);
    GfxPost_DrawDepthClut(0, kGfxDepthBlock, kClutBlock, kGfxBlend);
    Dma_AddZbuf(kGfxDepthPage, 0);
}
