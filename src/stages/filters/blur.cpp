/*
 * Smears a view's picture away from a centre by laying it over itself again and again, a little
 * larger each time. The setters fill a record in gStgBlur; StgBlur_DrawAll picks the views, and
 * for each of them draw finds the record, takes a small copy of the picture, runs zoom between two
 * work buffers and puts the result on the screen with show. Records outlast the frame, so a blur
 * stays until its alphas are zero again, which is also the state after StgBlur_Reset.
 */
#include "stages/filters/blur.h"

#include "battle/tag/state.h"
#include "cameras/battle_camera.h"
#include "cameras/demo_camera.h"
#include "stages/filters/view_copy.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <algorithm>

struct StgBlurView {
    enum Colour { kCenter, kRing, kCorners, kPass, kColours };

    Vec4 direction; // x and y give the centre
    Real strength, scaleX, scaleY;
    i32 passes;
    u32 colours[kColours];
    i32 isOnScreen;
};

StgBlurView gStgBlur[kTagActors];

namespace {

// The picture goes to and fro between these.
constexpr u32 kBuffers[] = {kWork256.page, 364};

struct Point {
    i32 x, y;
};

Point middle(Point a, Point b)
{
    return {a.x + (b.x - a.x) / 2, a.y + (b.y - a.y) / 2};
}

// The passes' own colour is left out: it weighs the smear inside the buffers, but nothing reaches
// the screen unless the centre, ring or corners have alpha.
bool isSeen(const StgBlurView &blur)
{
    return std::any_of(blur.colours, blur.colours + StgBlurView::kPass, [](u32 colour) { return colour >> 24 != 0; });
}

Vec4 directionOf(const StgBlurView &blur, const Mtx *view)
{
    if (blur.isOnScreen)
        return blur.direction;
    // A direction in the world turns with the camera but doesn't move with it, so the translation
    // is cleared, in a copy that spares the caller's matrix.
    Mtx turn = *view;
    Mtx_ClearTrans(&turn);
    Vec4 direction;
    Mtx_MulVec4(&direction, &turn, &blur.direction);
    return direction;
}

// Copies one buffer into the other, and lays the picture over it once more, a little larger.
void zoom(u64 **out, const StgBlurView &blur, const Vec4 &direction, i32 width, i32 pass)
{
    // Doubles with each pass: 1, 2, 4. A strength of 1 thus insets the source by 1, 2 and 4
    // texels.
    const Real factor = Real(1 << pass);
    const i32 inset = i32(factor * blur.strength);
    const i32 x = i32(blur.scaleX * factor * direction.x), y = i32(factor * blur.scaleY * direction.y);
    const u32 from = kBuffers[pass % 2], to = kBuffers[(pass + 1) % 2];
    Gif_PutRegisters(out, false,
                     {
                         {kGsTex0_1, GfxPost_Texture(from * kGsBlocksPerPage, kWork256.size, false)},
                         {kGsFrame_1, kWork256.size / 64 << 16 | to},
                     });
    // This plain copy comes first, so that the blended sprite has the unmoved picture beneath it.
    Dma_PutTexStrips(out, 0, 0, width, kViewCopyRows, 0, 0, 0, 0, width, kViewCopyRows, kHalfTexel, kHalfTexel,
                     kGfxPlain, 0);

    const auto texel = [](i32 u, i32 v) {
        return Gif_Uv(static_cast<u32>(u * 16 + kHalfTexel), static_cast<u32>(v * 16 + kHalfTexel));
    };
    Gif_PutRegisters(out, false, {{kGsPrim, kGfxBlendSprite}, {kGsRgbaq, Gif_Rgbaq(blur.colours[StgBlurView::kPass])}});
    // Trimming the source's edges is what enlarges it. A positive x trims the left edge further, a
    // negative one the right. With width 256, inset 2 and x 8, texels 10 to 254 are stretched over
    // 256 columns.
    Gif_PutListTag(out, false, 1, {kGsUv, kGsXyz2, kGsUv, kGsXyz2});
    *(*out)++ = texel(inset + std::max(x, 0), inset + std::max(y, 0));
    *(*out)++ = Gif_Xyz2(kScreenX, kScreenY);
    *(*out)++ = texel(width - inset + std::min(x, 0), kViewCopyRows - inset + std::min(y, 0));
    *(*out)++ = Gif_Xyz2(static_cast<u32>(kScreenX + width * 16), kScreenY + kViewCopyRows * 16);
}

// Two rings round the centre.
void show(u64 **out, const StgBlurView &blur, const StgViewCopy &copy, const Vec4 &direction)
{
    constexpr i32 kCorners = 4;
    const auto place = [](Real part, i32 size) { return i32((part * 0.5_r + 0.5_r) * Real(size)); };
    const Point center = {place(direction.x, copy.width), place(direction.y, kScreenHeight)};
    const Point corners[kCorners] = {{0, 0}, {copy.width, 0}, {copy.width, kScreenHeight}, {0, kScreenHeight}};
    const auto put = [&](Point p, StgBlurView::Colour colour) {
        // The copy has half the screen's resolution, so a pixel counts 8 sixteenths of a texel.
        StgViewCopy_PutPoint(out, copy.x + p.x, p.y, p.x * 8 + kHalfTexel, p.y * 8 + kHalfTexel, blur.colours[colour]);
    };

    // Five pairs for four corners: the last pair repeats the first and closes the ring.
    StgViewCopy_BeginStrip(out, 2 * (kCorners + 1));
    for (i32 i = 0; i <= kCorners; i++) {
        put(center, StgBlurView::kCenter);
        put(middle(center, corners[i % kCorners]), StgBlurView::kRing);
    }
    StgViewCopy_BeginStrip(out, 2 * (kCorners + 1));
    for (i32 i = 0; i <= kCorners; i++) {
        put(middle(center, corners[i % kCorners]), StgBlurView::kRing);
        put(corners[i % kCorners], StgBlurView::kCorners);
    }
}

// A team battle's views can show anybody.
const StgBlurView &blurOf(i32 split, i32 view)
{
    // Split views and team battles index by fighter, other battles by view; the setters must be
    // given the same index.
    if (split)
        return gStgBlur[TagBattle_SplitViewActor(view)];
    return gStgBlur[TagBattle_Active() ? TagBattle_CameraActor(TagBattle_ViewActor()) : view];
}

void draw(i32 split, i32 number, const Mtx *view)
{
    const StgBlurView &blur = blurOf(split, number);
    if (!isSeen(blur))
        return;
    const Vec4 direction = directionOf(blur, view);
    const StgViewCopy copy = StgViewCopy_Of(split, number, kWork256.size);
    u64 *out = Dma_BeginDirect();
    Gfx_PutDefaultEnv(&out);
    StgViewCopy_Take(&out, copy, 0);
    Gif_PutRegisters(&out, false, {{kGsClamp_1, Gfx_ClampRegion(0, copy.columns() - 1, 0, kViewCopyRows - 1)}});
    for (i32 pass = 0; pass < blur.passes; pass++)
        zoom(&out, blur, direction, copy.columns(), pass);
    // Picks the buffer written last: of 3 passes, the last has number 2 and writes to index 1,
    // which is 3 % 2.
    StgViewCopy_BeginShow(&out, copy, kBuffers[blur.passes % 2] * kGsBlocksPerPage);
    show(&out, blur, copy, direction);
    Gfx_PutDefaultEnv(&out);
    Dma_EndDirect(out);
}

} // namespace

