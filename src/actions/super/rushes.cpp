// Techniques that carry their user to the target: dashes, a strike, and flights that the player steers. Whoever is
// caught goes through the rush sequence.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/parameters.h"
#include "actions/super/framework.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/vibration.h"
#include "battle/hits/responses.h"
#include "sys/math/vector.h"

#include <algorithm>

namespace {

// Drives the approach of each rush technique, and the opening motion that ultimates share. A
// handler splits its work in three: begin starts the motion, update plays the current phase, moves
// the fighter and sets flags, and decide reads the flags and asks for the next motion or action.
// The phases run from start and charge over fire and hold to recovery, though the strike has no
// hold and the quick flight no charge. What must last from frame to frame is kept in actionLocals,
// where kSuperDone marks the end of the recovery.
constexpr i32 kSlowFrames = kSuperFrames, kDashFrames = kSuperCount; // words of the work
constexpr i32 kStraight = 1;                                         // bit of the work

// Common start of the dashes, the strike and the steered flight. The number of parts goes on to
// BtlSuper_Pay: the dashes and the strike pass 2, for half of the cost, the flight 1.
void begin(BtlChar *fighter, i32 slot, i32 parts)
{
    BtlAnim_Play(fighter, BtlSuper_GetMotion(slot, kSuperStart), kBlend);
    BtlSuper_Face(fighter, kPitchTarget);
    BtlSuper_Begin(fighter, slot, 0);
    BtlSuper_Announce(fighter, slot);
    BtlSuper_RequestCut(fighter, slot);
    BtlSuper_Pay(fighter, slot, parts);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    BtlChar_ResetLook(fighter);
}

// To be called on every frame of a phase: it advances the current motion and names the one that
// follows, which starts without a blend.
void playTo(BtlChar *fighter, i32 slot, i32 next)
{
    BtlAnim_AdvanceThen(fighter, 0, BtlSuper_GetMotion(slot, next), 0.0_r);
}

void stop(BtlChar *fighter)
{
    fighter->pose.forwardSpeed = 0.0_r;
}

void recover(BtlChar *fighter, i32 slot)
{
    BtlAnim_Request(fighter, BtlSuper_GetMotion(slot, kSuperRecovery), kBlend);
}

// Only sets the mark. The decide step reads it and leaves the action.
void playRecovery(BtlChar *fighter)
{
    if (BtlAnim_Advance(fighter, 0))
        fighter->actionLocals[kSuperDone] = 1;
}

// The wanted speed is 0 but the change isn't kAtOnce, so speed left over from a dash or flight
// runs out during the recovery.
void stand(BtlChar *fighter)
{
    BtlMove_Step(fighter, kYawKeep, kPitchKeep, kDirKeep, 0.0_r, Real::fromBits(0x3FED0979)); // 20 km/h
}

// Start and wind-up.
void prepare(BtlChar *fighter, i32 slot, i32 next)
{
    playTo(fighter, slot, next);
    BtlSuper_RequestHitStop(fighter, 0);
    BtlSuper_SetClass(fighter, slot);
}

void launch(BtlChar *fighter)
{
    BtlChar_Vibrate(fighter, 0.8_r, 0.3_r);
    BtlChar_SetFlag(fighter, kFlagCamRate25);
}

bool isStraight(const BtlChar *fighter)
{
    return fighter->actionLocals[kSuperBits] & kStraight;
}

} // namespace

