/*
 * Lays a colour over the picture by distance: the upper byte of each depth value picks a table
 * entry that a curve has shaped. Init clears both sets, LoadParams fills them from the stage and
 * builds their tables, and Draw picks one set and loads its table. The tables don't follow later
 * changes to a set until StgDepthTint_BuildClut runs again.
 */
#include "post/depth_tint.h"

#include "cameras/view.h"
#include "post/kit.h"
#include "stages/curve.h"
#include "stages/filters/view_copy.h"
#include "stages/stage.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/texture_set.h"

struct StgDepthTintSet {
    GfxClutPacket clut;
    Real r, g, b, strength;
    StgCurve curve;
    i32 isEnabled;
    i32 keepsLast; // the farthest stays as it is
    i32 adds;      // adds the colour, instead of blending towards it
};

// Above water and under it.
StgDepthTintSet gStgDepthTint[2];

namespace {

// The flags lack kEnabled, so a set without a block from the stage is filled but not drawn.
constexpr StgTintBlock kDefault = {StgTintBlock::kAdds, 0, 0, 0, 255, {{0, 0}, {128, 128}, {255, 255}}};

void loadSet(StgDepthTintSet *set, const StgTintBlock *block)
{
    const auto part = [](u8 value) { return Real(i32{value}) / 255.0_r; };
    const StgTintBlock &from = block ? *block : kDefault;
    set->isEnabled = (from.flags & StgTintBlock::kEnabled) != 0;
    set->adds = (from.flags & StgTintBlock::kAdds) != 0;
    set->keepsLast = (from.flags & StgTintBlock::kKeepsLast) != 0;
    // The default's colour bytes are 0, so grey is put in here instead.
    set->r = block ? part(from.r) : 0.5_r;
    set->g = block ? part(from.g) : 0.5_r;
    set->b = block ? part(from.b) : 0.5_r;
    set->strength = part(from.strength);
    StgCurve_SetPoints(&set->curve, from.points);
}

} // namespace

void StgDepthTint_Init(i32 block)
{
    for (StgDepthTintSet &set : gStgDepthTint) {
        set = {};
        // Both sets name the same place, which works because Draw loads the chosen table each
        // time.
        GfxClut_InitPacket(&set.clut, static_cast<u16>(block + 4));
    }
}

void StgDepthTint_LoadParams()
{
    for (i32 i = 0; i < 2; i++) {
        loadSet(&gStgDepthTint[i], BtlStage_GetTint(i));
        StgDepthTint_BuildClut(gStgDepthTint[i].clut.colours, &gStgDepthTint[i]);
    }
}

void StgDepthTint_BuildClut(u32 *entries, StgDepthTintSet *set)
{
    Real part[kCurveEntries];
    StgCurve_Build(&set->curve, part);
    const Real s = set->strength;
    const auto added = [&](i32 i) {
        // Strength, colour and curve at 1 give 128; a colour of 0.5 gives 64.
        const auto scaled = [&](Real colour) { return s * colour * part[i] * 128.0_r; };
        return Gfx_Rgba(scaled(set->r), scaled(set->g), scaled(set->b), 128.0_r);
    };
    const auto blended = [&](i32 i) {
        return Gfx_Rgba(set->r * 255.0_r, set->g * 255.0_r, set->b * 255.0_r, part[i] * 128.0_r * s);
    };
    GfxPost_FillClut(entries, kCurveEntries, [&](i32 i) {
        // A last entry of 0 adds nothing, and with an alpha of 0 it blends nothing either.
        if (i == kCurveEntries - 1 && set->keepsLast)
            return 0u;
        return set->adds ? added(i) : blended(i);
    });
}

void StgDepthTint_Draw()
{
    // Two halves always show what is above water.
    const StgDepthTintSet &set = gStgDepthTint[!StgView_AreHalves() && GfxPost_IsUnderWater(gBtlCamView)];
    if (!set.isEnabled)
        return;
    Gfx_AddDefaultEnv();
    GfxPost_LoadClut(&set.clut);
    Dma_AddZbuf(kGfxDepthPage, 1);
    GfxPost_DrawDepthClut(0, kGfxDepthBlock, set.clut.block, set.adds ? kGfxAdd : kGfxBlend);
}
