/*
 * Makes the picture shimmer by drawing a copy of it back as a grid whose texture coordinates
 * wander at random. Each view has its grid in gStgHaze: step chooses targets and moves the offsets
 * toward them, then draw writes an alpha for each depth into the frame and blends the bent copy by
 * it. StgHaze_DrawAll chooses between one whole view, two halves, and halves that share one grid.
 * StgHaze_Reset goes before StgHaze_SetParams, which changes only the curve when given null.
 */
#include "stages/filters/haze.h"

#include "battle/work.h"
#include "cameras/battle_camera.h"
#include "cameras/port_camera.h"
#include "core/host_state.h"
#include "stages/curve.h"
#include "stages/filters/fog.h"
#include "stages/filters/view_copy.h"
#include "stages/stage.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/texture_set.h"
#include "sys/random.h"
#include "ui/mods.h"

#include <algorithm>

struct StgHazeView {
    static constexpr i32 kColumns = 20, kRows = 50;

    struct Point {
        i8 x, y; // sixteenths of a texel
    };

    StgCurve curve;
    // Rows lie kColumns apart in both arrays, however many columns are in use.
    Point targets[kRows * kColumns];
    Point offsets[kRows * kColumns];
    i32 columns, rows;
    i32 reachX, reachY;
    u32 colour;
    i32 interval;
    i32 frame;
    // The part of the remaining way that an offset covers in a frame.
    Real speed;
};

StgHazeView gStgHaze[2];

// Made anew for every picture.
PORT_HOST_STATE static GfxClutPacket sCluts[2];

