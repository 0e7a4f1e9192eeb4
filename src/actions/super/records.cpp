/*
 * Answers what a technique is like, for a fighter and a slot, from the block loaded with his
 * object. Getters convert stored values to frames, radians or speeds where callers need them and
 * put defaults in place of empty entries. Some values are replaced, either by fixed exceptions for
 * one character's technique or by the balance rules. Damage is built in stages: a scaled base, an
 * optional share for each hit, then the fighter's state, his charge and the technique's own rules.
 * The block must be loaded and the slot must be one that it covers, because the getters index it
 * directly.
 */
#include "actions/super/records.h"

#include "actions/balance.h"
#include "actions/units.h"
#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/stats.h"
#include "battle/fighter/util.h"
#include "battle/setup.h"
#include "objects/object.h"

#include <algorithm>

namespace {

constexpr i32 kSlot2 = 2, kSlot3 = 3;
constexpr i32 kLastCharacter = 255; // above it, other models

const BtlSuperBlock *techniquesOf(const BtlChar *fighter)
{
    return BtlChar_GetObj(fighter)->files.techniques;
}

constexpr i32 at(i32 slot)
{
    // The block's arrays start with the first slot at 0, while callers count slots as the motions
    // do.
    return slot - BtlSuperBlock::kFirstSlot;
}

// Some techniques of some characters have rules of their own.
bool isTechnique(const BtlChar *fighter, i32 slot, i32 character, i32 id)
{
    // Both must match: the same technique on another character keeps the values of its block.
    return BtlChar_GetObj(fighter)->character == character && BtlSuper_GetId(fighter, slot) == id;
}

i32 costumeOf(const BtlChar *fighter)
{
    // Keeps the low two bits, so costume 5 counts as 1 and the index stays within 0 to 3.
    return BtlMember_GetActive(fighter)->costume & 3;
}

} // namespace

u32 BtlSuper_GetMoreFlags(const BtlChar *fighter, i32 slot)
{
    return techniquesOf(fighter)->moreFlags[at(slot)];
}

u32 BtlSuper_GetFlags(const BtlChar *fighter, i32 slot)
{
    const u32 flags = techniquesOf(fighter)->flags[at(slot)];
    if (slot == kSlot2 && (isTechnique(fighter, slot, 150, 460) || isTechnique(fighter, slot, 60, 419)))
        return flags & ~BtlSuperBlock::kUnguardable;
    // Depends on the character alone, whatever technique is in the slot.
    if (slot == BtlSuperBlock::kUltimate && BtlChar_GetObj(fighter)->character == 1)
        return flags | BtlSuperBlock::kUnguardable;
    return flags;
}

i32 BtlSuper_GetId(const BtlChar *fighter, i32 slot)
{
    return techniquesOf(fighter)->id[at(slot)];
}

i32 BtlSuper_GetType(const BtlChar *fighter, i32 slot)
{
    return techniquesOf(fighter)->type[at(slot)];
}

i32 BtlSuper_GetPower(const BtlChar *fighter, i32 slot)
{
    return techniquesOf(fighter)->power[at(slot)];
}

i32 BtlSuper_GetHitKind(const BtlChar *fighter, i32 slot)
{
    return techniquesOf(fighter)->extraByte[at(slot)];
}

i32 BtlSuper_GetOppKind(const BtlChar *fighter, i32 slot)
{
    return techniquesOf(fighter)->oppKind[at(slot)];
}

namespace {

// Price for the slots other than the ultimate. A balance rule wins over the exceptions, and 0 bars
// means that there is no rule.
i32 kiCostOfPair(const BtlChar *fighter, i32 slot)
{
    if (const i32 bars = KlxBalance_RuleOf(fighter)->superKiBars[at(slot)])
        return bars * BtlGauge::kKiBar;
    const bool costsMore = slot == kSlot2 ? isTechnique(fighter, slot, 56, 355)
                                          : isTechnique(fighter, slot, 207, 485) || isTechnique(fighter, slot, 58, 426);
    return costsMore ? 4 * BtlGauge::kKiBar : techniquesOf(fighter)->kiCost[at(slot)];
}

} // namespace

i32 BtlSuper_GetKiCost(const BtlChar *fighter, i32 slot)
{
    // The ultimate takes its price straight from the block, without balance rules or exceptions.
    const i32 cost =
        slot == BtlSuperBlock::kUltimate ? techniquesOf(fighter)->kiCost[at(slot)] : kiCostOfPair(fighter, slot);
    // Halves whichever price was found, rounding down.
    return BtlMember_HasAbility(fighter, kAbilityCheapTechniques) ? cost / 2 : cost;
}

