/*
 * Checks the effects' angle, curve and direction functions against values that can be worked out
 * by hand. Each test is independent and needs no scene.
 */
#include "effects/maths.h"

#include "sys/math/matrix.h"

#include <gtest/gtest.h>

#include <numbers>

namespace {

constexpr double kPi = std::numbers::pi;

TEST(EffectMaths, AnglesAreWrapped)
{
    // Angles come back between -pi and pi, however many turns they are off: from 7 pi + 0.01 four
    // turns, 8 pi, are taken away, and from 20 three, which leaves about 1.15.
    constexpr struct {
        double angle, wrapped;
    } kCases[] = {
        {1, 1}, {kPi * 1.5, -kPi / 2}, {-kPi * 1.5, kPi / 2}, {7 * kPi + 0.01, -kPi + 0.01}, {20, 20 - 6 * kPi}};
    for (const auto &c : kCases)
        EXPECT_NEAR(double(EftMath_WrapAngle(Real(c.angle))), c.wrapped, 1e-4) << c.angle;
}

TEST(EffectMaths, CurvesGoThroughTheirPoints)
{
    constexpr Vec4 kPoints[4] = {{0.0_r, 1.0_r, 5.0_r, 1.0_r},
                                 {3.0_r, 2.0_r, 4.0_r, 1.0_r},
                                 {7.0_r, -5.0_r, 4.0_r, 1.0_r},
                                 {9.0_r, 0.0_r, 1.0_r, 1.0_r}};
    const auto expectAt = [](const Vec4 &point, const Vec4 &expected) {
        EXPECT_NEAR(float(point.x), float(expected.x), 1e-4);
        EXPECT_NEAR(float(point.y), float(expected.y), 1e-4);
        EXPECT_NEAR(float(point.z), float(expected.z), 1e-4);
        EXPECT_NEAR(float(point.w), 1, 1e-4);
    };
    Vec4 point;
    // Both splines pass through the points at whole parameters, but the first counts from 0 and
    // the second from -1.
    for (i32 i = 0; i < 3; i++) {
        EftMath_Spline3(&point, kPoints, Real(i));
        expectAt(point, kPoints[i]);
        EftMath_Spline3B(&point, kPoints, Real(i - 1));
        expectAt(point, kPoints[i]);
    }
    // Catmull-Rom runs from the second point to the third and uses the outer two for its slopes.
    // Bezier runs from the first to the last.
    for (i32 end = 0; end < 2; end++) {
        EftMath_CatmullRom(&point, kPoints, Real(end));
        expectAt(point, kPoints[1 + end]);
        EftMath_Bezier(&point, kPoints, Real(end));
        expectAt(point, kPoints[3 * end]);
    }
    Vec4 smooth;
    // With tension, continuity and bias at zero this spline is the Catmull-Rom one.
    EftMath_TcbSpline(&smooth, kPoints, 0.3_r, 0.0_r, 0.0_r, 0.0_r);
    EftMath_CatmullRom(&point, kPoints, 0.3_r);
    expectAt(smooth, point);
}

TEST(EffectMaths, AMatrixTurnsAlongADirection)
{
    constexpr Vec4 kNowhere{}, kAside = {2.0_r, 0.0_r, 0.0_r, 0.0_r}, kAhead = {0.0_r, 0.0_r, 1.0_r, 0.0_r};
    Mtx matrix;
    // A direction without length can't be followed and is refused.
    EXPECT_FALSE(EftMath_MtxFromDir(&matrix, &kNowhere, 0.0_r));
    EXPECT_TRUE(EftMath_MtxFromDir(&matrix, &kAside, 0.0_r));
    Vec4 turned;
    Mtx_MulVec4(&turned, &matrix, &kAhead);
    // The direction has length 2, yet the z axis is turned to x with length 1, so the matrix
    // doesn't scale.
    EXPECT_NEAR(float(turned.x), 1, 1e-5);
}

} // namespace
