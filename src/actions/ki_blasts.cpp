/*
 * Works out what a fighter's ki blast does (damage, cost, speed, push, reaction and so on) from
 * the record table in his files. The blast is found in one of three ways: from the action and
 * animation he is in now, from the blast that a hit carries, or from a kind that the caller gives.
 * Each way yields a Blast of shooter, kind and record, which small value functions read and, for
 * some values, adjust by stats, abilities, body type or character. Macros at the end join these
 * functions with the ways to find a blast. Nothing is remembered between calls, so the current
 * blast can only be asked for while its animation still plays.
 */
#include "actions/ki_blasts.h"

#include "actions/balance.h"
#include "actions/ids.h"
#include "actions/parameters.h"
#include "actions/units.h"
#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/fighter/stats.h"
#include "effects/hits.h"
#include "effects/ki_request.h"
#include "objects/object.h"

#include <algorithm>

namespace {

constexpr i32 kNone = -1;

i32 levelOf(Real charge)
{
    // The bounds belong to the upper level: 0.3 already gives 1, and 0.9 gives 2.
    if (charge < 0.3_r)
        return 0;
    return charge < 0.9_r ? 1 : 2;
}

// 0 to 2, or kNone for a blast that wasn't charged.
i32 levelOfKind(i32 kind)
{
    // Kinds lie in groups of four, the uncharged one at the multiple of 4 and its three charge
    // levels behind it. So 4 gives kNone, while 6 gives 6 % 4 - 1 = 1. The volley and whatever
    // lies beyond it have no level.
    return kind > 0 && kind < kKiBlastVolley && kind % 4 ? kind % 4 - 1 : kNone;
}

} // namespace

i32 BtlKiBlast_GetCurrentKind(const BtlChar *fighter)
{
    // The volley is known by its action alone, so this has to come before the animations are
    // looked at.
    if (fighter->action == kActionVolley)
        return kKiBlastVolley;

    const i32 level = levelOf(fighter->blastChargeLevel);
    switch (fighter->animation) {
    case 113:
    case 114:
        return kKiBlast;
    case 119:
    case 120:
    case 121:
        return kDashKiBlast;
    case 122:
        return kDownKiBlast;
    case 123:
    case 124:
        return kChargedKiBlast;
    // Only some animations of a charged blast add the level; the others stand for the lowest one,
    // however high the charge is. A charge of 0.5 gives level 1 here, thus kChargedKiBlast + 1,
    // which relies on the three levels being numbered in a row.
    case 125:
        return kChargedKiBlast + level;
    case 132:
    case 133:
    case 135:
    case 136:
    case 138:
    case 139:
        return kDashChargedKiBlast;
    case 134:
    case 137:
    case 140:
        return kDashChargedKiBlast + level;
    case 141:
    case 142:
        return kDownChargedKiBlast;
    case 143:
        return kDownChargedKiBlast + level;
    default:
        return kNone;
    }
}

const BtlKiBlastRecord *BtlKiBlast_GetCurrent(const BtlChar *fighter, i32 *kind)
{
    // Without a blast the kind is kNone, which becomes 0 here, for the record and for `kind`
    // alike. Callers who must know whether he fires at all have to ask BtlKiBlast_GetCurrentKind.
    const i32 current = std::max(BtlKiBlast_GetCurrentKind(fighter), 0);
    if (kind)
        *kind = current;
    return BtlKiBlast_Get(fighter, current);
}

const BtlKiBlastRecord *BtlKiBlast_Get(const BtlChar *fighter, i32 kind)
{
    const BtlKiBlastRecord *records = BtlChar_GetObj(fighter)->files.kiBlasts;
    // The cast turns negative kinds into huge numbers, so one comparison catches both ends: -1 and
    // kinds past the table get the first record.
    return &records[static_cast<u32>(kind) < BtlKiBlastRecord::kCount ? kind : 0];
}

