/*
 * Steps a fighter's action once a frame and keeps his request and his queue. Decisions, the
 * handlers and forced events only leave a number in requestedAction; BtlAct_Update then either
 * lets the current action go on or changes to that number. A change leaves the old action, resets
 * the work fields, shifts the queue and enters the new one, in that order.
 */
#include "actions/action.h"

#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/gauges.h"
#include "actions/handlers.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/change.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/tag/assist.h"
#include "battle/tag/relay.h"

#include <algorithm>
#include <iterator>

// An action without a handler simply does nothing in that phase.
static void handle(BtlChar *fighter, BtlActPhase phase)
{
    if (BtlActHandler *handler = BtlAct_GetHandler(fighter->action))
        handler(fighter, phase);
}

// Both hand-offs of the tag-team layer hold for this frame only, so both are taken.
static void decide(BtlChar *fighter)
{
    const i32 technique = TagAssist_TakeTechnique(fighter->actor);
    const i32 relay = TagRelay_TakeAction(fighter->actor);
    // A technique that can't be queued falls through to the relay, and the action's own handler
    // decides only if neither takes over.
    if (technique >= 0 && BtlAct_QueueTechnique(fighter, technique))
        BtlDecide_Follow(fighter);
    else if (relay >= 0)
        BtlAct_Request(fighter, relay);
    else
        handle(fighter, kActDecide);
}

static void goOn(BtlChar *fighter)
{
    BtlAnim_FlushRequest(fighter);
    BtlAnim_FlushRequestKeep(fighter);
    BtlAnim_FlushSubToMain(fighter);
    BtlChar_ApplyRootYaw(fighter);
}

static void clearWork(BtlChar *fighter)
{
    std::ranges::fill(fighter->actionLocals, 0);
    fighter->actionFrame = 0;
    fighter->chargeLevel = fighter->chargeFill = 0.0_r;
    fighter->fullChargeFrames = 0;
    fighter->blastChargeLevel = 0.0_r;
}

static void change(BtlChar *fighter)
{
    // The handler is looked up by `action`, so the old one has to leave before the number is
    // replaced below.
    handle(fighter, kActLeave);
    BtlChange_Abandon(fighter->actor);
    BtlChar_ApplyRootYaw(fighter);
    fighter->action = fighter->requestedAction;
    // Emptied before the enter phase, so that a request the new handler makes there survives until
    // the next frame.
    fighter->requestedAction = kNoAction;
    clearWork(fighter);
    // The flag spares the cut for a single change: it is read here and cleared below.
    if (!BtlChar_TestFlag(fighter, kFlagKeepsCut))
        ChrCam_EndCut(fighter);
    BtlAct_PopQueue(fighter);
    BtlChar_ClearFlagRange(fighter, kFlagRises, kFlagPerfectRelease);
    BtlChar_ClearFlagRange(fighter, kFlagAttackHit, kFlagAttackBlocked);
    BtlChar_ClearFlag(fighter, kFlagKeepsCut);
    fighter->hitFrameNo = 0;
    BtlChar_SetFlag(fighter, kFlagActionStarted);
    BtlAct_ApplyLaunchHeading(fighter);
    handle(fighter, kActEnter);
}

void BtlAct_Update(BtlChar *fighter)
{
    BtlChar_SetStage(fighter, kPhaseAction);
    decide(fighter);
    BtlAct_CheckForced(fighter);
    if (fighter->requestedAction == kNoAction)
        goOn(fighter);
    else
        change(fighter);
    BtlChar_SetStage(fighter, kPhaseActionEnd);
    fighter->holdForced = 0;
    // After a change this is already the new action's handler, so an action is entered and updated
    // in the same frame.
    handle(fighter, kActUpdate);
    BtlAct_UpdateGauges(fighter);
    BtlAct_UpdateTimers(fighter);
}

void BtlAct_Request(BtlChar *fighter, i32 action)
{
    if (action != kNoAction)
        fighter->requestedAction = action;
}

void BtlAct_SetQueue(BtlChar *fighter, i32 index, i32 action)
{
    i32 *const end = std::end(fighter->actionQueue);
    // The cast makes a negative index huge, so one comparison rejects both ends.
    if (static_cast<u32>(index) >= std::size(fighter->actionQueue) || action == kNoAction)
        return;
    fighter->actionQueue[index] = action;
    // Setting index 1 of {5, 6, 7, 8} to 9 leaves {5, 9, -1, -1}.
    std::fill(fighter->actionQueue + index + 1, end, kNoAction);
}

void BtlAct_ClearQueue(BtlChar *fighter)
{
    std::ranges::fill(fighter->actionQueue, kNoAction);
}

void BtlAct_PopQueue(BtlChar *fighter)
{
    i32 *const end = std::end(fighter->actionQueue);
    std::copy(fighter->actionQueue + 1, end, fighter->actionQueue);
    end[-1] = kNoAction;
}

i32 BtlAct_HasQueued(const BtlChar *fighter)
{
    return BtlAct_GetQueued(fighter) != kNoAction;
}

i32 BtlAct_GetQueued(const BtlChar *fighter)
{
    return fighter->actionQueue[0];
}

i32 BtlAct_GetCurrent(const BtlChar *fighter)
{
    return fighter->action;
}

i32 BtlAct_GetRequested(const BtlChar *fighter)
{
    return fighter->requestedAction;
}

i32 BtlAct_GetPrev(const BtlChar *fighter)
{
    return fighter->prevAction;
}

i32 BtlAct_IsTechniqueId(i32 action)
{
    return action >= kActionUltimateStart && action <= kActionLastTechnique;
}

i32 BtlAct_IsAttackId(i32 action)
{
    return action >= kActionAttack && action <= kActionLastAttack;
}

// Skills alternate between slots 0 and 1. From kActionBeam on the numbers run in threes:
// kActionBeam + 5 gives 2 + 5 % 3 = 4, the same slot as the ultimate's start.
i32 BtlAct_GetIdClass(i32 action)
{
    constexpr i32 kFirstTechniqueSlot = 2, kUltimateSlot = 4;

    if (action == kActionUltimateStart)
        return kUltimateSlot;
    if (action >= kActionSkill && action <= kActionLastSkill)
        return (action - kActionSkill) % 2;
    if (action >= kActionBeam && action < kActions)
        return kFirstTechniqueSlot + (action - kActionBeam) % 3;
    return -1;
}

i32 BtlAct_GetCurrentClass(const BtlChar *fighter)
{
    return BtlAct_GetIdClass(fighter->action);
}

i32 BtlAct_GetPrevClass(const BtlChar *fighter)
{
    return BtlAct_GetIdClass(fighter->prevAction);
}
