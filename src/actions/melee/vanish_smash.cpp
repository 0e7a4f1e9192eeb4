// He vanishes, appears in the target's way and strikes just when the target is there.
#include "actions/action.h"
#include "actions/handlers.h"
#include "actions/melee/strikes.h"
#include "actions/movement/lead_ins.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/vibration.h"
#include "battle/fighter/voices.h"

namespace {

// Words of the action's work. The last is the time from the first motion's start to the blow, in frames.
enum Word { kHit, kUnused, kPhase, kFrame, kFirstMotion, kUnused5, kTimeToBlow };
// Run in this order, as each phase sets the next. Vanishing takes eight updates, following and
// appearing one each, and the attack the rest.
enum Phase { kVanishes, kFollows, kAppears, kAttacks };

// Plays no motion of its own: the one before runs on while he vanishes. kPhase, kFrame and kHit
// aren't set here and must be 0 when the action starts.
void beginVanishing(BtlChar *fighter)
{
    constexpr i32 kShout = 5, kShoutAfterSmash = 29;

    const i32 before = BtlAct_GetPrev(fighter);
    const bool isAfterSmash = before >= kActionSmash && before < kActionFullSmash;
    // The table has five motions, so this handler serves at most five actions, in a row from
    // kActionVanishSmash.
    fighter->actionLocals[kFirstMotion] = kDashSmashMotions[fighter->action - kActionVanishSmash];
    BtlChar_PlayVoice(fighter, isAfterSmash ? kShoutAfterSmash : kShout);
    BtlChar_SetFxBit(fighter, kFxVanish);
    BtlCharSnd_PlayCommon(fighter, kCommonVanish);
    BtlChar_SetSmallVibration(fighter, 0.2_r);
    fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    fighter->vanishChain++;
    fighter->lastAttack = fighter->action;
}

// Works out the time to the blow piece by piece, one part a frame, feeding the last result back
// in. For a first motion of 101 it measures 101 and 103, the start and the blow, and leaves out
// the hold, which this attack never plays.
void measure(BtlChar *fighter, i32 part)
{
    const i32 first = fighter->actionLocals[kFirstMotion];
    BtlAtkSetup blow = {};
    blow.motion = static_cast<i16>(first);
    blow.motion2 = static_cast<i16>(first + kStrikeBlow);
    blow.parts = 2;
    blow.step = 1.0_r;
    Real *time = &fighter->actionReals[kTimeToBlow];
    *time = BtlAct_PlayAttackPart(fighter, &blow, part, *time);
}

void vanish(BtlChar *fighter)
{
    constexpr i32 kHiddenFrom = 4, kFrames = 8;

    BtlAnim_Advance(fighter, 0);
    i32 *frame = &fighter->actionLocals[kFrame];
    // The count goes up after its value is passed, so the parts run from 0 to 7. The tests below
    // see the raised count: he is hidden from the fourth update, and the eighth ends the phase.
    measure(fighter, (*frame)++);
    if (*frame >= kHiddenFrom)
        BtlChar_SetFlag(fighter, kFlagVanished);
    if (*frame < kFrames)
        return;
    *frame = 0;
    fighter->actionLocals[kPhase] = kFollows;
}

void follow(BtlChar *fighter)
{
    BtlMove_SnapToOpponent(fighter);
    BtlChar_SetFlags(fighter, {kFlagVanished, kFlagCamFrozen});
    fighter->actionLocals[kPhase] = kAppears;
}

void appear(BtlChar *fighter)
{
    // Needs the finished time from measure, so this phase can't come before the eight frames of
    // vanishing are over.
    BtlMove_WarpAheadOfOpponent(fighter, fighter->actionReals[kTimeToBlow]);
    // Limits of kPi let him face the target within this one frame, before he is seen again.
    BtlMove_TurnYaw(fighter, kYawTarget, kPi);
    BtlMove_TurnPitch(fighter, kPitchTarget, kPi);
    BtlMove_TurnModelYaw(fighter, kPi, 1.0_r);
    BtlMove_SetDirection(fighter, kDirAheadPitched);
    BtlChar_SetFlags(fighter, {kFlagPlaced, kFlagVanished, kFlagCamFrozen, kFlagUnmeasured});
    // attack tells the start from the blow by comparing the animation with this same motion.
    BtlAnim_Request(fighter, fighter->actionLocals[kFirstMotion], 0.0_r);
    BtlChar_SetFxBit(fighter, kFxAppear);
    fighter->actionLocals[kPhase] = kAttacks;
}

void playStart(BtlChar *fighter)
{
    // Goes from the start straight to the blow, for example from 101 to 103. The charge is set to
    // full by hand, as there is no hold in which it could grow.
    BtlAnim_AdvanceThen(fighter, 0, fighter->animation + kStrikeBlow, 0.0_r);
    fighter->chargeLevel = 1.0_r;
    // He stays hidden for the first 70% of the start and shows himself only shortly before the
    // blow.
    if (BtlAnim_GetProgress(fighter) < 0.7_r)
        BtlChar_SetFlag(fighter, kFlagVanished);
    if (BtlAnim_IsNew(fighter))
        BtlChar_SetFlag(fighter, kFlagCamSnaps);
}

void playBlow(BtlChar *fighter)
{
    const i32 target = BtlOpp_GetSeenAction(fighter);
    // One of the four evasion attacks in a row from kActionEvasionAttack. They change only the
    // action that follows the blow.
    const bool isEvaded = target >= kActionEvasionAttack && target < kActionEvasionAttack + 4;
    BtlAct_PlayThen(fighter, isEvaded ? kActionIdleOnce : kActionNeutral);
    BtlAnim_SetHitScale(fighter, 3.0_r);
    // Noted only during the blow and kept until the action ends. The decide phase asks for this as
    // well as the flag, so a hit flag seen before the blow opens no follow-up.
    if (BtlStrike_HasHit(fighter))
        fighter->actionLocals[kHit] = 1;
}

void attack(BtlChar *fighter)
{
    if (fighter->animation == fighter->actionLocals[kFirstMotion])
        playStart(fighter);
    else
        playBlow(fighter);
    // After a miss he keeps his yaw and pitch, so he doesn't swing round after a target that got
    // away.
    const bool isMissed = BtlChar_TestFlag(fighter, kFlagAttackMissed);
    BtlAct_Move(fighter, isMissed ? kYawKeep : kYawTarget, isMissed ? kPitchKeep : kPitchTarget, kDirBackPitched, 0.0_r,
                kTenKmh);
}

void update(BtlChar *fighter)
{
    constexpr void (*kPhases[])(BtlChar *) = {vanish, follow, appear, attack};

    // The functions must stand in the order of Phase. A phase that sets the next one has it run in
    // the next update, not in this one.
    kPhases[fighter->actionLocals[kPhase]](fighter);
    BtlChar_SetFxBit(fighter, kFxCharacter);
    BtlChar_SetFlag(fighter, kFlagChains);
}

} // namespace

void BtlAct_SmashVanishHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        beginVanishing(fighter);
    } else if (phase == kActUpdate) {
        update(fighter);
    } else if (phase == kActDecide && fighter->actionLocals[kHit] && BtlStrike_HasHit(fighter)) {
        BtlChar_SetFlag(fighter, kFlagMayFollowUp);
        if (BtlOpp_GetSeenAction(fighter) != kActionBlowAway)
            return;
        // The offer writes its cancel point into kCancelAt, which is the same word as kTimeToBlow.
        // That does no harm here because the time was last read in appear.
        BtlStrike_OfferChase(fighter);
        BtlStrike_CancelFrom(fighter, 0.7_r);
    }
}