i32 BtlSuper_GetCooldownFrames(const BtlChar *fighter, i32 slot)
{
    return Unit_Frames(techniquesOf(fighter)->cooldown[at(slot)]);
}

// The shots.

Real BtlSuper_GetShotTime(const BtlChar *fighter, i32 slot)
{
    // In seconds, like the block's own value. Callers turn it into frames.
    if (slot == kSlot3 && isTechnique(fighter, slot, 150, 668))
        return 0.6_r;
    return techniquesOf(fighter)->shotTime[at(slot)];
}

Real BtlSuper_GetShotSpeed(const BtlChar *fighter, i32 slot)
{
    return Unit_Speed(techniquesOf(fighter)->shotSpeed[at(slot)]);
}

Real BtlSuper_GetShotTurnRate(const BtlChar *fighter, i32 slot)
{
    return Unit_RadiansPerFrame(techniquesOf(fighter)->shotTurnRate[at(slot)]);
}

u32 BtlSuper_GetShotSizeBits(const BtlChar *fighter, i32 slot)
{
    return techniquesOf(fighter)->sizeBits[at(slot)];
}

i32 BtlSuper_GetShots(const BtlChar *fighter, i32 slot)
{
    // An empty entry still means one shot, which the counting of hits and repeated shots relies
    // on.
    return std::max<i32>(techniquesOf(fighter)->shots[at(slot)], 1);
}

i32 BtlSuper_GetHitsPerShot(const BtlChar *fighter, i32 slot)
{
    return std::max<i32>(techniquesOf(fighter)->hitsPerShot[at(slot)], 1);
}

i32 BtlSuper_GetRepeatsPerHit(const BtlChar *fighter, i32 slot)
{
    // The block stores only the hits beyond the first.
    return techniquesOf(fighter)->extraHits[at(slot)] + 1;
}

i32 BtlSuper_GetHitCount(const BtlChar *fighter, i32 slot)
{
    // Three shots of two hits with one extra each make 3 * 2 * 2 = 12. The result is at least 1
    // because damage is divided by it.
    const i32 hits = BtlSuper_GetShots(fighter, slot) * BtlSuper_GetHitsPerShot(fighter, slot);
    return std::max(hits * BtlSuper_GetRepeatsPerHit(fighter, slot), 1);
}

i32 BtlSuper_GetChargeLimitFrames(const BtlChar *fighter, i32 slot)
{
    return Unit_Frames(techniquesOf(fighter)->chargeLimit[at(slot)]);
}

Real BtlSuper_GetChargeScale(const BtlChar *fighter, i32 slot)
{
    return techniquesOf(fighter)->chargeScale[at(slot)];
}

i32 BtlSuper_GetReleaseDelayFrames(const BtlChar *fighter, i32 slot)
{
    // 0 means no delay, which beginCharge stores as a negative count.
    return slot == kSlot2 && isTechnique(fighter, slot, 207, 334) ? 30 : 0;
}

// The hits.

i32 BtlSuper_GetHitDirKind(const BtlChar *fighter, i32 slot)
{
    return techniquesOf(fighter)->hitDirKind[at(slot)];
}

i32 BtlSuper_GetReact(const BtlChar *fighter, i32 slot)
{
    return techniquesOf(fighter)->react[at(slot)];
}

i32 BtlSuper_GetReactAlt(const BtlChar *fighter, i32 slot)
{
    const i32 reaction = techniquesOf(fighter)->reactAlt[at(slot)];
    // 0 or less means that there is no other reaction, so the usual one applies.
    return reaction > 0 ? reaction : BtlSuper_GetReact(fighter, slot);
}

i32 BtlSuper_GetReactDown(const BtlChar *fighter, i32 slot)
{
    return techniquesOf(fighter)->reactWhenDown[at(slot)];
}

i32 BtlSuper_GetReactAltDown(const BtlChar *fighter, i32 slot)
{
    const i32 reaction = techniquesOf(fighter)->reactAltWhenDown[at(slot)];
    return reaction > 0 ? reaction : BtlSuper_GetReactDown(fighter, slot);
}

// One throwing reaction among the four is enough, whether the victim stands or is down.
i32 BtlSuper_IsThrow(const BtlChar *fighter, i32 slot)
{
    constexpr i32 kThrow = kReactRushSequence;
    return BtlSuper_GetReact(fighter, slot) == kThrow || BtlSuper_GetReactAlt(fighter, slot) == kThrow ||
           BtlSuper_GetReactDown(fighter, slot) == kThrow || BtlSuper_GetReactAltDown(fighter, slot) == kThrow;
}

