// Dashes over a short way: a rush at the target, and one on which nobody sees the fighter.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/movement/dashes.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/vibration.h"
#include "core/math/library.h"

namespace {

// Two dashes run here, both as a start motion, a looping flight and an end motion, with the place
// in that sequence read from fighter->animation. The rush steers at the target and flies until the
// opponent blocks it or another action follows. The vanish dash takes its direction once on
// entering, flies hidden and is ended by its frame count or by running into the target. In both,
// the update phase moves the fighter and sets the flags of the frame, while the decide phase
// requests the next motion or action.
enum RushMotion { kRushStarts = 35, kRushes, kRushEnds };

bool vanishes(const BtlChar *fighter)
{
    return BtlParam_GetFlags(fighter) & BtlParamBlock::kRushesUnseen;
}

void beginRush(BtlChar *fighter)
{
    BtlAnim_Play(fighter, kRushStarts, kBlend);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    if (vanishes(fighter))
        BtlChar_SetFxBit(fighter, kFxVanishIntoDash);
    BtlCharSnd_PlayCommon(fighter, vanishes(fighter) ? kCommonVanish : kCommonLeap);
    BtlChar_SetSmallVibration(fighter, 0.2_r);
}

// Asking for the speed also marks an unseen fighter as vanished and makes him ignore hits, so it
// belongs into each update and isn't a mere query.
Real rushSpeed(BtlChar *fighter)
{
    if (!vanishes(fighter))
        return Unit_Speed(180.0_r);
    BtlChar_SetFlag(fighter, kFlagVanished);
    BtlAct_IgnoreHits(fighter);
    // An unseen rush stands still on action frame 0 and goes at 220 from frame 1 on, against 180
    // for a visible one.
    return fighter->actionFrame ? Unit_Speed(220.0_r) : 0.0_r;
}

// The last part of the rush keeps its heading and brakes towards speed 0. Both speeds are cleared
// when the motion is over, so that no rest of the rush is carried into the neutral action.
void endRush(BtlChar *fighter)
{
    BtlAnim_SetDuration(fighter, 0.1_r);
    if (BtlAnim_Advance(fighter, 0)) {
        BtlAct_Request(fighter, kActionNeutral);
        fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
    }
    BtlAct_Move(fighter, kYawKeep, kPitchKeep, kDirAheadPitched, 0.0_r, kTenKmh);
}

void rush(BtlChar *fighter)
{
    // Asked before the branch although the end motion doesn't use the result: an unseen fighter
    // has to stay vanished during that motion too.
    const Real speed = rushSpeed(fighter);
    if (fighter->animation == kRushEnds) {
        endRush(fighter);
    } else {
        if (fighter->animation == kRushes)
            BtlAnim_AdvanceLoop(fighter, 0);
        else
            BtlAnim_AdvanceThen(fighter, 0, kRushes, kBlend);
        // The start motion comes through here as well, so he already flies before the loop begins.
        BtlAct_Move(fighter, kYawTarget, kPitchTarget, kDirAheadPitched, speed, kAtOnce);
    }
    BtlChar_SetFxBit(fighter, kFxBlurRises);
    BtlChar_SetFxBit(fighter, kFxCharacter);
}

void decideInRush(BtlChar *fighter)
{
    // Only the loop is broken off by the opponent; one who is blocked during the start motion
    // plays that to its end first. There is no limit of frames.
    if (fighter->animation == kRushes && BtlMove_IsBlockedByOpponent(fighter))
        BtlAnim_Request(fighter, kRushEnds, 0.0_r);
    if (BtlDecide_QueueAttack(fighter, kActionAfterRushDash))
        BtlDecide_Follow(fighter);
    if (BtlDecide_Asks(fighter, kAskRush))
        BtlAct_Request(fighter, kActionRushRapid);
    if (BtlDecide_Asks(fighter, kAskRushGrab))
        BtlAct_Request(fighter, kActionSteeredGrab);
}

} // namespace

void BtlAct_RushDashHandler(BtlChar *fighter, BtlActPhase phase)
{
    switch (phase) {
    case kActEnter:
        return beginRush(fighter);
    case kActUpdate:
        return rush(fighter);
    case kActDecide:
        return decideInRush(fighter);
    case kActLeave:
        // Done on leaving, so that the unseen fighter reappears whichever action ended the rush.
        if (vanishes(fighter))
            BtlChar_SetFxBit(fighter, kFxAppear);
    }
}

