// One member of the team makes way for another.
#include "actions/action.h"
#include "actions/change/change.h"
#include "actions/decisions.h"
#include "actions/handlers.h"
#include "actions/parameters.h"
#include "actions/super/framework.h"
#include "actions/utilities.h"
#include "battle/events.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/change.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/vibration.h"
#include "battle/fighter/voices.h"
#include "battle/tag.h"
#include "core/math/library.h"
#include "stages/stage.h"
#include "sys/math/vector.h"

#include <algorithm>

// The actions of a change call this in every update, directly or through BtlActChange_Stand, so
// that he stays protected and without input for as long as the change lasts.
void BtlActChange_SetFlags(BtlChar *fighter)
{
    BtlChar_SetFlags(fighter, {kFlagFreezesAll, kFlagShownAlone, kFlagKeepsMaxPower, kFlagPlaced, kFlagChangesForm,
                               kFlagNoLockOn, kFlagRunsThrough, kFlagNoInput});
    BtlAct_IgnoreHits(fighter);
    fighter->holdForced = 1;
}

void BtlActChange_PushBack(BtlChar *fighter)
{
    // The bits are those of the float just below 0.4; writing 0.4 would give a slightly different
    // value.
    BtlAct_PushBack(fighter, Real::fromBits(0x3ECCCCCC), 3.0_r);
}

void BtlActChange_Finish(BtlChar *fighter)
{
    // An action forced by the story goes first; otherwise he returns to neutral.
    BtlAct_Request(fighter, BtlAct_CheckStoryForced(fighter) ? BtlAct_GetQueued(fighter) : kActionNeutral);
}

void BtlActChange_Stand(BtlChar *fighter, i32 pitchGoal)
{
    BtlMove_Step(fighter, kYawKeep, pitchGoal, kDirKeep, 0.0_r, kTenKmh);
    BtlActChange_SetFlags(fighter);
}

void BtlActChange_ReturnToPlace(BtlChar *fighter)
{
    // Either script flag is enough to leave him where he is. The flags rely on a placement saved
    // earlier, as beginLeaving does.
    if (!BtlChar_TestFlag(fighter, kFlagScriptPosition) && !BtlChar_TestFlag(fighter, kFlagScriptRotation))
        BtlChar_SetFlags(fighter, {kFlagPlaceAtSaved, kFlagWarps});
}

namespace {

constexpr i32 kLands = 45, kStands = 0, kHovers = 38; // motions

void requestMember(BtlChar *fighter)
{
    // The request must name the next member before the action's first update, which is when both
    // callers read it.
    const BtlSwitchRequest &next = fighter->switchRequest;
    BtlChange_RequestChara(fighter->actor, next.chara, next.costume, next.formWord, next.models[0], next.models[1],
                           next.models[2]);
}

void endFrame(BtlChar *fighter)
{
    // Brakes him, levels him and sets the flags of a change, so it belongs at the end of an
    // update, after the motion's own movement.
    BtlActChange_Stand(fighter, kPitchLevel);
    BtlChar_SetFlags(fighter, {kFlagNotSeenThrough, kFlagNoMemberChoice});
}

void hide(BtlChar *fighter)
{
    BtlChar_SetFlags(fighter, {kFlagVanished, kFlagCamFrozen});
}

void stop(BtlChar *fighter)
{
    fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
}

} // namespace

