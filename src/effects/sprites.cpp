/*
 * Draws squares that face the screen at a point of the world. Both ways of drawing project the
 * point with the battle camera, shrink the size with its depth and hand the result to the
 * primitives. Squares that come out too small are not drawn.
 */
#include "effects/sprites.h"

#include "cameras/view.h"
#include "sys/disc_table.h"
#include "sys/math/matrix_stack.h"

DISC_TABLE Vec4 gEftSprUvScale; // pixels are wider than high

static constexpr i32 kSmallest = 2;

static IVec4 project(const Vec4 &position)
{
    const Vec4 place = {position.x, position.y, position.z, 1.0_r};
    IVec4 center;
    Mtx_ProjectPoint(&center, &gBtlCamView->worldToScreen, &place);
    return center;
}

// `scale` is 4096 for sizes in sixteenths of a unit.
static i32 getHalf(const IVec4 &center, u32 halfSize, u32 scale)
{
    // At distance 512, with a w of 1024 and a scale of 4096, the factor is 2048, and a half size
    // of 64 becomes 32. The product is taken in 64 bits so that large sizes close to the camera
    // don't overflow.
    const i64 factor = static_cast<i32>(gBtlCamView->distance * Real(static_cast<i32>(scale)) / Real(center.w));
    return static_cast<i32>(halfSize * factor / 4096);
}

void EftSpr_DrawRot(const Vec4 *position, const Vec4 *colour, i32 layer, u64 tex0, const EftTexRect &part, Real angle,
                    u32 size)
{
    constexpr u32 kHalfWidth = 64;

    const IVec4 center = project(*position);
    const i32 half = getHalf(center, kHalfWidth, size);
    // This also drops the negative sizes that a negative w gives.
    if (half >= kSmallest)
        EftPrim_DrawRect(center, {half, half, 0, 0, angle, gEftSprUvScale}, *colour, layer, 0, tex0, part);
}

void EftSpr_DrawFlat(const Vec4 *position, const Vec4 *colour, i32 layer, u64 tex0, const EftTexRect &part,
                     u32 halfSize)
{
    constexpr u32 kWorld = 4096;

    const IVec4 center = project(*position);
    const i32 half = getHalf(center, halfSize, kWorld);
    if (half < kSmallest)
        return;
    const auto corner = [&](i32 x, i32 y, Real s, Real t) -> EftScreenVtx {
        return {{center.x + x, center.y + y, center.z, 0}, {s, t, 1.0_r, 0.0_r}, *colour};
    };
    // The order is that of a strip: upper left, upper right, lower left, lower right. s runs down
    // the square and t across it.
    const EftScreenVtx corners[4] = {corner(-half, -half, part.s0, part.t0), corner(half, -half, part.s0, part.t1),
                                     corner(-half, half, part.s1, part.t0), corner(half, half, part.s1, part.t1)};
    EftPrim_DrawStrip(corners, layer, 0, center.z / 256, tex0);
}
