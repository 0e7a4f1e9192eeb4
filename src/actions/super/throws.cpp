/*
 * Carries a grab through to the victim's fall, with thrower and victim each running an action of
 * their own. The grab dash plays until its hit is flagged, then requests a throw that suits the
 * action and the fighter's parameters. Entering the throw starts its motion and plans the queued
 * damage from the events in that motion, so the motion must be playing first. Meanwhile the victim
 * plays the counterpart, follows the thrower, and takes his release heading and reaction from
 * fighter->thrown. The damage plan is written once on entry; later frames here only read it, for
 * the sounds and effects of a drain.
 */
#include "actions/super/throws.h"

#include "actions/action.h"
#include "actions/attack_records.h"
#include "actions/decisions.h"
#include "actions/handlers.h"
#include "actions/parameters.h"
#include "actions/super/framework.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/voices.h"
#include "core/math/library.h"
#include "objects/animation/sampling.h"
#include "objects/object.h"
#include "stages/stage.h"
#include "sys/math/quaternion.h"

#include <algorithm>

// Asks about the motion the fighter is playing at the moment of the call, so the throw's motion
// has to be started beforehand.
static i32 askMotion(const BtlChar *fighter, u64 event, BtlEventQuery query)
{
    return BtlObjAnim_QueryEvent(BtlChar_GetObj(fighter), event, 0, query);
}

// Spreads the drain over half of the window between the two events. With nothing to drain it
// returns early and leaves the window at -1, which updateDrain takes as no drain.
static void setupDrain(BtlChar *fighter)
{
    const i32 health = BtlAtk_GetHealthDrain(fighter), ki = BtlAtk_GetKiDrain(fighter);
    if (health <= 0 && ki <= 0)
        return;
    BtlQueuedDamage *queued = &fighter->queuedDamage;
    queued->drainStart = askMotion(fighter, BtlMotionEvent::kDrainBegins, kEventFirstFrame);
    queued->drainEnd = askMotion(fighter, BtlMotionEvent::kDrainEnds, kEventLastFrame);
    // A window from frame 20 to 60 gives 20 frames; windows too short to halve give 1, which also
    // keeps the divisions below from dividing by zero.
    const i32 half = (queued->drainEnd - queued->drainStart) / 2, frames = half < 2 ? 1 : half;
    queued->healthDrain = queued->healthDrainLeft = health;
    // The extra 1 makes up for the division rounding down: 310 over 20 frames gives steps of 16,
    // and 20 of them cover the whole amount, where steps of 15 would stop at 300.
    queued->healthDrainStep = health / frames + 1;
    queued->kiDrain = queued->kiDrainLeft = ki;
    queued->kiDrainStep = ki / frames + 1;
}

void BtlActThrow_SetupDamage(BtlChar *fighter, i32 extraHit)
{
    constexpr i32 kLastPart = 5; // the end takes at least as much as five hits
    constexpr u32 kOfThrow = 0x10000000;

    const i32 hits = askMotion(fighter, BtlMotionEvent::kHurts, kEventCount) + (extraHit != 0);
    // A damage of 1000 with 3 hits gives 1000 / 8 = 125 a hit, rounded up to 130. The hits take
    // 390 and 610 remain for the end. The added 5 also keeps the divisor above zero for a motion
    // without hits.
    const i32 damage = BtlAtk_GetDamage(fighter), perHit = damage / (hits + kLastPart);
    const i32 rounded = BtlUtil_RoundUp(perHit, 10);
    BtlQueuedDamage *queued = &fighter->queuedDamage;
    *queued = {};
    queued->total = queued->remaining = damage;
    queued->hitsLeft = hits;
    // Rounding up is dropped when the hits alone would use up the damage. With 10 damage and 3
    // hits, 1 rounds up to 10, and 30 is too much, so each hit stays at 1.
    queued->perHit = hits * rounded < damage ? rounded : perHit;
    queued->flags = damage > 0 ? kOfThrow : kOfThrow | kDamageCountsAlways;
    // The reset above left 0 here, which could be a real frame, so -1 marks that there is no
    // drain. setupDrain must come after this.
    queued->drainStart = queued->drainEnd = -1;
    if (!(BtlOpp_GetTraits(fighter) & BtlParamBlock::kArtificial))
        setupDrain(fighter);
}