// He flies away.
namespace {

constexpr i32 kJumps = 238, kFlies = 47;

void beginLeaving(BtlChar *fighter)
{
    constexpr i32 kCut = 2;

    BtlAnim_Play(fighter, kJumps, 0.0_r);
    // Prepared as the second motion while he jumps; jump makes it the main one when the first is
    // over.
    BtlAnim_PlaySub(fighter, kFlies);
    stop(fighter);
    BtlMove_SetHeading(fighter, fighter->pose.rotation.y, 0.0_r);
    // Saved while he still stands where he fought, ahead of the flag that puts him in the centre.
    // endArrival brings the new member back to this spot.
    BtlChar_SavePlacement(fighter);
    BtlChar_SetFlag(fighter, kFlagPlaceAtCentre);
    BtlChar_ResetLook(fighter);
    ChrCam_RequestCut(fighter, kSharedCut, kCut);
}

void jump(BtlChar *fighter)
{
    BtlMove_Fall(fighter);
    if (!BtlAnim_Advance(fighter, 0))
        return;
    // Reached once the jump has ended. From the next update on the motion is kFlies, and
    // leaveField calls flyAway instead.
    BtlChar_SetFlag(fighter, kFlagTakesRootYaw);
    BtlAnim_RequestSubToMain(fighter);
    BtlAnim_SetBlend(fighter, kBlend);
    BtlCharSnd_PlayCommon(fighter, BtlParam_GetDashSound(fighter));
}

void flyAway(BtlChar *fighter)
{
    constexpr Real kSpeed = Real::fromBits(0xC11425EC); // 100 km/h
    constexpr i32 kRises = 14, kVanishes = 15, kShortest = 45;

    BtlAnim_AdvanceLoop(fighter, 0);
    BtlChar_SetFlag(fighter, kFlagNoCeiling);
    BtlChar_SetFxBit(fighter, kFxPowerUp);
    BtlChar_SetFxBit(fighter, kFxCharacter);
    // Counts this motion's updates: 1 to 14 climb, 15 shows the effect and plays the sound, and
    // from 16 on he is hidden. land counts in the same slot, which is back at 0 when he goes.
    i32 *frame = &fighter->actionLocals[kSuperFrames];
    ++*frame;
    if (*frame <= kRises)
        BtlMove_MoveVertical(fighter, kSpeed, kAtOnce);
    else
        BtlMove_BrakeVertical(fighter);
    if (*frame == kVanishes) {
        BtlChar_SetFxBit(fighter, kFxVanish);
        BtlCharSnd_PlayCommon(fighter, kCommonVanish);
    } else if (*frame > kVanishes) {
        BtlChar_SetFlag(fighter, kFlagVanished);
    }
    // Both conditions must hold. A model that loads early still waits for frame 46, and a late one
    // keeps him here, hidden, until it has come.
    if (*frame <= kShortest || !BtlChange_IsLoadedFor(fighter->actor))
        return;
    BtlAct_Request(fighter, kActionSwitchArrive);
    BtlChange_SetReady(fighter->actor);
    BtlChar_SetFxBit(fighter, kFxPowerUpEnd);
    *frame = 0;
}

void leaveField(BtlChar *fighter)
{
    constexpr i32 kFarewell = 16;

    // Requested at once, so that the next member loads while this one jumps and flies off.
    if (fighter->actionFrame == 1) {
        BtlChar_PlayVoice(fighter, kFarewell);
        requestMember(fighter);
    }
    if (fighter->animation == kJumps)
        jump(fighter);
    else if (fighter->animation == kFlies)
        flyAway(fighter);
    endFrame(fighter);
}

} // namespace

// Has no decide phase: flyAway itself requests the next action in an update.
void BtlAct_SwitchLeave(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginLeaving(fighter);
    else if (phase == kActUpdate)
        leaveField(fighter);
}

// The other one comes down.
void BtlAct_SwitchArriveWait(BtlChar *fighter, BtlActPhase phase)
{
    // A hidden stop between the two members. The change is marked as done on entering, and the
    // first decide phase goes on to the landing.
    if (phase == kActEnter) {
        BtlAnim_Play(fighter, kStands, 0.0_r);
        BtlChange_SetDone(fighter->actor);
    } else if (phase == kActUpdate) {
        endFrame(fighter);
        hide(fighter);
    } else if (phase == kActDecide) {
        BtlAct_Request(fighter, kActionSwitchLand);
    }
}

