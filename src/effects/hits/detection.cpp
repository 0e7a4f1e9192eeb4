/*
 * Runs the contact tests of one frame over the hit records. EftDet_Update clears the struck
 * targets even while paused, prepares the records, then runs the clash, stage and fighter passes.
 * The stage pass must come before the fighter pass, which compares its own contact distance with
 * the stageDist and detFlags that the stage pass left on the record.
 */
#include "effects/detection.h"

#include "battle/work.h"
#include "effects/hits/passes.h"
#include "stages/stage.h"
#include "sys/disc_table.h"
#include "sys/math/vector.h"

DISC_TABLE Real gEftDetFarDist; // farther than any contact

// A sphere starts from where it was in the last frame. A capsule is its own way: a sphere of its
// radius starts at end[0] and motionVec carries it to end[1].
ColSphere EftHit_GetMover(const EftHitRec *record)
{
    if (record->shapeType == EftHitRec::kSpheres)
        return *static_cast<const ColSphere *>(record->shapeBefore.get());
    const auto &capsule = *static_cast<const ColCapsule *>(record->shapeNow.get());
    ColSphere mover;
    ColSphere_Set(&mover, &capsule.end[0], capsule.radius);
    return mover;
}

static ColCapsule getWay(const EftHitRec *record)
{
    if (record->shapeType == EftHitRec::kCapsules)
        return *static_cast<const ColCapsule *>(record->shapeNow.get());
    const auto &now = *static_cast<const ColSphere *>(record->shapeNow.get());
    const auto &before = *static_cast<const ColSphere *>(record->shapeBefore.get());
    ColCapsule way;
    ColCapsule_Set(&way, &before.center, &now.center, now.radius);
    return way;
}

static void prepare(EftHitRec *record)
{
    record->detFlags = 0;
    record->fighterDist = record->stageDist = gEftDetFarDist;
    // A record without shapes gets no bounds or motion here, so the passes have to check
    // EftHit_IsTested before using them.
    if (!EftHit_IsTested(record))
        return;
    const ColCapsule way = getWay(record);
    ColBounds_OfCapsule(&record->bounds, &way);
    Vec3_Sub(&record->motionVec, &way.end[1], &way.end[0]);
    Vec3_Normalize(&record->dir, &record->motionVec);
    record->zone = BtlStage_FindZoneNear(record->zone, &way.end[1]);
}

i32 EftDet_Sweep(const ColSphere *a, const ColSphere *b, const Vec4 *motionA, const Vec4 *motionB, Real *time)
{
    return ColSphere_SweepSphere(a, b, motionA, motionB, time) && *time > 0.000001_r && *time < 1.0_r;
}

void EftDet_SetContact(EftHitRec *record, const ColSphere &mover, Real time)
{
    // With a motion 8 long, a time of 0.25 and a radius of 1, the contact centre lies 2 along the
    // way and the impact point, on the leading surface, lies 3 along.
    Vec3_ScaleAdd(&record->contactPos, &record->motionVec, &mover.center, time);
    Vec3_ScaleAdd(&record->impactPos, &record->dir, &record->contactPos, mover.radius);
}

// Rushes and some beams go on through what they hit.
i32 EftHit_IsStoppedByHit(const EftHitRec *record)
{
    const EftShotParam *parameters = EftHit_GetParameters(record);
    if (!parameters)
        return 1;
    const i32 kind = parameters->attackKind;
    return parameters->kind == EftShotParam::kSkill ? kind != EftShotParam::kRushSkill
                                                    : kind != 7 && kind != EftShotParam::kRush;
}

void EftDet_Update()
{
    EftHitList *list = EftHit_GetList();
    EftDet_ClearTargets();
    if (Battle_GetWork()->flags & BattleWork::kPaused)
        return;
    for (i32 i = 0; i < list->count; i++)
        prepare(&list->records[i]);
    EftDet_ClashPass();
    EftDet_StagePass();
    EftDet_FighterPass();
}
