/*
 * Marks the picture's alpha by depth and has the glow chain cut out, blur and add what is marked,
 * as brightly as the current strength says. LoadParams takes the limits from the stage, Update
 * moves the strength between them one step a call, and Draw only reads it. All of it shares
 * gStgGlare.
 */
#include "post/glare.h"

#include "cameras/view.h"
#include "post/kit.h"
#include "stages/stage.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/texture_set.h"
#include "sys/gif.h"
#include "sys/math/matrix_stack.h"

#include <algorithm>

struct StgGlare {
    // In view, strength climbs to most, then sinks to least and stays there; once the light has
    // been out of view, it climbs again.
    enum Phase : i32 { kLightOutOfView, kRising, kFalling };

    GfxClutPacket clut;
    i32 isEnabled;
    i32 followsLight;
    i32 strength;
    i32 phase;
    i32 most, least, floor;
    i32 step;
    u8 alpha;
};

StgGlare gStgGlare;

namespace {

constexpr StgGlareBlock kDefault = {0, 32, 128, 80, 4, 64};

// Projects the light to whole pixels and tests it against the view's scissor, with one pixel to
// spare at the right and bottom.
bool isLightInView()
{
    Vec4 light;
    BtlStage_GetLightPosition(&light);
    Mtx screen;
    Vu0Screen_StoreMtx(&screen);
    IVec4 point;
    Mtx_ProjectInt(&point, &screen, &light);
    const i32 x = point.x - kScreenLeft, y = point.y - kScreenTop;
    const View *view = gBtlCamView;
    return point.z > 0 && x >= view->scissorMinX && x <= view->scissorMaxX + 1 && y >= view->scissorMinY &&
           y <= view->scissorMaxY + 1;
}

} // namespace

void StgGlare_Init(i32 block)
{
    gStgGlare = {};
    GfxClut_InitPacket(&gStgGlare.clut, static_cast<u16>(block));
    StgGlare_Reset();
}

void StgGlare_Reset()
{
    if (gStgGlare.isEnabled)
        return;
    gStgGlare.phase = StgGlare::kLightOutOfView;
    // Right after Init step is 0, and so strength starts at 0.
    gStgGlare.strength = gStgGlare.step;
}

void StgGlare_LoadParams()
{
    const StgGlareBlock *block = BtlStage_GetGlare();
    const StgGlareBlock &from = block ? *block : kDefault;
    StgGlare &glare = gStgGlare;
    glare.isEnabled = (from.flags & StgGlareBlock::kEnabled) != 0;
    glare.followsLight = (from.flags & StgGlareBlock::kFollowsLight) != 0;
    glare.most = from.most;
    glare.least = from.least;
    glare.floor = from.floor;
    glare.step = from.step;
    glare.alpha = from.alpha;

    // The farthest is the sky.
    GfxPost_FillClut(glare.clut.colours, 256,
                     [&](i32 i) { return 0xFFFFFF | (i == 255 ? 0x80u : u32{glare.alpha}) << 24; });
}

void StgGlare_Update()
{
    StgGlare &glare = gStgGlare;
    if (!glare.isEnabled)
        return;
    if (!glare.followsLight) {
        glare.strength = glare.most;
    } else if (!isLightInView()) {
        // Out of view it sinks by 1 a call, not by step: from 100 to a floor of 80 in 20 calls. A
        // strength below the floor is lifted to it at once.
        glare.strength = std::max(glare.strength - 1, glare.floor);
        glare.phase = StgGlare::kLightOutOfView;
    } else if (glare.phase == StgGlare::kFalling) {
        glare.strength = std::max(glare.strength - glare.step, glare.least);
    } else {
        glare.phase = StgGlare::kRising;
        glare.strength += glare.step;
        // With most 128 and step 10, 124 becomes 134, is cut to 128, and the next call in view
        // begins to fall.
        if (glare.strength > glare.most) {
            glare.strength = glare.most;
            glare.phase = StgGlare::kFalling;
        }
    }
}

void StgGlare_Draw()
{
    if (!gStgGlare.isEnabled)
        return;
    const u32 page = Gfx_FramePage();
    Gfx_AddDefaultEnv();
    GfxPost_LoadClut(&gStgGlare.clut);
    Dma_AddZbuf(kGfxDepthPage, 1);
    // From here only alpha is written, so the picture's colours are still whole when the glow
    // reads them.
    Dma_AddFrame(page, 8, kGfxAlphaOnly);
    Dma_AddFillRect(kScreenLeft, kScreenTop, kScreenWidth, kScreenHeight, 0);
    Dma_AddFrame(page, 8, kGfxAlphaOnly);
    GfxPost_DrawDepthClut(0, kGfxDepthBlock, gStgGlare.clut.block, kGfxBlend);
    // The alpha just drawn is read as a texture next, so old texels must go.
    Dma_AddTexFlush();

    // Without alpha in its colour the renderer takes the chain for a glare.
    const u32 strength = static_cast<u32>(gStgGlare.strength) & 0xFF;
    GfxPost_DrawGlow(10, kGfxPlain, strength << 16 | strength << 8 | strength);
}
