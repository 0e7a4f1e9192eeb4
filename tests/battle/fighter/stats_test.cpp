/*
 * Checks how the modifiers of a stat group are summed, capped and timed out, and how a level
 * becomes a value. The tests store modifiers through several setters and read the sum with
 * BtlStat_GetMod; BtlStat_Update is what lets the timed ones run down.
 */
#include "battle/fighter/stats.h"

#include "battle/abilities.h"
#include "tests/battle/two_fighters.h"

#include <array>

namespace {

class FighterStats : public TwoFighters {
protected:
    static constexpr i32 kGroup = 2;
};

TEST_F(FighterStats, ModifiersAddUpWithinTheirLimits)
{
    BtlStat_SetBase(fighter, kGroup, 0, 8, 0);
    BtlStat_SetTechniqueMod(fighter, kGroup, 1, 8, 0);
    // As a signed byte 246 is 246 - 256 = -10. It adds to the 8 set before instead of replacing
    // it: 8 + 8 - 10 = 6.
    BtlStat_SetTechniqueMod(fighter, kGroup, 1, 246, 1); // ten less
    EXPECT_EQ(BtlStat_GetMod(fighter, kGroup), 6);

    BtlStat_SetPenalty(fighter, kGroup, 0, -10);
    EXPECT_EQ(BtlStat_GetMod(fighter, kGroup), -4);
    // Max power suspends the penalty of 10 but keeps the rest, so -4 returns to 6.
    BtlChar_SetHeldFlag(fighter, kFlagMaxPower);
    EXPECT_EQ(BtlStat_GetMod(fighter, kGroup), 6);

    BtlStat_SetFrameMod(fighter, kGroup, 100, 1);
    EXPECT_EQ(BtlStat_GetMod(fighter, kGroup), 20);
    fighter->members[0].statLevels[0] = 75;
    EXPECT_EQ(BtlStat_GetKiLevel(fighter), 80);
}

TEST_F(FighterStats, TimedModifiersEndWithTheirSkill)
{
    parameters[0].skills.statKind[0] = parameters[0].skills.statKind[1] = 1;
    fighter->skills.slotOn[0] = fighter->skills.slotOn[1] = 1;
    BtlStat_SetTimed(fighter, kGroup, 0, 5, 0, 1);
    // The last argument counts updates: the 5 is gone after one, the 3 after two.
    BtlStat_SetTimed(fighter, kGroup, 1, 3, 0, 2);
    BtlStat_Update(fighter);
    EXPECT_EQ(BtlStat_GetMod(fighter, kGroup), 3);
    EXPECT_FALSE(fighter->skills.slotOn[0]);
    BtlStat_Update(fighter);
    EXPECT_EQ(BtlStat_GetMod(fighter, kGroup), 0);
}

TEST_F(FighterStats, RageGrowsWithEveryBarOfLostHealth)
{
    giveAbility(fighter, kAbilityRageSpeed);
    fighter->members[0].gauge.health -= 29999;
    EXPECT_EQ(BtlStat_GetMod(fighter, kGroup), 6);
    EXPECT_EQ(BtlStat_GetMod(fighter, 0), 0);
}

TEST_F(FighterStats, CurvesMeetTheirValues)
{
    gBtlStatCurve[3] = {5.0_r, 1.0_r, 0.5_r};
    // 80, 0 and -20 are the curve's own points, and straight lines join them: 20 gives 1 + 4 * 20
    // / 80 = 2, and -10 gives 1 - 0.5 * 10 / 20 = 0.75.
    const std::array<std::pair<i32, Real>, 5> kValues = {
        {{80, 5.0_r}, {20, 2.0_r}, {0, 1.0_r}, {-10, 0.75_r}, {-20, 0.5_r}}};
    for (const auto &[level, value] : kValues)
        EXPECT_EQ(BtlStat_EvalCurve(level, 3), value) << level;
}

} // namespace
