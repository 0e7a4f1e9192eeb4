/*
 * Tests the math library in two ways: exact bit patterns for special arguments, and error limits
 * against the host's double functions over whole ranges. The tables hold function pointers, so a
 * single loop serves many functions, and a failure names its case. Results outside the range or
 * domain mostly come back as the largest finite number instead of infinity or NaN, which the
 * tables pin down bit by bit. The last tests cover scaling and the conversion of doubles to
 * integers.
 */
#include "core/math/library.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

TEST(MathLibrary, SpecialValues)
{
    struct Case {
        Real (*function)(Real);
        u32 x, result;
    };
    const Case cases[] = {
        {Port_sinf, 0x7F800000, 0},
        {Port_cosf, 0x7F800000, 0},
        {Port_tanf, 0xFFC00000, 0},
        {Port_acosf, 0x3F800000, 0},
        {Port_acosf, 0xBF800000, 0x40490FDB},
        {Port_acosf, 0x40000000, 0x7F7FFFFF},
        {Port_asinf, 0xBFC00000, 0x7F7FFFFF},
        {Port_acosf, 0x00000001, 0x3FC90FDB},
        {Port_atanf, 0x7F800000, 0x3FC90FDB},
        {Port_atanf, 0xFF800001, 0xFF7FFFFF},
        {Port_sqrtf, 0xBF800000, 0x7F7FFFFF},
        {Port_sqrtf, 0x40000000, 0x3FB504F3},
        {Port_sqrtf, 0x80000000, 0x80000000},
        {Port_sqrtf, 0x7F800000, 0x7F7FFFFF},
        {Port_sqrtf, 0xFF800000, 0},
        {Port_sqrtf, 0x00000001, 0x1A3504F3},
        {Port_floorf, 0xBF000000, 0xBF800000},
        {Port_floorf, 0x80000000, 0x80000000},
        {Port_floorf, 0x3F7FFFFF, 0},
        {Port_floorf, 0xC0200000, 0xC0400000},
        {Port_floorf, 0x7F800000, 0x7F7FFFFF},
    };
    for (const Case &c : cases)
        EXPECT_EQ(c.function(Real::fromBits(c.x)).bits(), c.result) << std::hex << c.x << " in case " << &c - cases;
}

TEST(MathLibrary, SpecialPairs)
{
    struct Case {
        Real (*function)(Real, Real);
        u32 first, second, result;
    };
    constexpr u32 kInfinity = 0x7F800000, kSign = 0x80000000, kOne = 0x3F800000, kHuge = 0x7149F2CA;
    const Case cases[] = {
        {Port_atan2f, 0, 0xC0000000, 0x40490FDA},
        {Port_atan2f, kSign, 0xC0000000, 0xC0490FDA},
        {Port_atan2f, kSign, 0x40000000, kSign},
        {Port_atan2f, 0xC0000000, 0, 0xBFC90FDA},
        {Port_atan2f, kInfinity | kSign, kInfinity | kSign, 0xC016CBE4},
        {Port_atan2f, kOne, kInfinity | kSign, 0x40490FDA},
        {Port_atan2f, kHuge, 0x00800000, 0x3FC90FDB},
        {Port_powf, 0x3F000000, kHuge, 0},
        {Port_powf, 0x3F000000, kHuge | kSign, kInfinity},
        {Port_powf, 0xC0000000, 0x40400000, 0xC1000000},
        {Port_powf, 0xC0000000, 0x3FC00000, 0x7F7FFFFF},
        {Port_powf, 0x40000000, 0x43160000, 0x7F7FFFFF},
        {Port_powf, 0xC0000000, 0xC3170000, kSign},
        {Port_powf, 0x7FC00000, 0, kOne},
        {Port_powf, 0, 0xBF800000, 0x7F7FFFFF},
    };
    for (const Case &c : cases)
        EXPECT_EQ(c.function(Real::fromBits(c.first), Real::fromBits(c.second)).bits(), c.result)
            << std::hex << c.first << ", " << c.second << " in case " << &c - cases;
}

