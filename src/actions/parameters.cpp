/*
 * Turns the raw numbers of a fighter's parameter block and move block into the values that battle
 * code works with. A getter goes from the fighter to his object and the block there, then lets
 * fixed values for single characters, the balance rule, abilities and stat bonuses replace or
 * change what it read, and applies limits near the end. Amounts per second are divided into
 * amounts per frame on the way, mostly in whole numbers, so the order of the steps affects the
 * result. Results aren't stored: each call computes anew and follows changes of health, costume or
 * abilities at once.
 */
#include "actions/parameters.h"

#include "actions/balance.h"
#include "actions/units.h"
#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/fighter/stats.h"
#include "net/session.h"
#include "objects/object.h"
#include "sys/frame_rate.h"

#include <algorithm>
#include <iterator>

namespace {

// Nothing here checks the pointer, so the object's files.parameters must be set before any getter
// runs.
const BtlParamBlock *parametersOf(const BtlChar *fighter)
{
    return BtlChar_GetObj(fighter)->files.parameters;
}

i32 characterOf(const BtlChar *fighter)
{
    return BtlChar_GetObj(fighter)->character;
}

i32 hasAbility(const BtlChar *fighter, BtlAbility ability)
{
    return BtlMember_HasAbility(fighter, ability);
}

} // namespace

u32 BtlParam_GetTraits(const BtlChar *fighter)
{
    return parametersOf(fighter)->traitBits;
}

i32 BtlParam_GetBodyType(const BtlChar *fighter)
{
    return parametersOf(fighter)->bodyType;
}

// An ability for an aura overrides the kind in the file, which only serves as the default.
i32 BtlParam_GetAuraKind(const BtlChar *fighter)
{
    return BtlAbility_Choose(fighter,
                             {{kAbilityAura0, 0},
                              {kAbilityAura1, 1},
                              {kAbilityAura2, 2},
                              {kAbilityAura3, 3},
                              {kAbilityAura4, 4},
                              {kAbilityAura5, 5},
                              {kAbilityAura6, 6},
                              {kAbilityAura7, 7},
                              {kAbilityAura8, 8},
                              {kAbilityAura9, 9},
                              {kAbilityAura10, 10}},
                             parametersOf(fighter)->auraKind);
}

// Goes by character number alone, so a new character of this size has to be added here; bodyType
// has no say.
i32 BtlParam_IsColossus(const BtlChar *fighter)
{
    const i32 character = characterOf(fighter);
    return (character >= 131 && character <= 133) || (character >= 188 && character <= 190) || character == 209;
}

// Only kStrong is ever taken away; the other bits pass as they are. Test kStrong through this
// getter, because the block may still have it set for a giant. Getters below that read the flags
// directly test other bits.
u32 BtlParam_GetFlags(const BtlChar *fighter)
{
    const BtlParamBlock *parameters = parametersOf(fighter);
    const bool drops = parameters->bodyType == BtlParamBlock::kGiant || BtlParam_IsColossus(fighter) ||
                       KlxBalance_RuleOf(fighter)->dropsStrong;
    return drops ? parameters->flags & ~BtlParamBlock::kStrong : parameters->flags;
}

u32 BtlParam_GetFeats(const BtlChar *fighter)
{
    return parametersOf(fighter)->feats;
}

u32 BtlParam_GetPoweredFeats(const BtlChar *fighter)
{
    return parametersOf(fighter)->poweredFeats;
}

// Transformations and fusions.

namespace {

constexpr i32 kNoTarget = -1;

// True from 30% of full health downwards, but not at 0. Multiplying both sides keeps it in whole
// numbers: with a maximum of 12000, 3600 passes (36000 <= 36000) and 3601 doesn't.
bool isNearDefeat(const BtlGauge *gauge)
{
    return gauge->health > 0 && gauge->health * 10 <= gauge->maxHealth * 3;
}

} // namespace

