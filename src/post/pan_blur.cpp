/*
 * Follows the horizontal movement of both battle cameras from frame to frame, turns its speed into
 * a blur level and draws smeared copies over the views. Draw first updates both views, then writes
 * a strength made from the depth buffer's spare byte into the picture's alpha and copies the
 * picture into the 256 buffer. From there a view goes shrunk into the 128 buffer, is smeared and
 * blended back by its alpha. The views share both buffers, so one must be finished before the next
 * begins.
 */
#include "post/pan_blur.h"

#include "battle/battle.h"
#include "cameras/battle_camera.h"
#include "gs/window/video.h"
#include "post/kit.h"
#include "stages/filters/view_copy.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/texture_set.h"
#include "sys/gif.h"
#include "sys/heap.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <algorithm>

struct StgPanBlurView {
    // A copy of the picture, moved sideways.
    struct Copy {
        Real shift;
        Real alpha;
    };

    Mtx camera;
    Mtx lastCamera;
    Real scale;
    Real level;     // 0 to 1
    Real direction; // -1 to 1
    i32 index;      // of the camera
    i32 x, y, width, height;
    Copy copies[2];
};

struct StgPanBlur {
    GfxClutPacket clut;
    StgPanBlurView views[2];
};

Ref<StgPanBlur> gStgPanBlur;

namespace {

// Starting to swing and swinging fast blur, what lies between does not.
Real levelChange(Real speed)
{
    // From none to full takes ten updates and back to none seven: 1.0 / 0.1 and 1.0 / 0.15. A
    // speed of exactly 4.0 holds the level.
    if (speed < 1.0_r || (speed >= 2.5_r && speed < 4.0_r))
        return -0.15_r;
    return speed == 4.0_r ? 0.0_r : 0.1_r;
}

void placeView(StgPanBlurView *view, i32 index, bool split)
{
    view->scale = 101.0_r;
    view->index = index;
    view->x = split && index ? kScreenWidth / 2 : 0;
    view->y = 0;
    view->width = split ? kScreenWidth / 2 : kScreenWidth;
    view->height = kScreenHeight;
}

u32 strengthOf(const StgPanBlurView *view)
{
    // A level of 0.5 gives alpha 50; the grey of 128 leaves the texture's colours unchanged.
    return static_cast<u32>(i32(view->scale * view->level)) << 24 | 0x808080;
}

void restore()
{
    // blendIn leaves the frame's alpha protected, and the depth test and texture clamp of the
    // passes are still set; later drawing would inherit them.
    Dma_AddRegisters({
        {kGsFrame_1, Gfx_FrameRegister()},
        {kGsXyoffset_1, kGfxScreenOffset},
        {kGsScissor_1, kGfxScreenScissor},
        {kGsTest_1, kGfxDrawNearer},
        {kGsZbuf_1, kGfxWriteDepth},
        {kGsClamp_1, 0},
    });
}

void shrinkView(u64 **out, const StgPanBlurView *view, i32 u, i32 halves)
{
    // A whole view has 8 stripes of 32 texels, each 16 pixels wide, and a half has 4, each 32
    // wide, so both fill the 128 pixels.
    const i32 stripes = 8 / halves;
    const i32 left = kWork128.origin();
    // The alpha written here is the picture's alpha times the view's strength, and blendIn mixes
    // by it.
    Gif_PutRegisters(out, false,
                     {
                         {kGsZbuf_1, kGfxKeepDepth},
                         {kGsFrame_1, kWork128.frame()},
                         {kGsXyoffset_1, kWork128.offset()},
                         {kGsScissor_1, kWork128.scissor()},
                         {kGsClamp_1, Gfx_ClampRegion(0, 255, 0, 255)},
                         {kGsTexflush, 0},
                         {kGsTex0_1, GfxPost_Texture(kWork256, true)},
                         {kGsPrim, kGfxCopySprite},
                         {kGsRgbaq, Gif_Rgbaq(strengthOf(view))},
                     });
    GfxPost_PutStripes(out, false,
                       {.count = stripes, .texels = {u, 0, 32, 256}, .pixels = {left, left, 128 / stripes, 128}});
}

void smear(u64 **out, const StgPanBlurView *view, i32 u, i32 halves)
{
    const i32 left = kWork128.origin();
    // Protects that alpha, so that the copies change colours alone.
    Gif_PutRegisters(out, false, {{kGsFrame_1, u64{kGfxColourOnly} << 32 | kWork128.frame()}});
    for (const StgPanBlurView::Copy &copy : view->copies) {
        const u32 alpha = static_cast<u32>(i32(copy.alpha)) << 24;
        Gif_PutRegisters(out, false, {{kGsPrim, kGfxBlendSprite}, {kGsRgbaq, Gif_Rgbaq(alpha | 0x808080)}});
        // The shift loses its fraction: 0.6 moves the first copy by 0 pixels and its double, 1.2,
        // the second by 1. Columns that a moved copy leaves bare keep the shrunken picture.
        GfxPost_PutStripes(out, false,
                           {.count = 1,
                            .texels = {u, 0, 256 / halves, 256},
                            .pixels = {left + i32(copy.shift), left, 128, 128},
                            .shift = kHalfTexel});
    }
}

void blendIn(u64 **out, const StgPanBlurView *view)
{
    const u64 texture = GfxPost_Texture(kWork128, true);
    Gif_PutRegisters(out, false,
                     {
                         {kGsFrame_1, Gfx_FrameRegister(kGfxColourOnly)},
                         {kGsXyoffset_1, kGfxScreenOffset},
                         {kGsAlpha_1, kGfxBlend},
                         {kGsRgbaq, Gif_Rgbaq(kGfxPlain)},
                         {kGsTexflush, 0},
                         {kGsTex0_1, texture},
                         {kGsClamp_1, Gfx_ClampRegion(0, kWork128.size - 1, 0, kWork128.size - 1)},
                         {kGsScissor_1, Gfx_Scissor(view->x, view->y, view->width, view->height)},
                         {kGsPrim, kGfxBlendSprite},
                     });
    const i32 stripes = view->width / 32;
    GfxPost_PutStripes(out, false,
                       {.count = stripes,
                        .texels = {0, 0, 128 / stripes, 127},
                        .pixels = {kScreenLeft + view->x, kScreenTop, 32, kScreenHeight},
                        .shift = kHalfTexel});
    Gif_PutRegisters(out, true, {{kGsZbuf_1, kGfxWriteDepth}, {kGsScissor_1, kGfxScreenScissor}});
}

} // namespace

