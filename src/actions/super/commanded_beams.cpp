// Beams that the player's command releases: one that charges until then, and shots that follow one another.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/super/beams.h"
#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/record.h"

namespace {

// Set by the player's command in decideCharge or by the charge limit in charge. Nothing here
// clears it, so a release cannot be taken back.
constexpr i32 kReleased = 1; // bit of the work
// Below 0 on purpose: charge() freezes the charge while the delay is 0 or more, so a delay that
// has run out still differs from none at all.
constexpr i32 kNoDelay = -1;

void beginCharge(BtlChar *fighter, i32 slot)
{
    // Techniques without a delay give 0 here, which is stored as kNoDelay, and they fire at the
    // next update after the command.
    const i32 delay = BtlSuper_GetReleaseDelayFrames(fighter, slot);
    fighter->actionLocals[kSuperCount] = delay > 0 ? delay : kNoDelay;
    BtlAnim_Play(fighter, BtlSuper_GetMotion(slot, kSuperStart), kBlend);
    BtlSuper_Begin(fighter, slot, 0);
    BtlSuper_Announce(fighter, slot);
    BtlSuper_Pay(fighter, slot, 1);
}

// Turns the charged frames into techCharge, from 0 to 1. It is full at half of the limit: with a
// limit of 120, frame 30 gives 0.5 and frame 60 gives 1. The ability makes that 0.75 at frame 30.
void fillCharge(BtlChar *fighter, i32 slot)
{
    const Real frames = Real(fighter->actionLocals[kSuperFrames]);
    const Real limit = Real(BtlSuper_GetChargeLimitFrames(fighter, slot));
    Real ratio = (frames + frames) / limit;
    if (BtlMember_HasAbility(fighter, kAbilityFastSmashCharge))
        ratio *= 1.5_r;
    fighter->techCharge = ratio;
    if (ratio < 1.0_r)
        return;
    // Damage multiplies by this value, so it is capped at 1 however long he holds on.
    fighter->techCharge = 1.0_r;
    BtlChar_SetFxBit(fighter, kFxFlashAgain);
    // Counts the frames at full charge. The sounds play in the first of them only, since the old
    // value is tested.
    if (fighter->techFullFrames++ == 0)
        BtlSuper_PlayPowerSounds(fighter);
}

// With a delay, the charge stands still after the command.
void charge(BtlChar *fighter, i32 slot)
{
    i32 *bits = &fighter->actionLocals[kSuperBits], *frames = &fighter->actionLocals[kSuperFrames];
    i32 *delay = &fighter->actionLocals[kSuperCount];
    BtlAnim_AdvanceLoop(fighter, 0);
    BtlSuper_SwayCharge(fighter);
    BtlSuper_VibrateCharge(fighter);
    BtlSuper_SetClass(fighter, slot);
    BtlChar_SetFlag(fighter, kFlagRepelsSuper);
    // Must be read before the count below, which the frozen charge skips. Without a delay the
    // charge grows for one more frame after the command.
    const bool isFrozen = *bits & kReleased && *delay >= 0;
    // Reaching the limit releases the beam without any command.
    if (!isFrozen && ++*frames >= BtlSuper_GetChargeLimitFrames(fighter, slot))
        *bits |= kReleased;
    fillCharge(fighter, slot);
    if (!(*bits & kReleased))
        return;
    // A delay of 30 is counted down in 30 calls, and the 31st goes on to the shot.
    if (*delay <= 0) {
        BtlBeam_GoTo(fighter, slot, kSuperFire);
        *frames = 0;
    } else {
        --*delay;
    }
}

// Plays one frame of the current phase and returns whether he may still turn to the target.
i32 playCharge(BtlChar *fighter, i32 slot)
{
    switch (BtlSuper_GetPhase(fighter, slot)) {
    case kSuperStart:
        BtlBeam_PlayTo(fighter, slot, kSuperCharge);
        BtlSuper_SetClass(fighter, slot);
        BtlChar_SetFlag(fighter, kFlagRepelsSuper);
        return 1;
    case kSuperCharge:
        charge(fighter, slot);
        return 1;
    case kSuperFire:
        BtlBeam_Fire(fighter, slot, kSuperHold);
        BtlChar_SetFlag(fighter, kFlagRepelsSuper);
        // Up to the shot he follows the target, afterwards only if the technique turns all the
        // time.
        return BtlSuper_IsBeforeShot(fighter, 0.0_r) || BtlBeam_TurnsAlways(fighter, slot);
    default:
        return BtlBeam_PlayRest(fighter, slot);
    }
}

void updateCharge(BtlChar *fighter, i32 slot)
{
    BtlBeam_Aim(fighter, slot, playCharge(fighter, slot));
    BtlSuper_SetFiringFlags(fighter);
    BtlChar_SetFlag(fighter, kFlagChargePrompt);
}

void decideCharge(BtlChar *fighter, i32 slot)
{
    // The command counts only while the charge loop plays. It just marks the release, and the next
    // update acts on it.
    if (BtlSuper_GetPhase(fighter, slot) == kSuperCharge && BtlDecide_Asks(fighter, kAskPrompt)) {
        BtlChar_SetHeldFlag(fighter, kFlagPromptAccepted);
        BtlChar_SetHeldFlag(fighter, kFlagPromptHeld);
        fighter->actionLocals[kSuperBits] |= kReleased;
        // Only a full charge earns this flag, which adds a tenth to the damage in withState.
        if (fighter->techCharge >= 1.0_r)
            BtlChar_SetHeldFlag(fighter, kFlagPromptAnswered);
    }
    BtlBeam_DecideEnd(fighter, slot);
}

} // namespace