// The slot getters below ask this first and use the file only when it gives kNoTarget. The answer
// for character 3 depends on his health at the moment of the call, so target, cost and kind belong
// together only if they are read at the same moment.
i32 Klx_ExtraTransformTarget(const BtlChar *fighter, i32 slot)
{
    // With no extra targets in a ranked session, the slot getters all fall back to the file.
    if (Port_RankedActive())
        return kNoTarget;

    const i32 character = characterOf(fighter);
    switch (character) {
    case 3:
        // Slot 2 leads to 220 and slot 3 to 64. The ways back, from slot 3 of 220 and slot 0 of
        // 64, don't depend on health.
        if ((slot != 2 && slot != 3) || !isNearDefeat(BtlMember_GetActiveGauge(fighter)))
            return kNoTarget;
        return slot == 2 ? 220 : 64;
    case 64:
        return slot == 0 ? 3 : kNoTarget;
    case 220:
        return slot == 3 ? 3 : kNoTarget;
    case 76:
    case 151: // into another look of his own
        // The target is the character himself, so this is never kNoTarget for costumes 0 and 1.
        // The cast also rules out a negative costume.
        return slot == 0 && static_cast<u32>(BtlMember_GetActive(fighter)->costume) < 2 ? character : kNoTarget;
    default:
        return kNoTarget;
    }
}

// An extra target hides the one that the file has in the same slot. An empty slot comes out as
// kNobody, not as the kNoTarget used inside. The slot isn't checked and must be from 0 to 3.
i32 BtlParam_GetSlotId(const BtlChar *fighter, i32 slot)
{
    const i32 extra = Klx_ExtraTransformTarget(fighter, slot);
    return extra != kNoTarget ? extra : parametersOf(fighter)->transformTarget[slot];
}

// The cost of an extra slot depends on where it leads: going back to 3 is free, any other extra
// target takes three bars. The file's cost is in bars and becomes ki here.
i32 BtlParam_GetSlotCost(const BtlChar *fighter, i32 slot)
{
    switch (Klx_ExtraTransformTarget(fighter, slot)) {
    case kNoTarget:
        return parametersOf(fighter)->transformCost[slot] * BtlGauge::kKiBar;
    case 3:
        return 0;
    default:
        return 3 * BtlGauge::kKiBar;
    }
}

// The file's motion belongs to the file's target, so an extra target gets 0 instead.
i32 BtlParam_GetSlotMotion(const BtlChar *fighter, i32 slot)
{
    return Klx_ExtraTransformTarget(fighter, slot) != kNoTarget ? 0 : parametersOf(fighter)->transformMotion[slot];
}

// Chosen by target, not by slot. A new extra target needs its own case here, or it would get the
// kind that the file has for the slot's own target.
i32 BtlParam_GetSlotKind(const BtlChar *fighter, i32 slot)
{
    switch (Klx_ExtraTransformTarget(fighter, slot)) {
    case 64:
    case 220:
        return 1;
    case 76:
        return 10;
    case 151:
        return 8;
    case 3:
        return 0;
    default:
        return parametersOf(fighter)->transformKind[slot];
    }
}

i32 BtlParam_GetSlotExtra(const BtlChar *fighter, i32 slot)
{
    return Klx_ExtraTransformTarget(fighter, slot) != kNoTarget ? 0 : parametersOf(fighter)->transformExtra[slot];
}

// Counts through BtlParam_GetSlotId, so extra targets are included. For character 3 the count can
// therefore rise when his health falls to 30%.
i32 BtlParam_CountSlots(const BtlChar *fighter)
{
    i32 count = 0;
    for (i32 slot = 0; slot < BtlParamBlock::kTransforms; slot++)
        count += BtlParam_GetSlotId(fighter, slot) != BtlParamBlock::kNobody;
    return count;
}

// Only an extra target in slot 0 matters, as for 64, 76 and 151; the plain input must then take
// slot 0. Extras in slots 2 and 3 leave the file's choice alone.
i32 BtlParam_GetTransformMode(const BtlChar *fighter)
{
    return Klx_ExtraTransformTarget(fighter, 0) != kNoTarget ? 0 : parametersOf(fighter)->transformMode;
}

i32 BtlParam_GetTransformOptions(const BtlChar *fighter)
{
    return parametersOf(fighter)->transformOptions;
}

// Bits 4 to 7 belong to slots 0 to 3. With options of 0x40, slot 2 shifts by 6 and gives 1, and
// the other slots give 0.
i32 BtlParam_ResetsVariant(const BtlChar *fighter, i32 slot)
{
    return parametersOf(fighter)->transformOptions >> (slot + 4) & 1;
}

