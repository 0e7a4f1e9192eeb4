// What a blow does: damage, push, reaction, how it can be guarded. A fighter has a record for each of his attacks.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlChar;

struct BtlAtkRecord {
    static constexpr i32 kCount = 163;

    // Of flags.
    static constexpr u32 kCanBeDodged = 1 << 0;
    static constexpr u32 kCanBeAbsorbed = 1 << 1;
    static constexpr u32 kArmourHelps = 1 << 2;
    static constexpr u32 kHitsAllAround = 1 << 3;
    static constexpr u32 kGuardByDirection = 1 << 4;
    static constexpr u32 kTurnsPitch = 1 << 5;
    static constexpr u32 kKeepsAfloat = 1 << 6; // the victim
    static constexpr u32 kLaunches = 1 << 8;
    static constexpr u32 kSkipsRush = 1 << 9; // the attacker's state flag
    static constexpr u32 kQuiet = 1 << 10;
    static constexpr u32 kShakesAttacker = 1 << 11;
    static constexpr u32 kCatchesFromBehind = 1 << 12;
    static constexpr u32 kBareHands = 1 << 13; // sounds
    static constexpr u32 kThrowCanBeBroken = 1 << 14;
    static constexpr u32 kThrowWithoutCut = 1 << 15;
    static constexpr u32 kEffects = 7 << 16; // effect bits 37 to 39
    static constexpr u32 kEffectOnce = 1 << 19;
    static constexpr u32 kLaunchesByPitch = 1 << 21; // the attacker's
    static constexpr u32 kKeepsDown = 1 << 22;       // the victim's state flag
    static constexpr u32 kDodgeKinds = 1 << 20 | 1 << 23 | 1 << 24;
    static constexpr u32 kDodgeCostsMore = 1 << 26;
    static constexpr u32 kStrengthIsCharge = 1 << 25;
    static constexpr u32 kNoBonusFromBehind = 1 << 27;
    static constexpr u32 kLaunchesToOpponent = 1 << 28;
    static constexpr u32 kDrainsNoGain = 1 << 29;

    // How a guard meets it.
    enum GuardKind : i32 { kGuarded, kBreaksGuard, kRepelled, kUnguardable, kCountered };

    u32 flags;
    u16 damage, guardDamage;
    u16 guardKiCost; // when it breaks the guard
    u16 kiGain;
    u16 healthDrain, kiDrain; // of a throw
    u16 momentumGain;
    u8 pushOnHit, pushOnGuard; // km/h
    u8 lungeSpeed;             // km/h, the attacker's own
    i8 launchYaw, launchPitch; // degrees
    u8 shakePower, shakeTime;  // of the camera; the time in tenths of a second
    u8 guardShakePower, guardShakeTime;
    // By what the defender does; 0 is the plain one.
    i8 reaction, reactionDown, reactionLying, reactionFalling, reactionBlownAway;
    i8 reactionSub;
    i8 reactionCharging, reactionShooting;
    i8 hitFxKind;
    i8 hitSoundLevel;
    u8 voiceKind;
    i8 priority; // when both hit each other
    i8 guardKindUpwards, guardKindDownwards, guardKindLevel, guardKindCounter;
    i8 guardFlagSel; // 0 guard impact, 1 guard crush
    i8 armourBreak;
    u8 unused45[3];
};
static_assert(sizeof(BtlAtkRecord) == 48);

// The record of what the fighter does now, or -1. The getters below read the first record then.
i32 BtlAtk_GetId(const BtlChar *fighter);
const BtlAtkRecord *BtlAtk_GetRecord(const BtlChar *fighter, i32 *id = nullptr);
const BtlAtkRecord *BtlAtk_GetRecordOf(const BtlChar *fighter, i32 id);

u32 BtlAtk_GetFlags(const BtlChar *fighter);
i32 BtlAtk_GetPriority(const BtlChar *fighter);
i32 BtlAtk_GetDamage(const BtlChar *fighter);
i32 BtlAtk_GetGuardDamage(const BtlChar *fighter);
i32 BtlAtk_ApplyAbilities(const BtlChar *fighter, i32 value, i32 id);
i32 BtlAtk_GetHealthDrain(const BtlChar *fighter);
i32 BtlAtk_GetKiDrain(const BtlChar *fighter);
i32 BtlAtk_GetKiGain(const BtlChar *fighter);
i32 BtlAtk_GetGuardKiCost(const BtlChar *fighter);
i32 BtlAtk_GetMomentumGain(const BtlChar *fighter);

// How the victim reacts, by what he was doing. 0 of the later ones: as in the first.
i32 BtlAtk_GetReaction(const BtlChar *fighter);
i32 BtlAtk_GetReactionSub(const BtlChar *fighter);
i32 BtlAtk_GetReactionDown(const BtlChar *fighter);
i32 BtlAtk_GetReactionBlownAway(const BtlChar *fighter);
i32 BtlAtk_GetReactionLying(const BtlChar *fighter);
i32 BtlAtk_GetReactionFalling(const BtlChar *fighter);
i32 BtlAtk_GetReactionCharging(const BtlChar *fighter);
i32 BtlAtk_GetReactionShooting(const BtlChar *fighter);

Real BtlAtk_GetPushOnHit(const BtlChar *fighter);
Real BtlAtk_GetPushOnGuard(const BtlChar *fighter);
Real BtlAtk_GetLaunchSpeed(const BtlChar *fighter); // lungeSpeed: the attacker's own
Real BtlAtk_GetLaunchYaw(const BtlChar *fighter);
Real BtlAtk_GetLaunchPitch(const BtlChar *fighter);
Real BtlAtk_GetLaunchYawOf(const BtlChar *fighter, i32 id);
Real BtlAtk_GetLaunchPitchOf(const BtlChar *fighter, i32 id);

Real BtlAtk_GetShakePower(const BtlChar *fighter);
Real BtlAtk_GetGuardShakePower(const BtlChar *fighter);
Real BtlAtk_GetShakeTime(const BtlChar *fighter); // seconds
Real BtlAtk_GetGuardShakeTime(const BtlChar *fighter);
i32 BtlAtk_GetHitFxKind(const BtlChar *fighter);
i32 BtlAtk_GetHitSoundLevel(const BtlChar *fighter);
i32 BtlAtk_GetVoiceKind(const BtlChar *fighter); // the voice line, or -1

// How a guard meets the attack, by the guard's column.
i32 BtlAtk_GetGuardKindLevel(const BtlChar *fighter);
i32 BtlAtk_GetGuardKindUpwards(const BtlChar *fighter);
i32 BtlAtk_GetGuardKindDownwards(const BtlChar *fighter);
i32 BtlAtk_GetGuardKindCounter(const BtlChar *fighter);
i32 BtlAtk_GetBestGuardKind(const BtlChar *fighter); // for the defender, of A, B and C
i32 BtlAtk_RankGuardKind(i32 kind);
i32 BtlAtk_GetGuardFlagSel(const BtlChar *fighter);
i32 BtlAtk_GetArmourBreak(const BtlChar *fighter);
i32 BtlAtk_GetArmourBreakOf(const BtlChar *fighter, i32 id);