void StgPanBlur_Init(i32 block)
{
    gStgPanBlur = Heap_New<StgPanBlur>();
    GfxClut_InitPacket(&gStgPanBlur->clut, static_cast<u16>(block));
    // A spare byte of 0 blurs most with alpha 128, 100 gives 78 and 255 leaves 1.
    GfxPost_FillClut(gStgPanBlur->clut.colours, 256,
                     [](i32 i) { return 0x808080 | static_cast<u32>(128 - i / 2) << 24; });
}

void StgPanBlur_Term()
{
    Heap_Free(gStgPanBlur);
    gStgPanBlur = nullptr;
}

i32 StgPanBlur_UpdateView(StgPanBlurView *view)
{
    // Must come before the new camera is read, or both would be the same and the speed 0.
    view->lastCamera = view->camera;
    Mtx_InverseRT(&view->camera, &gBtlCam->views[view->index].view.view);
    Vec4 &now = view->camera.row[3], &last = view->lastCamera.row[3];
    now.y = last.y = 0.0_r; // only turns count

    Vec4 a, b, turn;
    Vec3_Normalize(&a, &now);
    Vec3_Normalize(&b, &last);
    // The y of this cross product is the sine of the angle between the two flat directions, and
    // its sign tells which way the camera went.
    Vec3_Cross(&turn, &b, &a);
    view->level += levelChange(Vec3_Dist(&last, &now));
    view->level = std::min(view->level, 1.0_r);
    if (view->level < 0.0_r) {
        view->level = 0.0_r;
        return 0;
    }
    // Full direction is reached at a sine of 0.01, about 0.6 degrees.
    view->direction = std::clamp(turn.y * 100.0_r, -1.0_r, 1.0_r);

    // At full level the copies get 101 and 69; at 0.3 the first gets 30 and the second, below
    // zero, is held at 0.
    const auto alphaOf = [view](Real less) { return Real(std::max(i32(view->scale * view->level - less), 0)); };
    view->copies[0] = {view->direction, alphaOf(0.0_r)};
    view->copies[1] = {view->direction * 2.0_r, alphaOf(32.0_r)};
    return 1;
}

