// The console's float arithmetic on 32-bit patterns; Real and VuReal are what game code computes with.
//
// There are no denormals, infinities and NaNs: exponent 0 reads as zero, exponent 255 as the largest finite value, and
// results saturate or become a signed zero. Sums and products are cut to 24 bits, not rounded.
#pragma once

#include "platform/types.h"

#include <bit>

// Other rules for comparison with other machines, each set by an environment variable that begins with "1".
enum FloatMode : u8 {
    kFpuNearest = 1,   // KLW_FPU_NEAREST: sums and products of the FPU are rounded
    kFpuNoAddHack = 2, // KLW_FPU_NOADDHACK
    kVuNearest = 4,    // KLW_VU_NEAREST: the vector unit rounds, divisions included
    kVuAddHack = 8,    // KLW_VU_ADDHACK: the vector unit adds as the FPU does
    kFloatModesUnread = 128,
};

// 0 for the console's own rules. Read from the environment by the first operation that needs it.
extern u8 gFloatModes;
u8 Port_FloatModes();

inline bool hasConsoleFloats()
{
    return __atomic_load_n(&gFloatModes, __ATOMIC_RELAXED) == 0;
}

namespace console_float {

// The exact integer arithmetic, for every operand and rounding. The attributes let the compiler leave out a lane that
// nobody uses.
[[gnu::const]] u32 add_core(u32 a, u32 b, bool nearest);
[[gnu::const]] u32 multiply(u32 a, u32 b, bool nearest);
[[gnu::const]] u32 divide(u32 a, u32 b, bool nearest);

// By the rules in force.
[[gnu::pure]] u32 fpu_add(u32 a, u32 b);
[[gnu::pure]] u32 Fpu_Multiply(u32 a, u32 b);

constexpr u32 kSign = 0x80000000;
constexpr u32 kLargest = 0x7F7FFFFF;

constexpr u32 exponent(u32 a)
{
    return a >> 23 & 0xFF;
}
constexpr u32 significand(u32 a)
{
    return (a & 0x7FFFFF) | 0x800000;
}
constexpr bool isNormalExponent(u32 exponent)
{
    return exponent - 1 < 254;
}

// Of a quotient that the host made: it did not saturate, nor was it rounded as a denormal first.
constexpr bool isOrdinaryQuotient(u32 a)
{
    return exponent(a) - 2 < 253;
}

// How many bits of the smaller operand below the larger one's last bit take part in a sum.
constexpr int kAllGuardBits = 24;
constexpr int kFpuGuardBits = 1; // the "add hack"

// A sum of normal values whose exponents lie close together; false for all others.
template <int kGuardBits>
inline bool addNearby(u32 a, u32 b, u32 *sum)
{
    const bool swap = (b & ~kSign) > (a & ~kSign);
    const u32 large = swap ? b : a, small = swap ? a : b;
    const u32 exponentGap = exponent(large) - exponent(small);
    if (exponent(small) == 0 || exponent(large) == 255 || exponentGap > 24) [[unlikely]]
        return false;

    const u64 minus = static_cast<u64>(static_cast<i32>(a ^ b) >> 31);
    const u64 addend = u64{significand(small)} << kGuardBits >> exponentGap;
    const u64 exact = (u64{significand(large)} << kGuardBits) + ((addend ^ minus) - minus);
    if (exact == 0) [[unlikely]] {
        *sum = 0;
        return true;
    }
    const int zeros = std::countl_zero(exact);
    const u32 result = exponent(large) + static_cast<u32>(40 - kGuardBits - zeros);
    if (!isNormalExponent(result)) [[unlikely]]
        return false;
    // The significand's top bit carries into the exponent, hence the one less.
    *sum = (large & kSign) | (((result - 1) << 23) + static_cast<u32>(exact << zeros >> 40));
    return true;
}

} // namespace console_float

// The truncated sum, without the FPU's add hack.
inline u32 Port_FastAdd(u32 a, u32 b)
{
    u32 sum;
    if (console_float::addNearby<console_float::kAllGuardBits>(a, b, &sum)) [[likely]]
        return sum;
    return console_float::add_core(a, b, false);
}

// The truncated product.
inline u32 Port_FastMul(u32 a, u32 b)
{
    using namespace console_float;
    const u64 product = u64{significand(a)} * significand(b);
    const u32 carry = static_cast<u32>(product >> 47);
    const u32 result = exponent(a) + exponent(b) - 127 + carry;
    if (!isNormalExponent(exponent(a)) || !isNormalExponent(exponent(b)) || !isNormalExponent(result)) [[unlikely]]
        return multiply(a, b, false);
    return ((a ^ b) & kSign) | (((result - 1) << 23) + static_cast<u32>(product >> (23 + carry)));
}

inline u32 __addsf3(u32 a, u32 b)
{
    u32 sum;
    if (hasConsoleFloats() && console_float::addNearby<console_float::kFpuGuardBits>(a, b, &sum)) [[likely]]
        return sum;
    return console_float::fpu_add(a, b);
}

constexpr u32 __negsf2(u32 a)
{
    return a ^ console_float::kSign;
}

inline u32 __subsf3(u32 a, u32 b)
{
    return __addsf3(a, __negsf2(b));
}

inline u32 __mulsf3(u32 a, u32 b)
{
    return hasConsoleFloats() ? Port_FastMul(a, b) : console_float::Fpu_Multiply(a, b);
}

// Rounds to nearest in every mode. The host's division agrees wherever no operand or result is special.
inline u32 __divsf3(u32 a, u32 b)
{
    using namespace console_float;
    const u32 quotient = std::bit_cast<u32>(std::bit_cast<float>(a) / std::bit_cast<float>(b));
    if (isNormalExponent(exponent(a)) && isNormalExponent(exponent(b)) && isOrdinaryQuotient(quotient)) [[likely]]
        return quotient;
    return divide(a, b, true);
}

// -1, 0 or 1. Patterns are ordered as they stand: a denormal is greater than zero although sums read it as zero.
constexpr i32 __ltsf2(u32 a, u32 b)
{
    const auto order = [](u32 bits) {
        const i32 magnitude = static_cast<i32>(bits & 0x7FFFFFFF);
        return static_cast<i32>(bits) < 0 ? -magnitude : magnitude;
    };
    return (order(a) > order(b)) - (order(a) < order(b));
}

// Towards zero; what does not fit becomes the nearest integer that does.
inline i32 __fixsfsi(u32 a)
{
    if (console_float::exponent(a) < 158) [[likely]]
        return static_cast<i32>(std::bit_cast<float>(a));
    return static_cast<i32>(a) < 0 ? INT32_MIN : INT32_MAX;
}

u32 __fixunssfsi(u32 a);
u32 __floatsisf(i32 value);
u32 __floatunsisf(u32 value);