i32 BtlSuper_GetGuardKind(const BtlChar *fighter, i32 slot)
{
    return techniquesOf(fighter)->guardKind[at(slot)];
}

i32 BtlSuper_GetHitSound(const BtlChar *fighter, i32 slot, i32 contact)
{
    // Sorted by contact first, then by slot.
    return techniquesOf(fighter)->hitSound[contact][at(slot)];
}

Real BtlSuper_GetPush(const BtlChar *fighter, i32 slot)
{
    return Unit_Speed(techniquesOf(fighter)->push[at(slot)]);
}

Real BtlSuper_GetGuardPush(const BtlChar *fighter, i32 slot)
{
    return Unit_Speed(techniquesOf(fighter)->guardPush[at(slot)]);
}

// Damage.

namespace {

Real damageScale(const BtlChar *fighter, i32 slot)
{
    return slot == BtlSuperBlock::kUltimate ? BtlStat_GetUltimateDamageScale(fighter)
                                            : BtlStat_GetTechniqueDamageScale(fighter);
}

// The fixed values take the place of the block's damage and are scaled like it.
i32 ownDamage(const BtlChar *fighter, i32 slot)
{
    if (slot == kSlot3 && isTechnique(fighter, slot, 9, 346))
        return 6200;
    if (slot == kSlot3 && isTechnique(fighter, slot, 192, 317))
        return 7000;
    if (slot == BtlSuperBlock::kUltimate && isTechnique(fighter, slot, 7, 721))
        return 12500;
    return techniquesOf(fighter)->damage[at(slot)];
}

// Damage of the whole technique before state and charge. A balanced value replaces both the
// block's damage and the fixed ones, except for the ultimate.
i32 scaledDamage(const BtlChar *fighter, i32 slot)
{
    constexpr i32 kDamageCurve = 9;
    const Real scale = damageScale(fighter, slot);
    const i32 balanced = slot == BtlSuperBlock::kUltimate ? 0 : KlxBalance_RuleOf(fighter)->superDamage[at(slot)];
    // Dividing by the curve's value at 0 makes that the neutral point: a scale equal to it gives
    // the balanced damage unchanged.
    if (balanced)
        return static_cast<i32>(scale / BtlStat_EvalCurve(0, kDamageCurve) * Real(balanced));
    return static_cast<i32>(scale * Real(ownDamage(fighter, slot)));
}

i32 roundUp(i32 damage)
{
    return BtlUtil_RoundUp(damage, 10);
}

// The fraction is cut off before the rounding to tens.
i32 roundUp(Real damage)
{
    return roundUp(static_cast<i32>(damage));
}

// Each bonus builds on the rounded result of the one before, so the order matters. A quick
// technique of 1000 falls to 300, maximum power makes it 360, and an answered prompt gives 396,
// rounded to 400.
i32 withState(const BtlChar *fighter, i32 slot, u32 flags, i32 damage)
{
    if (BtlChar_TestFlag(fighter, kFlagQuickTechnique))
        damage = roundUp(damage * 3 / 10);
    // The ultimate gets nothing from maximum power.
    if (BtlChar_TestFlag(fighter, kFlagMaxPower) && slot != BtlSuperBlock::kUltimate)
        damage = roundUp(damage + damage / 5);
    if (BtlChar_TestFlag(fighter, kFlagPromptAnswered))
        damage = roundUp(damage + damage / 10);
    if (flags & BtlSuperBlock::kRage && BtlChar_TestFlag(fighter, kFlagKiDrains))
        damage = roundUp(damage + damage * 3 / 10);
    return damage;
}

i32 withCharge(const BtlChar *fighter, i32 slot, i32 damage)
{
    // With a scale of 1.5 and half a charge the bonus is 0.25, so 1000 becomes 1250. An empty
    // charge changes nothing, whatever the scale.
    const Real bonus = fighter->techCharge * (BtlSuper_GetChargeScale(fighter, slot) - 1.0_r);
    return static_cast<i32>(bonus * Real(damage) + Real(damage));
}

// The fractions are added to the damage: 1000 becomes 1500, 2300 and 3500 at levels 1 to 3. Other
// levels leave it as it is.
i32 withStrengthening(i32 level, i32 damage)
{
    switch (level) {
    case 1:
        return damage + damage / 2;
    case 2:
        return damage + damage * 13 / 10;
    case 3:
        return damage + damage * 25 / 10;
    default:
        return damage;
    }
}

// Rules tied to a technique's id, for any character. The counters of the first two are cleared by
// BtlSuper_Leave.
i32 withOwnRules(const BtlChar *fighter, i32 id, i32 damage)
{
    switch (id) {
    case 616:
        return roundUp(withStrengthening(fighter->strengthenUses, damage));
    case 717:
        // A fifth more for each count: 1000 with a counter of 2 gives 1400.
        return roundUp(damage + damage * fighter->stackCounter / 5);
    case 725:
        return roundUp(BtlOpp_GetGuardBreakScale(fighter) * Real(damage));
    default:
        return damage;
    }
}

} // namespace