i32 BtlParam_GetFusionTarget(const BtlChar *fighter, i32 slot)
{
    return parametersOf(fighter)->fusionTarget[slot];
}

i32 BtlParam_GetFusionKind(const BtlChar *fighter, i32 slot)
{
    return parametersOf(fighter)->fusionKind[slot];
}

i32 BtlParam_GetFusionExtra(const BtlChar *fighter, i32 slot)
{
    return parametersOf(fighter)->fusionExtra[slot];
}

// The file counts whole blast stocks; the result is in the units of the blast gauge.
i32 BtlParam_GetFusionCost(const BtlChar *fighter, i32 slot)
{
    return parametersOf(fighter)->fusionCost[slot] * BtlGauge::kBlastStock;
}

// Each of the three fusion slots has four places for partners, so index goes from 0 to 3. Places
// without one hold kNobody.
i32 BtlParam_GetFusionPartner(const BtlChar *fighter, i32 slot, i32 index)
{
    return parametersOf(fighter)->fusionPartner[slot][index];
}

// The search.

namespace {

struct SearchType {
    Real angle, range; // by which the search widens in each frame
};
// The index is the type from BtlParam_GetType, so the order of the rows matters.
constexpr SearchType kSearchTypes[] = {
    {0.02257771_r, 27.77777_r}, // 0
    {0.02751659_r, 32.4074_r},  {0.06289506_r, 185.1852_r}, {0.1100664_r, 277.7777_r},  {0.2935103_r, 370.3703_r},
    {0.02201327_r, 27.77777_r}, // 5
    {0.03036313_r, 37.03703_r}, {0.01693329_r, 18.51851_r}, {0.01956735_r, 23.14815_r}, {0.02515802_r, 27.77777_r},
};

// A type outside the table, negative ones included because of the cast, gets zeros: the search
// then doesn't widen at all.
SearchType searchTypeOf(const BtlChar *fighter)
{
    const auto type = static_cast<u32>(BtlParam_GetType(fighter));
    return type < std::size(kSearchTypes) ? kSearchTypes[type] : SearchType{};
}

Real withFastSearch(const BtlChar *fighter, Real value)
{
    return hasAbility(fighter, kAbilityFastSearch) ? value + value : value;
}

} // namespace

// A costume outside 0 to 3 uses the type of costume 0. In a variant, types 2 and 3 become 7 and
// type 4 becomes 8. That also makes BtlParam_SearchesWithDevice false, and type 2 drops from about
// 185 units a frame to about 18.5.
i32 BtlParam_GetType(const BtlChar *fighter)
{
    const BtlParamBlock *parameters = parametersOf(fighter);
    const BtlMember *member = BtlMember_GetActive(fighter);
    const i32 type = parameters->searchType[static_cast<u32>(member->costume) < 4 ? member->costume : 0];
    if (!member->gauge.variant)
        return type;
    switch (type) {
    case 2:
    case 3:
        return 7;
    case 4:
        return 8;
    default:
        return type;
    }
}

Real BtlParam_GetSearchAngle(const BtlChar *fighter)
{
    return withFastSearch(fighter, searchTypeOf(fighter).angle);
}

Real BtlParam_GetSearchRange(const BtlChar *fighter)
{
    return withFastSearch(fighter, searchTypeOf(fighter).range);
}

i32 BtlParam_SearchesWithDevice(const BtlChar *fighter)
{
    const i32 type = BtlParam_GetType(fighter);
    return type >= 2 && type <= 4;
}

// Ki blasts and follow-ups.

i32 BtlParam_GetMaxKiBlasts(const BtlChar *fighter)
{
    // A balance value of 0 means that the rule sets nothing and the file counts.
    const i32 own = parametersOf(fighter)->blastStock, balanced = KlxBalance_RuleOf(fighter)->kiBlasts;
    const i32 fewer = BtlAbility_Choose(
        fighter, {{kAbilityFewerKiBlasts3, 3}, {kAbilityFewerKiBlasts2, 2}, {kAbilityFewerKiBlasts1, 1}}, 0);
    const i32 count = (balanced ? balanced : own) - fewer;
    // Abilities can't take the last ki blast from somebody who has any: 2 with 3 fewer would be -1
    // and becomes 1. Without a balance value, a stock of 0 isn't raised, so the result can be 0 or
    // less.
    return balanced || own > 0 ? std::max(count, 1) : count;
}

