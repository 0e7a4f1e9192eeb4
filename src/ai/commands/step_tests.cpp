/*
 * Decides when the current step of a command is over. A test gets the side, returns true once the
 * step is done, and is found by its place in gBtlAiStepFuncs. What has to last between calls is
 * kept in side->seq, so value is a percentage, a countdown or a marker, depending on the test.
 * Some tests also change seq.step or flags while they wait, so calling one is more than asking a
 * question.
 */
#include "actions/skills.h"
#include "actions/super/records.h"
#include "ai/commands/sequence.h"
#include "ai/data.h"
#include "ai/manager.h"
#include "ai/pad.h"
#include "ai/rules/rates.h"
#include "ai/senses.h"
#include "battle/fighter.h"
#include "battle/fighter/util.h"
#include "battle/member.h"
#include "battle/queries/blasts.h"
#include "battle/tag.h"
#include "core/math/library.h"
#include "sys/math/vector.h"

// The motion that the step is for has come.
static bool BtlAiStep_ReachClass(BtlAiSide *side)
{
    constexpr i32 kAtOnce = -1;

    const BtlAiSeqState &seq = side->seq;
    if (BtlAi_GetStep(seq.top(), 0)->motionClass == kAtOnce)
        return true;
    const i32 own = BtlAi_GetMotionClass(side->objId);
    // While the motion is still the one noted at the start, the command has had no effect yet,
    // even if the class already fits. Idle is let through, so a command that leads to idle can
    // end.
    if (BtlCharApi_GetMotion(side->objId) == seq.startMotion && own != kClassIdle)
        return false;
    if (seq.top() == kCommandVanish && seq.flags & BtlAiSeqState::kReached)
        return true;
    return !(BtlAi_GetMotionFlags(side->objId) & BtlAiCmdTable::kPassing) && BtlAiSeq_GetStep(side)->motionClass == own;
}

// The value is the percentage of full ki to reach, so 50 stops at half. 101 lies beyond any
// percentage and waits until he is powered up instead. An opponent behind him ends it at any
// amount.
static bool BtlAiStep_ChargeKi(BtlAiSide *side)
{
    constexpr i32 kMaxPower = 101;

    const i32 value = side->seq.value;
    if (BtlAiSense_IsOpponentBehind(side))
        return true;
    if (value == kMaxPower)
        return BtlSide_IsPoweredUp(side->objId);
    return BtlCharApi_GetKi(side->objId) >= static_cast<i32>(Real(value) / 100.0_r * Real(BtlGauge::kMaxKi));
}

// Also notes the current distance in startDist, unless he is idle, so skipping a call leaves an
// old distance there.
static bool BtlAiStep_UntilBlocked(BtlAiSide *side)
{
    constexpr i32 kStrike = 29;

    if (BtlAi_GetMotionClass(side->objId) == kClassIdle)
        return true;
    side->seq.startDist = gBtlAi->sightDistance;
    return BtlAi_May(side, kStrike) || BtlCharApi_IsBlockedByOpponent(side->objId);
}

// A value of 3 ends on the third call; 0 and 1 end on the first. While BtlCharApi_AnyChanging
// holds, the second half isn't evaluated and the count stands still.
static bool BtlAiStep_Countdown(BtlAiSide *side)
{
    return !BtlCharApi_AnyChanging() && side->seq.value-- <= 1;
}

// The value is tenths of the charge, or -1 for one that is held until it is full.
static bool BtlAiStep_Charged(BtlAiSide *side)
{
    BtlAiSeqState *seq = &side->seq;
    const Real charge = BtlCharApi_GetChargeRate(side->objId);
    // startCharge follows the charge from call to call, so a lower one means that it was let go.
    if ((seq->flags & BtlAiSeqState::kReached && charge != 0.0_r) || charge < seq->startCharge)
        return true;
    seq->startCharge = charge;
    if (seq->value != -1)
        return charge * 10.0_r >= Real(seq->value);
    if (charge != 1.0_r)
        return false;
    // The first call at full charge sets the flag and the next one ends the step, so the charge is
    // held for one call more.
    const bool wasFull = seq->flags & BtlAiSeqState::kFullCharge;
    seq->flags |= BtlAiSeqState::kFullCharge;
    return wasFull;
}