namespace {

constexpr i32 kGreeting = 15; // voice

void beginLanding(BtlChar *fighter)
{
    constexpr i32 kCut = 3;

    BtlAnim_Play(fighter, kLands, 0.0_r);
    BtlChar_SetFlag(fighter, kFlagPlaceAtCentre);
    ChrCam_RequestCut(fighter, kSharedCut, kCut);
}

void land(BtlChar *fighter)
{
    constexpr i32 kWaits = 7;
    constexpr Real kHiddenUntil = 0.5_r; // progress

    // The counter is tested first, so the motion stands still for 7 updates and advances from the
    // 8th. The effect, sound and voice come when the landing passes into standing.
    if (++fighter->actionLocals[kSuperFrames] > kWaits && BtlAnim_AdvanceThen(fighter, 0, kStands, kBlend)) {
        BtlChar_SetFxBit(fighter, kFxAppear);
        BtlCharSnd_PlayCommon(fighter, kCommonVanish);
        BtlChar_PlayVoice(fighter, kGreeting);
    }
    // Covers the 7 updates of waiting and the first half of the landing.
    if (BtlAnim_GetProgress(fighter) < kHiddenUntil)
        BtlChar_SetFlag(fighter, kFlagVanished);
}

void standAfterLanding(BtlChar *fighter)
{
    constexpr Real kEnough = 0.2_r; // progress

    BtlAnim_Advance(fighter, 0);
    if (BtlAnim_GetProgress(fighter) <= kEnough)
        return;
    // The decide phase reads this and finishes the action. The event for being ready is thus
    // raised before endArrival raises the one for the change.
    fighter->actionLocals[kSuperDone] = 1;
    BtlEvent_Raise(fighter->side, kEventMemberReady);
    BtlChar_SetFlag(fighter, kFlagCamSnaps);
}

void arrive(BtlChar *fighter)
{
    if (fighter->animation == kLands)
        land(fighter);
    else if (fighter->animation == kStands || fighter->animation == kHovers)
        standAfterLanding(fighter);
    BtlMove_BrakeVertical(fighter);
    endFrame(fighter);
}

void endArrival(BtlChar *fighter)
{
    BtlChar_SetFlag(fighter, kFlagNoCrossFade);
    // Tested before the flag is cleared below; the other way round, he would be sent back in any
    // case.
    if (!BtlChar_TestFlag(fighter, kFlagRingOut)) // else he would have lost there, too, and stays in the centre
        BtlActChange_ReturnToPlace(fighter);
    BtlChar_ClearFlag(fighter, kFlagRingOut);
    BtlEvent_Raise(fighter->side, kEventMemberChanged);
    BtlChar_AddStageTimer(2.0_r);
}

} // namespace

void BtlAct_SwitchArriveLand(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginLanding(fighter);
    else if (phase == kActUpdate)
        arrive(fighter);
    else if (phase == kActLeave)
        endArrival(fighter);
    else if (fighter->actionLocals[kSuperDone])
        BtlActChange_Finish(fighter);
}