i32 BtlParam_GetMaxChargedKiBlasts(const BtlChar *fighter)
{
    const i32 balanced = KlxBalance_RuleOf(fighter)->chargedKiBlasts;
    return balanced ? balanced : parametersOf(fighter)->chargedBlastStock;
}

// An index outside the array, negative ones included, reads entry 0. The chain and finish getters
// do the same; BtlParam_GetComboFinishOption doesn't, so its index must be from 0 to 8.
i32 BtlParam_GetRushOption(const BtlChar *fighter, i32 index)
{
    const auto &options = parametersOf(fighter)->rushOption;
    return options[static_cast<u32>(index) < std::size(options) ? index : 0];
}

i32 BtlParam_GetChainOption(const BtlChar *fighter, i32 index)
{
    const auto &options = parametersOf(fighter)->chainOption;
    return options[static_cast<u32>(index) < std::size(options) ? index : 0];
}

i32 BtlParam_GetFinishOption(const BtlChar *fighter, i32 index)
{
    const auto &options = parametersOf(fighter)->finishOption;
    const i32 option = options[static_cast<u32>(index) < std::size(options) ? index : 0];
    // Entry 3 loses its lowest bit, so 3 becomes 2 and 1 becomes 0.
    return index == 3 ? option & ~1 : option;
}

i32 BtlParam_GetComboFinishOption(const BtlChar *fighter, i32 index)
{
    return parametersOf(fighter)->comboFinishOption[index];
}

// Ki.

i32 BtlParam_GetKiRegenLimit(const BtlChar *fighter)
{
    const i32 bars = KlxBalance_RuleOf(fighter)->kiRegenBars;
    i32 limit = bars ? bars * BtlGauge::kKiBar : parametersOf(fighter)->kiRegenLimit;
    // This replaces the balance's limit as well as the file's; bars from abilities are still added
    // below.
    if (characterOf(fighter) == 48)
        limit = 3 * BtlGauge::kKiBar;
    const i32 moreBars = BtlAbility_Choose(
        fighter, {{kAbilityKiRegenLimit3, 3}, {kAbilityKiRegenLimit2, 2}, {kAbilityKiRegenLimit1, 1}}, 0);
    // Capped last, so that added bars can't lift the limit above a full gauge.
    return std::min(limit + moreBars * BtlGauge::kKiBar, BtlGauge::kMaxKi);
}

i32 BtlParam_GetKiRecoverTo(const BtlChar *fighter)
{
    return parametersOf(fighter)->kiRecoverTo;
}

// The file's rate is rounded down, so less than one ki a frame becomes 0. Where the balance sets
// regeneration bars, such a fighter gets 125 instead, since he would otherwise not rise to that
// limit by himself. The stat bonus is already per frame and may be negative, but the sum never
// drains ki.
i32 BtlParam_GetKiRegenRate(const BtlChar *fighter)
{
    const i32 own = parametersOf(fighter)->kiRegenRate;
    i32 rate = own / kFramesPerSecond;
    if (characterOf(fighter) == 80)
        rate = 85;
    else if (own < kFramesPerSecond && KlxBalance_RuleOf(fighter)->kiRegenBars)
        rate = 125;
    return std::max(rate + BtlStat_GetKiRegenBonus(fighter), 0);
}

i32 BtlParam_GetKiRecoverRate(const BtlChar *fighter)
{
    constexpr i32 kLeast = 10;
    const i32 rate = parametersOf(fighter)->kiRecoverRate / kFramesPerSecond + BtlStat_GetKiRecoverBonus(fighter);
    // The ability doubles the stat bonus too. The least value comes after that: a sum of 4 doubles
    // to 8 and is raised to 10, so recovery can't stall.
    return std::max(hasAbility(fighter, kAbilityFastKiRecovery) ? rate * 2 : rate, kLeast);
}

// A slow and the fast ability can work together, each step rounding down: 333 with
// kAbilitySlowCharge2 gives 199, and kAbilityFastCharge makes that 248.
i32 BtlParam_ScaleKiCharge(const BtlChar *fighter, i32 amount)
{
    const i32 tenths =
        BtlAbility_Choose(fighter, {{kAbilitySlowCharge3, 4}, {kAbilitySlowCharge2, 6}, {kAbilitySlowCharge1, 8}}, 10);
    const i32 scaled = amount * tenths / 10;
    return hasAbility(fighter, kAbilityFastCharge) ? scaled * 125 / 100 : scaled;
}

