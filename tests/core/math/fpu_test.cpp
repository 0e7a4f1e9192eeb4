/*
 * Checks the console's float arithmetic, which works on bit patterns, against slow reference
 * versions and known results. The references compute an exact sum or product in 128-bit integers
 * and then cut it to 24 significant bits, so they share no shortcuts with the tested code. A
 * seeded generator supplies operand pairs near the borders. Later tests switch the rounding rules
 * through environment variables and cover comparison, conversion to integers, roots and the packed
 * matrix product.
 */
#include "core/math/vu0_ops.h"
#include "core/real.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <random>

using namespace console_float;

namespace {

// The rules in plain words: an exact sum or product in 128 bits, then cut.
u32 cut(bool negative, unsigned __int128 value, i32 exponentOfUnit)
{
    // The value counts units of 2 to the power of exponentOfUnit, in biased form. Shifting until
    // the top bit is bit 23 drops the lower bits, which is the cut towards zero. Too large a
    // result becomes the largest finite number, too small a one a zero that keeps its sign.
    const u32 sign = negative ? 0x80000000 : 0;
    // Zero has no top bit, so the second loop below would never end.
    if (value == 0)
        return sign;
    i32 exponent = exponentOfUnit + 23;
    for (; value >> 24; value >>= 1)
        exponent++;
    for (; !(value >> 23); value <<= 1)
        exponent--;
    if (exponent > 254)
        return sign | 0x7F7FFFFF;
    return exponent <= 0 ? sign : sign | static_cast<u32>(exponent) << 23 | (static_cast<u32>(value) & 0x7FFFFF);
}

struct Parts {
    explicit Parts(u32 bits)
        : negative(bits >> 31), exponent(static_cast<i32>(bits >> 23 & 0xFF)), significand((bits & 0x7FFFFF) | 0x800000)
    {
        // Patterns that are infinity or NaN elsewhere count as the largest finite number here.
        if (exponent == 255) {
            exponent = 254;
            significand = 0xFFFFFF;
        }
    }
    bool negative;
    i32 exponent;
    u32 significand;
};

u32 plainSum(u32 a, u32 b)
{
    Parts x(a), y(b);
    // An exponent of zero means zero whatever the fraction holds. Two zeros give a negative zero
    // only if both are negative.
    if (x.exponent == 0 && y.exponent == 0)
        return a & b & 0x80000000;
    if (x.exponent == 0 || y.exponent == 0)
        return x.exponent ? cut(x.negative, x.significand, x.exponent - 23)
                          : cut(y.negative, y.significand, y.exponent - 23);
    if (x.exponent < y.exponent)
        std::swap(x, y);
    // More than 90 places apart, any smaller number changes the larger one in the same way.
    const i32 gap = std::min(x.exponent - y.exponent, 90);
    __int128 sum = static_cast<__int128>(x.significand) << gap;
    sum = x.negative ? -sum : sum;
    sum += y.negative ? -static_cast<i64>(y.significand) : static_cast<i64>(y.significand);
    // Numbers that cancel exactly give a positive zero.
    if (sum == 0)
        return 0;
    return cut(sum < 0, static_cast<unsigned __int128>(sum < 0 ? -sum : sum), x.exponent - gap - 23);
}

u32 plainProduct(u32 a, u32 b)
{
    const Parts x(a), y(b);
    if (x.exponent == 0 || y.exponent == 0)
        return (a ^ b) & 0x80000000;
    // One bias is taken off, and 23 places for each factor. For 1 x 1 the unit is 127 + 127 - 127
    // - 46 = 81, the value is 2 to the 46th, and the cut ends at 81 + 23 + 23 = 127, which is one
    // again.
    return cut(x.negative != y.negative, static_cast<unsigned __int128>(x.significand) * y.significand,
               x.exponent + y.exponent - 127 - 46);
}

// Drops the low bits of a when b has the larger exponent. Two places apart, one bit goes:
// 0xBE800001 beside one becomes 0xBE800000, so the sum is exactly 0.75. From 25 places on only the
// sign is left.
u32 withAddHack(u32 a, u32 b)
{
    const i32 gap = static_cast<i32>(b >> 23 & 0xFF) - static_cast<i32>(a >> 23 & 0xFF);
    return gap >= 25 ? a & 0x80000000 : gap >= 1 ? a & ~((1u << (gap - 1)) - 1) : a;
}

// Pairs that meet the borders: close exponents, far ones, special values, results at either end of the range.
class Patterns {
public:
    u32 next(u32 neighbour)
    {
        const u32 bits = static_cast<u32>(random_());
        switch (random_() % 8) {
        case 0:
            return kSpecial[bits % std::size(kSpecial)] ^ (bits & 0x80000000);
        case 1:
            return bits;
        // Almost the negative of its neighbour, so that nearly everything cancels.
        case 2:
            return neighbour ^ 0x80000000 ^ (bits & 3);
        case 3:
            return (bits & 0x80000000) | (neighbour & 0x7F800000);
        // Half of all draws: an exponent at most 40 steps from the neighbour's, where the
        // alignment of sums matters. The mask keeps an overflow out of the sign.
        default:
            return (bits & 0x807FFFFF) | ((neighbour + ((random_() % 80 - 40) << 23)) & 0x7F800000);
        }
    }

private:
    static constexpr u32 kSpecial[] = {0,          1,          0x007FFFFF, 0x00800000, 0x00800001, 0x3F800000,
                                       0x7F000000, 0x7F7FFFFF, 0x7F800000, 0x7FC00000, 0x7FFFFFFF, 0x3FFFFFFF};
    std::mt19937 random_{7};
};

TEST(Fpu, SumsAndProductsAreTheExactOnesCut)
{
    Patterns patterns;
    u32 a = 0x3F800000;
    for (int i = 0; i < 1000000; i++) {
        const u32 b = patterns.next(a);
        ASSERT_EQ(Port_FastAdd(a, b), plainSum(a, b)) << std::hex << a << " + " << b;
        ASSERT_EQ(add_core(a, b, false), plainSum(a, b)) << std::hex << a << " + " << b;
        // Each operand is trimmed against the other, though only the one with the smaller exponent
        // can change.
        ASSERT_EQ(__addsf3(a, b), plainSum(withAddHack(a, b), withAddHack(b, a))) << std::hex << a << " + " << b;
        ASSERT_EQ(__mulsf3(a, b), plainProduct(a, b)) << std::hex << a << " x " << b;
        ASSERT_EQ(multiply(a, b, false), plainProduct(a, b)) << std::hex << a << " x " << b;
        ASSERT_EQ(__divsf3(a, b), divide(a, b, true)) << std::hex << a << " / " << b;
        ASSERT_EQ(RefVu0_DivBits(a, b), divide(a, b, false)) << std::hex << a << " / " << b;
        // The next operand is drawn relative to this one.
        a = b;
    }
}

// Sets the float rules for one test.
class Modes {
public:
    explicit Modes(const char *name, const char *value = "1") : name_(name)
    {
        setenv(name, value, 1);
        // The modes are read from the environment once and kept, so they must be marked unread
        // after each change, here and when the scope ends.
        gFloatModes = kFloatModesUnread;
    }
    ~Modes()
    {
        unsetenv(name_);
        gFloatModes = kFloatModesUnread;
    }

private:
    const char *name_;
};

TEST(Fpu, OtherRulesOnRequest)
{
    constexpr u32 kOne = 0x3F800000, kThree = 0x40400000, kMinusTiny = 0xB0800000;
    EXPECT_EQ(__addsf3(kOne, 0xBE800001), 0x3F400000u);
    EXPECT_EQ(__addsf3(kOne, kMinusTiny), kOne);
    EXPECT_EQ(RefVu0_AddBits(kOne, kMinusTiny), 0x3F7FFFFFu);
    EXPECT_EQ(__mulsf3(0x3DCCCCCD, kThree), 0x3E999999u);
    // Division rounds to nearest even by default, while the vector unit cuts: the last digit is B
    // here and A below.
    EXPECT_EQ(__divsf3(kOne, kThree), 0x3EAAAAABu);
    EXPECT_EQ(RefVu0_DivBits(kOne, kThree), 0x3EAAAAAAu);
    {
        const Modes modes("KLW_FPU_NOADDHACK", "10");
        EXPECT_EQ(__addsf3(kOne, 0xBE800001), 0x3F3FFFFFu);
        EXPECT_EQ(__addsf3(kOne, kMinusTiny), 0x3F7FFFFFu);
    }
    {
        const Modes modes("KLW_FPU_NEAREST");
        EXPECT_EQ(__mulsf3(0x3DCCCCCD, kThree), 0x3E99999Au);
        // The second number is one and a half steps of the last place, so the tie goes to the even
        // neighbour, two steps up.
        EXPECT_EQ(__addsf3(kOne, 0x34400000), 0x3F800002u);
        EXPECT_EQ(RefVu0_MulBits(0x3DCCCCCD, kThree), 0x3E999999u);
    }
    {
        const Modes modes("KLW_VU_NEAREST");
        EXPECT_EQ(RefVu0_DivBits(kOne, kThree), 0x3EAAAAABu);
        EXPECT_EQ(RefVu0_MulBits(0x3DCCCCCD, kThree), 0x3E99999Au);
    }
    {
        const Modes modes("KLW_VU_ADDHACK");
        EXPECT_EQ(RefVu0_AddBits(kOne, kMinusTiny), kOne);
    }
    // None of these values switches the rule on, whereas "10" above does.
    for (const char *off : {"0", "", "yes"}) {
        const Modes modes("KLW_VU_ADDHACK", off);
        EXPECT_EQ(RefVu0_AddBits(kOne, kMinusTiny), 0x3F7FFFFFu) << off;
    }
}

TEST(Fpu, RoundsToNearestAsTheHostDoes)
{
    const Modes modes("KLW_FPU_NEAREST");
    std::mt19937 random(5);
    for (int i = 0; i < 200000; i++) {
        // Exponents from 96 to 127 keep results clear of overflow and denormals, where the host
        // follows other rules.
        const auto number = [&] { return (static_cast<u32>(random()) & 0x8FFFFFFF) | 0x30000000; };
        const u32 a = number(), b = number();
        const float x = std::bit_cast<float>(a), y = std::bit_cast<float>(b);
        ASSERT_EQ(add_core(a, b, true), std::bit_cast<u32>(x + y)) << std::hex << a << " + " << b;
        ASSERT_EQ(__mulsf3(a, b), std::bit_cast<u32>(x * y)) << std::hex << a << " x " << b;
        ASSERT_EQ(divide(a, b, true), std::bit_cast<u32>(x / y)) << std::hex << a << " / " << b;
    }
}

TEST(Fpu, DivisionByZeroSaturates)
{
    EXPECT_EQ(__divsf3(0x3F800000, 0), 0x7F7FFFFFu);
    EXPECT_EQ(__divsf3(0x80000000, 0), 0xFF7FFFFFu);
    EXPECT_EQ(__divsf3(0, 0), 0x7F7FFFFFu);
    EXPECT_EQ(__divsf3(0x80000000, 0x3F800000), 0x80000000u);
}

TEST(Fpu, OrdersPatternsAsTheyStand)
{
    const u32 ascending[] = {0xFF800000, 0xFF7FFFFF, 0xBF800000, 0x80000001, 0,         0x00000001,
                             0x00800000, 0x3F800000, 0x7F7FFFFF, 0x7F800000, 0x7FC00000};
    for (const u32 &a : ascending) {
        // References are needed here: the expected order comes from the positions of both elements
        // in the array.
        for (const u32 &b : ascending)
            EXPECT_EQ(__ltsf2(a, b), (&a > &b) - (&a < &b)) << std::hex << a << ", " << b;
    }
    EXPECT_TRUE(-0.0_r == 0.0_r);
    EXPECT_FALSE(-0.0_r < 0.0_r);
}

TEST(Fpu, Integers)
{
    struct Case {
        u32 bits;
        i32 asSigned;
        u32 asUnsigned;
    };
    const Case cases[] = {
        {0xBFC00000, -1, 0xFFFFFFFF},
        {0x3F7D70A4, 0, 0},
        {0x00000001, 0, 0},
        {0x4F32D05E, INT32_MAX, 0xB2D05E00}, // 3.0e9
        {0xCF32D05E, INT32_MIN, 0x80000000},
        {0x4F000000, INT32_MAX, 0x80000000},
        {0x4F9502F9, INT32_MAX, 0xFFFFFFFF},
        {0x7F800000, INT32_MAX, 0xFFFFFFFF},
        {0xFFC00000, INT32_MIN, 0x80000000},
        {0x4EFFFFFF, 0x7FFFFF80, 0x7FFFFF80},
    };
    for (const Case &c : cases) {
        EXPECT_EQ(__fixsfsi(c.bits), c.asSigned) << std::hex << c.bits;
        EXPECT_EQ(__fixunssfsi(c.bits), c.asUnsigned) << std::hex << c.bits;
    }
    // Above 2 to the 24th only even numbers fit, and the odd ones are cut towards zero: -16777219
    // becomes -16777218.
    EXPECT_EQ(Real(16777217).bits(), 0x4B800000u);
    EXPECT_EQ(Real(-16777219).bits(), 0xCB800001u);
    EXPECT_EQ(Real(INT32_MIN).bits(), 0xCF000000u);
    EXPECT_EQ(Real(0).bits(), 0u);
    EXPECT_EQ(Real(0xFFFFFFFFu).bits(), 0x4F7FFFFFu);
    // Four of the bits are fraction: 24 / 16 = 1.5.
    EXPECT_EQ(RefVu0_ItofBits(24, 4), 0x3FC00000u);
}

TEST(VectorUnit, RootsAreCutAndIgnoreTheSign)
{
    // Minus four gives two, a denormal gives zero, and 0x7F800000 is taken as 2 to the 128th,
    // whose root is 2 to the 64th.
    const u32 cases[][2] = {{0x40000000, 0x3FB504F3}, {0x3F000000, 0x3F3504F3}, {0xC0800000, 0x40000000},
                            {0x80000000, 0},          {0x007FFFFF, 0},          {0x7F800000, 0x5F800000}};
    for (const auto &[x, root] : cases)
        EXPECT_EQ(RefVu0_SqrtBits(x), root) << std::hex << x;

    std::mt19937 random(3);
    for (int i = 0; i < 100000; i++) {
        const u32 x = (static_cast<u32>(random()) & 0x7FFFFFFF) | 0x00800000;
        const u32 root = RefVu0_SqrtBits(x);
        const u64 significand = (root & 0x7FFFFF) | 0x800000;
        const u64 radicand = u64{(x & 0x7FFFFF) | 0x800000} << (x & 0x00800000 ? 23 : 24);
        // A root that is cut is the largest significand whose square still fits, so the next one
        // up must be too large.
        ASSERT_LE(significand * significand, radicand) << std::hex << x;
        ASSERT_GT((significand + 1) * (significand + 1), radicand) << std::hex << x;
    }
}

TEST(VectorUnit, PackedMatrixProductEqualsTheChain)
{
    std::mt19937 random(11);
    int packed = 0;
    constexpr int kTimes = 100000;
    for (int i = 0; i < kTimes; i++) {
        u32 in[20], out[4] = {1, 2, 3, 4};
        for (u32 &value : in) {
            const u32 bits = static_cast<u32>(random());
            value = bits % 5 == 0 ? bits & 0x80000000 : (bits & 0x807FFFFF) | (127 - 16 + random() % 32) << 23;
        }
        // Now and then an arbitrary pattern gives the packed version something it may decline. It
        // must then leave the output as it was.
        if (i % 16 == 0)
            in[random() % 20] = static_cast<u32>(random());
        if (!Port_FastMtxApply(in, in + 16, out)) {
            ASSERT_EQ(out[0], 1u);
            continue;
        }
        packed++;
        for (int lane = 0; lane < 4; lane++) {
            u32 sum = Port_FastMul(in[lane], in[16]);
            // Every addition cuts its result, so the rows must be added in this order to match bit
            // for bit.
            for (int row = 1; row < 4; row++)
                sum = Port_FastAdd(sum, Port_FastMul(in[4 * row + lane], in[16 + row]));
            ASSERT_EQ(out[lane], sum);
        }
    }
    // Declined inputs skip the comparison, so without this a version that declined everything
    // would pass.
    EXPECT_GT(packed, kTimes * 3 / 4);
}

} // namespace
