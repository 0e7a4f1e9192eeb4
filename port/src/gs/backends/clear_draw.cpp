#include "gs/backends/clear_draw.h"

#include "core/environment.h"
#include "gs/backends/picture.h"
#include "gs/draw/pipeline_key.h"
#include "gs/draw/records.h"

#include <algorithm>
#include <cmath>

namespace {

// Depth always passes and is written, all of the colour is written, and nothing is blended or tested.
constexpr u32 kStateMask = 0x3FF | 3 << kKeyDepthTestShift | kKeyDepthWrite | 0xF << kKeyColourMaskShift |
                           3 << kKeyProgramShift | kKeyAlphaVariant;
constexpr u32 kClearingState = 1 << kKeyDepthTestShift | kKeyDepthWrite | 0xF << kKeyColourMaskShift;

bool fastClear()
{
    static const bool sOn = !Port_EnvIsZero("KLW_FAST_CLEAR");
    return sOn;
}

// The corner that a triangle of three corners of the rectangle leaves out: bit 0 right, bit 1 below. -1 for others.
i32 missingCorner(const GsDrawVertex *triangle, float right, float bottom)
{
    i32 corners[3];
    for (i32 i = 0; i < 3; i++) {
        const GsDrawVertex &v = triangle[i];
        if ((v.x != 0 && v.x != right) || (v.y != 0 && v.y != bottom))
            return -1;
        corners[i] = (v.x != 0) | (v.y != 0) << 1;
    }
    const bool distinct = corners[0] != corners[1] && corners[1] != corners[2] && corners[2] != corners[0];
    return distinct ? corners[0] ^ corners[1] ^ corners[2] : -1;
}

// As the shader program writes it.
float wholeDepth(float z)
{
    if (gsZMax <= 0 || gsZMax >= 2e7F)
        return z;
    const float n = std::floor(z * gsZMax);
    const float whole = n / gsZMax;
    return whole > z ? (n - 1) / gsZMax : whole;
}

} // namespace

i32 clear_draw(const GsDraw *draw, u32 key, float *depth)
{
    if (!fastClear() || draw->native != kDrawPlain || draw->vuProgram != kFromGs || draw->wall || draw->count != 6)
        return 0;
    if (draw->texMode || draw->alphaTest || draw->dateMode != 0 || draw->fba != 0 || draw->scissor[0] ||
        draw->scissor[1])
        return 0;
    if ((key & kStateMask) != kClearingState)
        return 0;

    const GsDrawVertex *v = gsVerts + draw->first;
    float right = 0;
    float bottom = 0;
    for (i32 i = 0; i < 6; i++) {
        if (v[i].r || v[i].g || v[i].b || v[i].a || v[i].z != v[0].z)
            return 0;
        right = std::max(right, v[i].x);
        bottom = std::max(bottom, v[i].y);
    }
    if (right < kPictureWidth || bottom < kPictureHeight || static_cast<float>(draw->scissor[2]) != gsScale * right ||
        static_cast<float>(draw->scissor[3]) != gsScale * bottom)
        return 0;

    // Two triangles fill the rectangle when they leave out opposite corners.
    const i32 first = missingCorner(v, right, bottom);
    const i32 second = missingCorner(v + 3, right, bottom);
    if (first < 0 || second < 0 || (first ^ second) != 3)
        return 0;
    *depth = wholeDepth(v[0].z);
    return 1;
}
