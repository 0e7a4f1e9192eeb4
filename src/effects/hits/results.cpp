// What the tests mean for each shot, and what is seen of it.
#include "effects/hits.h"

#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/ground_dust.h"
#include "effects/hits/passes.h"
#include "effects/impacts.h"
#include "effects/ki_request.h"
#include "objects/nodes.h"
#include "stages/stage.h"
#include "sys/math/vector.h"
#include "sys/tasks/task.h"

// Visits the records that have a task, in list order. The action may change both record and task.
template <class Action>
static void forHits(Action action)
{
    EftHitList *list = EftHit_GetList();
    for (i32 i = 0; i < list->count; i++) {
        if (list->records[i].task)
            action(&list->records[i], list->records[i].task);
    }
}

// For a capsule only end[1] moves, the end where its way finishes; end[0] stays.
static void moveHead(EftHitRec *record, const Vec4 &place)
{
    if (!EftHit_IsTested(record))
        return;
    if (record->shapeType == EftHitRec::kSpheres)
        static_cast<ColSphere *>(record->shapeNow.get())->center = place;
    else
        static_cast<ColCapsule *>(record->shapeNow.get())->end[1] = place;
}

// Pulls shots that left the stage back to its edge, once per task. Height doesn't count: with a
// radius of 100, a shot at x 120 and z 160 is 200 away, so both are halved to 60 and 80 while y
// stays.
void EftHit_ClampToStage()
{
    const Real radius = BtlStage_GetInnerRadius();
    forHits([=](EftHitRec *record, BtlTask *task) {
        const Vec4 flat = {record->position.x, 0.0_r, record->position.z, 0.0_r};
        const Real distance = Vec3_Length(&flat);
        if (distance <= radius || task->tag & kContactOutside)
            return;
        task->position = record->position;
        task->position.x *= radius / distance;
        task->position.z *= radius / distance;
        moveHead(record, task->position);
        task->tag |= kContactOutside;
    });
}

// The count must exceed the extra hits because it includes the first hit.
static bool isSpent(const EftHitRec *record)
{
    return EftHit_GetHitCount(record) > EftHit_GetMaxHits(record) && !EftHit_GoesOn(record);
}

static EftHitResult resultOfFighter(const EftHitRec *record, BtlTask *task, EftHitResult sofar)
{
    if (EftHit_IsMultiHit(record))
        return isSpent(record) ? kHitEnded : sofar;
    if (!EftHit_GoesOn(record))
        return kHitStopped;
    // meetsStage reads this bit: having gone through a fighter, the shot ignores the stage from
    // then on, unless its record always meets it.
    task->tag |= kContactGoesOn;
    return sofar;
}

// Turns the contacts on the task into one result. Later tests overwrite earlier ones, so their
// order is the ranking: a struggle beats leaving the stage or being absorbed, which beats a guard,
// a clash, a fighter and the stage. A shot that both clashed and left the stage therefore ends.
static i32 calcResult(const EftHitRec *record, BtlTask *task)
{
    // The tests use this copy, so clearing kContactStep or setting kContactGoesOn below doesn't
    // affect them.
    const u32 contacts = task->tag;
    EftHitResult result = contacts & kContactStage ? kHitEnded : kHitNothing;
    if (contacts & kContactStep) {
        // The step counts for one result only; applyRepeatedHit sets it anew while the contact
        // lasts.
        task->tag &= ~u32{kContactStep};
        result = kHitRepeats;
    }
    if (contacts & kContactFighter)
        result = resultOfFighter(record, task, result);
    if (contacts & kContactClash)
        result = kHitStopped;
    // A repeating shot survives a guard, since its further hits are still to come.
    if (contacts & kContactGuard && !(contacts & kContactRepeats))
        result = kHitEnded;
    if (contacts & (kContactOutside | kContactAbsorbed))
        result = kHitEnded;
    if (contacts & kContactStruggle)
        result = kHitStruggles;

    const EftShotParam *parameters = EftHit_GetParameters(record);
    const bool isSkill = parameters && parameters->kind == EftShotParam::kSkill;
    // A clash keeps the result worked out above, even for a skill.
    if (!isSkill || contacts & kContactClash)
        return result;
    return result == kHitStruggles ? kHitSkillHeld : kHitNothing; // a skill's shot flies on through everything else
}

