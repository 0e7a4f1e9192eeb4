/*
 * Packs the GS commands that copy a view into a smaller buffer and draw it back as coloured
 * strips. A filter takes the copy, begins the show, then begins a strip and puts its points. The
 * order counts, because the later calls draw with registers that the earlier ones have set.
 */
#include "stages/filters/view_copy.h"

#include "battle/scene.h"
#include "cameras/battle_camera.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"

void StgViewCopy_Take(u64 **out, const StgViewCopy &copy, i32 shift)
{
    // FRAME counts the buffer's width in units of 64 pixels: 512 gives 8.
    const u32 frame = static_cast<u32>(copy.bufferWidth) / 64 << 16 | kWork256.page;
    Gif_PutRegisters(out, false,
                     {
                         {kGsTest_1, kGfxDrawAlways},
                         {kGsZbuf_1, kGfxKeepDepth},
                         {kGsTex0_1, GfxPost_Texture(Gfx_FramePage() * kGsBlocksPerPage, kScreenWidth, false)},
                         {kGsFrame_1, frame},
                         {kGsScissor_1, Gfx_Scissor(0, 0, copy.columns(), kViewCopyRows)},
                         {kGsClamp_1, GfxPost_SeenColumns(copy.x, copy.width).texels()},
                     });
    Dma_PutTexStrips(out, 0, 0, copy.columns(), kViewCopyRows, 0, 0, copy.x, 0, copy.x + copy.width, kScreenHeight,
                     shift, shift, kGfxPlain, 0);
}

void StgViewCopy_BeginShow(u64 **out, const StgViewCopy &copy, u32 block, u32 mask)
{
    // Depth and test aren't set here, so those of StgViewCopy_Take still hold. The scissor keeps
    // points beyond the view out of the other half.
    Gif_PutRegisters(out, false,
                     {
                         {kGsTex0_1, GfxPost_Texture(block, static_cast<u32>(copy.bufferWidth), false)},
                         {kGsFrame_1, Gfx_FrameRegister(mask)},
                         {kGsScissor_1, GfxPost_SeenColumns(copy.x, copy.width).scissor()},
                         {kGsClamp_1, Gfx_ClampRegion(0, copy.columns() - 1, 0, kViewCopyRows - 1)},
                     });
}

void StgViewCopy_BeginStrip(u64 **out, i32 points)
{
    constexpr u64 kShadedStrip = 0x15C;
    Gif_PutRegisters(out, false, {{kGsPrim, kShadedStrip}});
    // The tag promises this many points, so exactly as many calls of StgViewCopy_PutPoint have to
    // follow.
    Gif_PutListTag(out, false, static_cast<u32>(points), {kGsNop, kGsRgbaq, kGsUv, kGsXyz2});
}

void StgViewCopy_PutPoint(u64 **out, i32 x, i32 y, i32 u, i32 v, u32 colour)
{
    // Four words for the tag's four registers. The zero goes to the NOP and keeps a point at two
    // whole quadwords.
    u64 *point = *out;
    *point++ = 0;
    *point++ = Gif_Rgbaq(colour);
    *point++ = Gif_Uv(static_cast<u32>(u), static_cast<u32>(v));
    *point++ = Gif_Xyz2(static_cast<u32>(kScreenX + x * 16), static_cast<u32>(kScreenY + y * 16));
    *out = point;
}

bool StgView_AreHalves()
{
    return gBtlCam && !BtlScene_IsSingleView();
}

i32 StgView_GetCurrent()
{
    return gBtlCam && gBtlCam->current == &gBtlCam->views[1];
}
