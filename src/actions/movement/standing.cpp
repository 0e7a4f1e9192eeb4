// Standing, hovering, sinking. Here begins most of what a fighter does.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/movement/moves.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"

namespace {

// Some are so weak then that nobody grabs them.
void showWeakness(BtlChar *fighter)
{
    BtlActMove_ShowDanger(fighter);
    // Both are needed, the danger shown on the active member's gauge and the fighter's own
    // parameter. stand() reads the flag after this call.
    if (BtlMember_GetActiveGauge(fighter)->dangerShown && BtlParam_GetFlags(fighter) & BtlParamBlock::kBreaksDown)
        BtlChar_SetFlag(fighter, kFlagNotGrabbable);
}

void stand(BtlChar *fighter)
{
    BtlActMove_FindGround(fighter);
    BtlAnim_AdvanceLoop(fighter, 0);
    // Cleared before the step below, which would otherwise carry him on into the opponent.
    if (BtlMove_IsBlockedByOpponent(fighter))
        fighter->pose.forwardSpeed = 0.0_r;
    BtlMove_Step(fighter, kYawKeep, kPitchKeep, kDirKeep, 0.0_r, kTenKmh);
    // One who hangs in the air gets a vertical move of his own, as gravity would pull him down.
    if (fighter->animation == kHangsInAir)
        BtlMove_MoveVertical(fighter, kTenKmh, kTenKmh);
    else
        BtlMove_ApplyGravity(fighter);
    BtlChar_SetFlags(fighter, {kFlagCamSteered, kFlagBobs});
    showWeakness(fighter);
    const i32 idle = BtlAct_GetIdleMotion(fighter);
    // The idle motion may change while he stands, so it is asked for in each update. The
    // comparison keeps a running one from being requested again.
    if (fighter->animation != idle)
        BtlAnim_Request(fighter, idle, kBlend);
    // Has to come after showWeakness, which may set this flag in the same update.
    if (!BtlChar_TestFlag(fighter, kFlagNotGrabbable))
        BtlChar_SetLookEnabled(fighter, 1);
}

void decide(BtlChar *fighter)
{
    BtlDecide_Main(fighter, kMayMoveOn | kMayStepNear | kMayStepInNear | kMayVanishBehind | kMayGuard | kMayTechnique |
                                kMaySearch | kMaySwitch | kMaySkill | kMayReflect | kMayVanishDash);
    // Both buttons together steal gauge. Clearing the queue keeps BtlDecide_Follow from taking up
    // what was queued before this point.
    if (BtlInput_IsHeld(fighter, button(kButtonSearch)) && BtlInput_IsHeld(fighter, button(kButtonGuard))) {
        BtlAct_Request(fighter, kActionStealGauge);
        BtlAct_ClearQueue(fighter);
    }
    BtlDecide_Attack(fighter, kMayRush | kMaySmash | kMayKiBlast | kMayChargedKiBlast | kMayGrabNear |
                                  kMayDashGrabNear | kMayCounterStance | kMayFinish4);
    BtlDecide_Common(fighter, kMayAllCommon);
    BtlDecide_Follow(fighter);
}

} // namespace

void BtlAct_NeutralHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        // Done before the idle motion is chosen, so that one who hovers just above the ground
        // counts as standing there.
        if (BtlAct_GetHeight(fighter) < Unit_Speed(5.0_r))
            BtlChar_ClearFlag(fighter, kFlagFlying);
        BtlAnim_Play(fighter, BtlAct_GetIdleMotion(fighter), kBlend);
    } else if (phase == kActUpdate) {
        stand(fighter);
    } else if (phase == kActDecide) {
        decide(fighter);
    }
}

// Plays the idle motion a single time and then goes to neutral. It has no decide phase, so the
// buttons don't cut it short from here.
void BtlAct_IdleOnceHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        BtlAnim_Play(fighter, BtlAct_GetIdleMotion(fighter), kBlend);
    } else if (phase == kActUpdate) {
        BtlAnim_SetDuration(fighter, 1.0_r);
        BtlAct_PlayThen(fighter, kActionNeutral);
        BtlAct_Brake(fighter);
        BtlChar_SetFlag(fighter, kFlagBobs);
        showWeakness(fighter);
    }
}
