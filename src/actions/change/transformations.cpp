// Fighters who take another form. Each scene goes on until the new model is there, and the change is paid for when it
// comes.
#include "actions/action.h"
#include "actions/change/change.h"
#include "actions/change/scene.h"
#include "actions/handlers.h"
#include "actions/parameters.h"
#include "actions/super/framework.h"
#include "actions/utilities.h"
#include "battle/events.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/change.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/partner.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/vibration.h"
#include "battle/fighter/voices.h"
#include "net/session.h"

// Plays the transformation scenes as actions driven by phase: enter, update, decide, and leaving
// for whatever else comes. Entering stops the fighter and saves his placement, and the new form is
// requested then or in the first update. Each update steers by the current animation; once the
// form is loaded, it requests the next motion and marks the change ready. When the motion that
// shows the new form ends, a flag in actionLocals is set, and the decide phase finishes the action
// when it sees it.
constexpr i32 kCry = 14, kLastCry = 34; // voices

// Call it before raising a flag that moves him, since BtlChar_SavePlacement records where he is
// now and appear later asks for that saved place. Speeds and heading are settled before the save.
void BtlFormScene_BeginChange(BtlChar *fighter)
{
    fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
    BtlMove_SetHeading(fighter, fighter->pose.rotation.y, 0.0_r);
    BtlChar_SavePlacement(fighter);
    BtlChar_ResetLook(fighter);
    BtlEvent_Raise(fighter->side, kEventFormChangeBegins);
}

// Sends the request and waits for nothing. The scene must go on polling BtlFormScene_AwaitChange,
// and formRequest must stay as it is, since the cost and the character are read from it later.
void BtlFormScene_RequestChange(BtlChar *fighter)
{
    BtlChange_RequestForm(fighter->actor, fighter->formRequest);
}

void BtlFormScene_RequestPartner(BtlChar *fighter, i32 form)
{
    constexpr i32 kBesideHim = 2;

    BtlChange_RequestObject(fighter->actor, fighter->formRequest.extra, fighter->formRequest.partCostume, form,
                            kBesideHim);
}

// Polled in each update of a waiting motion: until the form is loaded it returns with nothing
// changed. The caller has to stop once the next motion plays, which the scenes do by branching on
// fighter->animation.
void BtlFormScene_AwaitChange(BtlChar *fighter, i32 next)
{
    if (!BtlChange_IsLoadedFor(fighter->actor))
        return;
    BtlAnim_Request(fighter, next, 0.0_r);
    BtlChange_SetReady(fighter->actor);
}

// The flag links two phases: the update that sees the last motion end sets it, and
// BtlFormScene_DecideEnd reads it. This counts on the action's locals being zero when the action
// starts.
void BtlFormScene_EndChange(BtlChar *fighter)
{
    fighter->actionLocals[kSuperDone] = 1;
    BtlEvent_Raise(fighter->side, kEventFormReady);
}

void BtlFormScene_DecideEnd(BtlChar *fighter)
{
    if (fighter->actionLocals[kSuperDone])
        BtlActChange_Finish(fighter);
}

void BtlFormScene_Leave(BtlChar *fighter, Real seconds)
{
    BtlChar_SetFlag(fighter, kFlagNoCrossFade);
    BtlEvent_Raise(fighter->side, kEventFormChanged);
    // A time of 0 adds no timer; the turning scene passes 0, the others here 2.
    if (seconds > 0.0_r)
        BtlChar_AddStageTimer(seconds);
}

void BtlFormScene_LeaveStage(BtlChar *fighter, Real seconds)
{
    BtlActChange_ReturnToPlace(fighter);
    BtlChar_SetFlag(fighter, kFlagStopDemoCamera);
    BtlFormScene_Leave(fighter, seconds);
}

