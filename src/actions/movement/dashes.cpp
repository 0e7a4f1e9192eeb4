/*
 * Provides the steps that fast flights share, from the burst at the start to paying ki, noticing a
 * stall and coming to rest. The functions keep nothing themselves: all state is in the fighter,
 * and the count of slow frames is in his action's work. BtlDash_End only requests the end motion
 * and halves the speed, so the action must then call BtlDash_PlayEnd in each frame until it leads
 * to neutral.
 */
#include "actions/movement/dashes.h"

#include "actions/action.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/record.h"
#include "battle/fighter/vibration.h"
#include "sys/math/vector.h"

void BtlDash_ShowStart(BtlChar *fighter)
{
    BtlCharSnd_PlayCommon(fighter, BtlParam_GetDashSound(fighter));
    BtlChar_Vibrate(fighter, 0.8_r, 0.3_r);
}

void BtlDash_TakeOff(BtlChar *fighter)
{
    constexpr Real kRaisesDust = 20.0_r;

    BtlChar_SetFlag(fighter, kFlagCamRate20);
    if (BtlAct_GetHeight(fighter) < kRaisesDust)
        BtlChar_SetFxBit(fighter, kFxLands);
}

void BtlDash_Shake(BtlChar *fighter)
{
    BtlChar_SetVibration(fighter, 0.7_r, 0.1_r);
}

void BtlDash_Ram(BtlChar *fighter)
{
    BtlChar_SetFlags(fighter, {kFlagBreaksStage, kFlagDeflectsBalls, kFlagDeflectsOthers});
    BtlChar_SetFxBit(fighter, kFxPowerUp);
}

// Whoever pays nothing would dash on for ever once he is knocked out.
bool BtlDash_SpendKi(BtlChar *fighter, i32 cost)
{
    return BtlMember_SpendKi(fighter, BtlMoveParam_GetKiCost(fighter, cost), 0) || BtlChar_IsDead(fighter);
}

bool BtlDash_IsStalled(BtlChar *fighter, Real speed, i32 frames)
{
    i32 *slow = &fighter->actionLocals[kSlowFrames];
    if (Vec3_Length(&fighter->pose.frameMovement) >= speed) {
        *slow = 0;
        return false;
    }
    // The old count is compared before it grows. With 14 frames allowed, the 16th slow frame in a
    // row is the first to return true.
    return (*slow)++ > frames;
}

void BtlDash_PlayEnd(BtlChar *fighter)
{
    if (!BtlAnim_Advance(fighter, 0))
        return;
    BtlAct_Request(fighter, kActionNeutral);
    fighter->pose.forwardSpeed = 0.0_r;
}

void BtlDash_End(BtlChar *fighter)
{
    BtlAnim_Request(fighter, kDashEnds, 0.0_r);
    fighter->pose.forwardSpeed *= 0.5_r;
}

void BtlDash_StopAtOpponent(BtlChar *fighter)
{
    if (BtlMove_IsBlockedByOpponent(fighter))
        fighter->pose.forwardSpeed = 0.0_r;
}
