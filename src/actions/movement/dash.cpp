// The dash that the stick steers. A sharp turn stops it, and whoever dashes on out of that turn grows faster.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/movement/moves.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/hits/techniques.h"
#include "core/math/library.h"

#include <algorithm>

namespace {

enum Motion { kStarts = 12, kDashes = 13, kStops = 14, kTurns = 21 };
enum Word { kTurnAsked, kIsOver }; // of the action's work; the next one belongs to the bombardment

i32 previousAction(BtlChar *fighter)
{
    return KlwBombardment_GetPrevForDashEnter(fighter, KlwGameplay_BombardmentEnabled());
}

void begin(BtlChar *fighter)
{
    constexpr i32 kSound = 30, kSurfaceSound = 35, kWaterSound = 57;

    // These three actions hand him back while he is still flying. The flight loop then just goes
    // on, and the start motion, the sound, the camera flag and the turn to the stick are left out.
    const i32 previous = previousAction(fighter);
    if (previous == kActionDashKiBlast || previous == kActionDashChargedKiBlast || previous == kActionFlightStep) {
        BtlAnim_Play(fighter, kDashes, 0.25_r);
        return;
    }
    BtlAnim_Play(fighter, kStarts, kBlend);
    BtlChar_SetFlag(fighter, kFlagCamRate25);
    BtlActMove_TurnToStick(fighter);
    const bool isAtSurface = BtlChar_TestFlag(fighter, kFlagAtWaterSurface);
    const bool isInWater = BtlChar_TestFlag(fighter, kFlagInWater);
    // The surface is asked about first, so its sound wins when both flags are set.
    BtlCharSnd_PlayCommon(fighter, isAtSurface ? kSurfaceSound : isInWater ? kWaterSound : kSound);
}

// What playMotion tells update about this frame: whether the stick still steers him, how far he
// leans forwards, and which two motions lean him aside. A motion of -1 means that he doesn't lean
// aside.
struct Pose {
    bool moves;
    Real lean;                 // forwards, 0 to 1
    i32 leansRight, leansLeft; // motions
};

// Moves the running motion on and returns the pose that goes with it. It also writes the action's
// work, which decide reads: kIsOver when a stop or a turn has played out, and kTurnAsked, which a
// turn clears.
Pose playMotion(BtlChar *fighter)
{
    i32 *work = fighter->actionLocals;
    switch (fighter->animation) {
    case kStarts:
        BtlAnim_AdvanceThen(fighter, 0, kDashes, kBlend);
        // The lean grows with the start motion and shrinks with a stop or a turn. A quarter of the
        // way through it is 0.25 here, but 0.75 in the other two.
        return {true, BtlAnim_GetProgress(fighter), 18, 15};
    case kDashes:
        BtlAnim_AdvanceLoop(fighter, 0);
        return {true, 1.0_r, 19, 16};
    case kStops:
        work[kIsOver] |= BtlAnim_Advance(fighter, 0);
        return {false, 1.0_r - BtlAnim_GetProgress(fighter), 20, 17};
    case kTurns:
        if (BtlAnim_IsNew(fighter) && BtlChar_TestFlag(fighter, kFlagGrounded))
            BtlChar_SetFxBit(fighter, kFxTurns);
        work[kIsOver] |= BtlAnim_Advance(fighter, 0);
        // The turn is running, so the wish kept from the start motion is used up. Left set, it
        // would make decideInDash ask for another turn.
        work[kTurnAsked] = 0;
        return {false, 1.0_r - BtlAnim_GetProgress(fighter), 23, 22};
    }
    // A motion that isn't one of the four is not advanced here. He flies on upright.
    return {true, 0.0_r, -1, -1};
}

void fly(BtlChar *fighter)
{
    const bool isLockedOn = BtlChar_TestFlag(fighter, kFlagLockedOn), flies = BtlChar_TestFlag(fighter, kFlagFlying);
    // A locked-on fighter gets the flag on the ground, and in flight only while no direction is
    // held. Without a lock he doesn't get it here.
    if (isLockedOn && !(flies && BtlInput_IsHeld(fighter, kDirections)))
        BtlChar_SetFlag(fighter, kFlagRunsThrough);
    BtlActMove_Steer(fighter, BtlMoveParam_GetTurnRate(fighter, 0),
                     isLockedOn && flies ? kPitchTargetByStick : kPitchLevel, kPi * 0.05_r,
                     BtlActMove_GetSpeed(fighter, BtlMoveParams::kSpeedDash), kAtOnce);
    BtlMove_ApplyGravity(fighter);
    BtlChar_SetFxBit(fighter, kFxBodyTrails);
    if (BtlChar_TestFlag(fighter, kFlagGrounded))
        BtlChar_SetFxBit(fighter, kFxSlides);
}

void update(BtlChar *fighter)
{
    const Pose pose = playMotion(fighter);
    // The sine gives the side and the amount: 0 at an angle of 0, 0.5 at 30 degrees and 1 at 90,
    // when he flies straight across the screen.
    if (pose.leansRight >= 0 && !(BtlParam_GetFlags(fighter) & BtlParamBlock::kDashesUpright))
        BtlActMove_LeanAside(fighter, Port_sinf(BtlAct_GetRotYRelCam(fighter)), pose.leansRight, pose.leansLeft);
    if (pose.moves)
        fly(fighter);
    else
        BtlAct_Move(fighter, kYawKeep, kPitchLevel, kDirAheadPitched, 0.0_r, kTenKmh);
    BtlActMove_LeanToTarget(fighter, pose.lean);
    BtlChar_SetFlag(fighter, kFlagCamFollowsFacing);
    BtlActMove_ShowFlight(fighter, 50.0_r, 100.0_r);
    BtlAct_Swim(fighter);
    if (BtlChar_IsRingStage() && BtlChar_TestFlag(fighter, kFlagHeldAtFloor))
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
}

void end(BtlChar *fighter)
{
    BtlAct_Request(fighter, kActionNeutral);
    // An action that is queued already is left alone. Moving and falling are only considered while
    // the queue is empty.
    if (!BtlAct_HasQueued(fighter)) {
        BtlDecide_Main(fighter, kMayMove);
        BtlDecide_Common(fighter, kMayFall);
    }
    BtlDecide_Follow(fighter);
}

void decideInDash(BtlChar *fighter)
{
    if (BtlDecide_Asks(fighter, kAskStopDash))
        BtlAnim_Request(fighter, kStops, kBlend);
    if (BtlMove_IsBlockedByOpponent(fighter)) {
        KlwBombardment_RequestContactStop(fighter, KlwGameplay_BombardmentEnabled());
        fighter->pose.forwardSpeed = 0.0_r;
    }
    // The second half of the condition is a turn asked for during the start motion. It had to
    // wait, since only the flight loop can go over into a turn.
    if (BtlDecide_Asks(fighter, kAskTurnDash) || fighter->actionLocals[kTurnAsked])
        BtlAnim_Request(fighter, kTurns, kBlend);
}

// The motion comes from decide and not from the fighter's animation, because the bombardment has a
// say in it.
void decideByMotion(BtlChar *fighter, i32 motion)
{
    constexpr Real kFastest = 1.5_r;

    switch (motion) {
    case kStarts:
        fighter->actionLocals[kTurnAsked] |= BtlDecide_Asks(fighter, kAskTurnDash);
        break;
    case kDashes:
        decideInDash(fighter);
        break;
    case kStops:
        if (BtlMove_IsBlockedByOpponent(fighter))
            fighter->pose.forwardSpeed = 0.0_r;
        BtlDecide_Main(fighter, kMayTransform | kMayFuse);
        break;
    case kTurns:
        // Dashing on counts only in the second half of the turn. Each time it succeeds the boost
        // grows by 0.1 up to the limit: 1.2 becomes 1.3, and 1.45 becomes 1.5.
        if (!BtlAnim_PassedRatio(fighter, 0.5_r) || !BtlDecide_Asks(fighter, kAskDashOn))
            break;
        BtlAct_Request(fighter, kActionDash);
        fighter->pose.dashBoost = std::min(fighter->pose.dashBoost + 0.1_r, kFastest);
        break;
    }
}

void decide(BtlChar *fighter)
{
    // There is no return after this, so the decisions below are made in the last frame too.
    if (fighter->actionLocals[kIsOver])
        end(fighter);
    const i32 motion = KlwBombardment_GetAnimationForDashDecide(fighter, KlwGameplay_BombardmentEnabled());
    decideByMotion(fighter, motion);

    i32 queued = BtlDecide_Main(fighter, kMayDashJump | kMayAscend | kMayDescend | kMayChase | kMayVanishDash);
    // While he stops he can't kick, fire or take a flight step, but the decisions above and below
    // stay open to him.
    if (motion != kStops) {
        if (BtlDecide_Asks(fighter, kAskStrike))
            BtlAct_Request(fighter, kActionFlyingKick);
        queued |= BtlDecide_Attack(fighter, kMayFireDashing);
        if (BtlDecide_Asks(fighter, kAskFlightStep))
            BtlAct_Request(fighter, kActionFlightStep);
    }
    queued |= BtlDecide_Common(fighter, kMayCollapse | kMayTire | kMayStagger);
    // Only the answers of the decision functions count here, not the actions requested directly
    // above.
    if (queued)
        BtlDecide_Follow(fighter);
}

} // namespace

void BtlAct_DashMoveHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        begin(fighter);
    else if (phase == kActUpdate)
        update(fighter);
    else if (phase == kActDecide)
        decide(fighter);
}
