// Hits that throw a fighter off his feet: bounces, launches, tumbles.
#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/melee/reactions.h"
#include "actions/melee/strikes.h"
#include "actions/melee/surfaces.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/hits/responses.h"

namespace {

// Words of a bounce's and a launch's work.
enum Word { kFromBehind, kBounced, kMashRate = 6 };

// Adds a half turn and wraps, so that repeated turns don't let the angle grow.
void turnAround(Real *yaw)
{
    *yaw = BtlUtil_WrapAngle(*yaw + kPi);
}

// He is thrown away from the blow without being turned: struck from behind he moves ahead,
// otherwise backwards. kFromBehind must be set on entering, before the first update.
i32 directionOf(const BtlChar *fighter)
{
    return fighter->actionLocals[kFromBehind] ? kDirAhead : kDirBack;
}

constexpr i32 kBounce = 220, kBounceEnds = 221;

// Plays 220, then 221, and then sets kBounced. That word is the signal for the handler's decide
// phase to call endBounce.
void updateBounce(BtlChar *fighter)
{
    BtlReact_UpdateMashRate(fighter, &fighter->actionReals[kMashRate], true);
    if (fighter->animation == kBounce)
        BtlAnim_AdvanceThen(fighter, 0, kBounceEnds, 0.0_r);
    else if (BtlAnim_Advance(fighter, 0))
        fighter->actionLocals[kBounced] = 1;
    BtlAct_Move(fighter, kYawKeep, kPitchLevel, directionOf(fighter), Unit_Speed(5.0_r), kTenKmh);
    BtlReact_SetFlags(fighter);
    BtlChar_SetFlag(fighter, kFlagGuarding);
    // On a ring stage this flag marks him as off the floor, and endBounce turns it into a quick
    // recovery or a fall instead of a drop.
    if (BtlChar_IsRingStage() && BtlChar_TestFlag(fighter, kFlagHeldAtFloor))
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
}

// Right is looked at first and wins if both are held; with neither he gets up on the spot.
i32 getUpByInput(const BtlChar *fighter)
{
    if (BtlInput_IsHeld(fighter, kRight))
        return kActionRollRight;
    return BtlInput_IsHeld(fighter, kLeft) ? kActionRollLeft : kActionRecoverGround;
}

// Each path makes a single request: flying first, then no wish to recover, then the recovery
// picked by input.
void endBounce(BtlChar *fighter)
{
    if (BtlChar_TestFlag(fighter, kFlagFlying))
        return BtlAct_Request(fighter, BtlReact_FreeOr(fighter, kActionQuickRecovery, kActionFall));
    if (!BtlReact_WantsToRecover(fighter))
        return BtlAct_Request(fighter, kActionDropDown);
    // After a blow from behind his heading is reversed before the roll or recovery starts from it.
    if (fighter->actionLocals[kFromBehind])
        turnAround(&fighter->pose.headingYaw);
    BtlAct_Request(fighter, getUpByInput(fighter));
}

} // namespace

void BtlAct_GroundBounceHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        fighter->actionLocals[kFromBehind] = BtlAct_IsAirMotion(fighter, 1);
        BtlAnim_Play(fighter, kBounce, 0.0_r);
        fighter->actionReals[kMashRate] = 2.0_r;
    } else if (phase == kActUpdate) {
        updateBounce(fighter);
    } else if (phase == kActDecide) {
        // Runs before endBounce, so a request from here comes ahead of the one that ends the
        // bounce.
        BtlReact_Decide(fighter, kMayBurst);
        if (fighter->actionLocals[kBounced])
            endBounce(fighter);
    }
}

