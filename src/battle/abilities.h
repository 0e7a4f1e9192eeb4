// What the items that a fighter wears change.
#pragma once

#include "platform/types.h"

#include <initializer_list>

struct BtlChar;

enum BtlAbility : i32 {
    // Names with a number: the higher one does more.
    kAbilityDashChain1 = 0,
    kAbilityDashChain2 = 1,
    kAbilityVanishChain1 = 2,
    kAbilityVanishChain2 = 3,
    kAbilityStrongRush = 4,
    kAbilityWeakRush = 5,
    kAbilityStrongSmash = 6,
    kAbilityWeakSmash = 7,
    kAbilityStrongThrow = 8,
    kAbilityWeakThrow = 9,
    kAbilityStrongKiBlasts = 10,
    kAbilityWeakKiBlasts = 11,
    kAbilityKiBlastSpeed1 = 12,
    kAbilityKiBlastSpeed2 = 13,
    kAbilityKiBlastSpeed3 = 14,
    kAbilityFewerKiBlasts1 = 15,
    kAbilityFewerKiBlasts2 = 16,
    kAbilityFewerKiBlasts3 = 17,
    kAbilityStruggle1 = 18,
    kAbilityStruggle2 = 19,
    kAbilityStruggle3 = 20,
    kAbilityCheapSkills = 21,
    kAbilityStartKi1 = 22,
    kAbilityStartKi2 = 23,
    kAbilityStartNoKi = 24,
    kAbilityStartFullKi = 25,
    kAbilityHalfBlastGain = 26,    // but starts with all of it
    kAbilityFirstSwitchReady = 27, // but later ones take twice as long
    kAbilityHeals1 = 28,
    kAbilityHeals2 = 29,
    kAbilityKiRegen1 = 30,
    kAbilityKiRegen2 = 31,
    kAbilityKiGain1 = 32, // from his blows
    kAbilityDodgeGivesBlast = 33,
    kAbilityRushDodgeGivesBlast = 34,
    kAbilityCheapVanish = 35,
    kAbilityFreeVanish = 36,
    kAbilityCheapDash = 37,
    kAbilityFreeDash = 38,
    kAbilityCheapCircleDash = 39,
    kAbilityHalfKiDrain = 40,
    kAbilityCheapKiBlasts = 41,
    kAbilityDearKiBlasts = 42,
    kAbilityCheapTechniques = 43,
    kAbilityKiRegenLimit1 = 44,
    kAbilityKiRegenLimit2 = 45,
    kAbilityKiRegenLimit3 = 46,
    kAbilitySlowCharge1 = 47,
    kAbilitySlowCharge2 = 48,
    kAbilitySlowCharge3 = 49,
    kAbilityMoreBlastGain = 50,
    kAbilityLessBlastGain = 51,
    kAbilityFastSwitch = 52,
    kAbilitySlowSwitch = 53,
    kAbilityFlies = 54,
    kAbilityTakesOne = 55,   // damage, from some techniques
    kAbilityDodgesRest = 56, // of a technique, once he has dodged a shot
    kAbilityDodgesLying = 57,
    kAbilityShortStuns = 58,
    kAbilityLongStuns = 59, // of his victims
    kAbilityFastKiRecovery = 60,
    kAbilityHalfGuardDamage = 62,
    kAbilityNoGuardDamage = 63,
    kAbilityKeepsGuard = 64,
    kAbilityLongMaxPower = 65,
    kAbilityShortMaxPower = 66,
    kAbilityEntersAtMaxPower = 67,
    kAbilityDrainsGuards2 = 68, // more ki from those who guard
    kAbilitySteadyToShots = 69, // they don't make him flinch
    kAbilitySteadyToBlows = 70,
    kAbilityBreaksSteadiness = 71,
    kAbilityFirmGuard = 72,
    kAbilityWeakGuard = 73,
    kAbilityFastSmashCharge = 74,
    kAbilityStunningKiBlasts = 75,
    kAbilityIgnoresDefence = 76,
    kAbilityAura0 = 77, // the aura's kind
    kAbilityAura1 = 78,
    kAbilityAura2 = 79,
    kAbilityAura3 = 80,
    kAbilityAura4 = 81,
    kAbilityAura5 = 82,
    kAbilityAura6 = 83,
    kAbilityAura8 = 84,
    kAbilityAura9 = 85,
    kAbilityAura10 = 86,
    kAbilityKiRegenExtra = 87,
    kAbilityRageAttack = 88,       // the less health, the higher his attack; the other groups follow below
    kAbilityLikesStage2 = 89,      // better stats on some stages
    kAbilityLikesOtherStages = 90, // on those that the other two leave
    kAbilityLikesStage7 = 91,
    kAbilityWaterHeals = 92,
    kAbilityLongCombos = 93, // which lose less of their strength
    kAbilityNoTransformation = 94,
    kAbilityReserveHeals = 95,
    kAbilityReserveKi = 96,
    kAbilityEntersWithBlast = 97,
    kAbilityHealth1 = 98,
    kAbilityHealth2 = 99,
    kAbilityHealth3 = 100,
    kAbilityLessHealth1 = 101,
    kAbilityLessHealth2 = 102,
    kAbilityLessHealth3 = 103,
    kAbilityWeakStruggle1 = 104,
    kAbilityWeakStruggle2 = 105,
    kAbilityWeakStruggle3 = 106,
    kAbilityFastSearch = 107,
    kAbilityFindsHidden = 108, // a target that he can't see, while he searches
    kAbilityDrainsGuards1 = 109,
    kAbilityKiGain2 = 110,
    kAbilityStrongUltimate = 111,
    kAbilityBreaksSteadinessPowered = 112, // at max power
    kAbilityRageDefence = 113,
    kAbilityRageSpeed = 114,
    kAbilityRageTechniques = 115,
    kAbilityAura7 = 116,
    kAbilityFastCharge = 117,
    kAbilityInvulnerable = 118,
    kAbilityDeadlyTechniques = 119,
    kAbilityKiRegen3 = 120,
    kAbilityShowsPart = 121, // of his partner's model
    kAbilityKeepsForm = 122, // when a technique would change it
};

struct BtlAbilityValue {
    BtlAbility ability;
    i32 value;
};

// The value of the first ability in the list that the fighter has.
i32 BtlAbility_Choose(const BtlChar *fighter, std::initializer_list<BtlAbilityValue> list, i32 otherwise);
i32 BtlAbility_ChooseOf(const BtlChar *fighter, i32 member, std::initializer_list<BtlAbilityValue> list, i32 otherwise);
