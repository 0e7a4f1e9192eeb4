/*
 * Gathers what one side perceives in a frame into a 64-bit word of situations, to be asked through
 * BtlAi_Sees. BtlAiSense_Update clears the word, adds the basic facts, then the reactions and last
 * the derived ones; it stops after the basic ones while he is busy or his motion takes no
 * reactions. Bits are only added during a pass, so later steps rely on what earlier ones have set.
 * side->note carries memory across frames, and gBtlAi must already hold the sight distance and
 * flags for this side.
 */
#include "ai/senses.h"

#include "ai/data.h"
#include "ai/manager.h"
#include "battle/fighter.h"
#include "battle/member.h"
#include "battle/queries/blasts.h"
#include "battle/sequence.h"
#include "battle/tag.h"

#include <algorithm>
#include <iterator>

using enum BtlAiSituation;

static constexpr i32 placeOf(BtlAiSituation situation)
{
    return static_cast<i32>(situation);
}

bool BtlAi_Sees(const BtlAiSide *side, BtlAiSituation situation)
{
    constexpr i32 kLast = 63;

    // kNone is -1 and fails the range check, so it gives false and the shift can't get a negative
    // count.
    return isBetween(placeOf(situation), 0, kLast) && side->situation >> placeOf(situation) & 1;
}

bool BtlAi_May(const BtlAiSide *side, i32 bit)
{
    return BtlCharApi_GetActionBits(side->objId) >> bit & 1;
}

static void see(BtlAiSide *side, BtlAiSituation situation, bool isSo)
{
    // Only adds: a false isSo leaves the bit as it was, so the word has to start each pass from
    // zero.
    side->situation |= u64{isSo} << placeOf(situation);
}

static void note(BtlAiSide *side, u32 notes, bool isSo)
{
    // Unlike see, this also clears, since notes outlive the frame.
    side->note = isSo ? side->note | notes : side->note & ~notes;
}

static i32 targetClass(const BtlAiSide *side)
{
    return BtlAi_GetMotionClass(TagBattle_Target(side->objId));
}

// Keeps the opponent's class together with the notes. BtlAiSense_Update drops the kAnswers notes
// once his class differs from the one stored here, so his next move can be answered afresh.
void BtlAi_NoteOpponent(BtlAiSide *side, u32 notes)
{
    const i32 target = TagBattle_Target(side->objId);
    side->notedMotion = BtlCharApi_GetMotion(target);
    side->notedClass = BtlAi_GetMotionClass(target);
    side->note |= notes;
}

static void seeDistance(BtlAiSide *side)
{
    // sightDistance runs from middle to middle, so his own diameter is added to each range to
    // stand for both bodies. With a radius of 5 and ranges[1] of 20, less than 30 is close.
    const Real radius = BtlCharApi_GetRadius(side->objId), bodies = radius + radius;
    const Real distance = gBtlAi->sightDistance;
    if (distance < side->ranges[1] + bodies)
        see(side, kClose, true);
    else if (distance < side->ranges[2] + bodies)
        see(side, kMiddle, true);
    else
        see(side, kFar, true);
}

static void seeKi(BtlAiSide *side)
{
    const Real ki = Real(BtlCharApi_GetKi(side->objId)) / Real(BtlGauge::kMaxKi) * 100.0_r;
    see(side, ki >= 100.0_r ? kKiFull : ki >= 60.0_r ? kKiHigh : ki >= 20.0_r ? kKiMiddle : kKiLow, true);
}

void BtlAiSense_Basic(BtlAiSide *side)
{
    const i32 state = BtlSeq_GetState();
    see(side, kInFight, state == BtlSeqWork::kFighting);
    see(side, kBeforeFight, state == BtlSeqWork::kReady);
    see(side, kNotLockedOn, !BtlCharApi_IsLockedOn(side->objId));
    seeDistance(side);
    see(side, kClashesBlows, BtlAi_GetMotionClass(side->objId) == kClassClash);
    see(side, kClashesBeams, BtlCharApi_IsInBeamClash(side->objId));
    see(side, kPrompted, BtlAiSense_Prompted(side));
    see(side, kAttackComes, BtlAiSense_AttackComes(side));
    seeKi(side);
    see(side, kMayTransform, BtlAiSense_MayTransform(side));
    see(side, kMayFuse, BtlAiSense_MayFuse(side));
    see(side, kMaySwitch, BtlAiSense_MaySwitch(side));
    see(side, kMarked, side->seq.flags & BtlAiSeqState::kMarked);
    see(side, kTargetArmoured, BtlAiSense_TargetArmoured(side));
    see(side, kTargetGiant, BtlAiSense_TargetGiant(side));
    const i32 approach = BtlAiSense_GetApproach(side);
    see(side, kApproached, approach == 2);
    note(side, kNoteApproach, approach != 0);
    // Needs the kClose bit from seeDistance above. From farther away the note says not behind,
    // wherever he stands.
    note(side, kNoteNotBehind, !(BtlAi_Sees(side, kClose) && BtlAiSense_IsBehindOpponent(side)));
}