namespace {

void pay(BtlChar *fighter)
{
    Klx_SpendTransformKi(fighter, fighter->formRequest.cost);
}

// Asks the same question as BtlFormScene_AwaitChange, just before it, so the cost is taken in the
// update that requests the next motion and not while he waits. Another call with the form still
// loaded would charge him again; callers avoid that by leaving this branch once the new motion
// plays.
void changeAndPay(BtlChar *fighter, i32 next)
{
    if (BtlChange_IsLoadedFor(fighter->actor))
        pay(fighter);
    BtlFormScene_AwaitChange(fighter, next);
}

void hold(BtlChar *fighter)
{
    BtlActChange_Stand(fighter, kPitchKeep);
    BtlMove_BrakeVertical(fighter);
}

void shake(BtlChar *fighter, Real shakeTime, Real padTime)
{
    ChrCam_AddShake(fighter, 5.0_r, shakeTime);
    BtlChar_Vibrate(fighter, 1.0_r, padTime);
}

// The usual scene: he gathers his power, and the new form appears with a burst.
constexpr i32 kGathers = 375, kWaits = 376, kAppears = 377;
enum Cut { kFirstCut = 4, kWaitCut, kLastCut };

// Serves the heavy scene as well. kWaits is started as the sub animation already, so that gather
// can hand it over to the main one when kGathers ends.
void beginGathering(BtlChar *fighter)
{
    BtlAnim_Play(fighter, kGathers, 0.0_r);
    BtlAnim_PlaySub(fighter, kWaits);
    BtlFormScene_BeginChange(fighter);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    BtlChar_SetFlag(fighter, kFlagRestartsBob);
    ChrCam_RequestCut(fighter, kOwnCut, kFirstCut);
}

// Until the model is there.
void gather(BtlChar *fighter)
{
    // Loading is checked only in kWaits, so kGathers plays to its end even if the model is there
    // early. kWaits then loops for as long as loading takes.
    if (fighter->animation == kWaits) {
        BtlAnim_AdvanceLoop(fighter, 0);
        changeAndPay(fighter, kAppears);
    } else if (BtlAnim_Advance(fighter, 0)) {
        BtlAnim_RequestSubToMain(fighter);
    }
    // The opening cut is left to run out. After that the waiting cut is requested, and again if it
    // ends before the form has come.
    if (!ChrCam_IsCutActive(fighter))
        ChrCam_RequestCut(fighter, kOwnCut, kWaitCut);
}

void appear(BtlChar *fighter)
{
    if (BtlAnim_IsNew(fighter)) {
        BtlChange_SetDone(fighter->actor);
        BtlChar_SetFlags(fighter, {kFlagPlaceAtSaved, kFlagWarps});
        BtlChar_SetFxBit(fighter, kFxTransformFlash);
        ChrCam_RequestCut(fighter, kOwnCut, kLastCut);
    }
    if (BtlAnim_Advance(fighter, 0)) {
        BtlFormScene_EndChange(fighter);
        BtlChar_SetFxBit(fighter, kFxTransformEnd);
    }
}

} // namespace

