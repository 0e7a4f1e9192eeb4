// Falling, hitting the ground and lying there.
#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/handlers.h"
#include "actions/melee/reactions.h"
#include "actions/melee/strikes.h"
#include "actions/melee/surfaces.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/events.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/voices.h"
#include "battle/hits/responses.h"
#include "stages/stage.h"

namespace {

// Index into actionLocals. updateLying hands the address of this word to
// BtlReact_TickMemberChange, so it must stay free of other uses while he lies.
constexpr i32 kKnockedOutFrames = 2;                     // word of the action's work
// Stands in for kTenKmh as the last argument of BtlMove_Step wherever he slides or falls. It is
// given as bits so that the float is exact.
constexpr Real kSlidesLong = Real::fromBits(0x3E1E0650); // 5/3 km/h a frame

// On the stages with a ring he doesn't reach its floor while he is free.
bool floatsOverRing(const BtlChar *fighter)
{
    return BtlChar_IsRingStage() && BtlChar_TestFlag(fighter, kFlagHeldAtFloor);
}

// Like the ring test, this leaves out whether he is free. decideInFall adds that, and
// kFlagNoWayOut, through mayMash.
bool mashesToRecover(const BtlChar *fighter)
{
    return BtlReact_MayGetUp(fighter) && BtlInput_IsPressed(fighter, kFaceButtons);
}

void beginLying(BtlChar *fighter)
{
    BtlAnim_Play(fighter, BtlReact_PickDownAnim(fighter), kBlend);
    BtlChar_ClearFlag(fighter, kFlagFlying);
    BtlAct_Swim(fighter);
    BtlEvent_Raise(fighter->actor, kEventLies);
}

// The motion is picked afresh each frame, so he changes over when BtlReact_PickDownAnim starts to
// give another answer, for instance from sliding to lying.
void playLying(BtlChar *fighter)
{
    BtlAnim_AdvanceLoop(fighter, 0);
    const i32 motion = BtlReact_PickDownAnim(fighter);
    // A request during a cross-fade would start another blend on top of the running one, so a new
    // pick waits until the flag is gone.
    if (motion != fighter->animation && !BtlChar_TestFlag(fighter, kFlagCrossFades))
        BtlAnim_Request(fighter, motion, kBlend);
}

// How he lies, by the motion. The first of each pair is on his back, the second on his face.
enum Lying { kSlides, kOther, kLies, kFloats };

// Groups the motions in pairs, so that moving and resting needn't care which side he is on: 213
// and 214 both give kLies. A number outside the three pairs, such as 212, gives kOther, which
// neither falls nor counts as rest.
Lying lyingOf(const BtlChar *fighter)
{
    switch (fighter->animation) {
    case 210:
    case 211:
        return kSlides;
    case 213:
    case 214:
        return kLies;
    case 215:
    case 216:
        return kFloats;
    default:
        return kOther;
    }
}

// Floating uses a steady vertical speed, sliding and lying fall, and kOther gets no vertical move.
// The step comes after these, so it already works with the vertical speed they leave.
void moveLying(BtlChar *fighter, Lying lying)
{
    if (lying == kFloats)
        BtlMove_MoveVertical(fighter, Unit_Speed(3.0_r), kTenKmh);
    else if (lying != kOther)
        BtlMove_Fall(fighter);
    // The dashes belong to contact with the ground; a slide that has left it goes on without them.
    if (lying == kSlides && BtlChar_TestFlag(fighter, kFlagGrounded))
        BtlChar_SetFxBit(fighter, kFxDashes);
    // A slide passes the smaller kSlidesLong, so he loses his speed more slowly than in the other
    // ways of lying.
    BtlMove_Step(fighter, kYawKeep, kPitchLevel, kDirLevel, 0.0_r, lying == kSlides ? kSlidesLong : kTenKmh);
    BtlAct_Swim(fighter);
}

// The motion is advanced first and then sorted by lyingOf, so that movement and rest are judged by
// the motion as it stands after this frame's advance.
void updateLying(BtlChar *fighter)
{
    playLying(fighter);
    const Lying lying = lyingOf(fighter);
    moveLying(fighter, lying);
    // The hurt look depends on weakness alone, while mashing also needs him to be free.
    if (BtlReact_IsWeak(fighter)) {
        BtlChar_SetFlag(fighter, kFlagHurtLook);
        if (BtlChar_IsFree(fighter))
            BtlReact_Mash(fighter);
    }
    if (BtlChar_IsDead(fighter))
        BtlChar_SetFlag(fighter, kFlagNotGrabbable);
    // The test for rest stands before the call, so BtlReact_TickMemberChange isn't reached while
    // he slides or plays another motion. Those frames don't touch the counter it is given.
    const bool isAtRest = lying == kLies || lying == kFloats;
    if (isAtRest && BtlReact_TickMemberChange(fighter, &fighter->actionLocals[kKnockedOutFrames]))
        BtlAct_Request(fighter, kActionKoSwitchLoad);
}

// The grounded flag has to be missing in this frame and the one before, so a single frame without
// contact on uneven ground doesn't make him fall. He must also be higher than 0.3 of his own
// height: with a height of 20, more than 6.
bool hasLostGround(const BtlChar *fighter)
{
    return !BtlChar_TestFlag(fighter, kFlagGrounded) && !BtlChar_TestPrevFlag(fighter, kFlagGrounded) &&
           !BtlChar_TestFlag(fighter, kFlagTouchesStage) && !BtlChar_TestFlag(fighter, kFlagInWater) &&
           BtlAct_GetHeight(fighter) > BtlCharApi_GetHeight(fighter->objectId) * 0.3_r;
}

// The checks don't exclude one another, so one frame can make several requests. Their order
// matters: losing the ground comes first, the ways of getting up next, and stun last.
void decideLying(BtlChar *fighter)
{
    constexpr i32 kLongest = 90;

    if (hasLostGround(fighter))
        BtlAct_Request(fighter, kActionFall);
    if (BtlChar_IsFree(fighter)) {
        // Time alone gets him up here, without input. At actionFrame 90 he still lies; from 91 on
        // the request is made.
        if (fighter->actionFrame > kLongest)
            BtlAct_Request(fighter, BtlChar_TestFlag(fighter, kFlagInWater) ? kActionQuickRecovery : kActionGetUp);
        // The recovery he gets is read from the queue, so BtlAct_GetQueued has to come after
        // BtlAct_CheckRecoveryInput has said yes.
        if (BtlReact_MayGetUp(fighter) && BtlAct_CheckRecoveryInput(fighter, 1))
            BtlAct_Request(fighter, BtlAct_GetQueued(fighter));
        if (floatsOverRing(fighter))
            BtlAct_Request(fighter, kActionQuickRecovery);
    }
    if (fighter->stunFrames > 0)
        BtlAct_Request(fighter, kActionAirStun);
}

} // namespace

