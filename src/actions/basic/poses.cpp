// Poses that the battle's course asks for: the entrance, and those of the winner and the loser.
#include "actions/action.h"
#include "actions/handlers.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/record.h"
#include "battle/sound_requests.h"
#include "objects/look.h"
#include "objects/object.h"

// The motion's own events say from when on he charges, and when it bursts.
static void chargeByEvents(BtlChar *fighter)
{
    const BtlObj *object = BtlChar_GetObj(fighter);
    // A frame below 0 counts as no such event in the motion, for this one and the next.
    const i32 begin = BtlObjAnim_QueryEvent(object, BtlMotionEvent::kBegins, 0, kEventFirstFrame);
    const i32 burst = BtlObjAnim_QueryEvent(object, BtlMotionEvent::kFires, 0, kEventFirstFrame);
    const Real frame = BtlAnim_GetFrame(fighter);
    // With the events at 30 and 90, he charges strictly between these frames. Without a burst
    // event he charges on to the end of the motion; without a begin event no charge is shown,
    // though a burst still can be.
    if (begin >= 0 && frame > Real(begin) && (burst < 0 || frame < Real(burst))) {
        BtlChar_SetFxBit(fighter, kFxCharge);
        BtlCharSnd_PlayCommon(fighter, BtlParam_GetChargeLoopSound(fighter));
    }
    // Asks whether the frame was passed and not whether it is equal, because the frame is a Real
    // and can step over a whole number.
    if (burst >= 0 && BtlAnim_PassedFrame(fighter, Real(burst))) {
        BtlChar_SetFxBit(fighter, kFxCharge);
        BtlCharSnd_PlayCommon(fighter, BtlParam_GetMaxPowerSound(fighter));
    }
}

void BtlAct_EntranceHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kPose = 384, kLoop = 385;

    switch (phase) {
    case kActEnter:
        BtlAnim_Play(fighter, kPose, 0.0_r);
        break;
    case kActUpdate:
        // The pose plays once and the loop then fills the time until kFlagEntranceEnd, the only
        // thing in this handler that asks for another action.
        if (fighter->animation == kLoop)
            BtlAnim_AdvanceLoop(fighter, 0);
        else
            BtlAnim_AdvanceThen(fighter, 0, kLoop, 0.0_r);
        BtlAct_Brake(fighter);
        // Comes after the advance, so the events are compared with the frame just reached.
        chargeByEvents(fighter);
        break;
    case kActDecide:
        if (BtlChar_TestFlag(fighter, kFlagEntranceEnd))
            BtlAct_Request(fighter, kActionNeutral);
        break;
    case kActLeave:
        break;
    }
}

// Shared by winner and loser. These flags are set once, on entry; what has to hold through the
// pose is set again by holdEndPose.
static void beginEndPose(BtlChar *fighter, i32 motion)
{
    BtlAnim_Play(fighter, motion, kBlend);
    BtlChar_SetFlags(fighter, {kFlagPlaceAtStart, kFlagUnmeasured});
    fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
}

// Called on every update of both end poses. Neither of them has a decide phase or asks for a next
// action, so he stays in the pose until he is given another one.
static void holdEndPose(BtlChar *fighter)
{
    BtlAct_Brake(fighter);
    BtlAct_IgnoreHits(fighter);
    BtlChar_SetFlags(fighter, {kFlagFreezesAll, kFlagKeepsMaxPower, kFlagPlaced, kFlagShownAlone});
    BtlChar_SetFxBit(fighter, kFxCharacterEnd);
}

void BtlAct_WinPoseHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kPose = 386, kLoop = 387, kSkillColour = 2;

    if (phase == kActEnter) {
        beginEndPose(fighter, kPose);
        fighter->stunFrames = 0;
        BtlObj *object = BtlChar_GetObj(fighter);
        // The shift binds before the &, so this tests bit 2, the value 4. The mode is put to 0
        // only if it is on.
        if (object->colourModes & 1 << kSkillColour)
            BtlObj_SetColorMode(object, kSkillColour, 0);
    } else if (phase == kActUpdate) {
        if (fighter->animation == kLoop)
            BtlAnim_AdvanceLoop(fighter, 0);
        else
            BtlAnim_AdvanceThen(fighter, 0, kLoop, 0.0_r);
        holdEndPose(fighter);
    }
}

void BtlAct_LosePoseHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kPose = 388;

    if (phase == kActEnter) {
        beginEndPose(fighter, kPose);
        fighter->skillHoldTimer = fighter->skillHoldLevel = 0;
    } else if (phase == kActUpdate) {
        // No following motion is named here: the loser's pose has no loop, unlike the winner's.
        BtlAnim_Advance(fighter, 0);
        holdEndPose(fighter);
        BtlChar_SetFxBit(fighter, kFxAuraEnd);
    }
}