namespace {

// One form has recorded cries of its own.
void cry(BtlChar *fighter, i32 voice, i32 line)
{
    constexpr i32 kCharacter = 151, kCostume = 2;

    const BtlFormRequest &form = fighter->formRequest;
    // The recorded line needs the requested form to have both this character and this costume,
    // outside ranked play. In other cases the ordinary voice is used, so callers give both
    // numbers.
    if (!Port_RankedActive() && form.chara == kCharacter && form.costume == kCostume)
        BtlCharSnd_PlayVoice(fighter, line);
    else
        BtlChar_PlayVoice(fighter, voice);
}

void showNewForm(BtlChar *fighter)
{
    constexpr i32 kLine = 47, kSound = 83, kOtherSound = 76;

    // appear goes first and advances the motion. BtlAnim_IsNew is asked again after it, so it must
    // still hold in that same update.
    appear(fighter);
    if (BtlAnim_IsNew(fighter)) {
        cry(fighter, kLastCry, kLine);
        const bool isOther = BtlParam_GetFlags(fighter) & BtlParamBlock::kOtherChangeSound;
        BtlCharSnd_PlayCommon(fighter, isOther ? kOtherSound : kSound);
    } else if (BtlAnim_WasNew(fighter)) {
        shake(fighter, 0.4_r, 0.5_r);
    }
}

void updateGathering(BtlChar *fighter)
{
    constexpr i32 kLine = 94, kSound = 84;

    if (fighter->actionFrame == 1) {
        BtlCharSnd_PlayCommon(fighter, kSound);
        cry(fighter, kCry, kLine);
        BtlChar_SetFxBit(fighter, kFxTransform);
        BtlFormScene_RequestChange(fighter);
    }
    if (fighter->animation == kAppears) {
        showNewForm(fighter);
    } else {
        BtlActChange_PushBack(fighter);
        gather(fighter);
    }
    hold(fighter);
    BtlChar_SetFxBit(fighter, kFxDark);
    BtlChar_SetFxBit(fighter, kFxAuraEnd);
}

} // namespace

void BtlAct_TransformGathering(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginGathering(fighter);
    else if (phase == kActUpdate)
        updateGathering(fighter);
    else if (phase == kActDecide)
        BtlFormScene_DecideEnd(fighter);
    else
        BtlFormScene_Leave(fighter, 2.0_r);
}

// One that costs nothing.
namespace {

constexpr i32 kTurns = 399, kTurnWaits = 400, kTurned = 401;

void beginTurning(BtlChar *fighter)
{
    constexpr i32 kCut = 0, kSound = 84;

    BtlAnim_Play(fighter, kTurns, 0.0_r);
    BtlAnim_PlaySub(fighter, kTurnWaits);
    BtlFormScene_BeginChange(fighter);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    BtlChar_SetFlag(fighter, kFlagRestartsBob);
    ChrCam_RequestCut(fighter, kSharedCut, kCut);
    BtlCharSnd_PlayCommon(fighter, kSound);
    BtlFormScene_RequestChange(fighter);
}

void showTurned(BtlChar *fighter)
{
    constexpr i32 kStream = 36148;
    constexpr Real kBlackUntil = 3.0_r;

    if (BtlAnim_IsNew(fighter)) {
        BtlChange_SetDone(fighter->actor);
        BtlCharSnd_PlayStream(fighter, kStream);
        BtlChar_PlayVoice(fighter, kLastCry);
        BtlChar_SetFlags(fighter, {kFlagPlaceAtSaved, kFlagWarps});
    }
    // Read before the motion advances: he is black at frames 0, 1 and 2, and no longer from 3.0
    // on.
    if (BtlAnim_GetFrame(fighter) < kBlackUntil)
        BtlChar_SetFxBit(fighter, kFxBlack);
    if (BtlAnim_Advance(fighter, 0))
        BtlFormScene_EndChange(fighter);
}

void updateTurning(BtlChar *fighter)
{
    if (fighter->animation == kTurned) {
        showTurned(fighter);
    } else if (fighter->animation == kTurnWaits) {
        BtlAnim_AdvanceLoop(fighter, 0);
        // Awaits directly instead of through changeAndPay, which is what makes this change free.
        BtlFormScene_AwaitChange(fighter, kTurned);
    } else if (BtlAnim_Advance(fighter, 0)) {
        BtlAnim_RequestSubToMain(fighter);
    }
    hold(fighter);
    BtlChar_SetFxBit(fighter, kFxAuraEnd);
}

} // namespace

void BtlAct_TransformTurning(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginTurning(fighter);
    else if (phase == kActUpdate)
        updateTurning(fighter);
    else if (phase == kActDecide)
        BtlFormScene_DecideEnd(fighter);
    else
        BtlFormScene_Leave(fighter, 0.0_r);
}