void EftHit_UpdateResults()
{
    forHits([](const EftHitRec *record, BtlTask *task) { task->result = static_cast<i16>(calcResult(record, task)); });
}

static void showBlast(const EftHitRec *record, const BtlTask *task)
{
    constexpr u8 kSmall = 1;

    const bool isSmall = record->blast->type == kSmall;
    EftImpactReq request = {task->position, {}, isSmall, record->owner, 0};
    Vec3_Sub(&request.direction, &record->position, &record->previousPosition);
    Vec3_Normalize(&request.direction, &request.direction);
    // With neither a fighter nor the stage met, what brought the blast here is a guard, a clash or
    // the edge of the stage.
    if (!(task->tag & (kContactFighter | kContactStage)))
        EftImpact_SpawnBlast(&request, 1.0_r, 0.5_r);
    else if (record->flags & EftHitRec::kRaisesDust)
        EftGndDust_SpawnImpact(record->owner, &task->position, 1.0_r);
    else
        EftImpact_SpawnBlast(&request, isSmall ? 0.6_r : 1.0_r, task->tag & kContactFighter ? 0.2_r : 1.0_r);
}

// A rush shows an impact for each hit, on the opponent's chest. Other repeating shots show only
// the first, though applyRepeatedHit clears kContactShown each time. A negative set shows nothing.
static void showStrike(const EftHitRec *record, EftImpactReq *request)
{
    const EftShotParam &parameters = *record->technique->parameters;
    request->set = parameters.fighterImpact;
    if (EftHit_IsMultiHit(record) && EftHit_IsRushHit(record))
        BtlCharApi_GetNodePos(BtlCharApi_GetOpponentObjId(record->owner), kNodeChest, &request->position);
    else if (EftHit_IsMultiHit(record) && EftHit_GetHitCount(record) != 1)
        return;
    if (request->set >= 0)
        EftImpact_SpawnBlast(request, parameters.fighterImpactScale, 0.5_r);
}

static void showTechnique(const EftHitRec *record, const BtlTask *task)
{
    const EftShotParam &parameters = *record->technique->parameters;
    EftImpactReq request = {task->position, {}, parameters.stageImpact, record->owner, 0};
    // Points back along the flight, the reverse of the direction in showBlast.
    Vec3_Sub(&request.direction, &record->previousPosition, &record->position);
    Vec3_Normalize(&request.direction, &request.direction);
    // A fighter or a guard takes precedence over the stage when both were met.
    if (task->tag & (kContactFighter | kContactGuard))
        showStrike(record, &request);
    else if (task->tag & kContactStage && request.set >= 0 && !BtlCharApi_IsQuickTechnique(record->owner))
        EftImpact_SpawnBlast(&request, parameters.stageImpactScale, 1.0_r);
}

void EftHit_SpawnImpacts()
{
    constexpr u32 kShows = kContactFighter | kContactGuard | kContactStage | kContactClash | kContactOutside;

    // The records of the last frame are still listed while time is stopped.
    if (BtlScene_IsTimeStopped())
        return;
    forHits([](const EftHitRec *record, BtlTask *task) {
        if (task->tag & (kContactShown | kContactAbsorbed) || record->flags & EftHitRec::kChangesStage ||
            !(task->tag & kShows))
            return;
        task->position.w = 1.0_r;
        if (record->blast)
            showBlast(record, task);
        if (record->technique)
            showTechnique(record, task);
        // Set even if no impact was spawned, so the same contact isn't considered again in the
        // next frame.
        task->tag |= kContactShown;
    });
}
