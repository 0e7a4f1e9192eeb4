// The same beams at a combo's end: at once, without ceremony or price, and weaker.
#include "actions/ids.h"
#include "actions/super/beams.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/record.h"

namespace {

// Seconds, both for the whole start motion and for the way to the shot.
constexpr Real kSoon = 0.1_r;

void start(BtlChar *fighter, i32 slot)
{
    // There is no charge phase: start leads straight to the shot. techCharge is kept at 0, so
    // withCharge adds nothing to the damage.
    BtlAnim_SetDuration(fighter, kSoon);
    BtlBeam_PlayTo(fighter, slot, kSuperFire);
    fighter->techCharge = 0.0_r;
}

void endFrame(BtlChar *fighter, i32 slot, i32 turns)
{
    BtlBeam_Aim(fighter, slot, turns);
    // Set again in every update, since withState reads kFlagQuickTechnique to cut the damage to
    // three tenths.
    BtlChar_SetFlags(fighter, {kFlagCamNoDrift, kFlagQuickTechnique});
}

void enter(BtlChar *fighter, i32 slot, i32 force)
{
    BtlAnim_Play(fighter, BtlSuper_GetMotion(slot, kSuperStart), 0.0_r);
    BtlSuper_Begin(fighter, slot, force);
    BtlSuper_SetStartFx(fighter, slot);
    // Unlike BtlSuper_Begin, this doesn't ask whether he stands on the ground.
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    if (fighter->prevAction == kActionWarpAhead)
        BtlChar_SetFlag(fighter, kFlagCamSnaps);
}

void enterBeam(BtlChar *fighter, i32 slot)
{
    // Forced, so that even the ultimate's slot gets its charge reset and its use counted.
    enter(fighter, slot, 1);
}

void enterLongBeam(BtlChar *fighter, i32 slot)
{
    // Not forced: in the ultimate's slot BtlSuper_Begin does nothing.
    enter(fighter, slot, 0);
}

i32 playBeam(BtlChar *fighter, i32 slot)
{
    switch (BtlSuper_GetPhase(fighter, slot)) {
    case kSuperStart:
        start(fighter, slot);
        return 1;
    case kSuperFire:
        BtlSuper_FitAnimToEvent(fighter, kSoon);
        BtlBeam_Fire(fighter, slot, kSuperHold);
        // He turns until the shot leaves, then only if the technique turns all the time.
        return BtlSuper_IsBeforeShot(fighter, 0.0_r) || BtlBeam_TurnsAlways(fighter, slot);
    default:
        return BtlBeam_PlayRest(fighter, slot);
    }
}

i32 playLongBeam(BtlChar *fighter, i32 slot)
{
    switch (BtlSuper_GetPhase(fighter, slot)) {
    case kSuperStart:
        start(fighter, slot);
        return 1;
    case kSuperFire:
        BtlSuper_FitAnimToEvent(fighter, kSoon);
        // The long beam fires twice, so its first shot leads to the second firing motion instead
        // of the hold.
        BtlBeam_Fire(fighter, slot, kSuperFireAgain);
        if (BtlAnim_IsNew(fighter))
            ChrCam_EndCut(fighter);
        return BtlBeam_TurnsAlways(fighter, slot);
    case kSuperFireAgain:
        // Only the pace is special here. The second shot itself is played like any other by the
        // default case.
        BtlSuper_FitAnimToEvent(fighter, kSoon);
        [[fallthrough]];
    default:
        return BtlBeam_PlayRest(fighter, slot);
    }
}

void updateBeam(BtlChar *fighter, i32 slot)
{
    endFrame(fighter, slot, playBeam(fighter, slot));
}

void updateLongBeam(BtlChar *fighter, i32 slot)
{
    endFrame(fighter, slot, playLongBeam(fighter, slot));
}

} // namespace

void BtlAct_SuperQuickBeamHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr BtlSuperHandler kHandler = {enterBeam, updateBeam, BtlBeam_DecideEnd};
    BtlSuper_Handle(fighter, phase, kHandler);
}

void BtlAct_SuperQuickLongBeamHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr BtlSuperHandler kHandler = {enterLongBeam, updateLongBeam, BtlBeam_DecideEnd};
    BtlSuper_Handle(fighter, phase, kHandler);
}
