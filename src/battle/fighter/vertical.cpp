/*
 * Moves fighters up and down and works out the speeds for it. Since y grows downwards, positive
 * speeds fall and negative ones rise. Each moving call changes pose.verticalSpeed first and then
 * adds it to the height, so it belongs in a frame once. The two Calc functions run the brake or
 * gravity backwards, frame by frame, to find the speed to start with.
 */
#include "battle/fighter.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "core/math/library.h"

#include <algorithm>

constexpr Real kGravity = Real(0.46296289f);    // 5 km/h a frame
constexpr Real kFastestFall = Real(27.777775f); // 300 km/h
constexpr Real kBrake = Real(0.9259258f);       // 10 km/h
constexpr Real kFarthest = 100000.0_r;          // far outside every stage
constexpr Real kFastestRise = Real(7.4074063f); // 80 km/h

static void moveVertically(BtlChar *fighter)
{
    fighter->pose.position.y += fighter->pose.verticalSpeed;
}

void BtlMove_Fall(BtlChar *fighter)
{
    fighter->pose.verticalSpeed = std::min(fighter->pose.verticalSpeed + kGravity, kFastestFall);
    moveVertically(fighter);
}

void BtlMove_MoveVertical(BtlChar *fighter, Real goal, Real step)
{
    fighter->pose.verticalSpeed = BtlUtil_ApproachF(fighter->pose.verticalSpeed, goal, step);
    moveVertically(fighter);
}

void BtlMove_BrakeVertical(BtlChar *fighter)
{
    BtlMove_MoveVertical(fighter, 0.0_r, kBrake);
}

void BtlMove_ApplyGravity(BtlChar *fighter)
{
    if (BtlChar_TestFlag(fighter, kFlagFlying))
        BtlMove_BrakeVertical(fighter);
    else
        BtlMove_Fall(fighter);
}

// The speed that the brake uses up just at the goal.
Real BtlMove_CalcVerticalSpeed(Real distance, Real base)
{
    // Clamping the distance also bounds the loop, to some 465 rounds.
    Real speed = 0.0_r, left = BtlUtil_ClampF(distance, -kFarthest, kFarthest);
    bool isAhead;
    do {
        isAhead = left > 0.0_r;
        left -= speed;
        speed += isAhead ? kBrake : -kBrake;
    } while (isAhead ? left >= 0.0_r : left <= 0.0_r);
    // The last round overshoots, and its share of one brake step is taken back. For distance 3 the
    // speed reaches 3.70 with left at -2.56, so 0.64 comes off and 3.06 remains.
    const Real lastStep = kBrake * Port_fabsf(left / speed);
    speed -= speed > 0.0_r ? lastStep : -lastStep;
    // Limits both directions, so a far goal isn't reached by this one speed.
    return BtlUtil_ClampF(speed + base, -kFastestRise, kFastestRise);
}

Real BtlMove_CalcJumpSpeed(Real height)
{
    Real speed = 0.0_r, left = std::min(height, kFarthest);
    do {
        left -= speed;
        speed += kGravity;
    } while (left >= 0.0_r);
    // Takes back the overshoot in the same way, then turns the sign, as a jump goes up. Height 1
    // ends at speed 1.39 with left at -0.39, which gives -1.26.
    return -(speed + kGravity * left / speed);
}

void BtlMove_AimVerticalAtOpponent(BtlChar *fighter, i32 leads)
{
    Vec4 target, movement;
    BtlOpp_GetTargetPos(fighter, &target);
    BtlOpp_GetVelocity(fighter, &movement);
    const Real distance = target.y - fighter->pose.position.y + BtlOpp_GetHalfHeightDiff(fighter);
    // With leads, half of the opponent's vertical speed is added, still below the cap.
    fighter->pose.verticalSpeed = BtlMove_CalcVerticalSpeed(distance, leads ? movement.y / 2.0_r : 0.0_r);
}

void BtlMove_BeginRiseToOpponent(BtlChar *fighter)
{
    // Only the first call turns and aims him. While kFlagRisesToOpponent stands, further calls
    // just set the two flags below, which are set without a lock too.
    if (!BtlChar_TestFlag(fighter, kFlagRisesToOpponent) && BtlChar_TestFlag(fighter, kFlagLockedOn)) {
        BtlMove_TurnYaw(fighter, kYawTarget, kPi);
        fighter->pose.headingPitch = fighter->pose.steerPitch = 0.0_r;
        BtlMove_SetDirection(fighter, kDirAhead);
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
        BtlMove_AimVerticalAtOpponent(fighter, 1);
        BtlChar_SetHeldFlag(fighter, kFlagRises);
    }
    BtlChar_SetHeldFlag(fighter, kFlagRiseAsked);
    BtlChar_SetHeldFlag(fighter, kFlagRisesToOpponent);
}
