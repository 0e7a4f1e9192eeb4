// Real: a single-precision float that computes as the console's floating-point unit does.
//
// Replays and online peers need the same bits on every machine, so game code never uses float.
// The order of operations matters: a + b + c is (a + b) + c here too.
#pragma once

#include "core/math/fpu.h"
#include "platform/types.h"

#include <compare>

class Real {
public:
    Real() = default;
    explicit Real(i32 value) : bits_(__floatsisf(value)) {}
    explicit Real(u32 value) : bits_(__floatunsisf(value)) {}
    explicit operator i32() const { return __fixsfsi(bits_); }
    explicit operator u32() const { return __fixunssfsi(bits_); }

    // Between the game and the host's drawing and sound. A double is rounded, a float keeps its bits.
    explicit constexpr Real(float value) : bits_(std::bit_cast<u32>(value)) {}
    explicit constexpr Real(double value) : Real(static_cast<float>(value)) {}
    explicit constexpr operator float() const { return std::bit_cast<float>(bits_); }
    explicit constexpr operator double() const { return std::bit_cast<float>(bits_); }

    static constexpr Real fromBits(u32 bits)
    {
        Real real{};
        real.bits_ = bits;
        return real;
    }
    constexpr u32 bits() const { return bits_; }

    friend Real operator+(Real a, Real b) { return fromBits(__addsf3(a.bits_, b.bits_)); }
    friend Real operator-(Real a, Real b) { return fromBits(__subsf3(a.bits_, b.bits_)); }
    friend Real operator*(Real a, Real b) { return fromBits(__mulsf3(a.bits_, b.bits_)); }
    friend Real operator/(Real a, Real b) { return fromBits(__divsf3(a.bits_, b.bits_)); }
    friend constexpr Real operator-(Real a) { return fromBits(__negsf2(a.bits_)); }
    Real &operator+=(Real b) { return *this = *this + b; }
    Real &operator-=(Real b) { return *this = *this - b; }
    Real &operator*=(Real b) { return *this = *this * b; }
    Real &operator/=(Real b) { return *this = *this / b; }

    friend constexpr bool operator==(Real a, Real b) { return __ltsf2(a.bits_, b.bits_) == 0; }
    friend constexpr std::weak_ordering operator<=>(Real a, Real b) { return __ltsf2(a.bits_, b.bits_) <=> 0; }

private:
    u32 bits_;
};

// 9.8_r: the game's compiler cut decimals to 24 bits instead of rounding them, so 9.8 is 0x411CCCCC.
constexpr Real operator""_r(long double value)
{
    if (value == 0)
        return Real::fromBits(0);
    i32 exponent = 127 + 23;
    for (; value >= 0x1000000; value /= 2)
        exponent++;
    for (; value < 0x800000; value *= 2)
        exponent--;
    return Real::fromBits(static_cast<u32>(exponent) << 23 | (static_cast<u32>(value) & 0x7FFFFF));
}

static_assert((9.8_r).bits() == 0x411CCCCC);
static_assert((0.001_r).bits() == 0x3A83126E);
static_assert((30.0_r).bits() == 0x41F00000);
