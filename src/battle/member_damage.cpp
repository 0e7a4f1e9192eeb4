// What members lose: at once by a hit, and bit by bit by a throw or a technique.
#include "battle/member.h"

#include "actions/parameters.h"
#include "actions/units.h"
#include "battle/abilities.h"
#include "battle/events.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/change.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/stats.h"
#include "battle/fighter/util.h"
#include "battle/fighter/vibration.h"
#include "battle/hits/hits.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "objects/animation.h"

#include <algorithm>

namespace {

// With one of these, an attacker's kAbilityIgnoresDefence takes effect; see scaleDamage.
constexpr u32 kTechniqueDamage = kDamageFirstTechnique | kDamageSecondTechnique | kDamageUltimate;

i32 scaled(i32 amount, Real scale)
{
    const i32 result = static_cast<i32>(Real(amount) * scale);
    // A small hit isn't scaled away: 3 at a scale of 0.2 would be cut to 0, but takes 1.
    return amount > 0 ? std::max(result, 1) : result;
}

// The longer a combo, the less its hits take.
i32 comboPercent(const BtlChar *fighter)
{
    // This hit isn't counted yet, as countInCombo comes later. After 5 hits the next takes 97
    // percent, after 10 it takes 82, and from 21 on 50. With kAbilityLongCombos it is 98, 88, and
    // 70 from 19 on. Both formulas give 100 at 4, so there is no jump.
    const i32 hits = fighter->combo.hits;
    if (hits <= 4)
        return 100;
    if (BtlOpp_HasAbility(fighter, kAbilityLongCombos))
        return std::max(108 - 2 * hits, 70);
    return std::max(112 - 3 * hits, 50);
}

i32 scaleDamage(BtlChar *fighter, i32 amount, u32 flags)
{
    // The steps work on whole numbers and cut remainders, so their order matters. 1000 on a
    // fighter who is down after 10 hits: 500, then 500 * 82 / 100 = 410, before parameters and
    // defence.
    if (!(flags & kDamageNotHalved) && BtlAnim_GetFlags(fighter->animation) & kMotionDown)
        amount /= 2;
    if (!(flags & kDamageNoComboScale))
        amount = amount * comboPercent(fighter) / 100;
    if (!(flags & kDamageUnscaled)) {
        amount = scaled(amount, BtlParam_GetDamageTakenScale(fighter));
        // Defence is left out only when both hold: the damage is from a technique or an ultimate,
        // and the opponent has the ability.
        if (!(flags & kTechniqueDamage) || !BtlOpp_HasAbility(fighter, kAbilityIgnoresDefence))
            amount = scaled(amount, BtlStat_GetDefenceScale(fighter));
    }
    if (flags & kDamageGuarded && BtlMember_HasAbility(fighter, kAbilityNoGuardDamage))
        return 0;
    if (flags & kDamageGuarded && BtlMember_HasAbility(fighter, kAbilityHalfGuardDamage))
        amount /= 2;
    // The floor of zero keeps a negative amount from healing. An invulnerable fighter gets 0 here,
    // but BtlMember_Damage still counts the hit.
    return BtlMember_HasAbility(fighter, kAbilityInvulnerable) ? 0 : std::max(amount, 0);
}

i32 roundDamage(i32 amount)
{
    // Up to 9 an amount stays as it is, because rounding to tens would multiply it.
    return amount > 9 ? BtlUtil_RoundUp(amount, 10) : amount;
}

bool spares(u32 flags)
{
    const i32 mode = Battle_GetMode();
    // In lessons and training no damage knocks out, whatever its flags.
    return mode == kModeLesson || mode == kModeTraining || flags & (kDamageGuarded | kDamageSpares);
}

void showCombo(BtlCombo *combo)
{
    constexpr i32 kMost = 90;
    // One frame for about every 333 damage, on top of 30: 10000 is shown for about 60 frames, and
    // from 20000 on the limit of 90 holds.
    const i32 frames = static_cast<i32>(Real(combo->damage) * 30.0_r * 0.0001_r);
    combo->showFrames = std::min(frames + 30, kMost);
    combo->newDamage = 1;
}

void countInCombo(BtlCombo *combo, i32 amount, u32 flags)
{
    if (!(flags & kDamageNoHit)) {
        // The first hit replaces the old sum, so what an earlier combo left doesn't count.
        combo->damage = combo->hits ? combo->damage + amount : amount;
        combo->hits++;
        combo->newHit = 1;
        showCombo(combo);
    } else if (!(flags & kDamageNoCombo)) {
        // Drains come this way once a combo runs: they raise its damage, but not its hits.
        combo->damage += amount;
        if (!(flags & kDamageQuiet))
            showCombo(combo);
    }
}

void raiseKnockOut(const BtlChar *fighter, u32 flags)
{
    // Nobody passes in who dealt the damage; the credit goes to the fighter's current opponent.
    const i32 attacker = BtlOpp_GetPlayer(fighter);
    BtlEvent_Raise(fighter->actor, kEventKnockedOut);
    BtlEvent_Raise(attacker, kEventKnockedOutOther);
    if (flags & (kDamageFirstSkill | kDamageSecondSkill))
        BtlEvent_Raise(attacker, kEventFinish1);
    if (flags & (kDamageFirstTechnique | kDamageSecondTechnique))
        BtlEvent_Raise(attacker, kEventFinish2);
    if (flags & kDamageUltimate)
        BtlEvent_Raise(attacker, kEventFinish3);
}

void fall(BtlChar *fighter)
{
    BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    gauge->ki = gauge->blast = gauge->maxPower = 0;
    fighter->stunFrames = 0;
    BtlChar_ClearFlag(fighter, kFlagExhausted);
    // Health must already be stored as 0 here, or the one who just fell would count as alive. The
    // pool sends another only when the whole team is down.
    if (Battle_GetMode() == kModePool && BtlMember_CountAlive(fighter) == 0)
        BtlColl_NextPoolMember(fighter);
}

} // namespace

