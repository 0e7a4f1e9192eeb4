// Shots against fighters.
#include "battle/hits/responses.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "effects/detection.h"
#include "effects/hits/passes.h"
#include "effects/ki_request.h"
#include "objects/object.h"
#include "objects/table.h"
#include "sys/math/vector.h"
#include "sys/tasks/task.h"

#include <algorithm>
#include <bit>
#include <iterator>

static u32 sTagHitTargets[EftHitList::kMost]; // a bit for each fighter
static constexpr i32 kMaskBits = 32;

void EftDet_ClearTargets()
{
    std::ranges::fill(sTagHitTargets, 0);
}

// Picks one fighter from the record's bits. With bits 1 and 3 set, a preferred 3 gives 3, while a
// preferred 2 falls back to the lowest bit and gives 1. Without bits the answer is -1.
i32 EftDet_TagHitTarget(i32 record, i32 preferred)
{
    const u32 targets = sTagHitTargets[record];
    // The range check comes first because shifting by a negative count, or by 32 or more, is
    // undefined.
    if (preferred >= 0 && preferred < kMaskBits && targets >> preferred & 1)
        return preferred;
    return targets ? std::countr_zero(targets) : -1;
}

i32 EftHit_MeetsFighters(const EftHitRec *record)
{
    if (!record->task || !EftHit_IsTested(record))
        return 0;
    const u32 contacts = record->task->tag;
    if (!record->isTechnique)
        return !(contacts & (kContactDeflected | kContactFighter | kContactClash));
    if (record->flags & EftHitRec::kNeverMeetsFighters)
        return 0;
    // A repeating technique keeps meeting fighters after its first contact; others are done after
    // a fighter, a clash or a struggle.
    return contacts & kContactRepeats || !(contacts & (kContactFighter | kContactClash | kContactStruggle));
}

// Sweeps the mover against the standing body parts and keeps the earliest contact. The cheap box
// test comes first and spares most of the part tests for distant shots.
i32 EftDet_TestFighter(const BtlObj *object, EftHitRec *record)
{
    constexpr Vec4 kStands{};

    if (!BtlObjBody_Exists(object) || !ColBox_Overlaps(&record->bounds, &object->body.partsBox))
        return 0;
    const ColSphere mover = EftHit_GetMover(record);
    // EftDet_Sweep accepts only times below 1, so a value still at 1 after the loop proves that no
    // part was met.
    Real first = 1.0_r; // no contact
    for (const BtlBodyPart *part = object->body.parts; part; part = part->following()) {
        Real time;
        if (EftDet_Sweep(&mover, &part->sphere, &record->motionVec, &kStands, &time)) {
            if (time < first)
                EftDet_SetContact(record, mover, first = time);
        } else if (ColSphere_TestSphere(&mover, &part->sphere)) {
            // The mover already overlaps this part at the start, so no other part can be met
            // earlier and the search ends at time 0.
            record->contactPos = record->impactPos = mover.center;
            first = 0.0_r;
            break;
        }
    }
    if (first == 1.0_r)
        return 0;
    record->fighterDist = Vec3_Dist(&mover.center, &record->contactPos);
    return 1;
}

// A contact exactly as far away as the stage goes to the stage.
i32 EftDet_IsBeforeStage(const EftHitRec *record)
{
    return !(record->detFlags & EftHitRec::kStage) || record->fighterDist < record->stageDist;
}

// Asked before the hit is counted. With 3 extra hits, a count of 3 means that the fourth and last
// hit is about to land.
static bool isLastHit(const EftHitRec *record)
{
    if (!EftHit_IsMultiHit(record))
        return record->technique->parameters->attackKind != EftShotParam::kRushSkill;
    const i32 hits = EftHit_GetHitCount(record);
    return hits > 0 && (EftHit_GoesOn(record) || hits >= EftHit_GetMaxHits(record));
}

static void markTarget(i32 target, i32 index)
{
    if (target >= 0 && target < kMaskBits)
        sTagHitTargets[index] |= 1u << target;
}

