/*
 * Turns dice rolls against the fighter's rates into buttons for one blow at a time. A command
 * first resets the work in side->atk, then an option is picked and written there as buttons to
 * hold, buttons to tap and a charge to reach. From then on the run step puts them on the pad each
 * frame and watches the fighter's motion and charge. When the blow is through, it sets the phase
 * that leads to the next choice or to the end. Resetting has to come before choosing, since it
 * wipes the buttons.
 */
#include "ai/commands/attacks.h"

#include "ai/data.h"
#include "ai/manager.h"
#include "ai/pad.h"
#include "ai/rules/rates.h"
#include "ai/senses.h"
#include "battle/fighter.h"
#include "battle/tag.h"
#include "sys/random.h"

#include <algorithm>
#include <iterator>

// By what the fighter can do after a blow. With a short charge for those whose strikes gain little by a full one.
struct ChargeRow {
    // The first entry is the normal charge, the second the short one: 10 is a full charge, 3 is
    // three tenths.
    u8 full[2]; // tenths
    u8 range;
};
// Indexed by the follow-up that the parameters allow. Rows with 0 for full still get a random
// charge from their range; the row with range 0 gets no charge whatever the roll.
static constexpr ChargeRow sAiActChargeRows[] = {{{0, 0}, 12},  {{10, 3}, 12}, {{10, 3}, 12}, {{0, 0}, 0},
                                                 {{10, 3}, 12}, {{0, 0}, 12},  {{10, 3}, 12}};
constexpr i32 kNoFollowUp = 0, kSmash = 6;

static i32 random(i32 count)
{
    return static_cast<i32>(Rand_Range(static_cast<u32>(count)));
}

Real BtlAiAtk_RollCharge(const BtlAiSide *side, i32 full, i32 range)
{
    constexpr i32 kPercent[kLevelRows] = {10, 20, 30, 40, 50};
    constexpr i32 kMoreOften = 20;
    // The charge is released once the rate reaches its target, and a rate that ends at 1 never
    // gets to 1.1.
    constexpr Real kNever = 1.1_r; // released: it stays full

    const i32 roll = BtlAi_Roll();
    const i32 percent = kPercent[BtlAi_GetLevelRow(side->level)];
    const BtlAiSide *target = BtlAi_ActorWork(TagBattle_Target(side->objId));
    // Asks for the opponent's kind of combo, not his own. In the third level row the limit is 30 +
    // 20 = 50: a roll below it leads to a second one, which gives the endless charge from 50 on
    // and a plain full one below, or none if the range is 0.
    if (target->atk.comboKind == BtlAiAtkWork::kAgainstGuard && roll < percent + kMoreOften)
        return BtlAi_Roll() >= percent + kMoreOften ? kNever : range > 0 ? 1.0_r : 0.0_r;
    if (target->atk.comboKind != BtlAiAtkWork::kAgainstGuard && roll < percent)
        return Real(full) * 0.1_r;
    // Range 12 gives 0 to 11 tenths, so the top result is again one that is never reached. Range 0
    // is caught first, as there is nothing to draw from.
    return range ? Real(random(range)) * 0.1_r : 0.0_r;
}

static Real rollCharge(const BtlAiSide *side, i32 row, i8 shortFlag = BtlAiFighterParam::kShortAttackCharge)
{
    // Becoming a bool turns whichever bit the flag has into 0 or 1, as the index into the pair of
    // charges needs.
    const bool isShort = side->param->rates[0][0] & shortFlag;
    return BtlAiAtk_RollCharge(side, sAiActChargeRows[row].full[isShort], sAiActChargeRows[row].range);
}

Real BtlAiAtk_RollBlastCharge(const BtlAiSide *side)
{
    return rollCharge(side, kSmash, BtlAiFighterParam::kShortBlastCharge);
}