static bool BtlAiStep_BlockedOrCharged(BtlAiSide *side)
{
    // Both tests run before their answers are joined. Joined directly, a short circuit could skip
    // one of them and leave startDist or startCharge behind.
    const bool isBlocked = BtlAiStep_UntilBlocked(side);
    return BtlAiStep_Charged(side) || isBlocked;
}

static bool BtlAiStep_BlockedAndCharged(BtlAiSide *side)
{
    const bool isBlocked = BtlAiStep_UntilBlocked(side);
    return BtlAiStep_Charged(side) && isBlocked;
}

static bool BtlAiStep_NotHit(BtlAiSide *side)
{
    return !isHitClass(BtlAi_GetMotionClass(side->objId));
}

// The value picks what to wait out: -1 is the opponent's skill of kind 1 or 2, 0 is the target's
// current motion and blows, and other numbers are a passing blast.
static bool BtlAiStep_GuardUntilSafe(BtlAiSide *side)
{
    constexpr i32 kAgainstTechnique = -1;
    constexpr i32 kHighSmash = 16, kLowSmash = 17;

    const i32 target = TagBattle_Target(side->objId), its = BtlAi_GetMotionClass(target);
    if (side->seq.top() == kCommandGuardSmash)
        side->seq.step = its == kHighSmash ? 1 : its == kLowSmash ? 2 : 0;
    if (side->seq.value == kAgainstTechnique)
        return !isBetween(BtlCharApi_GetOppSkillKind(side->objId), 1, 2);
    if (side->seq.value)
        return !BtlCharApi_IsBlastPassing(side->objId);
    return !(BtlAi_GetMotionFlags(target) & BtlAiCmdTable::kPassing) && !BtlCharApi_HasBlowLeft(target);
}

static bool BtlAiStep_GuardCountdown(BtlAiSide *side)
{
    constexpr i32 kAfterBlow = 30;

    const i32 target = TagBattle_Target(side->objId);
    if (BtlAi_GetMotionFlags(target) & BtlAiCmdTable::kPassing)
        return false;
    // The count starts over while a blow is left. The same call already takes one off, so the step
    // ends 30 calls after the last such call if nothing holds the count up.
    if (BtlCharApi_HasBlowLeft(target))
        side->seq.value = kAfterBlow;
    return !BtlCharApi_AnyChanging() && side->seq.value-- <= 0;
}

static bool BtlAiStep_ReachClassNoShots(BtlAiSide *side)
{
    return BtlAiStep_ReachClass(side) && !BtlCharApi_GetBlastShots(side->objId);
}

// False on the first call and true on the second; a value that is -1 from the start ends it at
// once.
static bool BtlAiStep_OneFrame(BtlAiSide *side)
{
    constexpr i32 kOver = -1;

    const bool isOver = side->seq.value == kOver;
    side->seq.value = kOver;
    return isOver;
}

static bool BtlAiStep_FacingOpponent(BtlAiSide *side)
{
    BtlAiSeqState *seq = &side->seq;
    Vec4 own, target, rotation;
    BtlCharApi_GetPos(side->objId, &own);
    BtlCharApi_GetPos(TagBattle_Target(side->objId), &target);
    BtlCharApi_GetRot(side->objId, &rotation);
    Vec4 facing = {Port_sinf(rotation.y), 0.0_r, Port_cosf(rotation.y), 0.0_r};
    Vec4 way = {target.x - own.x, 0.0_r, target.z - own.z, 0.0_r};
    Vec3_Normalize(&facing, &facing);
    Vec3_Normalize(&way, &way);
    // The same facing on two calls in a row means that the turn has stopped.
    if (facing.x == seq->prevFacingX && facing.z == seq->prevFacingZ)
        BtlAiPad_Clear(&side->pad, 0); // a new press turns him further
    seq->prevFacingX = facing.x;
    seq->prevFacingZ = facing.z;
    return Vec3_Dot(&facing, &way) > 0.0_r;
}

static bool BtlAiStep_SwitchQueued(BtlAiSide *side)
{
    return side->seq.value == BtlCharApi_GetSwitchTarget(side->objId);
}