// A wrong coefficient or a misplaced bracket shows as an error far above what cutting every step costs.
TEST(MathLibrary, AgreesWithExactFunctions)
{
    struct Case {
        const char *name;
        Real (*function)(Real);
        double (*exact)(double);
        double from, to, error;
    };
    const Case cases[] = {
        {"sin", Port_sinf, std::sin, -200, 200, 1e-6},   {"sin, large", Port_sinf, std::sin, 202, 1e6, 3e-6},
        {"cos", Port_cosf, std::cos, -200, 200, 1e-6},   {"cos, large", Port_cosf, std::cos, -1e9, -202, 3e-6},
        {"tan", Port_tanf, std::tan, -0.78, 0.78, 3e-7}, {"tan, wide", Port_tanf, std::tan, 1.7, 4.6, 1e-5},
        {"atan", Port_atanf, std::atan, -8, 8, 5e-7},    {"asin", Port_asinf, std::asin, -1, 1, 5e-7},
        {"acos", Port_acosf, std::acos, -1, 1, 1e-6},    {"exp", Port_expf, std::exp, -20, 1, 1e-7},
        {"log", Port_logf, std::log, 0.1, 10, 2e-7},
    };
    for (const Case &c : cases) {
        for (int i = 0; i <= 5000; i++) {
            const Real x = Real(c.from + (c.to - c.from) * i / 5000);
            // Uses the argument after its conversion to single, so the loss in that step does not
            // count as an error of the function.
            const double exact = c.exact(static_cast<double>(x));
            // The limit is absolute for results up to one and relative above that; otherwise the
            // large tangents could not meet it.
            ASSERT_NEAR(static_cast<double>(c.function(x)), exact, c.error * std::max(1.0, std::abs(exact)))
                << c.name << " of " << static_cast<double>(x);
        }
    }
}

TEST(MathLibrary, PowersAgreeWithExactOnes)
{
    for (double y : {-7.3, -0.5, 0.25, 1.7, 10.0}) {
        // Steps by a factor, so small and large bases are covered evenly. Dividing by the exact
        // power makes the limit relative.
        for (double x = 0.01; x < 50; x *= 1.07) {
            const Real single = Port_powf(Real(x), Real(y));
            const double exact = std::pow(static_cast<float>(x), static_cast<float>(y));
            EXPECT_NEAR(static_cast<double>(single) / exact, 1, 4e-6) << x << " to the power of " << y;
            EXPECT_DOUBLE_EQ(Port_pow(x, y), std::pow(x, y));
        }
    }
    EXPECT_EQ(Port_pow(-2, 3), -8);
    EXPECT_EQ(Port_pow(10, -2), 0.01);
    // The smallest double above zero must survive, and one power beyond the largest exponent must
    // become infinity.
    EXPECT_EQ(Port_pow(2, -1074), 0x1p-1074);
    EXPECT_EQ(Port_pow(2, 1024), HUGE_VAL);
    EXPECT_EQ(Port_pow(0, 0), 1);
    EXPECT_TRUE(std::isnan(Port_pow(-2, 0.5)));
}

TEST(MathLibrary, ScalesByPowersOfTwo)
{
    struct Case {
        u32 x;
        i32 exponent;
        u32 result;
    };
    const Case cases[] = {
        {0x3FC00000, 3, 0x41400000},         {0xBFC00000, 200, 0xFF7FFFFF}, {0xBFC00000, -127, 0x80000000},
        {0x3FC00000, INT32_MAX, 0x7F7FFFFF}, {0x80000000, 5, 0x80000000},   {0x7F800000, -3, 0x7F7FFFFF},
    };
    for (const Case &c : cases)
        EXPECT_EQ(Port_scalbnf(Real::fromBits(c.x), c.exponent).bits(), c.result) << std::hex << c.x;
}

TEST(MathLibrary, DoublesBecomeIntegers)
{
    EXPECT_EQ(__fixdfsi(-7.9), -7);
    EXPECT_EQ(__fixdfsi(-2147483648.5), INT32_MIN);
    // Too large a double and NaN both give the lowest integer, unlike the single version, which
    // saturates by sign.
    EXPECT_EQ(__fixdfsi(2147483648.0), INT32_MIN);
    EXPECT_EQ(__fixdfsi(NAN), INT32_MIN);
    // The unsigned version keeps the low 32 bits: 2 to the 32nd plus one leaves 1, and -1 leaves
    // all bits set.
    EXPECT_EQ(__fixunsdfsi(4294967297.5), 1u);
    EXPECT_EQ(__fixunsdfsi(-1.0), 0xFFFFFFFF);
}

} // namespace
