// Spheres that move through the stage or rest in it.
#include "stages/collision/zone_query.h"
#include "stages/stage.h"
#include "stages/trace.h"
#include "sys/collision/fpu_vector.h"
#include "sys/collision/sweep.h"

// The sweep begins a little before the capsule.
static ColSweep beginSweep(const ColCapsule &way)
{
    ColSeg axis;
    Vec4 direction;
    ColCapsule_GetLongSegDir(&axis, &direction, &way);
    ColCapsule longer = way;
    // The beginning is drawn back by two radii against the direction, so that the sweep can still
    // meet a surface which the sphere touches at its start.
    longer.end[0] = point(xyz(way.end[0]) - xyz(direction) * (2.0_r * way.radius));
    ColSweep sweep;
    ColSweep_FromCapsule(&sweep, &longer);
    return sweep;
}

i32 StgCol_TraceSphere(i32 zone, const ColCapsule *way, Vec4 *point, Real *fraction, ColTri *triangle)
{
    ColBox box;
    // The box comes from the way as given, not from the longer sweep, so the run-up does not bring
    // in triangles that lie behind it.
    ColBounds_OfCapsule(&box, way);
    const ColSweep sweep = beginSweep(*way);
    Real nearest = sweep.length;
    Vec4 contact;
    ColTri touched;
    StgCol_SetModeAll();
    StgColQuery query;
    StgCol_QueryZone(&query, zone, &box, [&](const StgColLeaf &leaf) {
        Vec4 position;
        Real distance;
        const ColTri tested = leaf.triangle();
        // A hit has to be nearer than the best so far, so the contact and the triangle always
        // belong to the same, nearest one. Surfaces that are open for cameras are passed through
        // here.
        if (leaf.polygon->attributes & kStgOpenForCameras || !ColSweep_TestTri(&sweep, &tested, &position, &distance) ||
            distance >= nearest)
            return 0;
        nearest = distance;
        contact = position;
        touched = tested;
        return 1;
    });
    // The contact and the triangle are only set by a hit. On a miss the caller's outputs stay
    // untouched.
    if (!query.hit)
        return 0;
    if (point)
        *point = contact;
    // The fraction is measured along the lengthened sweep, so 0 is its drawn-back beginning and
    // not the start of the given way.
    if (fraction)
        *fraction = sweep.length == 0.0_r ? 0.0_r : nearest / sweep.length;
    if (triangle)
        *triangle = touched;
    return 1;
}

i32 StgCol_CollectSphere(const ColSphere *sphere, StgContacts *contacts)
{
    contacts->count = 0;
    ColBox box;
    ColBounds_OfSphere(&box, sphere);
    StgCol_SetModeAll();
    StgColQuery query;
    // No zone is known for a resting sphere, so the search gets -1 as its hint.
    const i32 zone = BtlStage_FindZoneNear(-1, &sphere->center);
    return StgCol_QueryZone(&query, zone, &box, [=](const StgColLeaf &leaf) {
        Vec4 closest;
        const ColTri triangle = leaf.triangle();
        if (leaf.polygon->attributes & kStgOpen || !ColSphere_TestTri(&closest, sphere, &triangle))
            return 0;
        // When the list is full, further triangles are left out but still count as touched in the
        // return value.
        if (contacts->count < StgContacts::kMost)
            contacts->triangles[contacts->count++] = triangle;
        return 1;
    });
}