namespace {

enum HiddenMotion { kVanishes = 12, kIsHidden, kAppears };

void beginHidden(BtlChar *fighter)
{
    BtlAnim_Play(fighter, kVanishes, kBlend);
    BtlChar_SetFxBit(fighter, kFxVanishIntoDash);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    BtlCharSnd_PlayCommon(fighter, kCommonVanish);
    // Direction is settled here for the whole dash, because flyHidden keeps yaw and pitch as they
    // are.
    BtlActMove_TurnToStick(fighter);
    BtlMove_TurnPitch(fighter, kPitchTargetByStick, kPi);
    BtlMove_TurnModelYaw(fighter, kPi, 1.0_r);
}

void appear(BtlChar *fighter)
{
    BtlAct_PlayThen(fighter, kActionNeutral);
    if (BtlAnim_IsNew(fighter)) {
        BtlChar_SetFxBit(fighter, kFxAppear);
        // Set only on the first frame of the motion. flyHidden then brakes him from 100 towards 0,
        // since playHidden returns false.
        fighter->pose.forwardSpeed = Unit_Speed(100.0_r);
    }
    BtlDash_StopAtOpponent(fighter);
}

// Returns whether he flies already.
bool playHidden(BtlChar *fighter)
{
    if (fighter->animation == kAppears) {
        appear(fighter);
        return false;
    }
    if (fighter->animation != kVanishes) {
        BtlChar_SetFlag(fighter, kFlagVanished);
        BtlAnim_AdvanceLoop(fighter, 0);
        return true;
    }
    BtlAnim_SetDuration(fighter, 0.05_r);
    BtlAnim_AdvanceThen(fighter, 0, kIsHidden, kBlend);
    // While the vanishing motion still plays, he flies from the frame on which it is no longer
    // new, though kFlagVanished isn't set yet.
    return !BtlAnim_IsNew(fighter);
}

void flyHidden(BtlChar *fighter)
{
    const bool flies = playHidden(fighter);
    if (flies) {
        BtlChar_SetFlags(fighter, {kFlagBreaksStage, kFlagBlowClashes});
        BtlAct_IgnoreHits(fighter);
    }
    BtlAct_Move(fighter, kYawKeep, kPitchKeep, kDirAheadPitched, flies ? Unit_Speed(200.0_r) : 0.0_r,
                flies ? kAtOnce : kTenKmh);
    BtlMove_RequestOrbit(fighter, 50.0_r, 100.0_r);
    BtlChar_SetFlag(fighter, kFlagMaxPowerCostsThrice);
}

bool runsIntoTarget(const BtlChar *fighter)
{
    // Only an opponent within 45 degrees to either side of his facing counts: at 30 degrees he
    // stops, at 60 he goes on past him.
    return BtlMove_IsBlockedByOpponent(fighter) && Port_fabsf(BtlOpp_GetYawFromFacing(fighter)) <= kPi / 4.0_r;
}

void decideHidden(BtlChar *fighter)
{
    constexpr i32 kMostFrames = 12, kMayDashOnAfter = 6;

    // One who ran into the target early may attack out of the appearing motion even before frame
    // 7, since this comes before the return below.
    if (fighter->animation == kAppears) {
        BtlDecide_Attack(fighter, kMayRush | kMaySmash);
        BtlDecide_Follow(fighter);
    } else if (fighter->actionFrame > kMostFrames || runsIntoTarget(fighter)) {
        BtlAnim_Request(fighter, kAppears, kBlend);
    }
    // On frame 6 this still returns; from frame 7 he may go over into another action, and on frame
    // 13 the appearing motion is requested at the latest.
    if (fighter->actionFrame <= kMayDashOnAfter)
        return;
    BtlDecide_Main(fighter, kMayVanishDash);
    BtlDecide_Follow(fighter);
}

} // namespace

void BtlAct_VanishDashHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginHidden(fighter);
    else if (phase == kActUpdate)
        flyHidden(fighter);
    else if (phase == kActDecide)
        decideHidden(fighter);
}