// Takes the yaw held in the clip's root track out of the fighter's heading. It reads the clip of
// the main layer, so it has to follow the call that plays the motion; without a clip or a root
// track the heading stays as it is.
void BtlActThrow_TurnByRootYaw(BtlChar *fighter)
{
    constexpr i32 kRoot = 0;

    const BtlMotion *clip = BtlChar_GetObj(fighter)->mainLayer.clip;
    const MotionTrack *track = clip ? MotionClip_GetTrack(clip, kRoot) : nullptr;
    if (!track)
        return;
    Vec4 position, turn;
    Quat rotation;
    u16 cursor = 0;
    BtlObjAnim_SampleTrack(track, {}, &position, &rotation, &cursor, 0.0_r);
    Quat_ToEuler(&turn, &rotation);
    BtlMove_SetHeading(fighter, BtlUtil_WrapAngle(fighter->pose.headingYaw - turn.y), 0.0_r);
}

// Adds releaseYaw to the current heading, so a second call would turn the victim again; kReleased
// keeps leaveThrown from repeating it. A hit from the back side adds half a turn and keeps the
// pitch's sign.
void BtlActThrow_SetReleaseHeading(BtlChar *fighter)
{
    const BtlThrown &thrown = fighter->thrown;
    const Real yaw = BtlUtil_WrapAngle(fighter->pose.headingYaw + thrown.releaseYaw);
    const Real pitch = fighter->reactBackSide ? thrown.releasePitch : -thrown.releasePitch;
    // The cosine fits the pitch to the root's own turn: no turn leaves it whole, a quarter turn
    // removes it and half a turn reverses it.
    BtlMove_SetHeading(fighter, fighter->reactBackSide ? BtlUtil_WrapAngle(yaw + kPi) : yaw,
                       pitch * Port_cosf(fighter->pose.rootRotation.y));
}

void BtlActThrow_Play(BtlChar *fighter, i32 motion)
{
    BtlAnim_Play(fighter, motion, fighter->thrown.quickStart ? 0.0_r : 0.3_r);
}

void BtlActThrow_Protect(BtlChar *fighter)
{
    BtlChar_SetFlags(fighter, {kFlagKeepsMaxPower, kFlagRunsThrough, kFlagPlaced, kFlagIgnoresBlasts,
                               kFlagIgnoresStrikes, kFlagIgnoresRushes});
}

void BtlActThrow_Suffer(BtlChar *fighter)
{
    BtlActThrow_Protect(fighter);
    BtlChar_SetFlags(fighter, {kFlagInCombo, kFlagNoLockOn});
    BtlChar_SetFxBit(fighter, kFxCharacterEnd);
}

// The dash that grabs.
namespace {

// Each missed motion must directly follow its grab, because updateGrab plays motion + 1: 148 leads
// to 149 and 390 to 391.
constexpr i32 kGrab = 148, kGrabMissed = 149, kGrabBroken = 157, kStandingGrab = 390, kStandingGrabMissed = 391;

void beginGrab(BtlChar *fighter)
{
    BtlAnim_Play(fighter, fighter->action == kActionStandingGrab ? kStandingGrab : kGrab, kBlend);
    BtlMove_BeginRiseToOpponent(fighter);
}

void updateGrab(BtlChar *fighter)
{
    const i32 motion = fighter->animation;
    if (motion == kGrab || motion == kStandingGrab)
        BtlAnim_AdvanceThen(fighter, 0, motion + 1, 0.0_r);
    else
        BtlAct_PlayThen(fighter, kActionNeutral);
    BtlAct_Move(fighter, fighter->action == kActionSteeredGrab ? kYawTarget : kYawKeep, kPitchLevel, kDirAhead, 0.0_r,
                kTenKmh);
    BtlChar_SetFlags(fighter, {kFlagCamNoDrift, kFlagGrabs});
    if (fighter->action == kActionStandingGrab)
        BtlAnim_SetHitScale(fighter, 2.0_r);
}

void decideGrab(BtlChar *fighter)
{
    // The broken motion is neither of the two grabs, so updateGrab then plays it out and goes to
    // neutral.
    if (BtlChar_TestFlag(fighter, kFlagThrowBroken))
        BtlAnim_Request(fighter, kGrabBroken, 0.0_r);
    if (!BtlChar_TestFlag(fighter, kFlagAttackHit))
        return;
    if (fighter->action == kActionStandingGrab)
        BtlAct_Request(fighter, kActionStandingThrow);
    else
        BtlAct_Request(fighter, BtlParam_GetFlags(fighter) & BtlParamBlock::kSlams ? kActionSlamThrow : kActionThrow);
}

} // namespace