// After a knock-out.
namespace {

// Set by beginKoLoad in kSuperBits and read in every update of loadNext.
constexpr i32 kArenaView = 1; // bit of the work

BtlCamCut makeCut(Real yaw, Real pitch, Real distance, i32 frames)
{
    constexpr u32 kFlags = BtlCamCut::kSnapsAtStart | BtlCamCut::kSnapsAtEnd | BtlCamCut::kPriority | BtlCamCut::kHolds;

    // Starts out zeroed, so deltas and points that a caller doesn't set are 0. Nodes start at -1,
    // and callers replace those they need.
    BtlCamCut cut{};
    cut.yaw = yaw;
    cut.pitch = pitch;
    cut.distance = distance;
    cut.eyeNode = cut.eyeEndNode = cut.lookNode = cut.lookEndNode = -1;
    cut.frames = frames;
    cut.flags = kFlags;
    return cut;
}

// Who has left the stage can't be shown.
bool BtlActSwitch_SetLeaveCut(BtlChar *fighter)
{
    constexpr i32 kFrames = 60, kBody = 3;

    // y grows downwards, so a position up to the bottom's y is still on the stage. He is shown
    // only if that holds and he doesn't come from kActionAwaitsMember. The result tells the caller
    // whether the stage is shown instead.
    if (fighter->pose.position.y <= BtlStage_GetBottom() && fighter->prevAction != kActionAwaitsMember) {
        const Real height = BtlCharApi_GetHeight(fighter->objectId);
        // Scaled by his height: 20 gives a distance of 30 and a delta of 10.
        BtlCamCut cut = makeCut(0.0_r, -0.9_r, height * 1.5_r, kFrames);
        cut.yawDelta = kHalfPi;
        cut.pitchDelta = -0.4_r;
        cut.distanceDelta = height * 0.5_r;
        cut.eyeNode = cut.eyeEndNode = cut.lookNode = cut.lookEndNode = kBody;
        ChrCam_SetCut(fighter, cut);
        return false;
    }
    Vec4 centre, rotation;
    BtlStage_GetPlace(&centre, &rotation);
    // Smaller y is higher, so this lifts the point by 5.
    centre.y -= 5.0_r;
    BtlCamCut cut = makeCut(0.0_r, -0.2_r, 100.0_r, kFrames);
    cut.yawDelta = -kPi / 4.0_r;
    cut.eye = cut.center = cut.look = centre;
    ChrCam_SetCut(fighter, cut);
    return true;
}

void beginKoLoad(BtlChar *fighter)
{
    constexpr i32 kLies = 214, kFloats = 216;

    BtlAnim_Play(fighter, BtlChar_TestFlag(fighter, kFlagInWater) ? kFloats : kLies, 0.0_r);
    stop(fighter);
    // Comes before the action's first update, in which loadNext passes the switch request on.
    BtlAct_PrepareSwitch(fighter);
    // In the view of the stage he mustn't appear, so the bit makes loadNext hide him.
    if (BtlActSwitch_SetLeaveCut(fighter))
        fighter->actionLocals[kSuperBits] |= kArenaView;
}

void loadNext(BtlChar *fighter)
{
    if (fighter->actionFrame == 1) {
        requestMember(fighter);
    } else if (fighter->actionFrame > 1 && BtlChange_IsLoadedFor(fighter->actor)) {
        // Asked from the second frame on, after the request of the first. Until the model has
        // loaded, the motion loops and this action goes on.
        BtlAct_Request(fighter, kActionKoSwitchEnter);
        BtlChange_SetReady(fighter->actor);
    }
    BtlAnim_AdvanceLoop(fighter, 0);
    BtlMove_BrakeVertical(fighter);
    endFrame(fighter);
    if (fighter->actionLocals[kSuperBits] & kArenaView)
        BtlChar_SetFlag(fighter, kFlagVanished);
}

} // namespace

void BtlAct_KoSwitchLoad(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginKoLoad(fighter);
    else if (phase == kActUpdate)
        loadNext(fighter);
    else if (phase == kActLeave)
        BtlChar_SetFlag(fighter, kFlagNoCrossFade);
}

// From where he flies in: away from the opponent and 40 degrees up.
static Vec4 findEntryDirection(const Vec4 &start, const Vec4 &opponent)
{
    constexpr Real kSteep = Real::fromBits(0x3F32B8C1); // 40 degrees
    constexpr Real kSamePlace = 0.001_r;

    Vec4 way;
    Vec3_Sub(&way, &start, &opponent);
    // Replaces the difference in height by a fixed slope: 100 apart on the ground gives a y of
    // about -83.9, which points up.
    way.y = -BtlUtil_LengthXZ(&way) * Port_tanf(kSteep);
    // With both in one place there is no direction to normalize. The substitute points 20 degrees
    // up along z and has length 1 already.
    if (Vec3_Length(&way) < kSamePlace) {
        const Real flat = Unit_Radians(20.0_r);
        return {0.0_r, -Port_sinf(flat), Port_cosf(flat), 0.0_r};
    }
    Vec3_Normalize(&way, &way);
    return way;
}

