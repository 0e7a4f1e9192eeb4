/*
 * Starts, blends and steps the motions of a fighter's shown model. Actions leave a request as
 * flags, a motion and a blend time; the flush functions carry it out by loading and fitting the
 * clip, and BtlAnim_ApplyBlend then starts the cross-fade. The advance functions step the fade,
 * then the frame, and keep the frame before, so that the queries at the end can tell what the last
 * step went past. Fade, step and frames belong to the model's animation, while motion ids, flags
 * and stall counts belong to the fighter.
 */
#include "battle/fighter/animation.h"

#include "battle/fighter.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "objects/object.h"
#include "sys/frame_rate.h"

#include <algorithm>

static BtlObjAnim *animationOf(const BtlChar *fighter)
{
    return &BtlChar_GetObj(fighter)->animation;
}

u32 BtlAnim_GetFlags(i32 motion)
{
    const bool isListed = motion >= 0 && motion < BtlObjFiles::kMotions;
    // A motion outside the table, such as -1, has no flags, and neither has one asked about
    // without a battle.
    return isListed && gBtlChars && gBtlChars->animationFlags ? gBtlChars->animationFlags[motion] : 0;
}

static void BtlAnim_ApplyTableFlags(BtlMotion *clip, i32 motion)
{
    const u32 flags = BtlAnim_GetFlags(motion);
    // Removing the whole root motion wins over rebasing, and kMotionNoRootX has an effect here
    // only together with kMotionRebased.
    if (flags & kMotionNoRoot) {
        BtlObjAnim_ZeroRootAxes(clip, 1, 1, 1);
    } else if (flags & kMotionRebased) {
        BtlObjAnim_RebaseRoot(clip);
        if (flags & kMotionNoRootX)
            BtlObjAnim_ZeroRootAxes(clip, 1, 0, 0);
    }
}

// Some characters' bodies must not follow these nodes.
static void BtlAnim_HideModelNodes(BtlMotion *clip, i32 character)
{
    struct StiffNodes {
        i32 character;
        i32 nodes[4]; // -1 for none
    };
    constexpr StiffNodes kStiff[] = {{120, {17, 46, 35, 21}}, {152, {16, 17, 46, 47}}, {153, {17, -1, -1, -1}}};

    for (const StiffNodes &stiff : kStiff)
        for (const i32 node : stiff.nodes)
            if (stiff.character == character && node >= 0)
                BtlObjAnim_ClearNodeRot(clip, node);
}

static void fitClip(const BtlObj *object, BtlMotion *clip, i32 motion)
{
    if (!clip)
        return;
    BtlAnim_ApplyTableFlags(clip, motion);
    BtlAnim_HideModelNodes(clip, object->character);
}

static void begin(BtlChar *fighter, i32 motion, i32 newFlag)
{
    // Clears before it sets, since a new flag that lies within the range would otherwise be lost
    // again.
    BtlChar_ClearFlagRange(fighter, kFlagPlayAnimation, kFlagAnimationEnded);
    BtlChar_SetFlag(fighter, newFlag);
    fighter->animation = motion;
}

void BtlAnim_SetBlend(BtlChar *fighter, Real blend)
{
    BtlChar_SetHeldFlag(fighter, kFlagBlendPending);
    fighter->blendTime = blend;
}

static void blendAtOnce(BtlChar *fighter, Real blend)
{
    // Leaves a pending blend alone. The flush functions pass 0 for this reason, so the blend time
    // of the request survives until BtlAnim_ApplyBlend.
    if (blend <= 0.0_r)
        return;
    BtlAnim_SetBlend(fighter, blend);
    BtlAnim_ApplyBlend(fighter);
}

static void loadPaired(BtlChar *fighter, BtlObj *object, i32 motion)
{
    constexpr i32 kArmless = 120, kShoulder = 16;

    const i32 fitsReference = BtlCharApi_IsInRushSequence(fighter->objectId) && fighter->rush.pairedOption;
    BtlObjAnim_PlayFrom(object, BtlOpp_GetObj(fighter), motion, fitsReference);
    if (object->character == kArmless && object->mainLayer.clip)
        BtlObjAnim_ClearNodeRot(object->mainLayer.clip, kShoulder);
}