void BtlAct_GrabDash(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginGrab(fighter);
    else if (phase == kActUpdate)
        updateGrab(fighter);
    else if (phase == kActDecide)
        decideGrab(fighter);
}

// The throw.
namespace {

constexpr i32 kThrow = 150, kThrowEnd = 152, kStandingThrow = 392, kStandingThrowEnd = 394;

// Near the stage's edge he throws towards its middle.
void turnFromEdge(BtlChar *fighter)
{
    constexpr Real kNearEdge = 200.0_r;

    const Vec4 &position = fighter->pose.position;
    // Does nothing for a launch of a quarter turn or more to either side, nor away from the edge.
    // With an inner radius of 2000 he is turned only when more than 1800 from the middle.
    if (Port_fabsf(BtlAtk_GetLaunchYaw(fighter)) >= kHalfPi ||
        BtlUtil_LengthXZ(&position) <= BtlStage_GetInnerRadius() - kNearEdge)
        return;
    BtlMove_TurnYaw(fighter, fighter->action == kActionThrow ? kYawCentre : kYawFromCentre, kPi);
}

void beginThrow(BtlChar *fighter)
{
    constexpr i32 kShout = 7, kCut = 7, kGrowsByThrows = 110, kMostStacks = 10;

    const bool isPlain = fighter->action == kActionThrow;
    BtlActThrow_Play(fighter, isPlain ? kThrow : kStandingThrow);
    BtlChar_PlayVoice(fighter, kShout);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    // Must follow BtlActThrow_Play, since the hits and the drain window are read from the motion
    // now playing.
    BtlActThrow_SetupDamage(fighter, 0);
    if (isPlain && !(BtlAtk_GetFlags(fighter) & BtlAtkRecord::kThrowWithoutCut))
        ChrCam_RequestCut(fighter, kOwnCut, BtlChar_FrameMod(2) ? kCut : kCut + 1);
    turnFromEdge(fighter);
    if (BtlMember_GetChara(fighter) == kGrowsByThrows && !(BtlOpp_GetTraits(fighter) & BtlParamBlock::kArtificial))
        fighter->stackCounter = std::min(fighter->stackCounter + 1, kMostStacks);
}

void updateDrain(BtlChar *fighter)
{
    constexpr i32 kSound = 81, kLastSound = 82;

    const BtlQueuedDamage &queued = fighter->queuedDamage;
    // Covers throws without a drain as well as motions that lack one of the two events.
    if (queued.drainStart < 0 || queued.drainEnd < 0)
        return;
    if (BtlAnim_InFrameRange(fighter, Real(queued.drainStart), Real(queued.drainEnd))) {
        BtlCharSnd_PlayCommon(fighter, kSound);
        BtlChar_SetFxBit(fighter, kFxAbsorbs);
    }
    if (BtlAnim_PassedFrame(fighter, Real(queued.drainEnd)))
        BtlCharSnd_PlayCommon(fighter, kLastSound);
    if (BtlAtk_GetFlags(fighter) & BtlAtkRecord::kDrainsNoGain)
        BtlChar_SetFlag(fighter, kFlagDrainsNoGain);
}

void updateThrow(BtlChar *fighter)
{
    const i32 motion = fighter->animation;
    if (motion == kThrow || motion == kStandingThrow) {
        BtlAnim_AdvanceThen(fighter, 0, motion == kThrow ? kThrowEnd : kStandingThrowEnd, 0.0_r);
        BtlChar_SetFlag(fighter, kFlagHolds);
    } else {
        BtlAct_PlayThen(fighter, kActionNeutral);
    }
    BtlAct_Move(fighter, kYawKeep, kPitchLevel, kDirAhead, 0.0_r, kTenKmh);
    BtlActThrow_Protect(fighter);
    if (BtlAtk_GetFlags(fighter) & BtlAtkRecord::kQuiet)
        BtlChar_SetFlag(fighter, kFlagQuietQueuedDamage);
    updateDrain(fighter);
}

} // namespace

