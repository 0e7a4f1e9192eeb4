/*
 * Checks small arithmetic helpers for angles, gradual change and rounding.
 */
#include "battle/fighter/util.h"

#include "actions/units.h"

#include <gtest/gtest.h>

namespace {

TEST(BattleNumbers, AnglesWrapByOneTurn)
{
    EXPECT_NEAR(float(BtlUtil_WrapAngle(7.0_r)), 0.7168, 1e-4);
    // Just one turn is taken off, 14 - 6.2832 = 7.7168, so a caller must pass an angle that a
    // single turn brings into range.
    EXPECT_NEAR(float(BtlUtil_WrapAngle(14.0_r)), 7.7168, 1e-4);
    EXPECT_NEAR(float(BtlUtil_WrapAngle(-4.0_r)), 2.2832, 1e-4);
    EXPECT_EQ(BtlUtil_WrapAngle(kPi), kPi);
}

TEST(BattleNumbers, SectorsAreQuarters)
{
    const Real kQuarter = kPi / 2.0_r;
    EXPECT_EQ(BtlUtil_AngleToSector(0.0_r), 0);
    EXPECT_EQ(BtlUtil_AngleToSector(kPi), 1);
    // Both signs of a half turn fall into the same sector.
    EXPECT_EQ(BtlUtil_AngleToSector(-kPi), 1);
    EXPECT_EQ(BtlUtil_AngleToSector(-kQuarter), 2);
    EXPECT_EQ(BtlUtil_AngleToSector(kQuarter), 3);
}

TEST(BattleNumbers, ApproachStopsAtTheTarget)
{
    // The target decides the direction, whatever the sign of the step: 10 towards 0 by 3 gives 7.
    // An overshoot stops at the target, as 8 + 3 = 11 becomes 10.
    const i32 cases[][4] = {{0, 10, 3, 3}, {8, 10, 3, 10}, {10, 0, 3, 7}, {2, 0, -3, 0}};
    for (const auto &[value, target, step, expected] : cases) {
        EXPECT_EQ(BtlUtil_Approach(value, target, step), expected);
        EXPECT_EQ(BtlUtil_ApproachF(Real(value), Real(target), Real(step)), Real(expected));
    }
}

TEST(BattleNumbers, RoundingUpKeepsMultiples)
{
    EXPECT_EQ(BtlUtil_RoundUp(10, 4), 12);
    EXPECT_EQ(BtlUtil_RoundUp(12, 4), 12);
}

} // namespace