namespace {

// The bonus on the fighter and the file's rate are per second, the stat bonus per frame. The least
// value comes after the abilities: 400 with kAbilitySlowCharge3 would be 160 and becomes 200.
i32 chargePerFrame(const BtlChar *fighter, i32 perSecond)
{
    constexpr i32 kLeast = 200;
    const i32 amount =
        fighter->chargeBonus / kFramesPerSecond + BtlStat_GetKiChargeBonus(fighter) + perSecond / kFramesPerSecond;
    return std::max(BtlParam_ScaleKiCharge(fighter, amount), kLeast);
}

} // namespace

i32 BtlParam_GetChargeRate(const BtlChar *fighter)
{
    return chargePerFrame(fighter, parametersOf(fighter)->chargeRate);
}

i32 BtlParam_GetWaterChargeRate(const BtlChar *fighter)
{
    return chargePerFrame(fighter, parametersOf(fighter)->waterChargeRate);
}

i32 BtlParam_GetKiDrainRate(const BtlChar *fighter)
{
    // Doubling the divisor halves the drain with a single rounding.
    const i32 frames = hasAbility(fighter, kAbilityHalfKiDrain) ? 2 * kFramesPerSecond : kFramesPerSecond;
    return parametersOf(fighter)->kiDrainRate / frames;
}

i32 BtlParam_GetRecoverKiCost(const BtlChar *fighter)
{
    return parametersOf(fighter)->recoverKiCost;
}

i32 BtlParam_GetVanishStepCost(const BtlChar *fighter)
{
    return BtlAbility_Choose(fighter, {{kAbilityFreeVanish, 0}, {kAbilityCheapVanish, 5000}}, 10000);
}

// Twice the price of a vanish step with the same ability: 20000 against 10000, or 10000 against
// 5000.
i32 BtlParam_GetVanishBehindCost(const BtlChar *fighter)
{
    return BtlAbility_Choose(fighter, {{kAbilityFreeVanish, 0}, {kAbilityCheapVanish, 10000}}, 20000);
}

// Blast, max power and the switch gauge.

namespace {

// The more a fighter gains, the more of it is damped away.
i32 dampedBlastGain(i32 rate, i32 damping)
{
    const i64 divisor = i64{kFramesPerSecond} * damping * rate + BtlGauge::kBlastStock;
    return static_cast<i32>((i64{rate} * BtlGauge::kBlastStock + divisor / 2) / divisor);
}

i32 blastGainDamping(const BtlChar *fighter)
{
    const i32 damping = KlxBalance_RuleOf(fighter)->blastGainDamping;
    return damping == 0 && characterOf(fighter) == 19 ? 7 : damping;
}

// How much a frame moves the max power gauge so that it runs through in the given time.
i32 maxPowerPerFrame(Real seconds)
{
    // At least one frame, so that a time of zero fills or empties the gauge at once instead of
    // dividing by zero.
    return BtlGauge::kMaxPower / std::max(Unit_Frames(seconds), 1);
}

} // namespace

// All three abilities can apply, in this order and rounding down each time: 101 becomes 121, then
// 60, then 48. The least value of 20 goes in before the damping, so the result can still be lower.
i32 BtlParam_GetBlastGainRate(const BtlChar *fighter)
{
    constexpr i32 kLeast = 20;
    i32 rate = parametersOf(fighter)->blastGainRate / kFramesPerSecond + BtlStat_GetBlastGainBonus(fighter);
    if (hasAbility(fighter, kAbilityMoreBlastGain))
        rate = rate * 12 / 10;
    if (hasAbility(fighter, kAbilityHalfBlastGain))
        rate /= 2;
    if (hasAbility(fighter, kAbilityLessBlastGain))
        rate = rate * 8 / 10;
    return dampedBlastGain(std::max(rate, kLeast), blastGainDamping(fighter));
}

i32 BtlParam_GetMaxPowerGain(const BtlChar *fighter)
{
    // The scale is a speed, so it divides the time: 2 halves the seconds and doubles the gain. For
    // the drain below, the stat adds seconds instead.
    return maxPowerPerFrame(parametersOf(fighter)->maxPowerChargeTime / BtlStat_GetMaxPowerChargeScale(fighter));
}

