/*
 * Finds the attack record that fits what a fighter is doing and turns its raw numbers into damage,
 * costs, speeds, angles, reactions and guard results. BtlAtk_GetId chooses the number from action,
 * motion, charge and hit window, and BtlAtk_GetRecord fetches that record from the files of the
 * fighter's object. The getters search anew at each call, so two calls can read different records
 * if the action, the motion frame or the charge moved in between. Values meant for a whole blow
 * are divided among its hits at the end.
 */
#include "actions/attack_records.h"

#include "actions/action.h"
#include "actions/attack_rows.h"
#include "actions/balance.h"
#include "actions/parameters.h"
#include "actions/units.h"
#include "actions/utilities.h"
#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/stats.h"
#include "objects/object.h"

#include <algorithm>
#include <span>

// Which record belongs to what a fighter does.

namespace {

constexpr i32 kNone = -1;

// Records of which a longer charge takes a later one.
struct ByCharge {
    i16 records[3];
};

// A charge of 0.2 takes the first record, 0.3 the second and 0.99 the third.
i32 chooseByCharge(const BtlChar *fighter, const ByCharge &records)
{
    if (fighter->chargeLevel < 0.3_r)
        return records.records[0];
    return records.records[fighter->chargeLevel < 0.99_r ? 1 : 2];
}

constexpr ByCharge always(i16 record)
{
    return {{record, record, record}};
}

struct Entry {
    i16 id; // an action or a motion
    ByCharge records;
    i16 chained = kNone; // instead, after a homing dash
    i16 perfect = kNone; // instead, for a smash that was released perfectly
};

// Asked before the motions, so for these actions the motion that plays doesn't matter.
constexpr Entry kByAction[] = {
    {kActionCharge, always(102)},
    {kActionBurst, always(102)},
    {kActionFullSmash, always(105)},
    {kActionFullSmashDown, always(106)},
    {kActionFullSmashLeft, always(103)},
    {kActionFullSmashRight, always(104)},
    {kActionFullSmashAhead, always(107)},
    {kActionFullSmashLate, always(107)},
    {kActionVanishSmash, always(67)},
    {kActionVanishSmashRight, always(68)},
    {kActionVanishSmashUp, always(69)},
    {kActionVanishSmashDown, always(70)},
    {kActionRushFinishPlain, {{11, 12, 13}}},
    {kActionRushFinishPlain + 1, {{46, 47, 48}}},
    {kActionRushFinishPlain + 2, {{49, 50, 51}}},
    {kActionRushFinishOdd, {{89, 91, 93}}},
    {kActionRushFinishEven, {{90, 92, 94}}},
    {kActionDashStrike, always(52), 62},
    {kActionDashStrikeRight, always(53), 63},
    {kActionDashStrikeUp, always(54), 64},
    {kActionDashStrikeDown, always(55), 65},
    {kActionDashStrikeAhead, always(56), 66},
    {kActionGrabDash, always(85)},
    {kActionSteeredGrab, always(85)},
    {kActionStandingGrab, always(86)},
    {kActionThrow, always(85)},
    {kActionStandingThrow, always(86)},
    {kActionSlamThrow, always(85)},
};

// Where the first two numbers are equal, as for motion 94, the charge makes no difference until it
// reaches 0.99.
constexpr Entry kByMotion[] = {
    {67, {{72, 73, 74}}},
    {70, {{75, 76, 77}}},
    {76, {{23, 28, 33}}, kNone, 107},
    {79, {{23, 28, 33}}, kNone, 107},
    {82, {{21, 26, 31}}, kNone, 105},
    {85, {{22, 27, 32}}, kNone, 106},
    {88, {{19, 24, 29}}, kNone, 103},
    {91, {{20, 25, 30}}, kNone, 104},
    {94, {{56, 56, 61}}, 66},
    {97, {{54, 54, 59}}, 64},
    {100, {{55, 55, 60}}, 65},
    {103, {{52, 52, 57}}, 62},
    {106, {{53, 53, 58}}, 63},
    {248, always(87)},
};

// Null for an unknown id is what lets BtlAtk_GetId go on to its next source.
const Entry *find(std::span<const Entry> entries, i32 id)
{
    const auto entry = std::ranges::find(entries, id, &Entry::id);
    return entry == entries.end() ? nullptr : &*entry;
}

// A chained dash comes before a perfect release, and both come before the charge. An entry with
// kNone in a column skips that question.
i32 chooseRecord(const BtlChar *fighter, const Entry &entry)
{
    if (entry.chained != kNone && fighter->dashChain)
        return entry.chained;
    if (entry.perfect != kNone && BtlChar_TestFlag(fighter, kFlagPerfectRelease))
        return entry.perfect;
    return chooseByCharge(fighter, entry.records);
}

// On the very frame of the last hit this is already false, so that hit gets the final record and
// not the one of the hits before it.
bool isBeforeLastHit(const BtlChar *fighter)
{
    const BtlObj *object = BtlChar_GetObj(fighter);
    const i32 lastHit = BtlObjAnim_QueryEvent(object, BtlMotionEvent::kOpensHit, 0, kEventLastFrame);
    return BtlAnim_GetFrame(fighter) < Real(lastHit);
}

// Motions whose hits have records of their own.
i32 recordOfHit(const BtlChar *fighter, i32 motion)
{
    const BtlObjAnim &animation = BtlChar_GetObj(fighter)->animation;
    const i32 window = animation.hitWindow, windows = animation.hitWindowCount;
    switch (motion) {
    case 55:
        // The truth value is the record number: 1 for a later window of a motion that has at least
        // two, otherwise 0. Window -1 gives 0 as well.
        return windows >= 2 && window != 0 && window != -1;
    case 109:
        // With a charge of 0.5 the earlier hits use record 36 and the last one 37.
        return chooseByCharge(fighter, isBeforeLastHit(fighter) ? ByCharge{{34, 36, 38}} : ByCharge{{35, 37, 39}});
    case 112:
        return chooseByCharge(fighter, isBeforeLastHit(fighter) ? ByCharge{{40, 42, 44}} : ByCharge{{41, 43, 45}});
    case 147:
        return isBeforeLastHit(fighter) ? 17 : 18;
    case 411:
        // Window 0 is asked first, so a motion with a single window uses this set and not the last
        // one. With four windows, 0 is the first, 1 and 2 share the middle set and 3 takes the
        // last.
        if (window == 0)
            return chooseByCharge(fighter, {{126, 129, 132}});
        return chooseByCharge(fighter, window >= windows - 1 ? ByCharge{{128, 131, 134}} : ByCharge{{127, 130, 133}});
    default:
        return kNone;
    }
}

} // namespace

