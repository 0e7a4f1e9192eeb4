/*
 * Does the console's float arithmetic with integers on bit patterns. Operands with exponent 255
 * become the largest number and those with exponent 0 count as zero. The operations then form a
 * 64-bit result whose lowest bit marks lost ones, and pack cuts or rounds it to a float. Modes
 * from the environment choose the rounding and whether the FPU's trimming precedes an addition.
 * The functions with leading underscores bear the names that compilers call for conversions
 * without a float unit.
 */
#include "core/math/fpu.h"

#include "core/math/vu0_ops.h"

#include <algorithm>
#include <cstdlib>

using namespace console_float;

u8 gFloatModes = kFloatModesUnread;

namespace {

u32 withoutInfinity(u32 a)
{
    return exponent(a) == 255 ? (a & kSign) | kLargest : a;
}

// value's top bit has the weight of `exponent` when it is bit 63.
u32 pack(u32 sign, i32 exponent, u64 value, bool nearest)
{
    // value must not be 0, as a shift by 64 is undefined. The callers return zero results before
    // they come here.
    const int zeros = std::countl_zero(value);
    value <<= zeros;
    exponent -= zeros;

    u32 significand = static_cast<u32>(value >> 40);
    const u64 rest = value << 24;
    constexpr u64 kHalf = u64{1} << 63;
    // Rounds to nearest, ties to even. If the carry runs through all 24 bits, the masked fraction
    // is 0 and the exponent goes up by one.
    if (nearest && (rest > kHalf || (rest == kHalf && significand & 1)) && ++significand == 0x1000000)
        exponent++;

    if (exponent > 254)
        return sign | kLargest;
    if (exponent <= 0)
        return sign;
    return sign | static_cast<u32>(exponent) << 23 | (significand & 0x7FFFFF);
}

// The FPU drops all but one of the smaller operand's bits below the larger one's last bit.
u32 applyAddHack(u32 a, u32 otherExponent)
{
    const i32 gap = static_cast<i32>(otherExponent) - static_cast<i32>(exponent(a));
    if (gap >= 25)
        return a & kSign;
    // A gap of 5 clears the lowest 4 bits. A gap of 1 or less, negative ones included, changes
    // nothing, so the larger operand passes as it is.
    return gap > 1 ? a & ~0u << (gap - 1) : a;
}

} // namespace

u8 Port_FloatModes()
{
    u8 modes = __atomic_load_n(&gFloatModes, __ATOMIC_RELAXED);
    if (modes != kFloatModesUnread)
        return modes;

    constexpr struct {
        const char *name;
        FloatMode mode;
    } kVariables[] = {
        {"KLW_FPU_NEAREST", kFpuNearest},
        {"KLW_FPU_NOADDHACK", kFpuNoAddHack},
        {"KLW_VU_NEAREST", kVuNearest},
        {"KLW_VU_ADDHACK", kVuAddHack},
    };
    modes = 0;
    for (const auto &variable : kVariables) {
        const char *value = std::getenv(variable.name);
        if (value && value[0] == '1')
            modes |= variable.mode;
    }
    // Threads that meet here read the same variables and store the same value, so no lock is
    // needed. Later changes to the environment have no effect.
    __atomic_store_n(&gFloatModes, modes, __ATOMIC_RELAXED);
    return modes;
}

u32 console_float::add_core(u32 a, u32 b, bool nearest)
{
    a = withoutInfinity(a);
    b = withoutInfinity(b);
    // Two zeros give -0 only if both are negative.
    if (exponent(a) == 0)
        return exponent(b) == 0 ? a & b & kSign : b;
    if (exponent(b) == 0)
        return a;

    u32 large = a, small = b;
    if ((b & ~kSign) > (a & ~kSign))
        std::swap(large, small);
    const u32 gap = std::min(exponent(large) - exponent(small), 63u);

    // Bits that leave the window stay visible to the rounding as a lowest bit.
    const u64 exactAddend = u64{significand(small)} << 32;
    // The bits that fall out are found with two shifts, since for a gap of 0 a single one by 64
    // would be undefined.
    const u64 addend = exactAddend >> gap | (exactAddend << (63 - gap) << 1 != 0);
    const u64 base = u64{significand(large)} << 32;
    const u64 sum = (a ^ b) & kSign ? base - addend : base + addend;
    if (sum == 0)
        return 0;
    // The leading bit of a significand shifted by 32 is bit 55, which is 8 below the top, hence
    // the 8.
    return pack(large & kSign, static_cast<i32>(exponent(large)) + 8, sum, nearest);
}

u32 console_float::multiply(u32 a, u32 b, bool nearest)
{
    const u32 sign = (a ^ b) & kSign;
    a = withoutInfinity(a);
    b = withoutInfinity(b);
    if (exponent(a) == 0 || exponent(b) == 0)
        return sign;
    const u64 product = u64{significand(a)} * significand(b);
    // 1 times 1 gives 2^46 with 17 leading zeros, so pack arrives at 127 + 127 - 127 + 17 - 17 =
    // 127, the exponent of 1.
    return pack(sign, static_cast<i32>(exponent(a) + exponent(b)) - 127 + 17, product, nearest);
}

u32 console_float::divide(u32 a, u32 b, bool nearest)
{
    const u32 sign = (a ^ b) & kSign;
    a = withoutInfinity(a);
    b = withoutInfinity(b);
    // The divisor is tested first, so 0 / 0 gives the largest number too.
    if (exponent(b) == 0)
        return sign | kLargest;
    if (exponent(a) == 0)
        return sign;
    const u64 dividend = u64{significand(a)} << 32;
    // A remainder sets the lowest bit, so that rounding doesn't take a cut quotient for an exact
    // tie.
    const u64 quotient = dividend / significand(b) | (dividend % significand(b) != 0);
    return pack(sign, static_cast<i32>(exponent(a)) - static_cast<i32>(exponent(b)) + 127 + 31, quotient, nearest);
}

u32 console_float::fpu_add(u32 a, u32 b)
{
    const u8 modes = Port_FloatModes();
    if (!(modes & kFpuNoAddHack)) {
        const u32 exponentOfA = exponent(a);
        a = applyAddHack(a, exponent(b));
        b = applyAddHack(b, exponentOfA);
    }
    return add_core(a, b, modes & kFpuNearest);
}

u32 console_float::Fpu_Multiply(u32 a, u32 b)
{
    return multiply(a, b, Port_FloatModes() & kFpuNearest);
}

u32 __fixunssfsi(u32 a)
{
    constexpr u32 kTwoTo31 = 0x4F000000;
    if (__ltsf2(a, kTwoTo31) < 0)
        return static_cast<u32>(__fixsfsi(a));
    // 3,000,000,000 becomes 852,516,352, which a signed conversion can hold; setting the top bit
    // adds 2^31 again.
    const u32 above = RefVu0_SubBits(a, kTwoTo31);
    return static_cast<u32>(__fixsfsi(above)) | 0x80000000;
}

u32 __floatsisf(i32 value)
{
    return RefVu0_ItofBits(value, 0);
}

u32 __floatunsisf(u32 value)
{
    constexpr u32 kTwoTo32 = 0x4F800000;
    // Read as signed, a value from 2^31 up is 2^32 too low: 0x80000000 gives -2^31, and adding
    // 2^32 makes it 2^31.
    const u32 asSigned = __floatsisf(static_cast<i32>(value));
    return static_cast<i32>(value) < 0 ? RefVu0_AddBits(asSigned, kTwoTo32) : asSigned;
}
