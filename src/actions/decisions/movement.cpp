// Moving, stances, and what leads to techniques and changes.
#include "battle/fighter/movement.h"
#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/hits/techniques.h"

namespace {

bool has(const BtlChar *fighter, BtlFlag flag)
{
    return BtlChar_TestFlag(fighter, flag);
}

// True if at least one of the bits in skill is set.
bool knows(const BtlChar *fighter, u32 skill)
{
    return BtlParam_GetFeats(fighter) & skill;
}

// Most moves around the target are allowed either always or only beside him.
bool isAllowedHere(const BtlChar *fighter, u32 allowed, u32 always)
{
    // The lock-on is needed either way. With kMayStepNear alone a step needs a close target; with
    // kMayStep the distance doesn't matter.
    return has(fighter, kFlagLockedOn) && (allowed & always || has(fighter, kFlagTargetClose));
}

bool isAfloat(const BtlChar *fighter)
{
    return has(fighter, kFlagFlying) || has(fighter, kFlagInWater);
}

// Like the other functions listed in kDecisions, it returns 0 when its move isn't possible, and
// otherwise what the queueing call returns.
i32 burst(BtlChar *fighter, u32)
{
    constexpr i32 kLeastHealth = 5000;
    if (!BtlMember_HasHealth(fighter, kLeastHealth))
        return 0;
    return BtlDecide_Offer(fighter, kActionBurst, {{kAskBurst, kActionBurst}});
}

i32 dashAtTarget(BtlChar *fighter, u32)
{
    constexpr i32 kLeastKi = 1000;
    if (!BtlMember_HasKi(fighter, kLeastKi))
        return 0;
    // The free dash is tried first and needs no lock-on. Only if it yields 0 is the homing dash
    // considered.
    if (const i32 count = BtlDecide_Choose(fighter, {{kAskFreeDash, kActionFreeDash}}))
        return count;
    return has(fighter, kFlagLockedOn) ? BtlDecide_Choose(fighter, {{kAskHomingDash, kActionHomingDash}}) : 0;
}

i32 circleDash(BtlChar *fighter, u32)
{
    constexpr i32 kLeastKi = 10000;
    if (!BtlMember_HasKi(fighter, kLeastKi) || !has(fighter, kFlagLockedOn))
        return 0;
    // An opponent seen being blown away counts as having room even while the close flag is still
    // set. The input is the same as for the homing dash, but the ki needed is ten times as much.
    const bool hasRoom = BtlOpp_GetSeenAction(fighter) == kActionBlowAway || !has(fighter, kFlagTargetClose);
    return hasRoom ? BtlDecide_Choose(fighter, {{kAskHomingDash, kActionCircleDash}}) : 0;
}

i32 ascendFast(BtlChar *fighter, u32)
{
    return BtlDecide_Choose(fighter, {{kAskFastRise, kActionFastAscend}});
}

i32 descendFast(BtlChar *fighter, u32)
{
    return has(fighter, kFlagGrounded) ? 0 : BtlDecide_Choose(fighter, {{kAskFastSink, kActionFastDescend}});
}

i32 jump(BtlChar *fighter, u32 allowed)
{
    // Only from the ground, and neither flying nor in water; BtlAct_GetAscendAction serves those
    // cases through ascend.
    if (!has(fighter, kFlagGrounded) || isAfloat(fighter))
        return 0;
    // If both jump bits are allowed, kMayJump wins and the plain jump is used.
    return BtlDecide_Choose(fighter, {{kAskJump, allowed & kMayJump ? kActionJump : kActionDashJump}});
}

i32 dash(BtlChar *fighter, u32 allowed)
{
    // The reverse of the steps: kMayDashFar alone allows the dash only while the target isn't
    // close, and no lock-on is asked for.
    const bool hasRoom = allowed & kMayDash || !has(fighter, kFlagTargetClose);
    return hasRoom ? BtlDecide_Choose(fighter, {{kAskDash, kActionDash}}) : 0;
}

i32 step(BtlChar *fighter, u32 allowed)
{
    if (!isAllowedHere(fighter, allowed, kMayStep))
        return 0;
    return BtlDecide_Choose(
        fighter, {{kAskStepBack, kActionStepBack}, {kAskStepLeft, kActionStepLeft}, {kAskStepRight, kActionStepRight}});
}

i32 stepIn(BtlChar *fighter, u32 allowed)
{
    if (!knows(fighter, BtlParamBlock::kFeatStepIn) || !isAllowedHere(fighter, allowed, kMayStepIn))
        return 0;
    return BtlDecide_Choose(fighter, {{kAskStepIn, kActionStepIn}});
}

// The ki cost comes from the fighter's parameters, unlike the fixed minimums of the dashes, and
// one cost covers all four directions.
i32 vanishStep(BtlChar *fighter, u32)
{
    if (!knows(fighter, BtlParamBlock::kFeatVanish) || !has(fighter, kFlagLockedOn) ||
        !BtlMember_HasKi(fighter, BtlParam_GetVanishStepCost(fighter)))
        return 0;
    return BtlDecide_Choose(fighter, {{kAskVanishIn, kActionVanishIn},
                                      {kAskVanishBack, kActionVanishBack},
                                      {kAskVanishLeft, kActionVanishLeft},
                                      {kAskVanishRight, kActionVanishRight}});
}

i32 vanishBehind(BtlChar *fighter, u32)
{
    // All of these must hold together: a close, locked target that vanished from a rush, enough
    // ki, and some repress left. The input is looked at only after that.
    if (!has(fighter, kFlagLockedOn) || !has(fighter, kFlagTargetClose) ||
        !BtlMember_HasKi(fighter, BtlParam_GetVanishBehindCost(fighter)) ||
        !BtlChar_TestFlag(fighter, kFlagTargetVanishedFromRush) || fighter->defence.repress <= 0)
        return 0;
    return BtlDecide_Offer(fighter, kActionVanishBehind, {{kAskVanishBehind, kActionVanishBehind}});
}

i32 vanishDash(BtlChar *fighter, u32)
{
    return BtlAct_TestPoweredSkill(fighter, BtlParamBlock::kPoweredVanishDash)
               ? BtlDecide_Choose(fighter, {{kAskVanishDash, kActionVanishDash}})
               : 0;
}

i32 useTechnique(BtlChar *fighter, u32)
{
    return BtlAct_CheckTechniqueInput(fighter);
}

i32 useSkill(BtlChar *fighter, u32)
{
    return BtlAct_CheckSkillInput(fighter);
}

// Charging is refused at maximum power and while ki drains.
i32 charge(BtlChar *fighter, u32)
{
    if (has(fighter, kFlagMaxPower) || has(fighter, kFlagKiDrains))
        return 0;
    const bool needsBlast = BtlParam_GetTraits(fighter) & BtlParamBlock::kArtificial;
    // Fighters with the artificial trait must have full ki and a blast stock before they may
    // charge; others skip this test.
    if (needsBlast && !(BtlMember_IsKiFull(fighter) && BtlMember_HasBlast(fighter, BtlGauge::kBlastStock)))
        return 0;
    return BtlDecide_Choose(fighter, {{kAskCharge, kActionCharge}});
}

// An absorbing fighter uses the same input and the same feat, but gets kActionAbsorb. The flag
// also goes into the search for incoming blasts.
i32 deflect(BtlChar *fighter, u32)
{
    constexpr Real kSoon = 90.0_r;
    const bool absorbs = BtlParam_GetFlags(fighter) & BtlParamBlock::kAbsorbs;
    if (!knows(fighter, BtlParamBlock::kFeatDeflect) || !BtlMove_IsBlastIncoming(fighter, 1, 1, absorbs, kSoon))
        return 0;
    return BtlDecide_Choose(fighter, {{kAskDeflect, absorbs ? kActionAbsorb : kActionDeflect}});
}

// Needs the same feat as deflect, but looks only 5 ahead instead of 90 and answers to kAskDefend.
i32 reflect(BtlChar *fighter, u32)
{
    constexpr Real kAtOnce = 5.0_r;
    if (!knows(fighter, BtlParamBlock::kFeatDeflect) || !BtlMove_IsBlastIncoming(fighter, 0, 1, 0, kAtOnce))
        return 0;
    return BtlDecide_Choose(fighter, {{kAskDefend, kActionReflect}});
}

// BtlAct_GetIdleFollowUp passes kMayGuard alone to BtlDecide_Main, so this is the decision it is
// after.
i32 guard(BtlChar *fighter, u32)
{
    return BtlDecide_Asks(fighter, kAskGuard) ? BtlDecide_QueueFacing(fighter, kActionGuard) : 0;
}

i32 ascend(BtlChar *fighter, u32)
{
    // Being afloat includes standing in water, so a fighter who can't fly may come here and gets
    // kActionHop.
    return isAfloat(fighter) ? BtlDecide_Choose(fighter, {{kAskRise, BtlAct_GetAscendAction(fighter)}}) : 0;
}

i32 descend(BtlChar *fighter, u32)
{
    if (!isAfloat(fighter) || has(fighter, kFlagGrounded))
        return 0;
    const i32 action = BtlAct_GetDescendAction(fighter);
    // The action picks the input: kActionDescend answers to kAskSink, while kActionAirborne, for a
    // fighter who neither can fly nor is in water, answers to kAskDrop.
    return BtlDecide_Choose(fighter, {{action == kActionDescend ? kAskSink : kAskDrop, action}});
}

i32 switchMember(BtlChar *fighter, u32)
{
    return BtlAct_CheckSwitchInput(fighter);
}

i32 transform(BtlChar *fighter, u32)
{
    return BtlAct_CheckTransformInput(fighter);
}

i32 fuse(BtlChar *fighter, u32)
{
    return BtlAct_CheckFusionInput(fighter);
}

i32 move(BtlChar *fighter, u32)
{
    if (!BtlDecide_Asks(fighter, kAskMove))
        return 0;
    // Captured as soon as movement is asked for, even if the action turns out to be running
    // already and nothing is queued.
    if (KlwGameplay_ZCounter2Enabled())
        KlwZCounter2_Capture(fighter);
    const i32 action = has(fighter, kFlagTargetClose) ? kActionCloseMove : kActionMove;
    // A running move isn't queued again. When the target comes close, kActionMove differs from
    // kActionCloseMove and the change is queued.
    return action == fighter->action ? 0 : BtlDecide_Queue(fighter, {action});
}

// Asks for no input: during a fight, a fighter without a lock-on searches by himself unless
// kFlagDropLockOn is set.
i32 search(BtlChar *fighter, u32)
{
    const bool searches = !has(fighter, kFlagLockedOn) && !has(fighter, kFlagDropLockOn) && has(fighter, kFlagFight);
    return searches ? BtlDecide_Queue(fighter, {kActionSearch}) : 0;
}

// Both the current and the previous flags must lack the ground, so a fighter who has only just
// left it doesn't count yet.
bool isInAir(const BtlChar *fighter)
{
    return !has(fighter, kFlagFlying) && !has(fighter, kFlagGrounded) && !BtlChar_TestPrevFlag(fighter, kFlagGrounded);
}

// Pairs permission bits with the function that tries the move. Where a row has two bits, either
// one lets the function run, and it reads allowed itself to tell the wide permission from the
// narrow one. A new move needs its row here to be considered.
constexpr BtlDecision kDecisions[] = {
    {kMayBurst, burst},
    {kMayHomingDash, dashAtTarget},
    {kMayCircleDash, circleDash},
    {kMayFastAscend, ascendFast},
    {kMayFastDescend, descendFast},
    {kMayJump | kMayDashJump, jump},
    {kMayDashFar | kMayDash, dash},
    {kMayStepNear | kMayStep, step},
    {kMayStepInNear | kMayStepIn, stepIn},
    {kMayVanishStep, vanishStep},
    {kMayVanishBehind, vanishBehind},
    {kMayVanishDash, vanishDash},
    {kMayTechnique, useTechnique},
    {kMaySkill, useSkill},
    {kMayCharge, charge},
    {kMayDeflect, deflect},
    {kMayReflect, reflect},
    {kMayGuard, guard},
    {kMayAscend, ascend},
    {kMayDescend, descend},
    {kMaySwitch, switchMember},
    {kMayTransform, transform},
    {kMayFuse, fuse},
    {kMayMove, move},
    {kMaySearch, search},
};

} // namespace