i32 BtlParam_GetMaxPowerDrain(const BtlChar *fighter)
{
    return maxPowerPerFrame(parametersOf(fighter)->maxPowerTime + BtlStat_GetMaxPowerExtraTime(fighter));
}

Real BtlParam_GetSwitchGaugeTime(const BtlChar *fighter)
{
    Real seconds = parametersOf(fighter)->switchGaugeTime;
    if (hasAbility(fighter, kAbilityFastSwitch))
        seconds /= 1.2_r;
    // Returns early, so kAbilitySlowSwitch has no effect together with this one. From 12 seconds,
    // kAbilityFastSwitch makes 10 and this makes 20; without it, a slow switch would make 12.5.
    if (hasAbility(fighter, kAbilityFirstSwitchReady))
        return seconds * 2.0_r;
    return hasAbility(fighter, kAbilitySlowSwitch) ? seconds / 0.8_r : seconds;
}

// Blows.

Real BtlParam_GetHitReactScale(const BtlChar *fighter)
{
    return parametersOf(fighter)->hitReactScale;
}

Real BtlParam_GetStepCancel(const BtlChar *fighter)
{
    return parametersOf(fighter)->stepCancel;
}

Real BtlParam_GetBackStepCancel(const BtlChar *fighter)
{
    return parametersOf(fighter)->backStepCancel;
}

i32 BtlParam_GetPoweredDashChain(const BtlChar *fighter)
{
    return parametersOf(fighter)->poweredDashChain;
}

i32 BtlParam_GetPoweredVanishChain(const BtlChar *fighter)
{
    return parametersOf(fighter)->poweredVanishChain;
}

// The ability also speeds up the fixed rate, from 0.9 to 1.08. The rate with full momentum below
// takes no ability into account.
Real BtlParam_GetSmashChargeRate(const BtlChar *fighter)
{
    const i32 character = characterOf(fighter);
    const Real rate = character >= 131 && character <= 133 ? 0.9_r : parametersOf(fighter)->smashChargeRate;
    return hasAbility(fighter, kAbilityFastSmashCharge) ? rate * 1.2_r : rate;
}

Real BtlParam_GetTopSmashChargeRate(const BtlChar *fighter)
{
    switch (characterOf(fighter)) {
    case 131:
    case 132:
    case 133:
    case 190:
    case 209:
        return 4.31_r;
    default:
        return parametersOf(fighter)->topSmashChargeRate;
    }
}

Real BtlParam_GetDamageTakenScale(const BtlChar *fighter)
{
    const i32 character = characterOf(fighter);
    // For these two the fixed scale replaces the balance's protection as well as the file's value.
    if (character == 92 || character == 194)
        return 0.95_r;
    // A protection of 10 leaves 90% of the file's scale.
    const Real percent(100 - KlxBalance_RuleOf(fighter)->protectionPercent);
    return parametersOf(fighter)->damageTakenScale * percent / 100.0_r;
}

// The file holds a percentage, so 100 becomes 1. With both abilities the factors multiply to 0.75.
Real BtlParam_GetGuardBreakScale(const BtlChar *fighter)
{
    Real scale = Real(i32{parametersOf(fighter)->guardBreakPct}) * 0.01_r;
    if (hasAbility(fighter, kAbilityFirmGuard))
        scale *= 0.5_r;
    return hasAbility(fighter, kAbilityWeakGuard) ? scale * 1.5_r : scale;
}

// Sounds.

namespace {

// The other sound is played here and the number that comes back is left to the caller. That makes
// a call more than a question, and it is why the fighter isn't const.
i32 chargeSound(BtlChar *fighter, i32 sound, i32 otherSound)
{
    if (parametersOf(fighter)->traitBits & BtlParamBlock::kOtherChargeSounds)
        BtlCharSnd_PlayCommon(fighter, otherSound);
    return sound;
}

} // namespace

i32 BtlParam_GetDashSound(const BtlChar *fighter)
{
    return parametersOf(fighter)->flags & BtlParamBlock::kQuietKi ? 29 : 28;
}

