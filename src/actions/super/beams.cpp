// Techniques that fire: beams and shots. Their effects end the phases by raising flags.
#include "actions/super/beams.h"

#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/change.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"

i32 BtlBeam_TurnsAlways(const BtlChar *fighter, i32 slot)
{
    return (BtlSuper_GetMoreFlags(fighter, slot) & BtlSuperBlock::kKeepsTurning) != 0;
}

// Lets the present motion run and names the one that follows it. BtlBeam_GoTo instead asks for the
// next motion at once, which suits loops, as they have no end of their own.
void BtlBeam_PlayTo(BtlChar *fighter, i32 slot, i32 next)
{
    BtlAnim_AdvanceThen(fighter, 0, BtlSuper_GetMotion(slot, next), 0.0_r);
}

void BtlBeam_GoTo(BtlChar *fighter, i32 slot, i32 next)
{
    BtlAnim_Request(fighter, BtlSuper_GetMotion(slot, next), 0.0_r);
}

// The 1 is the answer to whether he turns toward his target, which the update hands on to
// BtlBeam_Aim.
i32 BtlBeam_Start(BtlChar *fighter, i32 slot)
{
    BtlBeam_PlayTo(fighter, slot, kSuperCharge);
    BtlSuper_RequestHitStop(fighter, 0);
    BtlSuper_SetClass(fighter, slot);
    return 1;
}

// Here the result means that the charge is over, not that he turns. The caller changes the phase,
// because a beam with a change of form may have to wait longer.
i32 BtlBeam_Charge(BtlChar *fighter, i32 slot)
{
    BtlAnim_AdvanceLoop(fighter, 0);
    BtlSuper_RequestHitStop(fighter, 0);
    BtlSuper_SetClass(fighter, slot);
    BtlSuper_SwayCharge(fighter);
    BtlSuper_VibrateCharge(fighter);
    return BtlSuper_LoopEnds(fighter, kFlagBeamCharged);
}

void BtlBeam_Fire(BtlChar *fighter, i32 slot, i32 next)
{
    BtlBeam_PlayTo(fighter, slot, next);
    BtlSuper_ShakeOnEvent(fighter, slot, 0);
    BtlSuper_Recoil(fighter, slot, 0);
}

// Shake and recoil use number 1 while the beam is held and 0 while it is fired.
void BtlBeam_Hold(BtlChar *fighter, i32 slot)
{
    BtlAnim_AdvanceLoop(fighter, 0);
    BtlSuper_ShakeOnEvent(fighter, slot, 1);
    BtlSuper_Recoil(fighter, slot, 1);
}

void BtlBeam_HoldThen(BtlChar *fighter, i32 slot, i32 next)
{
    BtlBeam_Hold(fighter, slot);
    if (BtlSuper_LoopEnds(fighter, kFlagBeamFired))
        BtlBeam_GoTo(fighter, slot, next);
}

// Waits for the second shot's flag instead of kFlagBeamFired, and neither shakes nor recoils.
static void holdAgain(BtlChar *fighter, i32 slot)
{
    BtlAnim_AdvanceLoop(fighter, 0);
    if (BtlSuper_LoopEnds(fighter, kFlagSecondShotEnded))
        BtlBeam_GoTo(fighter, slot, kSuperRecovery);
}

// The later phases of both kinds of beam. A plain beam goes from hold straight to recovery. A long
// one handles its first hold itself and comes here for the second firing, the second hold and the
// recovery.
i32 BtlBeam_PlayRest(BtlChar *fighter, i32 slot)
{
    const i32 phase = BtlSuper_GetPhase(fighter, slot);
    if (phase == kSuperHold)
        BtlBeam_HoldThen(fighter, slot, kSuperRecovery);
    else if (phase == kSuperFireAgain)
        BtlBeam_PlayTo(fighter, slot, kSuperHoldAgain);
    else if (phase == kSuperHoldAgain)
        holdAgain(fighter, slot);
    else if (phase == kSuperRecovery)
        BtlSuper_Recover(fighter, slot);
    return BtlBeam_TurnsAlways(fighter, slot);
}

