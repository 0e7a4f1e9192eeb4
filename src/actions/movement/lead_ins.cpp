/*
 * Brings a fighter to his target by vanishing, warping, sliding, rushing or hopping back, and then
 * starts the attack that is queued. Each way ends by requesting the queued action, or the neutral
 * one if the queue is empty, and on leaving sets a flag that keeps the camera's cut. Vanishing and
 * rushing also measure, a motion per frame, how long the prepared attack takes to strike. The rush
 * compares that time with the time left until he reaches the target, so that the blow lands as he
 * arrives.
 */
#include "actions/movement/lead_ins.h"

#include "actions/action.h"
#include "actions/handlers.h"
#include "actions/movement/dashes.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/vibration.h"
#include "core/math/library.h"
#include "objects/object.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

// Motions run at two frames a frame.
static Real inFrames(Real motionFrames)
{
    // Half as many frames: a motion of 40 is over after 20.
    return motionFrames * 30.0_r / 60.0_r;
}

Real BtlAct_PlayAttackPart(BtlChar *fighter, const BtlAtkSetup *attack, i32 part, Real time)
{
    const i32 motions[] = {attack->motion, attack->motion2};
    // At most two motions are measured. With two parts the last index is 1; with none it is -1,
    // and the time comes back unchanged.
    const i32 last = std::min<i32>(attack->parts, std::size(motions)) - 1;
    // Callers pass the running frame count as the part, so every frame after the last part has to
    // leave the time as it is.
    if (part > last)
        return time;
    // The motion must be on the sub layer before its length and events are read from there.
    BtlAnim_PlaySub(fighter, motions[part]);
    const BtlObj *object = BtlChar_GetObj(fighter);
    // A motion before the last one counts with its whole length, shortened by the step: a length
    // of 24 at a step of 2 adds 12 / 2 = 6 frames.
    if (part < last)
        return time + inFrames(object->subLayer.length) / attack->step;
    const i32 opens = BtlObjAnim_QueryEvent(object, BtlMotionEvent::kOpensHit, 1, kEventFirstFrame);
    const i32 closes = BtlObjAnim_QueryEvent(object, BtlMotionEvent::kClosesHit, 1, kEventFirstFrame);
    // The strike is taken as the middle of the hit's window, rounded to a whole frame. If it opens
    // at 10 and closes at 14, the middle is 12, or 6 frames; on top of a time of 6 that gives 12.
    return Port_floorf(time + inFrames(Real(opens + closes) * 0.5_r) + 0.5_r);
}

namespace {

void attack(BtlChar *fighter)
{
    BtlAct_Request(fighter, BtlAct_HasQueued(fighter) ? BtlAct_GetQueued(fighter) : kActionNeutral);
}

// The camera's cut goes on into the attack.
void leave(BtlChar *fighter)
{
    BtlChar_SetHeldFlag(fighter, kFlagKeepsCut);
}

} // namespace

namespace {

void beginVanishing(BtlChar *fighter)
{
    BtlChar_SetFxBit(fighter, kFxVanish);
    BtlCharSnd_PlayCommon(fighter, kCommonVanish);
    BtlChar_SetSmallVibration(fighter, 0.2_r);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
}

void vanish(BtlChar *fighter, i32 shownFrames, i32 frames)
{
    constexpr i32 kHovers = 38;

    BtlAnim_AdvanceThen(fighter, 0, kHovers, kBlend);
    Real *time = &fighter->preparedAttack.timeToImpact;
    *time = BtlAct_PlayAttackPart(fighter, &fighter->preparedAttack, fighter->actionFrame, *time);
    // Counts updates from 0. With 3 shown frames and 6 in all, he is visible on counts 0 to 2,
    // hidden from 3 on, and put at the opponent on count 6.
    const i32 frame = fighter->actionLocals[0]++;
    if (frame >= shownFrames)
        BtlChar_SetFlag(fighter, kFlagVanished);
    if (frame < frames)
        return;
    // The move and the request belong to the same update, so the attack starts from the new place.
    BtlMove_SnapToOpponent(fighter);
    BtlChar_SetFlag(fighter, kFlagCamFrozen);
    attack(fighter);
}

void handleVanishing(BtlChar *fighter, BtlActPhase phase, i32 shownFrames, i32 frames)
{
    if (phase == kActEnter)
        beginVanishing(fighter);
    else if (phase == kActUpdate)
        vanish(fighter, shownFrames, frames);
    else if (phase == kActLeave)
        leave(fighter);
}

} // namespace

