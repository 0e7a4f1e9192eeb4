// Techniques that are strong enough send both fighters to another stage.
#include "battle/fighter.h"
#include "battle/game.h"
#include "battle/load.h"
#include "battle/scene.h"
#include "battle/scene/work.h"
#include "battle/tag.h"
#include "battle/work.h"
#include "effects/detection.h"
#include "effects/hits.h"
#include "stages/stage.h"

// The outcome of one technique's hit: kChanges leads to another stage, kFinishes marks the
// opponent as having lost the clash instead.
enum Outcome { kNothing, kChanges, kFinishes };

struct Strike {
    Outcome outcome;
    EftHitRec *record;
    i32 opponent; // object
};

// Modes from kModeTournament to kModeDemo, both included, keep their stage. A time limit of 9 is
// too short and 10 is enough, but the limit counts only when it is on.
static bool mayChange()
{
    constexpr i32 kShortest = 10;

    const i32 mode = Battle_GetMode();
    const bool isFixed = mode >= kModeTournament && mode <= kModeDemo;
    const bool isTooShort = !Battle_IsTimeLimitOff() && Battle_GetTimeLimit() < kShortest;
    return EftHit_GetList() && !isFixed && !isTooShort && BtlGame_IsFighting();
}

// Of a tag-team battle; -1 for nowhere.
static i32 findTarget()
{
    const i32 target = BtlStage_GetChangeTarget();
    // A target that is already the battle's stage or the present one is no change, so it becomes
    // -1.
    return target == Battle_GetStage() || target == BtlStage_GetId() ? -1 : target;
}

// It has hit for the last time.
static bool lands(i32 number, const EftHitRec &record)
{
    const u32 contact = EftHit_GetTaskFlags(number);
    // The hit must touch a fighter and not his guard. Contact that repeats counts only with the
    // record's last hit, so a series of blows does not change the stage halfway.
    return (contact & (kContactFighter | kContactGuard)) == kContactFighter &&
           (!(contact & kContactRepeats) || record.flags & EftHitRec::kLast);
}

static Strike judge(i32 number, EftHitRec *record, bool isAllowed)
{
    Strike strike{kNothing, record, BtlCharApi_GetOpponentObjId(record->owner)};
    // A stage change is tried first and wins over a finish. It needs permission, a technique that
    // can do it, and an opponent below half his health.
    if (isAllowed && EftHit_ChangesStage(record) && BtlCharApi_IsTargetBelowHalfHp(record->owner, strike.opponent)) {
        strike.outcome = kChanges;
        return strike;
    }
    // For a finish the opponent may be another one, since in this case the fighter who was really
    // hit matters. A negative number means none.
    strike.opponent = EftDet_TagHitTarget(number, strike.opponent);
    // The record holds one bit for each opponent it has already finished, so the same technique
    // does not do it to him twice.
    if (strike.opponent >= 0 && BtlCharApi_CanTechniqueFinish(record->owner, strike.opponent) &&
        !(*EftDet_GetFormsTaken(record) >> strike.opponent & 1))
        strike.outcome = kFinishes;
    return strike;
}

static Strike findStrike(bool isAllowed)
{
    EftHitList *list = EftHit_GetList();
    for (i32 i = 0; i < list->count; i++) {
        EftHitRec *record = &list->records[i];
        if (!record->isTechnique)
            continue;
        const Strike strike = judge(i, record, isAllowed);
        // The first record that has an outcome and lands decides; later ones in the list are not
        // looked at.
        if (strike.outcome != kNothing && lands(i, *record))
            return strike;
    }
    return {kNothing, nullptr, -1};
}

static void mark(EftHitRec *record)
{
    // The record is null when a change was requested without a strike.
    if (record)
        record->flags |= EftHitRec::kChangesStage | EftHitRec::kEndsShot;
}

void BtlScene_CheckStageChange()
{
    // Leaving here keeps a pending request, which is then handled in a later frame when a change
    // is possible.
    if (!mayChange())
        return;
    const bool isTag = TagBattle_Active();
    const i32 target = isTag ? findTarget() : -1;
    // When the setup forbids changes, or a tag battle has no target, strikes can still finish an
    // opponent, but not change the stage.
    const Strike strike = findStrike(Battle_GetSetup()->stageChange && (!isTag || target >= 0));
    if (strike.outcome == kChanges && !isTag)
        mark(strike.record);
    const bool isRequested = gBtlScene->isStageChangeRequested;
    gBtlScene->isStageChangeRequested = 0;
    // A requested change takes precedence, so no opponent loses the clash in the same frame.
    if (!isRequested && strike.outcome == kFinishes) {
        BtlCharApi_SetClashLost(strike.opponent);
        *EftDet_GetFormsTaken(strike.record) |= 1u << strike.opponent;
    }
    // Past this line there is either a request or a strike that changes the stage.
    if (!isRequested && strike.outcome != kChanges)
        return;
    // Outside tag battles the record was marked above. In a tag battle it is marked only once the
    // load has accepted the target, and only if the strike was the cause.
    if (!isTag)
        BtlStage_RequestChange();
    else if (BtlLoad_RequestStageChange(target) && !isRequested)
        mark(strike.record);
}

void BtlScene_RequestStageChange()
{
    // Only notes the wish; the next BtlScene_CheckStageChange that gets past its first test takes
    // it up and clears it.
    gBtlScene->isStageChangeRequested = 1;
}
