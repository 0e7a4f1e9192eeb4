/*
 * Searches one zone's collision meshes with a box and hands each triangle found to the caller's
 * action. The ground mesh comes first, then the object meshes that fit their objects' present
 * state, and the action's answers decide what the query records as hit. The mode is a shared
 * global that stays until it is changed, so callers set it before they query. The remaining
 * functions turn leaves into triangles and find whether, and at what height, a triangle lies over
 * a point in x and z.
 */
#include "stages/collision/zone_query.h"

#include "stages/breakables/breakables.h"
#include "stages/file/record.h"
#include "stages/stage.h"
#include "sys/collision/fpu_vector.h"

#include <bit>
#include <utility>

i32 gStgColMode;

// The second mode leaves out the ground mesh and the meshes of broken objects, so only whole
// objects are searched.
enum Mode : i32 { kAll, kObjects };

void StgCol_SetModeAll()
{
    gStgColMode = kAll;
}

void StgCol_SetModeObjects()
{
    gStgColMode = kObjects;
}

i32 StgCol_FirstBit(u64 bits)
{
    // Counting the zeros below the lowest set bit gives its number: 12, binary 1100, gives 2. For
    // 0 the count would be 64, hence the -1.
    return bits ? std::countr_zero(bits) : -1;
}

ColTri StgColLeaf::triangle() const
{
    ColTri out;
    ColMesh_GetPolyVerts(mesh, polygon, &out.vertex[0], &out.vertex[1], &out.vertex[2]);
    // The w of this normal is the plane's distance, which StgCol_GetHeight() needs.
    out.normal = polygon->normal;
    return out;
}

ColTri StgColLeaf::facingTriangle() const
{
    ColTri out = triangle();
    const Vec3 corner = xyz(out.vertex[0]);
    const Vec3 front = cross(xyz(out.vertex[1]) - corner, xyz(out.vertex[2]) - corner);
    // Two corners change places when their order points against the stored normal, so the winding
    // and the normal agree for tests that go by the winding.
    if (dot(front, xyz(out.normal)) < 0.0_r)
        std::swap(out.vertex[1], out.vertex[2]);
    return out;
}

namespace {

// The mesh walk takes a plain function and one pointer, so everything that the action needs
// travels in this record. It lives on the stack of walk(), just for the length of the walk.
struct Walk {
    const ColMesh *mesh;
    const ColBox *box;
    StgColAction action;
    void *context;
};

i32 walk(const ColMesh *mesh, const ColBox *box, StgColAction action, void *context)
{
    Walk walk = {mesh, box, action, context};
    return ColMesh_WalkBox(mesh, box, &walk, [](const ColNode *leaf, void *given) -> i32 {
        const Walk &walk = *static_cast<Walk *>(given);
        return walk.action({walk.mesh, leaf, ColMesh_GetPoly(walk.mesh, leaf->left)}, walk.context);
    });
}

// An object can have meshes for both states, and this lets in only those for the present one.
bool isThere(const StgObjMesh &entry)
{
    if (entry.isBroken)
        return gStgColMode != kObjects && BtlStage_IsObjBroken(entry.object);
    return !BtlStage_IsObjBroken(entry.object);
}

void take(StgColQuery *out, const StgObjMesh &entry, i32 index)
{
    out->hit = out->hitObjects = 1;
    // The mask keeps the shift within the 64 bits, so the bits tell the numbers 0 to 63 apart.
    out->entries |= 1ull << (index & 63);
    // A broken mesh counts as a hit but is not listed among the objects, since callers use that
    // list to find something to break.
    if (entry.isBroken)
        return;
    out->hitWhole = 1;
    out->objects |= 1ull << (entry.object & 63);
}

} // namespace

i32 StgCol_QueryZone(StgColQuery *out, i32 zone, const ColBox *box, StgColAction action, void *context)
{
    *out = {};
    const StgZone *found = BtlStage_GetZone(zone);
    // For an unknown zone the caller still gets a cleared query.
    if (!found)
        return 0;
    if (gStgColMode == kAll && walk(found->mesh, box, action, context))
        out->hit = out->hitGround = 1;
    // A hit does not end the search. All fitting meshes are walked, so an action that wants the
    // nearest hit has to compare for itself.
    for (i32 i = 0; i < found->objectMeshCount; i++) {
        const StgObjMesh &entry = found->objectMeshes[i];
        if (isThere(entry) && walk(entry.mesh, box, action, context))
            take(out, entry, i);
    }
    return out->hit;
}

i32 StgCol_IsAbove(const ColTri &triangle, Real x, Real z)
{
    constexpr Real kTolerance = 0.001_r;
    const auto side = [](const Vec4 &from, const Vec4 &to, Real x, Real z) {
        return (to.x - from.x) * (z - from.z) - (x - from.x) * (to.z - from.z);
    };

    const Vec4 *a = &triangle.vertex[0], *b = &triangle.vertex[1], *c = &triangle.vertex[2];
    // The sides are tested for one winding, so a triangle of the other gets two corners swapped.
    // With (0, 0), (4, 0) and (0, 4) in x and z, the third corner gives 16, and after the swap the
    // point (1, 1) gives no positive side.
    if (side(*a, *b, c->x, c->z) > 0.0_r)
        std::swap(b, c);
    // The tolerance lets a point on the edge between two triangles belong to both and not fall
    // through the gap.
    return side(*a, *b, x, z) <= kTolerance && side(*b, *c, x, z) <= kTolerance && side(*c, *a, x, z) <= kTolerance;
}

Real StgCol_GetHeight(const ColTri &triangle, Real x, Real z)
{
    const Vec4 &n = triangle.normal;
    // Solves the plane's equation for y: a normal of (0, -1, 0) with w -5 gives 5 everywhere. The
    // normal's y must not be 0, so upright walls have to be sorted out before.
    return (n.w - n.x * x - n.z * z) / n.y;
}
