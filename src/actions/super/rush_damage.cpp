// What a caught victim loses, and when.
#include "actions/parameters.h"
#include "actions/super/framework.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/change.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "objects/animation.h"
#include "objects/object.h"

#include <algorithm>

// Works out what a caught victim loses. While the user is still on his way, one motion of the
// sequence after another is looked into, and its hits, frames and drain events are summed up in
// rushMeasure. When the rush connects, BtlSuper_SetupRushDamage turns the sums into queuedDamage:
// a total, a share for each hit and a span of frames for the drain. A finishing blow is measured
// only then, from the motion on the main layer.
constexpr i32 kNone = -1;

// Adds the step to the frame of a drain's event, until the step with the event is found.
static void addToDrain(i32 event, i32 length, i32 step, i32 *frame, i32 *eventStep)
{
    // The first step with the event wins. With clips of length 20 and 30 and the event at frame 12
    // of the second, the frame is 21 + 12 = 33 and the step 1. If no step has it, the step stays
    // kNone and the frame lies past the sequence.
    if (*eventStep != kNone)
        return;
    if (event >= 0)
        *eventStep = step;
    *frame += event >= 0 ? event : length + 1;
}

constexpr BtlRushMeasure kNothing = {0, 0, 0, 0, kNone, kNone};
constexpr i32 kMainLayer = 0, kSubLayer = 1;

static void addStep(BtlRushMeasure *measure, const BtlObj *object, i32 layer, i32 step, bool isLast)
{
    const BtlMotion *clip = (layer == kSubLayer ? object->subLayer : object->mainLayer).clip;
    if (!clip)
        return;
    measure->hitEvents += BtlObjAnim_QueryEvent(object, BtlMotionEvent::kHurts, layer, kEventCount);
    const i32 length = clip->length;
    const i32 drainStart = BtlObjAnim_QueryEvent(object, BtlMotionEvent::kDrainBegins, layer, kEventFirstFrame);
    const i32 drainEnd = BtlObjAnim_QueryEvent(object, BtlMotionEvent::kDrainEnds, layer, kEventLastFrame);
    addToDrain(drainStart, length, step, &measure->drainStartFrame, &measure->drainStartStep);
    addToDrain(drainEnd, length, step, &measure->drainEndFrame, &measure->drainEndStep);
    measure->totalFrames += isLast ? length : length + 1;
}

// Wants each step once, from 0 up: step 0 clears the sums, and a step given twice would count
// twice.
void BtlSuper_MeasureRushStep(BtlChar *fighter, i32 slot, i32 step)
{
    const i32 steps = BtlSuper_GetStepCount(fighter, slot);
    if (step >= steps || TagBattle_IsActorLoading(fighter->actor)) // the step stands still meanwhile
        return;
    if (step == 0)
        fighter->rushMeasure = kNothing;
    BtlAnim_PlaySub(fighter, BtlSuper_GetMotion(slot, kSuperSteps + step));
    addStep(&fighter->rushMeasure, BtlChar_GetObj(fighter), kSubLayer, step, step == steps - 1);
}

// The blow that ends a rush is a single motion, and nobody has measured it on the way.
static void measureFinish(BtlChar *fighter)
{
    fighter->rushMeasure = kNothing;
    addStep(&fighter->rushMeasure, BtlChar_GetObj(fighter), kMainLayer, 0, true);
}

static bool isArtificial(const BtlChar *fighter)
{
    return BtlOpp_GetTraits(fighter) & BtlParamBlock::kArtificial;
}

