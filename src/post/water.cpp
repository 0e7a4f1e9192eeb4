/*
 * Redraws a view from a half-high copy of itself, bent by two ripples and tinted. Draw picks the
 * views whose cameras are below the water level, and DrawView moves the ripples on, copies the
 * view into the work buffer and lays it back as five bands of triangles. The screen points stay on
 * a fixed grid, and just the texels they show are moved. Both views use the same buffer in turn,
 * while each has its own phases and colour.
 */
#include "post/water.h"

#include "battle/battle.h"
#include "cameras/battle_camera.h"
#include "core/math/library.h"
#include "post/kit.h"
#include "stages/filters/view_copy.h"
#include "stages/stage.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gif.h"
#include "sys/heap.h"

#include <algorithm>

struct GfxWaterView {
    Real phases[2];
    Real speeds[2];
    u32 colour;
};
static_assert(sizeof(GfxWaterView) == 20);

struct GfxWater {
    GfxWaterView views[2];
};

Ref<GfxWater> gGfxWater;

namespace {

constexpr i32 kRows = 5;
constexpr i32 kCopyHeight = kScreenHeight / 2;
constexpr Real kPi = 3.14159265_r;

struct Area {
    i32 x, width;
    i32 columns;

    // Columns count both edges, so 5 of them split 256 pixels into four parts of 64, and the last
    // lands exactly on the width.
    i32 column(i32 i) const { return i * width / (columns - 1); }
};

// A point of the picture's copy, in sixteenths of a texel.
struct Texel {
    i32 u, v;
};

i32 rowOf(i32 row)
{
    return row * kCopyHeight / kRows;
}

void addRipple(Texel *texel, Real x, Real y, Real centerX, Real centerY, Real phase)
{
    const Real dx = x - centerX, dy = y - centerY;
    // Grid points are whole numbers and the centres lie at 44.8 and 179.2 down, so the distance
    // that divides below cannot be 0. Moved centres must keep to that.
    const Real distance = Port_sqrtf(dx * dx + dy * dy);
    // Rings lie about 31 texels apart, 2 pi / 0.2, and run towards the centre as the phase grows.
    const Real wave = Port_cosf(0.2_r * distance + phase);
    texel->u += i32(dx / distance * wave * 3.0_r * 16.0_r);
    texel->v += i32(dy / distance * wave * 3.0_r * 16.0_r);
}

// The top row stands still, so that the view's edge stays straight.
Texel texelAt(const GfxWaterView &view, const Area &area, i32 column, i32 row)
{
    const i32 x = area.column(column), y = rowOf(row);
    Texel texel = {16 * x, 16 * y};
    if (row == 0)
        return texel;
    const Real width = Real(area.width);
    addRipple(&texel, Real(x), Real(y), 0.2_r * width, 44.8_r, view.phases[0]);
    addRipple(&texel, Real(x), Real(y), 0.7_r * width, 179.2_r, view.phases[1]);
    // At the edges a ripple can push a texel below 0, which the unsigned UV register cannot hold,
    // or past the copy.
    return {std::clamp(texel.u, 0, 16 * area.width), std::clamp(texel.v, 0, 16 * kCopyHeight)};
}

void advance(GfxWaterView *view)
{
    for (i32 i = 0; i < 2; i++) {
        view->phases[i] += view->speeds[i];
        // A whole turn less leaves the cosine as it was and keeps the phase small, so that the
        // tiny steps do not drown in rounding.
        if (view->phases[i] > kPi)
            view->phases[i] -= 2.0_r * kPi;
    }
}

u64 wideFrame()
{
    return 8 << 16 | kWork256.page;
}

void copyView(u64 **out, const Area &area)
{
    Gif_PutRegisters(out, false,
                     {
                         {kGsTest_1, kGfxDrawAlways},
                         {kGsFba_1, 0},
                         {kGsTex1_1, kGfxBilinear},
                         {kGsTex0_1, GfxPost_Texture(Gfx_FramePage() * kGsBlocksPerPage, kScreenWidth, false)},
                         {kGsFrame_1, wideFrame()},
                         {kGsZbuf_1, kGfxKeepDepth},
                         {kGsScissor_1, Gfx_Scissor(0, 0, area.width, kCopyHeight)},
                         {kGsClamp_1, GfxPost_SeenColumns(area.x, area.width).texels()},
                         {kGsAlpha_1, kGfxBlend},
                     });
    Gif_PutRegisters(out, false, {{kGsPrim, kGfxCopySprite}, {kGsRgbaq, Gif_Rgbaq(kGfxPlain)}});
    // The copy starts at column 0 for the right half as well, which is why drawBands counts its
    // texels from there.
    GfxPost_PutStripes(out, false,
                       {.count = area.width / 32,
                        .texels = {area.x, 0, 32, kScreenHeight},
                        .pixels = {kScreenLeft, kScreenTop, 32, kCopyHeight}});
}

void drawBands(u64 **out, const GfxWaterView &view, const Area &area)
{
    constexpr u64 kTexturedStrip = 0x114;
    Gif_PutRegisters(out, false,
                     {
                         {kGsTex0_1, GfxPost_Texture(kWork256.block(), kScreenWidth, false)},
                         {kGsFrame_1, Gfx_FrameRegister()},
                         {kGsScissor_1, GfxPost_SeenColumns(area.x, area.width).scissor()},
                         {kGsClamp_1, Gfx_ClampRegion(0, area.width - 1, 0, kCopyHeight - 1)},
                     });
    for (i32 band = 0; band < kRows; band++) {
        // Writing the primitive again starts a new strip; without it triangles would join the end
        // of one band to the next.
        Gif_PutRegisters(out, false, {{kGsPrim, kTexturedStrip}, {kGsRgbaq, Gif_Rgbaq(view.colour)}});
        Gif_PutListTag(out, false, area.columns, {kGsUv, kGsXyz2, kGsUv, kGsXyz2});
        for (i32 column = 0; column < area.columns; column++) {
            for (const i32 row : {band, band + 1}) {
                const Texel texel = texelAt(view, area, column, row);
                const i32 x = kScreenLeft + area.x + area.column(column), y = kScreenTop + row * kScreenHeight / kRows;
                *(*out)++ = Gif_Uv(texel.u, texel.v);
                *(*out)++ = Gif_Xyz2(x * 16, y * 16);
            }
        }
    }
}

} // namespace