// The leave phase raises kFlagTakeRestOfDamage however the throw ends, so an interrupted throw
// also asks for what its hits have not yet taken.
void BtlAct_Throw(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginThrow(fighter);
    else if (phase == kActUpdate)
        updateThrow(fighter);
    else if (phase == kActLeave)
        BtlChar_SetFlags(fighter, {kFlagTakeRestOfDamage, kFlagTakesRootYaw});
}

// His victim.
namespace {

constexpr i32 kReleased = 1; // bit of the work

void beginThrown(BtlChar *fighter)
{
    constexpr i32 kThrown = 151, kStandingThrown = 393;

    BtlChar_ClearFlag(fighter, kFlagNoWayOut);
    BtlActThrow_Play(fighter, fighter->action == kActionStandingThrown ? kStandingThrown : kThrown);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    // Comes after the play call because it reads the root track of the clip just started.
    BtlActThrow_TurnByRootYaw(fighter);
}

void fallFromThrow(BtlChar *fighter)
{
    constexpr i32 kCry = 2;

    const BtlThrown &thrown = fighter->thrown;
    if (!thrown.silent)
        BtlChar_PlayVoice(fighter, kCry);
    if (fighter->reactBackSide)
        BtlChar_SetFlag(fighter, kFlagFallsOnFace);
    // Falls back on a plain fall when the thrower's chosen reaction can't be queued.
    BtlAct_Request(fighter, BtlAct_QueueReaction(fighter, thrown.reaction) ? BtlAct_GetQueued(fighter) : kActionFall);
}

void updateThrown(BtlChar *fighter)
{
    constexpr Real kFollows = Real::fromBits(0x411425EC); // 100 km/h

    if (BtlAnim_Advance(fighter, 1))
        fallFromThrow(fighter);
    BtlAct_Move(fighter, kYawOfTarget, kPitchKeep, kDirAheadPitched, kFollows, kTenKmh);
    BtlActThrow_Suffer(fighter);
    BtlChar_SetFlags(fighter, {kFlagHeldByGrab, kFlagImpactBreaksStage});
    if (!fighter->thrown.silent)
        BtlChar_SetFlag(fighter, kFlagHurtLook);
    i32 *bits = &fighter->actionLocals[kSuperBits];
    // The drop of kFlagWasMoved counts as the release. The bit outlasts that frame, so the lean
    // below follows the heading's pitch from now on.
    if (BtlChar_IsFlagDropped(fighter, kFlagWasMoved)) {
        BtlActThrow_SetReleaseHeading(fighter);
        *bits |= kReleased;
    }
    if (*bits & kReleased)
        BtlMove_SetLeanX(fighter, -fighter->pose.headingPitch);
}

// A victim who leaves before the release was seen still gets his release heading here.
void leaveThrown(BtlChar *fighter)
{
    BtlChar_SetFlag(fighter, kFlagTakesRootYaw);
    if (!(fighter->actionLocals[kSuperBits] & kReleased))
        BtlActThrow_SetReleaseHeading(fighter);
}

} // namespace

void BtlAct_Thrown(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginThrown(fighter);
    else if (phase == kActUpdate)
        updateThrown(fighter);
    else if (phase == kActLeave)
        leaveThrown(fighter);
}
