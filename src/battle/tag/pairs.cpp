/*
 * Keeps track of which two fighters are locked in a grab, a clash or a staged attack, so that a
 * third can't break in. TagBattle_ReservePair fills the entries of both, TagBattle_UpdatePairs
 * holds them while the actions of the two go on and releases them after a short idle time. Both
 * entries must point at each other, as areFree() and the update read either side. From pairs and
 * actions the later functions work out whose cut a viewer sees and whether a fighter is preparing
 * a technique.
 */
#include "actions/action.h"
#include "actions/body_change.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/frame.h"
#include "battle/fighter/record.h"
#include "battle/hits/clash.h"
#include "battle/tag/checks.h"
#include "battle/tag/directions.h"
#include "battle/tag/fusion.h"
#include "battle/tag/state.h"
#include "cameras/cut_camera.h"

#include <algorithm>
#include <iterator>

struct TagPair {
    i32 other = -1;
    i32 attacker = -1; // the same on both sides
    // Set for the attacker alone. release() leaves it, so it outlives the pair until it is cleared
    // or a new pair overwrites it.
    i32 damageTarget = -1;
    i32 grace = 0; // frames until an idle pair ends; counted by the lower actor
};

static TagPair sTagPairs[kTagActors];

constexpr i32 kGrace = 6;
constexpr i32 kLastAction = kActions - 1;

static i32 actionOf(i32 actor)
{
    return BtlAct_GetCurrent(BtlChar_Get(actor));
}

static bool isWithin(i32 value, i32 first, i32 last)
{
    return value >= first && value <= last;
}

i32 TagBattle_Pair(i32 actor)
{
    return TagBattle_Active() && TagCheck_IsActor(actor) ? sTagPairs[actor].other : -1;
}

i32 TagBattle_PairAttacker(i32 actor)
{
    return TagBattle_Pair(actor) >= 0 ? sTagPairs[actor].attacker : -1;
}

i32 TagBattle_DamageTarget(i32 actor)
{
    return TagBattle_Active() && TagCheck_IsActor(actor) ? sTagPairs[actor].damageTarget : -1;
}

void TagBattle_ClearDamageTarget(i32 actor)
{
    if (TagCheck_IsActor(actor))
        sTagPairs[actor].damageTarget = -1;
}

// Nobody else holds one of the two.
static bool areFree(i32 a, i32 b)
{
    // Two who already hold each other pass as well, so a pair can be reserved again.
    const i32 ofA = sTagPairs[a].other, ofB = sTagPairs[b].other;
    return (ofA < 0 || ofA == b) && (ofB < 0 || ofB == a);
}

i32 TagBattle_CanInteract(i32 a, i32 b)
{
    if (TagFusion_Absent(a) || TagFusion_Absent(b))
        return 0;
    return !TagBattle_Active() || !TagCheck_IsActor(a) || !TagCheck_IsActor(b) || areFree(a, b);
}

i32 TagBattle_ReservePair(i32 attacker, i32 victim)
{
    // Outside tag battles there is nothing to reserve, and 1 lets the attack go ahead.
    if (!TagBattle_Active())
        return 1;
    // A boss can't be the victim of a pair, but he may be its attacker.
    if (!TagCheck_IsActor(attacker) || !TagCheck_IsActor(victim) || TagBattle_Allied(attacker, victim) ||
        TagFusion_Absent(attacker) || TagFusion_Absent(victim) || !areFree(attacker, victim) || TagBattle_Boss(victim))
        return 0;
    sTagPairs[attacker] = {victim, attacker, victim, kGrace};
    sTagPairs[victim] = {attacker, attacker, -1, kGrace};
    BtlMember_ClearQueuedDamage(BtlChar_Get(victim));
    return 1;
}

static void release(i32 a, i32 b)
{
    for (const i32 actor : {a, b}) {
        ChrCam_EndCut(BtlChar_Get(actor));
        sTagPairs[actor].other = sTagPairs[actor].attacker = -1;
        sTagPairs[actor].grace = 0;
    }
}

