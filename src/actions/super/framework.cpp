/*
 * Supplies the steps that technique handlers are built from, and the dispatcher that runs them.
 * BtlSuper_Handle takes the slot from the current action and calls the handler's enter, update or
 * decide; any other phase ends in BtlSuper_Leave. The phase of a technique is not stored but read
 * back from the motion being played, so changing the motion changes the phase. BtlSuper_Begin
 * resets the charge and counts the use, and BtlSuper_Leave sets the cooldown and takes back the
 * colour and flags. Between them the steps share the fighter's flags and the words of
 * actionLocals.
 */
#include "actions/super/framework.h"

#include "actions/action.h"
#include "actions/balance.h"
#include "actions/decisions/queue.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/vibration.h"
#include "battle/tag.h"
#include "objects/animation.h"
#include "objects/look.h"
#include "objects/object.h"
#include "sys/frame_rate.h"

#include <algorithm>

// Serves both as the mode to set and as the number of its bit in colourModes.
constexpr i32 kRageColour = 2;
constexpr i32 kPowerTechnique = 616, kStackTechnique = 717; // strengthen those that follow

i32 BtlSuper_GetMotion(i32 slot, i32 motion)
{
    // Each slot owns 34 motions in a row, as many as BtlSuperMotion numbers. Slot 2 starts at 193
    // + 68 = 261, so its kSuperFire is 263 and its last motion is 294.
    constexpr i32 kFirst = 193, kMotions = 34; // counted from a slot 0 that has none

    return kFirst + kMotions * slot + motion;
}

i32 BtlSuper_GetPhase(const BtlChar *fighter, i32 slot)
{
    // The inverse of GetMotion: 263 in slot 2 gives 2, kSuperFire. A motion outside the slot's own
    // gives a number below 0 or above 33, which a switch must leave to its default.
    return fighter->animation - BtlSuper_GetMotion(slot, 0);
}

void BtlSuper_Handle(BtlChar *fighter, BtlActPhase phase, const BtlSuperHandler &handler)
{
    const i32 slot = BtlAct_GetCurrentClass(fighter);
    if (phase == kActEnter)
        handler.enter(fighter, slot);
    else if (phase == kActUpdate)
        handler.update(fighter, slot);
    else if (phase == kActDecide)
        handler.decide(fighter, slot);
    else
        BtlSuper_Leave(fighter, slot);
}

// Keeps the ultimate from being begun, heard and captioned twice. A caller that has no lead-in
// passes force to get these steps anyway.
static bool isSilent(i32 slot, i32 force)
{
    return slot == BtlSuperBlock::kUltimate && !force;
}

// Begin and Leave both ask this, so the colour is not touched while the other flag is up.
static bool rages(const BtlChar *fighter, i32 slot)
{
    return BtlSuper_GetFlags(fighter, slot) & BtlSuperBlock::kRage && !BtlChar_TestFlag(fighter, kFlagKiDrains);
}

void BtlSuper_Begin(BtlChar *fighter, i32 slot, i32 force)
{
    // Skips the use count and the charge reset too, not just what is seen.
    if (isSilent(slot, force))
        return;
    fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
    BtlChar_ClearFlagRange(fighter, kFlagTookFacing, kFlagStrongerRush);
    BtlChar_ClearFlagRange(fighter, kFlagBeamCharged, kFlagStruggles);
    BtlChar_SetFlag(fighter, kFlagRestartsBob);
    fighter->techCharge = 0.0_r;
    fighter->techFullFrames = 0;
    // Indexed by the slot itself, unlike the sacrifices below, which count from the first slot.
    BtlMember_GetActiveGauge(fighter)->slotUses[slot]++;
    // Off the ground he must count as flying, and the held flag keeps it so.
    if (!BtlChar_TestFlag(fighter, kFlagGrounded))
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
    if (rages(fighter, slot))
        BtlObj_SetColorMode(BtlChar_GetObj(fighter), kRageColour, 1);
}

void BtlSuper_PlayStartSound(BtlChar *fighter, i32 slot, i32 force)
{
    constexpr i32 kSound = 43;

    if (!isSilent(slot, force))
        BtlCharSnd_PlayCommon(fighter, kSound);
}