// The first source that knows the action or the motion decides, so the order matters: motions 60
// to 64 mean other records during the rapid rush than outside it.
i32 BtlAtk_GetId(const BtlChar *fighter)
{
    const i32 action = fighter->action, motion = fighter->animation;
    if (BtlAct_IsAttackId(action))
        return gBtlChars->attackRows[action - kActionAttack].atkRecord;
    // Motion 60 gives record 78 and motion 64 gives 82. Other motions of this action have no
    // record, and the tables below aren't asked.
    if (action == kActionRushRapid)
        return motion >= 60 && motion <= 64 ? motion + 18 : kNone;
    if (const Entry *entry = find(kByAction, action))
        return chooseRecord(fighter, *entry);
    // Motion 56 gives record 2 and motion 64 gives 10.
    if (motion >= 56 && motion <= 64)
        return motion - 54;
    if (const Entry *entry = find(kByMotion, motion))
        return chooseRecord(fighter, *entry);
    return recordOfHit(fighter, motion);
}

const BtlAtkRecord *BtlAtk_GetRecordOf(const BtlChar *fighter, i32 id)
{
    const BtlAtkRecord *records = BtlChar_GetObj(fighter)->files.attacks;
    // As an unsigned number -1 is huge, so one comparison sends negative ids and those from kCount
    // on to record 0.
    return &records[static_cast<u32>(id) < BtlAtkRecord::kCount ? id : 0];
}

const BtlAtkRecord *BtlAtk_GetRecord(const BtlChar *fighter, i32 *id)
{
    const BtlAtkRecord *record = BtlAtk_GetRecordOf(fighter, BtlAtk_GetId(fighter));
    // Measured from the record that was really read, so a caller gets 0 and not -1 when the
    // fighter has no record.
    if (id)
        *id = static_cast<i32>(record - BtlAtk_GetRecordOf(fighter, 0));
    return record;
}

// What the records say.