// Mashing in a clash, more or less often when he leads.
static bool BtlAiStep_MashInClash(BtlAiSide *side)
{
    constexpr i32 kBlows = 1, kBeams = 2;
    constexpr i32 kSteps = 4;

    const i32 kind = side->seq.value;
    if (kind != kBlows && kind != kBeams)
        return true;
    const i32 roll = BtlAi_Roll();
    const auto count = kind == kBeams ? BtlCharApi_GetBeamClashCount : BtlCharApi_GetBlowClashCount;
    const bool leads = count(TagBattle_Target(side->objId)) < count(side->objId);
    const i32 rates = kind == kBeams ? BtlAiTypeParam::kBeamClash : BtlAiTypeParam::kBlowClash;
    // leads adds 0 or 1, which picks the rate for being behind or its neighbour for leading. A
    // roll below that rate moves on by one of the four steps, and 3 goes back to 0.
    if (roll < BtlAi_GetTypeRate(side, rates + leads))
        side->seq.step = (side->seq.step + 1) % kSteps;
    return kind == kBeams ? !BtlCharApi_IsInBeamClash(side->objId) : BtlAi_GetMotionClass(side->objId) != kClassClash;
}

// A skill has begun, or it is one that shows no motion while it works.
static bool BtlAiStep_SkillBegun(BtlAiSide *side)
{
    constexpr i32 kWorksWhenHit = 4;
    constexpr i32 kPause = 300;

    const i32 slot = side->seq.step;
    if (!isBetween(slot, 0, BtlSkillBlock::kSlots - 1))
        return true;
    const BtlSkillBlock *moves = BtlCharApi_GetMoveTable(side->objId);
    if (moves->oppKind[slot] == kWorksWhenHit)
        side->seq.flags |= BtlAiSeqState::kIgnoresHits;
    if (BtlAiStep_ReachClass(side))
        return true;
    const i32 id = moves->skillId[slot];
    if ((id == 12 || id == 51 || id == 55) && BtlCharApi_IsMoveSlotActive(side->objId, slot))
        return true;
    // Set again on each call that still waits, so the pause is counted from the last of them.
    side->think.cooldown = kPause;
    return false;
}

// Counted from 0, the wait runs out on the 61st call.
constexpr i32 kWaitFrames = 60;

static bool BtlAiStep_WaitNear2(BtlAiSide *side)
{
    return side->seq.value++ >= kWaitFrames || gBtlAi->sightDistance <= 2.0_r * side->ranges[1];
}

static bool BtlAiStep_WaitNear3(BtlAiSide *side)
{
    if (side->seq.value++ >= kWaitFrames)
        return true;
    return 3.0_r * side->ranges[1] >= gBtlAi->sightDistance && BtlAiStep_ReachClass(side);
}

constexpr i32 kGroundKind = 5; // of techniques that need ground, which two stages have only in places
constexpr i32 kSkillClass = 22;

// How long a technique that runs is charged.
static bool isChargedEnough(BtlAiSide *side, const BtlSuperBlock *own, i32 slot)
{
    const i32 mine = BtlAi_GetMotionClass(side->objId), its = BtlAi_GetMotionClass(TagBattle_Target(side->objId));
    if (own->oppKind[slot] == kGroundKind && BtlChar_IsRingStage()) {
        // The ground kind ends by its motion and not by its charge. Until then the step follows
        // whether he is over the ring.
        side->seq.step = BtlCharApi_IsOverRing(side->objId, 1) ? 3 : 2;
        return mine != kSkillClass;
    }
    if (own->type[slot] != BtlSuperBlock::kChargeBeam || mine != kSkillClass)
        return true;
    // The order matters: a target in class 2 keeps the charge going however high it is, while a
    // smash or one of the other classes listed lets it go early.
    if (its == 2)
        return false;
    if (isSmashClass(its) || isBetween(its, 22, 25) || its == 28)
        return true;
    return static_cast<i32>(BtlCharApi_GetTechCharge(side->objId) * 100.0_r) >= side->seq.value;
}

static bool BtlAiStep_FireSkill(BtlAiSide *side)
{
    BtlAiSeqState *seq = &side->seq;
    const i32 slot = side->think.skillSlot;
    if (slot == -1)
        return true;
    const BtlSuperBlock *own = BtlCharApi_GetSkillTable(side->objId);
    if (!(seq->flags & BtlAiSeqState::kTechniqueBegan) && !BtlAiStep_ReachClass(side)) {
        if (!(seq->flags & BtlAiSeqState::kReached))
            return false;
        // He had his try and the motion didn't come. Too little ki ends the step, since another
        // try would fail the same way; otherwise the flags are set for a new one.
        if (BtlCharApi_GetKi(side->objId) < own->kiCost[slot])
            return true;
        seq->flags &= ~BtlAiSeqState::kReached;
        seq->flags ^= BtlAiSeqState::kNoButtons; // to press them anew
        return false;
    }
    seq->flags |= BtlAiSeqState::kTechniqueBegan;
    if (seq->top() == kCommandHold)
        return true;
    // Put back on each call, so the timer doesn't add up during a long charge.
    seq->timer = 0;
    return isChargedEnough(side, own, slot);
}

