// Hits that drive a fighter far away: sliding, and flying until something stops him.
#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/melee/reactions.h"
#include "actions/melee/strikes.h"
#include "actions/melee/surfaces.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/vibration.h"
#include "battle/hits/responses.h"
#include "battle/tag/relay.h"
#include "core/math/library.h"
#include "sys/math/vector.h"

namespace {

// Words of the action's work.
enum Word { kState, kFramesLeft = 2, kMashes = 3, kSpin = 6 };
// Bits that share the kState word. The kind of flight gives some of them, and coming from a throw
// adds kThrown.
enum State { kThrown = 1, kLeans = 2, kSpins = 4, kStopsAtFloor = 8 };

// On the stages with a ring he flies less far the healthier he is.
i32 lengthOf(const BtlChar *fighter, i32 frames)
{
    // With a health ratio of 0.25, 50 frames become 37, as 37.5 is cut off. At full health it is
    // 0, and the count has run out from the start.
    return BtlChar_IsRingStage() ? i32((1.0_r - BtlMember_GetHealthRatio(fighter)) * Real(frames)) : frames;
}

void fly(BtlChar *fighter, Real speed)
{
    BtlMove_Step(fighter, kYawKeep, kPitchKeep, BtlReact_GetFlightDirection(fighter), speed, kAtOnce);
}

void deflect(BtlChar *fighter)
{
    if (fighter->actionFrame > 0)
        BtlMove_DeflectAtStageLimit(fighter, BtlAct_IsAirMotion(fighter, 0));
}

void showFlight(BtlChar *fighter)
{
    BtlReact_SetFlags(fighter);
    BtlChar_SetFlag(fighter, kFlagNoLockOn);
    BtlChar_SetFxBit(fighter, kFxCharacterEnd);
    if (fighter->actionLocals[kState] & kThrown)
        BtlChar_SetFlag(fighter, kFlagFliesFromThrow);
}

// The three motions of a side follow each other in the order of SlideStage: 189 to 191 and 192 to
// 194. Code here steps on with animation + 1 and depends on that.
constexpr i32 kSlideFront = 189, kSlideBack = 192; // each with three motions
enum SlideStage { kSlideStarts, kSlides, kSlideEnds };

void beginSlide(BtlChar *fighter)
{
    constexpr Real kLongest = 15.0_r;

    BtlAnim_Play(fighter, BtlAct_IsAirMotion(fighter, 1) ? kSlideBack : kSlideFront, 0.0_r);
    // A strength of 1 slides for 15 frames and one of 0.5 for 7, before a stage with a ring
    // shortens it.
    fighter->actionLocals[kFramesLeft] = lengthOf(fighter, i32(fighter->reactStrength * kLongest));
    fighter->pose.verticalSpeed = 0.0_r;
    BtlChar_ClearFlag(fighter, kFlagFlying);
    if (BtlReact_CameFromThrow(fighter))
        fighter->actionLocals[kState] = kThrown;
}

void slide(BtlChar *fighter)
{
    i32 *left = &fighter->actionLocals[kFramesLeft];
    BtlAnim_AdvanceLoop(fighter, 0);
    if (*left > 0) {
        --*left;
    } else {
        // The end motion of the same side comes next: 190 leads to 191, 193 to 194. The recovery
        // below can be requested in the same frame.
        BtlAnim_Request(fighter, fighter->animation + 1, 0.0_r);
        // Elsewhere he must hold a direction to recover early; on a stage with a ring he does so
        // without any input.
        if (BtlChar_IsFree(fighter) && !BtlChar_TestFlag(fighter, kFlagNoWayOut) &&
            (BtlInput_IsHeld(fighter, kDirections) || BtlChar_IsRingStage()))
            BtlAct_Request(fighter, kActionQuickRecovery);
    }
    deflect(fighter);
}

void endSlide(BtlChar *fighter)
{
    constexpr i32 kSound = 2;

    if (BtlAnim_Advance(fighter, 0)) {
        BtlAct_Request(fighter, BtlAct_GetDownAction(fighter));
        BtlCharSnd_PlayStage(fighter, kSound);
    }
    // The ground may have dropped away under the slide. If he is higher above it than his own
    // height once the end motion is past 0.6, he falls instead of lying down in the air.
    if (BtlAct_GetHeight(fighter) > BtlCharApi_GetHeight(fighter->objectId) && BtlAnim_GetProgress(fighter) > 0.6_r)
        BtlAct_Request(fighter, kActionFall);
}

void updateSlide(BtlChar *fighter)
{
    // The remainder by 3 drops the side: motion 193 gives 4 % 3 = 1, which is kSlides, just as 190
    // does.
    const i32 stage = (fighter->animation - kSlideFront) % (kSlideBack - kSlideFront);
    if (stage == kSlideStarts)
        BtlAnim_AdvanceThen(fighter, 0, fighter->animation + 1, 0.0_r);
    else if (stage == kSlides)
        slide(fighter);
    else
        endSlide(fighter);
    const Real speed = Unit_Speed(70.0_r);
    // With a ring the scale runs from 0.5 at full health to 1 at none. A health ratio of 0.5 gives
    // 0.75, or 52.5 km/h.
    const Real scale = BtlChar_IsRingStage() ? (1.0_r - BtlMember_GetHealthRatio(fighter)) * 0.5_r + 0.5_r : 1.0_r;
    fly(fighter, scale * speed);
    BtlMove_BrakeVertical(fighter);
    showFlight(fighter);
}

} // namespace