void BtlAct_VanishAttackHandler(BtlChar *fighter, BtlActPhase phase)
{
    handleVanishing(fighter, phase, 3, 6);
}

void BtlAct_VanishAttackQuickHandler(BtlChar *fighter, BtlActPhase phase)
{
    // Hidden from the first update, and at the opponent on the second.
    handleVanishing(fighter, phase, 0, 1);
}

void BtlAct_WarpBehindAttackHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActUpdate) {
        BtlActMove_WarpBehind(fighter);
        // Requested even if the warp was left out because he can't see the target; the attack then
        // starts from where he is.
        attack(fighter);
    } else if (phase == kActLeave) {
        leave(fighter);
    }
}

void BtlAct_WarpAheadAttackHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActUpdate) {
        // The time to impact lets the warp aim at where the target will be when the blow lands.
        BtlActMove_WarpAhead(fighter, fighter->preparedAttack.timeToImpact);
        attack(fighter);
    } else if (phase == kActLeave) {
        leave(fighter);
    }
}

namespace {

enum SlideWord { kFramesSlid }; // of the action's work, and two vectors behind it
enum SlideVector { kStep = 2, kTarget };

void aimSlide(BtlChar *fighter)
{
    struct Slide {
        Real pitch; // degrees
        Real frames, lead;
    };
    // The slide is chosen by the action: kActionSlideTo takes the flat one, any other action the
    // steep one.
    constexpr Slide kLow = {-35.0_r, 11.0_r, 16.0_r}, kHigh = {-70.0_r, 8.0_r, 12.0_r};

    const Slide &slide = fighter->action == kActionSlideTo ? kLow : kHigh;
    Vec4 *vectors = fighter->actionVectors, goal;
    BtlMove_CalcApproachPoint(fighter, &goal, &vectors[kTarget], fighter->preparedAttack.approach,
                              Unit_Radians(slide.pitch), slide.frames, slide.lead);
    Vec3_Sub(&vectors[kStep], &goal, &fighter->pose.position);
    // A quarter of the way for each update. It belongs with the 4 frames in slide: a goal 8 away
    // gives steps of 2, and four of them arrive exactly. Change one and the other has to follow.
    Vec3_Scale(&vectors[kStep], &vectors[kStep], 0.25_r);
}

void slide(BtlChar *fighter)
{
    constexpr i32 kFrames = 4;

    BtlPose *pose = &fighter->pose;
    // The position is moved by hand, so his own speeds are cleared to add nothing to the step.
    pose->forwardSpeed = pose->verticalSpeed = 0.0_r;
    Vec3_Add(&pose->position, &pose->position, &fighter->actionVectors[kStep]);
    // Compared after counting, so the fourth update still takes its step and then asks for the
    // attack.
    if (++fighter->actionLocals[kFramesSlid] == kFrames)
        attack(fighter);
    BtlChar_SetFlags(fighter, {kFlagPlaced, kFlagVanished, kFlagCamFrozen, kFlagUnmeasured});
}

} // namespace

void BtlAct_SlideToAttackHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        aimSlide(fighter);
    } else if (phase == kActUpdate) {
        slide(fighter);
    } else if (phase == kActLeave) {
        // Faces the point stored when the slide was aimed, not where the target has gone since. A
        // limit of kPi allows any turn at once.
        BtlMove_TurnToPoint(fighter, &fighter->actionVectors[kTarget], kPi, kPi);
        leave(fighter);
    }
}

