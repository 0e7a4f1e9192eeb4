// How far a camera sees before a wall is in its way. Unlike the fighters' traces it takes both sides of all surfaces.
#include "battle/work.h"
#include "core/math/library.h"
#include "stages/breakables/breakables.h"
#include "stages/collision/zone_query.h"
#include "stages/file/binding.h"
#include "stages/trace.h"
#include "sys/collision/fpu_vector.h"

#include <algorithm>

namespace {

constexpr Real kNothing = Real(1e-6f);

// The free part runs from 0 at the start to 1 at the end. It only ever shrinks, and the box test
// uses it as its far limit, so boxes behind the nearest hit are skipped.
struct Way {
    Vec3 from, to;
    Real free; // up to the nearest hit so far
};

// Narrows the stretch of the way that lies inside the box, axis by axis, until it is empty or all
// three axes have passed.
bool SpecCamera_Box(const ColBox &box, const Way &way)
{
    constexpr Real kMargin = 1.0_r;
    Real first = 0.0_r, last = way.free;
    for (i32 axis = 0; axis < 3; axis++) {
        const Real from = at(way.from, axis), motion = at(way.to, axis) - from;
        const Real low = at(box.min, axis) - kMargin, high = at(box.max, axis) + kMargin;
        // Along this axis the line hardly moves, so dividing by the motion would be useless. It is
        // enough to ask whether it starts between the two sides.
        if (Port_fabsf(motion) < kNothing) {
            if (from < low || from > high)
                return false;
            continue;
        }
        // From 0 with a motion of 10, a box from 4 to 6 is widened to 3 to 7 and gives 0.3 and
        // 0.7. The min and max below put them in order when the motion is negative.
        const Real a = (low - from) / motion, b = (high - from) / motion;
        first = std::max(first, std::min(a, b));
        last = std::min(last, std::max(a, b));
        if (first > last)
            return false;
    }
    return true;
}

void spec_triangle(Way *way, const Vec3 &a, const Vec3 &b, const Vec3 &c)
{
    constexpr Real kTouching = Real(1e-4f);
    const auto cross = [](const Vec3 &a, const Vec3 &b) -> Vec3 {
        return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
    };

    const Vec3 motion = way->to - way->from, ab = b - a, ac = c - a, start = way->from - a;
    const Vec3 p = cross(motion, ac);
    // Near 0 the line runs along the triangle's plane, or the triangle has no area. Only the size
    // is tested, not the sign, which is what lets both sides count.
    const Real determinant = dot(ab, p);
    if (Port_fabsf(determinant) < kNothing)
        return;
    const Real u = dot(start, p) / determinant;
    const Vec3 q = cross(start, ab);
    const Real v = dot(motion, q) / determinant, time = dot(ac, q) / determinant;
    // The weights u and v place the hit within the triangle, and the time is its part of the way.
    // Very small times are dropped, so a surface on which the way starts does not block it.
    if (u < 0.0_r || u > 1.0_r || v < 0.0_r || u + v > 1.0_r || time < kTouching || time > 1.0_r)
        return;
    way->free = std::min(way->free, time);
}

void testMesh(const ColMesh *mesh, Way *way)
{
    // The way is captured as a pointer, so each node is tested against the free part as the leaves
    // before it have left it.
    const auto isMet = [=](const ColNode *node) { return SpecCamera_Box(node->bounds, *way); };
    ColMesh_Walk(mesh, isMet, [=](const ColNode *leaf) {
        const ColPoly *polygon = ColMesh_GetPoly(mesh, leaf->left);
        if (polygon->attributes & kStgOpenForCameras)
            return;
        Vec4 a, b, c;
        ColMesh_GetPolyVerts(mesh, polygon, &a, &b, &c);
        spec_triangle(way, xyz(a), xyz(b), xyz(c));
    });
}

void testZone(const StgZone &zone, Way *way)
{
    // A zone is bounded only in x and z, so its column reaches practically without end up and
    // down.
    constexpr Real kEndless = Real(1e10f);
    const Vec4 &center = zone.center, &half = zone.half;
    const ColBox column = {{center.x - half.x, -kEndless, center.z - half.z},
                           {center.x + half.x, kEndless, center.z + half.z}};
    if (!SpecCamera_Box(column, *way))
        return;
    testMesh(zone.mesh, way);
    for (i32 i = 0; i < zone.objectMeshCount; i++) {
        const StgObjMesh &entry = zone.objectMeshes[i];
        const bool isThere = entry.object >= 0 && entry.object < gBtlStage->objectCount;
        // A mesh of the broken state counts only once its object is broken, and the other meshes
        // only while it is whole.
        if (isThere && BtlStage_IsObjBroken(entry.object) == (entry.isBroken != 0))
            testMesh(entry.mesh, way);
    }
}

} // namespace

Real SpecCamera_StageRay(const Vec4 *from, const Vec4 *to)
{
    Way way = {xyz(*from), xyz(*to), 1.0_r};
    // Without a stage, or while it is being swapped, its zones are not touched and the whole way
    // counts as free.
    if (!gBtlStage || gBattleWork.flags & BattleWork::kSwapsStage)
        return way.free;
    for (i32 i = 0; i < gBtlStage->zoneCount; i++)
        testZone(gBtlStage->zones[i], &way);
    return way.free;
}

void SpecCamera_AvoidStage(Vec4 *eye, const Vec4 *from)
{
    constexpr Real kDistance = 2.0_r; // from the wall

    const Real free = SpecCamera_StageRay(from, eye);
    if (free >= 1.0_r)
        return;
    const Vec3 way = xyz(*eye) - xyz(*from);
    const Real length = Port_sqrtf(dot(way, way));
    // On a way of 10 with a hit at 0.6, the eye goes to 0.6 - 2 / 10 = 0.4 of it, which is 2
    // before the wall. If the wall is nearer than 2 to the start, the eye ends up at the start.
    const Real part = length == 0.0_r ? 0.0_r : std::max(free - kDistance / length, 0.0_r);
    *eye = withW(xyz(*from) + way * part, eye->w);
}