static void setupDrain(BtlChar *fighter, i32 drain)
{
    constexpr i32 kLastFrames = 30;

    const BtlRushMeasure &measure = fighter->rushMeasure;
    const i32 last = measure.totalFrames - kLastFrames;
    // Both ends stay at least 30 frames before the sequence's end. Without drain events both are
    // cut to the same frame, so the divisor below is 1 and a single step covers the whole drain.
    const i32 start = std::min(measure.drainStartFrame, last), end = std::min(measure.drainEndFrame, last);
    BtlQueuedDamage *queued = &fighter->queuedDamage;
    queued->healthDrain = queued->healthDrainLeft = drain;
    // Half as many steps as frames use up the drain, and the + 1 makes up for the division: 3000
    // over frames 40 to 100 gives 3000 / 30 + 1 = 101.
    queued->healthDrainStep = drain / std::max(std::abs(end - start) / 2, 1) + 1;
    queued->drainStart = std::min(start, end);
    queued->drainEnd = std::max(start, end);
}

static i32 getWholeDamage(const BtlChar *fighter, i32 slot)
{
    i32 damage = BtlUtil_RoundUp(BtlSuper_GetDamage(fighter, slot, 0, 1), 10);
    if (BtlChar_TestFlag(fighter, kFlagStrongerRush))
        damage += damage / 2;
    return fighter->rush.caughtDown ? damage / 2 : damage;
}

static void setupDamage(BtlChar *fighter, i32 slot)
{
    constexpr i32 kMostPerHit = 15000, kLastPart = 5; // the end takes at least as much as five hits

    const u32 flags = BtlSuper_GetFlags(fighter, slot);
    const i32 damage = getWholeDamage(fighter, slot);
    const i32 hits = fighter->rushMeasure.hitEvents;
    BtlQueuedDamage *queued = &fighter->queuedDamage;
    queued->total = queued->remaining = damage;
    queued->hitsLeft = hits;
    // 6000 with 7 hits gives 6000 / 12 = 500 a hit and leaves 2500 for the end. kLastPart also
    // keeps the divisor above 0 when no hits were found.
    queued->perHit = BtlUtil_RoundUp(std::min(damage / (hits + kLastPart), kMostPerHit), 10);
    queued->flags =
        kDamageNoComboScale | kDamageNotHalved | kDamageFirstTechnique << (slot - BtlSuperBlock::kFirstSlot);
    const i32 drain = BtlSuper_GetDrain(fighter, slot);
    if (!isArtificial(fighter) && drain > 0)
        setupDrain(fighter, drain);
    if (!(flags & BtlSuperBlock::kPerhapsNoDamage))
        return;
    // The hits take nothing, so the total is still whole at the end. The drain set up above isn't
    // touched.
    queued->perHit = 0;
    queued->flags |= kDamageCountsAlways;
    if (fighter->rush.oneDamage) {
        queued->total = queued->remaining = 1;
        queued->flags |= kDamageUnscaled | kDamageExact;
    }
}

void BtlSuper_SetupRushDamage(BtlChar *fighter, i32 slot, i32 isFinish)
{
    constexpr i32 kGrowingTechnique = 751, kMostStacks = 10;

    BtlChar_SetFlag(fighter, kFlagRushConnects);
    BtlMember_ClearQueuedDamage(fighter);
    fighter->queuedDamage.drainStart = fighter->queuedDamage.drainEnd = kNone;
    // Must come before setupDamage, which reads the measured hits and frames.
    if (isFinish)
        measureFinish(fighter);
    const u32 flags = BtlSuper_GetFlags(fighter, slot);
    if (!(flags & BtlSuperBlock::kNoSequenceDamage))
        setupDamage(fighter, slot);
    if (flags & BtlSuperBlock::kTakesFacing) {
        Vec4 body;
        BtlOpp_GetBodyPos(fighter, &body);
        BtlMove_SetHeading(fighter, BtlOpp_GetTargetYaw(fighter), 0.0_r);
        BtlChar_SetFlag(fighter, kFlagTookFacing);
        BtlChar_SetWarp(fighter, &body);
    }
    if (BtlSuper_GetId(fighter, slot) == kGrowingTechnique && !isArtificial(fighter))
        fighter->stackCounter = std::clamp(fighter->stackCounter + 5, 0, kMostStacks);
}