// What the events of the motion before have changed.
static void resetLook(BtlObj *object)
{
    constexpr i32 kFirstFixed = 9, kLastFixed = 12, kFreeEyes = 9;

    object->flags &= ~BtlObj::kMotionsParts;
    const i32 mouth = BtlObj_GetMouthMode(object);
    if (mouth >= kFirstFixed && mouth <= kLastFixed)
        BtlObj_SetSubState(object, 0, -1);
    BtlObj_SetEyeFrame(object, kFreeEyes);
}

// The clip has to be loaded before it can be fitted, and the blend comes last, when the new motion
// is in place. Dropping the requested motion to -1 marks the request as carried out.
void BtlAnim_Play(BtlChar *fighter, i32 motion, Real blend)
{
    BtlObj *object = BtlChar_GetObj(fighter);
    if (BtlAnim_GetFlags(motion) & kMotionPaired)
        loadPaired(fighter, object, motion);
    else
        BtlObjAnim_Play(object, 0, motion, 1);
    resetLook(object);
    fitClip(object, object->mainLayer.clip, motion);
    begin(fighter, motion, kFlagAnimationStarted);
    fighter->requestedAnimation = -1;
    fighter->stallCount = 0;
    blendAtOnce(fighter, blend);
}

// Unlike BtlAnim_Play, this leaves the look and the stall count as they are and sets
// kFlagAnimationReplaced, so BtlAnim_IsNew doesn't report the motion as started.
void BtlAnim_PlayKeep(BtlChar *fighter, i32 motion, Real blend)
{
    BtlObj *object = BtlChar_GetObj(fighter);
    BtlObjAnim_Play(object, 0, motion, 0);
    fitClip(object, object->mainLayer.clip, motion);
    begin(fighter, motion, kFlagAnimationReplaced);
    fighter->requestedAnimation = -1;
    blendAtOnce(fighter, blend);
}

void BtlAnim_PlaySub(BtlChar *fighter, i32 motion)
{
    // Asking for the same sub motion in every frame doesn't restart it.
    if (fighter->subAnimation == motion)
        return;
    BtlObj *object = BtlChar_GetObj(fighter);
    BtlObjAnim_Play(object, 1, motion, 0);
    fitClip(object, object->subLayer.clip, motion);
    fighter->subAnimation = motion;
}

// The clip isn't fitted here because BtlAnim_PlaySub did that when it loaded it.
void BtlAnim_SubToMain(BtlChar *fighter)
{
    BtlObj *object = BtlChar_GetObj(fighter);
    BtlObjAnim_PromoteLayer(object);
    object->flags &= ~BtlObj::kMotionsParts;
    begin(fighter, fighter->subAnimation, kFlagAnimationStarted);
    fighter->stallCount = 0;
}

static void request(BtlChar *fighter, i32 flag, i32 motion, Real blend)
{
    BtlChar_SetHeldFlag(fighter, flag);
    // There is room for one motion and one blend time, shared by both kinds of request, so a later
    // request overwrites an earlier one.
    fighter->requestedAnimation = motion;
    BtlAnim_SetBlend(fighter, blend);
}

void BtlAnim_Request(BtlChar *fighter, i32 motion, Real blend)
{
    request(fighter, kFlagPlayAnimation, motion, blend);
}

void BtlAnim_RequestKeep(BtlChar *fighter, i32 motion, Real blend)
{
    request(fighter, kFlagPlayKeepingPhase, motion, blend);
}

void BtlAnim_RequestSubToMain(BtlChar *fighter)
{
    BtlChar_SetHeldFlag(fighter, kFlagPromoteSubLayer);
}

void BtlAnim_SetNoBlend(BtlChar *fighter)
{
    BtlAnim_SetBlend(fighter, 0.0_r);
}

// The blend of a request waits for BtlAnim_ApplyBlend.
void BtlAnim_FlushRequest(BtlChar *fighter)
{
    if (BtlChar_TestFlag(fighter, kFlagPlayAnimation))
        BtlAnim_Play(fighter, fighter->requestedAnimation, 0.0_r);
}

void BtlAnim_FlushRequestKeep(BtlChar *fighter)
{
    if (BtlChar_TestFlag(fighter, kFlagPlayKeepingPhase))
        BtlAnim_PlayKeep(fighter, fighter->requestedAnimation, 0.0_r);
}

void BtlAnim_FlushSubToMain(BtlChar *fighter)
{
    // A negative sub motion means there is none to promote.
    if (BtlChar_TestFlag(fighter, kFlagPromoteSubLayer) && fighter->subAnimation >= 0)
        BtlAnim_SubToMain(fighter);
}

