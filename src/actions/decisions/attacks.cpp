// Attacks, and what leads into them.
#include "actions/action.h"
#include "actions/attack_rows.h"
#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/ki_blasts.h"
#include "actions/parameters.h"
#include "actions/super/records.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/hits/responses.h"

#include <iterator>

namespace {

// Decides which attack a fighter does next and queues it, with whatever has to come before it.
// BtlDecide_Attack hands the caller's permissions and the table kDecisions to BtlDecide_First; the
// functions in the table check what he knows and can afford, ask for the input, and return how
// many actions they queued. Several mark an action before they ask, so the mark stays when the
// input is missing. BtlDecide_QueueAttack works from a row of data instead, and
// BtlAct_QueueComboFinish picks a technique by the last attack.
bool knows(const BtlChar *fighter, u32 skill)
{
    return BtlParam_GetFeats(fighter) & skill;
}

i32 rush(BtlChar *fighter, u32)
{
    BtlColl_AddActionBit(fighter, kActionRush);
    return BtlDecide_Asks(fighter, kAskRush) ? BtlDecide_QueueFacing(fighter, kActionRush) : 0;
}

i32 smash(BtlChar *fighter, u32)
{
    constexpr i32 kLastStep = 4;
    // kActionSmash, with no direction in its name, is the upward smash. When no direction is asked
    // for, the rush step decides: step 4 gives kActionSmashAhead, step 5 kActionSmashLate.
    return BtlDecide_Offer(fighter, kActionSmash,
                           {{kAskSmashUp, kActionSmash},
                            {kAskSmashDown, kActionSmashDown},
                            {kAskSmashLeft, kActionSmashLeft},
                            {kAskSmashRight, kActionSmashRight},
                            {kAskSmash, fighter->rushStep > kLastStep ? kActionSmashLate : kActionSmashAhead}});
}

// Here the name without a direction, kActionDashSmash, goes with left, not with up as in smash.
// kActionDashStrike below follows the same pattern.
i32 smashDashing(BtlChar *fighter, u32)
{
    return BtlDecide_Offer(fighter, kActionDashSmashUp,
                           {{kAskDashSmashUp, kActionDashSmashUp},
                            {kAskDashSmashDown, kActionDashSmashDown},
                            {kAskDashSmashLeft, kActionDashSmash},
                            {kAskDashSmashRight, kActionDashSmashRight},
                            {kAskDashSmash, kActionDashSmashAhead}});
}

i32 strikeDashing(BtlChar *fighter, u32)
{
    if (!knows(fighter, BtlParamBlock::kFeatStrikeDashing))
        return 0;
    return BtlDecide_Offer(fighter, kActionDashStrikeUp,
                           {{kAskDashStrikeUp, kActionDashStrikeUp},
                            {kAskDashStrikeDown, kActionDashStrikeDown},
                            {kAskDashStrikeLeft, kActionDashStrike},
                            {kAskDashStrikeRight, kActionDashStrikeRight},
                            {kAskDashStrike, kActionDashStrikeDown}});
}

enum ShotClass : i32 { kPlain, kCharged };

// Three limits together: the ki this kind costs, the blasts fired against his maximum, and what
// his movement permits. With a maximum of 5 he may fire at 4 but not at 5; a maximum of 0 rules
// blasts out.
bool canFire(const BtlChar *fighter, i32 kind, ShotClass shotClass)
{
    return BtlMember_HasKi(fighter, BtlKiBlast_GetKiCostOf(fighter, kind)) &&
           fighter->blastsFired < BtlParam_GetMaxKiBlasts(fighter) && BtlMove_CanFireBlast(fighter, shotClass, nullptr);
}

constexpr i32 kFullCharge = 2; // the last of a charged blast's three levels

i32 fire(BtlChar *fighter, u32)
{
    if (!canFire(fighter, kKiBlast, kPlain))
        return 0;
    BtlColl_AddActionBit(fighter, kActionKiBlast);
    return BtlDecide_Asks(fighter, kAskKiBlast) ? BtlDecide_QueueFacing(fighter, kActionKiBlast) : 0;
}

// The dashing and the downward blast answer the same question; the caller's permissions keep them
// apart.
i32 offerBlast(BtlChar *fighter, i32 action)
{
    return BtlDecide_Offer(fighter, action, {{kAskKiBlast, action}});
}

i32 offerChargedBlast(BtlChar *fighter, i32 action)
{
    return BtlDecide_Offer(fighter, action, {{kAskChargedKiBlast, action}});
}

i32 fireCharged(BtlChar *fighter, u32)
{
    // Ki is checked for the last level, kChargedKiBlast + 2, before he starts, so he can't begin a
    // charge that he couldn't pay for in full.
    const bool can = canFire(fighter, kChargedKiBlast + kFullCharge, kCharged);
    return can ? offerChargedBlast(fighter, kActionChargedKiBlast) : 0;
}

i32 fireDashing(BtlChar *fighter, u32)
{
    const bool can = knows(fighter, BtlParamBlock::kFeatFireMoving) && canFire(fighter, kDashKiBlast, kPlain);
    return can ? offerBlast(fighter, kActionDashKiBlast) : 0;
}

i32 fireChargedDashing(BtlChar *fighter, u32)
{
    const bool can =
        knows(fighter, BtlParamBlock::kFeatFireMoving) && canFire(fighter, kDashChargedKiBlast + kFullCharge, kCharged);
    return can ? offerChargedBlast(fighter, kActionDashChargedKiBlast) : 0;
}

i32 fireDown(BtlChar *fighter, u32)
{
    const bool can = knows(fighter, BtlParamBlock::kFeatFireMoving) && canFire(fighter, kDownKiBlast, kPlain);
    return can ? offerBlast(fighter, kActionDownKiBlast) : 0;
}

i32 fireChargedDown(BtlChar *fighter, u32)
{
    const bool can =
        knows(fighter, BtlParamBlock::kFeatFireMoving) && canFire(fighter, kDownChargedKiBlast + kFullCharge, kCharged);
    return can ? offerChargedBlast(fighter, kActionDownChargedKiBlast) : 0;
}

i32 liftStrike(BtlChar *fighter, u32)
{
    return BtlDecide_Choose(fighter, {{kAskStrike, kActionLiftStrike}});
}

i32 offerKnown(BtlChar *fighter, u32 skill, BtlAsk ask, i32 action)
{
    return knows(fighter, skill) ? BtlDecide_Offer(fighter, action, {{ask, action}}) : 0;
}

i32 finishUp(BtlChar *fighter, u32)
{
    return offerKnown(fighter, BtlParamBlock::kFeatFinishUp, kAskFinishUp, kActionRushFinish);
}

i32 finishDown(BtlChar *fighter, u32)
{
    return offerKnown(fighter, BtlParamBlock::kFeatFinishDown, kAskFinishDown, kActionRushFinishDown);
}

// By his parameters he finishes a rush at once, after a hop back, or not at all.
i32 finishByOption(BtlChar *fighter, u32 skill, i32 option, BtlAsk ask, i32 action)
{
    if (!knows(fighter, skill))
        return 0;
    BtlColl_AddActionBit(fighter, action);
    if (!BtlDecide_Asks(fighter, ask))
        return 0;
    // Option 0 queues one action, option 1 two with the hop first. Other values queue nothing,
    // although the input was given.
    switch (BtlParam_GetFinishOption(fighter, option)) {
    case 0:
        return BtlDecide_Queue(fighter, {action});
    case 1:
        return BtlDecide_Queue(fighter, {kActionHopBack, action});
    }
    return 0;
}

i32 finishUpByOption(BtlChar *fighter, u32)
{
    return finishByOption(fighter, BtlParamBlock::kFeatFinishUp, 1, kAskFinishUp, kActionRushFinish);
}

i32 finishDownByOption(BtlChar *fighter, u32)
{
    return finishByOption(fighter, BtlParamBlock::kFeatFinishDown, 2, kAskFinishDown, kActionRushFinishDown);
}

// As his parameters number them.
i32 finisherOf(const BtlChar *fighter, u32 option)
{
    const i32 alternating =
        BtlChar_TestFlag(fighter, kFlagOtherFinisher) ? kActionRushFinishOdd : kActionRushFinishEven;
    const i32 finishers[] = {kActionRushFinishPlain, kActionRushFinishPlain + 1, kActionRushFinishPlain + 2,
                             kActionFollowStrike,    kActionRushFinishBurst,     alternating};
    // The option is unsigned, so a negative one arrives as a huge number and, like 6 and above,
    // gives kNoAction.
    return option < std::size(finishers) ? finishers[option] : kNoAction;
}

i32 finishByStep(BtlChar *fighter, u32)
{
    constexpr i32 kSteps = 5;
    // Turns the step into an index from 0 to 4: step 1 gives 0, step 5 gives 4. Adding 5 before
    // taking 1 away keeps step 0 from going negative; it gives 4.
    const i32 finisher =
        finisherOf(fighter, BtlParam_GetRushOption(fighter, (fighter->rushStep + kSteps - 1) % kSteps));
    return finisher == kNoAction ? 0 : BtlDecide_Offer(fighter, finisher, {{kAskFinish, finisher}});
}

// Every second option hops back first.
i32 finish(BtlChar *fighter, u32 allowed)
{
    // With neither of these bits, it was kMayFinish4 that led here. That finish stands in for a ki
    // blast, so it is refused to a fighter whose maximum of blasts is above 0.
    const bool isInsteadOfBlast = !(allowed & (kMayFinish0 | kMayFinish3));
    if (isInsteadOfBlast && BtlParam_GetMaxKiBlasts(fighter) > 0)
        return 0;
    // kMayFinish0 wins over the other bits, then kMayFinish3. The option holds two choices: for 7,
    // 7 / 2 = 3 picks kActionFollowStrike and 7 % 2 = 1 puts a hop before it. From 12 on there is
    // no finisher.
    const u32 option = BtlParam_GetFinishOption(fighter, allowed & kMayFinish0 ? 0 : isInsteadOfBlast ? 4 : 3);
    const i32 finisher = finisherOf(fighter, option / 2);
    if (finisher == kNoAction)
        return 0;
    BtlColl_AddActionBit(fighter, finisher);
    if (!BtlDecide_Asks(fighter, isInsteadOfBlast ? kAskAnyKiBlast : kAskFinish))
        return 0;
    return option % 2 ? BtlDecide_Queue(fighter, {kActionHopBack, finisher}) : BtlDecide_Queue(fighter, {finisher});
}

bool isTargetClose(const BtlChar *fighter)
{
    return BtlChar_TestFlag(fighter, kFlagTargetClose);
}

i32 grab(BtlChar *fighter, u32 allowed)
{
    // kMayGrab is enough at any distance; with kMayGrabNear alone the target must be close.
    const bool reaches = allowed & kMayGrab || isTargetClose(fighter);
    return reaches ? BtlDecide_Offer(fighter, kActionGrabDash, {{kAskGrab, kActionGrabDash}}) : 0;
}

// Reach works as in grab, but kFeatGrab is needed too. Mind the names: this one queues
// kActionStandingGrab, while grab queues kActionGrabDash.
i32 grabDashing(BtlChar *fighter, u32 allowed)
{
    const bool reaches = allowed & kMayDashGrab || isTargetClose(fighter);
    return reaches ? offerKnown(fighter, BtlParamBlock::kFeatGrab, kAskStandingGrab, kActionStandingGrab) : 0;
}

i32 followDashing(BtlChar *fighter, u32)
{
    constexpr i32 kLeastKi = 5000;
    if (fighter->dashChain >= fighter->dashChainLimit || !BtlMember_HasKi(fighter, kLeastKi))
        return 0;
    return BtlDecide_Offer(fighter, kActionHomingDash, {{kAskPursue, kActionHomingDash}});
}

i32 smashVanishing(BtlChar *fighter)
{
    if (!knows(fighter, BtlParamBlock::kFeatVanishingSmash))
        return 0;
    return BtlDecide_Offer(fighter, kActionVanishSmashUp,
                           {{kAskVanishSmashUp, kActionVanishSmashUp},
                            {kAskVanishSmashDown, kActionVanishSmashDown},
                            {kAskVanishSmashLeft, kActionVanishSmash},
                            {kAskVanishSmashRight, kActionVanishSmashRight}});
}

i32 followVanishing(BtlChar *fighter, u32)
{
    if (const i32 count = BtlDecide_QueueAttack(fighter, kActionPursuit))
        return count;
    // Under the limit the answer of smashVanishing is final, even when it is 0. The combo finish
    // is open only once the chain is used up.
    if (fighter->vanishChain < fighter->vanishChainLimit)
        return smashVanishing(fighter);
    const bool finishes =
        BtlAct_TestPoweredSkill(fighter, BtlParamBlock::kPoweredChainFinish) && !BtlChar_UsesCommonTables(fighter);
    return finishes ? BtlAct_QueueComboFinish(fighter) : 0;
}

i32 counterStance(BtlChar *fighter, u32)
{
    return BtlDecide_Choose(fighter, {{kAskCounterStance, kActionCounterStance}});
}

i32 comboCounterStance(BtlChar *fighter, u32)
{
    return BtlDecide_Choose(fighter, {{kAskNextCounterStance, kActionComboCounterStance}});
}

i32 stepCounterStance(BtlChar *fighter, u32)
{
    constexpr i32 kHopsBack = 5;
    return BtlDecide_Choose(
        fighter, {{kAskNextCounterStance,
                   BtlParam_GetChainOption(fighter, 1) == kHopsBack ? kActionHopBack : kActionStepCounterStance}});
}

// Keep the order of the rows, since the questions leave marks as they are asked. Where a row has
// several bits, its function looks at the permissions again to tell them apart. A new permission
// has no effect until a row here names it.
constexpr BtlDecision kDecisions[] = {
    {kMayRush, rush},
    {kMaySmash, smash},
    {kMayDashSmash, smashDashing},
    {kMayDashStrike, strikeDashing},
    {kMayKiBlast, fire},
    {kMayChargedKiBlast, fireCharged},
    {kMayDashKiBlast, fireDashing},
    {kMayDashChargedKiBlast, fireChargedDashing},
    {kMayLiftStrike, liftStrike},
    {kMayDownKiBlast, fireDown},
    {kMayDownChargedKiBlast, fireChargedDown},
    {kMayRushFinishUp, finishUp},
    {kMayFinish1, finishUpByOption},
    {kMayRushFinishDown, finishDown},
    {kMayFinish2, finishDownByOption},
    {kMayRushFinishByStep, finishByStep},
    {kMayFinish0 | kMayFinish3 | kMayFinish4, finish},
    {kMayGrabNear | kMayGrab, grab},
    {kMayDashGrabNear | kMayDashGrab, grabDashing},
    {kMayFollowDash, followDashing},
    {kMayFollowVanish, followVanishing},
    {kMayCounterStance, counterStance},
    {kMayComboCounterStance, comboCounterStance},
    {kMayStepCounterStance, stepCounterStance},
};

// Some attacks only answer what the target does.
bool isAnswered(const BtlChar *fighter, u8 counterKind)
{
    struct Range {
        i32 first, last;
    };
    // Indexed by counterKind - 1, so the order is tied to the numbers in the attack rows: 1
    // answers kActionKnockBack, 8 kActionLaunched. Kind 7 covers two neighbouring actions,
    // kActionDaze and the one after it.
    constexpr Range kAnswered[] = {{kActionKnockBack, kActionKnockBack},
                                   {kActionBlowAway, kActionBlowAway},
                                   {kActionTurnedTumble, kActionTurnedTumble},
                                   {kActionGroundBounce, kActionGroundBounce},
                                   {kActionLaunchedUp, kActionLaunchedUp},
                                   {kActionCrumple, kActionCrumple},
                                   {kActionDaze, kActionDaze + 1},
                                   {kActionLaunched, kActionLaunched}};

    if (counterKind == 0)
        return true;
    // Keeps the index below in range: kinds from 9 on are refused, as is an answering attack while
    // kFlagAttackHit is raised.
    if (counterKind > std::size(kAnswered) || BtlChar_IsFlagRaised(fighter, kFlagAttackHit))
        return false;
    const Range &answered = kAnswered[counterKind - 1];
    const i32 action = BtlOpp_GetSeenAction(fighter);
    return action >= answered.first && action <= answered.last;
}

// The attack comes last in each queue, and the count includes what goes before it: lead-in 2
// queues three actions. 0 and numbers that aren't listed queue the attack alone.
i32 queueWithLeadIn(BtlChar *fighter, u8 leadIn, i32 attack)
{
    switch (leadIn) {
    case 1:
        return BtlDecide_Queue(fighter, {kActionVanishAttack, attack});
    case 2:
        return BtlDecide_Queue(fighter, {kActionVanishAttack, kActionWarpBehind, attack});
    case 3:
        return BtlDecide_Queue(fighter, {kActionVanishAttack, kActionWarpAhead, attack});
    case 4:
        return BtlDecide_Queue(fighter, {BtlChar_FrameMod(2) ? kActionVanishLeft : kActionVanishRight, attack});
    case 5:
        return BtlDecide_Queue(fighter, {kActionVanishAttack, kActionSlideTo, attack});
    case 6:
        return BtlDecide_Queue(fighter, {kActionRushTo, attack});
    case 7:
        return BtlDecide_Queue(fighter, {kActionHopBackTo, attack});
    case 8:
        return BtlDecide_Queue(fighter, {kActionVanishAttack, kActionSlideTo + 1, attack});
    case 9:
        return BtlDecide_Queue(fighter, {kActionVanishAttackQuick, kActionWarpBehind, attack});
    }
    return BtlDecide_Queue(fighter, {attack});
}

// By the attack that he prepared last.
i32 comboGroup(i32 attack)
{
    constexpr i32 kGroups[] = {3, 6, 6, 5, 4, 7, 8, 2}; // 166 to 173
    constexpr i32 kFirst = 166;

    if (attack >= kActionVanishSmash && attack < kActionVanishSmash + 4)
        return 0;
    // Attack 169 gives kGroups[3], which is 5; those outside the range give 1. The table has eight
    // entries, so it must grow if kActionLastAttack ever goes beyond 173.
    return attack >= kFirst && attack <= kActionLastAttack ? kGroups[attack - kFirst] : 1;
}

// The quick form of his technique.
i32 quickTechnique(const BtlChar *fighter, i32 slot)
{
    // Each type's actions are numbered in slot order, so the slot's distance from the first one is
    // added to the base. Types without a case of their own use the quick beam.
    switch (BtlSuper_GetType(fighter, slot)) {
    case BtlSuperBlock::kLongBeam:
        return kActionQuickLongBeam + slot - BtlSuperBlock::kFirstSlot;
    case BtlSuperBlock::kFlyingRush:
        return kActionRushSuperFollow + slot - BtlSuperBlock::kFirstSlot;
    }
    return kActionQuickBeam + slot - BtlSuperBlock::kFirstSlot;
}

i32 queueTechniqueForCombo(BtlChar *fighter, i32 option)
{
    const i32 techniques[] = {quickTechnique(fighter, 2), quickTechnique(fighter, 3), kActionQuickBeam};
    constexpr i32 kWarps = 3; // the same three, behind a warp

    if (option < 0 || option >= 2 * kWarps)
        return 0;
    // Option 1 is the technique of slot 3 alone. Option 4 is the same technique, as 4 % 3 = 1, but
    // queued third, after a vanish and a warp.
    const i32 technique = techniques[option % kWarps];
    if (option < kWarps)
        return BtlDecide_Queue(fighter, {technique});
    return BtlDecide_Queue(fighter, {kActionVanishAttack, kActionWarpAhead, technique});
}

} // namespace

