// What a blow that lands does to the victim.
#include "actions/action.h"
#include "actions/attack_records.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/frame.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/vibration.h"
#include "battle/fighter/voices.h"
#include "battle/hits/hits.h"
#include "battle/hits/responses.h"
#include "battle/tag.h"
#include "battle/tag/relay.h"
#include "cameras/cut_camera.h"

#include <algorithm>
#include <iterator>

constexpr i32 kThrow = 85; // attack

// One hit, passed from step to step. Motion, action and side are read before the victim is
// changed, so later steps still judge it by what it was doing when the blow landed.
struct Blow {
    BtlChar *attacker, *victim;
    u32 flags;        // of the attack
    u32 motion;       // of the victim's
    i32 victimAction; // when it lands
    Real yaw;         // along which it pushes
    bool isFromBehind;
    bool isPaid; // standing it costs the victim ki
    // Settled in stages by chooseReaction, BtlHit_ApplyHit, adjustForTeams and react, each of
    // which may replace it. Only what runs after react sees the final value.
    i32 reaction;
};

i32 BtlHit_GetVoiceKind(i32 reaction)
{
    constexpr i8 kKinds[] = {1, 1, 1, 1, 1, 1, 0, 4, 4, 0, 2, 2, 2, 3, 2, 0, 0, 0, 4, 4, 4, 4,
                             4, 4, 1, 1, 0, 0, 0, 0, 1, 1, 0, 4, 4, 3, 3, 1, 0, 0, 0, 0, 1, 1};
    constexpr i32 kFirst = kReactReel;

    // A reaction below kFirst wraps to a huge unsigned number, so the one comparison with the
    // table size turns away values on both sides of the range.
    const u32 place = static_cast<u32>(reaction - kFirst);
    return place < std::size(kKinds) ? kKinds[place] : 0;
}

// The higher the score, the likelier it is that chooseReaction lets the victim stand the blow.
// Each condition shifts it by one. Two fighters with none of the flags, skills, abilities or a
// running timer get 1 + 1 + 0 + 0 - 1 - 1 - 1 + 1 = 0; the sum lies between -3 and 5 before the
// attacker's abilities lower it.
i32 BtlHit_GetSteadiness(const BtlChar *attacker, const BtlChar *victim, i32 ability)
{
    const u32 own = BtlParam_GetFlags(attacker), its = BtlParam_GetFlags(victim);
    const i32 score = !(own & BtlParamBlock::kStrong) + !(its & BtlParamBlock::kWeak) +
                      ((its & BtlParamBlock::kStrong) != 0) + ((own & BtlParamBlock::kWeak) != 0) -
                      !BtlAct_TestPoweredSkill(victim, BtlParamBlock::kPoweredFirm) -
                      (victim->skills.steadyTimer <= 0) - !BtlMember_HasAbility(victim, ability) +
                      !BtlAct_TestPoweredSkill(attacker, BtlParamBlock::kPoweredStrong);
    // The two abilities don't add up, because the first returns at once. The second takes its
    // point only while the attacker has kFlagMaxPower; otherwise the negated test gives it back.
    if (BtlMember_HasAbility(attacker, kAbilityBreaksSteadiness))
        return score - 1;
    if (BtlMember_HasAbility(attacker, kAbilityBreaksSteadinessPowered))
        return score - 1 + !BtlChar_TestFlag(attacker, kFlagMaxPower);
    return score;
}

// A reaction of 0 means that the attack has none for this state of the victim, so its ordinary one
// is used.
static i32 orBase(i32 reaction, const BtlChar *attacker)
{
    return reaction ? reaction : BtlAtk_GetReaction(attacker);
}