// What the fighter's parameters allow after this motion; -1 when it isn't an attack.
static i32 getFollowUp(const BtlAiSide *side, i32 input)
{
    constexpr i32 kDashAttack = 27, kPursuit = 31;

    // The blow of a rush is looked up first; only when the motion isn't one does the dash attack
    // count, and there the answer depends on the button as well.
    const i32 motion = BtlCharApi_GetMotion(side->objId), blow = BtlAi_GetRushBlow(motion);
    i32 option = -1;
    if (blow >= 0)
        option = BtlCharApi_GetRushOption(side->objId, blow);
    else if (motion == kDashAttack && input != kInputBlast)
        option = 0;
    else if (motion == kDashAttack)
        option = (BtlCharApi_GetAction(side->objId) == kPursuit ? BtlCharApi_GetSecondStepInFinish(side->objId)
                                                                : BtlCharApi_GetStepInFinish(side->objId)) /
                 2;
    // The cast keeps the comparison signed, so -1 passes through as no attack. An option of 7 or
    // more has no row in the table and falls back to row 0.
    return option < static_cast<i32>(std::size(sAiActChargeRows)) ? option : kNoFollowUp;
}

// A charge means holding the button until the target is reached, no charge means tapping it. The
// direction is held in both cases.
static void setBlast(BtlAiAtkWork *work, Real charge, u32 direction)
{
    work->chargeTarget = charge;
    work->held |= direction;
    if (charge != 0.0_r)
        work->held |= kPadBlast;
    else
        work->mashed |= kPadBlast;
}

static u32 anySide()
{
    return random(2) ? kPadToRight : kPadToLeft;
}

void BtlAiAtk_SetInput(BtlAiSide *side, i32 input)
{
    const i32 followUp = getFollowUp(side, input);
    // Outside an attack nothing is written, and the work stays as the reset left it.
    if (followUp < 0)
        return;
    BtlAiAtkWork *work = &side->atk;
    switch (input) {
    case kInputBlast:
        return setBlast(work, rollCharge(side, followUp), 0);
    case kInputBlastUp:
        return setBlast(work, rollCharge(side, kNoFollowUp), kPadForward);
    case kInputBlastDown:
        return setBlast(work, rollCharge(side, kNoFollowUp), kPadBackward);
    case kInputSmash: {
        const Real charge = rollCharge(side, kSmash);
        // A target of zero would count as reached at once and the buttons would be let go without
        // a charge, so the least is one tenth.
        work->chargeTarget = charge == 0.0_r ? 0.1_r : charge;
        // The shift picks one of four neighbouring direction bits, beginning with forward.
        work->held |= kPadRush | kPadForward << random(4);
        return;
    }
    case kInputGuard:
        work->held |= kPadGuard;
        return;
    case kInputSidestep:
        work->mashed |= kPadGuard;
        work->held |= anySide();
        return;
    // Chasing, dashing aside and the plain dash, which has no case of its own, all leave the
    // switch for the tap of the dash button at the end; the other inputs return before it.
    case kInputChase:
        work->atkFlags |= BtlAiAtkWork::kUntilDash;
        work->held |= kPadForward;
        break;
    case kInputDashAside:
        work->held |= anySide();
        break;
    }
    work->mashed |= kPadDash;
}

i32 BtlAiAtk_PickOption(BtlAiSide *side, i32 rows)
{
    // Rows lie 12 apart although 11 options are read, so the step from blow to blow must not be
    // taken from the number of options.
    constexpr i32 kOptions = 11, kRow = 12;
    constexpr i32 kDashes = 7, kRests = 10;
    constexpr i32 kNothing = -1;
    constexpr i32 kInputs[kOptions] = {kInputBlast, kInputBlastUp,   kInputBlastDown, kNothing,
                                       kInputSmash, kNothing,        kInputSidestep,  kInputDash,
                                       kInputChase, kInputDashAside, kNothing};

    const i32 blow = BtlAi_GetRushBlow(BtlCharApi_GetMotion(side->objId));
    const i32 roll = BtlAi_Roll();
    i32 option = 0;
    // Adds up the rates until the sum exceeds the roll. With 20, 30 and 10 a roll of 45 passes 20
    // and stops at 50, which is option 1. If the whole row doesn't exceed the roll, the option
    // ends at 11 and none is chosen.
    for (i32 sum = 0; blow >= 0 && option < kOptions; option++) {
        sum += BtlAi_GetFighterRate(side, rows + kRow * blow + option);
        if (sum > roll)
            break;
    }
    if (blow < 0 || option == kOptions)
        return 0;
    if (option == kRests)
        side->atk.atkFlags |= BtlAiAtkWork::kWaitsForRecovery;
    else if (option == kDashes && BtlAi_Sees(side, BtlAiSituation::kTargetGiant))
        BtlAiAtk_SetInput(side, kInputSmash);
    else if (kInputs[option] != kNothing)
        BtlAiAtk_SetInput(side, kInputs[option]);
    // Also returned for options without a button: doing nothing is then a choice, and the caller
    // must not add a blow of its own.
    return 1;
}