void BtlAct_LieDownHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginLying(fighter);
    else if (phase == kActUpdate)
        updateLying(fighter);
    else if (phase == kActDecide)
        decideLying(fighter);
}

namespace {

void beginFall(BtlChar *fighter)
{
    constexpr i32 kFront = 198, kBack = 199;

    // Coming out of a blow-away he gets a blend of 0.3 in place of the usual one.
    const Real blend = BtlAct_GetPrev(fighter) == kActionBlowAway ? 0.3_r : kBlend;
    BtlAnim_Play(fighter, BtlAct_IsAirMotion(fighter, 0) ? kBack : kFront, blend);
    BtlChar_ClearFlag(fighter, kFlagFlying);
}

// Mashing is barred by kFlagNoWayOut here just as in decideInFall. Keep the two tests alike, or he
// could mash without a way to recover, or the other way round.
void updateFall(BtlChar *fighter)
{
    BtlAnim_AdvanceLoop(fighter, 0);
    BtlMove_Step(fighter, kYawKeep, kPitchLevel, kDirKeep, 0.0_r, kSlidesLong);
    BtlMove_Fall(fighter);
    BtlReact_SetFlags(fighter);
    if (BtlReact_IsWeak(fighter) && BtlChar_IsFree(fighter) && !BtlChar_TestFlag(fighter, kFlagNoWayOut))
        BtlReact_Mash(fighter);
}

// On a stage with a ring, contact with the ground is what counts. Elsewhere he also lands shortly
// before contact, when fewer than two frames remain (1.5 will do), or when he touches the stage.
bool lands(const BtlChar *fighter)
{
    const bool isGrounded = BtlChar_TestFlag(fighter, kFlagGrounded);
    return isGrounded || (!BtlChar_IsRingStage() &&
                          (BtlAct_GetFramesToGround(fighter) < 2.0_r || BtlChar_TestFlag(fighter, kFlagTouchesStage)));
}

// Hitting the ground is requested first, and a recovery follows it as a second request if he may
// recover and holds a direction. Without a direction the hard landing stands.
void land(BtlChar *fighter)
{
    BtlAct_Request(fighter, kActionHitGround);
    if (!BtlReact_MayRecover(fighter))
        return;
    // Added before the input is looked at, so the recovery is noted as possible even when he
    // doesn't ask for it.
    BtlColl_AddActionBit(fighter, kActionRecoverGround);
    if (BtlInput_IsHeld(fighter, kDirections))
        BtlAct_Request(fighter, BtlParam_CanFly(fighter) ? kActionRecoverAir : kActionRecoverGround);
}

// The next member needn't wait until a knocked-out one reaches some ground.
bool isLost(const BtlChar *fighter)
{
    constexpr u32 kBottomless = 0x40;

    // Heights grow downwards, so a greater y than the stage's bottom means he is below it. The
    // tick comes last and runs just when both other tests hold; it is given no counter word,
    // unlike the call in updateLying.
    return fighter->pose.groundAttributes & kBottomless && fighter->pose.position.y > BtlStage_GetBottom() &&
           BtlReact_TickMemberChange(fighter, nullptr);
}

// Landing, being lost, water and recovery are tested one after the other without a return, so a
// frame can request more than one of them.
void decideInFall(BtlChar *fighter)
{
    if (lands(fighter))
        land(fighter);
    if (isLost(fighter))
        BtlAct_Request(fighter, kActionKoSwitchLoad);
    if (BtlChar_TestFlag(fighter, kFlagInWater))
        BtlAct_Request(fighter, BtlAct_GetDownAction(fighter));
    const bool mayMash = BtlChar_IsFree(fighter) && !BtlChar_TestFlag(fighter, kFlagNoWayOut);
    // A surface that holds him up is enough by itself. Otherwise he has to be free, have a way
    // out, be allowed to get up and press a face button.
    if (BtlSurface_IsHeldUp(fighter) || (mayMash && mashesToRecover(fighter)))
        BtlAct_Request(fighter, kActionQuickRecovery);
}

} // namespace

