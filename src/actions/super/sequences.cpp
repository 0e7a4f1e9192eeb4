// What follows when a technique has caught its victim: the two play a scene of up to five steps, or one blow that ends
// the rush.
#include "actions/action.h"
#include "actions/body_change.h"
#include "actions/decisions.h"
#include "actions/super/framework.h"
#include "actions/utilities.h"
#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/change.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/partner.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/tag/checks.h"
#include "stages/stage.h"

#include <algorithm>
#include <iterator>

// The victim leaves in the direction that the technique gives him.
static void release(BtlChar *victim, Real yaw)
{
    // Callers pass the yaw that throwYaw is measured from: the victim's own rotation at the end of
    // a sequence, the yaw of his target when one blow ends the rush.
    const BtlRushState &rush = victim->rush;
    BtlChar_SetHeldFlag(victim, kFlagNoWayOut);
    BtlChar_SetHeldFlag(victim, kFlagNoGetUp);
    if (rush.throwAnglesOn) {
        // With yaw 0.5 and throwYaw 1.0, away is 1.5. With releaseFlag set he reacts along 1.5 and
        // throwPitch as it stands; without it, half a turn is added, 4.64 or the same direction as
        // -1.64, and the pitch changes sign too.
        const Real away = BtlUtil_WrapAngle(yaw + rush.throwYaw);
        BtlChar_SetFlag(victim, kFlagLaunchHeading);
        victim->reactYaw = rush.releaseFlag ? away : BtlUtil_WrapAngle(away + kPi);
        victim->reactPitch = rush.releaseFlag ? rush.throwPitch : -rush.throwPitch;
    } else if (rush.releaseFlag) {
        // Without throw angles, releaseFlag alone turns his heading by half a turn and keeps his
        // pitch. If neither is set, the heading stays as the scene left it.
        BtlMove_SetHeading(victim, BtlUtil_WrapAngle(victim->pose.headingYaw + kPi), victim->pose.headingPitch);
    }
    if (rush.releaseFlag)
        BtlChar_SetFlag(victim, kFlagFallsOnFace);
    BtlAct_Request(victim, BtlAct_GetLandingAction(rush.landingKind));
}

static void stand(BtlChar *fighter)
{
    BtlMove_Step(fighter, kYawKeep, kPitchKeep, kDirKeep, 0.0_r, kTenKmh);
    BtlMove_BrakeVertical(fighter);
}

// The user is done.
static void endTechnique(BtlChar *fighter, i32 slot)
{
    // The flags go on before BtlSuper_Finish, so they are already set when the technique is
    // closed.
    BtlChar_SetFlags(fighter, {kFlagTakeRestOfDamage, kFlagTakesRootYaw});
    BtlSuper_Finish(fighter, slot);
}

