// How the sequences of techniques catch their victim.
#include "battle/events.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/frame.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/hits/hits.h"
#include "battle/hits/responses.h"
#include "battle/hits/technique_hit.h"
#include "battle/tag.h"

// Not twice: the sequence that he carries out goes by what he caught his victim with.
static bool canCatch(const BtlChar *attacker, const BtlChar *victim)
{
    // The pair is reserved last, so a catch that fails on another condition reserves nothing. Any
    // reaction above kReactNoFlinch in this frame also keeps him from catching.
    return attacker->reactCode <= kReactNoFlinch && !BtlChar_IsDead(attacker) && !BtlChar_IsDead(victim) &&
           !BtlCharApi_IsInRushSequence(attacker->objectId) && BtlChar_TestFlag(attacker, kFlagFight) &&
           TagBattle_ReservePair(attacker->actor, victim->actor);
}

// What both kinds of catch take from the technique.
static BtlRushState readTechnique(const BtlChar *attacker, const BtlChar *victim, i32 slot, u32 flags)
{
    // Starts out zeroed: fields that neither this nor the caller sets stay 0, among them the throw
    // angles when their flag is off.
    BtlRushState rush{};
    rush.technique = BtlSuper_GetId(attacker, slot);
    rush.attacker = attacker->actor;
    rush.victim = victim->actor;
    rush.slot = slot;
    rush.landingKind = BtlSuper_GetLandingKind(attacker, slot);
    rush.throwAnglesOn = (flags & BtlSuperBlock::kThrowAngles) != 0;
    if (rush.throwAnglesOn) {
        rush.throwYaw = BtlSuper_GetThrowYaw(attacker, slot);
        rush.throwPitch = BtlSuper_GetThrowPitch(attacker, slot);
    }
    rush.pairedOption = (flags & BtlSuperBlock::kPairedOption) != 0;
    rush.caughtDown = (BtlHit_GetMotionFlags(victim) & kMotionDown) != 0;
    rush.releaseFlag = (flags & BtlSuperBlock::kReleaseFlag) != 0;
    return rush;
}

// Nothing is changed unless the catch is allowed. Owner and victim then each get the same state,
// and the victim alone gets the reaction.
i32 BtlColl_StartRushCatch(BtlChar *victim, BtlChar *owner, const EftHitRec *hit, i32 reaction, Real yaw)
{
    if (!canCatch(owner, victim))
        return 0;
    const i32 slot = BtlColl_GetSlot(hit);
    const u32 flags = BtlSuper_GetFlags(owner, slot);
    BtlRushState rush = readTechnique(owner, victim, slot, flags);
    // This kind of catch has neither step, so both get -1, where BtlColl_StartThrow reads them
    // from the technique.
    rush.loadWaitStep = rush.lastStep = -1;
    rush.holdThroughFinish = (flags & BtlSuperBlock::kHoldsThroughFinish) != 0;
    rush.caughtTurn = (flags & BtlSuperBlock::kCaughtTurns) != 0;
    rush.loopsCaughtMotion = reaction == kReactCaughtLooping;
    owner->rush = victim->rush = rush;
    BtlChar_SetFlag(owner, kFlagRushLanded);

    // The launch angles and strength are cleared so that nothing of an earlier hit mixes with the
    // catch. The hit's own yaw is kept apart in `reactHitYaw`.
    victim->reactCode = reaction;
    victim->reactStrength = 0.0_r;
    victim->reactYaw = victim->reactPitch = 0.0_r;
    victim->reactHitYaw = yaw;
    victim->reactBackSide = rush.releaseFlag;
    // Which of the technique's two sounds is played depends on whether this is the last blow of
    // the rush.
    BtlColl_PlayHitSound(victim, hit, BtlSuper_GetHitSound(owner, slot, BtlColl_IsLastBlow(hit)));
    return 1;
}

static void setLaunch(BtlChar *fighter, Real yaw)
{
    BtlChar_SetFlag(fighter, kFlagLaunchHeading);
    fighter->reactYaw = yaw;
    fighter->reactPitch = 0.0_r;
}

// Begins the sequence for both fighters at once, or returns 0 and leaves them as they were.
i32 BtlColl_StartThrow(BtlChar *thrower, BtlChar *victim, i32 slot, u32 flags)
{
    if (!canCatch(thrower, victim))
        return 0;
    BtlRushState rush = readTechnique(thrower, victim, slot, flags);
    rush.stepCount = BtlSuper_GetStepCount(thrower, slot);
    rush.partnerChara = BtlSuper_GetThrowChara(thrower, slot);
    rush.partnerCostume = BtlSuper_GetThrowCostume(thrower, slot);
    rush.partnerForm = BtlSuper_GetThrowVariant(thrower, slot);
    rush.partnerValue = BtlSuper_GetPartnerValue(thrower, slot);
    rush.loadWaitStep = BtlSuper_GetLoadWaitStep(thrower, slot);
    rush.lastStep = BtlSuper_GetLastStep(thrower, slot);
    // Depends on the frame: with the flag set, the throw gets this on every other frame, otherwise
    // not at all.
    rush.oneDamage = flags & BtlSuperBlock::kPerhapsNoDamage && BtlChar_FrameMod(2);
    rush.knockOutAction = (BtlSuper_GetMoreFlags(thrower, slot) & BtlSuperBlock::kKnockOutFalls) != 0;
    // A fighter with a recovery variant is left out of the change of form, whether he throws or is
    // thrown.
    rush.attackerChangesForm = flags & BtlSuperBlock::kSacrifice && !Klx_HasRecoveryVariant(thrower);
    rush.victimChangesForm = flags & BtlSuperBlock::kVictimChangesForm && !Klx_HasRecoveryVariant(victim);
    rush.placeAtFirstStep = (flags & BtlSuperBlock::kPlacesAtFirstStep) != 0;
    rush.putDownAtEnd = (flags & BtlSuperBlock::kPutsDownAtEnd) != 0;
    // Each fighter holds his own copy. The partner belongs to the thrower, so the victim's copy
    // loses it afterwards; done before this line, the changes would be overwritten.
    thrower->rush = victim->rush = rush;
    victim->rush.partnerChara = -1;
    victim->rush.partnerCostume = victim->rush.partnerForm = 0;
    victim->rush.partnerValue = 1;

    BtlChar_SetFlag(thrower, kFlagCaught);
    setLaunch(thrower, thrower->pose.headingYaw);
    // The victim gets the thrower's heading, not his own, so that both are launched along one
    // line.
    setLaunch(victim, thrower->pose.headingYaw);
    // As this lies above kReactNoFlinch, canCatch also stops the victim from starting a catch of
    // his own until beginFrame resets the code.
    victim->reactCode = kReactRushSequence;
    victim->reactHitYaw = thrower->pose.headingYaw;
    victim->reactBackSide = rush.releaseFlag;
    // Both are now bound to the sequence, so the shots of others are ignored for them in this
    // frame.
    BtlHit_IgnoreShots(thrower);
    BtlHit_IgnoreShots(victim);
    BtlChar_RaiseFirstHit(thrower);
    BtlChar_SetFlag(thrower, kFlagChangesForm);
    // Techniques have an event for each slot, counted from kEventHitBySlot. Throws from a skill
    // slot raise none.
    if (BtlColl_IsTechniqueSlot(slot))
        BtlEvent_Raise(thrower->actor, kEventHitBySlot + slot);
    return 1;
}
