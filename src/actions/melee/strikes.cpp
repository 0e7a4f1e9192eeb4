/*
 * Provides the small steps from which the handlers of blows are put together: reading how a blow
 * went, moving and showing it, and choosing what follows. The outcome comes from flags on the
 * fighter. A BtlStrikeCourse is filled by the caller, may be changed by BtlStrike_FollowRise or
 * BtlStrike_FaceStopper, and is then used up by BtlStrike_Move. An offer that succeeds leaves a
 * progress in the kCancelAt word of the action's work, and BtlStrike_Cancel later holds the
 * animation against it, so the offer has to come first and the action must not need that word for
 * anything else by then.
 */
#include "actions/melee/strikes.h"

#include "actions/action.h"
#include "actions/attack_records.h"
#include "actions/decisions.h"
#include "actions/units.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/vibration.h"
#include "battle/fighter/voices.h"

bool BtlStrike_HasHit(const BtlChar *fighter)
{
    return BtlChar_TestFlag(fighter, kFlagAttackHit);
}

bool BtlStrike_HasFailed(const BtlChar *fighter)
{
    return BtlChar_TestFlag(fighter, kFlagAttackMissed) || BtlChar_TestFlag(fighter, kFlagAttackBlocked);
}

bool BtlStrike_IsStopped(const BtlChar *fighter)
{
    // A blow that met a guard stops him as well as one that hit, but a body in his way without
    // either doesn't count.
    return (BtlStrike_HasHit(fighter) || BtlChar_TestFlag(fighter, kFlagAttackBlocked)) &&
           BtlMove_IsBlockedByOpponent(fighter);
}

void BtlStrike_Lunge(BtlChar *fighter)
{
    BtlMove_BeginRiseToOpponent(fighter);
    fighter->pose.forwardSpeed = BtlAtk_GetLaunchSpeed(fighter);
}

void BtlStrike_Stop(BtlChar *fighter)
{
    fighter->pose.forwardSpeed = 0.0_r;
}

void BtlStrike_SlowDown(BtlChar *fighter)
{
    BtlAct_Move(fighter, kYawKeep, kPitchKeep, kDirAheadPitched, 0.0_r, kTenKmh);
}

void BtlStrike_RunOut(BtlChar *fighter)
{
    // The slowing down still runs after a dead stop, since it also makes this frame's move.
    if (BtlMove_IsBlockedByOpponent(fighter))
        BtlStrike_Stop(fighter);
    BtlStrike_SlowDown(fighter);
}

void BtlStrike_EndFrame(BtlChar *fighter)
{
    BtlChar_SetFlag(fighter, kFlagCamNoDrift);
    BtlAct_Swim(fighter);
}

void BtlStrike_ShowCut(BtlChar *fighter, i32 cut)
{
    ChrCam_RequestCut(fighter, kSharedCut, cut);
}

void BtlStrike_ShowCutBySide(BtlChar *fighter, i32 left, i32 right)
{
    // A side angle of exactly 0 counts as right.
    BtlStrike_ShowCut(fighter, fighter->camera.sideAngle < 0.0_r ? left : right);
}

void BtlStrike_Shake(BtlChar *fighter)
{
    BtlChar_Vibrate(fighter, 1.0_r, 0.3_r);
}

void BtlAct_PlayPickedVoice(BtlChar *fighter)
{
    const i32 voice = BtlAtk_GetVoiceKind(fighter);
    // -1 stands for no shout.
    if (voice != -1)
        BtlChar_PlayVoice(fighter, voice);
}

void BtlStrike_FollowRise(const BtlChar *fighter, BtlStrikeCourse *course)
{
    // Without the flag the course stays just as the caller filled it.
    if (!BtlChar_TestFlag(fighter, kFlagRises))
        return;
    course->yaw = kYawTarget;
    // At most 1.8 degrees in a frame, so he comes round to the target slowly.
    course->turn = kPi * 0.01_r;
    course->speed = Unit_Speed(5.0_r);
}

void BtlStrike_FaceStopper(const BtlChar *fighter, BtlStrikeCourse *course)
{
    // Yaw and turn are overwritten in both cases. Once stopped he may turn by kPi, which is enough
    // to face the target within one frame.
    const bool isStopped = BtlStrike_IsStopped(fighter);
    course->yaw = isStopped ? kYawTarget : kYawKeep;
    course->turn = isStopped ? kPi : 0.0_r;
}

void BtlStrike_Move(BtlChar *fighter, const BtlStrikeCourse &course)
{
    BtlMove_TurnYaw(fighter, course.yaw, course.turn);
    BtlMove_TurnPitch(fighter, course.pitch, kPi);
    BtlMove_TurnModelYaw(fighter, kPi * 0.2_r, 0.3_r);
    BtlMove_SetDirection(fighter, course.direction);
    BtlMove_Advance(fighter, course.speed, course.acceleration);
    BtlMove_ApplyGravity(fighter);
    BtlStrike_EndFrame(fighter);
}

void BtlStrike_Offer(BtlChar *fighter, u32 moves, u32 attacks, Real cancelAt)
{
    if (BtlAct_HasQueued(fighter))
        return;
    // Both are worked out before the test, so the attacks are asked for even when a move was
    // accepted. The cancel point is written only on success, and a refused offer leaves the old
    // one standing.
    const bool isMove = BtlDecide_Main(fighter, moves), isAttack = BtlDecide_Attack(fighter, attacks);
    if (isMove || isAttack)
        fighter->actionReals[kCancelAt] = cancelAt;
}

bool BtlStrike_OfferAttack(BtlChar *fighter, i32 attack, Real cancelAt)
{
    if (!BtlDecide_QueueAttack(fighter, attack))
        return false;
    fighter->actionReals[kCancelAt] = cancelAt;
    return true;
}

void BtlStrike_OfferChase(BtlChar *fighter)
{
    if (BtlOpp_GetSeenAction(fighter) == kActionBlowAway)
        BtlStrike_Offer(fighter, 0, kMayFollowDash | kMayFollowVanish, 0.7_r);
}

void BtlStrike_Cancel(BtlChar *fighter)
{
    BtlStrike_CancelFrom(fighter, fighter->actionReals[kCancelAt]);
}

void BtlStrike_CancelFrom(BtlChar *fighter, Real progress)
{
    // The progress must be passed, not just reached: with 0.7, an animation at exactly 0.7 still
    // goes on.
    if (progress < BtlAnim_GetProgress(fighter))
        BtlAct_Request(fighter, BtlAct_GetQueued(fighter));
}

void BtlAct_CancelOnGuardCrush(BtlChar *fighter, Real progress)
{
    if (!BtlChar_TestFlag(fighter, kFlagAttackBlocked) || BtlOpp_GetSeenAction(fighter) != kActionGuardCrushed)
        return;
    // A rush is asked for only if the player has queued nothing himself. The caller's progress
    // decides when it starts, and the kCancelAt word is left alone.
    if (!BtlAct_HasQueued(fighter))
        BtlDecide_Attack(fighter, kMayRush);
    BtlStrike_CancelFrom(fighter, progress);
}
