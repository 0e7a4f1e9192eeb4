/*
 * Packs a draw's record and a few global settings into the uniform blocks of the fragment
 * programs. The results are plain values, pushed byte for byte, so field order has to match the
 * shaders. Two of the functions copy a run of GsDraw's fields in one go and thus also depend on
 * the order of that record.
 */
#include "gs/backends/shaders/parameters.h"

#include "core/environment.h"
#include "gs/backends/pipeline_state.h"
#include "gs/draw/effects.h"
#include "gs/draw/pipeline_key.h"
#include "gs/draw/records.h"
#include "gs/placement/aspect.h"

#include <algorithm>
#include <cstring>

DrawParams draw_params(const GsDraw *draw, u32 key)
{
    // The record holds mode, misc, rect and orig in the block's order.
    static_assert(offsetof(GsDraw, portraitEdge) - offsetof(GsDraw, texMode) == offsetof(DrawParams, extra));
    // Left unset, as the copy fills the first 64 bytes and the four lines below the last 16 of the
    // 80.
    DrawParams params;
    std::memcpy(&params, &draw->texMode, offsetof(DrawParams, extra));

    constexpr u32 kDepthMaximum = 70; // word of a vector unit program's block: misc.z
    params.extra[0] = draw->vuProgram == kFromGs ? gsZMax : std::max(gsVuUni[draw->block].word[kDepthMaximum], 0.0F);
    // Brightening wins over source alpha when the key has both.
    params.extra[1] = Pipeline_Brightens(key) ? 2 : key & kKeySourceAlpha ? 1 : 0;
    params.extra[2] = draw->portraitEdge;
    params.extra[3] = draw->portraitShift;
    return params;
}

OutlineParams Outline_Params()
{
    constexpr float kGsPixel = 1.0F / 1024;
    constexpr float kDarkness = 100.0F / 255;
    // Narrows the line on wider pages: an aspect of 1333 gives about one GS pixel, 1778 about
    // 0.75.
    const float lineWidth = 1333.333F / static_cast<float>(Port_PageAspectMilli()) * kGsPixel;
    return {{lineWidth, kGsPixel, kDarkness, Port_GetEnv("KLW_FX_DEBUG") ? 1.0F : 0.0F}};
}

DepthClutParams DepthClut_Params(const GsDraw *draw)
{
    return {{static_cast<float>(draw->nativeArg), draw->alphaRef, 0, 0}};
}

LookParams Look_Params(const GsDraw *draw)
{
    // An unknown set falls back to set 0, and the count is clamped so that the copy of the lights
    // stays within the block.
    const i32 set = draw->nativeArg >= 0 && draw->nativeArg < kGradeLightSets ? draw->nativeArg : 0;
    const i32 lights = std::clamp(gsGradeLightCount[set], 0, kMaxLights);
    LookParams params{};
    // Fills g, h and o, 48 bytes, from the fields that begin at alphaRef.
    std::memcpy(&params, &draw->alphaRef, offsetof(LookParams, q));
    params.q[0] = draw->fix;
    // This record holds hundredths in texMode and tfx: 150 becomes 1.5.
    params.q[1] = static_cast<float>(draw->texMode) / 100;
    params.q[2] = static_cast<float>(draw->tfx) / 100;
    params.q[3] = static_cast<float>(lights);
    std::memcpy(params.lights, gsGradeLights[set], static_cast<std::size_t>(lights) * sizeof(GsLight));
    return params;
}
