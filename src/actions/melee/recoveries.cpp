// Getting up, catching oneself in the air, and bouncing off walls.
#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/handlers.h"
#include "actions/melee/reactions.h"
#include "actions/melee/strikes.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/voices.h"

namespace {

// From kActionGetUp on; the second motion is for one who lies on his face.
constexpr i32 kGetUps[][2] = {{226, 227}, {228, 229}, {230, 231}, {254, 254}, {254, 254}};
// The one way of getting up for which the heading is turned by half a circle before the motion
// starts.
constexpr i32 kRollsTurned = kActionRollAhead;

// Once for each member, while he has his other look.
void shout(BtlChar *fighter)
{
    constexpr i32 kShout = 32, kOtherShout = 33;

    BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    // The mark lies in the member's gauge and not in the fighter, so each member has a shout of
    // his own to spend.
    if (!gauge->variant || gauge->getUpShout)
        return;
    BtlChar_PlayVoice(fighter, BtlChar_FrameMod(2) ? kShout : kOtherShout);
    gauge->getUpShout = 1;
}

void getUp(BtlChar *fighter)
{
    const bool isOnFace = BtlAct_IsAirMotion(fighter, 0);
    if (fighter->action == kRollsTurned)
        fighter->pose.headingYaw = BtlUtil_WrapAngle(fighter->pose.headingYaw + kPi);
    // The row is the distance from kActionGetUp, so this may only run for the five actions that
    // start there. The third of them on his face gives 231; the last two rows have one motion for
    // both cases.
    BtlAnim_Play(fighter, kGetUps[fighter->action - kActionGetUp][isOnFace], kBlend);
    if (fighter->action == kActionGetUp)
        shout(fighter);
    else
        BtlCharSnd_PlayCommon(fighter, kCommonHop);
}

void playToIdle(BtlChar *fighter)
{
    if (BtlAnim_Advance(fighter, 0))
        BtlAct_Request(fighter, BtlAct_GetIdleFollowUp(fighter));
}

} // namespace

void BtlAct_GetUpHandler(BtlChar *fighter, BtlActPhase phase)
{
    // Nothing is decided here in kActDecide: he gets up to the end of the motion, and then
    // playToIdle asks for what follows.
    if (phase == kActEnter) {
        getUp(fighter);
    } else if (phase == kActUpdate) {
        playToIdle(fighter);
        BtlAct_Move(fighter, kYawKeep, kPitchLevel, kDirLevel, 0.0_r, Unit_Speed(5.0_r));
        BtlChar_SetFlag(fighter, kFlagGuarding);
        BtlMove_RequestOrbit(fighter, 20.0_r, 50.0_r);
        BtlAct_Swim(fighter);
    }
}

static void catchHimself(BtlChar *fighter)
{
    constexpr i32 kFront = 234, kBack = 235;

    // Out of a knock back the motion starts without a blend, so that the catch shows at once.
    const Real blend = BtlAct_GetPrev(fighter) == kActionKnockBack ? 0.0_r : kBlend;
    BtlAnim_Play(fighter, BtlAct_IsAirMotion(fighter, 0) ? kBack : kFront, blend);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    BtlCharSnd_PlayCommon(fighter, kCommonRecovery);
    // Which way he faces is read from the flags of the motion itself, not from BtlAct_IsAirMotion,
    // which only chose between the two. A motion on his face turns his back to the target.
    const bool isOnFace = BtlAnim_GetFlags(fighter->animation) & kMotionOnFace;
    if (BtlChar_TestFlag(fighter, kFlagLockedOn))
        BtlMove_TurnYaw(fighter, isOnFace ? kYawFromTarget : kYawTarget, kTwoPi);
}