void BtlAct_SuperChargeHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr BtlSuperHandler kHandler = {beginCharge, updateCharge, decideCharge};
    BtlSuper_Handle(fighter, phase, kHandler);
}

namespace {

// The same word holds the release delay in the charged beam, which is a separate action.
constexpr i32 kShotsFired = kSuperCount; // word of the work

// Runs once for each pass through the firing motion. It takes the recoil damage and restarts the
// frame count that awaitCommand uses in the hold.
void beginShot(BtlChar *fighter, i32 slot)
{
    constexpr u32 kDamage = kDamageUnscaled | kDamageExact | kDamageNoHit | kDamageQuiet | kDamageSpares;

    BtlMember_Damage(fighter, BtlSuper_GetRecoilDamage(fighter, slot), kDamage);
    fighter->actionLocals[kSuperFrames] = 0;
    ChrCam_EndCut(fighter);
    // TakePrompt may have raised these during start and charge, so the first shot drops them.
    // Later shots leave them alone.
    if (++fighter->actionLocals[kShotsFired] == 1)
        BtlChar_ClearFlagRange(fighter, kFlagPromptHeld, kFlagPromptAccepted);
}

i32 fireShot(BtlChar *fighter, i32 slot)
{
    BtlBeam_Fire(fighter, slot, kSuperHold);
    if (BtlAnim_IsNew(fighter))
        beginShot(fighter, slot);
    // Until the shot leaves he is protected and turns.
    if (!BtlSuper_IsBeforeShot(fighter, 0.0_r))
        return BtlBeam_TurnsAlways(fighter, slot);
    BtlBeam_Protect(fighter);
    return 1;
}

i32 playShots(BtlChar *fighter, i32 slot)
{
    switch (BtlSuper_GetPhase(fighter, slot)) {
    case kSuperStart:
        BtlSuper_TakePrompt(fighter);
        return BtlBeam_Start(fighter, slot);
    case kSuperCharge:
        BtlSuper_TakePrompt(fighter);
        if (BtlBeam_Charge(fighter, slot))
            BtlBeam_GoTo(fighter, slot, kSuperFire);
        return 1;
    case kSuperFire:
        return fireShot(fighter, slot);
    case kSuperHold:
        // The hold has no next motion here. awaitCommand decides whether another shot or the
        // recovery follows.
        BtlBeam_Hold(fighter, slot);
        return BtlBeam_TurnsAlways(fighter, slot);
    default:
        return BtlBeam_PlayRest(fighter, slot);
    }
}

void updateShots(BtlChar *fighter, i32 slot)
{
    BtlBeam_Aim(fighter, slot, playShots(fighter, slot));
    BtlSuper_SetFiringFlags(fighter);
    BtlChar_SetFlag(fighter, kFlagRepeatPrompt);
}

// A fighter with one health left cannot go on, as each shot costs him recoil. With three shots,
// the answer is yes after the second and no after the third.
bool mayShootAgain(const BtlChar *fighter, i32 slot)
{
    return BtlMember_GetActiveGauge(fighter)->health != 1 &&
           fighter->actionLocals[kShotsFired] < BtlSuper_GetShots(fighter, slot);
}

void awaitCommand(BtlChar *fighter, i32 slot)
{
    constexpr i32 kSoonest = 16, kLongestWait = 150; // some shots wait for a moment that this technique doesn't have

    const i32 frame = ++fighter->actionLocals[kSuperFrames];
    // If the shot time gives 60 frames, the window is 59. The prompt then shows up to frame 58,
    // and a command is taken from frame 16 on.
    const i32 window = Unit_Frames(BtlSuper_GetShotTime(fighter, slot)) - 1;
    if (frame < window && mayShootAgain(fighter, slot)) {
        BtlSuper_SetClass(fighter, slot);
        if (frame >= kSoonest && BtlDecide_Asks(fighter, kAskPrompt))
            BtlBeam_GoTo(fighter, slot, kSuperFire);
    } else if (BtlMove_CountOwnBeams(fighter) < 1 || frame >= window + kLongestWait) {
        // Reached once the window has closed or no shot is left, and his own beams are gone. Beams
        // that stay delay it no further than 150 frames past the window.
        BtlBeam_GoTo(fighter, slot, kSuperRecovery);
        fighter->actionLocals[kSuperFrames] = 0;
    }
}

void decideShots(BtlChar *fighter, i32 slot)
{
    const i32 phase = BtlSuper_GetPhase(fighter, slot);
    if (phase == kSuperFire && mayShootAgain(fighter, slot))
        BtlSuper_SetClass(fighter, slot);
    else if (phase == kSuperHold)
        awaitCommand(fighter, slot);
    BtlBeam_DecideEnd(fighter, slot);
}

} // namespace

void BtlAct_SuperRepeatHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr BtlSuperHandler kHandler = {BtlBeam_Begin, updateShots, decideShots};
    BtlSuper_Handle(fighter, phase, kHandler);
}