i32 BtlAiAtk_PickLastStep(BtlAiSide *side, i32 rates)
{
    const i32 roll = BtlAi_Roll();
    // One roll decides between three ways. With rates 30 and 20, rolls below 30 bring the last
    // blow, 30 to 49 the dash, and from 50 on nothing is chosen.
    const i32 first = BtlAi_GetFighterRate(side, rates), second = first + BtlAi_GetFighterRate(side, rates + 1);
    if (first > roll) {
        BtlAiSeq_Replace(side, kCommandLastBlow);
        return 1;
    }
    if (second <= roll)
        return 0;
    side->atk.mashed |= kPadDash;
    return 1;
}

void BtlAiAtk_Reset(i32 objId, BtlAiAtkWork *work)
{
    constexpr i32 kPatience = 15;

    work->held = work->mashed = 0;
    work->chargeTarget = 0.0_r;
    // Kept as the mark by which the run step sees whether the chosen buttons have led to a new
    // motion.
    work->startMotion = BtlCharApi_GetMotion(objId);
    work->atkFlags &= ~(BtlAiAtkWork::kUntilDash | BtlAiAtkWork::kWaitsForRecovery | BtlAiAtkWork::kThenCombo);
    work->sameMotionWait = work->recoverWait = kPatience;
}

static void rest(BtlAiSide *side)
{
    // Only idle frames use up the patience, because the class is tested before the count. Starting
    // from 15, the sixteenth idle frame ends the command.
    if (BtlAi_GetMotionClass(side->objId) == kClassIdle && side->atk.recoverWait-- <= 0)
        side->seq.phase = BtlAiSeqState::kEnd;
}

// False when the attack is over.
static bool goesOn(BtlAiSide *side)
{
    constexpr i32 kThrownClass = 8;

    BtlAiAtkWork *work = &side->atk;
    const i32 own = BtlAi_GetMotionClass(side->objId);
    // Until the motion changes the buttons stay on the pad, since the blow hasn't begun yet. If it
    // doesn't change within the patience, the command ends.
    if (BtlCharApi_GetMotion(side->objId) == work->startMotion) {
        if (work->sameMotionWait-- <= 0)
            side->seq.phase = BtlAiSeqState::kEnd;
        return true;
    }
    if (work->held & (kPadBlast | kPadRush)) {
        // Emptying the held buttons is what releases the charge: the pad is set from them right
        // afterwards. An idle fighter has lost the attack and lets go too.
        if (work->chargeTarget <= BtlCharApi_GetChargeRate(side->objId) || own == kClassIdle)
            work->held = 0;
        if (own == kThrownClass)
            side->seq.phase = BtlAiSeqState::kEnd;
        return true;
    }
    if (work->atkFlags & BtlAiAtkWork::kUntilDash) {
        if (own == kClassDash)
            side->seq.phase = BtlAiSeqState::kEnd;
        else
            rest(side); // beside the target no dash begins
        return true;
    }
    return false;
}

void BtlAiAtk_Run(BtlAiSide *side)
{
    BtlAiPad_Clear(&side->pad, 1);
    if (side->atk.atkFlags & BtlAiAtkWork::kWaitsForRecovery)
        return rest(side);
    if (goesOn(side))
        BtlAiPad_Set(side, side->atk.held, side->atk.mashed);
    else
        side->seq.phase = side->seq.top() == kCommandFollowUp ? BtlAiSeqState::kEnd : BtlAiSeqState::kStart;
}

void BtlAiAtk_End(BtlAiSide *side)
{
    // Empties the whole stack of commands, not just the one on top, and leaves the phase ready for
    // a new one.
    side->seq.depth = 0;
    side->seq.phase = BtlAiSeqState::kInit;
}