namespace {

constexpr i32 kBodyExchange = 640, kPartnerTalks = 744, kQuietStart = 740; // techniques
// The bits share the word kSuperBits. The first and third are settled in begin, while kHasPartner
// comes only when requestPartner has asked for the model, and it is what allows playPartner and
// the release in leave.
enum SequenceBit : i32 { kIsAttacker = 1, kHasPartner = 2, kExchangesBodies = 4 };
// The stages run strictly in this order. kRequests is 0, so a word that starts at zero needs no
// setup.
enum FormStage : i32 { kRequests, kAwaitsData, kTakesForm, kIsChanged };
// Each fighter keeps his own pair of stages, and the two changes have separate words, so both can
// be under way in the same step without disturbing each other.
constexpr i32 kVictimForm = kSuperFrames, kAttackerForm = kSuperCount; // words of the work: a FormStage each

bool hasBit(const BtlChar *fighter, SequenceBit bit)
{
    return fighter->actionLocals[kSuperBits] & bit;
}

// Both fighters count the same steps but have separate rows of motions: step 2 is kSuperSteps + 2
// for the attacker and kSuperVictimSteps + 2 for the victim.
i32 stepMotion(const BtlChar *fighter, i32 step)
{
    const i32 first = hasBit(fighter, kIsAttacker) ? kSuperSteps : kSuperVictimSteps;
    return BtlSuper_GetMotion(fighter->rush.slot, first + step);
}

// No step counter is stored. The update reads the step back from the motion being played, so
// asking for the next motion is what moves the scene on.
void playNextStep(BtlChar *fighter, i32 step)
{
    BtlAnim_Request(fighter, stepMotion(fighter, step + 1), 0.0_r);
}

// He is seen in the steps after the one that waits for his model.
bool showsPartner(const BtlRushState &rush)
{
    // With 5 steps and loadWaitStep 1 he is seen in steps 2 to 4. With loadWaitStep 4 no step
    // would be left for him, so he is not loaded at all. A negative character or wait step also
    // means no partner.
    return rush.partnerChara >= 0 && rush.loadWaitStep >= 0 && rush.loadWaitStep < rush.stepCount - 1;
}

// One model changes at a time, and the partner's change lasts until he is seen: a victim who changes before that comes
// first.
void requestPartner(BtlChar *fighter, i32 step)
{
    const BtlRushState &rush = fighter->rush;
    // Here rush.lastStep is the step in which the victim changes. If that is 1 and loadWaitStep is
    // 3, the partner is requested in step 2; if the victim does not change, or not before the
    // wait, in step 0.
    const bool isSecond = rush.victimChangesForm && rush.lastStep < rush.loadWaitStep;
    if (!showsPartner(rush) || step != (isSecond ? rush.lastStep + 1 : 0))
        return;
    // The partner's model is requested under the attacker's own number, which is why awaitPartner
    // asks about the attacker's data.
    BtlChange_RequestObject(fighter->actor, rush.partnerChara, rush.partnerCostume, rush.partnerForm,
                            rush.partnerValue);
    fighter->actionLocals[kSuperBits] |= kHasPartner;
}

void beginAttack(BtlChar *fighter)
{
    constexpr i32 kHalf = 2;

    const BtlRushState &rush = fighter->rush;
    BtlSuper_SetupRushDamage(fighter, rush.slot, 0);
    // The payment here is made only when the sequence follows an action from kActionRushSuperDash
    // up to, but not including, kActionRushSuperFly.
    if (fighter->prevAction >= kActionRushSuperDash && fighter->prevAction < kActionRushSuperFly)
        BtlSuper_Pay(fighter, rush.slot, kHalf);
}

void begin(BtlChar *fighter)
{
    // Bits are only added here and never cleared, so the word has to be zero when the action
    // begins.
    i32 *bits = &fighter->actionLocals[kSuperBits];
    // One handler serves both fighters, and the order of the action numbers tells them apart:
    // those below kActionStruggle belong to the attacker. The role must be known before stepMotion
    // is called, because it picks the row of motions.
    if (fighter->action < kActionStruggle)
        *bits |= kIsAttacker;
    if (fighter->rush.technique == kBodyExchange)
        *bits |= kExchangesBodies;
    BtlAnim_Play(fighter, stepMotion(fighter, 0), 0.0_r);
    fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
    // The update fills in one entry per step, so times from an earlier sequence must not remain in
    // the steps not yet reached.
    std::ranges::fill(fighter->rush.stepFrames, 0.0_r);
    if (*bits & kIsAttacker)
        beginAttack(fighter);
}

void requestPlace(BtlChar *fighter, i32 step)
{
    BtlChar_RequestPlaceRelative(fighter, fighter->rush.slot, step, hasBit(fighter, kIsAttacker));
}

void playPartner(BtlChar *fighter, i32 step)
{
    constexpr i32 kFirstMotion = 413;

    const BtlRushState &rush = fighter->rush;
    // With loadWaitStep 1, step 2 is the partner's step 1 and plays motion 414, and step 4 plays
    // 416. Zero or less means that he is not on the scene yet.
    const i32 partnersStep = step - rush.loadWaitStep;
    // Only the attacker can carry kHasPartner, so the partner is advanced once a frame and not by
    // both fighters.
    if (!hasBit(fighter, kHasPartner) || partnersStep <= 0)
        return;
    if (BtlAnim_IsNew(fighter) && partnersStep == 1) {
        // This closes the change that requestPartner opened, in the first frame in which the
        // partner is seen.
        BtlChange_SetDone(fighter->actor);
        if (rush.technique == kPartnerTalks) {
            BtlPartner_LinkToOwner(fighter);
            if (BtlMember_HasAbility(fighter, kAbilityShowsPart))
                BtlPartner_ShowOtherPart(fighter, 1);
        }
    }
    if (BtlAnim_IsNew(fighter))
        BtlPartner_PlayAnim(fighter, kFirstMotion + partnersStep);
    BtlPartner_StepAnim(fighter);
}

// Who began some frames later finds that the other has taken the data already and gone on.
bool hasData(i32 changer, i32 step)
{
    const BtlChar *other = BtlChar_Get(changer);
    // For the changer himself only the loading counts, since his own motion is still in this step.
    // The other two cases keep the waiting fighter from being stuck when the changer has left the
    // sequence or is a step ahead.
    return BtlChange_IsLoadedFor(changer) || !BtlCharApi_IsInRushSequence(other->objectId) ||
           BtlAct_GetMotionLevel(other->animation) > step;
}

void takeForm(BtlChar *fighter, i32 step)
{
    // The new form is put in its place again for this step and warps there. The motion was
    // restarted for it in changeForm, so it jumps to the end instead of being seen a second time.
    BtlChange_SetDone(fighter->actor);
    requestPlace(fighter, step);
    BtlChar_SetFlag(fighter, kFlagWarps);
    BtlAnim_JumpToEnd(fighter);
}

// One of the two changes his form at the end of a step, and both wait for it. Returns whether they still do.
bool changeForm(BtlChar *fighter, i32 changer, i32 word, i32 step)
{
    const bool isChanger = fighter->actor == changer;
    i32 *stage = &fighter->actionLocals[word];
    // The form is asked for in the first frame of the step, so it can load while the motion plays.
    // Each fighter leaves this stage only when his own motion has ended.
    if (*stage == kRequests) {
        if (isChanger && BtlAnim_IsNew(fighter)) {
            BtlAct_SetFormCurrent(fighter);
            BtlChange_RequestForm(changer, fighter->formRequest);
        }
        if (BtlChar_TestFlag(fighter, kFlagAnimationEnded))
            *stage = kAwaitsData;
        return true;
    }
    if (*stage == kAwaitsData) {
        // If the data is there in frame n, the stage becomes kTakesForm in n and kIsChanged in n +
        // 1, and only in n + 2 does the function return false and let the step end.
        if (!hasData(changer, step))
            return true;
        if (isChanger) {
            BtlChar_ResetWarp(fighter);
            BtlChange_SetReady(changer);
            // The changer's motion starts anew for the new form. His stage is past kRequests by
            // then, so the fresh motion does not request the form again.
            BtlAnim_Request(fighter, fighter->animation, 0.0_r);
        }
        *stage = kTakesForm;
        return true;
    }
    if (*stage != kTakesForm)
        return false;
    if (isChanger)
        takeForm(fighter, step);
    *stage = kIsChanged;
    return true;
}

void endLastStep(BtlChar *fighter)
{
    // Both fighters mark the end for themselves, and decide acts on it. What follows below is done
    // by the attacker alone, so it happens once for the pair.
    fighter->actionLocals[kSuperDone] = 1;
    if (!hasBit(fighter, kIsAttacker))
        return;
    const BtlRushState &rush = fighter->rush;
    if (hasBit(fighter, kExchangesBodies))
        KlxBodyChange_Queue(rush.attacker, rush.victim);
    if (BtlSuper_GetFlags(fighter, rush.slot) & BtlSuperBlock::kSacrifice)
        BtlSuper_Sacrifice(fighter, rush.slot);
}

void playStep(BtlChar *fighter, i32 step)
{
    const BtlRushState &rush = fighter->rush;
    // This is the index of the final step. It is not rush.lastStep, which names the step of the
    // victim's change; the attacker changes in the final one.
    const i32 lastStep = rush.stepCount - 1;
    const bool isShared = hasBit(fighter, kExchangesBodies); // no forms, no partner
    if (!isShared)
        playPartner(fighter, step);
    BtlAnim_Advance(fighter, 0);
    // Both changes are called and their answers joined, so a step that holds both ends only when
    // neither waits any longer.
    bool waits = false;
    if (!isShared && rush.victimChangesForm && step == rush.lastStep)
        waits |= changeForm(fighter, rush.victim, kVictimForm, step);
    if (!isShared && rush.attackerChangesForm && step == lastStep)
        waits |= changeForm(fighter, rush.attacker, kAttackerForm, step);
    // The test of kSuperDone keeps endLastStep from running again, and with it the body change or
    // the sacrifice, while the finished motion stands until the action changes.
    if (waits || !BtlChar_TestFlag(fighter, kFlagAnimationEnded) || fighter->actionLocals[kSuperDone])
        return;
    if (step < lastStep)
        playNextStep(fighter, step);
    else
        endLastStep(fighter);
}

// Until the partner's model is there.
void awaitPartner(BtlChar *fighter, i32 step)
{
    const i32 attacker = fighter->rush.attacker;
    // The motion is advanced in every frame, also while the data is missing. A next step is sure
    // to exist, because showsPartner demands that the wait comes before the final one.
    if (!BtlAnim_Advance(fighter, 0) || !hasData(attacker, step))
        return;
    if (fighter->actor == attacker)
        BtlChange_SetReady(attacker);
    playNextStep(fighter, step);
}

void showAttacker(BtlChar *fighter, i32 step)
{
    const i32 slot = fighter->rush.slot;
    const u32 flags = BtlSuper_GetFlags(fighter, slot);
    BtlChar_SetFlag(fighter, kFlagHolds);
    // The limit is exclusive: with 2, steps 0 and 1 are darkened.
    if (step < BtlSuper_GetEffectStepLimit(fighter, slot))
        BtlChar_SetFxBit(fighter, kFxDarkByMotion);
    if (BtlSuper_GetMoreFlags(fighter, slot) & BtlSuperBlock::kEndsAttackerAura)
        BtlChar_SetFxBit(fighter, kFxAuraEnd);
    if (flags & BtlSuperBlock::kQuietDamage)
        BtlChar_SetFlag(fighter, kFlagQuietQueuedDamage);
    if (flags & BtlSuperBlock::kDrainsNoGain)
        BtlChar_SetFlag(fighter, kFlagDrainsNoGain);
    if (hasBit(fighter, kExchangesBodies))
        BtlChar_SetFlag(fighter, kFlagSharedTables);
}

void showVictim(BtlChar *fighter)
{
    const BtlRushState &rush = fighter->rush;
    BtlChar_SetFlags(fighter, {kFlagHeldByGrab, kFlagInCombo});
    // The flags are looked up through the attacker, since the slot is one of his techniques and
    // not of the victim's.
    if (BtlSuper_GetMoreFlags(BtlChar_Get(rush.attacker), rush.slot) & BtlSuperBlock::kEndsVictimAura)
        BtlChar_SetFxBit(fighter, kFxAuraEnd);
}

void update(BtlChar *fighter)
{
    BtlRushState *rush = &fighter->rush;
    const i32 step = BtlAct_GetMotionLevel(fighter->animation);
    // A place is requested in the first frame of a step. The first step is left out unless the
    // technique asks for it, so the two can start from where they stand.
    if (BtlAnim_IsNew(fighter) && (step > 0 || rush->placeAtFirstStep))
        requestPlace(fighter, step);
    if (BtlAnim_IsNew(fighter) && hasBit(fighter, kIsAttacker))
        requestPartner(fighter, step);
    // Both fighters ask the attacker's record whether a partner comes, so that they wait in the
    // same step. While they wait, playStep does not run.
    if (step == rush->loadWaitStep && showsPartner(BtlChar_Get(rush->attacker)->rush))
        awaitPartner(fighter, step);
    else
        playStep(fighter, step);
    stand(fighter);
    BtlSuper_SetRushFlags(fighter);
    BtlAct_IgnoreHits(fighter);
    BtlChar_SetFlags(fighter, {kFlagBreaksStage, kFlagNoInput, kFlagNoReach, kFlagNoLockOn});
    BtlChar_SetFxBit(fighter, kFxCharacterEnd);
    if (step == 0 && rush->technique == kQuietStart)
        BtlChar_SetFlag(fighter, kFlagQuietQueuedDamage);
    if (hasBit(fighter, kIsAttacker))
        showAttacker(fighter, step);
    else
        showVictim(fighter);
    // Overwritten each frame, so every entry ends as the last frame reached in its step. The step
    // was read before the motion was advanced, and it must be a valid index of stepFrames.
    rush->stepFrames[step] = BtlAnim_GetFrame(fighter);
}

void releaseVictim(BtlChar *fighter)
{
    const BtlRushState &rush = fighter->rush;
    // Allies can revive him, but only where he lies.
    const bool vanishes = rush.knockOutAction && BtlChar_IsDead(fighter) && !TagCheck_IsTeamBattle();
    BtlChar_SetFlag(fighter, kFlagTakesRootYaw);
    // The cases are tried in this order: oneDamage lets him go in the air without a fall, even if
    // he would otherwise vanish. Only the last case uses the throw angles and the landing kind.
    if (rush.oneDamage) {
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
        BtlAct_Request(fighter, kActionNeutral);
    } else if (vanishes) {
        BtlAct_Request(fighter, kActionAwaitsMember);
    } else {
        release(fighter, fighter->pose.rotation.y);
    }
}

void decide(BtlChar *fighter)
{
    if (!fighter->actionLocals[kSuperDone])
        return;
    if (!hasBit(fighter, kIsAttacker)) {
        releaseVictim(fighter);
        return;
    }
    // An ordinary end adds 3.0 here and another 3.0 in leave.
    BtlChar_AddStageTimer(3.0_r);
    endTechnique(fighter, fighter->rush.slot);
}

void leave(BtlChar *fighter)
{
    BtlChar_SetFlags(fighter, {kFlagNoCrossFade, kFlagCamSnaps});
    if (!hasBit(fighter, kIsAttacker))
        return;
    BtlSuper_Leave(fighter, fighter->rush.slot);
    // Height grows towards smaller y, so adding it sets him on the ground: at y -12 and 12 above
    // the ground he ends at 0. Otherwise he stays in the air and is marked as flying.
    if (fighter->rush.putDownAtEnd)
        fighter->pose.position.y += BtlAct_GetHeight(fighter);
    else
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
    // This stands in leave and not in decide, so the partner is also let go when the sequence is
    // broken off.
    if (hasBit(fighter, kHasPartner))
        BtlPartner_Release(fighter);
    BtlChar_AddStageTimer(3.0_r);
}

} // namespace