void BtlSuper_SetClassFlag(BtlChar *fighter, i32 slot, i32 force)
{
    // The caption flags lie in a row by slot number, so their order must not change. The same goes
    // for the shot effects below.
    if (!isSilent(slot, force))
        BtlChar_SetFlag(fighter, kFlagSlotCaption + slot);
}

void BtlSuper_SetStartFx(BtlChar *fighter, i32 slot)
{
    BtlChar_SetFxBit(fighter, kFxShot + slot);
}

void BtlSuper_RequestCut(BtlChar *fighter, i32 slot)
{
    // Cuts are numbered from 0, starting with the first slot.
    ChrCam_RequestCut(fighter, kOwnCut, slot - BtlSuperBlock::kFirstSlot);
}

// With no force, the ultimate gets neither sound nor caption here, but its shot effect is still
// set.
void BtlSuper_Announce(BtlChar *fighter, i32 slot)
{
    BtlSuper_PlayStartSound(fighter, slot, 0);
    BtlSuper_SetClassFlag(fighter, slot, 0);
    BtlSuper_SetStartFx(fighter, slot);
}

void BtlSuper_Pay(BtlChar *fighter, i32 slot, i32 parts)
{
    // Whole division: any remainder is not charged. parts must not be 0.
    BtlMember_SpendKi(fighter, BtlSuper_GetKiCost(fighter, slot) / parts, 1);
}

void BtlSuper_Face(BtlChar *fighter, i32 pitchGoal)
{
    BtlMove_TurnYaw(fighter, kYawTarget, kPi);
    BtlMove_TurnPitch(fighter, pitchGoal, kPi);
    BtlMove_TurnModelYaw(fighter, kPi, 1.0_r);
}

void BtlSuper_RequestHitStop(BtlChar *fighter, i32 light)
{
    // In a tag battle he gets no protection here, and all are frozen only while he is preparing
    // and the stop isn't light. Elsewhere a light stop ignores blasts and strikes, and a full one
    // also freezes and hides the others.
    if (TagBattle_Active()) {
        if (!light && TagBattle_Preparing(fighter->actor))
            BtlChar_SetFlag(fighter, kFlagFreezesAll);
    } else if (light) {
        BtlChar_SetFlags(fighter, {kFlagIgnoresBlasts, kFlagIgnoresStrikes});
    } else {
        BtlAct_IgnoreHits(fighter);
        BtlChar_SetFlags(fighter, {kFlagFreezesAll, kFlagShownAlone});
    }
    BtlChar_SetFlag(fighter, kFlagChangesForm);
}

void BtlSuper_SetClass(BtlChar *fighter, i32 slot)
{
    fighter->livePromptSlot = slot;
}

void BtlSuper_PlayPowerSounds(BtlChar *fighter)
{
    for (const i32 sound : {20, 21, 28})
        BtlCharSnd_PlayCommon(fighter, sound);
}

void BtlSuper_TakePrompt(BtlChar *fighter)
{
    if (BtlDecide_Asks(fighter, kAskPrompt))
        for (const i32 flag : {kFlagPromptAccepted + 0, kFlagPromptHeld + 0, kFlagPromptAnswered + 0})
            BtlChar_SetHeldFlag(fighter, flag);
    if (BtlChar_IsFlagRaised(fighter, kFlagPromptAnswered))
        BtlSuper_PlayPowerSounds(fighter);
}

void BtlSuper_SetFiringFlags(BtlChar *fighter)
{
    BtlChar_SetFlags(fighter, {kFlagCamNoDrift, kFlagKeepsMaxPower, kFlagFreezeExempt});
    // He is in the air without flying, for instance after leaving the ground, and would otherwise
    // have neither state.
    if (!BtlChar_TestFlag(fighter, kFlagFlying) && !BtlChar_TestFlag(fighter, kFlagGrounded))
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
}

