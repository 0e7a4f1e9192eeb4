// Blows that are charged, and those of a fighter at max power, which are full at once.
#include "actions/action.h"
#include "actions/attack_records.h"
#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/melee/charge.h"
#include "actions/melee/strikes.h"
#include "actions/parameters.h"
#include "actions/units.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/voices.h"

namespace {

// The full smashes follow the charged ones in the same order, so adding this number to a charged
// smash gives its full form.
constexpr i32 kSmashes = kActionFullSmash - kActionSmash;
// Each entry starts a run of three motions, for winding up, holding and the blow. stageOf and
// playNext rely on their lying in a row.
constexpr i32 kFirstMotions[kSmashes] = {80, 83, 86, 89, 74, 77};

i32 firstMotion(const BtlChar *fighter)
{
    // The remainder lets both groups share the table: with six smashes, the second charged one and
    // the second full one both give 83.
    return kFirstMotions[(fighter->action - kActionSmash) % kSmashes];
}

i32 stageOf(const BtlChar *fighter)
{
    return fighter->animation - firstMotion(fighter);
}

void playNext(BtlChar *fighter)
{
    BtlAnim_Request(fighter, fighter->animation + 1, 0.0_r);
}

// Of a charged smash's own work.
enum Word { kState, kUnused, kReleaseFrames };
// Bits that stay set in actionLocals[kState]: the first remembers the release, the second that an
// ordinary blow was chosen.
enum State { kLetGo = 1, kStrikes = 2 };

bool isPerfect(const BtlChar *fighter)
{
    return BtlChar_TestFlag(fighter, kFlagPerfectRelease);
}

// After a release at the right moment he is with his target at once.
void dashAtTarget(BtlChar *fighter, BtlStrikeCourse *course)
{
    constexpr i32 kDashes = 2, kBlow = 6; // frames after the release

    // The count is read before it grows. On frame 0 come effect and sound, from frame 2 he is
    // unseen and rushes to the target, and from frame 6 the next motion is asked for.
    const i32 frames = fighter->actionLocals[kReleaseFrames]++;
    if (frames == 0) {
        BtlChar_SetFxBit(fighter, kFxVanish);
        BtlCharSnd_PlayCommon(fighter, kCommonVanish);
    }
    if (frames >= kDashes) {
        BtlChar_SetFlag(fighter, kFlagVanished);
        *course = {kYawTarget, kPi, kPitchTargetNear, kDirAheadPitched, Unit_Speed(350.0_r), kAtOnce};
    }
    if (frames >= kBlow)
        playNext(fighter);
    BtlAct_IgnoreHits(fighter);
}

void playCharge(BtlChar *fighter, i32 stage)
{
    if (stage == kStrikeStart)
        BtlAct_SetChargeAnimStep(fighter);
    else
        BtlAct_SetChargeAnimDuration(fighter);
    // After a perfect release the motion still advances, but its end changes nothing, since
    // dashAtTarget says when the blow comes.
    if (!BtlAnim_Advance(fighter, 0) || isPerfect(fighter))
        return;
    // The end of the wind-up leads to the hold. The end of the hold counts as letting go, so a
    // smash can't be held without end.
    if (stage == kStrikeStart)
        playNext(fighter);
    else
        fighter->actionLocals[kState] |= kLetGo;
}

void charge(BtlChar *fighter, BtlStrikeCourse *course)
{
    // The usual course is laid out first, so that dashAtTarget can replace it as a whole.
    BtlStrike_FollowRise(fighter, course);
    playCharge(fighter, stageOf(fighter));
    if (isPerfect(fighter)) {
        dashAtTarget(fighter, course);
    } else if (BtlAct_StepCharge(fighter)) {
        BtlChar_SetFxBit(fighter, kFxFlashAgain);
        BtlAct_CountFullCharge(fighter);
    }
}

void beginBlow(BtlChar *fighter)
{
    constexpr Real kHeavy = 0.99_r;

    // Only a charge above 0.99 gets the heavy sound and the shake.
    if (fighter->chargeLevel > kHeavy) {
        BtlCharSnd_PlayCommon(fighter, kCommonHeavyBlow);
        BtlStrike_Shake(fighter);
    }
    BtlAct_PlayPickedVoice(fighter);
    fighter->pose.forwardSpeed = BtlAtk_GetLaunchSpeed(fighter);
}

void updateSmash(BtlChar *fighter)
{
    BtlStrikeCourse course;
    if (stageOf(fighter) == kStrikeBlow) {
        // Sound, voice and launch speed belong to the first frame of the blow; set in each update,
        // the speed would never fall.
        if (BtlAnim_IsNew(fighter))
            beginBlow(fighter);
        // A charge of 0.5 gives a scale of 1.5, and a full one of 1.0 gives 2.0.
        BtlAnim_SetHitScale(fighter, fighter->chargeLevel + 1.0_r);
        BtlAct_PlayThen(fighter, kActionNeutral);
        BtlStrike_FaceStopper(fighter, &course);
    } else {
        charge(fighter, &course);
    }
    BtlStrike_Move(fighter, course);
}

void letGo(BtlChar *fighter)
{
    i32 *state = &fighter->actionLocals[kState];
    if (BtlDecide_Asks(fighter, kAskReleaseSmash))
        *state |= kLetGo;
    // The release stays remembered, so letting go during the wind-up asks for one motion after the
    // other until the blow: 80, 81, 82.
    if (*state & kLetGo) {
        // Exactly one frame of full charge makes the release perfect. Later, with the skill and
        // the target close, the smash turns into its full form; in the remaining cases, as with 0
        // frames, it strikes as it is.
        if (fighter->fullChargeFrames == 1)
            BtlChar_SetHeldFlag(fighter, kFlagPerfectRelease);
        else if (fighter->fullChargeFrames > 0 && BtlAct_TestPoweredSkill(fighter, BtlParamBlock::kPoweredFullSmash) &&
                 BtlChar_TestFlag(fighter, kFlagTargetClose))
            BtlAct_Request(fighter, fighter->action + kSmashes);
        else
            *state |= kStrikes;
    }
    if (*state & kStrikes)
        playNext(fighter);
}

void followBlow(BtlChar *fighter)
{
    BtlChar_SetFlag(fighter, kFlagMayFollowUp);
    // What is offered depends on how the target took the blow: a far dash after a knock back, a
    // chase when he is blown away, and otherwise a rush.
    const i32 target = BtlOpp_GetSeenAction(fighter);
    if (target == kActionKnockBack)
        BtlStrike_Offer(fighter, kMayDashFar, 0, 0.7_r);
    else if (target == kActionBlowAway)
        BtlStrike_OfferChase(fighter);
    else
        BtlStrike_Offer(fighter, 0, kMayRush, 0.6_r);
    BtlStrike_Cancel(fighter);
}

void decideInSmash(BtlChar *fighter)
{
    if (stageOf(fighter) != kStrikeBlow) {
        // After a perfect release the button has no more say, because the dash leads to the blow
        // by itself.
        if (!isPerfect(fighter))
            letGo(fighter);
        return;
    }
    if (BtlStrike_HasHit(fighter))
        followBlow(fighter);
    // Stands outside the test for a hit, so it is also reached when the blow didn't count as one.
    BtlAct_CancelOnGuardCrush(fighter, 0.6_r);
}

} // namespace

