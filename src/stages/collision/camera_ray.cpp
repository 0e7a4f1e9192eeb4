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

// The stage's collision data. Meshes of damaged files are passed over.
struct Blob {
    template <class T>
    const T *table(u32 offset, i32 count) const
    {
        const u64 end = u64{offset} * 4 + static_cast<u64>(std::max(count, 0)) * sizeof(T);
        return end <= bytes ? reinterpret_cast<const T *>(base + u64{offset} * 4) : nullptr;
    }

    bool holds(const void *data, std::size_t size) const
    {
        const u64 offset = static_cast<u64>(static_cast<const u8 *>(data) - base);
        return offset < bytes && size <= bytes - offset;
    }

    const u8 *base;
    u32 bytes;
};

struct Way {
    Vec3 from, to;
    Real free; // up to the nearest hit so far
};

bool SpecCamera_Box(const ColBox &box, const Way &way)
{
    constexpr Real kMargin = 1.0_r;
    Real first = 0.0_r, last = way.free;
    for (i32 axis = 0; axis < 3; axis++) {
        const Real from = at(way.from, axis), motion = at(way.to, axis) - from;
        const Real low = at(box.min, axis) - kMargin, high = at(box.max, axis) + kMargin;
        if (Port_fabsf(motion) < kNothing) {
            if (from < low || from > high)
                return false;
            continue;
        }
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
    const Real determinant = dot(ab, p);
    if (Port_fabsf(determinant) < kNothing)
        return;
    const Real u = dot(start, p) / determinant;
    const Vec3 q = cross(start, ab);
    const Real v = dot(motion, q) / determinant, time = dot(ac, q) / determinant;
    if (u < 0.0_r || u > 1.0_r || v < 0.0_r || u + v > 1.0_r || time < kTouching || time > 1.0_r)
        return;
    way->free = std::min(way->free, time);
}

struct Mesh {
    const ColNode *nodes;
    const ColPoly *polygons;
    const Vec4 *vertices;
    u32 polygonCount, vertexCount; // that the data have room for
};

void testPolygon(const Mesh &mesh, u32 number, Way *way)
{
    if (number >= mesh.polygonCount || mesh.polygons[number].attributes & kStgOpenForCameras)
        return;
    Vec3 corners[3];
    for (i32 i = 0; i < 3; i++) {
        const u32 vertex = mesh.polygons[number].vertex[i];
        if (vertex >= mesh.vertexCount)
            return;
        corners[i] = xyz(mesh.vertices[vertex]);
    }
    spec_triangle(way, corners[0], corners[1], corners[2]);
}

void SpecCamera_Mesh(const Blob &blob, const ColMesh *found, Way *way)
{
    constexpr i32 kDeepest = 128;
    if (!blob.holds(found, sizeof *found))
        return;
    const Mesh mesh = {
        blob.table<ColNode>(found->nodes, found->count),
        blob.table<ColPoly>(found->polygons, 0),
        blob.table<Vec4>(found->vertices, 0),
        static_cast<u32>((blob.bytes - u64{found->polygons} * 4) / sizeof(ColPoly)),
        static_cast<u32>((blob.bytes - u64{found->vertices} * 4) / sizeof(Vec4)),
    };
    if (found->count <= 0 || !mesh.nodes || !mesh.polygons || !mesh.vertices)
        return;

    const u32 nodeCount = static_cast<u32>((blob.bytes - u64{found->nodes} * 4) / sizeof(ColNode));
    u32 open[kDeepest] = {0};
    for (i32 count = 1; count > 0;) {
        const u32 number = open[--count];
        if (number >= nodeCount || !SpecCamera_Box(mesh.nodes[number].bounds, *way))
            continue;
        const ColNode &node = mesh.nodes[number];
        if (ColNode_IsLeaf(&node)) {
            testPolygon(mesh, static_cast<u32>(node.left), way);
        } else if (count + 2 <= kDeepest) {
            open[count++] = static_cast<u32>(node.left);
            open[count++] = static_cast<u32>(node.right);
        }
    }
}

void testZone(const Blob &blob, const StgZone &zone, Way *way)
{
    constexpr Real kEndless = Real(1e10f);
    const Vec4 &center = zone.center, &half = zone.half;
    const ColBox column = {{center.x - half.x, -kEndless, center.z - half.z},
                           {center.x + half.x, kEndless, center.z + half.z}};
    if (!SpecCamera_Box(column, *way))
        return;
    SpecCamera_Mesh(blob, zone.mesh, way);
    for (i32 i = 0; i < zone.objectMeshCount; i++) {
        const StgObjMesh &entry = zone.objectMeshes[i];
        const bool isThere = entry.object >= 0 && entry.object < gBtlStage->objectCount;
        if (isThere && BtlStage_IsObjBroken(entry.object) == (entry.isBroken != 0))
            SpecCamera_Mesh(blob, entry.mesh, way);
    }
}

} // namespace

Real SpecCamera_StageRay(const Vec4 *from, const Vec4 *to)
{
    Way way = {xyz(*from), xyz(*to), 1.0_r};
    if (!gBtlStage || gBattleWork.flags & BattleWork::kSwapsStage)
        return way.free;
    const Blob blob = {gBtlStage->base, StgFile_GetRoom(gBtlStage->base)};
    for (i32 i = 0; i < gBtlStage->zoneCount; i++)
        testZone(blob, gBtlStage->zones[i], &way);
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
    const Real part = length == 0.0_r ? 0.0_r : std::max(free - kDistance / length, 0.0_r);
    *eye = withW(xyz(*from) + way * part, eye->w);
}