void BtlSuper_SetRushFlags(BtlChar *fighter)
{
    BtlChar_SetFlags(fighter, {kFlagCamNoDrift, kFlagRunsThrough, kFlagPlaced, kFlagKeepsMaxPower, kFlagChangesForm,
                               kFlagNoCeiling, kFlagNotSeenThrough});
}

void BtlSuper_SwayCharge(BtlChar *fighter)
{
    BtlAct_AddSway(fighter, 0.2_r, 2.0_r);
}

void BtlSuper_VibrateCharge(BtlChar *fighter)
{
    BtlChar_SetVibration(fighter, 0.8_r, 0.1_r);
}

struct Shake {
    Real strength, time;
    Real padTime;
};

// Either shakes for everyone near, or only his own camera and pad.
static void shake(BtlChar *fighter, i32 slot, const Shake &shake)
{
    if (BtlSuper_GetMoreFlags(fighter, slot) & BtlSuperBlock::kShakesAllNear) {
        BtlAct_ShakeNear(fighter, shake.strength, shake.time, 1.0_r, shake.padTime);
    } else {
        ChrCam_AddShake(fighter, shake.strength, shake.time);
        BtlChar_Vibrate(fighter, 1.0_r, shake.padTime);
    }
}

// Asks the motion being played about its firing events: how many there are, or the frame of the
// first.
static i32 askShots(const BtlChar *fighter, BtlEventQuery query)
{
    return BtlObjAnim_QueryEvent(BtlChar_GetObj(fighter), BtlMotionEvent::kFires, 0, query);
}

// One shot shakes a little ahead of itself, several with each.
static void shakeOnShot(BtlChar *fighter, i32 slot)
{
    constexpr i32 kAhead = 4;

    const i32 shots = askShots(fighter, kEventCount);
    if (shots == 1) {
        // A shot at frame 20 shakes at frame 16. One at frame 2 would give -2, so the frame is
        // held at 0.
        const i32 frame = std::max(askShots(fighter, kEventFirstFrame) - kAhead, 0);
        if (BtlAnim_PassedFrame(fighter, Real(frame)))
            shake(fighter, slot, {10.0_r, 0.2_r, 0.3_r});
    } else if (shots > 1 && BtlAnim_TestAttr(fighter, BtlMotionEvent::kFires)) {
        shake(fighter, slot, {10.0_r, 0.1_r, 0.2_r});
    }
}

void BtlSuper_ShakeOnEvent(BtlChar *fighter, i32 slot, i32 isHeld)
{
    const u32 flags = BtlSuper_GetMoreFlags(fighter, slot);
    if (isHeld && flags & BtlSuperBlock::kShakesWhileHeld)
        shake(fighter, slot, {3.0_r, 0.1_r, 0.1_r});
    else if (!isHeld && flags & BtlSuperBlock::kShakesOnFire)
        shakeOnShot(fighter, slot);
}

// Quickens the motion up to its first shot. With a shot at frame 12 and 0.1 seconds, the step is
// 12 / 3 = 4 frames. Less than one frame's time asks for the whole distance at once.
void BtlSuper_FitAnimToEvent(BtlChar *fighter, Real seconds)
{
    constexpr Real kLate = 2.0_r;

    const i32 event = askShots(fighter, kEventFirstFrame);
    const Real shot = Real(event), frame = BtlAnim_GetFrame(fighter);
    // A motion without a shot has nothing to reach, so it is simply made short.
    if (event < 0) {
        // The event is negative if the motion fires nothing.
        BtlAnim_SetDuration(fighter, 0.1_r);
    } else if (frame <= shot - kLate) {
        Real step = shot - frame;
        if (seconds >= kSecondsPerFrame)
            step = std::min(step, shot / (seconds * 30.0_r));
        BtlAnim_SetStep(fighter, step);
    }
}

i32 BtlSuper_IsBeforeShot(const BtlChar *fighter, Real frames)
{
    // Without a shot the event's frame is negative, so the answer is no from the first frame on.
    return BtlAnim_GetFrame(fighter) < Real(askShots(fighter, kEventFirstFrame)) - frames;
}

