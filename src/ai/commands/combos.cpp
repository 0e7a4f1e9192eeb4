/*
 * Runs three kinds of attack command as machines of four phases, which are functions in a table
 * chosen by side->seq.phase. The first phase taps a button until the fighter is in a fitting
 * motion, or goes straight on for follow-ups. The second rolls for the next blow and stores its
 * buttons in side->atk, the third is the shared run step, and the last gives the command up or
 * hands over to another. A combo loops between the second and third phase, blow after blow. Each
 * dispatch checks for an interruption before it calls the phase.
 */
#include "ai/commands/attacks.h"
#include "ai/data.h"
#include "ai/pad.h"
#include "ai/rules/rates.h"
#include "ai/senses.h"
#include "battle/fighter.h"
#include "battle/tag.h"
#include "sys/random.h"

#include <algorithm>

// Has to come before any choice: it clears the buttons and sets the running phase, which a choice
// may then overwrite with the end.
static void begin(BtlAiSide *side)
{
    BtlAiAtk_Reset(side->objId, &side->atk);
    side->seq.phase = BtlAiSeqState::kRun;
    BtlAiPad_Clear(&side->pad, 0);
}

static void dispatch(BtlAiSide *side, const BtlAiPhase *phases)
{
    // Only the phase is changed, so the end function of the table still runs in this same call.
    if (BtlAiSeq_IsInterrupted(side, side->seq.top()))
        side->seq.phase = BtlAiSeqState::kEnd;
    phases[side->seq.phase](side);
}

static void BtlAiCombo_Start(BtlAiSide *side)
{
    constexpr i32 kLastGroundBlow = 59, kLastAirBlow = 64;

    const i32 own = BtlAi_GetMotionClass(side->objId);
    const i32 its = BtlAi_GetMotionClass(TagBattle_Target(side->objId));
    const i32 motion = BtlCharApi_GetMotion(side->objId);
    begin(side);
    BtlAiAtkWork *work = &side->atk;
    // The opponent's roll for a charge reads this kind, so it is set afresh for each blow, before
    // anything can return.
    work->comboKind = BtlAiAtkWork::kPlain;
    // The rush has been broken off, and the command is dropped without waiting for the end phase.
    if (!isRushClass(own))
        return BtlAiAtk_End(side);
    if (motion == kLastGroundBlow || motion == kLastAirBlow) {
        // After a last blow on the ground one more roll decides; in the air nothing is pressed. If
        // nothing is chosen, the run step waits for the motion to change.
        if (own == kClassRush)
            BtlAiAtk_PickLastStep(side, BtlAiFighterParam::kLastBlow);
        return;
    }
    // Ground and air have their own rates, but a guarding or attacking opponent replaces both with
    // the rates for his case.
    i32 rows = own == kClassRush ? BtlAiFighterParam::kRushOptions : BtlAiFighterParam::kAirRushOptions;
    if (its == kClassGuard) {
        work->comboKind = BtlAiAtkWork::kAgainstGuard;
        rows = BtlAiFighterParam::kOptionsAgainstGuard;
    } else if (isRushClass(its)) {
        work->comboKind = BtlAiAtkWork::kAgainstAttack;
        rows = BtlAiFighterParam::kOptionsAgainstAttack;
    }
    // When no option wins, the plain next blow of the rush follows. Option 10 and the empty ones
    // count as chosen and get no tap.
    if (!BtlAiAtk_PickOption(side, rows))
        work->mashed |= kPadRush;
}

static void BtlAiCombo_Init(BtlAiSide *side)
{
    // Repeated in each frame until the first blow shows; the choice for the blow after it is then
    // made in the same frame.
    BtlAiPad_Set(side, 0, kPadRush);
    if (!isRushClass(BtlAi_GetMotionClass(side->objId)))
        return;
    side->seq.phase = BtlAiSeqState::kStart;
    BtlAiCombo_Start(side);
}

// The place in the table is the value of the phase, so the order of init, start, run and end must
// not change.
const BtlAiPhase gBtlAiComboPhases[4] = {BtlAiCombo_Init, BtlAiCombo_Start, BtlAiAtk_Run, BtlAiAtk_End};

void BtlAiCombo_Dispatch(BtlAiSide *side)
{
    // Losing the close range ends a combo in whatever phase it is; the other two commands have no
    // such rule.
    if (!BtlAi_Sees(side, BtlAiSituation::kClose))
        side->seq.phase = BtlAiSeqState::kEnd;
    dispatch(side, gBtlAiComboPhases);
}