namespace {

i32 hitCount(const BtlChar *fighter)
{
    return BtlObjAnim_QueryEvent(BtlChar_GetObj(fighter), BtlMotionEvent::kOpensHit, 0, kEventCount);
}

// Integer division drops the rest: 100 over 3 hits makes 33 each. A motion without such events
// keeps the whole value, which also avoids a division by zero.
i32 shareOfHit(const BtlChar *fighter, i32 value)
{
    const i32 hits = hitCount(fighter);
    return hits > 0 ? value / hits : value;
}

// Fractions are cut off twice, after the fighter's scale and after the character's percentage. 105
// at a scale of 1 with meleePercent 15 becomes 105 * 115 / 100 = 120.
i32 scaledDamage(const BtlChar *fighter, i32 damage)
{
    const auto scaled = static_cast<i32>(Real(damage) * BtlStat_GetMeleeDamageScale(fighter));
    return scaled * (100 + KlxBalance_RuleOf(fighter)->meleePercent) / 100;
}

// For records that have 0 where nothing differs from the plain reaction.
i32 reactionOr(const BtlChar *fighter, i8 BtlAtkRecord::*reaction)
{
    const BtlAtkRecord *record = BtlAtk_GetRecord(fighter);
    // Since 0 means the plain reaction, a column can't ask for reaction 0 where the plain one is
    // something else.
    return record->*reaction ? record->*reaction : record->reaction;
}

} // namespace

u32 BtlAtk_GetFlags(const BtlChar *fighter)
{
    return BtlAtk_GetRecord(fighter)->flags;
}

i32 BtlAtk_GetPriority(const BtlChar *fighter)
{
    return BtlAtk_GetRecord(fighter)->priority;
}

i32 BtlAtk_GetDamage(const BtlChar *fighter)
{
    i32 id;
    const BtlAtkRecord *record = BtlAtk_GetRecord(fighter, &id);
    // The abilities and the cut below work on the whole blow; dividing among the hits comes last,
    // so that the percentages aren't taken of already rounded shares.
    i32 damage = BtlAtk_ApplyAbilities(fighter, scaledDamage(fighter, record->damage), id);
    const i32 action = fighter->action;
    // These four strikes do 70 percent: 200 becomes 140.
    if (action == kActionSteepStrike || action == kActionSteepStrike + 1 || action == kActionFlatStrike ||
        action == kActionFlatStrike + 1)
        damage = damage * 70 / 100;
    return shareOfHit(fighter, damage);
}

i32 BtlAtk_GetGuardDamage(const BtlChar *fighter)
{
    constexpr i32 kFirstAfterRush = 11;
    i32 id;
    const BtlAtkRecord *record = BtlAtk_GetRecord(fighter, &id);
    i32 damage = scaledDamage(fighter, record->guardDamage);
    // Applies to records 0 to 10, and so also to a fighter without a record, whose id arrives as
    // 0. The part taken away is rounded down: 55 loses 16 and keeps 39.
    if (id < kFirstAfterRush && BtlAct_TestPoweredSkill(fighter, BtlParamBlock::kPoweredLongRush))
        damage -= 3 * damage / 10;
    return shareOfHit(fighter, BtlAtk_ApplyAbilities(fighter, damage, id));
}

// Takes the id apart from the fighter because the value may belong to a record the caller already
// fetched. Ids outside the three groups leave the value as it is.
i32 BtlAtk_ApplyAbilities(const BtlChar *fighter, i32 value, i32 id)
{
    const bool isRush = id >= 0 && id <= 9, isSmash = id >= 19 && id <= 33, isThrow = id == 85 || id == 86;
    if (isRush || isSmash) {
        // Strong and weak are separate questions and may both apply, one after the other: 200
        // grows to 220 and then shrinks to 198.
        if (BtlMember_HasAbility(fighter, isRush ? kAbilityStrongRush : kAbilityStrongSmash))
            value += value / 10;
        if (BtlMember_HasAbility(fighter, isRush ? kAbilityWeakRush : kAbilityWeakSmash))
            value -= value / 10;
    }
    if (isThrow) {
        if (BtlMember_HasAbility(fighter, kAbilityStrongThrow))
            value *= 2;
        // Half is taken off rounded down, so an odd 25 keeps 13. With both throw abilities the
        // doubling is undone exactly.
        if (BtlMember_HasAbility(fighter, kAbilityWeakThrow))
            value -= value / 2;
    }
    return value;
}

i32 BtlAtk_GetHealthDrain(const BtlChar *fighter)
{
    return BtlAtk_GetRecord(fighter)->healthDrain;
}

i32 BtlAtk_GetKiDrain(const BtlChar *fighter)
{
    return BtlAtk_GetRecord(fighter)->kiDrain;
}