// The first state that fits decides, so the order is a ranking. Steadiness is tested after lying,
// falling, being blown away and shooting, so it can't help a victim in one of those states, but it
// can help one that is down.
static i32 chooseReaction(Blow *blow)
{
    const BtlChar *attacker = blow->attacker, *victim = blow->victim;
    const u32 motion = blow->motion;
    if (motion & kMotionLies)
        return orBase(BtlAtk_GetReactionLying(attacker), attacker);
    if (motion & kMotionFalls)
        return orBase(BtlAtk_GetReactionFalling(attacker), attacker);
    if (motion & kMotionBlownAway || blow->victimAction == kActionBlowDown)
        return orBase(BtlAtk_GetReactionBlownAway(attacker), attacker);
    if (motion & kMotionShoots || victim->animation == 174 || victim->animation == 175)
        return orBase(BtlAtk_GetReactionShooting(attacker), attacker);
    // The break must be strictly below the steadiness. With a break of 0, a pair at steadiness 0
    // flinches, while a running steadyTimer raises the score to 1 and the victim stands the blow.
    if (blow->flags & BtlAtkRecord::kArmourHelps &&
        BtlAtk_GetArmourBreak(attacker) < BtlHit_GetSteadiness(attacker, victim, kAbilitySteadyToBlows)) {
        blow->isPaid = BtlParam_GetFlags(victim) & BtlParamBlock::kStrong;
        return kReactNoFlinch;
    }
    if (motion & kMotionDown)
        return orBase(BtlAtk_GetReactionDown(attacker), attacker);
    if (!(motion & kMotionCharges) || blow->isFromBehind || BtlHit_HasStruck(victim))
        return BtlAtk_GetReaction(attacker);
    return orBase(BtlAtk_GetReactionCharging(attacker), attacker);
}

// These reactions ignore the victim's armourTimer and lead to grab instead of push. takeDamage has
// a shorter list of its own, so kReactGrab and kReactDrag hurt at once.
static bool isGrab(i32 reaction)
{
    return reaction == kReactThrow || reaction == kReactGrab || reaction == kReactStandingThrow ||
           reaction == kReactSlam || reaction == kReactDrag;
}

// Of the reaction. Throws always have all of it.
static Real getStrength(const Blow &blow)
{
    if (blow.reaction == kReactThrow)
        return 1.0_r;
    const Real charge = blow.attacker->chargeLevel;
    return blow.flags & BtlAtkRecord::kStrengthIsCharge ? charge : charge * BtlParam_GetHitReactScale(blow.victim);
}

// Needs victim->reactCode to be set already, since the voice is chosen from it; react does that
// just before the call.
static void makeFlinch(const Blow &blow)
{
    BtlChar *victim = blow.victim;
    victim->thrown.reaction =
        BtlChar_UsesCommonTables(blow.attacker) ? kReactKnockBack : BtlAtk_GetReactionSub(blow.attacker);
    victim->thrown.silent = (blow.flags & BtlAtkRecord::kQuiet) != 0;
    victim->reactStrength = getStrength(blow);
    if (blow.flags & BtlAtkRecord::kKeepsAfloat)
        BtlChar_SetHeldFlag(victim, kFlagFlying);
    if (blow.flags & BtlAtkRecord::kKeepsDown)
        BtlChar_SetHeldFlag(victim, kFlagNoGetUp);
    if (!victim->thrown.silent)
        BtlChar_PlayVoice(victim, BtlHit_GetVoiceKind(victim->reactCode));
}

// Shakes, effects and what the attacker learns of it.
static void showHit(const Blow &blow)
{
    BtlChar *attacker = blow.attacker, *victim = blow.victim;
    if (BtlAtk_GetHitFxKind(attacker))
        BtlChar_SetFxBit(victim, kFxFlash);
    const Real power = BtlAtk_GetShakePower(attacker), time = BtlAtk_GetShakeTime(attacker);
    ChrCam_AddShake(victim, power, time);
    if (blow.flags & BtlAtkRecord::kShakesAttacker)
        ChrCam_AddShake(attacker, power, time);
    BtlChar_Vibrate(attacker, power * 0.5_r, time * 0.5_r);
    BtlChar_Vibrate(victim, power * 0.5_r, time * 0.5_r);
    if (!(blow.flags & BtlAtkRecord::kEffectOnce))
        BtlChar_SetFxBit(attacker, kFxHit);
    BtlHit_RaiseAttackEffects(attacker);

    BtlChar_ClearFlag(attacker, kFlagRisesToOpponent);
    BtlChar_SetHeldFlag(attacker, kFlagAttackHit);
    if (blow.motion & kMotionNoRootX)
        BtlChar_SetFlag(attacker, kFlagCounterHit);
    if (blow.flags & BtlAtkRecord::kSkipsRush)
        BtlChar_SetHeldFlag(attacker, kFlagRushSkips);
    if (blow.flags & BtlAtkRecord::kTurnsPitch)
        BtlMove_AimVerticalAtOpponent(attacker, 0);
    if (blow.reaction == kReactDrag)
        BtlChar_SetFlag(attacker, kFlagDragsDown);
}

