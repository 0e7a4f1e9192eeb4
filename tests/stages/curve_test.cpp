/*
 * Builds curves from three points of distance and strength and reads the resulting table, in which
 * strengths of 0 to 255 become 0 to 1.
 */
#include "stages/curve.h"

#include <gtest/gtest.h>

namespace {

struct Table {
    // Both lists need three values, since they are read by index without a check.
    Table(std::initializer_list<i32> distances, std::initializer_list<i32> strengths)
    {
        StgCurve curve{};
        for (u32 i = 0; i < 3; i++)
            curve.points[i].position = {Real(distances.begin()[i]), 0.0_r, Real(strengths.begin()[i]), 1.0_r};
        StgCurve_Build(&curve, entries);
    }
    float at(u32 i) const { return static_cast<float>(entries[i]); }

    Real entries[kCurveEntries];
};

TEST(StageCurve, GoesThroughItsPoints)
{
    const Table fog({0, 222, 255}, {0, 23, 255});
    EXPECT_EQ(fog.at(0), 0);
    EXPECT_FLOAT_EQ(fog.at(222), 23.f / 255);
    EXPECT_FLOAT_EQ(fog.at(223), 23.f / 255); // both parts hold the point between them
    EXPECT_FLOAT_EQ(fog.at(255), 1);
    for (u32 i = 224; i < 255; i++)
        EXPECT_GE(fog.at(i + 1), fog.at(i));

    const Table late({100, 150, 200}, {255, 128, 51});
    // Before the first point the table holds 0, but after the last it keeps that point's strength:
    // 51 / 255 = 0.2.
    EXPECT_EQ(late.at(99), 0);
    EXPECT_FLOAT_EQ(late.at(100), 1);
    EXPECT_FLOAT_EQ(late.at(202), 0.2f);
    EXPECT_FLOAT_EQ(late.at(255), 0.2f);

    // Two points at one place: the second one counts.
    EXPECT_FLOAT_EQ(Table({0, 255, 255}, {51, 51, 255}).at(255), 1);
}

} // namespace