const BtlKiBlastRecord *BtlKiBlast_GetOfHit(const EftHitRec *hit, BtlChar **shooter, i32 *kind)
{
    // On this path `shooter` and `kind` stay as the caller set them.
    if (!hit->blast)
        return nullptr;
    BtlChar *owner = BtlChar_Get(hit->blast->owner);
    if (shooter)
        *shooter = owner;
    if (kind)
        *kind = hit->blast->record;
    return BtlKiBlast_Get(owner, hit->blast->record);
}

// What abilities and the character change.

i32 BtlKiBlast_ScaleDamageByAbility(const BtlChar *fighter, i32 damage, i32 kind)
{
    // Whole numbers are cut at each step, so the order of the steps counts. With both abilities
    // 100 becomes 150, then 75.
    if (BtlMember_HasAbility(fighter, kAbilityStrongKiBlasts))
        damage += damage / 2;
    if (BtlMember_HasAbility(fighter, kAbilityWeakKiBlasts))
        damage /= 2;
    if (BtlParam_GetBodyType(fighter) != BtlParamBlock::kGiant && !KlxBalance_RuleOf(fighter)->plainKiBlastDamage)
        damage += damage / 2;

    const i32 character = BtlChar_GetObj(fighter)->character;
    // Multiplying before dividing keeps small values alive: 7 * 3 / 10 is 2, whereas 7 / 10 * 3
    // would be 0.
    if (character == 224)
        damage = damage * 3 / 10;
    if (character == 54)
        damage += damage / 10;

    // For a fighter with neither ability, who isn't a giant and has no plain damage rule, 100 has
    // become 150 by now, barring the two characters above. The volley makes 75 of it, a kind from
    // kDashKiBlast on 180, and an earlier kind 105.
    if (kind == kKiBlastVolley)
        damage /= 2;
    else
        damage = damage * (kind >= kDashKiBlast && kind < kKiBlastVolley ? 120 : 70) / 100;
    return character == 28 ? damage * 85 / 100 : damage;
}

i32 BtlKiBlast_ScaleKiByAbility(const BtlChar *fighter, i32 cost)
{
    // Doubling comes first so that both abilities cancel out exactly: 15 goes to 30 and back to
    // 15, while halving first would end at 14.
    if (BtlMember_HasAbility(fighter, kAbilityDearKiBlasts))
        cost *= 2;
    return BtlMember_HasAbility(fighter, kAbilityCheapKiBlasts) ? cost / 2 : cost;
}

Real BtlKiBlast_ScaleSpeedByAbility(const BtlChar *fighter, i32 kind, Real speed)
{
    // Charged blasts and the volley keep their speed. Of the three abilities only the strongest
    // counts; they don't add up.
    if (kind != kKiBlast && kind != kDashKiBlast && kind != kDownKiBlast)
        return speed;
    if (BtlMember_HasAbility(fighter, kAbilityKiBlastSpeed3))
        return speed * 1.6_r;
    if (BtlMember_HasAbility(fighter, kAbilityKiBlastSpeed2))
        return speed * 1.4_r;
    return BtlMember_HasAbility(fighter, kAbilityKiBlastSpeed1) ? speed * 1.2_r : speed;
}

namespace {

bool isBall(const BtlKiBlastRecord *record)
{
    return record->type == BtlKiBlastRecord::kBall || record->type == BtlKiBlastRecord::kChargedBall;
}

// Gives a stun in place of `reaction` if the blast is charged, its record is a ball and the
// shooter has the ability. The level is added to `firstStun`, so the three stuns must follow one
// another in the enum: level 1 gives the second.
i32 stunOr(const BtlChar *fighter, i32 reaction, i32 kind, i32 firstStun)
{
    const i32 level = levelOfKind(kind);
    const bool stuns = level != kNone && isBall(BtlKiBlast_Get(fighter, kind)) &&
                       BtlMember_HasAbility(fighter, kAbilityStunningKiBlasts);
    return stuns ? firstStun + level : reaction;
}

} // namespace

i32 BtlKiBlast_MapReact(const BtlChar *fighter, i32 reaction, i32 kind)
{
    return stunOr(fighter, reaction, kind, kReactStun);
}

