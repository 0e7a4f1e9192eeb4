// Poses that the story lets a fighter hold while his target does something.
#include "actions/action.h"
#include "actions/handlers.h"
#include "actions/units.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"

static bool isHigh(const BtlChar *fighter)
{
    return BtlAct_GetHeight(fighter) > 5.0_r;
}

static void begin(BtlChar *fighter)
{
    struct Pose {
        i32 onGround, inAir; // motions
    };
    constexpr Pose kPoses[] = {{0, 38}, {1, 39}, {406, 406}, {379, 379}};

    const Pose &pose = kPoses[fighter->action - kActionWait];
    BtlAnim_Play(fighter, isHigh(fighter) ? pose.inAir : pose.onGround, kBlend);
    BtlChar_SetHeldFlag(fighter, kFlagLockedOn);
    BtlChar_SetFlag(fighter, kFlagRestartsBob);
    fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
    BtlMove_TurnYaw(fighter, kYawTarget, kPi);
    BtlMove_TurnPitch(fighter, kPitchLevel, kPi);
    BtlMove_TurnModelYaw(fighter, kPi, 1.0_r);
}

static void update(BtlChar *fighter)
{
    BtlAnim_AdvanceLoop(fighter, 0);
    BtlMove_Step(fighter, kYawKeep, kPitchKeep, kDirKeep, 0.0_r, kTenKmh);
    BtlMove_BrakeVertical(fighter);
    BtlChar_SetFlag(fighter, kFlagNoDodge);
    BtlChar_SetFxBit(fighter, isHigh(fighter) ? kFxCharacter : kFxCharacterEnd);
}

// His target may have ended, or not be able to begin. Who has yet to get up still will, unless both wait for each
// other.
static bool isOver(BtlChar *fighter)
{
    constexpr i32 kPatience = 60;

    const bool hasEnded =
        BtlChar_IsFlagDropped(fighter, kFlagTargetInTechnique) || BtlChar_IsFlagDropped(fighter, kFlagTargetInSkill);
    const bool isBusy =
        BtlChar_TestFlag(fighter, kFlagTargetInTechnique) || BtlChar_TestFlag(fighter, kFlagTargetInSkill);
    const bool willBegin =
        BtlChar_TestFlag(BtlOpp_Get(fighter), kFlagTechUsed) && !BtlChar_TestFlag(fighter, kFlagTechUsed);
    i32 *frames = &fighter->actionLocals[0]; // for which he has waited in vain
    *frames = isBusy || willBegin ? 0 : *frames + 1;
    return hasEnded || *frames > kPatience;
}

void BtlAct_WaitHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        begin(fighter);
    else if (phase == kActUpdate)
        update(fighter);
    else if (phase == kActDecide && isOver(fighter))
        BtlAct_Request(fighter, kActionNeutral);
}