static void push(const Blow &blow)
{
    BtlChar *attacker = blow.attacker, *victim = blow.victim;
    victim->reactBackSide = blow.isFromBehind;
    victim->reactHitYaw = blow.yaw;
    BtlMove_SetImpulseYaw(victim, blow.yaw, BtlAtk_GetPushOnHit(attacker));
    victim->thrown.releaseYaw = victim->thrown.releasePitch = 0.0_r;
    if (!(blow.flags & BtlAtkRecord::kLaunches))
        return;

    const bool byPitch = blow.flags & BtlAtkRecord::kLaunchesByPitch;
    const Real yaw = BtlUtil_WrapAngle((byPitch ? 0.0_r : BtlAtk_GetLaunchYaw(attacker)) + blow.yaw);
    const Real pitch = byPitch ? attacker->pose.headingPitch : BtlAtk_GetLaunchPitch(attacker);
    BtlChar_SetFlag(victim, kFlagLaunchHeading);
    // A victim hit in front gets the exact opposite direction. A launch at yaw 0 and pitch 0.5 is
    // stored as 0 and 0.5 from behind, but as a half turn and -0.5 from the front.
    victim->reactYaw = blow.isFromBehind ? yaw : BtlUtil_WrapAngle(yaw + kPi);
    victim->reactPitch = blow.isFromBehind ? pitch : -pitch;
}

// Unlike push, it gives no impulse and no launch heading, and the release angles aren't turned by
// the blow's yaw.
static void grab(const Blow &blow)
{
    constexpr Real kSharedPitch = Real::fromBits(0xBF490FD9);

    BtlChar *attacker = blow.attacker, *victim = blow.victim;
    const bool isShared = BtlChar_UsesCommonTables(attacker) && BtlAtk_GetId(attacker) == kThrow;
    victim->reactBackSide = !isShared && blow.flags & BtlAtkRecord::kCatchesFromBehind;
    victim->reactHitYaw = blow.yaw;
    victim->thrown.releaseYaw = isShared ? 0.0_r : BtlAtk_GetLaunchYaw(attacker);
    victim->thrown.releasePitch = isShared ? kSharedPitch : BtlAtk_GetLaunchPitch(attacker);
    victim->reactYaw = victim->reactPitch = 0.0_r;
    BtlHit_IgnoreShots(attacker);
    BtlHit_IgnoreShots(victim);
}

// The amount goes through TagBattle_CombatDamage here, so callers must pass it unadjusted, or the
// adjustment would be applied twice.
i32 BtlHit_Damage(const BtlChar *attacker, BtlChar *victim, i32 amount, u32 flags)
{
    return BtlMember_Damage(victim, TagBattle_CombatDamage(attacker->actor, victim->actor, amount), flags);
}

static i32 addCounterChain(const Blow &blow, i32 damage)
{
    constexpr i32 kMostQuarters = 16;

    // The first evade is free, and each further one by either fighter adds a quarter. Counts of 2
    // and 1 give a chain of 2, so 100 becomes 150. The clamp stops at five times the damage and
    // keeps a sum of zero from lowering it.
    const i32 chain = blow.attacker->evadeCount + blow.victim->evadeCount - 1;
    return damage + damage * std::clamp(chain, 0, kMostQuarters) / 4;
}

// Must run after push or grab, because the bonus from behind reads victim->reactBackSide, which
// they write.
static void takeDamage(const Blow &blow, i32 damage)
{
    constexpr i32 kFirstCounter = 117, kLastCounter = 120, kFirstSkill = 97, kLastSkill = 98;

    BtlChar *attacker = blow.attacker, *victim = blow.victim;
    if (blow.reaction == kReactThrow || blow.reaction == kReactStandingThrow || blow.reaction == kReactSlam) {
        // Nothing is lost here yet: the adjusted amount is only stored, with neither the counter
        // chain nor the bonus from behind.
        victim->pendingThrowDamage = TagBattle_CombatDamage(attacker->actor, victim->actor, damage);
        return;
    }
    const i32 attack = BtlAtk_GetId(attacker);
    // Counters get the chain in place of the bonus from behind, never both. That bonus is a fifth,
    // rounded down: 100 becomes 120, but 4 stays 4.
    if (attack >= kFirstCounter && attack <= kLastCounter)
        damage = addCounterChain(blow, damage);
    else if (!(blow.motion & kMotionDown) && !(blow.flags & BtlAtkRecord::kNoBonusFromBehind) && victim->reactBackSide)
        damage += damage / 5;
    const bool isSkill = attack >= kFirstSkill && attack <= kLastSkill;
    BtlHit_Damage(attacker, victim, damage, isSkill ? kDamageFirstSkill << attacker->skills.lastSkillSlot : 0);
}