// A fighter who isn't free gets 0 whatever is allowed. BtlDecide_Common has no such test, so it
// can still act on him.
i32 BtlDecide_Main(BtlChar *fighter, u32 allowed)
{
    return BtlChar_IsFree(fighter) ? BtlDecide_First(fighter, allowed, kDecisions) : 0;
}

// Queues at most one action, in a fixed order that doesn't depend on how the bits are combined: a
// fighter both stunned and exhausted, with both bits allowed, gets kActionStun.
i32 BtlDecide_Common(BtlChar *fighter, u32 allowed)
{
    if (allowed & kMayStagger && fighter->stunFrames > 0)
        return BtlDecide_Queue(fighter, {kActionStun});
    if (allowed & kMayTire && has(fighter, kFlagExhausted))
        return BtlDecide_Queue(fighter, {kActionExhausted});
    if (allowed & kMayFall && isInAir(fighter))
        return BtlDecide_Queue(fighter, {kActionAirborne});
    // Tested last, so a dead fighter in the air gets kActionAirborne first if kMayFall is allowed,
    // and is knocked out only once the tests above no longer apply.
    if (allowed & kMayCollapse && BtlChar_IsDead(fighter))
        return BtlDecide_Queue(fighter, {kActionKnockedOut});
    return 0;
}