i32 BtlParam_GetChargeStartSound(BtlChar *fighter)
{
    return chargeSound(fighter, 21, 62);
}

i32 BtlParam_GetChargeLoopSound(BtlChar *fighter)
{
    return chargeSound(fighter, 22, 63);
}

i32 BtlParam_GetMaxPowerSound(BtlChar *fighter)
{
    return chargeSound(fighter, 23, 64);
}

// Movement.

namespace {

constexpr i32 kDashTurn = 0;

const BtlMoveParams *movesOf(const BtlChar *fighter)
{
    return BtlChar_GetObj(fighter)->files.moves;
}

// Character 48 is treated as one speed level lower than he is, but not below -20, and reads the
// curve directly.
Real speedScale(const BtlChar *fighter)
{
    constexpr i32 kSpeedCurve = 8, kLowest = -20;
    if (characterOf(fighter) != 48)
        return BtlStat_GetSpeedScale(fighter);
    return BtlStat_EvalCurve(std::max(BtlStat_GetSpeedLevel(fighter) - 1, kLowest), kSpeedCurve);
}

} // namespace

i32 BtlParam_CanFly(const BtlChar *fighter)
{
    return KlxBalance_RuleOf(fighter)->flies || !(parametersOf(fighter)->flags & BtlParamBlock::kCannotFly) ||
           hasAbility(fighter, kAbilityFlies);
}

// The two exceptions keep the file's speed at every stat level. The dash boost applies to the dash
// and its underwater form, which is the next index. The limit of 400 km/h comes last and holds for
// all of them.
Real BtlMoveParam_GetSpeed(const BtlChar *fighter, i32 index)
{
    constexpr i32 kAlwaysTheSame = 15;

    Real speed = Unit_Speed(movesOf(fighter)->speed[index]);
    if (index != kAlwaysTheSame && index != BtlMoveParams::kSpeedCircleDash)
        speed *= speedScale(fighter);
    if (index == BtlMoveParams::kSpeedDash || index == BtlMoveParams::kSpeedDash + 1)
        speed *= fighter->pose.dashBoost;
    return std::min(speed, Unit_Speed(400.0_r));
}

Real BtlMoveParam_GetAccel(const BtlChar *fighter, i32 index)
{
    // The 10 makes units of metres. 36 km/h a second are 10 metres or 100 units a second squared,
    // which gives about 0.11 units a frame squared. The 900 is fixed here and doesn't follow
    // kFramesPerSecond.
    return movesOf(fighter)->accel[index] * 10.0_r * 0.2777777777_r * 0.00111111111_r; // 1 / 3.6 and 1 / 900
}

Real BtlMoveParam_GetLiftAngle(const BtlChar *fighter)
{
    return Unit_Radians(movesOf(fighter)->liftAngle);
}

Real BtlMoveParam_GetHeight(const BtlChar *fighter, i32 index)
{
    return movesOf(fighter)->jumpHeight[index] * 10.0_r;
}

// A circle dash has a cheap ability of its own and is never free; kAbilityFreeDash covers the
// other three costs.
i32 BtlMoveParam_GetKiCost(const BtlChar *fighter, i32 index)
{
    const bool isCircleDash = index == BtlMoveParams::kCostCircleDash;
    if (!isCircleDash && hasAbility(fighter, kAbilityFreeDash))
        return 0;
    const bool isCheap = hasAbility(fighter, isCircleDash ? kAbilityCheapCircleDash : kAbilityCheapDash);
    return movesOf(fighter)->kiCost[index] / (isCheap ? 2 * kFramesPerSecond : kFramesPerSecond);
}

Real BtlMoveParam_GetTurnRate(const BtlChar *fighter, i32 index)
{
    const Real rate = Unit_RadiansPerFrame(movesOf(fighter)->turnRate[index]);
    // Turning gets the same boost as the dash speed, so the boost by itself doesn't make his
    // curves wider.
    return index == kDashTurn ? rate * fighter->pose.dashBoost : rate;
}

Real BtlMoveParam_GetTurnAccel(const BtlChar *fighter, i32 index)
{
    return Unit_RadiansPerFrame(movesOf(fighter)->turnAccel[index]);
}

Real BtlMoveParam_GetTurnMax(const BtlChar *fighter, i32 index)
{
    return Unit_Radians(movesOf(fighter)->turnMax[index]);
}