// Only sets the note. It lasts until seeTarget finds the target outside the hit and landing
// classes, so a hard fall is still known after its motion has changed.
void BtlAiSense_NoteOppState(BtlAiSide *side)
{
    constexpr i32 kHardFalls[] = {393, 151};

    const i32 motion = BtlCharApi_GetMotion(TagBattle_Target(side->objId));
    if (std::ranges::find(kHardFalls, motion) != std::end(kHardFalls))
        side->note |= kNoteHardFall;
}

// While his own smash can hit, and a few frames longer.
bool BtlAiSense_IsBusy(BtlAiSide *side)
{
    // Once no blow is left, the calls that find 4, 3 and 2 give true, and the one that finds 1
    // gives false. Each of them counts down, so ask once a frame.
    constexpr i32 kFrames = 4;

    if (!isSmashClass(BtlAi_GetMotionClass(side->objId)))
        return false;
    if (BtlCharApi_HasBlowLeft(side->objId)) {
        side->busyFrames = kFrames;
        return true;
    }
    const i32 before = side->busyFrames;
    side->busyFrames = std::max(before - 1, 0);
    return before > 1;
}

static void seeThreats(BtlAiSide *side)
{
    constexpr i32 kNone = -1;

    const bool isStruck = BtlAiSense_TargetStrikes(side);
    see(side, kTargetStrikes, isStruck);
    note(side, kNoteStrike, isStruck);
    if (BtlAiSense_TargetChargesSmash(side)) {
        see(side, kTargetChargesSmash, true);
        side->note |= kAnsweredSmash;
        // Storing the class makes the mark last while the target stays in it; with an older class
        // stored, the next update would see a difference and drop the answers.
        side->notedClass = targetClass(side);
    }
    see(side, kBlastComes, BtlCharApi_FindIncomingBlast(side->objId, 0) != kNone);
    see(side, kTechniqueComes, BtlAiSense_TechniqueComes(side));
    see(side, kTargetBeam, BtlAiSense_TargetBeam(side));
    see(side, kTargetKind3, BtlAiSense_TargetKind3(side));
    see(side, kTargetKind0, BtlAiSense_TargetKind0(side));
    see(side, kTargetBehind, BtlAiSense_TargetBehind(side));
    see(side, kKind3WhileApproaching, BtlAi_Sees(side, kTargetKind3) && side->note & kNoteApproach);
}

static void seeAnswers(BtlAiSide *side)
{
    see(side, kMayVanish, BtlAiSense_MayVanish(side));
    see(side, kRushGuarded, BtlAiSense_RushGuarded(side));
    see(side, kMayCounter, BtlAiSense_MayCounter(side));
    see(side, kMayAbsorb, BtlAiSense_MayAbsorb(side));
    see(side, kMayBurst, BtlAiSense_MayBurst(side));
    see(side, kMayRecover, BtlAiSense_MayRecover(side));
}

static void seeOwnHits(BtlAiSide *side)
{
    constexpr i32 kFallenClass = 2, kHardClass = 4;
    constexpr i32 kGetsUp = 85, kRecoversInAir = 83, kRecoversToTarget = 84; // commands
    constexpr i32 kGetUp = 44, kRecoverAir = 42, kRecoverToTarget = 43;

    const i32 own = BtlAi_GetMotionClass(side->objId), top = side->seq.top();
    see(side, kFallen, own == kFallenClass && side->seq.bottom() != kGetsUp);
    see(side, kHit, isBetween(own, 1, 6));
    see(side, kMayGetUp,
        BtlAi_May(side, kGetUp) && !(side->note & kAnsweredDown) && top != kRecoversInAir && top != kRecoversToTarget);
    const bool isOpen = !(side->note & kAnsweredRecovery);
    see(side, kMayRecoverAir, isOpen && BtlAi_May(side, kRecoverAir));
    see(side, kMayRecoverToTarget, isOpen && BtlAi_May(side, kRecoverToTarget));
    see(side, kHitHard, own == kHardClass && !(side->note & kAnsweredMarked));
    see(side, kStaggers, BtlAiSense_Staggers(side));
}

