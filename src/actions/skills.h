// A fighter's two skills: short actions that cost blast stock and heal, strengthen or move him. Slots are 0 and 1.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlChar;

struct BtlSkillBlock {
    static constexpr i32 kSlots = 2;

    // Of flags.
    static constexpr u32 kNeedsLockOn = 1 << 0;
    static constexpr u32 kTurns = 1 << 1;
    static constexpr u32 kTurnsModel = 1 << 2;
    static constexpr u32 kBreaksOut = 1 << 3; // of motions with attribute 0x10
    static constexpr u32 kOncePerBattle = 1 << 4;
    static constexpr u32 kAppliesAtEnd = 1 << 7;
    static constexpr u32 kStacks = 1 << 8;
    static constexpr u32 kMaxPower = 1 << 9;
    static constexpr u32 kArmour = 1 << 10;
    static constexpr u32 kKeepsStatTimer = 1 << 11;
    static constexpr u32 kScene = 1 << 18; // with a camera cut, and nothing hits him
    static constexpr u32 kStatPenalty = 1 << 23;
    static constexpr u32 kIgnoresFighters = 1 << 24;
    static constexpr u32 kIgnoresBlasts = 1 << 25;
    static constexpr u32 kIgnoresRushes = 1 << 26;
    static constexpr u32 kIgnoresStrikes = 1 << 27;

    enum Sequence : i32 { kBasic, kTeleport, kInstant };

    u32 moreFlags[kSlots];
    u32 flags[kSlots];
    i16 skillId[kSlots];
    i16 skillPower[kSlots]; // power, as techniques have it
    i32 shotTime[kSlots];
    Real shotSpeed[kSlots];    // km/h
    Real shotTurnRate[kSlots]; // degrees a second
    i32 sizeBits[kSlots];      // the bits of a float: the size
    i8 hitsKind[kSlots];       // kind of the hits' effects
    i8 shots[kSlots], hitsPerShot[kSlots];
    i8 hitShape[kSlots];  // 0 spheres, 1 capsules
    i8 extraHits[kSlots]; // of each shot, after the first
    i8 hitInterval[kSlots];
    i8 stageImpact[kSlots], fighterImpact[kSlots];
    i8 eventNodes[6][kSlots]; // of the body
    i8 eventFrames[6][kSlots];
    i8 shotKind[kSlots];
    i8 hitDirKind[kSlots];
    i8 sequence[kSlots];
    i8 statKind[kSlots];
    i8 react[kSlots];
    i8 reactDown[kSlots]; // against somebody who is down
    i8 hitSound[kSlots];
    i8 blurStart[kSlots], blurStop[kSlots];
    u8 unused114[2];
    Real hitPush[kSlots], guardPush[kSlots];
    i32 damage[kSlots], guardDamage[kSlots];
    i8 blastCost[kSlots]; // stocks
    i8 attackLevel[kSlots], speedLevel[kSlots], defenceLevel[kSlots], techniqueLevel[kSlots];
    i8 oppKind[kSlots];    // as the opponent's computer sees it
    Real duration[kSlots]; // seconds
    i32 healthPct[kSlots]; // below 0: of his health; above: of the maximum
    i32 kiChange[kSlots];
    i32 kiChargeBonus[kSlots]; // ki that charging gives more, a second
    i32 momentumFloor[kSlots]; // below which the momentum doesn't fall
    u8 unused200[56];
};
static_assert(sizeof(BtlSkillBlock) == 256);

u32 BtlSkill_GetMoreFlags(const BtlChar *fighter, i32 slot);
u32 BtlSkill_GetFlags(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetId(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetPower(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetHitKind(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetOppKind(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetSequence(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetBlastCost(const BtlChar *fighter, i32 slot);

// What it does.
i32 BtlSkill_GetStatKind(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetAttackLevel(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetDefenceLevel(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetSpeedLevel(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetTechniqueLevel(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetFrames(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetHealthChange(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetKiChange(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetMomentumFloor(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetKiChargeBonus(const BtlChar *fighter, i32 slot);

// Those that shoot.
i32 BtlSkill_GetShotTime(const BtlChar *fighter, i32 slot);
Real BtlSkill_GetShotSpeed(const BtlChar *fighter, i32 slot);
Real BtlSkill_GetShotTurnRate(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetShotSizeBits(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetShots(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetHitsPerShot(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetRepeatsPerHit(const BtlChar *fighter, i32 slot); // how often each of those hits
i32 BtlSkill_GetHitCount(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetHitDirKind(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetReact(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetReactDown(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetHitSound(const BtlChar *fighter, i32 slot);
Real BtlSkill_GetPush(const BtlChar *fighter, i32 slot);
Real BtlSkill_GetGuardPush(const BtlChar *fighter, i32 slot);
i32 BtlSkill_GetDamage(const BtlChar *fighter, i32 slot, i32 whole); // else of one hit
i32 BtlSkill_GetGuardDamage(const BtlChar *fighter, i32 slot, i32 whole);

void BtlSkill_PlayAnim(BtlChar *fighter, i32 slot);
void BtlSkill_SetFxBit(BtlChar *fighter, i32 slot);
void BtlSkill_SetFlag(BtlChar *fighter, i32 slot);

void BtlSkill_Apply(BtlChar *fighter, i32 slot);
void BtlSkill_UpdateTimers(BtlChar *fighter);