// Dashes.
namespace {

// Whether the dash is straight is settled here, by the action's number, and kept as a bit for all
// later frames. Actions from kActionRushSuperStraight on are the straight ones.
void beginDash(BtlChar *fighter, i32 slot)
{
    constexpr i32 kHalf = 2;

    begin(fighter, slot, kHalf);
    if (fighter->action >= kActionRushSuperStraight)
        fighter->actionLocals[kSuperBits] |= kStraight;
}

void steer(BtlChar *fighter, Real speed)
{
    constexpr i32 kYaw = 2, kPitch = 3;

    // The nearer the target, the less he can turn: at a gap of 40 the limits shrink to 0.4 of
    // their value, from 100 on they are whole. A target that steps aside at the last moment is
    // therefore hard to follow.
    const Real closeness = std::min(BtlOpp_GetGapXZ(fighter) * 0.01_r, 1.0_r);
    BtlMove_SteerAtOpponent(
        fighter, speed, BtlMoveParam_GetTurnAccel(fighter, kYaw), BtlMoveParam_GetTurnAccel(fighter, kPitch),
        BtlMoveParam_GetTurnMax(fighter, kYaw) * closeness, BtlMoveParam_GetTurnMax(fighter, kPitch) * closeness, kPi);
    BtlMove_TurnModelYaw(fighter, kPi * 0.2_r, 0.5_r);
    BtlMove_SetDirection(fighter, kDirAheadPitched);
    BtlMove_Advance(fighter, speed, kAtOnce);
    BtlMove_ApplyGravity(fighter);
}

void dash(BtlChar *fighter, i32 slot)
{
    const Real speed = BtlSuper_GetRushSpeed(fighter, slot);
    if (isStraight(fighter))
        BtlMove_Step(fighter, kYawKeep, kPitchKeep, kDirAheadPitched, speed, kAtOnce);
    else
        steer(fighter, speed);
    BtlChar_SetFlag(fighter, kFlagBreaksStage);
    BtlChar_SetFxBit(fighter, kFxPowerUp);
    BtlChar_SetFlag(fighter, kFlagBlowClashes);
}

void launchDash(BtlChar *fighter, i32 slot)
{
    constexpr Real kTouchesFrom = 3.0_r;

    playTo(fighter, slot, kSuperHold);
    BtlSuper_SetClass(fighter, slot);
    // Vibration and the end of the camera's cut belong to the first frame of the motion alone,
    // while the rest of this method runs on each frame.
    if (BtlAnim_IsNew(fighter)) {
        launch(fighter);
        ChrCam_EndCut(fighter);
    }
    // A straight dash can already catch somebody from frame 3 of the launch. A steered one has to
    // reach the hold phase first.
    if (isStraight(fighter) && BtlAnim_GetFrame(fighter) >= kTouchesFrom)
        BtlChar_SetFlag(fighter, kFlagRushContact);
    dash(fighter, slot);
}

// Returns how far he leans towards where he flies.
Real playDash(BtlChar *fighter, i32 slot)
{
    const i32 phase = BtlSuper_GetPhase(fighter, slot);
    if (phase == kSuperStart || phase == kSuperCharge) {
        prepare(fighter, slot, phase + 1);
        stand(fighter);
    } else if (phase == kSuperFire) {
        launchDash(fighter, slot);
        return BtlAnim_GetProgress(fighter);
    } else if (phase == kSuperHold) {
        BtlAnim_AdvanceLoop(fighter, 0);
        BtlChar_SetFlag(fighter, kFlagRushContact);
        BtlChar_SetSmallVibration(fighter, 0.1_r);
        dash(fighter, slot);
        return 1.0_r;
    } else if (phase == kSuperRecovery) {
        playRecovery(fighter);
        stand(fighter);
        return 1.0_r - BtlAnim_GetProgress(fighter);
    }
    return 0.0_r;
}

void updateDash(BtlChar *fighter, i32 slot)
{
    constexpr Real kSteepest = Real::fromBits(0x3F8CBE4B);

    const Real lean = playDash(fighter, slot);
    BtlMove_ApplyGravity(fighter);
    BtlChar_SetFlag(fighter, kFlagKeepsMaxPower);
    BtlChar_SetFxBit(fighter, kFxDark);
    BtlChar_SetFxBit(fighter, kFxCharacter);
    if (isStraight(fighter))
        BtlChar_SetFlag(fighter, kFlagRunsThrough);
    const bool leans = !(BtlSuper_GetFlags(fighter, slot) & BtlSuperBlock::kNoLean);
    // The lean follows the pitch of his heading, limited to about 1.1 either way, and needs a
    // locked target.
    if (leans && BtlChar_TestFlag(fighter, kFlagLockedOn))
        BtlMove_SetLeanX(fighter, lean * std::clamp(fighter->pose.headingPitch, -kSteepest, kSteepest));
    // The frame of the action serves as the number of the step, so one motion is measured each
    // frame. The approach has to last at least as many frames as the sequence has steps, or the
    // sums are incomplete when he catches somebody.
    BtlSuper_MeasureRushStep(fighter, slot, fighter->actionFrame);
    BtlSuper_TakePrompt(fighter);
}

// Too slow for too long, or under way for too long.
bool isDashOver(BtlChar *fighter, i32 slot)
{
    constexpr i32 kSlowest = 15;

    i32 *slow = &fighter->actionLocals[kSlowFrames], *frames = &fighter->actionLocals[kDashFrames];
    bool isOver = false;
    // Fifteen slow frames in a row are let through and the sixteenth ends the dash, since the
    // counter is compared before it goes up. One faster frame starts the count again.
    if (Vec3_Length(&fighter->pose.frameMovement) < kTenKmh)
        isOver = (*slow)++ >= kSlowest;
    else
        *slow = 0;
    ++*frames;
    // Only frames of the hold phase are counted, as nothing else calls this. With a shot time of 2
    // seconds, 60 frames pass and the 61st ends the dash.
    return isOver || BtlSuper_GetShotTime(fighter, slot) * 30.0_r < Real(*frames);
}

void decideDashLoop(BtlChar *fighter, i32 slot)
{
    // isDashOver has to run on each frame even if he has missed, because it also does the
    // counting.
    const bool isOver = isDashOver(fighter, slot), isStopped = BtlChar_TestFlag(fighter, kFlagRushMissed);
    if (isOver || isStopped)
        stop(fighter);
    // Losing the lock also leads to the recovery, but without stop, so he keeps his speed at first
    // and stand slows him down.
    if (isOver || isStopped || !BtlChar_TestFlag(fighter, kFlagLockedOn))
        recover(fighter, slot);
}

// He met a counter, or caught his victim.
void decideContact(BtlChar *fighter, i32 slot)
{
    if (BtlChar_TestFlag(fighter, kFlagRushStopped)) {
        BtlChar_SetFlag(fighter, kFlagFallsOnBack);
        BtlAct_Request(fighter, kActionTumble);
    }
    // Slots 2, 3 and 4 lead to three consecutive actions, beginning with kActionRushSequence. This
    // request comes after the tumble's and after those of the callers.
    if (BtlChar_TestFlag(fighter, kFlagCaught))
        BtlAct_Request(fighter, kActionRushSequence + slot - BtlSuperBlock::kFirstSlot);
}

void decideDash(BtlChar *fighter, i32 slot)
{
    const i32 phase = BtlSuper_GetPhase(fighter, slot);
    // Only the straight dash is checked during the launch, because it alone can touch anybody that
    // early. In the hold phase decideDashLoop does the same for both kinds.
    if (phase == kSuperFire && isStraight(fighter) && BtlChar_TestFlag(fighter, kFlagRushMissed)) {
        recover(fighter, slot);
        stop(fighter);
    } else if (phase == kSuperHold) {
        decideDashLoop(fighter, slot);
    }
    if (fighter->actionLocals[kSuperDone])
        BtlAct_Request(fighter, kActionNeutral);
    decideContact(fighter, slot);
    if (BtlChar_TestFlag(fighter, kFlagCaught))
        BtlChar_SetFxBit(fighter, kFxPowerUpEnd);
}

} // namespace