// Goes on with the first step, and from time to time with the other one.
static void mashAtTimes(BtlAiSide *side)
{
    constexpr i32 kMost = 16;
    constexpr i32 kFrames[2][kLevelRows] = {{15, 10, 7, 5, 3}, {15, 7, 5, 3, 3}};

    BtlAiSeqState *seq = &side->seq;
    // With 5 the calls see 5, 4, 3, 2 and then 1, which starts over: one call with step 0, then
    // four with step 1. A value outside 2 to 16, such as one left from elsewhere, starts over at
    // once.
    const i32 before = seq->value--;
    seq->step = 1;
    if (isBetween(before, 2, kMost))
        return;
    seq->value = kFrames[BtlCharApi_GetHp(side->objId) < BtlGauge::kHealthBar][BtlAi_GetLevelRow(side->level)];
    seq->step = 0;
}

static bool BtlAiStep_MashWhileHit(BtlAiSide *side)
{
    mashAtTimes(side);
    return BtlAiStep_NotHit(side);
}

static bool BtlAiStep_MashWhileStunned(BtlAiSide *side)
{
    mashAtTimes(side);
    return BtlCharApi_GetStunTimer(side->objId) <= 0;
}

static bool BtlAiStep_NothingToAbsorb(BtlAiSide *side)
{
    return !BtlCharApi_IsOppSkillAbsorbable(side->objId);
}

static bool BtlAiStep_MashWhileExhausted(BtlAiSide *side)
{
    mashAtTimes(side);
    return !BtlCharApi_IsExhausted(side->objId);
}

// The way back to where a follow-up can be used.
static bool BtlAiStep_ReachFollowUp(BtlAiSide *side)
{
    if (!BtlAiStep_ReachClass(side))
        return false;
    if (!BtlChar_IsRingStage())
        return true;
    const i32 index = BtlAiSeq_GetPowerUpIndex(side->seq.savedCmd);
    if (index < 0)
        return false;
    const i32 slot = BtlCharApi_GetComboFinishOption(side->objId, index);
    const BtlSuperBlock *own = BtlCharApi_GetSkillTable(side->objId);
    if (!isBetween(slot, 0, BtlSuperBlock::kSlots - 1) || own->oppKind[slot] != kGroundKind)
        return true;
    // The step follows his place from call to call, and the test is done when he is idle.
    side->seq.step = BtlCharApi_IsOverRing(side->objId, 1) ? 0 : 1;
    return BtlAi_GetMotionClass(side->objId) == kClassIdle;
}

// The place in this list is a test's number, so moving one changes what the numbers in the data
// mean. A new test belongs at the end.
const BtlAiStepTest gBtlAiStepFuncs[kStepTests] = {
    BtlAiStep_ReachClass,
    BtlAiStep_ChargeKi,
    BtlAiStep_UntilBlocked,
    BtlAiStep_Countdown,
    BtlAiStep_BlockedOrCharged,
    BtlAiStep_BlockedAndCharged,
    BtlAiStep_NotHit,
    BtlAiStep_Charged,
    BtlAiStep_GuardUntilSafe,
    BtlAiStep_GuardCountdown,
    BtlAiStep_ReachClassNoShots,
    BtlAiStep_OneFrame,
    BtlAiStep_FacingOpponent,
    BtlAiStep_SwitchQueued,
    BtlAiStep_MashInClash,
    BtlAiStep_SkillBegun,
    BtlAiStep_WaitNear2,
    BtlAiStep_FireSkill,
    BtlAiStep_MashWhileHit,
    BtlAiStep_MashWhileStunned,
    BtlAiStep_NothingToAbsorb,
    BtlAiStep_MashWhileExhausted,
    BtlAiStep_WaitNear3,
    BtlAiStep_ReachFollowUp,
};
