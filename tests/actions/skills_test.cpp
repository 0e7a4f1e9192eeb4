/*
 * Checks what a skill costs, how its damage is split and what it does to the fighter's gauges,
 * flags and timers. Most tests fill a skill slot and the gauges, call BtlSkill_Apply and read the
 * result; lasting effects then run down through BtlSkill_UpdateTimers.
 */
#include "actions/skills.h"

#include "battle/abilities.h"
#include "battle/queries/gauges.h"
#include "tests/battle/two_fighters.h"

namespace {

class Skills : public TwoFighters {
protected:
    BtlSkillBlock &block = parameters[0].skills;
    BtlGauge &gauge = fighter->members[0].gauge;

    // Rewrites slot 0 and fills the blast gauge, so a skill can be used repeatedly without running
    // out. Healing is switched off to keep health changes down to the skill's own effect. Fields
    // not named here keep what the test has put in them.
    void useSkill(i16 id, u32 flags = 0, Real duration = {})
    {
        block.skillId[0] = id;
        block.flags[0] = flags;
        block.duration[0] = duration;
        block.healthPct[0] = 0;
        gauge.blast = gauge.maxBlast = 300000;
        BtlSkill_Apply(fighter, 0);
    }
};

TEST_F(Skills, DamageIsSharedByAllHits)
{
    // The hits are shots x hitsPerShot x (extraHits + 1), with each factor at least 1: 3 x 2 x 2 =
    // 12, and 1200 / 12 = 100. For -5 shots it is 1 x 4 x 1, so 300.
    const struct {
        i8 shots, hitsPerShot, extraHits;
        i32 damage;
    } cases[] = {{3, 2, 1, 100}, {0, 0, 0, 1200}, {1, 1, -1, 1200}, {-5, 4, 0, 300}};
    block.damage[1] = 1200;
    for (const auto &skill : cases) {
        block.shots[1] = skill.shots;
        block.hitsPerShot[1] = skill.hitsPerShot;
        block.extraHits[1] = skill.extraHits;
        EXPECT_EQ(BtlSkill_GetDamage(fighter, 1, 0), skill.damage);
        // With 1 as the last argument the damage stays undivided.
        EXPECT_EQ(BtlSkill_GetDamage(fighter, 1, 1), 1200);
    }
}

TEST_F(Skills, CostAtLeastOneStock)
{
    EXPECT_EQ(BtlSkill_GetBlastCost(fighter, 1), 200000);
    giveAbility(fighter, kAbilityCheapSkills);
    EXPECT_EQ(BtlSkill_GetBlastCost(fighter, 1), 100000);
    // Slot 0 costs one stock already, so the ability can't lower it.
    EXPECT_EQ(BtlSkill_GetBlastCost(fighter, 0), 100000);
    setCharacter(fighter, 73);
    EXPECT_EQ(BtlSkill_GetBlastCost(fighter, 0), 300000);
}

TEST_F(Skills, TheHealingOneHeals)
{
    gauge.health = 10000;
    gauge.maxHealth = 40000;
    gauge.blast = gauge.maxBlast = 300000;
    BtlSkill_Apply(fighter, 0);
    EXPECT_EQ(gauge.health, 20000);
    EXPECT_EQ(gauge.blast, 200000);
    EXPECT_EQ(gauge.slotUses[0], 1);
}

TEST_F(Skills, TheStrengtheningOneStartsMaxPower)
{
    gauge.ki = 0;
    BtlSkill_Apply(fighter, 1);
    EXPECT_EQ(gauge.ki, gauge.maxKi);
    EXPECT_EQ(gauge.maxPower, BtlGauge::kMaxPower);
    EXPECT_TRUE(BtlChar_TestFlag(fighter, kFlagMaxPower));
}

TEST_F(Skills, RageFillsKiAndDrainsItInItsTime)
{
    useSkill(24, 0, 10.0_r);
    EXPECT_EQ(gauge.ki, gauge.maxKi);
    // Ten seconds at 30 frames each are 300 frames.
    EXPECT_EQ(fighter->skills.kiDrainPerFrame, gauge.maxKi / 300);
    EXPECT_TRUE(BtlChar_TestFlag(fighter, kFlagKiDrains));
}

TEST_F(Skills, OneWorksBesideTheOther)
{
    fighter->skills.lastSkillSlot = 1;
    fighter->skills.slotOn[0] = 1;
    EXPECT_FALSE(BtlCharApi_IsMoveSlotActive(fighter->objectId, 1));
    // The slot used last counts as active while the armour lasts, beside the one marked in slotOn.
    fighter->skills.armourTimer = 10;
    EXPECT_TRUE(BtlCharApi_IsMoveSlotActive(fighter->objectId, 0));
    EXPECT_TRUE(BtlCharApi_IsMoveSlotActive(fighter->objectId, 1));
}

TEST_F(Skills, DodgesStackUpToThree)
{
    for (const i32 stack : {1, 2, 3, 3}) {
        useSkill(12, BtlSkillBlock::kStacks);
        EXPECT_EQ(fighter->skills.dodgesLeft, stack);
    }
    // Without kStacks the skill starts again at one instead of adding.
    useSkill(12);
    EXPECT_EQ(fighter->skills.dodgesLeft, 1);
}

TEST_F(Skills, BurningNeverKills)
{
    gauge.health = 2000;
    useSkill(23);
    EXPECT_EQ(gauge.health, 1);
}

TEST_F(Skills, WhatLastsEndsWithItsTime)
{
    block.momentumFloor[0] = 50000;
    block.kiChargeBonus[0] = 3000;
    // A tenth of a second is 3 frames; the effects hold in each of them and are gone after the
    // fourth update.
    useSkill(2, 0, 0.1_r);
    for (i32 frame = 0; frame < 3; frame++) {
        EXPECT_EQ(fighter->momentumFloor, 50000);
        EXPECT_EQ(fighter->chargeBonus, 3000);
        BtlSkill_UpdateTimers(fighter);
    }
    BtlSkill_UpdateTimers(fighter);
    EXPECT_EQ(fighter->momentumFloor + fighter->chargeBonus, 0);
}

} // namespace