namespace {

constexpr i32 kRisesUp = 218, kFallsDown = 219;

void beginLaunch(BtlChar *fighter)
{
    fighter->actionLocals[kFromBehind] = BtlAct_IsAirMotion(fighter, 1);
    BtlAnim_Play(fighter, kRisesUp, 0.0_r);
    // Negative is upwards. The strength scales the speed between 0.7 and 1.0 for values from 0 to
    // 1: 0.5 gives 0.85, which is 102 of the 120.
    fighter->pose.verticalSpeed = (fighter->reactStrength * 0.3_r + 0.7_r) * -Unit_Speed(120.0_r);
    BtlChar_ClearFlag(fighter, kFlagFlying);
}

void updateLaunch(BtlChar *fighter)
{
    BtlMove_Fall(fighter);
    BtlAnim_AdvanceLoop(fighter, 0);
    // Read after BtlMove_Fall has worked on the speed. Above 0 he is past the top, and the falling
    // motion also opens the landing and wall checks in decideInLaunch.
    if (fighter->animation == kRisesUp && fighter->pose.verticalSpeed > 0.0_r)
        BtlAnim_Request(fighter, kFallsDown, 0.4_r);
    BtlMove_Step(fighter, kYawKeep, kPitchLevel, directionOf(fighter), Unit_Speed(100.0_r), kTenKmh);
    BtlReact_SetFlags(fighter);
    BtlChar_SetFxBit(fighter, kFxCharacterEnd);
}

// On a ring stage with ground at -10 or more, he lands just when he is ringed out, and otherwise
// nothing is requested. With ground at -30, or on another stage, he lands as usual and may
// recover.
void landLaunched(BtlChar *fighter)
{
    constexpr Real kFloor = -10.0_r; // of the stages that hold everybody

    if (BtlChar_IsRingStage() && fighter->pose.groundHeight >= kFloor) {
        if (BtlChar_TestFlag(fighter, kFlagRingOut))
            BtlAct_Request(fighter, kActionHitGround);
        return;
    }
    BtlAct_Request(fighter, kActionHitGround);
    if (BtlReact_WantsToRecover(fighter))
        BtlAct_Request(fighter, BtlParam_CanFly(fighter) ? kActionRecoverAir : kActionRecoverGround);
}

// An elastic wall comes first, whichever way he flies. Otherwise a fighter struck from behind is
// treated as landing, and the rest crash, with a recovery from the wall if he wants one.
void hitWall(BtlChar *fighter)
{
    if (BtlSurface_IsElastic(fighter))
        return BtlAct_Request(fighter, BtlReact_FreeOr(fighter, kActionWallBounce, kActionWallCrash));
    if (fighter->actionLocals[kFromBehind])
        return landLaunched(fighter);
    BtlAct_Request(fighter, kActionWallCrash);
    if (BtlReact_WantsToRecover(fighter))
        BtlAct_Request(fighter, kActionRecoverFromWall);
}

// The ground counts as reached with fewer than two frames to go. Water and a surface that holds
// him up are tested even after a landing or a wall.
void decideInFall(BtlChar *fighter)
{
    if (BtlAct_GetFramesToGround(fighter) < 2.0_r || BtlMove_IsHeadingIntoFloor(fighter, kAnyDirection))
        landLaunched(fighter);
    if (BtlMove_IsHeadingIntoWall(fighter, kAnyDirection))
        hitWall(fighter);
    if (BtlChar_TestFlag(fighter, kFlagInWater))
        BtlAct_Request(fighter, BtlAct_GetDownAction(fighter));
    if (BtlSurface_IsHeldUp(fighter))
        BtlAct_Request(fighter, kActionQuickRecovery);
}

void decideInLaunch(BtlChar *fighter)
{
    constexpr i32 kHelplessFrames = 9;

    BtlReact_Decide(fighter, kMayBurst);
    if (fighter->animation == kFallsDown)
        decideInFall(fighter);
    // Frames 0 to 8 give him no way out of his own; from 9 on he may ask, if he is free.
    if (fighter->actionFrame < kHelplessFrames || !BtlChar_IsFree(fighter))
        return;
    if (BtlDecide_Asks(fighter, kAskQuickRecovery))
        BtlAct_Request(fighter, kActionQuickRecovery);
    if (BtlDecide_Asks(fighter, kAskRecoverIntoStance)) {
        // beginLaunch took the flying flag away, so it has to be given back before he goes into
        // the stance.
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
        BtlAct_Request(fighter, kActionComboCounterStance);
    }
}

} // namespace