static void fillGauges(BtlChar *attacker)
{
    if (!BtlChar_TestFlag(attacker, kFlagKiDrains))
        BtlMember_AddKi(attacker, BtlAtk_GetKiGain(attacker));
    attacker->chargeMomentum =
        std::min(attacker->chargeMomentum + BtlAtk_GetMomentumGain(attacker), BtlChar::kFullMomentum);
}

// Whether the victim flinches.
static bool react(Blow *blow)
{
    constexpr i32 kStandingCost = 2000, kStandingFrames = 3;

    BtlChar *victim = blow->victim;
    // A grab goes through in spite of armourTimer; other reactions are stood for as long as that
    // timer runs.
    if (isGrab(blow->reaction) || (victim->skills.armourTimer <= 0 && blow->reaction != kReactNoFlinch)) {
        victim->reactCode = blow->reaction;
        makeFlinch(*blow);
        return true;
    }
    // Written back into the blow too, so that showHit, takeDamage and the relay see that the
    // victim stood it.
    victim->reactCode = blow->reaction = kReactNoFlinch;
    victim->shakeTimer = kStandingFrames;
    // Only the steadiness test sets isPaid, so a blow stood through armourTimer alone costs no ki.
    if (blow->isPaid && !BtlChar_TestFlag(victim, kFlagExhausted))
        BtlMember_SpendKi(victim, kStandingCost, 0);
    return false;
}

// Must come before react, which writes the reaction to the victim. The boss test is last and
// overrides the relay's answer, so even a grab becomes a blow that is stood.
static void adjustForTeams(Blow *blow)
{
    const i32 a = blow->attacker->actor, v = blow->victim->actor;
    blow->reaction = TagRelay_Reaction(a, v, blow->reaction, blow->victimAction);
    if (blow->reaction == kReactBlowAway)
        blow->yaw = TagRelay_LaunchYaw(a, v, blow->yaw);
    if (TagBattle_Boss(v))
        blow->reaction = kReactNoFlinch;
}

// Carries out the hit on attacker->hitTarget, where a negative number means none. The reaction has
// to be final before anything is shown, and damage has to wait for push or grab.
void BtlHit_ApplyHit(BtlChar *attacker)
{
    if (attacker->hitTarget < 0)
        return;
    BtlChar *victim = BtlChar_Get(attacker->hitTarget);
    const u32 flags = BtlAtk_GetFlags(attacker);
    Blow blow{attacker,
              victim,
              flags,
              BtlHit_GetMotionFlags(victim),
              BtlAct_GetCurrent(victim),
              flags & BtlAtkRecord::kLaunchesToOpponent ? BtlOpp_GetYaw(attacker) : attacker->pose.headingYaw,
              BtlHit_IsFromBehind(attacker, victim) != 0,
              false,
              0};
    blow.reaction = chooseReaction(&blow);
    if (blow.reaction == kReactThrow && BtlParam_GetFlags(attacker) & BtlParamBlock::kSlams)
        blow.reaction = kReactSlam;
    // Leaves before any effect, damage or gain in ki, and the attacker is marked as having missed.
    if (blow.reaction == kReactNone) {
        BtlChar_SetHeldFlag(attacker, kFlagAttackMissed);
        return;
    }
    adjustForTeams(&blow);
    const bool flinches = react(&blow);
    showHit(blow);
    if (flinches && isGrab(blow.reaction))
        grab(blow);
    else if (flinches)
        push(blow);
    attacker->thrown.quickStart = victim->thrown.quickStart =
        BtlAtk_GetId(attacker) == kThrow && BtlParam_GetFlags(attacker) & BtlParamBlock::kThrowsAtOnce;

    const i32 damage = BtlAtk_GetDamage(attacker);
    takeDamage(blow, damage);
    fillGauges(attacker);
    BtlChar_RaiseFirstHit(attacker);
    BtlChar_AddStageTimer(BtlAtk_GetShakeTime(attacker) * 2.0_r);
    if (damage > 0) {
        TagRelay_Hit(attacker->actor, victim->actor, blow.reaction, blow.victimAction);
        TagDamage_TestHit(attacker->actor, victim->actor);
    }
    if (isGrab(blow.reaction)) // after the relay has seen the hit: it leaves out whom somebody holds
        TagBattle_ReservePair(attacker->actor, victim->actor);
}