// In the stage's middle, with a filmed camera.
namespace {

constexpr i32 kFilmed = 420;

void beginFilmed(BtlChar *fighter)
{
    BtlAnim_Play(fighter, kFilmed, 0.0_r);
    BtlFormScene_BeginChange(fighter);
    BtlChar_SetFlags(fighter, {kFlagPlaceAtCentre, kFlagTechCamera0});
}

// Unlike appear, it doesn't send him to his saved place: he stays at the centre until
// BtlFormScene_LeaveStage returns him.
void showFilmedForm(BtlChar *fighter)
{
    if (BtlAnim_IsNew(fighter)) {
        BtlChange_SetDone(fighter->actor);
        BtlChar_SetFxBit(fighter, kFxTransformFlash);
        BtlChar_PlayVoice(fighter, kLastCry);
        BtlChar_SetFlag(fighter, kFlagTechCamera2);
        BtlChar_Vibrate(fighter, 1.0_r, 0.5_r);
        BtlCharSnd_PlayStream(fighter, kChangeStream);
    }
    if (BtlAnim_Advance(fighter, 0)) {
        BtlFormScene_EndChange(fighter);
        BtlChar_SetFxBit(fighter, kFxTransformEnd);
    }
}

void updateFilmed(BtlChar *fighter)
{
    constexpr i32 kSound = 84;
    constexpr i32 kKindWithFirstSound = 4, kKindWithSecondSound = 3;

    if (fighter->actionFrame == 1) {
        BtlCharSnd_PlayCommon(fighter, kSound);
        BtlChar_SetFxBit(fighter, kFxTransform);
        BtlFormScene_RequestChange(fighter);
    }
    if (fighter->animation == kAppears) {
        showFilmedForm(fighter);
    } else {
        // There is no waiting motion here. Loading is checked in updates where the filmed motion
        // reports its end, and again in each such update until the form is there.
        if (BtlAnim_Advance(fighter, 0))
            changeAndPay(fighter, kAppears);
        BtlChar_SetFxBit(fighter, kFxDarkByMotion);
        BtlChar_SetFlag(fighter, kFlagVoiceOnEvent);
    }
    BtlAct_Move(fighter, kYawKeep, kPitchLevel, kDirKeep, 0.0_r, kTenKmh);
    BtlActChange_SetFlags(fighter);
    BtlChar_SetFlag(fighter, kFlagNotSeenThrough);
    BtlChar_SetFxBit(fighter, kFxAuraEnd);
    // Kind 4 raises kFlagStreamOnEvent and kind 3 the flag numbered one higher; other kinds raise
    // neither. The sum needs those two flags to stay neighbours.
    if (fighter->formRequest.kind == kKindWithFirstSound)
        BtlChar_SetFlag(fighter, kFlagStreamOnEvent);
    else if (fighter->formRequest.kind == kKindWithSecondSound)
        BtlChar_SetFlag(fighter, kFlagStreamOnEvent + 1);
}

} // namespace

void BtlAct_TransformFilmed(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginFilmed(fighter);
    else if (phase == kActUpdate)
        updateFilmed(fighter);
    else if (phase == kActDecide)
        BtlFormScene_DecideEnd(fighter);
    else
        BtlFormScene_LeaveStage(fighter, 2.0_r);
}