// The contact that the hit makes, 0 when the fighter's state refuses it.
static u32 applyHit(const EftHitRec *record, i32 target, i32 index)
{
    // The guard is tried before the hit, and a guarding fighter isn't marked as a struck target.
    if (BtlColl_TryGuard(target, record))
        return kContactGuard;
    if (!BtlColl_Hit(target, record))
        return 0;
    markTarget(target, index);
    return kContactFighter;
}

// Spaces the hits of a shot that stays in contact. The first lands at once; with an interval of 5,
// the next lands on the fifth call after it. A refused hit leaves both counters alone, so the next
// call tries again.
static u32 applyRepeatedHit(const EftHitRec *record, i32 target, i32 index)
{
    BtlTask *task = record->task;
    const EftShotParam *parameters = EftHit_GetParameters(record);
    const u32 step = EftHit_GoesOn(record) ? 0 : u32{kContactStep};
    task->hitSteps++;
    // The count may exceed the extra hits by one, since the first hit isn't an extra one. After
    // that the contact alone is reported, which lets calcResult end a shot whose hits were
    // guarded.
    if (task->hits > EftHit_GetMaxHits(record))
        return kContactFighter;
    if (task->hits > 0 && task->hitSteps < (parameters ? parameters->hitInterval : 0))
        return step;
    const u32 contact = applyHit(record, target, index);
    if (!contact)
        return 0;
    task->hits++;
    task->hitSteps = 0;
    if (record->technique)
        task->tag &= ~u32{kContactShown}; // each hit may show an impact
    return contact | step;
}

// Offers the fighter his ways out in a fixed order: dodge, deflect, reflect, absorb, and only then
// guard or hit. The first that succeeds ends the exchange. A refused hit also gives kAnswerTaken,
// but sets no contact on the task.
EftHitAnswer EftDet_StrikeFighter(EftHitRec *record, i32 target, i32 index)
{
    using Try = i32 (*)(i32 target, const EftHitRec *record);
    constexpr struct {
        Try attempt;
        u32 contact;
    } kTurns[] = {{BtlColl_TryDeflect, kContactDeflected},
                  {BtlColl_TryReflect, kContactReflected},
                  {BtlColl_TryAbsorb, kContactAbsorbed}};

    record->detFlags |= EftHitRec::kFighter;
    // This has to precede the attempts, as they all receive the record with its flags.
    if (record->isTechnique && !(record->flags & EftHitRec::kNeverLast) && isLastHit(record))
        record->flags |= EftHitRec::kLast;
    if (BtlColl_TryDodge(target, record))
        return kAnswerDodged;
    for (const auto &turn : kTurns) {
        if (turn.attempt(target, record)) {
            if (record->blast)
                record->blast->turner = static_cast<i16>(target);
            EftHit_SetTaskFlag(index, turn.contact, &record->impactPos);
            return kAnswerTurned;
        }
    }
    const u32 contact =
        EftHit_IsMultiHit(record) ? applyRepeatedHit(record, target, index) : applyHit(record, target, index);
    if (contact)
        EftHit_SetTaskFlag(index, contact, &record->impactPos);
    return kAnswerTaken;
}

// The side that a record's owner fights, or -1.
static i32 findSide(const EftHitRec *record)
{
    const i32 target = TagBattle_Target(record->owner);
    // Outside tag battles there are two sides, so target 0 is side 0 and every other target is
    // side 1.
    if (!TagBattle_Active())
        return target != 0;
    return target < TagBattle_Count() ? target : -1;
}

void EftDet_FighterPass()
{
    if (TagBattle_DevCombatActive()) {
        EftDet_TagFighterPass();
        return;
    }
    EftHitList *list = EftHit_GetList();
    for (i32 i = 0; i < list->count; i++) {
        EftHitRec *record = &list->records[i];
        const i32 side = EftHit_MeetsFighters(record) ? findSide(record) : -1;
        const BtlObj *object = side >= 0 ? BtlObj_Get(BattleSide_GetObjId(side)) : nullptr;
        // The order matters: EftDet_TestFighter fills the fighterDist that EftDet_IsBeforeStage
        // reads.
        if (object && EftDet_TestFighter(object, record) && EftDet_IsBeforeStage(record))
            EftDet_StrikeFighter(record, TagBattle_Target(record->owner), i);
    }
}