i32 BtlSuper_GetBaseDamage(const BtlChar *fighter, i32 slot, i32 whole)
{
    i32 damage = scaledDamage(fighter, slot);
    if (const i32 percent = KlxBalance_RuleOf(fighter)->superPercent[at(slot)]; percent > 0)
        damage = (percent + 100) * damage * 83 / 10000;
    // The share of one hit, rounded down: 1000 over 12 hits gives 83.
    return whole ? damage : damage / BtlSuper_GetHitCount(fighter, slot);
}

i32 BtlSuper_GetBaseGuardDamage(const BtlChar *fighter, i32 slot, i32 whole)
{
    // Guarded damage has its own entry in the block. It is scaled alike, but balance rules and
    // fixed values don't touch it.
    const Real own(techniquesOf(fighter)->guardDamage[at(slot)]);
    const auto damage = static_cast<i32>(own * damageScale(fighter, slot));
    return whole ? damage : damage / BtlSuper_GetHitCount(fighter, slot);
}

i32 BtlSuper_GetDamage(const BtlChar *fighter, i32 slot, i32 guarded, i32 whole)
{
    constexpr i32 kDeadly = 999999;
    // Leaves before all other factors. The sum is split over the hits, so 12 hits deal 83333 each.
    if (BtlMember_HasAbility(fighter, kAbilityDeadlyTechniques))
        return kDeadly / BtlSuper_GetHitCount(fighter, slot);

    // Read from the block directly, since the exceptions in BtlSuper_GetFlags only concern
    // guarding.
    const u32 flags = techniquesOf(fighter)->flags[at(slot)];
    const i32 base =
        guarded ? BtlSuper_GetBaseGuardDamage(fighter, slot, whole) : BtlSuper_GetBaseDamage(fighter, slot, whole);
    // The innermost step comes first: rounding, then state, then charge, so the charge also
    // multiplies the bonuses of the state.
    i32 damage = withCharge(fighter, slot, withState(fighter, slot, flags, roundUp(base)));
    // Needs both the technique's flag and the opponent's ability, and discards what was computed
    // so far.
    if (flags & BtlSuperBlock::kAbilityTakesOne && BtlOpp_HasAbility(fighter, kAbilityTakesOne))
        damage = 1;
    damage = withOwnRules(fighter, BtlSuper_GetId(fighter, slot), damage);
    const bool isStronger = slot == BtlSuperBlock::kUltimate && BtlMember_HasAbility(fighter, kAbilityStrongUltimate);
    // The ultimate's extra fifth comes last, on top of all the rest.
    return isStronger ? roundUp(damage + damage / 5) : damage;
}

i32 BtlSuper_GetRecoilDamage(const BtlChar *fighter, i32 slot)
{
    return techniquesOf(fighter)->recoilDamage[at(slot)];
}

i32 BtlSuper_GetDrain(const BtlChar *fighter, i32 slot)
{
    return techniquesOf(fighter)->drain[at(slot)];
}

// Rush sequences.

Real BtlSuper_GetRushSpeed(const BtlChar *fighter, i32 slot)
{
    return Unit_Speed(techniquesOf(fighter)->rushSpeed[at(slot)]);
}

i32 BtlSuper_GetStepCount(const BtlChar *fighter, i32 slot)
{
    constexpr i32 kMost = 5; // each has its motion
    // Also turns an empty entry into one step.
    return std::clamp<i32>(techniquesOf(fighter)->stepCount[at(slot)], 1, kMost);
}

i32 BtlSuper_GetLastStep(const BtlChar *fighter, i32 slot)
{
    const i32 step = techniquesOf(fighter)->lastStep[at(slot)];
    // A negative entry means the final step. Steps count from 0, so five steps end with 4.
    return step >= 0 ? step : BtlSuper_GetStepCount(fighter, slot) - 1;
}