void StgPanBlur_Draw()
{
    Gfx_AddDefaultEnv();
    Dma_AddZbuf(kGfxDepthPage, 1);

    // The levels follow the cameras also while the effect is switched off, or the other one shows.
    const i32 areHalves = StgView_AreHalves();
    const bool isPaused = Battle_GetWork()->flags & BattleWork::kPaused;
    bool isBlurred[2] = {};
    for (i32 i = 0; i < 2; i++) {
        StgPanBlurView *view = &gStgPanBlur->views[i];
        placeView(view, i, areHalves);
        // UpdateView stands left of the && so that a hidden view is followed too. In a pause the
        // last level stays in use, and a level of 0 then gives strength 0, which changes nothing.
        isBlurred[i] = (isPaused || StgPanBlur_UpdateView(view)) && (areHalves || i == StgView_GetCurrent());
    }
    if (Port_FxOff(kEffectMovementBlur) || !(isBlurred[0] || isBlurred[1]))
        return;

    GfxPost_LoadClut(&gStgPanBlur->clut);
    // The strengths go into the alpha while the colours stay, since CopyScreen takes both.
    Dma_AddFrame(Gfx_FramePage(), 8, kGfxAlphaOnly);
    GfxPost_DrawDepthClut(0, kGfxDepthBlock, gStgPanBlur->clut.block, kGfxBlend);
    StgPanBlur_CopyScreen();
    for (i32 i = 0; i < 2; i++) {
        if (isBlurred[i])
            StgPanBlur_DrawView(&gStgPanBlur->views[i], areHalves);
    }
    restore();
}

void StgPanBlur_CopyScreen()
{
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, false,
                     {
                         {kGsColclamp, 1},
                         {kGsFba_1, 0},
                         {kGsFrame_1, kWork256.frame()},
                         {kGsZbuf_1, kGfxKeepDepth},
                         {kGsXyoffset_1, kWork256.offset()},
                         {kGsScissor_1, kWork256.scissor()},
                         {kGsClamp_1, Gfx_ClampRegion(0, kScreenWidth - 1, 0, kScreenHeight - 1)},
                         {kGsTex1_1, kGfxBilinear},
                         {kGsTest_1, kGfxDrawAlways},
                     });
    Gif_PutRegisters(&out, false,
                     {
                         {kGsTexflush, 0},
                         {kGsTex0_1, GfxPost_FrameTexture()},
                         {kGsAlpha_1, kGfxBlend},
                         {kGsTest_1, kGfxDrawAlways},
                         {kGsPrim, kGfxCopySprite},
                         {kGsRgbaq, Gif_Rgbaq(kGfxPlain)},
                     });
    const i32 left = kWork256.origin();
    GfxPost_PutStripes(&out, true, {.count = 16, .texels = {0, 0, 32, kScreenHeight}, .pixels = {left, left, 16, 256}});
    Dma_EndDirect(out);
}

void StgPanBlur_DrawView(const StgPanBlurView *view, i32 split)
{
    // The copy is half as wide as the picture, so the right view starts at texel 128, not 256.
    const i32 u = split && view->index ? 128 : 0;
    const i32 halves = split ? 2 : 1;
    u64 *out = Dma_BeginDirect();
    shrinkView(&out, view, u, halves);
    smear(&out, view, u, halves);
    blendIn(&out, view);
    Dma_EndDirect(out);
}
