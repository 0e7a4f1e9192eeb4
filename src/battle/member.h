// The members of a fighter's team and their gauges.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BattleSetupMember;
struct BtlChar;
struct BtlGaugeRow;

struct BtlGauge {
    static constexpr i32 kHealthBar = 10000, kKiBar = 20000, kBlastStock = 100000;
    static constexpr i32 kLowHealth = 1, kLooksHurt = 2; // bits of `danger`
    static constexpr i32 kMaxKi = 100000;
    static constexpr i32 kMaxPower = 30000;

    i32 health, maxHealth;
    i32 unused2;
    i32 ki, maxKi;
    i32 blast, maxBlast;
    i32 maxPower;
    i32 variant; // 1: the alternate look
    i32 danger, dangerShown;
    i32 getUpShout;
    i32 commonTables; // the member uses the model tables that all share
    i32 fused;
    i32 slotUses[5]; // of skills and techniques; the first is also set when character 76 has lost a beam clash
    i32 taunts;
    i32 unused20;
    i32 sacrifices[3]; // of the techniques
    i32 unused24;
};
static_assert(sizeof(BtlGauge) == 100);

struct BtlMember {
    i32 character;
    i32 costume;
    i32 present;
    i32 statLevels[7];
    u32 abilities[4];
    i32 cpuLevel;
    i32 aiType;
    BtlGauge gauge;
};

// What a technique or a throw takes from the attacker's target bit by bit.
struct BtlQueuedDamage {
    i32 total, remaining, perHit, hitsLeft;
    u32 flags; // for BtlMember_Damage
    i32 healthDrain, healthDrainLeft, healthDrainStep;
    i32 kiDrain, kiDrainLeft, kiDrainStep;
    i32 drainStart, drainEnd; // frames
};

// The combo that a fighter is taking.
struct BtlCombo {
    i32 damage, hits;
    i32 showFrames;
    i32 newHit, newDamage, lastGuarded; // in this frame
};

// Without an index: of the member who fights. Gauges never leave their bounds.
BtlMember *BtlMember_Get(BtlChar *fighter, i32 index);
BtlMember *BtlMember_GetActive(BtlChar *fighter);
const BtlMember *BtlMember_GetActive(const BtlChar *fighter);
BtlGauge *BtlMember_GetGauge(BtlChar *fighter, i32 index);
BtlGauge *BtlMember_GetActiveGauge(BtlChar *fighter);
const BtlGauge *BtlMember_GetActiveGauge(const BtlChar *fighter);
i32 BtlMember_GetActiveIndex(const BtlChar *fighter);
void BtlMember_SetActiveIndex(BtlChar *fighter, i32 index);
i32 BtlMember_GetChara(const BtlChar *fighter);
BtlMember *BtlMember_FindPresent(BtlChar *fighter, i32 character);
i32 BtlMember_FindPresentIndex(const BtlChar *fighter, i32 character); // -1 for none
i32 BtlMember_FindIndex(const BtlChar *fighter, i32 character);        // present or not
i32 BtlMember_CountAlive(const BtlChar *fighter);

i32 BtlMember_HasAbility(const BtlChar *fighter, i32 ability);
i32 BtlMember_HasAbilityOf(const BtlChar *fighter, i32 index, i32 ability);
i32 BtlMember_HasAnyListedAbility(const BtlChar *fighter); // one that changes his aura

Real BtlMember_GetHealthRatio(const BtlChar *fighter);
Real BtlMember_GetKiRatio(const BtlChar *fighter);
Real BtlMember_GetTeamHealthRatio(const BtlChar *fighter);
i32 BtlMember_HasHealth(const BtlChar *fighter, i32 amount);
i32 BtlMember_HasKi(const BtlChar *fighter, i32 amount);
i32 BtlMember_HasBlast(const BtlChar *fighter, i32 amount);
i32 BtlMember_IsHealthFull(const BtlChar *fighter);
i32 BtlMember_IsKiFull(const BtlChar *fighter);
i32 BtlMember_IsMaxPowerFull(const BtlChar *fighter);
i32 BtlMember_IsHealthEmpty(const BtlChar *fighter);
i32 BtlMember_IsKiEmpty(const BtlChar *fighter);
i32 BtlMember_IsMaxPowerEmpty(const BtlChar *fighter);

