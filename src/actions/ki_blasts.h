// What a fighter's ki blasts do. He has a record for each kind.
//
// A getter reads the record of the blast that he fires now. Its sister Of takes the kind, and OfHit the hit of a blast
// that has already left.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlChar;
struct EftHitRec;

struct BtlKiBlastRecord {
    static constexpr i32 kCount = 13;

    // Of flags.
    static constexpr u32 kUnguardable = 1 << 0;
    static constexpr u32 kCannotBeTurned = 1 << 1; // deflected, reflected, absorbed
    static constexpr u32 kArmourHelps = 1 << 4;

    enum Type : i32 { kBall, kChargedBall, kObject, kBomb, kDisc, kNodeDisc };

    u16 flags;
    i8 type;
    i8 variant; // of its effect
    i32 damage, guardDamage;
    i32 kiCost;
    Real speed;           // km/h
    Real turnRate;        // degrees a second
    Real life;            // seconds
    Real push, guardPush; // km/h
    i8 react;
    i8 reactDown, reactBlownAway, reactShooting; // by the attributes of the target's motion; 0 is the plain one
    u32 sizeBits, secondSizeBits;                // the bits of floats, for the effect
    i8 shots;                                    // at once
    i8 spread;
    u8 unused50[2];
};
static_assert(sizeof(BtlKiBlastRecord) == 52);

enum BtlKiBlastKind : i32 {
    kKiBlast,
    kChargedKiBlast, // three levels
    kDashKiBlast = 4,
    kDashChargedKiBlast, // three levels
    kDownKiBlast = 8,
    kDownChargedKiBlast, // three levels
    kKiBlastVolley = 12,
};

// -1 while he fires none. The getters read the first record then.
i32 BtlKiBlast_GetCurrentKind(const BtlChar *fighter);

const BtlKiBlastRecord *BtlKiBlast_GetCurrent(const BtlChar *fighter, i32 *kind = nullptr);
const BtlKiBlastRecord *BtlKiBlast_Get(const BtlChar *fighter, i32 kind);
// Null when no shot made the hit.
const BtlKiBlastRecord *BtlKiBlast_GetOfHit(const EftHitRec *hit, BtlChar **shooter = nullptr, i32 *kind = nullptr);

