// How a fighter catches himself while a blow still carries him.
#include "actions/action.h"
#include "actions/handlers.h"
#include "actions/movement/moves.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"

namespace {

struct Recovery {
    i32 motion;
    i32 next;   // action
    bool turns; // to face whoever struck him
};
// One row per action, in the order of the actions from kActionRecoverGround on.
constexpr Recovery kRecoveries[] = {
    {254, kActionNeutral, false},    {254, kActionDash, false},   {255, kActionNeutral, false},
    {257, kActionHomingDash, false}, {256, kActionNeutral, true}, {258, kActionHomingDash, true},
};

const Recovery &recoveryOf(const BtlChar *fighter)
{
    // The action must be one of the six that have a row, since the index isn't checked. A new
    // recovery needs its row at the same place in the order.
    return kRecoveries[fighter->action - kActionRecoverGround];
}

void turnAround(BtlPose *pose)
{
    pose->headingYaw = BtlUtil_WrapAngle(pose->headingYaw + kPi);
}

void begin(BtlChar *fighter)
{
    BtlPose *pose = &fighter->pose;
    // With an air motion and a row that turns, the heading is reversed twice and ends where it
    // was, for example 0, kPi and 0 again. The model is still set to it below.
    if (BtlAct_IsAirMotion(fighter, 0))
        turnAround(pose);
    if (recoveryOf(fighter).turns) {
        pose->forwardSpeed = 0.0_r;
        turnAround(pose);
        pose->rotation.y = pose->headingYaw;
    }
    BtlAnim_Play(fighter, recoveryOf(fighter).motion, 0.0_r);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    BtlMember_SpendKi(fighter, BtlParam_GetRecoverKiCost(fighter), 0);
    BtlCharSnd_PlayCommon(fighter, kCommonRecovery);
}

void recover(BtlChar *fighter)
{
    const i32 next = recoveryOf(fighter).next;
    const bool hasEnded = BtlAnim_Advance(fighter, 0);
    // The recovery into a dash leaves after 40 percent of the motion; the others wait for its end.
    if (hasEnded || (next == kActionDash && BtlAnim_GetProgress(fighter) > 0.4_r))
        BtlAct_Request(fighter, next);
    // Slows the blow's momentum on every update, also the one that requests the next action.
    BtlAct_Brake(fighter);
    BtlAct_Swim(fighter);
}

} // namespace

void BtlAct_RecoverHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        begin(fighter);
    else if (phase == kActUpdate)
        recover(fighter);
    else if (phase == kActLeave)
        BtlChar_SetFlag(fighter, kFlagTakesRootYaw);
}
