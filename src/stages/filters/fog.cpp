/*
 * Softens the picture by blending a shrunken copy of it back over itself, with a weight that
 * depends on depth. StgFog_SetParams turns a curve into the alphas of a palette. StgFog_Draw first
 * writes these into the frame's alpha by way of the depth buffer, then stretches the copy over the
 * screen and blends by them.
 */
#include "stages/filters/fog.h"

#include "gs/placement/placement.h"
#include "stages/curve.h"
#include "stages/filters/view_copy.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/texture_set.h"

GfxClutPacket gStgFogClut;

void StgFog_Init(i32 block)
{
    GfxClut_InitPacket(&gStgFogClut, static_cast<u16>(block));
}

void StgFog_FillClut(u32 *entries, StgCurve *curve, Real strength)
{
    Real part[kCurveEntries];
    StgCurve_Build(curve, part);
    // The colour bits stay 0. A curve value of 0.5 at strength 1 gives alpha 64.
    GfxPost_FillClut(entries, kCurveEntries,
                     [&](i32 i) { return static_cast<u32>(i32(strength * part[i] * 128.0_r)) << 24; });
}

void StgFog_SetParams(const StgFogBlock *block)
{
    constexpr StgFogBlock kDefault = {StgFogBlock::kKeepsLast, {{0, 0}, {222, 23}, {255, 255}}};

    const StgFogBlock &from = block ? *block : kDefault;
    u32 *entries = gStgFogClut.colours;
    StgCurve curve{};
    StgCurve_SetPoints(&curve, from.points);
    StgFog_FillClut(entries, &curve, 1.0_r);
    // Has to follow the filling, which writes this entry too. With alpha 0 the farthest depth
    // stays sharp.
    if (from.flags & StgFogBlock::kKeepsLast)
        entries[kCurveEntries - 1] = 0;
}

void StgFog_Draw()
{
    constexpr u64 kStoreAlpha = 0x8000000048, kBlendByFrame = 0x8000000054;
    constexpr StgViewCopy kCopy = StgViewCopy_Of(0, 0, kWork256.size);

    Port_GsMarker(kMarkerGlowBegin);
    GfxPost_LoadClut(&gStgFogClut);
    Dma_AddFrame(Gfx_FramePage(), 8, kGfxAlphaOnly);
    Dma_AddZbuf(kGfxDepthPage, 1);
    GfxPost_DrawDepthClut(0, kGfxDepthBlock, gStgFogClut.block, kStoreAlpha);

    u64 *out = Dma_BeginDirect();
    StgViewCopy_Take(&out, kCopy, 0);
    // The frame's alpha must stay untouched here, as the blend reads its weight from it.
    StgViewCopy_BeginShow(&out, kCopy, kWork256.block(), kGfxColourOnly);
    Gif_PutRegisters(&out, false, {{kGsAlpha_1, kBlendByFrame}});
    Dma_PutTexStrips(&out, 0, 0, kScreenWidth, kScreenHeight, 0, 0, 0, 0, kCopy.columns(), kViewCopyRows, kHalfTexel,
                     kHalfTexel, kGfxPlain, 1);
    Gfx_PutDefaultEnv(&out);
    Dma_EndDirect(out);
    Port_GsMarker(kMarkerGlowEnd);
}