namespace {

constexpr StgHazeBlock kDefault = {0, kGfxPlain, {{0, 128}, {200, 128}, {255, 255}}, 20, 50, 128, 128, 1, {}, 0.1_r};

// A halved screen shows half the columns, and a strip needs two.
constexpr i32 kFewestColumns = 4;

void load(StgHazeView *view, const StgHazeBlock &block)
{
    // Zero columns turn the haze off. Otherwise 4 is the least, since half of it leaves 2 and
    // putBand divides by columns - 1.
    view->columns = block.columns ? std::clamp<i32>(block.columns, kFewestColumns, StgHazeView::kColumns) : 0;
    view->rows = std::min<i32>(block.rows, StgHazeView::kRows);
    view->reachX = block.reachX;
    view->reachY = block.reachY;
    view->colour = block.colour;
    // step divides by the interval, so it can't be 0.
    view->interval = std::max<i32>(block.interval, 1);
    view->speed = block.speed;
}

// It is weaker for a camera high above the ground.
void buildClut(StgHazeView *view, i32 camera)
{
    const Real height = gBtlCam ? gBtlCam->views[camera].eye.y : gBtlCamView->eye.y;
    // Full strength at height 0, three quarters halfway up, half at the stage's top.
    StgFog_FillClut(sCluts[camera].colours, &view->curve, 1.0_r - 0.5_r * height / BtlStage_GetTop());
}

template <class Action>
void forEachPoint(StgHazeView *view, i32 columns, Action action)
{
    for (i32 row = 0; row < view->rows; row++) {
        for (i32 column = 0; column < columns; column++) {
            const i32 i = row * StgHazeView::kColumns + column;
            action(&view->targets[i], &view->offsets[i]);
        }
    }
}

void step(StgHazeView *view, i32 columns)
{
    if (gBattleWork.flags & BattleWork::kPaused)
        return;
    // New targets come every `interval` frames, beginning with the first; in between, the offsets
    // go on toward the old ones.
    if (view->frame % view->interval == 0) {
        forEachPoint(view, columns, [view](StgHazeView::Point *target, StgHazeView::Point *) {
            target->x = static_cast<i8>(Rand_IntRange(-view->reachX, view->reachX));
            target->y = static_cast<i8>(Rand_IntRange(-view->reachY, view->reachY));
        });
    }
    forEachPoint(view, columns, [view](const StgHazeView::Point *target, StgHazeView::Point *offset) {
        const auto wander = [view](i8 from, i8 to) {
            // Cutting off the fraction ends the approach before the target: at speed 0.1, an
            // offset of 0 moves by 10 toward 100, but one of 91 would move by 0.9 and stays.
            return static_cast<i8>(from + i32(Real(to - from) * view->speed));
        };
        offset->x = wander(offset->x, target->x);
        offset->y = wander(offset->y, target->y);
    });
    view->frame++;
}

// Between two rows of points. The lower edge takes the next column's offsets.
void putBand(u64 **out, const StgHazeView *view, const StgViewCopy &copy, i32 columns, i32 band)
{
    constexpr u64 kTexturedStrip = 0x154;

    Gif_PutListTag(out, false, 1, {kGsPrim, kGsRgbaq});
    *(*out)++ = kTexturedStrip;
    *(*out)++ = Gif_Rgbaq(view->colour);
    Gif_PutListTag(out, false, static_cast<u32>(2 * columns), {kGsUv, kGsXyz2});
    for (i32 column = 0; column < columns; column++) {
        // With 20 columns over 512 pixels, column 1 lies at pixel 26 and column 19 at 512, so the
        // grid reaches the edge.
        const i32 x = 16 * (column * copy.width / (columns - 1));
        const StgHazeView::Point *offset = &view->offsets[band * StgHazeView::kColumns + column];
        for (const i32 row : {band, band + 1}) {
            const i32 v = row * kViewCopyRows * 16 / (view->rows - 1) + offset->y;
            const i32 y = row * kScreenHeight * 16 / (view->rows - 1);
            *(*out)++ = Gif_Uv(static_cast<u32>(std::clamp(x + offset->x, 0, copy.width * 16) + kHalfTexel),
                               static_cast<u32>(std::clamp(v, 0, kViewCopyRows * 16) + kHalfTexel));
            *(*out)++ = Gif_Xyz2(static_cast<u32>(kScreenX + copy.x * 16 + x), static_cast<u32>(kScreenY + y));
            // After the last of 20 columns this is the first point of the next row, which exists
            // because the bands end one row early.
            offset++;
        }
    }
}

void draw(StgHazeView *view, i32 camera, const StgViewCopy &copy, i32 columns)
{
    constexpr u64 kBlendByFrame = 0x54;

    const GfxClutPacket &clut = sCluts[camera];
    // The camera's height changes, so the palette is built for each picture. It is loaded just
    // before its use, because both views' palettes go to the same block.
    buildClut(view, camera);
    GfxPost_LoadClut(&clut);
    Dma_AddFrame(Gfx_FramePage(), 8, kGfxAlphaOnly);
    Dma_AddZbuf(kGfxDepthPage, 1);
    GfxPost_DrawDepthClut(0, kGfxDepthBlock, clut.block, kGfxBlend);

    u64 *out = Dma_BeginDirect();
    StgViewCopy_Take(&out, copy, 0);
    StgViewCopy_BeginShow(&out, copy);
    Gif_PutRegisters(&out, false, {{kGsAlpha_1, kBlendByFrame}});
    // With fewer than two rows there is no band, so putBand never divides by zero rows.
    for (i32 band = 0; band < view->rows - 1; band++)
        putBand(&out, view, copy, columns, band);
    Gfx_PutDefaultEnv(&out);
    Dma_EndDirect(out);
}

void drawView(i32 split, i32 number)
{
    StgHazeView *view = &gStgHaze[number];
    const i32 columns = split ? view->columns / 2 : view->columns;
    if (!columns)
        return;
    step(view, columns);
    draw(view, number, StgViewCopy_Of(split, number, kScreenWidth), columns);
}

// They show one haze, which wanders as it does in the whole picture.
void drawHalvesForMod()
{
    StgHazeView *view = &gStgHaze[PortCam_GetWholeView()];
    if (!view->columns)
        return;
    // One step serves both halves; a step for each would make the haze wander twice as fast.
    step(view, view->columns);
    for (i32 half = 0; half < 2; half++)
        draw(view, half, StgViewCopy_Of(1, half, kScreenWidth), view->columns / 2);
}

} // namespace

void StgHaze_Init(i32 block)
{
    for (GfxClutPacket &clut : sCluts)
        GfxClut_InitPacket(&clut, static_cast<u16>(block));
    StgHaze_Reset();
}

void StgHaze_Reset()
{
    for (StgHazeView &view : gStgHaze) {
        load(&view, kDefault);
        view.frame = 0;
    }
}

void StgHaze_SetParams(const StgHazeBlock *block)
{
    for (StgHazeView &view : gStgHaze) {
        StgCurve_SetPoints(&view.curve, block ? block->points : kDefault.points);
        if (block)
            load(&view, *block);
    }
}

void StgHaze_DrawAll()
{
    if (!StgView_AreHalves()) {
        drawView(0, StgView_GetCurrent());
        return;
    }
    if (Port_PresentationSplitDrawing(-1)) {
        drawHalvesForMod();
        return;
    }
    for (i32 view = 0; view < 2; view++)
        drawView(1, view);
}
