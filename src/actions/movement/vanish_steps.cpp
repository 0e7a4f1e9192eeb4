// Steps on which nobody can see or hit the fighter. They also save him from attacks that he meets in time.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/movement/moves.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/events.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/vibration.h"
#include "battle/fighter/voices.h"
#include "core/math/library.h"
#include "sys/math/vector.h"

#include <algorithm>

namespace {

// Hides a fighter for a few frames and brings him elsewhere: a vanish step flies there, a vanish
// behind puts him there in one go. Both start with vanish(), which sets the countdown, and wait in
// place until the vanishing motion is over. From then on each update takes one from kFramesLeft,
// and the shared decide() lets him go on when it reaches 0. A dodge sets kIsGone on entering and
// so skips the wait.
constexpr i32 kVanishes = 246; // the motion
constexpr i32 kShout = 29;

// Of the action's work. He appears when two frames are left.
enum Word { kIsGone, kStaysBehind, kFramesLeft };
// The count is compared before it is lowered, so the updates see 7 down to 1: five hidden ones
// from 7 to 3, the appearance at 2 and a last one at 1.
constexpr i32 kFrames = 7, kAppearsAt = 2;

void vanish(BtlChar *fighter)
{
    BtlAnim_Play(fighter, kVanishes, kBlend);
    BtlChar_SetFxBit(fighter, kFxVanish);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    BtlCharSnd_PlayCommon(fighter, kCommonVanish);
    fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
    // Must be set on entering, because decide() takes 0 as the end of the action.
    fighter->actionLocals[kFramesLeft] = kFrames;
}

void waitToVanish(BtlChar *fighter)
{
    // He brakes and turns to the target, but the countdown doesn't run yet.
    BtlAct_Move(fighter, kYawTarget, kPitchLevel, kDirKeep, 0.0_r, kTenKmh);
}

void decide(BtlChar *fighter)
{
    // An attack may be queued while he is still hidden, and the first one stands. It follows only
    // after the countdown.
    if (!BtlAct_HasQueued(fighter))
        BtlDecide_Attack(fighter, kMayRush | kMaySmash);
    if (fighter->actionLocals[kFramesLeft] > 0)
        return;
    BtlAct_Request(fighter, kActionNeutral);
    BtlDecide_Follow(fighter);
}

} // namespace