namespace {

constexpr i32 kRushes = 13, kRushEnds = 14;

// The rush keeps its own time here; the one in the prepared attack isn't written. rush fills it
// and decideInRush reads it.
Real &timeToImpact(BtlChar *fighter)
{
    return fighter->actionReals[6];
}

void beginRush(BtlChar *fighter)
{
    BtlAnim_Play(fighter, kRushes, kBlend);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    BtlChar_SetFlag(fighter, kFlagCamRate20);
    BtlCharSnd_PlayCommon(fighter, BtlParam_GetDashSound(fighter));
    BtlChar_Vibrate(fighter, 0.8_r, 0.2_r);
}

void rush(BtlChar *fighter)
{
    const BtlAtkSetup &attack = fighter->preparedAttack;
    Real *time = &timeToImpact(fighter);
    *time = BtlAct_PlayAttackPart(fighter, &attack, fighter->actionFrame, *time);
    const bool rushes = fighter->animation == kRushes;
    if (rushes) {
        BtlAnim_AdvanceLoop(fighter, 0);
        BtlDash_Ram(fighter);
        BtlChar_SetFxBit(fighter, kFxBlurRises);
        if (BtlChar_TestFlag(fighter, kFlagGrounded))
            BtlChar_SetFxBit(fighter, kFxSlides);
    } else {
        // Once the rush has given way to its closing motion, this leads back to neutral when that
        // motion ends.
        BtlAct_PlayThen(fighter, kActionNeutral);
    }
    // The approach value of the attack serves as the speed, reached at once. In the closing motion
    // he slows down to a stop instead.
    BtlAct_Move(fighter, kYawTarget, kPitchTarget, kDirAheadPitched, rushes ? attack.approach : 0.0_r,
                rushes ? kAtOnce : kTenKmh);
}

void decideInRush(BtlChar *fighter)
{
    constexpr i32 kMostSlowFrames = 6;

    if (fighter->animation != kRushes)
        return;
    const bool isStalled = BtlDash_IsStalled(fighter, kTenKmh, kMostSlowFrames);
    // He has arrived if the lock is lost, if the opponent blocks his way, or if closing in takes
    // less time than the attack needs to strike: with 18 frames to impact, a closing time of 17 is
    // enough.
    const bool isThere = !BtlChar_TestFlag(fighter, kFlagLockedOn) || BtlMove_IsBlockedByOpponent(fighter) ||
                         BtlOpp_GetClosingTime(fighter) < timeToImpact(fighter);
    if (!isStalled && !isThere)
        return;
    fighter->pose.forwardSpeed = 0.0_r;
    // A stall drops the attack even if one is queued, and so does an empty queue; both play the
    // closing motion.
    if (isStalled || !BtlAct_HasQueued(fighter))
        BtlAnim_Request(fighter, kRushEnds, 0.0_r);
    else
        attack(fighter);
}

} // namespace

void BtlAct_RushToAttackHandler(BtlChar *fighter, BtlActPhase phase)
{
    switch (phase) {
    case kActEnter:
        return beginRush(fighter);
    case kActUpdate:
        return rush(fighter);
    case kActDecide:
        return decideInRush(fighter);
    case kActLeave:
        return leave(fighter);
    }
}

void BtlAct_HopBackAttackHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kHops = 40;

    if (phase == kActEnter) {
        BtlAnim_Play(fighter, kHops, kBlend);
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
        BtlCharSnd_PlayCommon(fighter, kCommonHop);
    } else if (phase == kActUpdate) {
        BtlAnim_Advance(fighter, 0);
        // The attack cuts in at half of the hop, so the rest of the motion isn't seen when the
        // request is taken up.
        if (BtlAnim_GetProgress(fighter) > 0.5_r)
            attack(fighter);
        BtlAct_Move(fighter, kYawTarget, kPitchLevel, kDirBack,
                    BtlMoveParam_GetSpeed(fighter, BtlMoveParams::kSpeedStepBack), kTenKmh);
    } else if (phase == kActLeave) {
        leave(fighter);
    }
}
