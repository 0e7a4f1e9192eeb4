/*
 * Builds the quads of a band: EftBand_GetSide gives the way across, EftBand_GetEdge sets two
 * points along it, and EftBand_GetCorners turns two such edges into a strip.
 */
#include "effects/particles/lines/band.h"

#include "sys/math/vector.h"

Vec4 EftBand_GetSide(const Vec4 &from, const Vec4 &to, const Vec4 &seenFrom)
{
    Vec4 way, sight, side;
    Vec3_Sub(&way, &to, &from);
    Vec3_Sub(&sight, &from, &seenFrom);
    // Square to both the segment and the line of sight, so the band shows its full width; the two
    // must not be parallel.
    Vec3_Cross(&side, &way, &sight);
    Vec3_Normalize(&side, &side);
    return side;
}

EftBandEdge EftBand_GetEdge(const Vec4 &point, const Vec4 &side, Real minus, Real plus)
{
    EftBandEdge edge;
    Vec3_ScaleAdd(&edge.minus, &side, &point, -minus);
    Vec3_ScaleAdd(&edge.plus, &side, &point, plus);
    return edge;
}

void EftBand_GetCorners(ClipVtx corners[4], const EftBandQuad &quad)
{
    const EftTexRect &part = quad.part;
    corners[0] = {quad.from.minus, {part.s0, part.t0, 1.0_r, 0.0_r}, quad.fromColour};
    corners[1] = {quad.from.plus, {part.s0, part.t1, 1.0_r, 0.0_r}, quad.fromColour};
    corners[2] = {quad.to.minus, {part.s1, part.t0, 1.0_r, 0.0_r}, quad.toColour};
    corners[3] = {quad.to.plus, {part.s1, part.t1, 1.0_r, 0.0_r}, quad.toColour};
}