void BtlAct_SuperRushSequenceHandler(BtlChar *fighter, BtlActPhase phase)
{
    // The attacker and the victim both come through here. Any phase but the first three counts as
    // leaving.
    if (phase == kActEnter)
        begin(fighter);
    else if (phase == kActUpdate)
        update(fighter);
    else if (phase == kActDecide)
        decide(fighter);
    else
        leave(fighter);
}

// The blow that ends a rush.
namespace {

void beginFinish(BtlChar *fighter, i32 slot)
{
    BtlAnim_Play(fighter, BtlSuper_GetMotion(slot, kSuperFinish), 0.0_r);
    fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
    // The last argument is 1 for the closing blow, where a sequence passes 0.
    BtlSuper_SetupRushDamage(fighter, slot, 1);
}

void showFinishCut(BtlChar *fighter, i32 slot)
{
    constexpr i32 kCut = 9;

    const i32 start = BtlSuper_GetFinishCutStart(fighter, slot), end = BtlSuper_GetFinishCutEnd(fighter, slot);
    // A negative start or end means that the technique has no cut.
    if (start < 0 || end < 0)
        return;
    // The frames are compared for equality, so the cut is requested once and ended once, not
    // renewed in between.
    if (fighter->actionFrame == start)
        ChrCam_RequestCut(fighter, kOwnCut, kCut);
    if (fighter->actionFrame == end)
        ChrCam_EndCut(fighter);
}

void updateFinish(BtlChar *fighter, i32 slot)
{
    if (BtlAnim_Advance(fighter, 0))
        fighter->actionLocals[kSuperDone] = 1;
    stand(fighter);
    BtlSuper_SetRushFlags(fighter);
    BtlAct_IgnoreHits(fighter);
    BtlChar_SetFlag(fighter, kFlagNoInput);
    BtlChar_SetFxBit(fighter, kFxDark);
    if (fighter->rush.holdThroughFinish)
        BtlChar_SetFlags(fighter, {kFlagHolds, kFlagBreaksStage});
    showFinishCut(fighter, slot);
}

void decideFinish(BtlChar *fighter, i32 slot)
{
    if (fighter->actionLocals[kSuperDone])
        endTechnique(fighter, slot);
}

void land(BtlChar *fighter)
{
    constexpr Real kFloats = 5.0_r;

    // At a height of 5.0 or more he stays in the air. At 4.9 he is put exactly on the ground, and
    // the flying flag is cleared so that he does not count as both.
    if (BtlAct_GetHeight(fighter) >= kFloats) {
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
        return;
    }
    BtlChar_SetHeldFlag(fighter, kFlagGrounded);
    fighter->pose.position.y = BtlCharApi_GetGroundY(fighter->objectId);
    BtlChar_ClearFlag(fighter, kFlagFlying);
}

} // namespace

