// The ground below fighters and places.
#include "stages/ground.h"

#include "objects/object.h"
#include "stages/breakables/breakables.h"
#include "stages/collision/zone_query.h"
#include "stages/stage.h"
#include "sys/disc_table.h"

// Deeper than any ground.
DISC_TABLE Real gStgGroundNone;

// Heights grow downwards, so the top at min.y stays and the bottom sinks by 8000. A box from 10 to
// 12 gets a half height of 4001 and reaches from 10 to 8012.
static void extendDown(ColBox *box)
{
    constexpr Real kReach = 8000.0_r;
    Vec4 center, half;
    ColBox_GetCenter(box, &center);
    ColBox_GetHalf(box, &half);
    half.y = (2.0_r * half.y + kReach) * 0.5_r;
    center.y = box->min.y + half.y;
    ColBox_SetCenterHalf(box, &center, &half);
}

static i32 probe(StgColQuery *query, i32 hint, const ColBox *box, BtlGround *out, Real limit)
{
    // The caller sets x and z of the point, and y is the result. It keeps this value when no
    // ground is found, while the normal and attributes are then left untouched.
    out->point.y = gStgGroundNone;
    Vec4 center;
    ColBox_GetCenter(box, &center);
    ColBox below = *box;
    extendDown(&below);
    StgCol_SetModeAll();
    return StgCol_QueryZone(query, BtlStage_FindZoneNear(hint, &center), &below, [=](const StgColLeaf &leaf) {
        // A negative y in the normal means that the surface faces up. This also keeps
        // StgCol_GetHeight() from dividing by 0.
        if (leaf.polygon->attributes & kStgOpen || leaf.polygon->normal.y >= 0.0_r)
            return 0;
        const ColTri triangle = leaf.triangle();
        const Real x = out->point.x, z = out->point.z;
        if (!StgCol_IsAbove(triangle, x, z))
            return 0;
        const Real height = StgCol_GetHeight(triangle, x, z);
        // Only ground below the limit counts, and of that the highest: with a limit of 5, heights
        // of 3, 30 and 12 leave 12.
        if (height <= limit || height >= out->point.y)
            return 0;
        out->point.y = height;
        out->normal = triangle.normal;
        out->attributes = leaf.polygon->attributes;
        return 1;
    });
}

i32 StgGround_Probe(i32 hint, const ColBox *box, BtlGround *out, Real limit)
{
    StgColQuery query;
    return probe(&query, hint, box, out, limit);
}

void StgGround_UpdateFighter(BtlObj *object)
{
    const ColSphere *sphere = object->body.sphere;
    if (!sphere || !object->work)
        return;
    // The column stands at the root's x and z but starts around the sphere's height, and the
    // sphere's centre is also the limit. A floor above the middle of the body is therefore not
    // taken for its ground.
    Vec4 center = object->placement.root;
    center.y = sphere->center.y;
    const Vec4 half = {0.1_r, 1.0_r, 0.1_r, 0.0_r};
    ColBox box;
    ColBox_SetCenterHalf(&box, &center, &half);

    BtlGround *ground = &object->work->ground;
    ground->point = object->placement.root;
    StgColQuery query;
    probe(&query, object->zone, &box, ground, sphere->center.y);

    const BtlObjNode *root = BtlObj_GetNode(object, 0);
    const Vec4 motion = {1.0_r, 0.0_r, 1.0_r, 1.0_r};
    // A smaller y is higher, so here the root node has sunk below the ground that was found, and a
    // whole object was hit in the search.
    if (query.hitWhole && root && ground->point.y < root->world.row[3].y)
        StgCol_FighterBreakObj(object, StgCol_FirstBit(query.objects), &motion);
}
