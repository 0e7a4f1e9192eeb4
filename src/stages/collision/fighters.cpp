// A fighter's body against the stage: he is pushed out of it, or breaks what he runs into.
#include "battle/fighter.h"
#include "objects/object.h"
#include "stages/breakables/breakables.h"
#include "stages/collision/zone_query.h"
#include "stages/file/info.h"
#include "stages/ground.h"
#include "stages/stage.h"
#include "stages/trace.h"
#include "sys/collision/sweep.h"
#include "sys/math/vector.h"

#include <algorithm>

namespace {

constexpr Real kSmallest = 4.0_r; // a body's radius

// A body on its way through the stage.
struct Mover {
    ColSphere sphere;
    i32 zone;
    // It stays zero for a body that is only to be pushed out where it stands.
    Vec4 motion = {};
    bool changesZone = false;
    bool hasHit = false;
    ColPoly polygon = {}; // the last one that it touched
};

void setRadius(ColSphere *sphere, Real radius)
{
    sphere->radius = radius;
    sphere->radiusSq = radius * radius;
}

// Growing adds 1 per call up to the body's full radius: 5 becomes 5.5 when that is the full one.
// The lower limit is applied last, so it holds even for a body whose full radius is smaller. Both
// spheres get the same radius because a move may start from either.
void updateRadius(BtlObjBody *body, i32 grows)
{
    Real radius = body->currentRadius;
    if (grows)
        radius = std::min(radius + 1.0_r, body->radius);
    body->currentRadius = std::max(radius, kSmallest);
    setRadius(body->sphere, body->currentRadius);
    setRadius(body->previousSphere, body->currentRadius);
}

void surround(ColBox *box, const ColSphere &sphere, Real margin)
{
    const Real half = sphere.radius + margin;
    const Vec4 halves = {half, half, half, 0.0_r};
    ColBox_SetCenterHalf(box, &sphere.center, &halves);
}

// The centre is put one radius away from the touched point, on the line through the old centre.
// Touched at a distance of 3, a sphere of radius 5 moves 2 away.
void pushOut(ColSphere *sphere, const Vec4 &touched)
{
    Vec4 away;
    Vec3_Sub(&away, &sphere->center, &touched);
    Vec3_Normalize(&away, &away);
    Vec3_ScaleAdd(&sphere->center, &away, &touched, sphere->radius);
    sphere->center.w = 1.0_r;
}

// Each trace replaces the shared hit that StgCol_GetHit() returns.
bool isFree(const Vec4 &from, const Vec4 &to)
{
    ColSeg way;
    ColSeg_Set(&way, &from, &to);
    return !StgCol_TraceSegment(&way);
}

// As far as the stage lets a point go. Along the surface that it meets, it comes no nearer to it.
Vec4 slide(const Vec4 &from, Vec4 to)
{
    if (isFree(from, to))
        return to;
    // The normal comes from the trace that has just failed, and it is copied because the second
    // trace below writes a new hit.
    const Vec4 normal = StgCol_GetHit()->polygon.normal;
    Vec4 step;
    Vec3_Sub(&step, &to, &from);
    // Takes out the share of the step that runs along the normal, which leaves the motion along
    // the surface. If that way is blocked too, the point stays where it began.
    Vec3_ScaleAdd(&to, &normal, &to, -Vec3_Dot(&step, &normal));
    return isFree(from, to) ? to : from;
}

void moveStep(BtlObj *object, Mover *mover, const Vec4 &step)
{
    constexpr Real kMargin = 0.1_r, kPushedMargin = Real(1.1f);

    ColSphere *sphere = &mover->sphere;
    // The start and the unhindered end are both kept, because the query below moves the centre
    // while it runs and slide() needs them afterwards.
    const Vec4 start = sphere->center;
    Vec3_Add(&sphere->center, &sphere->center, &step);
    const Vec4 end = sphere->center;
    // Otherwise the zone chosen by StgCol_UpdateFighter() serves for the whole move.
    if (mover->changesZone)
        mover->zone = BtlStage_FindZoneNear(mover->zone, &sphere->center);
    ColBox box;
    surround(&box, *sphere, kMargin);
    StgCol_SetModeAll();
    StgColQuery query;
    StgCol_QueryZone(&query, mover->zone, &box, [&](const StgColLeaf &leaf) {
        Vec4 touched;
        const ColTri triangle = leaf.triangle();
        // Returning 0 keeps an open or untouched surface out of the query's result, so it neither
        // pushes nor breaks anything.
        if (leaf.polygon->attributes & kStgOpen || !ColSphere_TestTri(&touched, sphere, &triangle))
            return 0;
        pushOut(sphere, touched);
        surround(&box, *sphere, kPushedMargin); // for the rest of this walk
        mover->polygon = *leaf.polygon;
        mover->hasHit = true;
        return 1;
    });
    // Where it is narrow, one wall pushes him through another. There his body has no breadth.
    if (query.hit && !isFree(start, sphere->center))
        sphere->center = slide(start, end);
    // At most one object is handed on per step, the one with the lowest number. It gets the motion
    // of the whole move, not that of the step.
    if (query.hitWhole)
        StgCol_FighterBreakObj(object, StgCol_FirstBit(query.objects), &mover->motion);
}

// In steps that are too short to jump through a wall.
void move(BtlObj *object, Mover *mover)
{
    constexpr i32 kMostSteps = 1000; // farther than from one end of a stage to the other
    const Real reach = mover->sphere.radius * 0.5_r;
    // Each step is shorter than half the radius unless the limit applies: with radius 4 and a
    // motion of 9, the reach is 2 and there are 4 + 1 = 5 steps of 1.8. A zero motion still makes
    // one step, which pushes the body out. The smallest radius keeps the reach from being 0.
    const i32 steps = std::min(i32(Vec3_Length(&mover->motion) / reach) + 1, kMostSteps);
    Vec4 step = mover->motion;
    if (steps > 1)
        Vec3_Div(&step, &mover->motion, Real(steps));
    for (i32 i = 0; i < steps; i++)
        moveStep(object, mover, step);
}

void takePlace(BtlObj *object, const Mover &mover, i32 useBody)
{
    object->work->contact |= BtlCharWork::kTouchesStage;
    object->work->stagePolygon = mover.polygon;

    Vec4 *position = &object->placement.position, push;
    // The object is shifted by as much as its sphere was: if the centre belongs at x 8 and not at
    // 10, the position's x drops by 2. The matrices are computed after that, from the corrected
    // position.
    Vec3_Sub(&push, &object->body.sphere->center, &mover.sphere.center);
    Vec3_Sub(position, position, &push);
    position->w = 1.0_r;
    BtlObjXf_Update(object);
    BtlObjPose_CalcMatrices(object);
    if (useBody)
        BtlObjBody_Update(object, 0);
    else
        object->body.sphere->center = mover.sphere.center;
}

} // namespace