static void decideAfterRecovery(BtlChar *fighter)
{
    if (BtlAnim_GetProgress(fighter) <= 0.4_r)
        return;
    // New decisions are made only while nothing is queued, so an earlier choice isn't overwritten.
    // Whatever is queued is then requested in the same call, but not before 40% of the motion has
    // played.
    if (!BtlAct_HasQueued(fighter)) {
        BtlDecide_Main(fighter, kMayDashFar | kMayAscend | kMayDescend | kMayHomingDash | kMayFastAscend |
                                    kMayFastDescend | kMayGuard);
        BtlDecide_Attack(fighter, kMayRush | kMaySmash | kMayKiBlast | kMayChargedKiBlast);
        BtlDecide_Common(fighter, kMayCollapse | kMayTire);
    }
    BtlAct_Request(fighter, BtlAct_GetQueued(fighter));
}

void BtlAct_QuickRecoveryHandler(BtlChar *fighter, BtlActPhase phase)
{
    switch (phase) {
    case kActEnter:
        catchHimself(fighter);
        break;
    case kActUpdate:
        playToIdle(fighter);
        BtlAct_Move(fighter, kYawKeep, kPitchLevel, kDirKeep, 0.0_r, Unit_Speed(5.0_r));
        BtlChar_SetFlags(fighter, {kFlagGuarding, kFlagInCombo});
        break;
    case kActDecide:
        decideAfterRecovery(fighter);
        break;
    // Set on leaving, so it holds however the recovery ended, by its own motion or by a decision.
    case kActLeave:
        BtlChar_SetFlag(fighter, kFlagTakesRootYaw);
        break;
    }
}

static i32 afterCrash(const BtlChar *fighter)
{
    // The ground is tested first, so the water only matters to one who isn't grounded.
    if (BtlChar_TestFlag(fighter, kFlagGrounded))
        return kActionDropDown;
    return BtlChar_TestFlag(fighter, kFlagInWater) ? BtlAct_GetDownAction(fighter) : kActionFall;
}

void BtlAct_WallCrashHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kFront = 200, kBack = 201, kSound = 50;

    if (phase == kActEnter) {
        BtlAnim_Play(fighter, BtlAct_IsAirMotion(fighter, 0) ? kBack : kFront, 0.0_r);
        // Catching himself and bouncing set this as a held flag, so the crash has to take it away
        // explicitly.
        BtlChar_ClearFlag(fighter, kFlagFlying);
        BtlStrike_Stop(fighter);
        BtlChar_PlayVoice(fighter, 0);
        BtlCharSnd_PlayCommon(fighter, kSound);
    } else if (phase == kActUpdate) {
        // afterCrash is asked again in each update, so the follow-up fits where he is by then and
        // not where he hit the wall.
        BtlAct_PlayThen(fighter, afterCrash(fighter));
        BtlAct_Move(fighter, kYawKeep, kPitchLevel, kDirLevel, 0.0_r, kTenKmh);
        BtlReact_SetFlags(fighter);
    }
}

static void bounceOff(BtlChar *fighter)
{
    constexpr i32 kFront = 208, kBack = 209, kSound = 9;

    const bool isOnFace = BtlAct_IsAirMotion(fighter, 0);
    BtlAnim_Play(fighter, isOnFace ? kBack : kFront, 0.0_r);
    // A bump into another fighter ends the strike and leaves heading and speed alone. Any other
    // bounce turns him by the stage's centre and gives him a new speed.
    if (fighter->action == kActionFighterBump) {
        BtlStrike_Stop(fighter);
    } else {
        BtlMove_TurnYaw(fighter, isOnFace ? kYawFromCentre : kYawCentre, kTwoPi);
        BtlMove_SetDirection(fighter, kDirAhead);
        fighter->pose.forwardSpeed = Unit_Speed(70.0_r);
    }
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    BtlChar_PlayVoice(fighter, 0);
    BtlCharSnd_PlayStage(fighter, kSound);
}

void BtlAct_BounceHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        bounceOff(fighter);
    } else if (phase == kActUpdate) {
        BtlAct_PlayThen(fighter, kActionNeutral);
        BtlAct_Move(fighter, kYawKeep, kPitchLevel, kDirAhead, 0.0_r, kTenKmh);
        // This also ends the strike's frame, so the handler doesn't call BtlStrike_EndFrame
        // itself.
        BtlReact_SetFlags(fighter);
    }
}