void BtlAct_SuperRushDashHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr BtlSuperHandler kHandler = {beginDash, updateDash, decideDash};
    BtlSuper_Handle(fighter, phase, kHandler);
}

// The strike.
namespace {

void beginStrike(BtlChar *fighter, i32 slot)
{
    constexpr i32 kHalf = 2;

    begin(fighter, slot, kHalf);
}

// Returns the speed for this frame. The strike goes from here right into the recovery, without a
// hold phase, so he has to touch his target in the second half of this motion.
Real strike(BtlChar *fighter, i32 slot)
{
    constexpr Real kTouchesFrom = 0.5_r; // progress

    playTo(fighter, slot, kSuperRecovery);
    BtlSuper_SetClass(fighter, slot);
    if (BtlAnim_IsNew(fighter))
        ChrCam_EndCut(fighter);
    if (BtlAnim_GetProgress(fighter) > kTouchesFrom)
        BtlChar_SetFlag(fighter, kFlagRushContact);
    // Gets the same progress from which contact counts, so the two should change together.
    BtlColl_SetFramesToReach(fighter, kTouchesFrom);
    return kTenKmh;
}

void updateStrike(BtlChar *fighter, i32 slot)
{
    const i32 phase = BtlSuper_GetPhase(fighter, slot);
    Real speed = 0.0_r;
    if (phase == kSuperStart || phase == kSuperCharge)
        prepare(fighter, slot, phase + 1);
    else if (phase == kSuperFire)
        speed = strike(fighter, slot);
    else if (phase == kSuperRecovery)
        playRecovery(fighter);
    // One call moves him in all phases. Only strike gives a speed above 0, so he steps forward
    // during the blow and stands otherwise.
    BtlAct_Move(fighter, kYawKeep, kPitchLevel, kDirAhead, speed, kTenKmh);
    BtlChar_SetFlags(fighter, {kFlagKeepsMaxPower, kFlagStrikes, kFlagRepelsSuper});
    BtlChar_SetFxBit(fighter, kFxDark);
    BtlChar_SetFxBit(fighter, kFxCharacter);
    BtlSuper_MeasureRushStep(fighter, slot, fighter->actionFrame);
    BtlSuper_TakePrompt(fighter);
}

void decideStrike(BtlChar *fighter, i32 slot)
{
    if (fighter->actionLocals[kSuperDone])
        BtlAct_Request(fighter, kActionNeutral);
    if (BtlChar_TestFlag(fighter, kFlagThrowBroken))
        BtlAct_Request(fighter, kActionRecoil);
    decideContact(fighter, slot);
}

} // namespace