void StgCol_UpdateFighter(BtlObj *object, i32 useBody, i32 grows)
{
    if (!object->work || !BtlObjBody_Exists(object))
        return;
    BtlObjBody_BeginFrame(object);
    BtlObjBody *body = &object->body;
    if (useBody)
        BtlObjBody_Update(object, 0);
    updateRadius(body, grows);

    const i32 zone = BtlStage_FindZoneNear(object->zone, &body->sphere->center);
    Mover mover = {*body->sphere, zone};
    // Normally the body is swept from its previous place to the present one, so walls between them
    // count. When moved is set, it starts at the present place with no motion. The flag holds for
    // one update and is cleared below.
    if (!body->moved) {
        mover.sphere = *body->previousSphere;
        mover.changesZone = zone != object->zone;
        // The sweep begins at the previous place, so it begins in the old zone and looks the zone
        // up again at each step.
        if (mover.changesZone)
            mover.zone = object->zone;
        Vec3_Sub(&mover.motion, &body->sphere->center, &body->previousSphere->center);
    }
    body->moved = 0;
    move(object, &mover);
    if (mover.hasHit)
        takePlace(object, mover, useBody);
    object->zone = BtlStage_FindZoneNear(zone, &mover.sphere.center); // walls may have kept him in the old one
}

void StgCol_FighterBreakObj(BtlObj *fighter, i32 object, const Vec4 *motion)
{
    struct Row {
        u32 object, contact;
    };
    constexpr Row kContacts[] = {
        {StgObjDef::kHurtsLittle, BtlCharWork::kBrokeLight},
        {StgObjDef::kHurts, BtlCharWork::kBrokeMiddle},
        {StgObjDef::kHurtsMuch, BtlCharWork::kBrokeHeavy},
    };

    // StgCol_FirstBit() gives -1 when there is no object.
    if (object < 0 || !fighter->work)
        return;
    const u32 flags = BtlStage_GetObjType(object);
    // A fighter who breaks things by moving breaks only objects marked for it. For the others, the
    // thrown check alone decides, whatever the object's type.
    const bool breaks = BtlCharApi_BreaksStageMoving(fighter->id) ? flags & StgObjDef::kBreaksUnderFighters
                                                                  : BtlCharApi_BreaksStageThrown(fighter->id);
    u32 *contact = &fighter->work->contact;
    if (breaks) {
        BtlStage_DestroyObj(fighter->id, object, motion);
        *contact |= BtlCharWork::kBrokeObject;
    }
    // The bit may also stem from an earlier call, so the contacts below do not depend on this call
    // alone having broken something.
    if (!(*contact & BtlCharWork::kBrokeObject))
        return;
    for (const Row &row : kContacts)
        if (flags & row.object)
            *contact |= row.contact;
}