void BtlAct_KnockBackHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginSlide(fighter);
    else if (phase == kActUpdate)
        updateSlide(fighter);
    else if (phase == kActDecide)
        BtlReact_Decide(fighter, kMayBurst);
}

namespace {

constexpr i32 kWhistle = 72; // a sound

// What sets the kinds of flight apart. The frames are those before a ring stage shortens them, and
// the state holds the starting bits of kState.
struct Flight {
    i32 frames;
    i32 state;
    i32 front, back; // motions
    Real speed;      // km/h
};

// An action that is neither kActionBlowDown nor kActionBlowAway gets the spinning flight, so a new
// action on this handler would fly that way unless it has its own case here.
const Flight &flightOf(const BtlChar *fighter)
{
    static constexpr Flight kFar = {50, kThrown | kLeans, 195, 196, 100.0_r};
    static constexpr Flight kSpinning = {15, kLeans | kSpins, 195, 196, 200.0_r};
    static constexpr Flight kDownwards = {32, kStopsAtFloor, 198, 199, 200.0_r};

    if (fighter->action == kActionBlowDown)
        return kDownwards;
    return fighter->action == kActionBlowAway ? kFar : kSpinning;
}

void beginFlight(BtlChar *fighter)
{
    const Flight &flight = flightOf(fighter);
    fighter->actionLocals[kFramesLeft] = lengthOf(fighter, flight.frames);
    // kActionBlowAway has kThrown from its table entry even when no throw came before. The other
    // kinds get it only from a throw.
    fighter->actionLocals[kState] = flight.state | (BtlReact_CameFromThrow(fighter) ? kThrown : 0);
    if (fighter->action == kActionBlowAway)
        BtlCharSnd_PlayCommon(fighter, kWhistle);
    // Only the thrown motion blends into the flight; after others it starts at once.
    const Real blend = BtlAct_GetPrev(fighter) == kActionThrown ? kBlend : 0.0_r;
    BtlAnim_Play(fighter, BtlAct_IsAirMotion(fighter, 1) ? flight.back : flight.front, blend);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    // Gravity is applied in each update of the flight, so it has to start from no vertical speed,
    // not from what the last action left.
    fighter->pose.verticalSpeed = 0.0_r;
}

void turnInFlight(BtlChar *fighter)
{
    constexpr Real kTurn = Real(0.8377579f); // 48 degrees

    if (fighter->actionLocals[kState] & kLeans)
        BtlMove_SetLeanX(fighter, fighter->pose.headingPitch);
    if (!(fighter->actionLocals[kState] & kSpins))
        return;
    Real *spin = &fighter->actionReals[kSpin];
    *spin = BtlUtil_WrapAngle(*spin + kTurn);
    BtlMove_SetLeanZ(fighter, *spin);
}

void updateFlight(BtlChar *fighter)
{
    BtlAnim_AdvanceLoop(fighter, 0);
    // The count is tested before it drops, so 15 frames give 15 updates of flight and the request
    // comes in the 16th. The count then goes below zero, and the request is repeated while this
    // action lasts.
    if (fighter->actionLocals[kFramesLeft]-- <= 0) {
        const bool recovers = BtlChar_IsRingStage() && BtlChar_IsFree(fighter);
        BtlAct_Request(fighter, recovers ? kActionQuickRecovery : kActionFall);
    }
    deflect(fighter);
    // On a stage with a ring each kind of flight has the same speed, and the speed of the table is
    // not used.
    fly(fighter, Unit_Speed(BtlChar_IsRingStage() ? 100.0_r : flightOf(fighter).speed));
    BtlMove_ApplyGravity(fighter);
    showFlight(fighter);
    BtlChar_SetFlags(fighter, {kFlagImpactBreaksStage, kFlagPassesHeldFloor});
    turnInFlight(fighter);
}

// Recovery can be asked for from frame 9 on and only with enough ki for it. The ki is tested here
// but not spent. It runs before the tests for floor and wall, so that a wish made in the frame of
// the impact is already flagged.
void askForRecovery(BtlChar *fighter)
{
    constexpr i32 kHelplessFrames = 8;

    if (!BtlReact_MayRecover(fighter) || fighter->actionFrame <= kHelplessFrames ||
        !BtlMember_HasKi(fighter, BtlParam_GetRecoverKiCost(fighter)))
        return;
    BtlColl_AddActionBit(fighter, kActionRecoverGround);
    BtlColl_AddActionBit(fighter, kActionRecoverWallToTarget);
    if (BtlDecide_Asks(fighter, kAskRecover))
        BtlChar_SetFlag(fighter, kFlagRecovers);
    if (BtlDecide_Asks(fighter, kAskRecoverToTarget))
        BtlChar_SetFlag(fighter, kFlagRecoversToTarget);
}

void mashOutOfFlight(BtlChar *fighter)
{
    if (!BtlChar_IsFree(fighter) || BtlChar_TestFlag(fighter, kFlagNoWayOut) ||
        !(BtlParam_GetFeats(fighter) & BtlParamBlock::kFeatMashRecovery))
        return;
    BtlColl_AddActionBit(fighter, kActionBlowRecover);
    BtlChar_SetFlag(fighter, kFlagMashPrompt);
    // The less health, the more presses: 3 at full health, 9 at half, 15 at none. The counter is
    // compared before it rises, so a need of 3 is met by the fourth press.
    const i32 needed = i32((1.0_r - BtlMember_GetHealthRatio(fighter)) * 12.0_r) + 3;
    if (BtlInput_IsPressed(fighter, kFaceButtons) && fighter->actionLocals[kMashes]++ >= needed)
        BtlAct_Request(fighter, kActionBlowRecover);
}

// The damage belongs to this path alone. Bounces, and wall crashes that are requested directly, do
// not pass through here and cost nothing extra.
void crash(BtlChar *fighter, i32 action)
{
    constexpr i32 kDamage = 500;

    BtlMember_Damage(fighter, kDamage, 0);
    BtlAct_ShakeNear(fighter, 3.0_r, 0.4_r, 0.8_r, 0.2_r);
    BtlAct_Request(fighter, action);
}

void hitFloor(BtlChar *fighter)
{
    // A recovery that was queued takes the place of the crash, so neither its damage nor its
    // shaking happens.
    if (BtlAct_QueueFloorRecovery(fighter))
        return BtlAct_Request(fighter, BtlAct_GetQueued(fighter));
    if (fighter->actionLocals[kState] & kStopsAtFloor)
        BtlStrike_Stop(fighter);
    crash(fighter, kActionCrash);
}

void hitWall(BtlChar *fighter)
{
    // An elastic wall is tested first, so there he cannot recover and does not take the crash
    // damage either.
    if (BtlSurface_IsElastic(fighter))
        BtlAct_Request(fighter, BtlReact_FreeOr(fighter, kActionWallBounce, kActionWallCrash));
    else if (BtlAct_QueueWallRecovery(fighter))
        BtlAct_Request(fighter, BtlAct_GetQueued(fighter));
    else
        crash(fighter, kActionWallCrash);
}

// True when he is at the wall and moves outwards. Outwards is the direction from the origin to his
// position, and 0.7 lets his velocity differ from it by about 45 degrees. Sliding along the wall
// gives a product near 0 and does not count.
bool leavesStage(const BtlChar *fighter)
{
    if (!BtlChar_TestFlag(fighter, kFlagAtWall))
        return false;
    Vec4 outwards, movement;
    Vec3_Normalize(&outwards, &fighter->pose.position);
    Vec3_Normalize(&movement, &fighter->pose.velocity);
    return Vec3_Dot(&outwards, &movement) > 0.7_r;
}

// Who was hit from behind flies the way that he looks, others backwards. Whoever stands there must end the flight, or
// it goes on against his body.
bool bumpsIntoTarget(const BtlChar *fighter)
{
    if (!BtlMove_IsBlockedByOpponent(fighter) || TagRelay_IgnoreBodyStop(fighter->actor))
        return false;
    // Ahead means within 90 degrees of his facing. The bump counts when the target is on the side
    // he flies to: ahead with a nonzero air motion, behind with zero. A target that he is leaving
    // does not stop him.
    const bool isAhead = Port_fabsf(BtlOpp_GetYawFromFacing(fighter)) < kHalfPi;
    return isAhead == (BtlAct_IsAirMotion(fighter, 0) != 0);
}

// Wishes are taken before contacts, and then only the first contact that applies is handled:
// floor, wall, edge of the stage, the other fighter. In a corner the floor therefore wins.
void decideInFlight(BtlChar *fighter)
{
    constexpr Real kCone = Real(1.2217305f); // 70 degrees

    if (BtlChar_IsFree(fighter))
        BtlReact_Decide(fighter, kMayBurst);
    askForRecovery(fighter);
    mashOutOfFlight(fighter);
    if (BtlMove_IsHeadingIntoFloor(fighter, kCone))
        hitFloor(fighter);
    else if (BtlMove_IsHeadingIntoWall(fighter, kCone))
        hitWall(fighter);
    else if (leavesStage(fighter))
        BtlAct_Request(fighter, BtlReact_FreeOr(fighter, kActionWallBounce, kActionWallCrash));
    else if (bumpsIntoTarget(fighter))
        BtlAct_Request(fighter, BtlReact_FreeOr(fighter, kActionFighterBump, kActionWallCrash));
}

} // namespace

