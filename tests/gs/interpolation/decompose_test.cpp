/*
 * Checks the matrix arithmetic behind pictures between two ticks against results that can be
 * worked out by hand. Cameras are blended from two sets of parameters into a matrix, which is then
 * taken apart again to see whether position, rotation and depth lie where they should. The inverse
 * and the blend of bones are tested on their own, with small matrices.
 */
#include "gs/interpolation/decompose.h"

#include <gmock/gmock.h>

#include <cmath>
#include <cstring>
#include <numbers>

using testing::DoubleNear;
using testing::Pointwise;

namespace {

constexpr GsCameraParams kFrom = {{10, 20, -30}, {0, 0, 0, 1}, 400, -380, 2048, 2040, 5, 4e6, 0.5};
// A quaternion holds half the angle, so this camera is turned by 0.8 radians about y.
const GsCameraParams kTo = {{12, 18, -25}, {0, std::sin(0.4), 0, std::cos(0.4)}, 420, -390, 2048, 2040, 6, 5e6, 0.7};

TEST(CameraBlend, GivesCamerasThatCanBeTakenApartAgain)
{
    for (const double t : {0.0, 0.25, 0.5, 1.0}) {
        double matrix[16];
        GsCameraParams between;
        ASSERT_TRUE(GsCamera_Blend(kFrom, kTo, t, matrix));
        ASSERT_TRUE(GsCamera_Extract(matrix, &between));
        EXPECT_NEAR(between.position[2], -30 + 5 * t, 1e-6);
        // The angle has to grow evenly: at t = 0.25 this is sin(0.1) = 0.0998, while mixing the
        // components would give 0.0974.
        EXPECT_NEAR(between.rotation[1], std::sin(0.4 * t), 1e-9);
        EXPECT_NEAR(between.fy, -380 - 10 * t, 1e-6);
        EXPECT_NEAR(between.dz, 4e6 + 1e6 * t, 1e-3);

        double centre[3];
        ASSERT_TRUE(interp_camera_centre(matrix, centre));
        EXPECT_THAT(centre, Pointwise(DoubleNear(1e-6), between.position));
    }
}

TEST(CameraBlend, ARotationHasTwoQuaternions)
{
    // Negating all four parts leaves the rotation as it was, so the blend must not travel the long
    // way round between them.
    GsCameraParams same = kTo;
    for (double &part : same.rotation)
        part = -part;
    double matrix[16], expected[16];
    ASSERT_TRUE(GsCamera_Blend(kTo, same, 0.3, matrix));
    ASSERT_TRUE(GsCamera_Blend(kTo, kTo, 0.3, expected));
    EXPECT_THAT(matrix, Pointwise(DoubleNear(1e-6), expected));
}

TEST(CameraExtract, RefusesWhatNoCameraDoes)
{
    double camera[16];
    GsCameraParams params;
    ASSERT_TRUE(GsCamera_Blend(kFrom, kTo, 0, camera));
    struct Case {
        i32 element;
        double value;
    };
    constexpr Case kCases[] = {
        {1, 1.0},       // a skew between the axes
        {2, 100},       // depth that isn't measured along the view
        {12, INFINITY}, //
        {15, NAN},      //
    };
    for (const auto [element, value] : kCases) {
        double broken[16];
        // A fresh copy for each case, so that one wrong element alone has to cause the refusal.
        std::memcpy(broken, camera, sizeof broken);
        broken[element] = value;
        EXPECT_FALSE(GsCamera_Extract(broken, &params)) << element;
    }
    const double nothing[16] = {};
    EXPECT_FALSE(GsCamera_Extract(nothing, &params));
}

TEST(Inverse, NeedsPivotsFromOtherRows)
{
    // The first pivot is 0, and so is the third once the first two rows are swapped. Elimination
    // without row swaps would divide by zero.
    const double m[16] = {0, 2, 0, 0, 3, 0, 0, 0, 0, 0, 0, 1, 0, 0, 5, 7};
    double inverse[16], product[16];
    ASSERT_TRUE(interp_inverse_d(m, inverse));
    interp_mul_d(m, inverse, product);
    const double identity[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    EXPECT_THAT(product, Pointwise(DoubleNear(1e-12), identity));
    // The third row is the sum of the first two, so there is no inverse.
    const double flat[16] = {1, 0, 0, 0, 0, 1, 0, 0, 1, 1, 0, 0, 0, 0, 0, 1};
    EXPECT_FALSE(interp_inverse_d(flat, inverse));
}

TEST(BoneBlend, KeepsItsSizeWhileItTurns)
{
    constexpr float kFacing[16] = {2, 0, 0, 0, 0, 2, 0, 0, 0, 0, 2, 0, 10, 0, 0, 1};
    constexpr float kTurned[16] = {0, 2, 0, 0, -2, 0, 0, 0, 0, 0, 2, 0, 0, 10, 0, 1};
    float bone[16];
    interp_bone(kFacing, kTurned, 0.5f, false, bone);
    // Half of a quarter turn at size 2 gives 2 * cos(45°) = 1.414. Averaging the elements would
    // give 1 and shrink the bone.
    EXPECT_FLOAT_EQ(bone[0], std::numbers::sqrt2_v<float>);
    EXPECT_FLOAT_EQ(bone[1], std::numbers::sqrt2_v<float>);
    EXPECT_FLOAT_EQ(bone[12], 5); // places go straight

    interp_bone(kFacing, kTurned, 0.5f, true, bone);
    EXPECT_FLOAT_EQ(bone[12], 5 * std::numbers::sqrt2_v<float>); // round the camera
}

} // namespace
