/*
 * Cuts convex outlines against a plane and projects what is left to drawing coordinates.
 * ClipPoly_ClipPlane measures each vertex's distance to the plane, keeps those inside and puts a
 * blended vertex wherever an edge crosses. Position, texture and colour are blended alike, so the
 * new corners match the old surface. A caller cuts in place, plane by plane, passing on the
 * returned count, and projects last.
 */
#include "sys/math/clip.h"

#include "sys/math/projection.h"
#include "sys/math/vector.h"
#include "sys/math/vu0.h"

#include <algorithm>

namespace {

void blend(ClipVtx *out, const ClipVtx *a, const ClipVtx *b, Real t, Real u)
{
    lerp4(&out->position, &a->position, &b->position, t, u);
    lerp4(&out->texture, &a->texture, &b->texture, t, u);
    lerp4(&out->color, &a->color, &b->color, t, u);
}

Real oneMinus(Real t)
{
    return VuReal(1.0_r) - VuReal(t);
}

} // namespace

void ClipVtx_Set(ClipVtx *v, const Vec4 *position, const Vec4 *texture, const Vec4 *color)
{
    *v = {*position, *texture, *color};
}

i32 ClipVtx_SetArray(ClipVtx *v, const Vec4 *position, const Vec4 *texture, const Vec4 *color, i32 count)
{
    for (i32 i = 0; i < count; i++)
        v[i] = {position[i], texture[i], color[i]};
    return 0;
}

void ClipVtx_Copy(ClipVtx *out, const ClipVtx *v)
{
    *out = *v;
}

void ClipVtx_CopyArray(ClipVtx *out, const ClipVtx *v, i32 count)
{
    std::copy_n(v, count, out);
}

void ClipVtx_Lerp(ClipVtx *out, const ClipVtx *a, const ClipVtx *b, Real t)
{
    blend(out, a, b, t, oneMinus(t));
}

void ClipPlane_DistArray(Vec4 *distances, const ClipVtx *polygon, const Vec4 *plane, i32 count)
{
    const VuReal offset = plane->w;
    for (i32 i = 0; i < count; i++)
        distances[i].x = VuReal(Vec3_Dot(plane, &polygon[i].position)) + offset;
}

// The plane's offset cancels out in the difference of the two positions, so this is a's distance
// over a's minus b's. With distances 3 and -1 it gives 3 / 4. The ends must differ in distance, or
// the divisor is 0.
Real ClipPlane_EdgeParam(const Vec4 *plane, const ClipVtx *a, const ClipVtx *b, Real distance)
{
    Vec4 edge;
    Vec4_Sub(&edge, &a->position, &b->position);
    return VuReal(distance) / VuReal(Vec3_Dot(plane, &edge));
}

i32 ClipPoly_ClipPlane(ClipVtx *polygon, const Vec4 *plane, i32 count)
{
    if (count <= 0 || count > kMaxClipVertices)
        return 0;
    Vec4 distances[kMaxClipVertices];
    ClipPlane_DistArray(distances, polygon, plane, count);
    // A vertex exactly on the plane counts as inside.
    const auto isOutside = [&](i32 i) { return distances[i].x < 0.0_r; };
    i32 outside = 0;
    for (i32 i = 0; i < count; i++)
        outside += isOutside(i);
    if (outside == 0)
        return count;
    if (outside == count)
        return 0;

    // The outline of a sliver may cross the plane at every edge.
    ClipVtx result[2 * kMaxClipVertices];
    i32 used = 0;
    for (i32 i = 0; i < count; i++) {
        const i32 next = i + 1 < count ? i + 1 : 0;
        if (!isOutside(i))
            result[used++] = polygon[i];
        // The crossing follows the vertex it comes after, which keeps the outline's order. A
        // triangle with one corner outside keeps two corners and gains two crossings, so it
        // becomes a quad. The fraction weighs the next vertex: at 3 / 4 the new one takes three
        // quarters of it.
        if (isOutside(i) != isOutside(next)) {
            const Real t = ClipPlane_EdgeParam(plane, &polygon[i], &polygon[next], distances[i].x);
            blend(&result[used++], &polygon[next], &polygon[i], t, oneMinus(t));
        }
    }
    if (used > kMaxClipVertices)
        return 0;
    std::copy_n(result, used, polygon);
    return used;
}

void ClipPoly_ProjectCur(IVec4 *xyz, Vec4 *stq, const ClipVtx *polygon, i32 count)
{
    ClipPoly_ProjectMtx(xyz, stq, &gRefVu0.matrix(Vu0State::kCurrent), polygon, count);
}

void ClipPoly_ProjectMtx(IVec4 *xyz, Vec4 *stq, const Mtx *m, const ClipVtx *polygon, i32 count)
{
    // A copy, so that writing the results cannot change the matrix midway.
    const Mtx matrix = *m;
    for (i32 i = 0; i < count; i++) {
        // The w of stq[i] is an input, read before the element is overwritten, so the caller must
        // have set it.
        const ProjectedPoint point(matrix, polygon[i].position);
        stq[i] = point.texture(polygon[i].texture, stq[i].w);
        Vec4_ToFixed4XY(&xyz[i], &point.position);
    }
}