// High above the stage, with something beside him.
namespace {

constexpr i32 kRises = 43, kFloats = 382;

void beginAbove(BtlChar *fighter)
{
    BtlAnim_Play(fighter, kRises, 0.0_r);
    BtlAnim_PlaySub(fighter, kFloats);
    BtlFormScene_BeginChange(fighter);
    ChrCam_RequestCut(fighter, kOwnCut, kFirstCut);
}

void rise(BtlChar *fighter)
{
    // As a single-precision float these bits are about -7.41, so up is the negative direction.
    constexpr Real kSpeed = Real::fromBits(0xC0ED0979); // 80 km/h

    if (BtlAnim_Advance(fighter, 0))
        BtlAnim_RequestSubToMain(fighter);
    BtlMove_MoveVertical(fighter, kSpeed, kTenKmh);
    BtlChar_SetFlag(fighter, kFlagNoCeiling);
}

void floatAbove(BtlChar *fighter)
{
    constexpr i32 kCall = 38, kShortest = 60;

    if (BtlAnim_IsNew(fighter)) {
        ChrCam_RequestCut(fighter, kOwnCut, kWaitCut);
        BtlChar_PlayVoice(fighter, kCall);
        BtlChar_SetFlag(fighter, kFlagPlaceHigh);
    }
    BtlAnim_AdvanceLoop(fighter, 0);
    BtlMove_MoveVertical(fighter, 0.0_r, kAtOnce);
    // The first update counts 1, so loading is first checked in the 61st, however early the form
    // is there. Nothing is paid yet; changeAndPay comes at the end of the next motion.
    if (++fighter->actionLocals[kSuperFrames] > kShortest)
        BtlFormScene_AwaitChange(fighter, kGathers);
    BtlChar_SetFxBit(fighter, kFxAuraEnd);
}

void gatherBesidePartner(BtlChar *fighter)
{
    constexpr i32 kPartnersMotion = 418;

    if (BtlAnim_IsNew(fighter)) {
        // This scene goes through ready and done twice: floatAbove set ready, which is answered
        // here, then changeAndPay sets it again and BtlFormScene_ShowAlone marks the change done
        // when its motion ends.
        BtlChange_SetDone(fighter->actor);
        BtlPartner_PlayAnim(fighter, kPartnersMotion);
        BtlChar_SetFlags(fighter, {kFlagPlaceAtCentre, kFlagTechCamera0});
        BtlChar_SetFxBit(fighter, kFxTransform);
    }
    if (BtlAnim_Advance(fighter, 0))
        changeAndPay(fighter, kAppears);
    BtlPartner_StepAnim(fighter);
    BtlMove_BrakeVertical(fighter);
    BtlChar_SetFxBit(fighter, kFxAuraEnd);
    BtlChar_SetFlag(fighter, kFlagVoiceOnEvent);
}

void updateAbove(BtlChar *fighter)
{
    if (fighter->actionFrame == 1) {
        BtlCharSnd_PlayCommon(fighter, kCommonRise);
        BtlFormScene_RequestPartner(fighter, 0);
        BtlFormScene_RequestChange(fighter);
    }
    if (fighter->animation == kRises)
        rise(fighter);
    else if (fighter->animation == kFloats)
        floatAbove(fighter);
    else if (fighter->animation == kGathers)
        gatherBesidePartner(fighter);
    else
        BtlFormScene_ShowAlone(fighter, kChangeStream);
    BtlFormScene_EndFrame(fighter);
}

} // namespace

// Shows the new form once the partner is released. The change is marked done when the motion ends,
// whereas appear does so at its start.
void BtlFormScene_ShowAlone(BtlChar *fighter, i32 stream)
{
    constexpr Real kCriesAt = 0.3_r;

    if (BtlAnim_IsNew(fighter)) {
        BtlChar_SetFlags(fighter, {kFlagPlaceAtCentre, kFlagTechCamera2});
        BtlPartner_Release(fighter);
        BtlChar_SetFxBit(fighter, kFxTransformFlash);
        BtlCharSnd_PlayStream(fighter, stream);
    }
    // Advanced before the ratio is tested, so that the cry follows this update's step; the result
    // is kept for the ending below.
    const bool hasEnded = BtlAnim_Advance(fighter, 0);
    if (BtlAnim_PassedRatio(fighter, kCriesAt))
        BtlChar_PlayVoice(fighter, kLastCry);
    if (hasEnded) {
        BtlChange_SetDone(fighter->actor);
        BtlChar_SetFxBit(fighter, kFxTransformEnd);
        BtlFormScene_EndChange(fighter);
    }
    BtlMove_BrakeVertical(fighter);
}