namespace {

bool dodges(const BtlChar *fighter)
{
    return BtlChar_TestFlag(fighter, kFlagDodgeLeft) || BtlChar_TestFlag(fighter, kFlagDodgeRight) ||
           BtlChar_TestFlag(fighter, kFlagDodgeBack);
}

void beginDodge(BtlChar *fighter)
{
    constexpr u64 kDodged = 0x8000; // of the frame's events

    // Lets step() start the hidden movement in its first update, without waiting for the motion to
    // end.
    fighter->actionLocals[kIsGone] = 1;
    BtlChar_SetFlag(fighter, kFlagDodgePressed);
    BtlEvent_Raise(fighter->actor, kEventDodged);
    BtlChar_SetFrameBits(fighter, kDodged);
    BtlChar_AddStageTimer(2.0_r);
}

bool passesTarget(const BtlChar *fighter)
{
    const bool isAside = fighter->action == kActionVanishLeft || fighter->action == kActionVanishRight;
    // Wrapping keeps a small turn small: 350 degrees against 10 is a turn of 20, not 340. Over 90
    // degrees the target lies behind his heading.
    const Real turn = BtlUtil_WrapAngle(fighter->pose.headingYaw - BtlOpp_GetTargetYaw(fighter));
    return isAside && BtlChar_TestFlag(fighter, kFlagTargetClose) && Port_fabsf(turn) > kHalfPi;
}

void beginStep(BtlChar *fighter)
{
    vanish(fighter);
    // Only a step out of a rush is paid for here. The held flag lasts beyond this call, and step()
    // reads it in the updates that follow.
    if (BtlAct_GetPrev(fighter) == kActionRush) {
        BtlChar_SetHeldFlag(fighter, kFlagVanishesFromRush);
        BtlMember_SpendKi(fighter, BtlParam_GetVanishStepCost(fighter), 0);
    }
    if (dodges(fighter))
        beginDodge(fighter);
    if (passesTarget(fighter))
        BtlChar_PlayVoice(fighter, kShout);
    // Read once on entering and kept, since moveHidden needs it for the whole way.
    fighter->actionLocals[kStaysBehind] = BtlChar_TestFlag(fighter, kFlagDodgeStays);
}

void aim(BtlChar *fighter)
{
    constexpr Vec4 kWays[] = {
        {0.0_r, 0.0_r, -1.0_r, 0.0_r}, {-1.0_r, 0.0_r, 0.0_r, 0.0_r}, {1.0_r, 0.0_r, 0.0_r, 0.0_r}}; // from the target
    Vec4 way;
    if (fighter->action == kActionVanishIn) {
        BtlOpp_GetDelta(fighter, &way);
        Vec3_Normalize(&way, &way);
        // Keeps the climb towards the target and puts the rest of the unit length straight ahead:
        // a y of 0.6 gives a z of 0.8. Rounding may bring y just above 1, and without the lower
        // bound the root would get a negative number.
        way = {0.0_r, way.y, Port_sqrtf(std::max(1.0_r - way.y * way.y, 0.0_r)), 0.0_r};
    } else {
        way = kWays[fighter->action - kActionVanishBack];
    }
    Vec3_Normalize(&way, &way);
    const Real yaw = BtlOpp_GetYaw(fighter), sine = Port_sinf(yaw), cosine = Port_cosf(yaw);
    // Turns the way from the target's frame into the world's. At a yaw of 90 degrees straight
    // ahead, (0, 0, 1), becomes (1, 0, 0).
    fighter->pose.direction = {way.x * cosine + way.z * sine, way.y, -way.x * sine + way.z * cosine, 0.0_r};
}

Real hiddenSpeed(const BtlChar *fighter)
{
    constexpr Real kDodgeSpeed = 18.625_r, kMoves = 6.0_r; // frames

    // A dodge backwards has a fixed speed, whatever the distance to the target.
    if (BtlChar_TestFlag(fighter, kFlagDodgeBack))
        return kDodgeSpeed;
    return BtlAct_ScaleSpeedByDist(fighter, BtlMoveParam_GetSpeed(fighter, BtlMoveParams::kSpeedVanishStep), kPi,
                                   kMoves);
}

void moveHidden(BtlChar *fighter)
{
    i32 *work = fighter->actionLocals;
    // Aims only in the first hidden update, before the count is lowered; afterwards the direction
    // stays, even if the target moves.
    if (work[kFramesLeft] == kFrames)
        aim(fighter);
    const i32 left = work[kFramesLeft]--;
    if (left == kAppearsAt)
        BtlChar_SetFxBit(fighter, kFxAppear);
    BtlAct_Move(fighter, kYawTarget, kPitchLevel, kDirKeep, left > kAppearsAt ? hiddenSpeed(fighter) : 0.0_r, kAtOnce);
    // Adding the target's own movement keeps the step relative to him: if he moves 3 along x in
    // this frame, so does the fighter, on top of the step.
    if (!work[kStaysBehind] && BtlChar_TestFlag(fighter, kFlagLockedOn)) {
        Vec4 movement;
        BtlOpp_GetVelocity(fighter, &movement);
        Vec3_Add(&fighter->pose.position, &fighter->pose.position, &movement);
    }
    BtlChar_SetFlag(fighter, kFlagVanished);
}

void step(BtlChar *fighter)
{
    // The motion is advanced in either case, and once it has ended the word stays set.
    fighter->actionLocals[kIsGone] |= BtlAnim_Advance(fighter, 0);
    if (fighter->actionLocals[kIsGone])
        moveHidden(fighter);
    else
        waitToVanish(fighter);
    BtlMove_RequestOrbit(fighter, 5.0_r, 10.0_r);
    BtlChar_SetFlag(fighter, kFlagRushContinues);
    BtlChar_SetFxBit(fighter, kFxCharacter);
    // Holds for the whole action, also while he still waits to vanish.
    BtlAct_IgnoreHits(fighter);
    if (BtlChar_TestFlag(fighter, kFlagVanishesFromRush))
        BtlChar_SetFlag(fighter, kFlagVanishedFromRush);
}

} // namespace

void BtlAct_VanishStepHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginStep(fighter);
    else if (phase == kActUpdate)
        step(fighter);
    else if (phase == kActDecide)
        decide(fighter);
}

static void warp(BtlChar *fighter)
{
    const i32 left = fighter->actionLocals[kFramesLeft]--;
    // He stands still for the counts 7 to 3 and changes place in a single frame, at 2.
    if (left > kAppearsAt)
        fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
    if (left == kAppearsAt) {
        BtlChar_SetFxBit(fighter, kFxAppear);
        BtlActMove_WarpBehind(fighter);
    }
    BtlChar_SetFlag(fighter, kFlagVanished);
}

void BtlAct_VanishBehindHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        vanish(fighter);
        // Paid on entering, before the warp has happened.
        BtlMember_SpendKi(fighter, BtlParam_GetVanishBehindCost(fighter), 0);
        BtlChar_PlayVoice(fighter, kShout);
        BtlChar_SetSmallVibration(fighter, 0.2_r);
    } else if (phase == kActUpdate) {
        if (BtlAnim_Advance(fighter, 0))
            warp(fighter);
        else
            waitToVanish(fighter);
        BtlAct_IgnoreHits(fighter);
    } else if (phase == kActDecide) {
        decide(fighter);
    }
}