void GfxWater_Init()
{
    gGfxWater = Heap_New<GfxWater>();
    // Red and green fall to 92 of 128 and blue stays, until a stage brings its own colour.
    for (GfxWaterView &view : gGfxWater->views)
        view = {{0.0_r, 0.0_r}, {0.06_r, 0.04_r}, 0x80805C5C};
}

void GfxWater_Term()
{
    if (gGfxWater)
        Heap_Free(gGfxWater);
    gGfxWater = nullptr;
}

void GfxWater_LoadStageColor()
{
    const StgWaterBlock *water = BtlStage_GetWaterColour();
    if (!water || !(water->flags & StgWaterBlock::kEnabled))
        return;
    for (GfxWaterView &view : gGfxWater->views)
        view.colour = water->colour;
}

void GfxWater_Draw()
{
    if (!gBtlCam)
        return;
    if (!StgView_AreHalves()) {
        if (GfxPost_IsUnderWater(gBtlCamView))
            GfxWater_DrawView(0, 0);
        return;
    }
    for (i32 i = 0; i < 2; i++) {
        if (GfxPost_IsUnderWater(&gBtlCam->views[i].view))
            GfxWater_DrawView(1, i);
    }
}

void GfxWater_DrawView(i32 split, i32 view)
{
    const u64 flags = Battle_GetWork()->flags;
    const StgWaterBlock *water = BtlStage_GetWaterColour();
    if (flags & BattleWork::kSwapsStage || !water || !(water->flags & StgWaterBlock::kEnabled))
        return;
    GfxWaterView &state = gGfxWater->views[view];
    // In a pause the ripples stand still but are still drawn.
    if (!(flags & BattleWork::kPaused))
        advance(&state);

    const i32 half = kScreenWidth / 2;
    const Area area = split ? Area{view * half, half, 5} : Area{0, kScreenWidth, 10};
    Gfx_AddDefaultEnv();
    u64 *out = Dma_BeginDirect();
    copyView(&out, area);
    drawBands(&out, state, area);
    // Later drawing needs depth writing and the whole screen again, which copyView and drawBands
    // took away.
    Gif_PutRegisters(&out, true, {{kGsZbuf_1, kGfxWriteDepth}, {kGsScissor_1, kGfxScreenScissor}});
    Dma_EndDirect(out);
}