i32 BtlKiBlast_MapReactDown(const BtlChar *fighter, i32 reaction, i32 kind)
{
    return stunOr(fighter, reaction, kind, kReactAirStun);
}

// What the records say.

namespace {

// A short-lived view; the record stays in the shooter's files.
struct Blast {
    const BtlChar *shooter;
    i32 kind;
    const BtlKiBlastRecord *record;
};

Blast currentBlast(const BtlChar *fighter)
{
    i32 kind;
    const BtlKiBlastRecord *record = BtlKiBlast_GetCurrent(fighter, &kind);
    return {fighter, kind, record};
}

// For hits that carry a blast only: otherwise shooter and record stay null, and the value
// functions read through them without asking.
Blast blastOfHit(const EftHitRec *hit)
{
    BtlChar *shooter = nullptr;
    i32 kind = kNone;
    const BtlKiBlastRecord *record = BtlKiBlast_GetOfHit(hit, &shooter, &kind);
    return {shooter, kind, record};
}

Blast blastOfKind(const BtlChar *fighter, i32 kind)
{
    // A kind outside the table gets the first record but keeps its own number, by which damage and
    // speed are still scaled.
    return {fighter, kind, BtlKiBlast_Get(fighter, kind)};
}

u32 flags(const Blast &blast)
{
    constexpr u32 kDropped = BtlKiBlastRecord::kUnguardable | BtlKiBlastRecord::kCannotBeTurned;
    // Shooters on the common tables lose these two flags, whatever their records say.
    return BtlChar_UsesCommonTables(blast.shooter) ? blast.record->flags & ~kDropped : blast.record->flags;
}

i32 type(const Blast &blast)
{
    return blast.record->type;
}

i32 variant(const Blast &blast)
{
    return blast.record->variant;
}

// A record's damage is for the whole blast and is split among its shots only after all scaling, so
// that rounding strikes once at the end. If scaling leaves 105, four shots do 26 each, 104
// together. Without shots it stays whole, which also avoids a division by zero.
i32 damageOfShot(const Blast &blast, i32 damage)
{
    const auto scaled = static_cast<i32>(BtlStat_GetKiBlastDamageScale(blast.shooter) * Real(damage));
    const i32 whole = BtlKiBlast_ScaleDamageByAbility(blast.shooter, scaled, blast.kind);
    return blast.record->shots > 0 ? whole / blast.record->shots : whole;
}

i32 damage(const Blast &blast)
{
    return damageOfShot(blast, blast.record->damage);
}

i32 guardDamage(const Blast &blast)
{
    return damageOfShot(blast, blast.record->guardDamage);
}

i32 kiCost(const Blast &blast)
{
    return BtlKiBlast_ScaleKiByAbility(blast.shooter, blast.record->kiCost);
}

Real speed(const Blast &blast)
{
    return BtlKiBlast_ScaleSpeedByAbility(blast.shooter, blast.kind, Unit_Speed(blast.record->speed));
}

Real turnRate(const Blast &blast)
{
    // The division is done in Real, so a rate of 15 gives 0.5 and isn't cut to 0.
    return Unit_Radians(blast.record->turnRate / 30.0_r);
}

i32 life(const Blast &blast)
{
    return Unit_Frames(blast.record->life);
}

i32 spread(const Blast &blast)
{
    return blast.record->spread;
}

i32 shots(const Blast &blast)
{
    return blast.record->shots;
}

u32 sizeBits(const Blast &blast)
{
    return blast.record->sizeBits;
}

u32 secondSizeBits(const Blast &blast)
{
    return blast.record->secondSizeBits;
}

Real pushOfShot(const Blast &blast, Real kmh)
{
    const Real push = Unit_Speed(kmh);
    // Split like the damage, but in Real, so nothing is lost to rounding.
    return blast.record->shots > 0 ? push / Real(i32{blast.record->shots}) : push;
}

Real push(const Blast &blast)
{
    return pushOfShot(blast, blast.record->push);
}

Real guardPush(const Blast &blast)
{
    return pushOfShot(blast, blast.record->guardPush);
}

// Fighters who stun with their ki blasts do so with each that hits, whatever its kind.
i32 reaction(const Blast &blast)
{
    // Looks at the shooter's plain ki blast, not at the one in question, and gives the first stun
    // without regard to charge.
    const bool stuns = BtlMember_HasAbility(blast.shooter, kAbilityStunningKiBlasts) &&
                       isBall(BtlKiBlast_Get(blast.shooter, kKiBlast));
    return stuns ? i32{kReactStun} : blast.record->react;
}

i32 reactionOr(const Blast &blast, i8 other)
{
    // A 0 in the record means that it has no reaction of its own for this case, and the general
    // one applies.
    return other ? other : blast.record->react;
}

i32 reactionDown(const Blast &blast)
{
    // The stun is applied last and so overrides both the special and the general reaction. The two
    // functions below never stun.
    return BtlKiBlast_MapReactDown(blast.shooter, reactionOr(blast, blast.record->reactDown), blast.kind);
}

i32 reactionBlownAway(const Blast &blast)
{
    return reactionOr(blast, blast.record->reactBlownAway);
}

i32 reactionShooting(const Blast &blast)
{
    return reactionOr(blast, blast.record->reactShooting);
}

} // namespace