void BtlFormScene_EndFrame(BtlChar *fighter)
{
    BtlActChange_Stand(fighter, kPitchLevel);
    BtlChar_SetFlag(fighter, kFlagNotSeenThrough);
}

void BtlFormScene_LeavePartner(BtlChar *fighter, Real seconds)
{
    ChrCam_EndCut(fighter);
    BtlChar_SetFlag(fighter, kFlagCamSnaps);
    BtlFormScene_LeaveStage(fighter, seconds);
}

void BtlAct_TransformAbove(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginAbove(fighter);
    else if (phase == kActUpdate)
        updateAbove(fighter);
    else if (phase == kActDecide)
        BtlFormScene_DecideEnd(fighter);
    else
        BtlFormScene_LeavePartner(fighter, 2.0_r);
}

// With blows that shake the ground.
namespace {

struct Beat {
    Real progress;
    i32 sound;
    Real shakeTime, padTime; // 0 for none
};

// Call it in each update after the motion has advanced: a beat sounds in the update that passes
// its point and is skipped in the others. Two points passed in one step both sound.
void playBeats(BtlChar *fighter, std::initializer_list<Beat> beats)
{
    for (const Beat &beat : beats) {
        if (!BtlAnim_PassedRatio(fighter, beat.progress))
            continue;
        BtlCharSnd_PlayCommon(fighter, beat.sound);
        // A shakeTime of 0 leaves out the pad as well, whatever padTime holds.
        if (beat.shakeTime > 0.0_r)
            shake(fighter, beat.shakeTime, beat.padTime);
    }
}

void showHeavyForm(BtlChar *fighter)
{
    constexpr Real kNearGround = 5.0_r, kRaysAt = 0.75_r;

    appear(fighter);
    if (BtlAnim_IsNew(fighter))
        BtlChar_PlayVoice(fighter, kLastCry);
    if (BtlAct_GetHeight(fighter) < kNearGround)
        playBeats(fighter, {{0.12_r, 37, 0.2_r, 0.15_r}});
    playBeats(fighter, {{0.35_r, 20, 0.2_r, 0.15_r}, {0.63_r, 69, 0.1_r, 0.1_r}, {kRaysAt, 44, 0.0_r, 0.0_r}});
    if (BtlAnim_PassedRatio(fighter, kRaysAt))
        BtlChar_SetFxBit(fighter, kFxRays);
}

void updateHeavy(BtlChar *fighter)
{
    if (fighter->actionFrame == 1) {
        BtlChar_PlayVoice(fighter, kCry);
        BtlChar_SetFxBit(fighter, kFxTransform);
        BtlFormScene_RequestChange(fighter);
    }
    if (fighter->animation == kAppears) {
        showHeavyForm(fighter);
    } else {
        // Noted before gather, which can ask for the switch to kWaits. The beats belong to
        // kGathers, and a point passed in its last step should still sound.
        const bool gathers = fighter->animation == kGathers;
        gather(fighter);
        if (gathers)
            playBeats(fighter, {{0.4_r, 68, 0.0_r, 0.0_r}, {0.5_r, 34, 0.0_r, 0.0_r}, {0.8_r, 24, 0.0_r, 0.0_r}});
    }
    hold(fighter);
    BtlChar_SetFxBit(fighter, kFxAuraEnd);
    BtlChar_SetFxBit(fighter, kFxCharacter);
}

} // namespace

// Entry is shared with the gathering scene, because gather relies on kWaits having been started as
// the sub animation.
void BtlAct_TransformHeavy(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginGathering(fighter);
    else if (phase == kActUpdate)
        updateHeavy(fighter);
    else if (phase == kActDecide)
        BtlFormScene_DecideEnd(fighter);
    else
        BtlFormScene_Leave(fighter, 2.0_r);
}