void StgBlur_Reset()
{
    // Its alpha is 0, so isSeen skips the blur until a caller sets a colour.
    constexpr u32 kNothing = 0x808080;
    for (StgBlurView &blur : gStgBlur) {
        blur = {{0.0_r, 0.0_r, 1.0_r, 0.0_r}, 0.0_r, 2.0_r, 2.0_r, 3, {}, 1};
        std::ranges::fill(blur.colours, kNothing);
    }
}

void StgBlur_SetPasses(i32 view, i32 passes)
{
    gStgBlur[view].passes = std::max(passes, 1);
}

void StgBlur_SetScale(i32 view, Real strength, Real x, Real y)
{
    StgBlurView &blur = gStgBlur[view];
    blur.strength = strength;
    blur.scaleX = x;
    blur.scaleY = y;
}

void StgBlur_SetCenter(i32 view, const Vec4 *direction, i32 isOnScreen)
{
    // Centres on the screen are normalised too, so z counts: (0, 0, 1) is the exact middle, while
    // (1, 0, 1) gives an x of about 0.71.
    Vec3_Normalize(&gStgBlur[view].direction, direction);
    gStgBlur[view].isOnScreen = isOnScreen;
}

void StgBlur_SetColor(i32 view, i32 colour, u32 r, u32 g, u32 b, u32 a)
{
    // Each channel must fit in 8 bits, or it spills into the next.
    gStgBlur[view].colours[colour] = r | g << 8 | b << 16 | a << 24;
}

void StgBlur_DrawAll()
{
    if (!gBtlCam) {
        draw(0, 0, &gBtlCamView->view);
        return;
    }
    const auto matrixOf = [](i32 view) { return &gBtlCam->views[view].view.view; };
    if (StgView_AreHalves()) {
        draw(1, 0, matrixOf(0));
        draw(1, 1, matrixOf(1));
        return;
    }
    const i32 view = DemoCam_IsActive() ? 0 : StgView_GetCurrent();
    draw(0, view, matrixOf(view));
}
