#include "effects/particles/strips.h"

#include "cameras/view.h"
#include "sys/math/vector.h"

static i32 getRow(const EftScreenVtx (&corners)[4])
{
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