void BtlAnim_ApplyBlend(BtlChar *fighter)
{
    // kFlagNoCrossFade overrides the requested time with 0, and does so even when no blend is
    // pending.
    const bool isOff = BtlChar_TestFlag(fighter, kFlagNoCrossFade);
    if (!isOff && !BtlChar_TestFlag(fighter, kFlagBlendPending))
        return;
    BtlObj *object = BtlChar_GetObj(fighter);
    BtlObjAnim_StartBlend(object, isOff ? 0.0_r : fighter->blendTime);
    BtlChar_ClearFlag(fighter, kFlagBlendPending);
    fighter->blendTime = 0.0_r;
    // Takes the first fade step right away, held at 0: a fade of 1 with a step of 0.25 goes on
    // from 0.75.
    if (!isOff)
        object->animation.fade = std::max(object->animation.fade - object->animation.fadeStep, 0.0_r);
}

void BtlAnim_SetSubWeight(BtlChar *fighter, Real weight)
{
    animationOf(fighter)->subWeight = weight;
}

void BtlAnim_SetStep(BtlChar *fighter, Real step)
{
    animationOf(fighter)->step = step;
}

void BtlAnim_SetDuration(BtlChar *fighter, Real seconds)
{
    const Real length = BtlAnim_GetLength(fighter);
    // Spreads the length over 30 steps a second: 60 frames in 2 seconds give a step of 1. A time
    // below one frame makes the step the whole length, which ends the motion in one go and keeps 0
    // out of the division.
    BtlAnim_SetStep(fighter, seconds < kSecondsPerFrame ? length : length / (seconds * 30.0_r));
}

void BtlAnim_SetHitScale(BtlChar *fighter, Real scale)
{
    animationOf(fighter)->hitScale = scale;
}

Real BtlAnim_GetHitScale(const BtlChar *fighter)
{
    return animationOf(fighter)->hitScale;
}

void BtlAnim_SetRate(BtlChar *fighter, Real rate)
{
    fighter->playbackRate = rate;
}

void BtlAnim_JumpToEnd(BtlChar *fighter)
{
    BtlObjAnim *animation = animationOf(fighter);
    animation->fade = 0.0_r;
    BtlChar_ClearFlag(fighter, kFlagCrossFades);
    BtlChar_SetHeldFlag(fighter, kFlagAnimationEnded);
    // With both frames equal, BtlAnim_PassedFrame finds no point in this jump, so points that were
    // skipped aren't reported.
    animation->frame = animation->previousFrame = BtlAnim_GetLength(fighter);
}

void BtlAnim_EnableHandle(BtlChar *fighter)
{
    if (BtlMotion *clip = BtlChar_GetObj(fighter)->mainLayer.clip)
        BtlObjAnim_ZeroRootAxes(clip, 1, 1, 1);
}

i32 BtlAnim_GetId(const BtlChar *fighter)
{
    return fighter->animation;
}

i32 BtlAnim_GetNextId(const BtlChar *fighter)
{
    return fighter->requestedAnimation;
}

i32 BtlAnim_GetPrevId(const BtlChar *fighter)
{
    return fighter->prevAnimation;
}

Real BtlAnim_GetFrame(const BtlChar *fighter)
{
    return animationOf(fighter)->frame;
}

Real BtlAnim_GetLength(const BtlChar *fighter)
{
    return BtlChar_GetObj(fighter)->mainLayer.length;
}

Real BtlAnim_GetStep(const BtlChar *fighter)
{
    return animationOf(fighter)->step;
}

Real BtlAnim_GetProgress(const BtlChar *fighter)
{
    const Real length = BtlAnim_GetLength(fighter);
    // A motion without length counts as finished, which also avoids dividing by 0.
    return length > 0.0_r ? BtlAnim_GetFrame(fighter) / length : 1.0_r;
}

i32 BtlAnim_IsNew(const BtlChar *fighter)
{
    return BtlChar_TestFlag(fighter, kFlagAnimationStarted);
}

i32 BtlAnim_WasNew(const BtlChar *fighter)
{
    return BtlChar_TestPrevFlag(fighter, kFlagAnimationStarted);
}