void BtlAct_SuperRushStrikeHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr BtlSuperHandler kHandler = {beginStrike, updateStrike, decideStrike};
    BtlSuper_Handle(fighter, phase, kHandler);
}

// Flights.
namespace {

void beginFlight(BtlChar *fighter, i32 slot)
{
    begin(fighter, slot, 1);
}

// The shot ends the flight. One that is missing can't.
void awaitShotsEnd(BtlChar *fighter, i32 slot)
{
    constexpr i32 kLate = 150;

    // A way out in case the flag never comes from the shot: with a shot time of 3 seconds, 90
    // frames, it is set here on frame 241 of the hold phase. The word counted in is the one that
    // the dashes use for their slow frames.
    if (++fighter->actionLocals[kSuperFrames] > Unit_Frames(BtlSuper_GetShotTime(fighter, slot)) + kLate)
        BtlChar_SetHeldFlag(fighter, kFlagBeamFired);
}

void fly(BtlChar *fighter, i32 slot)
{
    awaitShotsEnd(fighter, slot);
    BtlAnim_AdvanceLoop(fighter, 0);
    // He faces the target once, on the first frame. After that the stick alone turns him, with a
    // larger value for yaw than for pitch.
    if (BtlAnim_IsNew(fighter))
        BtlSuper_Face(fighter, kPitchTarget);
    BtlChar_SetSmallVibration(fighter, 0.1_r);
    BtlMove_TurnYaw(fighter, kYawByStick, Real::fromBits(0x3E00ADFB));
    BtlMove_TurnPitch(fighter, kPitchByStick, Real::fromBits(0x3DC104F9));
    BtlMove_TurnModelYaw(fighter, kPi, 0.5_r);
    BtlMove_SetDirection(fighter, kDirAheadPitched);
    BtlMove_Advance(fighter, BtlSuper_GetRushSpeed(fighter, slot), kAtOnce);
    BtlMove_ApplyGravity(fighter);
    BtlChar_SetFlag(fighter, kFlagBreaksStage);
}

Real playFlight(BtlChar *fighter, i32 slot)
{
    const i32 phase = BtlSuper_GetPhase(fighter, slot);
    if (phase == kSuperFire) {
        // Unlike the dash, which vibrates on the first frame of its launch, the flight does so
        // when the launch motion gives way to the hold.
        if (BtlAnim_AdvanceThen(fighter, 0, BtlSuper_GetMotion(slot, kSuperHold), 0.0_r))
            launch(fighter);
        stand(fighter);
        return BtlAnim_GetProgress(fighter);
    }
    if (phase == kSuperHold) {
        fly(fighter, slot);
        return 1.0_r;
    }
    if (phase == kSuperRecovery) {
        playRecovery(fighter);
        stand(fighter);
        return 1.0_r - BtlAnim_GetProgress(fighter);
    }
    stand(fighter);
    return 0.0_r;
}

// Shared by both flights and called after the phase has been played, since it needs the lean that
// playFlight returns. The pitch isn't limited here as it is for the dash.
void endFlightFrame(BtlChar *fighter, Real lean)
{
    BtlMove_ApplyGravity(fighter);
    BtlChar_SetFlags(fighter, {kFlagKeepsMaxPower, kFlagRunsThrough});
    BtlChar_SetFxBit(fighter, kFxDark);
    if (BtlChar_TestFlag(fighter, kFlagLockedOn))
        BtlMove_SetLeanX(fighter, lean * fighter->pose.headingPitch);
}

void updateFlight(BtlChar *fighter, i32 slot)
{
    const i32 phase = BtlSuper_GetPhase(fighter, slot);
    if (phase == kSuperStart || phase == kSuperCharge)
        prepare(fighter, slot, phase + 1);
    if (phase == kSuperFire) {
        BtlSuper_SetClass(fighter, slot);
        if (BtlAnim_IsNew(fighter))
            ChrCam_EndCut(fighter);
    }
    endFlightFrame(fighter, playFlight(fighter, slot));
    BtlSuper_TakePrompt(fighter);
}

void decideFlight(BtlChar *fighter, i32 slot)
{
    const bool isOver = BtlChar_TestFlag(fighter, kFlagBeamFired);
    // Two ways out of the hold phase: the shot is over, or the lock is lost. Only the first takes
    // his speed away at once.
    if (BtlSuper_GetPhase(fighter, slot) == kSuperHold && (isOver || !BtlChar_TestFlag(fighter, kFlagLockedOn))) {
        if (isOver)
            stop(fighter);
        recover(fighter, slot);
    }
    if (fighter->actionLocals[kSuperDone])
        BtlSuper_Finish(fighter, slot);
}

// At a combo's end.
void beginQuickFlight(BtlChar *fighter, i32 slot)
{
    BtlAnim_Play(fighter, BtlSuper_GetMotion(slot, kSuperStart), kBlend);
    BtlSuper_Begin(fighter, slot, 0);
    BtlSuper_PlayStartSound(fighter, slot, 0);
    BtlSuper_Face(fighter, kPitchTarget);
    BtlSuper_SetStartFx(fighter, slot);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    if (fighter->prevAction == kActionWarpAhead)
        BtlChar_SetFlag(fighter, kFlagCamSnaps);
}

void updateQuickFlight(BtlChar *fighter, i32 slot)
{
    const i32 phase = BtlSuper_GetPhase(fighter, slot);
    // Start and launch are cut to a duration of 0.1 each, and the start leads right to the launch,
    // so the charge phase never plays.
    if (phase == kSuperStart || phase == kSuperFire)
        BtlAnim_SetDuration(fighter, 0.1_r);
    if (phase == kSuperStart)
        playTo(fighter, slot, kSuperFire);
    endFlightFrame(fighter, playFlight(fighter, slot));
    BtlChar_SetFlag(fighter, kFlagQuickTechnique);
}

} // namespace