void BtlBeam_AimPitch(BtlChar *fighter, i32 slot, i32 turns)
{
    const i32 motion = fighter->animation;
    // The motions that aim up and down lie at fixed distances from the present one. kNoPitch
    // leaves out only these; the dark effect is set either way.
    if (!(BtlSuper_GetFlags(fighter, slot) & BtlSuperBlock::kNoPitch))
        BtlAct_SetPitchMotion(fighter, motion + kSuperAimsUp, motion + kSuperAimsDown, turns);
    BtlChar_SetFxBit(fighter, kFxDark);
}

// He stays in place with a speed of 0; turns only chooses between facing the target and keeping
// his direction.
void BtlBeam_Stand(BtlChar *fighter, i32 turns)
{
    BtlAct_Move(fighter, turns ? kYawTarget : kYawKeep, kPitchLevel, kDirAhead, 0.0_r, kTenKmh);
}

void BtlBeam_Aim(BtlChar *fighter, i32 slot, i32 turns)
{
    BtlBeam_AimPitch(fighter, slot, turns);
    BtlBeam_Stand(fighter, turns);
}

// The cost is paid here, at the start, before the charge has begun. Long beams use this as it is,
// and beginBeam adds the mark for the change of form.
void BtlBeam_Begin(BtlChar *fighter, i32 slot)
{
    BtlAnim_Play(fighter, BtlSuper_GetMotion(slot, kSuperStart), 0.0_r);
    BtlSuper_Begin(fighter, slot, 0);
    BtlSuper_Face(fighter, kPitchLevel);
    BtlSuper_Announce(fighter, slot);
    BtlSuper_RequestCut(fighter, slot);
    BtlSuper_Pay(fighter, slot, 1);
    BtlChar_ResetLook(fighter);
}

void BtlBeam_DecideEnd(BtlChar *fighter, i32 slot)
{
    if (fighter->actionLocals[kSuperDone])
        BtlSuper_Finish(fighter, slot);
}

void BtlBeam_Protect(BtlChar *fighter)
{
    BtlSuper_RequestHitStop(fighter, 1);
}

namespace {

constexpr i32 kChangesForm = 1; // bit of the work

// Some give their life for the technique, and their form with it.
void beginBeam(BtlChar *fighter, i32 slot)
{
    BtlBeam_Begin(fighter, slot);
    const bool sacrifices = BtlSuper_GetFlags(fighter, slot) & BtlSuperBlock::kSacrifice;
    // Only a member in variant 0 changes, since the form asked for is variant 1. The mark stays in
    // the action's locals, where the later phases look for it.
    if (sacrifices && !BtlMember_GetActiveGauge(fighter)->variant)
        fighter->actionLocals[kSuperBits] |= kChangesForm;
}

bool changesForm(const BtlChar *fighter)
{
    return fighter->actionLocals[kSuperBits] & kChangesForm;
}

// The place is saved first, because beginFire later asks to put him back there. The form request
// must be filled in before it is handed over.
void requestForm(BtlChar *fighter)
{
    BtlChar_SavePlacement(fighter);
    BtlAct_SetFormCurrent(fighter);
    BtlChange_RequestForm(fighter->actor, fighter->formRequest);
}

void chargeBeam(BtlChar *fighter, i32 slot)
{
    if (!BtlBeam_Charge(fighter, slot))
        return;
    // If the model isn't loaded yet, he stays in the charge loop and this is asked again on the
    // next update. Firing without this wait would begin before the new form is there.
    if (changesForm(fighter)) {
        if (!BtlChange_IsLoadedFor(fighter->actor))
            return;
        BtlChange_SetReady(fighter->actor);
    }
    BtlBeam_GoTo(fighter, slot, kSuperFire);
}

// Runs once, on the first frame of the firing motion. It completes the change that requestForm
// began and has him placed where he stood when it was requested.
void beginFire(BtlChar *fighter, i32 slot)
{
    ChrCam_EndCut(fighter);
    if (BtlSuper_GetFlags(fighter, slot) & BtlSuperBlock::kSacrifice)
        BtlSuper_Sacrifice(fighter, slot);
    if (changesForm(fighter)) {
        BtlChange_SetDone(fighter->actor);
        BtlChar_SetFlags(fighter, {kFlagPlaceAtSaved, kFlagWarps});
    }
}

i32 fireBeam(BtlChar *fighter, i32 slot)
{
    BtlBeam_Fire(fighter, slot, kSuperHold);
    BtlSuper_SetClass(fighter, slot);
    // Without this test the sacrifice would be repeated on every frame of the firing motion.
    if (BtlAnim_IsNew(fighter))
        beginFire(fighter, slot);
    // Until the shot leaves he is protected and follows the target. Afterwards he turns only if
    // the technique has kKeepsTurning.
    if (!BtlSuper_IsBeforeShot(fighter, 0.0_r))
        return BtlBeam_TurnsAlways(fighter, slot);
    BtlBeam_Protect(fighter);
    return 1;
}

i32 playBeam(BtlChar *fighter, i32 slot)
{
    switch (BtlSuper_GetPhase(fighter, slot)) {
    case kSuperStart:
        return BtlBeam_Start(fighter, slot);
    case kSuperCharge:
        chargeBeam(fighter, slot);
        return 1;
    case kSuperFire:
        return fireBeam(fighter, slot);
    default:
        return BtlBeam_PlayRest(fighter, slot);
    }
}

void updateBeam(BtlChar *fighter, i32 slot)
{
    // Asked for on the first frame, so that the model can load while he charges.
    if (fighter->actionFrame == 1 && changesForm(fighter))
        requestForm(fighter);
    // The phase runs first, as its result decides whether he may turn in this frame.
    const i32 turns = playBeam(fighter, slot);
    if (BtlSuper_IsThrow(fighter, slot))
        BtlSuper_MeasureRushStep(fighter, slot, fighter->actionFrame);
    BtlBeam_Aim(fighter, slot, turns);
    BtlSuper_SetFiringFlags(fighter);
    BtlSuper_TakePrompt(fighter);
}

void decideBeam(BtlChar *fighter, i32 slot)
{
    // Both groups of actions are in slot order, so the second super slot leads to the second
    // action of either group.
    const i32 index = slot - BtlSuperBlock::kFirstSlot;

    if (BtlChar_TestFlag(fighter, kFlagRushLanded))
        BtlAct_Request(fighter, kActionRushSuperFinish + index);
    if (BtlChar_TestFlag(fighter, kFlagCaught))
        BtlAct_Request(fighter, kActionRushSequence + index);
    BtlBeam_DecideEnd(fighter, slot);
}

} // namespace