u32 BtlKiBlast_GetFlags(const BtlChar *fighter);
u32 BtlKiBlast_GetFlagsOfHit(const EftHitRec *hit);
u32 BtlKiBlast_GetFlagsOf(const BtlChar *fighter, i32 kind);
i32 BtlKiBlast_GetType(const BtlChar *fighter);
i32 BtlKiBlast_GetTypeOfHit(const EftHitRec *hit);
i32 BtlKiBlast_GetTypeOf(const BtlChar *fighter, i32 kind);
i32 BtlKiBlast_GetVariant(const BtlChar *fighter);
i32 BtlKiBlast_GetVariantOfHit(const EftHitRec *hit);
i32 BtlKiBlast_GetVariantOf(const BtlChar *fighter, i32 kind);
i32 BtlKiBlast_GetDamage(const BtlChar *fighter); // of one shot
i32 BtlKiBlast_GetDamageOfHit(const EftHitRec *hit);
i32 BtlKiBlast_GetDamageOf(const BtlChar *fighter, i32 kind);
i32 BtlKiBlast_GetGuardDamage(const BtlChar *fighter);
i32 BtlKiBlast_GetGuardDamageOfHit(const EftHitRec *hit);
i32 BtlKiBlast_GetGuardDamageOf(const BtlChar *fighter, i32 kind);
i32 BtlKiBlast_GetKiCost(const BtlChar *fighter);
i32 BtlKiBlast_GetKiCostOfHit(const EftHitRec *hit);
i32 BtlKiBlast_GetKiCostOf(const BtlChar *fighter, i32 kind);
Real BtlKiBlast_GetSpeed(const BtlChar *fighter);
Real BtlKiBlast_GetSpeedOfHit(const EftHitRec *hit);
Real BtlKiBlast_GetSpeedOf(const BtlChar *fighter, i32 kind);
Real BtlKiBlast_GetTurnRate(const BtlChar *fighter);
Real BtlKiBlast_GetTurnRateOfHit(const EftHitRec *hit);
Real BtlKiBlast_GetTurnRateOf(const BtlChar *fighter, i32 kind);
i32 BtlKiBlast_GetFrames(const BtlChar *fighter); // life
i32 BtlKiBlast_GetFramesOfHit(const EftHitRec *hit);
i32 BtlKiBlast_GetFramesOf(const BtlChar *fighter, i32 kind);
i32 BtlKiBlast_GetSpread(const BtlChar *fighter);
i32 BtlKiBlast_GetSpreadOfHit(const EftHitRec *hit);
i32 BtlKiBlast_GetSpreadOf(const BtlChar *fighter, i32 kind);
i32 BtlKiBlast_GetHits(const BtlChar *fighter); // shots
i32 BtlKiBlast_GetHitsOfHit(const EftHitRec *hit);
i32 BtlKiBlast_GetHitsOf(const BtlChar *fighter, i32 kind);
u32 BtlKiBlast_GetSizeBits(const BtlChar *fighter);
u32 BtlKiBlast_GetSizeBitsOfHit(const EftHitRec *hit);
u32 BtlKiBlast_GetSizeBitsOf(const BtlChar *fighter, i32 kind);
u32 BtlKiBlast_GetSecondSizeBits(const BtlChar *fighter);
u32 BtlKiBlast_GetSecondSizeBitsOfHit(const EftHitRec *hit);
u32 BtlKiBlast_GetSecondSizeBitsOf(const BtlChar *fighter, i32 kind);
Real BtlKiBlast_GetPush(const BtlChar *fighter);
Real BtlKiBlast_GetPushOfHit(const EftHitRec *hit);
Real BtlKiBlast_GetPushOf(const BtlChar *fighter, i32 kind);
Real BtlKiBlast_GetGuardPush(const BtlChar *fighter);
Real BtlKiBlast_GetGuardPushOfHit(const EftHitRec *hit);
Real BtlKiBlast_GetGuardPushOf(const BtlChar *fighter, i32 kind);
i32 BtlKiBlast_GetReact(const BtlChar *fighter);
i32 BtlKiBlast_GetReactOfHit(const EftHitRec *hit);
i32 BtlKiBlast_GetReactOf(const BtlChar *fighter, i32 kind);
i32 BtlKiBlast_GetReactDown(const BtlChar *fighter);
i32 BtlKiBlast_GetReactDownOfHit(const EftHitRec *hit);
i32 BtlKiBlast_GetReactDownOf(const BtlChar *fighter, i32 kind);
i32 BtlKiBlast_GetReactBlownAway(const BtlChar *fighter);
i32 BtlKiBlast_GetReactBlownAwayOfHit(const EftHitRec *hit);
i32 BtlKiBlast_GetReactBlownAwayOf(const BtlChar *fighter, i32 kind);
i32 BtlKiBlast_GetReactShooting(const BtlChar *fighter);
i32 BtlKiBlast_GetReactShootingOfHit(const EftHitRec *hit);
i32 BtlKiBlast_GetReactShootingOf(const BtlChar *fighter, i32 kind);

// What abilities and the character change.
i32 BtlKiBlast_ScaleDamageByAbility(const BtlChar *fighter, i32 damage, i32 kind);
i32 BtlKiBlast_ScaleKiByAbility(const BtlChar *fighter, i32 cost);
Real BtlKiBlast_ScaleSpeedByAbility(const BtlChar *fighter, i32 kind, Real speed);
i32 BtlKiBlast_MapReact(const BtlChar *fighter, i32 reaction, i32 kind);
i32 BtlKiBlast_MapReactDown(const BtlChar *fighter, i32 reaction, i32 kind);
