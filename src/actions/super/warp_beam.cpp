// A beam that he fires from right in front of the target: he vanishes while it charges.
#include "actions/super/beams.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/record.h"

namespace {

// Runs one way through kSuperCharge, starting from 0. Charging lasts until its loop ends,
// vanishing 7 frames, following and appearing one each, and aiming 7, the last of which goes on to
// the shot.
enum Stage : i32 { kCharges, kVanishes, kFollows, kAppears, kAims };

// What a frame leaves for update to do. The two frames that set his position themselves clear
// moves, so that BtlBeam_Stand doesn't shift him from it.
struct WarpFrame {
    bool turns;
    bool moves = true;
};

void charge(BtlChar *fighter, i32 slot, i32 *stage)
{
    BtlSuper_SetClass(fighter, slot);
    if (!BtlSuper_LoopEnds(fighter, kFlagBeamCharged))
        return;
    *stage = kVanishes;
    // vanish and aim share this counter and raise it before reading it, so each must find 0 to see
    // its first frame as 1.
    fighter->actionLocals[kSuperCount] = 0;
    BtlChar_SetFxBit(fighter, kFxVanish);
    BtlCharSnd_PlayCommon(fighter, kCommonVanish);
}

void vanish(BtlChar *fighter, i32 *stage)
{
    constexpr i32 kHiddenFrom = 4, kFrames = 7;

    const i32 frame = ++fighter->actionLocals[kSuperCount];
    // He stays visible for frames 1 to 3, while the effect begins. Hidden frames are 4 to 7 here,
    // one each in following and appearing, and two in aiming: 8 in all.
    if (frame >= kHiddenFrom)
        BtlChar_SetFlag(fighter, kFlagVanished);
    if (frame >= kFrames)
        *stage = kFollows;
}

void appear(BtlChar *fighter)
{
    constexpr Real kDistance = 40.0_r, kLower = 20.0_r;

    BtlMove_WarpInFrontOfOpponent(fighter, kDistance);
    // Adding to y lowers him, as heights count downwards.
    fighter->pose.position.y += kLower;
    BtlSuper_Face(fighter, kPitchTarget);
    // Taken after BtlSuper_Face, so that the direction uses the pitch just aimed at the target.
    BtlMove_SetDirection(fighter, kDirAheadPitched);
    BtlChar_SetFlags(fighter, {kFlagPlaced, kFlagVanished, kFlagCamFrozen, kFlagCamSnapsLater, kFlagUnmeasured});
    BtlChar_SetFxBit(fighter, kFxAppear);
    fighter->actionLocals[kSuperCount] = 0;
}

void aim(BtlChar *fighter, i32 slot)
{
    constexpr i32 kHidden = 2, kFrames = 6;

    const i32 frame = ++fighter->actionLocals[kSuperCount];
    if (frame == 1)
        ChrCam_EndCut(fighter);
    if (frame <= kHidden)
        BtlChar_SetFlag(fighter, kFlagVanished);
    if (frame > kFrames)
        BtlBeam_GoTo(fighter, slot, kSuperFire);
}

WarpFrame chargeAndWarp(BtlChar *fighter, i32 slot)
{
    BtlAnim_AdvanceLoop(fighter, 0);
    BtlSuper_SwayCharge(fighter);
    BtlSuper_VibrateCharge(fighter);
    i32 *stage = &fighter->actionLocals[kSuperStage];
    BtlSuper_RequestHitStop(fighter, *stage == kAims);
    switch (*stage) {
    case kCharges:
        charge(fighter, slot, stage);
        break;
    case kVanishes:
        vanish(fighter, stage);
        break;
    case kFollows:
        // This snap comes a frame before appear sets the final distance, while he is still hidden.
        BtlMove_SnapToOpponent(fighter);
        BtlChar_SetFlags(fighter, {kFlagVanished, kFlagCamFrozen});
        *stage = kAppears;
        return {.turns = true, .moves = false};
    case kAppears:
        appear(fighter);
        *stage = kAims;
        return {.turns = true, .moves = false};
    default:
        aim(fighter, slot);
        break;
    }
    return {.turns = true};
}

// Protection stops 4 frames before the shot, so he can be hit just before it. He turns with the
// target up to the shot, and afterwards only if the beam allows it throughout.
bool fire(BtlChar *fighter, i32 slot)
{
    constexpr Real kProtectedUntil = 4.0_r; // frames before the shot

    BtlBeam_Fire(fighter, slot, kSuperHold);
    if (BtlSuper_IsBeforeShot(fighter, kProtectedUntil))
        BtlBeam_Protect(fighter);
    return BtlSuper_IsBeforeShot(fighter, 0.0_r) || BtlBeam_TurnsAlways(fighter, slot);
}

WarpFrame play(BtlChar *fighter, i32 slot)
{
    switch (BtlSuper_GetPhase(fighter, slot)) {
    case kSuperStart:
        return {.turns = BtlBeam_Start(fighter, slot) != 0};
    case kSuperCharge:
        return chargeAndWarp(fighter, slot);
    case kSuperFire:
        return {.turns = fire(fighter, slot)};
    default:
        return {.turns = BtlBeam_PlayRest(fighter, slot) != 0};
    }
}

void update(BtlChar *fighter, i32 slot)
{
    const WarpFrame frame = play(fighter, slot);
    // Pitch is aimed on each frame, even on those of the warp that skip the standing below.
    BtlBeam_AimPitch(fighter, slot, frame.turns);
    if (frame.moves)
        BtlBeam_Stand(fighter, frame.turns);
    BtlSuper_SetFiringFlags(fighter);
    BtlSuper_TakePrompt(fighter);
}

} // namespace

void BtlAct_SuperWarpBeamHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr BtlSuperHandler kHandler = {BtlBeam_Begin, update, BtlBeam_DecideEnd};
    BtlSuper_Handle(fighter, phase, kHandler);
}