i32 BtlAnim_TestAttr(const BtlChar *fighter, u64 mask)
{
    // Goes by the stall count from before the latest step. Events thus stop from the second
    // standing step on, and return one step after the frame moves again.
    return fighter->prevStallCount <= 0 && BtlObjAnim_TestEvent(BtlChar_GetObj(fighter), mask);
}

static void stepFade(BtlChar *fighter, BtlObjAnim *animation)
{
    animation->fade = animation->fade - animation->fadeStep;
    // The cross-fade flag goes when the fade drops below 0; one that lands on exactly 0 keeps it
    // for this step.
    if (animation->fade >= 0.0_r) {
        BtlChar_SetHeldFlag(fighter, kFlagCrossFades);
        return;
    }
    animation->fade = 0.0_r;
    BtlChar_ClearFlag(fighter, kFlagCrossFades);
}

// Returns 1 at the end.
static i32 stepFrame(BtlChar *fighter, BtlObjAnim *animation, i32 waits)
{
    // The fade steps first, so a waiting motion moves on in the same call in which its fade runs
    // out.
    stepFade(fighter, animation);
    // Stored before the early return: a waiting step then has equal frames, which countStall takes
    // for standing still.
    animation->previousFrame = animation->frame;
    if (waits & 1 && animation->fade > 0.0_r)
        return 0;
    animation->frame += animation->step;
    // The margin of 0.1 absorbs rounding in the summed steps: a motion of length 30 ends at 29.9
    // instead of needing one step more.
    return animation->frame >= BtlAnim_GetLength(fighter) - 0.1_r;
}

// Returns 1 when the frame has moved.
static i32 countStall(BtlChar *fighter, const BtlObjAnim *animation)
{
    const bool hasMoved = animation->frame != animation->previousFrame;
    fighter->prevStallCount = fighter->stallCount;
    fighter->stallCount = hasMoved ? 0 : fighter->stallCount + 1;
    return hasMoved;
}

i32 BtlAnim_Advance(BtlChar *fighter, i32 waits)
{
    BtlObjAnim *animation = animationOf(fighter);
    const i32 hasEnded = stepFrame(fighter, animation, waits);
    if (hasEnded) {
        BtlChar_SetHeldFlag(fighter, kFlagAnimationEnded);
        // Holds the frame at the end. Further calls return 1 again, and the stall count grows
        // because the frame is put back to the same place.
        animation->frame = BtlAnim_GetLength(fighter);
    }
    countStall(fighter, animation);
    return hasEnded;
}

i32 BtlAnim_AdvanceLoop(BtlChar *fighter, i32 waits)
{
    BtlObjAnim *animation = animationOf(fighter);
    if (stepFrame(fighter, animation, waits))
        animation->frame = 0.0_r;
    return countStall(fighter, animation);
}

i32 BtlAnim_AdvanceThen(BtlChar *fighter, i32 waits, i32 next, Real blend)
{
    if (!BtlAnim_Advance(fighter, waits))
        return 0;
    BtlAnim_Request(fighter, next, blend);
    return 1;
}

i32 BtlAnim_PassedFrame(const BtlChar *fighter, Real frame)
{
    const BtlObjAnim *animation = animationOf(fighter);
    const Real from = animation->previousFrame, to = animation->frame;
    // The start counts and the end doesn't, so steps that follow on from each other report a point
    // once: 4 to 6 includes 4 but leaves 6 to the next step. After a wrap from 29 to 0 it is the
    // points from 29 on that match, and 0 itself falls to the step after.
    return to < from ? frame < to || frame >= from : from <= frame && frame < to;
}

i32 BtlAnim_PassedRatio(const BtlChar *fighter, Real ratio)
{
    return BtlAnim_PassedFrame(fighter, ratio * BtlAnim_GetLength(fighter));
}

i32 BtlAnim_InFrameRange(const BtlChar *fighter, Real low, Real high)
{
    const BtlObjAnim *animation = animationOf(fighter);
    const Real from = animation->previousFrame, to = animation->frame;
    // Here both ends count, so a range can match in several steps: 6 to 8 is touched by the step
    // from 4 to 6 and again by the one from 6 to 8.
    return to < from ? low <= to || from <= high : low <= to && from <= high;
}

i32 BtlAnim_InRatioRange(const BtlChar *fighter, Real low, Real high)
{
    const Real length = BtlAnim_GetLength(fighter);
    return BtlAnim_InFrameRange(fighter, low * length, high * length);
}