i32 BtlAtk_GetKiGain(const BtlChar *fighter)
{
    const i32 gain = BtlAtk_GetRecord(fighter)->kiGain;
    // The amounts are extras on top of the gain: for a gain of 100, kAbilityKiGain2 stands for 50
    // and kAbilityKiGain1 for 25. The sum is divided among the hits afterwards.
    const i32 more = BtlAbility_Choose(fighter, {{kAbilityKiGain2, gain / 2}, {kAbilityKiGain1, gain / 4}}, 0);
    return shareOfHit(fighter, gain + more);
}

i32 BtlAtk_GetGuardKiCost(const BtlChar *fighter)
{
    const Real cost(i32{BtlAtk_GetRecord(fighter)->guardKiCost});
    const auto scaled = static_cast<i32>(cost * BtlStat_GetGuardKiCostScale(fighter));
    // For a scaled cost of 100 the extra is 100 with kAbilityDrainsGuards2 and 50 with
    // kAbilityDrainsGuards1. Unlike the ki gain, the cost isn't divided among the hits.
    const i32 more =
        BtlAbility_Choose(fighter, {{kAbilityDrainsGuards2, scaled}, {kAbilityDrainsGuards1, scaled / 2}}, 0);
    return scaled + more;
}

i32 BtlAtk_GetMomentumGain(const BtlChar *fighter)
{
    return shareOfHit(fighter, BtlAtk_GetRecord(fighter)->momentumGain);
}

i32 BtlAtk_GetReaction(const BtlChar *fighter)
{
    return BtlAtk_GetRecord(fighter)->reaction;
}

i32 BtlAtk_GetReactionSub(const BtlChar *fighter)
{
    return BtlAtk_GetRecord(fighter)->reactionSub;
}

i32 BtlAtk_GetReactionDown(const BtlChar *fighter)
{
    return reactionOr(fighter, &BtlAtkRecord::reactionDown);
}

i32 BtlAtk_GetReactionBlownAway(const BtlChar *fighter)
{
    return reactionOr(fighter, &BtlAtkRecord::reactionBlownAway);
}

i32 BtlAtk_GetReactionLying(const BtlChar *fighter)
{
    return reactionOr(fighter, &BtlAtkRecord::reactionLying);
}

i32 BtlAtk_GetReactionFalling(const BtlChar *fighter)
{
    return reactionOr(fighter, &BtlAtkRecord::reactionFalling);
}

i32 BtlAtk_GetReactionCharging(const BtlChar *fighter)
{
    return reactionOr(fighter, &BtlAtkRecord::reactionCharging);
}

i32 BtlAtk_GetReactionShooting(const BtlChar *fighter)
{
    return reactionOr(fighter, &BtlAtkRecord::reactionShooting);
}

Real BtlAtk_GetPushOnHit(const BtlChar *fighter)
{
    const Real push = Unit_Speed(Real(i32{BtlAtk_GetRecord(fighter)->pushOnHit}));
    // A colossus pushes a fifth harder, but only on a hit; the push on a guard has no such factor.
    return BtlParam_IsColossus(fighter) ? push * 1.2_r : push;
}

Real BtlAtk_GetPushOnGuard(const BtlChar *fighter)
{
    return Unit_Speed(Real(i32{BtlAtk_GetRecord(fighter)->pushOnGuard}));
}

Real BtlAtk_GetLaunchSpeed(const BtlChar *fighter)
{
    // The attacker's speed scale counts here, while the two pushes ignore it.
    return Unit_Speed(Real(i32{BtlAtk_GetRecord(fighter)->lungeSpeed})) * BtlStat_GetSpeedScale(fighter);
}

Real BtlAtk_GetLaunchYaw(const BtlChar *fighter)
{
    return BtlAtk_GetLaunchYawOf(fighter, BtlAtk_GetId(fighter));
}

Real BtlAtk_GetLaunchPitch(const BtlChar *fighter)
{
    return BtlAtk_GetLaunchPitchOf(fighter, BtlAtk_GetId(fighter));
}

// Takes an id so that a record other than the current one can be asked; an id out of range reads
// record 0.
Real BtlAtk_GetLaunchYawOf(const BtlChar *fighter, i32 id)
{
    return Unit_Radians(Real(i32{BtlAtk_GetRecordOf(fighter, id)->launchYaw}));
}

Real BtlAtk_GetLaunchPitchOf(const BtlChar *fighter, i32 id)
{
    return Unit_Radians(Real(i32{BtlAtk_GetRecordOf(fighter, id)->launchPitch}));
}

Real BtlAtk_GetShakePower(const BtlChar *fighter)
{
    return Real(i32{BtlAtk_GetRecord(fighter)->shakePower});
}

Real BtlAtk_GetGuardShakePower(const BtlChar *fighter)
{
    return Real(i32{BtlAtk_GetRecord(fighter)->guardShakePower});
}