void TagBattle_ReleasePair(i32 actor)
{
    const i32 other = TagBattle_Pair(actor);
    if (TagCheck_IsActor(other) && sTagPairs[other].other == actor)
        release(actor, other);
}

// Once he has thrown him, others may strike him in his flight.
static bool isGrabbing(i32 own, i32 its)
{
    return isWithin(own, kActionGrabDash, kActionStandingGrab) ||
           (isWithin(own, kActionThrow, kActionDraggedDown) && isWithin(its, kActionThrown, kActionDraggedDown));
}

static bool goesOn(i32 attacker, i32 victim)
{
    const i32 own = actionOf(attacker), its = actionOf(victim);
    return isWithin(own, kActionRushSuperFinish, kLastAction) || isGrabbing(own, its) ||
           isWithin(own, kActionClashBlows, kActionClashExchange) ||
           isWithin(its, kActionClashVanish, kActionClashExchange) || KlxBodyChange_Active(attacker);
}

void TagBattle_UpdatePairs()
{
    for (i32 actor = 0; actor < sTagActors; actor++) {
        TagPair *pair = &sTagPairs[actor];
        // Skips the unpaired, whose other is -1, and the higher of the two, so that a pair's grace
        // is counted once per update.
        if (pair->other <= actor)
            continue;
        const i32 attacker = pair->attacker;
        // A busy update refills the grace to 6. Then five idle ones leave 5, 4, 3, 2 and 1, and
        // the sixth releases the pair, which bridges the gap between reservation and the first
        // action.
        if (attacker >= 0 && goesOn(attacker, attacker == actor ? pair->other : actor))
            pair->grace = kGrace;
        else if (--pair->grace <= 0)
            release(actor, pair->other);
    }
}

void TagBattle_ResetPairs()
{
    TagClash_Reset();
    std::ranges::fill(sTagPairs, TagPair());
    TagBattle_ResetTargets();
    TagBattle_ResetFocus();
    TagBattle_ResetViews();
}

// Of the ultimate's lead-in, what follows counts.
static i32 rushAction(const BtlChar *fighter)
{
    return fighter->action == kActionUltimateStart ? fighter->actionQueue[0] : fighter->action;
}

static bool isRush(i32 action)
{
    return isWithin(action, kActionRushSuperDash, kActionStruggle - 1) ||
           isWithin(action, kActionRushCaught, kLastAction);
}

i32 TagBattle_Preparing(i32 actor)
{
    constexpr i32 kMotions[] = {261, 262, 295, 296, 329, 330}; // the techniques' start and charge

    if (!TagBattle_IsUnpaired(actor))
        return 0;
    const BtlChar *fighter = BtlChar_Get(actor);
    if (isRush(rushAction(fighter)))
        return 0;
    if (isWithin(fighter->action, kActionTransform, kActionKoSwitchFlyIn))
        return 1;
    // The action number alone doesn't tell the charge from the blow here, so one more sign is
    // needed: the lead-in, the freezing flag or a listed motion.
    return isWithin(fighter->action, kActionSkill, kActionRushSuperFinish - 1) &&
           (fighter->action == kActionUltimateStart || BtlChar_TestFlag(fighter, kFlagFreezesAll) ||
            std::ranges::find(kMotions, BtlAnim_GetId(fighter)) != std::end(kMotions));
}

i32 TagBattle_CameraActor(i32 viewer)
{
    const i32 shared = TagBattle_SharedCutOwner();
    if (TagCheck_IsActor(shared))
        return shared;
    const i32 other = TagBattle_Pair(viewer);
    // Both partners get the attacker, so they watch the same cut; without such an action each
    // keeps his own view.
    if (other >= 0 && (isWithin(actionOf(viewer), kActionRushSuperFinish, kLastAction) ||
                       isWithin(actionOf(other), kActionRushSuperFinish, kLastAction)))
        return sTagPairs[viewer].attacker;
    return viewer;
}

i32 TagBattle_CutVisible(i32 actor, i32 viewer)
{
    return TagCheck_IsActor(actor) && TagBattle_CameraActor(viewer) == actor;
}