i32 BtlSuper_GetLandingKind(const BtlChar *fighter, i32 slot)
{
    return techniquesOf(fighter)->landingKind[at(slot)];
}

i32 BtlSuper_GetLoadWaitStep(const BtlChar *fighter, i32 slot)
{
    return techniquesOf(fighter)->loadWaitStep[at(slot)];
}

i32 BtlSuper_GetEffectStepLimit(const BtlChar *fighter, i32 slot)
{
    constexpr i32 kAllSteps = 999;
    const i32 limit = techniquesOf(fighter)->effectStepLimit[at(slot)];
    // A negative entry means no limit, and 999 lies beyond any step count.
    return limit >= 0 ? limit : kAllSteps;
}

i32 BtlSuper_GetPartnerValue(const BtlChar *fighter, i32 slot)
{
    return techniquesOf(fighter)->partnerValue[at(slot)];
}

Real BtlSuper_GetThrowYaw(const BtlChar *fighter, i32 slot)
{
    return Unit_Radians(techniquesOf(fighter)->throwYaw[at(slot)]);
}

Real BtlSuper_GetThrowPitch(const BtlChar *fighter, i32 slot)
{
    return Unit_Radians(techniquesOf(fighter)->throwPitch[at(slot)]);
}

i32 BtlSuper_GetFinishCutStart(const BtlChar *fighter, i32 slot)
{
    return Unit_Frames(techniquesOf(fighter)->finishCutStart[at(slot)]);
}

i32 BtlSuper_GetFinishCutEnd(const BtlChar *fighter, i32 slot)
{
    return Unit_Frames(techniquesOf(fighter)->finishCutEnd[at(slot)]);
}

i32 BtlSuper_GetThrowChara(const BtlChar *fighter, i32 slot)
{
    // Here the costume comes first and the slot second; throwCostume below is sorted the other way
    // round.
    return techniquesOf(fighter)->throwChara[costumeOf(fighter)][at(slot)];
}

i32 BtlSuper_GetThrowCostume(const BtlChar *fighter, i32 slot)
{
    // The other models have no costumes to choose from.
    if (BtlSuper_GetThrowChara(fighter, slot) > kLastCharacter)
        return 0;
    // Hands on the full costume number, not the two bits that index the tables.
    if (BtlSuper_GetFlags(fighter, slot) & BtlSuperBlock::kPartnerLikeUser)
        return BtlMember_GetActive(fighter)->costume;
    return techniquesOf(fighter)->throwCostume[at(slot)][costumeOf(fighter)];
}

i32 BtlSuper_GetThrowVariant(const BtlChar *fighter, i32 slot)
{
    // Under the same conditions as the costume, the partner also takes over the user's variant.
    const bool isLikeUser = BtlSuper_GetThrowChara(fighter, slot) <= kLastCharacter &&
                            BtlSuper_GetFlags(fighter, slot) & BtlSuperBlock::kPartnerLikeUser;
    return isLikeUser ? BtlMember_GetActiveGauge(fighter)->variant : 0;
}

void BtlSuper_GetStagePlacement(const BtlChar *fighter, i32 slot, i32 entry, Vec4 *position, Vec4 *rotation)
{
    // Laid over the raw table, so the order and types of the fields must match the data.
    struct Place {
        Real x, y, z;
        Real yaw; // degrees
    };
    constexpr i32 kStages = 35, kPlaces = 5;
    // Without a table both outputs stay untouched, so the caller must fill them beforehand.
    if (slot < BtlSuperBlock::kFirstSlot || slot > BtlSuperBlock::kUltimate || !fighter->stageTables[at(slot)])
        return;
    const auto *places = reinterpret_cast<const Place *>(fighter->stageTables[at(slot)].get());
    // Five places for each stage, with stage numbers wrapping at 35: stage 36 counts as 1, and
    // entry 3 is then place 8. entry must lie within 0 to 4.
    const Place &place = places[Battle_GetStage() % kStages * kPlaces + entry];
    *position = {place.x, place.y, place.z, 1.0_r};
    *rotation = {{}, Unit_Radians(place.yaw), {}, {}};
}

i32 BtlSuper_GetPromptRowIndex(const BtlChar *fighter, i32 slot)
{
    return techniquesOf(fighter)->promptRow[at(slot)];
}

const BtlPromptRow *BtlSuper_GetPromptRow(const BtlChar *fighter, i32 slot)
{
    // Points into the table that all fighters share, so the caller must not free it.
    return &gBtlChars->prompts[BtlSuper_GetPromptRowIndex(fighter, slot)];
}