void BtlAct_SuperRushFlyHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr BtlSuperHandler kHandler = {beginFlight, updateFlight, decideFlight};
    BtlSuper_Handle(fighter, phase, kHandler);
}

void BtlAct_SuperRushFollowHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr BtlSuperHandler kHandler = {beginQuickFlight, updateQuickFlight, decideFlight};
    BtlSuper_Handle(fighter, phase, kHandler);
}

// What every ultimate begins with. Its own action waits in the queue.
namespace {

// Works for slot 4 alone and doesn't call BtlSuper_Pay.
void beginUltimate(BtlChar *fighter)
{
    constexpr i32 kMotion = 363, kCut = 3;

    BtlAnim_Play(fighter, kMotion, 0.0_r);
    BtlSuper_Begin(fighter, BtlSuperBlock::kUltimate, 1);
    BtlSuper_PlayStartSound(fighter, BtlSuperBlock::kUltimate, 1);
    BtlSuper_Face(fighter, kPitchLevel);
    BtlSuper_SetClassFlag(fighter, BtlSuperBlock::kUltimate, 1);
    ChrCam_RequestCut(fighter, kOwnCut, kCut);
    BtlChar_ResetLook(fighter);
}

void updateUltimate(BtlChar *fighter)
{
    BtlAnim_Advance(fighter, 0);
    BtlSuper_SetClass(fighter, BtlSuperBlock::kUltimate);
    BtlAct_Move(fighter, kYawKeep, kPitchLevel, kDirAhead, 0.0_r, kTenKmh);
    BtlChar_SetFxBit(fighter, kFxDark);
    BtlSuper_RequestHitStop(fighter, 0);
    // The 2 is the ultimate's distance from the first technique slot, 4 - 2.
    if (BtlAct_GetQueued(fighter) == kActionRepeatSuper + 2) // the ultimate's repeated shots
        BtlChar_SetFlag(fighter, kFlagRepeatPrompt);
    BtlSuper_TakePrompt(fighter);
}

} // namespace

// The ultimate's own action must be in the queue before this one ends, because the last branch
// requests whatever is queued there.
void BtlAct_UltimateStartHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginUltimate(fighter);
    else if (phase == kActUpdate)
        updateUltimate(fighter);
    else if (phase == kActDecide && BtlChar_TestFlag(fighter, kFlagAnimationEnded))
        BtlAct_Request(fighter, BtlAct_GetQueued(fighter));
}