void BtlAct_BlowAwayHandler(BtlChar *fighter, BtlActPhase phase)
{
    switch (phase) {
    case kActEnter:
        beginFlight(fighter);
        break;
    case kActUpdate:
        updateFlight(fighter);
        break;
    case kActDecide:
        decideInFlight(fighter);
        break;
    case kActLeave:
        // kActionBlowAway starts the whistle and has kThrown in its table entry, so however the
        // flight ends, the looping through kActLeave stops it.
        if (fighter->actionLocals[kState] & kThrown)
            BtlCharSnd_StopCommon(fighter, kWhistle);
        break;
    }
}

// Catches himself in the air. Half of his forward speed is taken on entry, and the updates brake
// the rest towards 0 by 5 km/h at a time.
void BtlAct_BlowRecoverHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kFront = 397, kBack = 398;

    if (phase == kActEnter) {
        BtlAnim_Play(fighter, BtlAct_IsAirMotion(fighter, 0) ? kBack : kFront, kBlend);
        fighter->pose.forwardSpeed *= 0.5_r;
        BtlCharSnd_PlayCommon(fighter, kCommonHop);
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
    } else if (phase == kActUpdate) {
        // The next action is chosen anew in each update, so holding up has to last until the
        // motion ends to give the homing dash.
        BtlAct_PlayThen(fighter, BtlInput_IsHeld(fighter, kUp) ? kActionHomingDash : kActionNeutral);
        BtlAct_Move(fighter, kYawKeep, kPitchKeep, BtlReact_GetFlightDirection(fighter), 0.0_r, Unit_Speed(5.0_r));
        // The lean of the flight is undone along with the motion: at progress 0.25 three quarters
        // of the pitch are left, at the end none.
        BtlMove_SetLeanX(fighter, (1.0_r - BtlAnim_GetProgress(fighter)) * fighter->pose.headingPitch);
    }
}