void BtlAct_SuperBeamHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr BtlSuperHandler kHandler = {beginBeam, updateBeam, decideBeam};
    BtlSuper_Handle(fighter, phase, kHandler);
}

namespace {

// Unlike fireBeam, this protects him for the whole motion, not just up to the shot, and knows no
// sacrifice.
i32 fireLongBeam(BtlChar *fighter, i32 slot)
{
    BtlBeam_Fire(fighter, slot, kSuperHold);
    BtlBeam_Protect(fighter);
    BtlSuper_SetClass(fighter, slot);
    if (BtlAnim_IsNew(fighter))
        ChrCam_EndCut(fighter);
    return BtlBeam_TurnsAlways(fighter, slot);
}

i32 playLongBeam(BtlChar *fighter, i32 slot)
{
    switch (BtlSuper_GetPhase(fighter, slot)) {
    case kSuperStart:
        return BtlBeam_Start(fighter, slot);
    case kSuperCharge:
        if (BtlBeam_Charge(fighter, slot))
            BtlBeam_GoTo(fighter, slot, kSuperFire);
        return 1;
    case kSuperFire:
        return fireLongBeam(fighter, slot);
    // The first hold is protected too, and leads to a second firing instead of the recovery.
    case kSuperHold:
        BtlBeam_Protect(fighter);
        BtlBeam_HoldThen(fighter, slot, kSuperFireAgain);
        return BtlBeam_TurnsAlways(fighter, slot);
    default:
        return BtlBeam_PlayRest(fighter, slot);
    }
}

void updateLongBeam(BtlChar *fighter, i32 slot)
{
    BtlBeam_Aim(fighter, slot, playLongBeam(fighter, slot));
    BtlSuper_SetFiringFlags(fighter);
    BtlSuper_TakePrompt(fighter);
}

} // namespace

void BtlAct_SuperLongBeamHandler(BtlChar *fighter, BtlActPhase phase)
{
    // With the shared begin and end, a long beam never changes his form and never goes on to a
    // rush.
    constexpr BtlSuperHandler kHandler = {BtlBeam_Begin, updateLongBeam, BtlBeam_DecideEnd};
    BtlSuper_Handle(fighter, phase, kHandler);
}