i32 BtlMember_Damage(BtlChar *fighter, i32 amount, u32 flags)
{
    const TagHealthRule *rule = TagBattle_HealthRule(fighter->actor);
    // Checked before all else, so a frozen fighter gets no combo count and no events.
    if (amount > 0 && rule && rule->isFrozen)
        return 0;

    // Lets a hit that takes nothing through to the combo.
    const bool counts = flags & kDamageCountsAlways || BtlMember_HasAbility(fighter, kAbilityInvulnerable);
    amount = scaleDamage(fighter, amount, flags);
    if (amount == 0 && !counts)
        return 0;
    if (!(flags & kDamageExact))
        amount = roundDamage(amount);
    // Nothing has been changed up to here, so damage outside the fight leaves no trace.
    if (!(flags & kDamageAnyTime) && !BtlChar_TestFlag(fighter, kFlagFight))
        return 0;

    BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    const i32 before = gauge->health;
    // Keeps one health at least: with 300 left, 500 becomes 299. At 1 or 0 nothing is taken.
    if (spares(flags))
        amount = std::min(amount, std::max(before - 1, 0));
    gauge->health = std::max(before - amount, 0);

    if (amount > 0 || counts)
        countInCombo(&fighter->combo, amount, flags);
    fighter->combo.lastGuarded = (flags & kDamageGuarded) != 0;

    // Asking for health before the hit raises the events once, not again for hits on someone
    // already down.
    if (gauge->health == 0 && before > 0)
        raiseKnockOut(fighter, flags);
    if (amount > 0)
        BtlEvent_Raise(fighter->actor, kEventHurt);
    if (gauge->health == 0)
        fall(fighter);
    // Can be less than the amount: 500 against 300 left returns 300. A draining attacker is healed
    // by the value that comes back from the hit.
    return before - gauge->health;
}

void BtlMember_ClearQueuedDamage(BtlChar *fighter)
{
    // Carried over by hand, since the assignment of {} would set it to zero as well.
    const i32 drainEnd = fighter->queuedDamage.drainEnd;
    fighter->queuedDamage = {};
    fighter->queuedDamage.drainEnd = drainEnd;
}