// Each value can be asked for the blast that is fired now and for one that hits.
#define GETTERS_NOW(Type, name, value)                                                                                 \
    Type name(const BtlChar *fighter)                                                                                  \
    {                                                                                                                  \
        return value(currentBlast(fighter));                                                                           \
    }                                                                                                                  \
    Type name##OfHit(const EftHitRec *hit)                                                                             \
    {                                                                                                                  \
        return value(blastOfHit(hit));                                                                                 \
    }

// Most can be asked for any kind, too.
#define GETTERS(Type, name, value)                                                                                     \
    GETTERS_NOW(Type, name, value)                                                                                     \
    Type name##Of(const BtlChar *fighter, i32 kind)                                                                    \
    {                                                                                                                  \
        return value(blastOfKind(fighter, kind));                                                                      \
    }

// Each line defines three functions, the name alone, with OfHit and with Of, so a text search for
// BtlKiBlast_GetFlagsOfHit finds no definition.
GETTERS(u32, BtlKiBlast_GetFlags, flags)
GETTERS(i32, BtlKiBlast_GetType, type)
GETTERS(i32, BtlKiBlast_GetVariant, variant)
GETTERS(i32, BtlKiBlast_GetDamage, damage)
GETTERS(i32, BtlKiBlast_GetGuardDamage, guardDamage)
GETTERS(i32, BtlKiBlast_GetKiCost, kiCost)
GETTERS(Real, BtlKiBlast_GetSpeed, speed)
GETTERS(Real, BtlKiBlast_GetTurnRate, turnRate)
GETTERS(i32, BtlKiBlast_GetFrames, life)
GETTERS(i32, BtlKiBlast_GetSpread, spread)
GETTERS(i32, BtlKiBlast_GetHits, shots)
GETTERS(u32, BtlKiBlast_GetSizeBits, sizeBits)
GETTERS(u32, BtlKiBlast_GetSecondSizeBits, secondSizeBits)
GETTERS(Real, BtlKiBlast_GetPush, push)
GETTERS(Real, BtlKiBlast_GetGuardPush, guardPush)
GETTERS(i32, BtlKiBlast_GetReactDown, reactionDown)
GETTERS(i32, BtlKiBlast_GetReactBlownAway, reactionBlownAway)
GETTERS(i32, BtlKiBlast_GetReactShooting, reactionShooting)
GETTERS_NOW(i32, BtlKiBlast_GetReact, reaction)

i32 BtlKiBlast_GetReactOf(const BtlChar *fighter, i32 kind)
{
    // Written out because it follows another rule than BtlKiBlast_GetReact: here only charged
    // balls stun, by their level. For a stunning fighter's uncharged kind 0 this returns the
    // record's reaction, where the other gives kReactStun if that blast is a ball.
    return BtlKiBlast_MapReact(fighter, BtlKiBlast_Get(fighter, kind)->react, kind);
}
