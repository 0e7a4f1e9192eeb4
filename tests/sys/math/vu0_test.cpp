/*
 * Checks the vector unit's operations, the integer vectors and the scalar game maths. The
 * operations work on registers in the global gRefVu0, so a test first loads what it reads, and the
 * order of its calls matters because the accumulator and the status carry over. The integer and
 * scalar tests call plain functions, but the random numbers also keep their state in a global
 * register.
 */
#include "sys/math/vu0.h"

#include "sys/math/game_math.h"
#include "sys/math/int_vector.h"
#include "tests/sys/math/values.h"

#include <cmath>

namespace {

// A bit for each lane, from x as 8 down to w as 1; 14 is therefore x, y and z.
constexpr u32 kAll = 15;

TEST(Vu0, SinesHaveTheConsolesBits)
{
    // Angle, sine and cosine as bits. At 0x3F490FDB the sine and cosine are two units apart in the
    // last place, so a result that is merely close doesn't pass.
    const u32 cases[][3] = {
        {0, 0, 0x3F800000},
        {0x80000000, 0, 0x3F800000},
        {0x3FC90FDB, 0x3F800000, 0},
        {0x40490FDB, 0, 0xBF800000},
        {0x3F490FDB, 0x3F3504F4, 0x3F3504F2},
        {0x3F800000, 0x3F576AA5, 0x3F0A513F},
        {0xBF800000, 0xBF576AA5, 0x3F0A513F},
    };
    for (const auto &[angle, sine, cosine] : cases) {
        Vu0_SinCos(Real::fromBits(angle));
        EXPECT_EQ(gRefVu0.vf[12].x.bits(), sine) << std::hex << angle;
        EXPECT_EQ(gRefVu0.vf[12].y.bits(), cosine) << std::hex << angle;
    }
}

TEST(Vu0, StatusTellsZerosAndSigns)
{
    // The low bits describe the latest operation. The same bits shifted up by kSticky gather what
    // has occurred since status was cleared.
    constexpr u32 kZero = 1, kSign = 2, kSticky = 6;
    gRefVu0.vf[4] = vec(1, -2, 0, 5);
    gRefVu0.vf[5] = vec(1, 1, -0.0, 1);

    gRefVu0.status = 0;
    // Only x is computed: 1 - 1 sets the zero flag, although register 0 is the target and keeps
    // its constant (0, 0, 0, 1).
    op_vsub(8, 0, 4, 5);
    EXPECT_EQ(gRefVu0.status, kZero | kZero << kSticky);
    EXPECT_EQ(gRefVu0.vf[0], vec(0, 0, 0, 1));
    op_vadd(4, 6, 4, 5);
    // y gives -2 + 1 = -1, so the sign replaces the zero below while the zero stays in the sticky
    // bits.
    EXPECT_EQ(gRefVu0.status, kSign | (kZero | kSign) << kSticky);
    EXPECT_EQ(gRefVu0.vf[6].y, -1.0_r);

    gRefVu0.status = 0;
    op_vmulbc(2, 6, 5, 5, 0); // -0 is both
    EXPECT_EQ(gRefVu0.status, (kZero | kSign) | (kZero | kSign) << kSticky);
}

TEST(Vu0, MultiplyAndAdd)
{
    gRefVu0.vf[4] = vec(1, 2, 3, 4);
    gRefVu0.vf[5] = vec(10, 20, 30, 40);
    gRefVu0.q = 0.5_r;
    // The last argument picks the lane of the second operand that multiplies all lanes. The
    // accumulator becomes vf4 * 20, then gains vf4 * 10.
    op_vmulabc(kAll, 4, 5, 1);
    op_vmaddabc(kAll, 4, 5, 0);
    // Adds vf4 * 4 to the accumulator's value without changing it, so z is 90 + 3 * 4 = 102.
    op_vmaddbc(14, 6, 4, 4, 3);
    EXPECT_EQ(gRefVu0.acc, vec(30, 60, 90, 120));
    EXPECT_EQ(gRefVu0.vf[6].z, 102.0_r);
    op_vmulq(kAll, 7, 5);
    // Touches only w: 40 * 0.5 = 20, plus the 3 in z of vf4.
    op_vaddbc(1, 7, 7, 4, 2);
    EXPECT_EQ(gRefVu0.vf[7], vec(5, 10, 15, 23));
}

TEST(Vu0, Conversions)
{
    gRefVu0.vf[4] = {0.0625_r, 0.0624999_r, -2.5_r, 134217728.0_r};
    op_vftoi(kAll, 5, 4);
    // The converted integers lie in the Real lanes as raw bits, so they must be read as bits and
    // not as numbers.
    const auto lane = [](Real value) { return static_cast<i32>(value.bits()); };
    EXPECT_EQ(lane(gRefVu0.vf[5].x), 1);
    EXPECT_EQ(lane(gRefVu0.vf[5].y), 0);
    EXPECT_EQ(lane(gRefVu0.vf[5].z), -40);
    EXPECT_EQ(lane(gRefVu0.vf[5].w), INT32_MAX);
    itof(6, 5, 5, 4);
    EXPECT_EQ(gRefVu0.vf[5].z, -2.5_r);

    // The integer register has 16 bits, and its sign is extended when it moves to a lane.
    gRefVu0.vi[1] = INT16_MIN;
    op_vmfir(1, 5, 1);
    EXPECT_EQ(gRefVu0.vf[5].w.bits(), 0xFFFF8000u);
}

TEST(IntVector, DrawingRange)
{
    struct Case {
        IVec4 point;
        i32 inRange;
    };
    // 16 and 65535 are inside, 0 and 65536 outside. A w of 0 rules a point out, while a negative z
    // does not.
    const Case cases[] = {
        {{16, 16, 0, 1}, 1},    {{0, 16, 0, 1}, 0},     {{16, 16, 0, 0}, 0},
        {{65535, 16, 0, 1}, 1}, {{16, 65536, 0, 1}, 0}, {{16, 16, -5, 1}, 1},
    };
    for (const Case &c : cases) {
        const IVec4 inside = {100, 100, 0, 1};
        EXPECT_EQ(IVec4_InGsRange(&c.point), c.inRange) << &c - cases;
        // Three points are good, so the fourth alone decides.
        EXPECT_EQ(IVec4_InGsRange4(&inside, &inside, &inside, &c.point), c.inRange) << &c - cases;
    }
}

TEST(IntVector, DivisionAndClampKeepTheConsolesAnswers)
{
    const IVec4 a = {-7, INT32_MIN, 7, 9};
    IVec4 out = {1, 2, 3, 4};
    // Dividing by zero leaves the target as it was.
    IVec4_Div(&out, &a, 0);
    EXPECT_EQ(out, (IVec4{1, 2, 3, 4}));
    IVec3_Div(&out, &a, 2);
    EXPECT_EQ(out, (IVec4{-3, INT32_MIN / 2, 3, 4}));
    // The true quotient, 2^31, doesn't fit an i32; the answer stays INT32_MIN instead of trapping
    // on the host.
    IVec4_Div(&out, &a, -1);
    EXPECT_EQ(out.y, INT32_MIN);

    const IVec4 lo = {0, 0, 8, 0}, hi = {5, 5, 2, 5};
    IVec4_Clamp(&out, &a, &lo, &hi);
    // With crossed bounds the lower one wins here (7 becomes 8), unlike in Vec4_Clamp.
    EXPECT_EQ(out, (IVec4{0, 0, 8, 5}));
}

TEST(GameMath, RandomRegister)
{
    gPortVu0R = Real::fromBits(0x3F800000);
    EXPECT_EQ(Rand_Float01(), 0.0_r);
    gPortVu0R = Real::fromBits(0x3F800001);
    Rand_Float01();
    EXPECT_EQ(gPortVu0R.bits(), 0x3F804210u);
    gPortVu0R = Real::fromBits(0x3FC00000);
    // The register steps first, and its new value less 1 is the result: 0x3F802108 is about
    // 1.001008, which gives 0.001008.
    EXPECT_EQ(Rand_Float01().bits(), 0x3A842000u);
    EXPECT_EQ(gPortVu0R.bits(), 0x3F802108u);
    Rand_SeedFloat(1.5_r);
    EXPECT_EQ(gPortVu0R.bits(), 0x3FC00000u);
}

TEST(GameMath, WrapsAngles)
{
    constexpr Real kPi = 3.14159265_r;
    struct Case {
        double angle, wrapped;
    };
    const Case cases[] = {{0, 0}, {4, 4 - 2 * M_PI}, {-4, 2 * M_PI - 4}, {100, 100 - 32 * M_PI}};
    for (const Case &c : cases)
        EXPECT_NEAR(static_cast<double>(Mathf_WrapAngle(Real(c.angle), kPi)), c.wrapped, 1e-3) << c.angle;
    // An infinity, a NaN and the largest negative number by IEEE's reading. Neighbouring floats of
    // that size are much further apart than a turn, so only the range is checked.
    for (u32 bits : {0x7F800000u, 0xFFFFFFFFu, 0xFF7FFFFFu}) {
        const Real wrapped = Mathf_WrapAngle(Real::fromBits(bits), kPi);
        EXPECT_LE(wrapped, kPi);
        EXPECT_GE(wrapped, -kPi);
    }
}

TEST(GameMath, FastSine)
{
    for (double angle : {-2.0, -0.5, 0.0, 1.0, 8.0})
        EXPECT_NEAR(static_cast<double>(Mathf_SinFast(Real(angle))), std::sin(angle), 1e-4) << angle;
    // The sign of the operand is ignored.
    EXPECT_EQ(Mathf_Sqrt(-4.0_r), 2.0_r);
}

} // namespace
