/*
 * Builds and draws strips of four corners, whose two triangles share the edge from corner 1 to
 * corner 2. EftStrip_Place makes such a strip in the world, and the draw functions differ in how
 * they clip it and where its depth and row come from. EftStrip_DrawOnScreen takes pixels instead
 * and projects nothing.
 */
#include "effects/particles/strips.h"

#include "cameras/view.h"
#include "sys/gif.h"
#include "sys/math/vector.h"

static i32 getRow(const EftScreenVtx (&corners)[4])
{
    // The mean depth divided by 256, in one shift: four corners at 51200 give 200.
    return (corners[0].xyz.z + corners[1].xyz.z + corners[2].xyz.z + corners[3].xyz.z) >> 10;
}

void EftStrip_Draw(const ClipVtx corners[4], i32 layer, i32 inFront, u64 tex0, i32 row)
{
    EftScreenVtx points[4];
    EftPrim_Project(points, corners, 4);
    EftPrim_DrawStrip(points, layer, inFront, row == kEftRowOfDepth ? getRow(points) : row, tex0);
}

void EftStrip_DrawClipped(const ClipVtx corners[4], i32 layer, i32 inFront, u64 tex0)
{
    EftScreenVtx points[4];
    EftPrim_Project(points, corners, 4);
    // Both triangles get the row of the whole strip, so they can't be sorted apart.
    const i32 row = getRow(points);
    EftGfx_DrawPolyFixedZ(corners, layer, inFront, 0, tex0, row);
    EftGfx_DrawPolyFixedZ(corners + 1, layer, inFront, 0, tex0, row);
}

void EftStrip_DrawClippedNearer(const ClipVtx corners[4], i32 layer, i32 inFront, u64 tex0)
{
    constexpr Real kNearer = 2.0_r;

    EftGfx_DrawPolyScaledZ(corners, layer, inFront, 0, tex0, kNearer);
    EftGfx_DrawPolyScaledZ(corners + 1, layer, inFront, 0, tex0, kNearer);
}

void EftStrip_Place(ClipVtx corners[4], const Vec4 &start, const Vec4 &direction, Real halfWidth, Real length,
                    const Vec4 &colour, const EftTexRect &part)
{
    Vec4 side;
    Vec3_Sub(&side, &start, &gBtlCamView->eye);
    // The side is square to both the direction and the line from the eye, which turns the strip's
    // face to the camera. The direction must not lie along that line, or there is no side to
    // normalize.
    Vec3_Cross(&side, &direction, &side);
    Vec3_Normalize(&side, &side);
    const auto corner = [&](Real across, Real along, Real s, Real t) {
        ClipVtx vertex = {start, {s, t, 1.0_r, 0.0_r}, colour};
        vertex.position.w = 1.0_r;
        Vec3_ScaleAdd(&vertex.position, &side, &vertex.position, across);
        Vec3_ScaleAdd(&vertex.position, &direction, &vertex.position, along);
        return vertex;
    };
    corners[0] = corner(halfWidth, 0.0_r, part.s0, part.t0);
    corners[1] = corner(-halfWidth, 0.0_r, part.s1, part.t0);
    corners[2] = corner(halfWidth, length, part.s0, part.t1);
    corners[3] = corner(-halfWidth, length, part.s1, part.t1);
}

Vec4 EftStrip_Lean(const Vec4 &direction, Real amount)
{
    Vec4 view = gBtlCamView->forward(), aside;
    Real cosine = Vec3_Dot(&view, &direction);
    // The view is flipped to the direction's own side, so opposite directions lean to opposite
    // results.
    if (cosine < 0.0_r) {
        Vec3_Scale(&view, &view, -1.0_r);
        cosine = -cosine;
    }
    Vec3_Sub(&aside, &direction, &view);
    Vec3_Normalize(&aside, &aside);
    // The lean grows as the direction nears the line of view: an amount of 0.5 at a cosine of 0.8
    // adds 0.4, and square to the view nothing is added.
    Vec3_ScaleAdd(&aside, &aside, &direction, amount * cosine);
    Vec3_Normalize(&aside, &aside);
    return aside;
}

void EftStrip_DrawOnScreen(const Vec4 corners[4], const Vec4 &colour, i32 layer, i32 depth, i32 row, u64 tex0)
{
    constexpr i32 kPieces = 4;

    const auto point = [&](i32 side, i32 piece) -> EftScreenVtx {
        const Real left = 1.0_r - Real(piece) / Real(kPieces);
        Vec4 place;
        Vec4_Lerp(&place, &corners[side], &corners[side + 2], left);
        return {
            {static_cast<i32>(place.x * 16.0_r) + kScreenX, static_cast<i32>(place.y * 16.0_r) + kScreenY, depth, 0},
            {Real(side), left, 1.0_r, 0.0_r},
            colour};
    };
    for (i32 i = 0; i < kPieces; i++) {
        // A piece ends on the same points at which the next begins, so no gap opens between them.
        const EftScreenVtx piece[4] = {point(0, i), point(1, i), point(0, i + 1), point(1, i + 1)};
        EftPrim_DrawStrip(piece, layer, 0, row, tex0);
    }
}