i32 BtlDecide_Attack(BtlChar *fighter, u32 allowed)
{
    return BtlChar_IsFree(fighter) ? BtlDecide_First(fighter, allowed, kDecisions) : 0;
}

i32 BtlDecide_QueueAttack(BtlChar *fighter, i32 action)
{
    // The id is tested first, because its distance from kActionAttack then serves to look up the
    // skill and the row.
    if (!BtlAct_IsAttackId(action) || !BtlAct_TestAttackSkill(fighter, action - kActionAttack))
        return 0;
    const BtlAtkRow &row = gBtlChars->attackRows[action - kActionAttack];
    if (!isAnswered(fighter, row.counterKind))
        return 0;
    BtlColl_AddActionBit(fighter, action);
    // Rows count inputs from 1, which gives kAskPressStrike. 0 falls just below the range and a
    // number past kAskPressGuardDown above it; in both cases no input is asked for and the attack
    // is queued straight away.
    const auto ask = static_cast<BtlAsk>(kAskPressStrike - 1 + row.inputPredicate);
    if (ask >= kAskPressStrike && ask <= kAskPressGuardDown && !BtlDecide_Asks(fighter, ask))
        return 0;
    const i32 count = queueWithLeadIn(fighter, row.leadIn, action);
    BtlAct_PrepareAttack(fighter, action);
    return count;
}

i32 BtlAct_QueueComboFinish(BtlChar *fighter)
{
    if (!BtlChar_TestFlag(fighter, kFlagMaxPower) || !BtlDecide_Asks(fighter, kAskPressBlast))
        return 0;
    // lastAttack is read before BtlAct_ResetAttack runs, since it chooses the group.
    const i32 option = BtlParam_GetComboFinishOption(fighter, comboGroup(fighter->lastAttack));
    const i32 count = queueTechniqueForCombo(fighter, option);
    // Runs even when the option was out of range and nothing was queued.
    BtlAct_ResetAttack(fighter);
    return count;
}