void BtlAct_FallHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginFall(fighter);
    else if (phase == kActUpdate)
        updateFall(fighter);
    else if (phase == kActDecide)
        decideInFall(fighter);
}

// Knocked out, or out of strength.
void BtlAct_KnockedOutHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kCollapses = 217;

    if (phase == kActEnter) {
        BtlAnim_Play(fighter, kCollapses, 0.0_r);
        // Whatever speed the last action left is dropped, so he collapses on the spot.
        fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
    } else if (phase == kActUpdate) {
        if (BtlAnim_Advance(fighter, 0)) {
            BtlChar_ClearFlag(fighter, kFlagFlying);
            BtlAct_Request(fighter, BtlAct_GetDownAction(fighter));
        }
        // The first 0.4 of the collapse plays even in the air. After that, at 0.5 for instance,
        // being off the ground turns it into a fall without waiting for the motion's end.
        if (!BtlChar_TestFlag(fighter, kFlagGrounded) && BtlAnim_GetProgress(fighter) > 0.4_r)
            BtlAct_Request(fighter, kActionFall);
        BtlAct_Move(fighter, kYawKeep, kPitchKeep, kDirLevel, 0.0_r, kTenKmh);
        BtlReact_SetFlags(fighter);
    }
}

namespace {

// Can't be 0, because 0 is a real voice in the table below.
constexpr i32 kNone = -1;

// One row of what happens when he hits the ground. A field left at kNone is skipped by hitGround;
// for next it means that BtlAct_GetDownAction chooses.
struct Down {
    i32 motion; // the next one is for his other side
    i32 voice = kNone, sound = kNone, bankSound = kNone, effect = kNone;
    i32 next = kNone; // by how he lies
};

// From kActionDown on.
constexpr Down kDowns[] = {
    {.motion = 185},
    {.motion = 202, .bankSound = 2, .effect = kFxDustBurst},
    {.motion = 204, .voice = 0, .bankSound = 3, .effect = kFxDustBurst, .next = kActionDropDown},
    {.motion = 206, .voice = 1, .sound = 37, .effect = kFxLands, .next = kActionDropDown},
    {.motion = 202, .voice = 1, .sound = 37, .effect = kFxLands},
};

// The row is the distance from kActionDown, so the order of the actions and of the rows must
// agree. There are five rows: the handler may serve kActionDown to kActionDown + 4.
const Down &downOf(const BtlChar *fighter)
{
    return kDowns[fighter->action - kActionDown];
}

void hitGround(BtlChar *fighter)
{
    const Down &down = downOf(fighter);
    // The result of the test is added to the motion: with 1, a row of 206 plays 207, the motion
    // for his other side.
    BtlAnim_Play(fighter, down.motion + BtlAct_IsAirMotion(fighter, 1), 0.0_r);
    // kActionDown itself leaves the flying flag as it was, while the other rows end the flight.
    if (fighter->action != kActionDown)
        BtlChar_ClearFlag(fighter, kFlagFlying);
    if (down.voice != kNone)
        BtlChar_PlayVoice(fighter, down.voice);
    if (down.sound != kNone)
        BtlCharSnd_PlayCommon(fighter, down.sound);
    if (down.bankSound != kNone)
        BtlCharSnd_PlayStage(fighter, down.bankSound);
    if (down.effect != kNone)
        BtlChar_SetFxBit(fighter, down.effect);
}

// Only the end of the motion leads on to the next action. The ring check follows the normal
// request, so a free fighter held over the ring gets a quick recovery as the later one.
void updateDown(BtlChar *fighter)
{
    if (BtlAnim_Advance(fighter, 0)) {
        const i32 next = downOf(fighter).next;
        BtlAct_Request(fighter, next != kNone ? next : BtlAct_GetDownAction(fighter));
        if (BtlChar_IsFree(fighter) && floatsOverRing(fighter))
            BtlAct_Request(fighter, kActionQuickRecovery);
    }
    BtlAct_Move(fighter, kYawKeep, kPitchLevel, kDirLevel, 0.0_r, kSlidesLong);
    BtlReact_SetFlags(fighter);
    if (BtlReact_IsWeak(fighter) && BtlChar_IsFree(fighter))
        BtlReact_Mash(fighter);
}

// Only a long combo lets him up before he lies.
void decideInDown(BtlChar *fighter)
{
    constexpr i32 kLongCombo = 10;

    // Nine hits aren't enough, ten are. The input is checked last, so it isn't asked for while
    // something else keeps him down, and the queue is read after it.
    if (BtlChar_IsFree(fighter) && BtlReact_MayGetUp(fighter) && fighter->combo.hits >= kLongCombo &&
        BtlAct_CheckRecoveryInput(fighter, 0))
        BtlAct_Request(fighter, BtlAct_GetQueued(fighter));
}

} // namespace

void BtlAct_DownHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        hitGround(fighter);
    else if (phase == kActUpdate)
        updateDown(fighter);
    else if (phase == kActDecide)
        decideInDown(fighter);
}