void BtlActSwitch_SaveEntryPlacement(BtlChar *fighter)
{
    constexpr Real kFarthest = 300.0_r;

    Vec4 start, opponent, rotation;
    // The team's starting places are used, not where the fighters are now. The rotation is only a
    // place to write to and gets its real value further down.
    BtlStage_GetStartPlace(TagBattle_Team(fighter->actor), &start, &rotation, 0);
    BtlStage_GetStartPlace(TagBattle_Team(BtlOpp_GetPlayer(fighter)), &opponent, &rotation, 0);
    const Vec4 way = findEntryDirection(start, opponent);
    Vec4 entry;
    // Goes up along the direction to the top of the stage, but at most 300. Dividing works because
    // way.y is about -0.643, or -0.342 for the substitute, and never 0. From y 0 to a top at -90
    // that makes about 140.
    Vec3_ScaleAdd(&entry, &way, &start, std::min((BtlStage_GetTop() - start.y) / way.y, kFarthest));
    entry.w = 1.0_r;
    // His own radius is taken off, so that his whole body counts and not just its centre.
    BtlUtil_DrawIn(&entry, BtlStage_GetInnerRadius() - BtlCharApi_GetRadius(fighter->objectId));
    Vec4 hill = {entry.x, start.y, entry.z, 1.0_r}; // that he would begin in
    BtlStage_PutOnGround(&hill);
    // Measured after the place was drawn in, as the ground differs from spot to spot. The smaller
    // y is the higher one: with ground at -150 and a height of 20, an entry at -100 is raised to
    // -170.
    entry.y = std::min(entry.y, hill.y - BtlCharApi_GetHeight(fighter->objectId));
    rotation = {0.0_r, Port_atan2f(way.x, way.z), 0.0_r, 0.0_r};
    BtlChar_SetSavedPlacement(fighter, &entry, &rotation, &entry, 0, 0);
}

void BtlAct_KoSwitchEnterWait(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        BtlAnim_Play(fighter, kStands, 0.0_r);
        BtlChange_SetDone(fighter->actor);
        // Not before: when both sides change, the first to arrive cuts the other's change off.
        BtlChar_ClearFlag(fighter, kFlagChangeAfterKo);
        BtlChar_ClearFlag(fighter, kFlagRingOut);
        // Must precede the flags below, which send him to the saved placement.
        BtlActSwitch_SaveEntryPlacement(fighter);
        BtlChar_SetFlags(fighter, {kFlagPlaceAtSaved, kFlagWarps});
    } else if (phase == kActUpdate) {
        endFrame(fighter);
        hide(fighter);
    } else if (phase == kActDecide) {
        BtlAct_Request(fighter, kActionKoSwitchFlyIn);
    }
}