void BtlAct_SuperRushFinishHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr BtlSuperHandler kHandler = {beginFinish, updateFinish, decideFinish};
    // The shared handler gets every phase first, leaving included. Only then are the timer and the
    // landing added.
    BtlSuper_Handle(fighter, phase, kHandler);
    if (phase != kActLeave)
        return;
    BtlChar_AddStageTimer(3.0_r);
    land(fighter);
}

// Its victim.
namespace {

void beginCaught(BtlChar *fighter)
{
    constexpr i32 kSound = 18;

    BtlAnim_Play(fighter, BtlSuper_GetMotion(BtlAct_GetCurrentClass(fighter), kSuperCaught), 0.0_r);
    fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
    if (fighter->rush.loopsCaughtMotion)
        BtlCharSnd_PlayCommon(fighter, kSound);
    if (!fighter->rush.caughtTurn)
        return;
    // He is turned to his target with half a turn as the amount, the most that any heading can
    // need.
    BtlMove_TurnYaw(fighter, kYawTarget, kPi);
    BtlMove_TurnPitch(fighter, kPitchLevel, kPi);
}

void updateCaught(BtlChar *fighter)
{
    const BtlRushState &rush = fighter->rush;
    // A looping motion has no end of its own, so kSuperDone is set here only for the other kind.
    // For the loop decideCaught sets it, once kFlagTargetInTechnique is gone.
    if (rush.loopsCaughtMotion)
        BtlAnim_AdvanceLoop(fighter, 0);
    else if (BtlAnim_Advance(fighter, 0))
        fighter->actionLocals[kSuperDone] = 1;
    stand(fighter);
    BtlSuper_SetRushFlags(fighter);
    BtlChar_SetFlags(fighter, {kFlagInCombo, kFlagHurtLook, kFlagNoInput, kFlagIgnoresFighters, kFlagIgnoresThrows,
                               kFlagIgnoresBlasts, kFlagIgnoresStrikes});
    if (!rush.loopsCaughtMotion)
        BtlChar_SetFlag(fighter, kFlagIgnoresRushes);
    if (rush.holdThroughFinish)
        BtlChar_SetFlags(fighter, {kFlagHeldByGrab, kFlagImpactBreaksStage});
}

void decideCaught(BtlChar *fighter)
{
    if (fighter->rush.loopsCaughtMotion && !BtlChar_TestFlag(fighter, kFlagTargetInTechnique))
        fighter->actionLocals[kSuperDone] = 1;
    if (fighter->actionLocals[kSuperDone])
        release(fighter, BtlOpp_GetTargetYaw(fighter));
}

} // namespace

void BtlAct_SuperRushCaughtHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginCaught(fighter);
    else if (phase == kActUpdate)
        updateCaught(fighter);
    else if (phase == kActDecide)
        decideCaught(fighter);
    else
        BtlChar_SetFlag(fighter, kFlagTakesRootYaw);
}
