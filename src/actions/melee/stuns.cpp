// States in which a fighter only waits.
#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/handlers.h"
#include "actions/melee/reactions.h"
#include "actions/melee/strikes.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/record.h"

// The looping motion has no end of its own, so the handlers that use this must test for themselves
// when the state is over.
static void stand(BtlChar *fighter)
{
    BtlAnim_AdvanceLoop(fighter, 0);
    BtlAct_Brake(fighter);
    BtlReact_SetFlags(fighter);
}

void BtlAct_StunHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kReels = 183;

    // The decide phase only reads stunFrames and doesn't count it down. He is let go once it is 0
    // or less.
    if (phase == kActEnter)
        BtlAnim_Play(fighter, kReels, 0.0_r);
    else if (phase == kActUpdate)
        stand(fighter);
    else if (phase == kActDecide && fighter->stunFrames <= 0)
        BtlAct_Request(fighter, BtlAct_GetIdleFollowUp(fighter));
}

void BtlAct_AirStunHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kFront = 210, kBack = 211;

    if (phase == kActEnter) {
        // Chosen once on entry and then looped, even if his position changes during the stun.
        BtlAnim_Play(fighter, BtlAct_IsAirMotion(fighter, 1) ? kBack : kFront, 0.0_r);
    } else if (phase == kActUpdate) {
        BtlAnim_AdvanceLoop(fighter, 0);
        BtlMove_Step(fighter, kYawKeep, kPitchKeep, kDirKeep, 0.0_r, kTenKmh);
        // In water he is given a vertical speed of his own instead of falling.
        if (BtlChar_TestFlag(fighter, kFlagInWater))
            BtlMove_MoveVertical(fighter, Unit_Speed(3.0_r), kTenKmh);
        else
            BtlMove_Fall(fighter);
        BtlReact_SetFlags(fighter);
        BtlChar_SetFlag(fighter, kFlagPassesHeldFloor);
    } else if (phase == kActDecide && fighter->stunFrames <= 0) {
        // He is off the ground, so BtlAct_GetDownAction picks what follows, where the standing
        // stun asks for the idle follow-up.
        BtlAct_Request(fighter, BtlAct_GetDownAction(fighter));
    }
}

// Without ki.
void BtlAct_ExhaustedHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kPants = 212;

    // The state lasts as long as kFlagExhausted is set. The handler only reads that flag, so
    // whoever sets it must also clear it.
    if (phase == kActEnter)
        BtlAnim_Play(fighter, kPants, kBlend);
    else if (phase == kActUpdate)
        stand(fighter);
    else if (phase == kActDecide && !BtlChar_TestFlag(fighter, kFlagExhausted))
        BtlAct_Request(fighter, kActionNeutral);
}

// Knocked out, until another member comes.
void BtlAct_AwaitsMemberHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kFrames = 2; // word of the action's work

    if (phase == kActEnter) {
        BtlAnim_Play(fighter, 0, 0.0_r);
    } else if (phase == kActUpdate) {
        BtlAnim_AdvanceLoop(fighter, 0);
        BtlMove_Step(fighter, kYawKeep, kPitchKeep, kDirKeep, 0.0_r, kTenKmh);
        BtlMove_BrakeVertical(fighter);
        BtlChar_SetFlag(fighter, kFlagVanished);
        // The counter is passed by address and lives in the action's work, so it lasts from frame
        // to frame. This is the only way out that the handler has, as it does nothing in the
        // decide phase.
        if (BtlReact_TickMemberChange(fighter, &fighter->actionLocals[kFrames]))
            BtlAct_Request(fighter, kActionKoSwitchLoad);
    }
}
