// Shots against the stage.
#include "battle/fighter.h"
#include "battle/fighter/vibration.h"
#include "battle/hits/responses.h"
#include "effects/fighter/ki_blasts.h"
#include "effects/hits/passes.h"
#include "stages/breakables/breakables.h"
#include "stages/collision/zone_query.h"
#include "sys/collision/sweep.h"
#include "sys/math/vector.h"
#include "sys/tasks/task.h"

#include <algorithm>

// The order of the tests ranks the rules. A deflected blast is out even if its record always meets
// the stage, while that flag overrides kContactGoesOn and an earlier stage contact. Of the skills,
// only rushes are tested.
static i32 meetsStage(const EftHitRec *record)
{
    if (!record->task || !EftHit_IsTested(record))
        return 0;
    const u32 contacts = record->task->tag;
    if (!record->isTechnique && contacts & kContactDeflected)
        return 0;
    if (record->flags & EftHitRec::kAlwaysMeetsStage)
        return 1;
    if (contacts & kContactGoesOn || record->flags & EftHitRec::kNeverMeetsStage)
        return 0;
    if (!record->isTechnique)
        return !(contacts & kContactStage);
    const EftShotParam &parameters = *record->technique->parameters;
    if (parameters.kind == EftShotParam::kSkill)
        return parameters.attackKind == EftShotParam::kRushSkill;
    return !(contacts & (kContactStage | kContactStruggle));
}

// Builds the way of the shot's head, thinner than the shot by its scale. A sphere of radius 2 with
// scale 0.1 is tested with 0.2; one of radius 0.5 would get 0.05 and is raised to 0.08.
static ColCapsule getWay(const EftHitRec *record, bool isRush)
{
    constexpr Real kThinnest = 0.08_r;

    const Real scale = isRush && record->shapeType == EftHitRec::kSpheres ? 1.0_r : record->scale;
    const Real radius = std::max(EftHit_GetRadius(record) * scale, kThinnest);
    ColCapsule way;
    if (record->shapeType == EftHitRec::kSpheres) {
        const auto *now = static_cast<const ColSphere *>(record->shapeNow.get());
        const auto *before = static_cast<const ColSphere *>(record->shapeBefore.get());
        ColCapsule_Set(&way, &before->center, &now->center, radius);
    } else {
        const auto *now = static_cast<const ColCapsule *>(record->shapeNow.get());
        const auto *before = static_cast<const ColCapsule *>(record->shapeBefore.get());
        // Joins the heads of the last and the present frame, whereas getWay in the detection takes
        // the present capsule from end to end.
        ColCapsule_Set(&way, &before->end[1], &now->end[1], radius);
    }
    return way;
}

static void setContact(EftHitRec *record, const ColTri &triangle, const Vec4 &center, Real distance, Real radius)
{
    constexpr Real kAtOnce = 0.01_r;

    record->contactPos = record->impactPos = center;
    record->stageTri = triangle;
    // After some flight the impact lies on the surface, a radius from the centre against the
    // normal: centre height 1, radius 0.2 and a normal straight up give 0.8. A contact at the very
    // start keeps the centre itself.
    if (distance >= kAtOnce) {
        Vec3_ScaleAdd(&record->impactPos, &triangle.normal, &center, -radius);
        record->impactPos.w = 1.0_r;
    }
}

// Finds the nearest closed triangle on the way and leaves its contact on the record.
static StgColQuery sweep(EftHitRec *record, const ColCapsule &way)
{
    constexpr Real kBeyond = 0.001_r;

    ColSweep sweep;
    ColSweep_FromCapsule(&sweep, &way);
    ColBox bounds;
    ColBounds_OfCapsule(&bounds, &way);
    const bool isSphere = record->shapeType == EftHitRec::kSpheres;
    // A sphere reaches at least its radius, so one that hardly moves still meets what it touches:
    // a length of 0.05 and a radius of 0.2 give a limit of 0.201.
    Real nearest = (isSphere ? std::max(sweep.length, way.radius) : sweep.length) + kBeyond;
    StgColQuery query;
    StgCol_QueryZone(&query, record->zone, &bounds, [&](const StgColLeaf &leaf) {
        Vec4 center;
        Real distance;
        const ColTri triangle = leaf.triangle();
        if (leaf.polygon->attributes & kStgOpen || !ColSweep_TestTri(&sweep, &triangle, &center, &distance) ||
            distance >= nearest)
            return 0;
        // The limit shrinks with each accepted triangle, so the last one written to the record is
        // the nearest, whatever the order of the leaves.
        nearest = distance;
        setContact(record, triangle, center, distance, way.radius);
        return 1;
    });
    return query;
}

// Returns whether it breaks: then the shot flies on.
static i32 damageObject(const EftHitRec *record, i32 object)
{
    constexpr i32 kBlast = 1, kTechnique = 999999;

    if (!BtlStage_DamageObj(object, record->isTechnique ? kTechnique : kBlast))
        return 0;
    BtlStage_DestroyObjByAttack(record->owner, object, &record->contactPos);
    return 1;
}

// Returns 1 if something holds against the shot. An object that breaks counts as no contact, so
// neither kStage nor stageDist is set and a fighter behind it can still be hit.
static i32 testStage(EftHitRec *record)
{
    if (record->zone < 0)
        return 0;
    // The mode has to be chosen anew before each sweep, as the record before may have needed the
    // other one. Rushes are tested against objects only.
    const bool isRush = EftHit_IsRushHit(record);
    if (isRush)
        StgCol_SetModeObjects();
    else
        StgCol_SetModeAll();
    const StgColQuery query = sweep(record, getWay(record, isRush));
    const i32 object = StgCol_FirstBit(query.objects);
    if (!query.hit || (object >= 0 && damageObject(record, object)))
        return 0;
    const ColSphere mover = EftHit_GetMover(record);
    record->detFlags |= EftHitRec::kStage;
    // Measured from the same mover centre as fighterDist, so that EftDet_IsBeforeStage can compare
    // the two.
    record->stageDist = Vec3_Dist(&mover.center, &record->contactPos);
    return 1;
}

static void showStrength(const EftHitRec *record)
{
    constexpr Real kNear = 100.0_r;

    BtlCharApi_ShakeCamsNear(&record->position, kNear, 1500.0_r, 3.0_r, 0.5_r);
    BtlCharApi_RumbleNear(&record->position, kNear, 1000.0_r, 1.0_r, 0.3_r);
}

void EftDet_StagePass()
{
    EftHitList *list = EftHit_GetList();
    for (i32 i = 0; i < list->count; i++) {
        EftHitRec *record = &list->records[i];
        // The tests run from left to right for their effects. A rush still breaks objects and gets
        // its stageDist in testStage, but isn't stopped, so its task receives no stage contact.
        if (!meetsStage(record) || !testStage(record) || !EftHit_IsStoppedByHit(record))
            continue;
        EftHit_SetTaskFlag(i, kContactStage, &record->impactPos);
        // The triangle is the one that setContact stored during the sweep.
        if (record->blast)
            EftKiBomb_SetContact(record->task, &record->stageTri);
        BtlColl_PlayContactSound(record);
        if (record->isTechnique)
            showStrength(record);
    }
}
