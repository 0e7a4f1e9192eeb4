// Two who become one: they rise, dance beside each other, and the fused fighter comes out of the light.
#include "actions/action.h"
#include "actions/change/scene.h"
#include "actions/handlers.h"
#include "actions/super/framework.h"
#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/change.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/partner.h"
#include "battle/fighter/record.h"
#include "battle/fighter/vibration.h"

namespace {

// Motions in the order in which they play; one of the two dances is chosen by isSecondKind.
constexpr i32 kCrouches = 31, kRises = 32, kDances = 418, kDancesOtherwise = 419, kIsFused = 420;

bool isSecondKind(const BtlChar *fighter)
{
    // Every action but kActionFusion that uses this handler counts as the second kind.
    return fighter->action != kActionFusion;
}

void begin(BtlChar *fighter)
{
    constexpr i32 kCut = 1;

    BtlAnim_Play(fighter, kCrouches, 0.0_r);
    BtlFormScene_BeginChange(fighter);
    ChrCam_RequestCut(fighter, kSharedCut, kCut);
}

void rise(BtlChar *fighter)
{
    // The sign bit is set, which makes this about -9.26: y gets smaller on the way up.
    constexpr Real kSpeed = Real::fromBits(0xC11425EC); // 100 km/h
    constexpr Real kLeavesGroundAt = 0.5_r;             // progress

    if (fighter->animation == kCrouches) {
        // Read before the motion advances, since the call below may already have gone over to
        // kRises. Up to half of the crouch the speed is 0.
        const bool isUp = BtlAnim_GetProgress(fighter) > kLeavesGroundAt;
        BtlAnim_AdvanceThen(fighter, 0, kRises, 0.0_r);
        BtlMove_MoveVertical(fighter, isUp ? kSpeed : 0.0_r, kAtOnce);
        return;
    }
    BtlChar_SetFlag(fighter, kFlagNoCeiling);
    if (!BtlAnim_Advance(fighter, 0)) {
        BtlMove_MoveVertical(fighter, kSpeed, kAtOnce);
        return;
    }
    // The rise is over, so he stops here. He is hidden only if the model has loaded; until then he
    // remains in view while BtlFormScene_AwaitChange holds the dance back.
    fighter->pose.verticalSpeed = 0.0_r;
    if (BtlChange_IsLoadedFor(fighter->actor))
        BtlChar_SetFlag(fighter, kFlagVanished);
    BtlFormScene_AwaitChange(fighter, isSecondKind(fighter) ? kDancesOtherwise : kDances);
}

void beginDance(BtlChar *fighter)
{
    BtlChange_SetDone(fighter->actor);
    BtlPartner_PlayAnim(fighter, fighter->animation);
    const i32 partner = fighter->formRequest.partner;
    // A negative partner means that there is none, so the index is tested before it is used for
    // the ability.
    if (partner >= 0 && BtlMember_HasAbilityOf(fighter, partner, kAbilityShowsPart))
        BtlPartner_ShowOtherPart(fighter, 1);
    BtlChar_SetFxBit(fighter, kFxTransform);
    BtlChar_SetFlags(fighter, {kFlagPlaceAtCentre, isSecondKind(fighter) ? kFlagTechCamera1 : kFlagTechCamera0});
}

void dance(BtlChar *fighter)
{
    // Comes before the motion advances, so that the partner starts in the dance's first frame.
    if (BtlAnim_IsNew(fighter))
        beginDance(fighter);
    // Adds 0 or 1 to the flag's number. The flag for the second kind must therefore directly
    // follow kFlagFusionEvents.
    BtlChar_SetFlag(fighter, kFlagFusionEvents + isSecondKind(fighter));
    if (BtlAnim_Advance(fighter, 0)) {
        // The blast is paid at the end of the dance and not when the fusion is requested, and only
        // with the model there.
        if (BtlChange_IsLoadedFor(fighter->actor))
            BtlMember_SubBlast(fighter, fighter->formRequest.cost);
        BtlFormScene_AwaitChange(fighter, kIsFused);
    }
    BtlPartner_StepAnim(fighter);
    BtlMove_BrakeVertical(fighter);
    BtlChar_SetFxBit(fighter, kFxAuraEnd);
}

void update(BtlChar *fighter)
{
    constexpr i32 kOtherStream = 36152;

    // Both models are requested once, in the first frame, so that they can load during the crouch
    // and the rise. Despite its name, unused12 is used: it gives the form of the partner's model.
    if (fighter->actionFrame == 1) {
        BtlCharSnd_PlayCommon(fighter, kCommonLeap);
        BtlFormScene_RequestPartner(fighter, fighter->formRequest.unused12);
        BtlFormScene_RequestChange(fighter);
    }
    const i32 motion = fighter->animation;
    if (motion == kCrouches || motion == kRises) {
        rise(fighter);
    } else if (motion == kDances || motion == kDancesOtherwise) {
        dance(fighter);
    } else {
        if (BtlAnim_IsNew(fighter))
            BtlChar_Vibrate(fighter, 1.0_r, 0.5_r);
        BtlFormScene_ShowAlone(fighter, isSecondKind(fighter) ? kOtherStream : kChangeStream);
    }
    BtlFormScene_EndFrame(fighter);
}

} // namespace

void BtlAct_Fusion(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        begin(fighter);
    else if (phase == kActUpdate)
        update(fighter);
    else if (phase == kActDecide)
        BtlFormScene_DecideEnd(fighter);
    else
        BtlFormScene_LeavePartner(fighter, 4.0_r);
}
