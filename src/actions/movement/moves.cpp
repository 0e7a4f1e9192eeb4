/*
 * Gives standing, moving and flying fighters their shared behaviour: the idle motion, landing
 * effects, leaning, steering by the stick and warps beside the target. Most of it is chosen from
 * the fighter's flags for flying, water and ground, together with whether he is able to fly.
 * Steering and warping follow one order, in which the heading is turned first and the direction of
 * movement is taken from it afterwards. A warp also stops him, and leaves him in place when he has
 * no sight of the target.
 */
#include "actions/movement/moves.h"

#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/vibration.h"
#include "core/math/library.h"

static bool isInDanger(const BtlChar *fighter)
{
    return BtlMember_GetActiveGauge(fighter)->dangerShown;
}

// He is in the air, outside water and unable to fly by himself. Settling and the idle motion both
// treat this case apart.
bool BtlActMove_HangsInAir(const BtlChar *fighter)
{
    return BtlChar_TestFlag(fighter, kFlagFlying) && !BtlChar_TestFlag(fighter, kFlagInWater) &&
           !BtlParam_CanFly(fighter);
}

constexpr i32 kStands = 0, kHovers = 38; // the next ones are those of a hurt fighter

i32 BtlActMove_GetStance(const BtlChar *fighter)
{
    return BtlChar_TestFlag(fighter, kFlagFlying) ? kHovers : kStands;
}

// The hurt variants, 1 and 39, don't count as a stance here.
bool BtlActMove_IsInStance(const BtlChar *fighter)
{
    return fighter->animation == kStands || fighter->animation == kHovers;
}

i32 BtlAct_GetIdleMotion(const BtlChar *fighter)
{
    // The bool is added to the motion's number: standing gives 0 or 1, hovering 38 or 39. Hanging
    // in the air is tested first and has no hurt variant.
    return BtlActMove_HangsInAir(fighter) ? kHangsInAir : BtlActMove_GetStance(fighter) + isInDanger(fighter);
}

static void shakeGround(BtlChar *fighter)
{
    BtlAct_ShakeNear(fighter, 3.0_r, 0.3_r, 0.8_r, 0.1_r);
    BtlCharSnd_PlayCommon(fighter, kCommonHeavyLanding);
    BtlChar_SetFxBit(fighter, kFxLands);
}

void BtlAct_PlayLandFx(BtlChar *fighter, i32 soft)
{
    constexpr i32 kSound = 51, kSoftSound = 48, kOtherSound = 11;

    // Giants shake the ground and are done, whether the landing is soft or not.
    if (BtlParam_GetBodyType(fighter) == BtlParamBlock::kGiant)
        return shakeGround(fighter);
    const bool isOther = BtlParam_GetFlags(fighter) & BtlParamBlock::kOtherEventSounds;
    // The flag for other sounds goes before softness, so such a fighter sounds the same on any
    // landing.
    BtlCharSnd_PlayCommon(fighter, isOther ? kOtherSound : soft ? kSoftSound : kSound);
    BtlChar_SetFxBit(fighter, kFxSteps);
}

void BtlActMove_Settle(BtlChar *fighter)
{
    if (BtlActMove_HangsInAir(fighter))
        BtlMove_MoveVertical(fighter, kTenKmh, kTenKmh);
    else
        BtlMove_ApplyGravity(fighter);
}

void BtlActMove_FindGround(BtlChar *fighter)
{
    if (BtlChar_TestFlag(fighter, kFlagGrounded))
        BtlChar_ClearFlag(fighter, kFlagFlying);
    else
        BtlAct_Swim(fighter);
}

void BtlActMove_ShowDanger(BtlChar *fighter)
{
    if (isInDanger(fighter))
        BtlChar_SetFlag(fighter, kFlagHurtLook);
}

void BtlActMove_ShowFlight(BtlChar *fighter, Real inner, Real outer)
{
    BtlMove_RequestOrbit(fighter, inner, outer);
    BtlChar_SetFxBit(fighter, kFxCharacter);
    BtlActMove_ShowDanger(fighter);
}

Real BtlActMove_GetSpeed(const BtlChar *fighter, i32 index)
{
    // The flag adds 1 under water, so the index given must have its underwater speed right behind
    // it.
    return BtlMoveParam_GetSpeed(fighter, index + BtlChar_TestFlag(fighter, kFlagInWater));
}

void BtlActMove_LeanAside(BtlChar *fighter, Real side, i32 positive, i32 negative)
{
    // The side's size is the weight and its sign picks the motion: -0.4 plays the negative one at
    // 0.4. A side of 0 also picks the negative one, but with no weight.
    BtlAnim_SetSubWeight(fighter, Port_fabsf(side));
    BtlAnim_PlaySub(fighter, side > 0.0_r ? positive : negative);
}

void BtlActMove_LeanToTarget(BtlChar *fighter, Real share)
{
    const Real ahead = Port_cosf(BtlOpp_GetYawFromFacing(fighter));
    // The cosine weakens the lean as the target moves aside: at 60 degrees half is left. At 90
    // degrees or more the lean isn't set at all.
    if (ahead > 0.0_r)
        BtlMove_SetLeanX(fighter, share * ahead * fighter->pose.headingPitch);
}

void BtlActMove_Steer(BtlChar *fighter, Real turn, i32 pitch, Real pitchTurn, Real speed, Real acceleration)
{
    BtlMove_TurnYaw(fighter, kYawStick, turn);
    BtlMove_TurnPitch(fighter, pitch, pitchTurn);
    BtlMove_TurnModelYaw(fighter, kPi * 0.2_r, 0.3_r);
    BtlMove_SetDirection(fighter, kDirAheadPitched);
    BtlMove_Advance(fighter, speed, acceleration);
}

void BtlActMove_TurnToStick(BtlChar *fighter)
{
    BtlMove_TurnYaw(fighter, kYawStick, kPi);
}

// Called after the warp, because the turn to the target has to start from the new place. The large
// limits and the full model share let him arrive already facing it.
static void appear(BtlChar *fighter)
{
    BtlMove_TurnYaw(fighter, kYawTarget, kPi);
    BtlMove_TurnPitch(fighter, kPitchTarget, kPi);
    BtlMove_TurnModelYaw(fighter, kPi, 1.0_r);
    BtlMove_SetDirection(fighter, kDirAheadPitched);
    BtlChar_SetFlags(fighter, {kFlagPlaced, kFlagVanished, kFlagCamFrozen, kFlagUnmeasured});
}

void BtlActMove_WarpBehind(BtlChar *fighter)
{
    // He is stopped even when the lack of sight then cancels the warp.
    fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
    if (BtlChar_TestFlag(fighter, kFlagNoSight))
        return;
    BtlMove_WarpBehindOpponent(fighter, 0.0_r);
    appear(fighter);
}

void BtlActMove_WarpAhead(BtlChar *fighter, Real frames)
{
    fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
    if (BtlChar_TestFlag(fighter, kFlagNoSight))
        return;
    BtlMove_WarpAheadOfOpponent(fighter, frames);
    appear(fighter);
}