namespace {

constexpr i32 kHurtLookFrames = 30;

i32 takeFrom(i32 *left, i32 step)
{
    // The last step is whatever is left: 25 in steps of 10 gives 10, 10 and 5.
    const i32 amount = std::min(step, *left);
    *left -= amount;
    return amount;
}

// An event of the attacker's motion tells when a part of the damage lands.
void landHit(BtlChar *attacker, BtlChar *target)
{
    BtlQueuedDamage *queued = &attacker->queuedDamage;
    // The last hit takes all that remains, so nothing is lost to division. With 1000 remaining,
    // perHit 333 and hitsLeft 3, the hits are 333, 333 and 334.
    const bool isLast = queued->hitsLeft < 2;
    const i32 amount = isLast ? queued->remaining : queued->perHit;
    queued->remaining -= amount;
    queued->hitsLeft--;
    BtlHit_Damage(attacker, target, amount, queued->flags);

    const Real seconds = isLast ? 0.3_r : 0.1_r;
    BtlChar_Vibrate(attacker, 1.0_r, seconds);
    BtlChar_Vibrate(target, 1.0_r, seconds);
    target->hurtLookTimer = BtlChar_TestFlag(attacker, kFlagQuietQueuedDamage) ? 0 : kHurtLookFrames;
}

// The frame that drains are counted with; -1 when nothing drains now.
i32 drainFrame(const BtlChar *attacker)
{
    if (BtlCharApi_IsInRushSequence(attacker->objectId))
        return static_cast<i32>(BtlCharApi_GetSequenceFrame(attacker->objectId));
    // Both bits are masked, but only kMotionDrains may be set; a stagger stops the drain.
    const bool drains = (BtlAnim_GetFlags(attacker->animation) & (kMotionDrains | kMotionStagger)) == kMotionDrains;
    return drains ? static_cast<i32>(BtlAnim_GetFrame(attacker)) : -1;
}

void drain(BtlChar *attacker, BtlChar *target)
{
    BtlQueuedDamage *queued = &attacker->queuedDamage;
    const bool gains = !BtlChar_TestFlag(attacker, kFlagDrainsNoGain);
    if (queued->healthDrainLeft > 0) {
        u32 flags = queued->flags | kDamageUnscaled | kDamageExact;
        // The first drain may open a combo as a hit; after that each frame's share adds damage
        // only, or the count would rise every frame.
        if (target->combo.hits > 0)
            flags |= kDamageNoHit;
        const i32 amount = takeFrom(&queued->healthDrainLeft, queued->healthDrainStep);
        const i32 lost = BtlHit_Damage(attacker, target, amount, flags);
        // Gains what was lost, not what was asked, so an almost empty target yields little.
        if (gains)
            BtlMember_AddHealth(attacker, lost);
        target->hurtLookTimer = kHurtLookFrames;
    }
    if (queued->kiDrainLeft > 0) {
        // The queue shrinks by the full step even if the target has less ki.
        const i32 lost = BtlMember_DrainKi(target, takeFrom(&queued->kiDrainLeft, queued->kiDrainStep));
        if (gains)
            BtlMember_AddKi(attacker, lost);
        target->hurtLookTimer = kHurtLookFrames;
    }
}

void finishQueue(BtlChar *attacker, BtlChar *target)
{
    const BtlQueuedDamage &queued = attacker->queuedDamage;
    if (queued.remaining > 0)
        BtlHit_Damage(attacker, target, queued.remaining, queued.flags);
    // Must follow the damage above. `queued` refers to the fighter's own record, so it is empty
    // after the clearing.
    TagBattle_ClearDamageTarget(attacker->actor);
    BtlMember_ClearQueuedDamage(attacker);
}

void updateQueuedDamage(BtlChar *attacker)
{
    // When someone else attacks for the pair, this fighter's queue is dropped, so his share
    // doesn't land as well.
    const i32 pairAttacker = TagBattle_PairAttacker(attacker->actor);
    if (TagBattle_Active() && pairAttacker >= 0 && pairAttacker != attacker->actor) {
        BtlMember_ClearQueuedDamage(attacker);
        return;
    }
    const i32 chosen = TagBattle_DamageTarget(attacker->actor);
    // A negative number means no target was chosen, and the usual opponent takes the damage.
    BtlChar *target = BtlChar_Get(chosen >= 0 ? chosen : BtlOpp_GetPlayer(attacker));
    if (BtlAnim_TestAttr(attacker, BtlMotionEvent::kHurts))
        landHit(attacker, target);
    const i32 frame = drainFrame(attacker);
    // Drains begin on the frame after drainStart. They stop when the amounts left are used up;
    // drainEnd isn't asked here.
    if (frame >= 0 && attacker->queuedDamage.drainStart < frame)
        drain(attacker, target);
    // Comes last, so the rest is what this frame's own hit has left over.
    if (BtlChar_TestFlag(attacker, kFlagTakeRestOfDamage))
        finishQueue(attacker, target);
}

} // namespace

void BtlMembers_UpdateQueuedDamage()
{
    for (i32 i = 0; i < BtlChar_GetCount(); i++) {
        BtlChar *fighter = BtlChar_Get(i);
        // A frozen fighter keeps his queue, and it goes on once he is free.
        if (!BtlChar_IsFrozen(fighter))
            updateQueuedDamage(fighter);
    }
}