namespace {

constexpr i32 kFliesIn = 25;

Vec4 getStartPlace(const BtlChar *fighter)
{
    Vec4 place, rotation;
    BtlStage_GetStartPlace(TagBattle_Team(fighter->actor), &place, &rotation, 0);
    return place;
}

void BtlActSwitch_SetEnterCut(BtlChar *fighter)
{
    constexpr i32 kFrames = 15, kChest = 17;

    const Real height = BtlCharApi_GetHeight(fighter->objectId);
    // Half a turn from his heading, so the camera looks at him from the front. The distance grows
    // with his height.
    BtlCamCut cut = makeCut(BtlUtil_WrapAngle(fighter->pose.headingYaw + kPi), 0.0_r, height + 5.0_r, kFrames);
    cut.lookEndNode = kChest;
    cut.eye = getStartPlace(fighter);
    cut.eye.y -= height * 0.3_r;
    cut.center = cut.look = cut.eye;
    // For a height of 20 the eye is 6 above the starting place and the look point 16 above it,
    // since both subtractions go upwards.
    cut.look.y -= height * 0.5_r;
    ChrCam_SetCut(fighter, cut);
}

void beginFlyIn(BtlChar *fighter)
{
    const Vec4 place = getStartPlace(fighter);
    // On a stage that has just come he stands there already, and nothing would end his flight.
    BtlAnim_Play(fighter, BtlChar_TestFlag(fighter, kFlagGrounded) ? kLands : kFliesIn, 0.0_r);
    // Limits of kPi let him face his starting place at once. This goes before the cut, which is
    // built from his heading.
    BtlMove_TurnToPoint(fighter, &place, kPi, kPi);
    BtlMove_TurnModelYaw(fighter, kPi, 1.0_r);
    BtlCharSnd_PlayCommon(fighter, BtlParam_GetDashSound(fighter));
    BtlActSwitch_SetEnterCut(fighter);
}

void flyIn(BtlChar *fighter)
{
    constexpr Real kSpeed = Real::fromBits(0x41B92F68); // 250 km/h

    const i32 motion = fighter->animation;
    if (motion == kFliesIn) {
        BtlAnim_AdvanceLoop(fighter, 0);
        // Moves along his pitch, so the turn towards the starting place also brings him down.
        BtlMove_Step(fighter, kYawKeep, kPitchKeep, kDirAheadPitched, kSpeed, kTenKmh);
        BtlMove_BrakeVertical(fighter);
        BtlChar_SetFlag(fighter, kFlagBreaksStage);
        // Adding 0 turns each entry into a plain integer, so that the list has a single element
        // type.
        for (const i32 effect : {kFxPowerUp + 0, kFxBlurFull + 0, kFxCharacter + 0})
            BtlChar_SetFxBit(fighter, effect);
    } else if (motion == kLands) {
        BtlAnim_AdvanceThen(fighter, 0, kStands, kBlend);
        // The landing takes his speed away at once, whereas standing afterwards lets it run out.
        BtlAct_Move(fighter, kYawKeep, kPitchLevel, kDirAheadPitched, 0.0_r, kAtOnce);
    } else {
        BtlAnim_AdvanceLoop(fighter, 0);
        BtlAct_Move(fighter, kYawKeep, kPitchLevel, kDirAheadPitched, 0.0_r, kTenKmh);
    }
    // endFrame isn't used here: its step with speed 0 and level pitch would work against the
    // flight.
    BtlActChange_SetFlags(fighter);
    BtlChar_SetFlags(fighter, {kFlagNotSeenThrough, kFlagNoMemberChoice});
}

void decideFlight(BtlChar *fighter)
{
    // Touching the stage ends the flight only if the ground didn't break, so he can crash through
    // what gives way. Standing on ground or being held at the floor ends it too.
    const bool touches = BtlChar_TestFlag(fighter, kFlagTouchesStage) && !BtlChar_TestFlag(fighter, kFlagGroundBroke);
    if (!BtlChar_TestFlag(fighter, kFlagGrounded) && !touches && !BtlChar_TestFlag(fighter, kFlagHeldAtFloor))
        return;
    BtlAnim_Request(fighter, kLands, kBlend);
    BtlChar_SetFxBit(fighter, kFxLands);
    BtlCharSnd_PlayCommon(fighter, kCommonHeavyLanding);
    BtlChar_PlayVoice(fighter, kGreeting);
    fighter->pose.forwardSpeed = 0.0_r;
    ChrCam_AddShake(fighter, 3.0_r, 0.7_r);
    BtlChar_Vibrate(fighter, 1.0_r, 0.5_r);
}

void decideFlyIn(BtlChar *fighter)
{
    constexpr i32 kIsReady = 30;

    if (fighter->animation == kFliesIn)
        decideFlight(fighter);
    if (fighter->animation != kStands)
        return;
    // Counts only decisions made while standing. The 30th reports that he is ready; from the 31st
    // on the round's restart is asked for and the change reported. No next action is requested
    // here.
    const i32 frame = ++fighter->actionLocals[kSuperFrames];
    if (frame == kIsReady)
        BtlEvent_Raise(fighter->side, kEventMemberReady);
    if (frame <= kIsReady)
        return;
    BtlChar_SetFlag(fighter, kFlagRestartRound);
    BtlEvent_Raise(fighter->side, kEventMemberChanged);
}

} // namespace

void BtlAct_KoSwitchFlyIn(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginFlyIn(fighter);
    else if (phase == kActUpdate)
        flyIn(fighter);
    else if (phase == kActDecide)
        decideFlyIn(fighter);
}

void BtlAct_RoundReset(BtlChar *fighter, BtlActPhase phase)
{
    // Ends at its first decision. The rest happens on leaving, so it also takes place if another
    // action cuts this one short.
    if (phase == kActDecide) {
        BtlActChange_Finish(fighter);
    } else if (phase == kActLeave) {
        BtlChar_SetFxBit(fighter, kFxPowerUpEnd);
        BtlChar_SetFlags(fighter, {kFlagCamNoDrift, kFlagCamSnaps, kFlagNoCrossFade});
        BtlChar_AddStageTimer(2.0_r);
    }
}