Real BtlAtk_GetShakeTime(const BtlChar *fighter)
{
    // A stored 15 means 1.5 seconds.
    return Real(i32{BtlAtk_GetRecord(fighter)->shakeTime}) * 0.1_r;
}

Real BtlAtk_GetGuardShakeTime(const BtlChar *fighter)
{
    return Real(i32{BtlAtk_GetRecord(fighter)->guardShakeTime}) * 0.1_r;
}

i32 BtlAtk_GetHitFxKind(const BtlChar *fighter)
{
    return BtlAtk_GetRecord(fighter)->hitFxKind;
}

i32 BtlAtk_GetHitSoundLevel(const BtlChar *fighter)
{
    return BtlAtk_GetRecord(fighter)->hitSoundLevel;
}

i32 BtlAtk_GetVoiceKind(const BtlChar *fighter)
{
    const i32 kind = BtlAtk_GetRecord(fighter)->voiceKind;
    // Kinds 1 to 3 become 5 to 7, and every other value means no voice.
    return kind >= 1 && kind <= 3 ? 4 + kind : -1;
}

// Guards.

i32 BtlAtk_GetGuardKindLevel(const BtlChar *fighter)
{
    const i32 kind = BtlAtk_GetRecord(fighter)->guardKindLevel;
    // The ability is the opponent's, since he is the one who guards. In this column it turns a
    // guard break into a plain guard whatever the record is.
    const bool holds = kind == BtlAtkRecord::kBreaksGuard && BtlOpp_HasAbility(fighter, kAbilityKeepsGuard);
    return holds ? BtlAtkRecord::kGuarded : kind;
}

namespace {

// Guards of the kinds B and C hold only against smashes.
i32 guardKindOf(const BtlChar *fighter, i8 BtlAtkRecord::*column)
{
    i32 id;
    const i32 kind = BtlAtk_GetRecord(fighter, &id)->*column;
    // Records 19 to 33 are the same smashes as in BtlAtk_ApplyAbilities, so both ranges have to
    // change together.
    const bool holds =
        kind == BtlAtkRecord::kBreaksGuard && id >= 19 && id <= 33 && BtlOpp_HasAbility(fighter, kAbilityKeepsGuard);
    return holds ? BtlAtkRecord::kGuarded : kind;
}

} // namespace

i32 BtlAtk_GetGuardKindUpwards(const BtlChar *fighter)
{
    return guardKindOf(fighter, &BtlAtkRecord::guardKindUpwards);
}

i32 BtlAtk_GetGuardKindDownwards(const BtlChar *fighter)
{
    return guardKindOf(fighter, &BtlAtkRecord::guardKindDownwards);
}

i32 BtlAtk_GetGuardKindCounter(const BtlChar *fighter)
{
    return BtlAtk_GetRecord(fighter)->guardKindCounter;
}

// Compares the stored columns as they are: neither the opponent's ability to keep his guard nor
// the counter column enters into it. Of a guard break, a repelled blow and an unguardable one, the
// guard break is the result.
i32 BtlAtk_GetBestGuardKind(const BtlChar *fighter)
{
    const BtlAtkRecord *record = BtlAtk_GetRecord(fighter);
    return std::ranges::max(
        {i32{record->guardKindLevel}, i32{record->guardKindUpwards}, i32{record->guardKindDownwards}}, {},
        BtlAtk_RankGuardKind);
}

// Higher is better for the defender. The values of GuardKind aren't in that order, which is why
// they can't be compared directly; an unknown kind ranks below all the known ones.
i32 BtlAtk_RankGuardKind(i32 kind)
{
    switch (kind) {
    case BtlAtkRecord::kGuarded:
        return 4;
    case BtlAtkRecord::kBreaksGuard:
        return 3;
    case BtlAtkRecord::kRepelled:
        return 2;
    case BtlAtkRecord::kUnguardable:
        return 1;
    case BtlAtkRecord::kCountered:
        return 5;
    default:
        return 0;
    }
}

i32 BtlAtk_GetGuardFlagSel(const BtlChar *fighter)
{
    return BtlAtk_GetRecord(fighter)->guardFlagSel;
}

i32 BtlAtk_GetArmourBreak(const BtlChar *fighter)
{
    return BtlAtk_GetRecord(fighter)->armourBreak;
}

i32 BtlAtk_GetArmourBreakOf(const BtlChar *fighter, i32 id)
{
    return BtlAtk_GetRecordOf(fighter, id)->armourBreak;
}
