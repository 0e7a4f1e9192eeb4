/*
 * Queues the GS registers that the model passes draw with. BtlObjDraw_SetEnv and ObjGs_AddFadeEnv
 * state the full set for both contexts, including the scissor of the current view. The other
 * functions change only a few registers and rely on a full set before them. A model's texture goes
 * through the first context and its light through the second, so the two differ in mask, blending
 * and clamping.
 */
#include "models/environment.h"

#include "cameras/view.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/registers.h"
#include "sys/gif.h"

namespace {

struct Differences {
    u32 frameMask; // of the first context
    u64 alpha;     // of the second, as is
    // Also of the second context; the first one gets 0, which repeats the texture.
    u64 clamp;
};

void putCommon(u64 **out, const Differences &d)
{
    const View *view = gBtlCamView;
    // The view's limits are inclusive and Gfx_Scissor takes a size, hence the + 1: 0 to 639 is 640
    // wide.
    const u64 scissor = Gfx_Scissor(view->scissorMinX, view->scissorMinY, view->scissorMaxX - view->scissorMinX + 1,
                                    view->scissorMaxY - view->scissorMinY + 1);
    Gif_PutRegisters(out, false,
                     {
                         {kGsFrame_1, Gfx_FrameRegister(d.frameMask)},
                         {kGsFrame_2, Gfx_FrameRegister()},
                         {kGsZbuf_1, kGfxWriteDepth},
                         {kGsZbuf_2, kGfxWriteDepth},
                         {kGsXyoffset_1, kGfxScreenOffset},
                         {kGsXyoffset_2, kGfxScreenOffset},
                         {kGsScissor_1, scissor},
                         {kGsScissor_2, scissor},
                         {kGsAlpha_1, kGfxBlend},
                         {kGsAlpha_2, d.alpha},
                         {kGsTest_1, kGfxDrawNear},
                         {kGsTest_2, kGfxDrawNear},
                         {kGsTex1_1, kGfxBilinear},
                         {kGsTex1_2, kGfxBilinear},
                         {kGsFba_1, 0},
                         {kGsFba_2, 0},
                         {kGsClamp_1, 0},
                         {kGsClamp_2, d.clamp},
                     });
}

} // namespace

void BtlObjDraw_SetEnv()
{
    u64 *out = Dma_BeginDirect();
    putCommon(&out, {0, kGfxBlend, 0});
    // PRMODECONT 1 takes the drawing mode from each primitive again, which the shadows switch off.
    Gif_PutRegisters(&out, true, {{kGsColclamp, 1}, {kGsPrmodecont, 1}});
    Dma_EndDirect(out);
}

void ObjGs_AddTextureEnv()
{
    Dma_AddRegisters({
        {kGsAlpha_1, kGfxReplace},
        {kGsTest_1, kGfxDrawNear},
        {kGsFba_1, 0},
        {kGsTex1_1, kGfxBilinear},
        {kGsClamp_1, 0},
        {kGsTest_2, kGfxDrawNear},
        {kGsTex1_2, kGfxBilinear},
        {kGsClamp_2, kGfxClampBoth},
        {kGsColclamp, 1},
        {kGsFba_2, 0},
    });
}

void ObjGs_AddFadeEnv()
{
    constexpr u64 kAddByFrameAlpha = 0x58;
    u64 *out = Dma_BeginDirect();
    // The first context writes nothing but alpha, and the second uses that alpha as the factor of
    // its addition.
    putCommon(&out, {kGfxAlphaOnly, kAddByFrameAlpha, kGfxClampBoth});
    Gif_PutRegisters(&out, true, {{kGsColclamp, 1}});
    Dma_EndDirect(out);
}

void ObjGs_AddFrame1(u32 mask)
{
    Dma_AddRegisters(
        {{kGsFrame_1, Gfx_FrameRegister(mask)}, {kGsAlpha_1, kGfxReplace}, {kGsTest_1, kGfxDrawNear}, {kGsFba_1, 0}});
}

void ObjGs_AddFrame2Alpha(u32 mask, u64 alpha)
{
    // Bits set in a mask are not written: 0xFFFFFFFF keeps the second context out of the picture
    // altogether.
    Dma_AddRegisters({{kGsAlpha_2, alpha}, {kGsFrame_2, Gfx_FrameRegister(mask)}});
}

void ObjGs_AddZbufBoth(bool keepDepth)
{
    const u64 zbuf = keepDepth ? kGfxKeepDepth : kGfxWriteDepth;
    Dma_AddRegisters({{kGsZbuf_1, zbuf}, {kGsZbuf_2, zbuf}});
}

// Switches the first context to blending and protects the picture's alpha on top of the caller's
// mask. ObjGs_AddFrameMaskBlend ends this: it replaces again, with the plain mask.
void ObjGs_AddFrameMaskOpaque(u32 mask)
{
    Dma_AddRegisters(
        {{kGsFrame_1, Gfx_FrameRegister(mask | kGfxColourOnly)}, {kGsAlpha_1, kGfxBlend}, {kGsTest_1, kGfxDrawNear}});
}

void ObjGs_AddFrameMaskBlend(u32 mask)
{
    Dma_AddRegisters({{kGsFrame_1, Gfx_FrameRegister(mask)}, {kGsAlpha_1, kGfxReplace}, {kGsTest_1, kGfxDrawNear}});
}
