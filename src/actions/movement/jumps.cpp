// Jumping and falling.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/movement/vertical.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/input.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"

namespace {

// The motions are numbered in a row from 31, so kLands is 34. Putting a name in between would
// shift those after it.
enum Motion { kTakesOff = 31, kRises, kFalls, kLands };

// A jump out of a dash keeps the dash's speed, and is higher.
bool isDashJump(const BtlChar *fighter)
{
    return fighter->action == kActionDashJump || fighter->action == kActionDashAirborne;
}

// The stick's length scales the speed: pushed halfway he gets half of it, and with the stick at
// rest he gets none and goes straight up or down.
Real speed(const BtlChar *fighter)
{
    const i32 speed = isDashJump(fighter) ? BtlMoveParams::kSpeedDash : BtlMoveParams::kSpeedJump;
    return BtlMoveParam_GetSpeed(fighter, speed) * BtlInput_GetStickLength(fighter);
}

// The jump handlers clear kFlagFlying when they begin, so whatever takes him from a jump into
// flight has to set it again.
void flyOn(BtlChar *fighter, i32 action)
{
    BtlAct_Request(fighter, action);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
}

// The ask for rising is passed in because it differs between the take-off and the fall. Sinking
// also needs a fighter who can fly.
void decideToFly(BtlChar *fighter, BtlAsk asksToRise)
{
    if (BtlDecide_Asks(fighter, asksToRise))
        BtlAct_Request(fighter, BtlAct_GetAscendAction(fighter));
    if (BtlParam_CanFly(fighter) && BtlDecide_Asks(fighter, kAskSink))
        BtlAct_Request(fighter, BtlAct_GetDescendAction(fighter));
}

void decideToDash(BtlChar *fighter)
{
    if (BtlDecide_Asks(fighter, kAskDashInAir))
        flyOn(fighter, kActionDash);
}

void decideToStrike(BtlChar *fighter)
{
    if (BtlDecide_Asks(fighter, kAskFlightStep))
        BtlAct_Request(fighter, kActionFlightStepUp);
    if (BtlDecide_Attack(fighter, kMayStrikeInAir))
        BtlDecide_Follow(fighter);
}

} // namespace

namespace {

void beginJump(BtlChar *fighter)
{
    BtlAnim_Play(fighter, kTakesOff, 0.1_r);
    BtlChar_ClearFlag(fighter, kFlagFlying);
    BtlCharSnd_PlayCommon(fighter, kCommonLeap);
    fighter->recoverWindow = 0;
}

void takeOff(BtlChar *fighter)
{
    // Each kind of jump goes on to its own airborne action. That keeps isDashJump true after the
    // change, and with it the dash's speed.
    if (BtlAnim_Advance(fighter, 1))
        BtlAct_Request(fighter, isDashJump(fighter) ? kActionDashAirborne : kActionAirborne);
    // The upward speed is given once, as the motion passes 30 percent, so the frames before it
    // show him crouching for the leap. The bool serves as the index of the height: 1 for a jump
    // out of a dash, 0 for the usual one.
    if (BtlAnim_PassedRatio(fighter, 0.3_r))
        fighter->pose.verticalSpeed = BtlMove_CalcJumpSpeed(BtlMoveParam_GetHeight(fighter, isDashJump(fighter)));
    BtlAct_Move(fighter, kYawStick, kPitchLevel, kDirAheadPitched, speed(fighter), kTenKmh);
    BtlChar_SetFlags(fighter, {kFlagCamSteered, kFlagRunsThrough});
    BtlActMove_ShowFlight(fighter, 20.0_r, 50.0_r);
}

void decideInTakeOff(BtlChar *fighter)
{
    decideToFly(fighter, kAskTakeOff);
    decideToDash(fighter);
    BtlDecide_Main(fighter, kMayChase);
    BtlDecide_Follow(fighter);
    decideToStrike(fighter);
}

} // namespace

void BtlAct_JumpStartHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginJump(fighter);
    else if (phase == kActUpdate)
        takeOff(fighter);
    else if (phase == kActDecide)
        decideInTakeOff(fighter);
}

namespace {

// What playMotion hands to fall: the speed to reach and how fast to get there.
struct Course {
    Real speed, acceleration;
};

Course land(BtlChar *fighter)
{
    BtlAct_PlayThen(fighter, kActionNeutral);
    if (BtlAnim_PassedRatio(fighter, 0.1_r))
        BtlAct_PlayLandFx(fighter, 0);
    return {0.0_r, kTenKmh};
}

Course playMotion(BtlChar *fighter)
{
    if (fighter->animation == kLands)
        return land(fighter);
    BtlAnim_AdvanceLoop(fighter, 0);
    // Upward speed is negative here, so the rise is over once the value reaches zero or more.
    if (fighter->animation == kRises && fighter->pose.verticalSpeed >= 0.0_r)
        BtlAnim_Request(fighter, kFalls, kBlend);
    // Tested in the falling motion alone, so ground close by during the rise can't start a
    // landing.
    if (fighter->animation == kFalls && BtlVertical_ReachesGround(fighter, 3.0_r))
        BtlAnim_Request(fighter, kLands, 0.1_r);
    return {speed(fighter), Unit_Speed(5.0_r)};
}

void fall(BtlChar *fighter)
{
    // Has to come before the steering, which uses the course that belongs to the current motion.
    const Course course = playMotion(fighter);
    BtlActMove_Steer(fighter, BtlMoveParam_GetTurnRate(fighter, 1), kPitchLevel, kPi, course.speed,
                     course.acceleration);
    BtlMove_ApplyGravity(fighter);
    BtlChar_SetFlag(fighter, kFlagRunsThrough);
    BtlActMove_ShowFlight(fighter, 20.0_r, 50.0_r);
}

// The flag for being held at the floor counts on a ring stage alone; the floor limit and water
// count on every stage.
bool isHeld(const BtlChar *fighter)
{
    return BtlChar_TestFlag(fighter, kFlagAtFloorLimit) || BtlChar_TestFlag(fighter, kFlagInWater) ||
           (BtlChar_IsRingStage() && BtlChar_TestFlag(fighter, kFlagHeldAtFloor));
}

void decideInFall(BtlChar *fighter)
{
    // The landing motion allows a new jump but no strike in the air; before it, the reverse holds.
    const bool lands = fighter->animation == kLands;
    if (isHeld(fighter))
        flyOn(fighter, kActionNeutral);
    decideToFly(fighter, kAskRise);
    BtlDecide_Main(fighter, lands ? kMayChase | kMayJump : kMayChase);
    BtlDecide_Follow(fighter);
    decideToDash(fighter);
    if (!lands)
        decideToStrike(fighter);
}

} // namespace

void BtlAct_JumpAirHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        // Entered without upward speed, the action begins with the fall and skips the rise.
        BtlAnim_Play(fighter, fighter->pose.verticalSpeed < 0.0_r ? kRises : kFalls, kBlend);
        BtlChar_ClearFlag(fighter, kFlagFlying);
    } else if (phase == kActUpdate) {
        fall(fighter);
    } else if (phase == kActDecide) {
        decideInFall(fighter);
    }
}