static void BtlAiFollow_Start(BtlAiSide *side)
{
    constexpr i32 kPursuit = 31;
    constexpr i32 kOptions = 5;
    // The first and the last option both give a plain blast. The -1 stands for a blow of the rush
    // instead.
    constexpr i32 kInputs[kOptions] = {kInputBlast, kInputBlastUp, kInputBlastDown, -1, kInputBlast};
    constexpr u32 kDirections[] = {kPadForward, kPadBackward, 0};

    const i32 roll = BtlAi_Roll();
    const bool isPursuit = BtlCharApi_GetAction(side->objId) == kPursuit;
    const u32 direction = kDirections[Rand_Range(3)];
    begin(side);
    const i32 rates = isPursuit ? BtlAiFighterParam::kDashFollowUps : BtlAiFighterParam::kFollowUps;
    i32 option = 0;
    // Rates add up until they exceed the roll; with 25, 10 and 10 a roll of 40 stops at the third
    // option. If they never do, the option ends at 5 and a plain rush blow follows.
    for (i32 sum = 0; option < kOptions; option++) {
        sum += BtlAi_GetFighterRate(side, rates + option);
        if (sum > roll)
            break;
    }
    if (option < kOptions && kInputs[option] >= 0)
        return BtlAiAtk_SetInput(side, kInputs[option]);
    side->atk.mashed |= kPadRush;
    // Only the option for a rush blow, chosen in a pursuit, gets here. It adds a direction, or
    // none, and notes that a combo shall follow.
    if (option < kOptions && isPursuit) {
        side->atk.held |= direction;
        side->atk.atkFlags |= BtlAiAtkWork::kThenCombo;
    }
}

static void BtlAiFollow_Init(BtlAiSide *side)
{
    side->seq.phase = BtlAiSeqState::kStart;
    BtlAiFollow_Start(side);
}

static void BtlAiFollow_End(BtlAiSide *side)
{
    // The phase stays as it is, so this is asked again in the next frame until the dash is over.
    // Handing over earlier would start the combo during the dash.
    if (BtlAi_GetMotionClass(side->objId) == kClassDash)
        return;
    if (side->atk.atkFlags & BtlAiAtkWork::kThenCombo)
        BtlAiSeq_Replace(side, kCommandCombo);
    else
        BtlAiAtk_End(side);
}

const BtlAiPhase gBtlAiFollowPhases[4] = {BtlAiFollow_Init, BtlAiFollow_Start, BtlAiAtk_Run, BtlAiFollow_End};

void BtlAiFollow_Dispatch(BtlAiSide *side)
{
    dispatch(side, gBtlAiFollowPhases);
}

constexpr i32 kMayBlast = 12, kMayCharge = 13;

static void BtlAiBlast_Start(BtlAiSide *side)
{
    constexpr i32 kMostBlasts = 8; // that there are percentages for

    const i32 roll = BtlAi_Roll();
    // The number of blasts chooses the rates, so it is cut to the last pair there is.
    const i32 blasts = std::min(BtlCharApi_GetBlastShots(side->objId), kMostBlasts);
    const i32 room = BtlCharApi_GetBlastRoom(side->objId), chargedRoom = BtlCharApi_GetChargedBlastRoom(side->objId);
    begin(side);
    BtlAiAtkWork *work = &side->atk;
    // Rates lie in pairs, first for firing and then for charging. After 3 blasts they are the
    // seventh and eighth entries of the table.
    const i32 rates = BtlAiFighterParam::kBlasts + 2 * blasts;
    const bool fires = BtlAi_GetFighterRate(side, rates) > roll;
    // The same roll serves both rates. With 60 for firing and 20 for charging, rolls below 20
    // charge, 20 to 59 tap and from 60 on the command ends. Without room for a charged blast a
    // plain one is still possible.
    if (fires && chargedRoom && BtlAi_May(side, kMayCharge) && BtlAi_GetFighterRate(side, rates + 1) > roll) {
        work->chargeTarget = BtlAiAtk_RollBlastCharge(side);
        work->held = kPadBlast;
    } else if (fires && room && BtlAi_May(side, kMayBlast)) {
        work->mashed = kPadBlast;
    } else {
        // Replaces the running phase set at the beginning, so the next dispatch goes to the end.
        side->seq.phase = BtlAiSeqState::kEnd;
    }
}

static void BtlAiBlast_Init(BtlAiSide *side)
{
    BtlAiPad_Set(side, 0, kPadBlast);
    if (!BtlAi_May(side, kMayBlast)) {
        side->seq.phase = BtlAiSeqState::kEnd;
    } else if (BtlAi_GetMotionClass(side->objId) == kClassKiBlast) {
        // Set before the start is called, which itself moves the phase on to running or to the
        // end; the other way round that result would be lost.
        side->seq.phase = BtlAiSeqState::kStart;
        BtlAiBlast_Start(side);
    }
}

const BtlAiPhase gBtlAiBlastPhases[4] = {BtlAiBlast_Init, BtlAiBlast_Start, BtlAiAtk_Run, BtlAiAtk_End};

void BtlAiBlast_Dispatch(BtlAiSide *side)
{
    dispatch(side, gBtlAiBlastPhases);
}