void BtlAct_SmashChargeHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        BtlAnim_Play(fighter, firstMotion(fighter), kBlend);
        BtlMove_BeginRiseToOpponent(fighter);
        BtlCharSnd_PlayCommon(fighter, kCommonCharge);
    } else if (phase == kActUpdate) {
        updateSmash(fighter);
    } else if (phase == kActDecide) {
        decideInSmash(fighter);
    }
}

namespace {

void beginFullSmash(BtlChar *fighter)
{
    constexpr i32 kShout = 7;
    // In the order of the full smashes, like kFirstMotions. The cut runs until beginFullBlow ends
    // it.
    constexpr i32 kCuts[kSmashes] = {30, 31, 28, 29, 30, 30};

    BtlAnim_Play(fighter, firstMotion(fighter), 0.0_r);
    BtlMove_BeginRiseToOpponent(fighter);
    BtlChar_PlayVoice(fighter, kShout);
    BtlStrike_ShowCut(fighter, kCuts[fighter->action - kActionFullSmash]);
}

void beginFullBlow(BtlChar *fighter)
{
    ChrCam_EndCut(fighter);
    BtlCharSnd_PlayCommon(fighter, kCommonHeavyBlow);
    fighter->pose.forwardSpeed = BtlAtk_GetLaunchSpeed(fighter);
    BtlStrike_Shake(fighter);
}

void updateFullSmash(BtlChar *fighter)
{
    const i32 stage = stageOf(fighter);
    if (stage == kStrikeBlow) {
        if (BtlAnim_IsNew(fighter))
            beginFullBlow(fighter);
        BtlAct_PlayThen(fighter, kActionNeutral);
    } else {
        // The hold gets a fixed, short duration, because there is no charge to wait for.
        if (stage == kStrikeHold)
            BtlAnim_SetDuration(fighter, 0.2_r);
        // Wind-up and hold lead on by themselves, without asking for a release. The level is set
        // to full during them, so it stands before the blow starts.
        BtlAnim_AdvanceThen(fighter, 0, fighter->animation + 1, 0.0_r);
        BtlChar_SetFlags(fighter, {kFlagFreezesAll, kFlagShownAlone});
        fighter->chargeLevel = 1.0_r;
    }
    // After a miss he keeps his heading instead of turning on after the target.
    const bool isMissed = stage == kStrikeBlow && BtlChar_TestFlag(fighter, kFlagAttackMissed);
    BtlAct_Move(fighter, isMissed ? kYawKeep : kYawTarget, kPitchLevel, kDirAhead, 0.0_r, kTenKmh);
    BtlStrike_EndFrame(fighter);
}

} // namespace

void BtlAct_SmashFullHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        beginFullSmash(fighter);
    } else if (phase == kActUpdate) {
        updateFullSmash(fighter);
    } else if (phase == kActDecide && stageOf(fighter) == kStrikeBlow && BtlStrike_HasHit(fighter)) {
        BtlChar_SetFlag(fighter, kFlagMayFollowUp);
        BtlStrike_OfferChase(fighter);
        BtlStrike_Cancel(fighter);
    }
}