// Exhaustion is asked before the stun, and either one hides threats, answers and hits. With
// kAnswersIt the function also returns, but without setting the bit.
void BtlAiSense_Reactions(BtlAiSide *side)
{
    if (const BtlAiState exhausted = BtlAiSense_Exhausted(side)) {
        see(side, kExhausted, exhausted == kIsSo);
        return;
    }
    if (const BtlAiState stunned = BtlAiSense_Stunned(side)) {
        see(side, kStunned, stunned == kIsSo);
        return;
    }
    seeThreats(side);
    seeAnswers(side);
    seeOwnHits(side);
    // BtlAiSense_Basic has already copied kMarked into the word, so it can still be seen in this
    // frame and is gone in the next unless set again.
    if (isHitClass(BtlAi_GetMotionClass(side->objId)))
        side->seq.flags &= ~BtlAiSeqState::kMarked;
}

static void seeTarget(BtlAiSide *side)
{
    constexpr i32 kDown = 2, kFlying = 5, kStunnedClass = 6, kLanding = 7;

    const i32 target = TagBattle_Target(side->objId), its = BtlAi_GetMotionClass(target);
    see(side, kTargetStunned, its == kStunnedClass || BtlCharApi_GetStunTimer(target) > 0);
    if (isBetween(its, 3, 5) || its == kLanding)
        see(side, side->note & kNoteHardFall ? kTargetFallsHard : kTargetHit, true);
    else
        side->note &= ~kNoteHardFall;
    const bool isFar = BtlAi_Sees(side, kFar);
    see(side, kTargetDownFar, isFar && (its == kLanding || its == kDown));
    see(side, kTargetDownNear, !isFar && (its == kFlying || its == kDown));
}

void BtlAiSense_Derived(BtlAiSide *side)
{
    constexpr u64 kFollowUps = 0x3FB00809FF;

    // Takes the three distance bits at once. The middle distance, bit 5, gives 2 here; shifted by
    // 7 it becomes bit 8, kFreeMiddle, and shifted by 10 bit 11, kPoweredMiddle.
    const u64 distance = side->situation >> placeOf(kClose) & 7;
    side->situation |= distance << placeOf(kFreeClose);
    if (BtlSide_IsPoweredUp(side->objId)) {
        see(side, kPoweredUp, true);
        side->situation |= distance << placeOf(kPoweredClose);
    }
    see(side, side->note & kNoteNotBehind ? kNotBehindTarget : kBehindTarget, true);
    seeTarget(side);
    see(side, kSteep, BtlAiSense_IsSteep(side));
    see(side, kSightBlocked, gBtlAi->sightFlags & BtlAiMgrBlock::kSightBlocked);
    see(side, kMayFollowUp, BtlCharApi_GetActionBits(side->objId) & kFollowUps);
    see(side, kDashes, BtlAi_GetMotionClass(side->objId) == kClassDash);
}

void BtlAiSense_Update(BtlAiSide *side)
{
    side->situation = 0;
    // These three are rebuilt in the pass. kNoteStrike comes from seeThreats, which an early
    // return skips, so without this it would linger from an older frame.
    side->note &= ~(kNoteNotBehind | kNoteStrike | kNoteApproach);
    if (targetClass(side) != side->notedClass)
        side->note &= ~kAnswers;
    BtlAiSense_Basic(side);
    BtlAiSense_NoteOppState(side);
    // A motion without reactions ends the test before BtlAiSense_IsBusy is called, so busyFrames
    // stands still meanwhile.
    if (BtlAi_GetMotionFlags(side->objId) & BtlAiCmdTable::kNoReactions || BtlAiSense_IsBusy(side))
        return;
    BtlAiSense_Reactions(side);
    BtlAiSense_Derived(side);
}
