/*
 * Checks how a technique's stored record turns into hits, damage, Ki cost, steps, a partner and a
 * place on the stage. The tests write into the first fighter's record and then ask by slot: slot 2
 * reads entry 0 of the record's arrays, slot 3 entry 1. The answers also depend on the fighter's
 * character, flags, abilities and counters, so these are set before the question.
 */
#include "actions/super/records.h"

#include "battle/abilities.h"
#include "battle/setup.h"
#include "tests/battle/two_fighters.h"

#include <algorithm>

namespace {

constexpr i32 kUltimate = BtlSuperBlock::kUltimate;

// Entries start at 1000 damage and 200 guard damage, round sums from which a factor can be read
// off the result.
class Techniques : public TwoFighters {
protected:
    Techniques()
    {
        std::ranges::fill(block.damage, 1000);
        std::ranges::fill(block.guardDamage, 200);
    }

    BtlSuperBlock &block = parameters[0].techniques;
};

TEST_F(Techniques, HaveAtLeastOneHit)
{
    const struct {
        i8 shots, hitsPerShot, extraHits;
        i32 count;
    } cases[] = {{3, 2, 1, 12}, {0, -128, 0, 1}, {4, 1, -1, 1}};
    // The counts fit shots * hitsPerShot * (extraHits + 1), held to at least 1: 3 * 2 * 2 is 12,
    // and 4 * 1 * 0 becomes 1. The damage is shared out in whole numbers, so 1000 / 12 gives 83.
    for (const auto &technique : cases) {
        block.shots[0] = technique.shots;
        block.hitsPerShot[0] = technique.hitsPerShot;
        block.extraHits[0] = technique.extraHits;
        EXPECT_EQ(BtlSuper_GetHitCount(fighter, 2), technique.count);
        EXPECT_EQ(BtlSuper_GetBaseDamage(fighter, 2, 0), 1000 / technique.count);
    }
}

TEST_F(Techniques, BaseDamageFollowsBalanceAndCharacter)
{
    const struct {
        i32 character, slot;
        i16 id;
        i32 damage;
    } cases[] = {
        {0, 2, 1, 1000},     {16, 2, 1, 7000},           {16, 3, 1, 7500}, {9, 3, 346, 5625}, // the balance comes first
        {192, 3, 317, 7000}, {7, kUltimate, 721, 12500}, {54, 2, 1, 913},  {220, 2, 1, 1037},
    };
    for (const auto &technique : cases) {
        setCharacter(fighter, technique.character);
        // All entries get the id, so the case holds for whichever slot it asks about.
        std::ranges::fill(block.id, technique.id);
        EXPECT_EQ(BtlSuper_GetBaseDamage(fighter, technique.slot, 1), technique.damage) << technique.character;
    }
}

// Flags and abilities pile up from check to check, so the order matters. With the first two flags
// slot 2 gains 1.2 * 1.1, which is 1320, while the ultimate gets 1100.
TEST_F(Techniques, DamageGrowsWithTheSituation)
{
    EXPECT_EQ(BtlSuper_GetDamage(fighter, 2, 0, 1), 1000);
    EXPECT_EQ(BtlSuper_GetDamage(fighter, 2, 1, 1), 200);
    BtlChar_SetHeldFlag(fighter, kFlagMaxPower);
    BtlChar_SetHeldFlag(fighter, kFlagPromptAnswered);
    EXPECT_EQ(BtlSuper_GetDamage(fighter, 2, 0, 1), 1320);
    EXPECT_EQ(BtlSuper_GetDamage(fighter, kUltimate, 0, 1), 1100);
    BtlChar_SetHeldFlag(fighter, kFlagQuickTechnique);
    EXPECT_EQ(BtlSuper_GetDamage(fighter, 2, 0, 1), 400); // 300, 360, 396 rounded up

    fighter->techCharge = 1.0_r;
    block.chargeScale[0] = 2.0_r;
    // A full charge applies the whole scale of 2, taking 400 to 800.
    EXPECT_EQ(BtlSuper_GetDamage(fighter, 2, 0, 1), 800);
    giveAbility(other, kAbilityTakesOne);
    block.flags[0] |= BtlSuperBlock::kAbilityTakesOne;
    EXPECT_EQ(BtlSuper_GetDamage(fighter, 2, 0, 1), 1);
    giveAbility(fighter, kAbilityDeadlyTechniques);
    block.shots[0] = 3;
    block.extraHits[0] = 0;
    // This fits a million split over three hits. It wins over the 1 above, whose ability and flag
    // are still set.
    EXPECT_EQ(BtlSuper_GetDamage(fighter, 2, 0, 1), 333333);
}

TEST_F(Techniques, SomeCountWhatWasDoneBefore)
{
    fighter->strengthenUses = 2;
    fighter->stackCounter = 10;
    // Both counters stay set for both checks, so the id alone decides between 2300 and 3000.
    block.id[0] = 616;
    EXPECT_EQ(BtlSuper_GetDamage(fighter, 2, 0, 1), 2300);
    block.id[0] = 717;
    EXPECT_EQ(BtlSuper_GetDamage(fighter, 2, 0, 1), 3000);
}

TEST_F(Techniques, KiCostsFollowBalanceAndCharacter)
{
    const struct {
        i32 character, slot;
        i16 id;
        i32 cost;
    } cases[] = {
        {0, 2, 1, 10000},    {56, 2, 355, 80000}, {58, 3, 426, 80000},
        {58, 2, 426, 10000}, {73, 3, 1, 60000},   {64, kUltimate, 1, 10000},
    };
    std::ranges::fill(block.kiCost, 10000);
    for (const auto &technique : cases) {
        setCharacter(fighter, technique.character);
        std::ranges::fill(block.id, technique.id);
        EXPECT_EQ(BtlSuper_GetKiCost(fighter, technique.slot), technique.cost) << technique.character;
    }
    // The last case left character 64 here, whose ultimate cost 10000, so the ability halves it.
    giveAbility(fighter, kAbilityCheapTechniques);
    EXPECT_EQ(BtlSuper_GetKiCost(fighter, kUltimate), 5000);
}

TEST_F(Techniques, RushSequencesHaveOneToFiveSteps)
{
    const struct {
        i8 stored, lastStep;
        i32 count, last;
    } cases[] = {{0, -1, 1, 0}, {3, -1, 3, 2}, {3, 1, 3, 1}, {9, -1, 5, 4}};
    // A stored count is held between 1 and 5. A lastStep of -1 means the end of the sequence,
    // count - 1; otherwise it is taken as it stands, as 1 is with three steps.
    for (const auto &rush : cases) {
        block.stepCount[1] = rush.stored;
        block.lastStep[1] = rush.lastStep;
        EXPECT_EQ(BtlSuper_GetStepCount(fighter, 3), rush.count);
        EXPECT_EQ(BtlSuper_GetLastStep(fighter, 3), rush.last);
    }
}

TEST_F(Techniques, APartnerMayLookLikeHisUser)
{
    BtlMember &member = fighter->members[0];
    member.costume = 6;
    member.gauge.variant = 1;
    block.throwChara[2][0] = 17;
    block.throwCostume[0][2] = 3;
    EXPECT_EQ(BtlSuper_GetThrowChara(fighter, 2), 17);
    EXPECT_EQ(BtlSuper_GetThrowCostume(fighter, 2), 3);
    EXPECT_EQ(BtlSuper_GetThrowVariant(fighter, 2), 0);
    block.flags[0] |= BtlSuperBlock::kPartnerLikeUser;
    EXPECT_EQ(BtlSuper_GetThrowCostume(fighter, 2), 6);
    EXPECT_EQ(BtlSuper_GetThrowVariant(fighter, 2), 1);
    block.throwChara[2][0] = 300; // no fighter
    // The flag is still set, but without a valid partner the user's 6 and 1 must not come through.
    EXPECT_EQ(BtlSuper_GetThrowCostume(fighter, 2), 0);
    EXPECT_EQ(BtlSuper_GetThrowVariant(fighter, 2), 0);
}

TEST_F(Techniques, StandWhereTheStageHasThem)
{
    constexpr i32 kPlaces = 35 * 5, kStage = 36;
    Real table[kPlaces][4]{};
    table[5 + 2][0] = 7.0_r;
    table[5 + 2][3] = 180.0_r;
    Vec4 position{}, rotation{};
    Battle_SetStage(kStage);
    BtlSuper_GetStagePlacement(fighter, 3, 2, &position, &rotation);
    EXPECT_EQ(position.w, Real{}); // there is no table

    fighter->stageTables[1] = reinterpret_cast<u8 *>(table);
    BtlSuper_GetStagePlacement(fighter, 3, 2, &position, &rotation);
    EXPECT_EQ(position.x, 7.0_r);
    EXPECT_EQ(position.w, 1.0_r);
    // Column 3 holds degrees. The result lies one bit below the float nearest to pi, so the bits
    // are compared instead of allowing a tolerance.
    EXPECT_EQ(rotation.y.bits(), 0x40490FDAu);
}

} // namespace