enum BtlDamageFlag : u32 {
    kDamageUnscaled = 1 << 0, // by the fighter's parameters and stats
    kDamageExact = 1 << 1,    // not rounded to tens
    kDamageGuarded = 1 << 2,  // doesn't kill
    kDamageNoHit = 1 << 3,    // adds to the combo's damage only,
    kDamageNoCombo = 1 << 4,  // with it: not even that,
    kDamageQuiet = 1 << 5,    // with it: doesn't show the combo again
    kDamageAnyTime = 1 << 6,  // outside the fight, too
    kDamageNotHalved = 1 << 7,
    kDamageNoComboScale = 1 << 8,
    kDamageCountsAlways = 1 << 9, // as a hit, though it takes nothing
    kDamageSpares = 1 << 10,      // leaves one health
    // What may knock out.
    kDamageFirstSkill = 1 << 21,
    kDamageSecondSkill = 1 << 22,
    kDamageFirstTechnique = 1 << 23,
    kDamageSecondTechnique = 1 << 24,
    kDamageUltimate = 1 << 25,
};

// Returns the health that was really lost.
i32 BtlMember_Damage(BtlChar *fighter, i32 amount, u32 flags);
void BtlMember_AddHealth(BtlChar *fighter, i32 amount);
i32 BtlMember_AddKi(BtlChar *fighter, i32 amount); // returns what was too much
// Costs nothing at max power, unless forced. Returns 1 when there was less.
i32 BtlMember_SpendKi(BtlChar *fighter, i32 amount, i32 forced);
i32 BtlMember_DrainKi(BtlChar *fighter, i32 amount); // returns what was taken
void BtlMember_AddBlast(BtlChar *fighter, i32 amount);
void BtlMember_SubBlast(BtlChar *fighter, i32 amount);
void BtlMember_AddMaxPower(BtlChar *fighter, i32 amount);
void BtlMember_SubMaxPower(BtlChar *fighter, i32 amount);
void BtlMember_SetMaxPower(BtlChar *fighter, i32 amount);
void Klx_SpendTransformKi(BtlChar *fighter, i32 cost);

void BtlMember_ClearQueuedDamage(BtlChar *fighter);
void BtlMembers_UpdateQueuedDamage();

// Fills a member's gauges; if not initially, only their maxima. The strength is a percentage of the health.
void BtlMember_LoadParams(BtlChar *fighter, i32 index, i32 initial, Real strength, i32 variant);
const BtlGaugeRow &BtlMember_GetRow(i32 character); // what the disc gives him
i32 BtlMember_HealingMaximum(const BtlChar *fighter, i32 index);
// Takes the place of one who is knocked out. Returns the place, or -1.
i32 BtlMember_Replace(BtlChar *fighter, const BattleSetupMember *newMember);
void BtlChar_CopyMemberBonus(BtlChar *fighter, i32 index); // stat levels
void BtlChar_CopyAllBonus(BtlChar *fighter);
void BtlChar_CopyMemberAbility(BtlChar *fighter, i32 index);
void BtlChar_CopyAllAbility(BtlChar *fighter);

// The member who comes in at the next change.
i32 BtlMember_GetSwitchTarget(BtlChar *fighter);
void BtlMember_NextSwitchTarget(BtlChar *fighter);
void BtlMember_PrevSwitchTarget(BtlChar *fighter);
i32 BtlMember_SetSwitchTarget(BtlChar *fighter, i32 index); // 1 when it is really that one

i32 Klx_HasRecoveryVariant(const BtlChar *fighter);
void Klx_MarkBeamClashLoss(i32 actor); // of the one who lost