void BtlSuper_Recoil(BtlChar *fighter, i32 slot, i32 isHeld)
{
    // One bit for each kind. Kinds 0 and 9 push him back both on firing and in the hold, the
    // others listed only on firing, and 5 and 7 not at all.
    constexpr u32 kAlways = 1 << 0 | 1 << 9;
    constexpr u32 kWhenFired = 1 << 1 | 1 << 2 | 1 << 3 | 1 << 4 | 1 << 6 | 1 << 8; // kinds of hit directions
    constexpr i32 kKinds = 10;

    const i32 kind = BtlSuper_GetHitDirKind(fighter, slot);
    // The range is tested before the shift, which is undefined for a negative count.
    if (kind < 0 || kind >= kKinds || !((isHeld ? kAlways : kAlways | kWhenFired) & 1 << kind))
        return;
    BtlAct_PushBack(fighter, 1.0_r, 5.0_r);
}

i32 BtlSuper_LoopEnds(BtlChar *fighter, i32 flag)
{
    constexpr i32 kMostFrames = 150;

    i32 *frames = &fighter->actionLocals[kSuperFrames];
    // Tests the old count, so the 151st call raises the flag itself and the loop ends even if no
    // shot did it. On the way out the count returns to 0 for the next loop.
    if ((*frames)++ >= kMostFrames)
        BtlChar_SetHeldFlag(fighter, flag);
    if (!BtlChar_TestFlag(fighter, flag))
        return 0;
    *frames = 0;
    return 1;
}

void BtlSuper_Recover(BtlChar *fighter, i32 slot)
{
    constexpr i32 kFastSlot = 3;

    if (slot == kFastSlot && KlxBalance_FasterRecovery(fighter))
        BtlAnim_SetStep(fighter, 3.0_r);
    // kSuperDone marks the end of the motion for the code that decides what follows.
    if (BtlAnim_Advance(fighter, 0))
        fighter->actionLocals[kSuperDone] = 1;
}

void BtlSuper_Sacrifice(BtlChar *fighter, i32 slot)
{
    constexpr u32 kDamage =
        kDamageUnscaled | kDamageExact | kDamageNoHit | kDamageNoCombo | kDamageAnyTime; // his own doing

    BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    // Taking all but one of his health is what leaves him with one.
    BtlMember_Damage(fighter, gauge->health - 1, kDamage);
    gauge->sacrifices[slot - BtlSuperBlock::kFirstSlot]++;
}

void BtlSuper_Leave(BtlChar *fighter, i32 slot)
{
    // If another technique follows, all of this is kept: no cooldown starts and the strengthening
    // goes on counting.
    if (BtlAct_IsTechniqueId(BtlAct_GetRequested(fighter)))
        return;
    fighter->techCooldown = BtlSuper_GetCooldownFrames(fighter, slot);
    BtlChar_ClearFlagRange(fighter, kFlagBeamCharged, kFlagStruggles);
    BtlChar_ClearFlag(fighter, kFlagSuperUsed);
    BtlObj *object = BtlChar_GetObj(fighter);
    // Only switches off a colour that is on.
    if (rages(fighter, slot) && object->colourModes & 1 << kRageColour)
        BtlObj_SetColorMode(object, kRageColour, 0);
    // These counters raise the damage in withOwnRules, so a chain of techniques ends once
    // something else follows.
    const i32 id = BtlSuper_GetId(fighter, slot);
    if (id == kPowerTechnique)
        fighter->strengthenUses = 0;
    else if (id == kStackTechnique)
        fighter->stackCounter = 0;
}

void BtlSuper_Finish(BtlChar *fighter, i32 slot)
{
    if (!(BtlSuper_GetFlags(fighter, slot) & BtlSuperBlock::kEndsInFall)) {
        BtlAct_Request(fighter, kActionNeutral);
        return;
    }
    // Raised before the request, so that the fall starts with them.
    BtlChar_SetHeldFlag(fighter, kFlagNoWayOut);
    BtlChar_SetHeldFlag(fighter, kFlagNoGetUp);
    BtlChar_SetFlag(fighter, kFlagFallsOnFace);
    BtlAct_Request(fighter, kActionFall);
}