void BtlAct_LaunchedHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginLaunch(fighter);
    else if (phase == kActUpdate)
        updateLaunch(fighter);
    else if (phase == kActDecide)
        decideInLaunch(fighter);
}

namespace {

void beginTumble(BtlChar *fighter)
{
    const bool isFromBehind = BtlAct_IsAirMotion(fighter, 1);
    BtlPose *pose = &fighter->pose;
    // Returns before the end of the method, so a stiff tumble keeps the flying flag that the other
    // two lose.
    if (fighter->action == kActionStiffTumble)
        return BtlAnim_Play(fighter, isFromBehind ? 381 : 380, 0.0_r);
    if (fighter->action == kActionTurnedTumble) {
        // This tumble has one motion for both sides, so he is turned instead. A half turn of yaw
        // with the pitch negated reverses his heading exactly: yaw 0, pitch 20 becomes yaw 180,
        // pitch -20.
        if (isFromBehind) {
            turnAround(&pose->rotation.y);
            turnAround(&pose->headingYaw);
            pose->headingPitch = -pose->headingPitch;
        }
        BtlAnim_Play(fighter, 197, 0.0_r);
    } else {
        BtlAnim_Play(fighter, isFromBehind ? 188 : 187, 0.0_r);
    }
    BtlChar_ClearFlag(fighter, kFlagFlying);
}

void updateTumble(BtlChar *fighter)
{
    constexpr Real kNearGround = 10.0_r;

    BtlAnim_Advance(fighter, 0);
    const Real speed = fighter->action == kActionStiffTumble ? 0.0_r : Unit_Speed(50.0_r);
    BtlMove_Step(fighter, kYawKeep, kPitchKeep, BtlReact_GetFlightDirection(fighter), speed, kTenKmh);
    // At a height of 10 or less he drops to the ground; higher up his vertical speed is braked, so
    // the tumble stays level.
    if (BtlAct_GetHeight(fighter) <= kNearGround)
        BtlMove_Fall(fighter);
    else
        BtlMove_BrakeVertical(fighter);
    BtlReact_SetFlags(fighter);
    BtlChar_SetFxBit(fighter, kFxCharacterEnd);
}

// The normal end is requested first and a recovery after it. Up wins over down if both are held;
// with neither, no recovery is asked for.
void endTumble(BtlChar *fighter)
{
    const bool isGrounded = BtlChar_TestFlag(fighter, kFlagGrounded);
    BtlAct_Request(fighter, isGrounded ? kActionDropDown : kActionFall);
    // In the air over a ring stage a free fighter gets the quick recovery without any input.
    if (!isGrounded && BtlChar_IsRingStage() && BtlChar_IsFree(fighter))
        BtlAct_Request(fighter, kActionQuickRecovery);
    if (!BtlReact_MayRecover(fighter))
        return;
    if (BtlInput_IsHeld(fighter, kUp)) {
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
        BtlAct_Request(fighter, kActionRecoverGround + 1);
    } else if (BtlInput_IsHeld(fighter, kDown)) {
        BtlAct_Request(fighter, isGrounded ? kActionRecoverGround : kActionQuickRecovery);
    }
}

void decideInTumble(BtlChar *fighter)
{
    // Noted in each frame in which he may recover, though the input itself isn't read until
    // endTumble.
    if (BtlReact_MayRecover(fighter)) {
        BtlColl_AddActionBit(fighter, kActionRecoverGround);
        BtlColl_AddActionBit(fighter, kActionRecoverGround + 1);
    }
    if (BtlChar_IsFree(fighter))
        BtlReact_Decide(fighter, kMayBurst);
    // Off the ground the tumble is cut short once past 0.7, at 0.75 for instance; on the ground it
    // plays to its end.
    const bool floats = BtlAnim_GetProgress(fighter) > 0.7_r && !BtlChar_TestFlag(fighter, kFlagGrounded);
    if (floats || BtlChar_TestFlag(fighter, kFlagAnimationEnded))
        endTumble(fighter);
}

} // namespace

void BtlAct_TumbleHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginTumble(fighter);
    else if (phase == kActUpdate)
        updateTumble(fighter);
    else if (phase == kActDecide)
        decideInTumble(fighter);
}
