// VuReal: a single-precision float that computes as the console's vector unit does (core/math/vu0_ops.h).
//
// It converts from and to Real without changing a bit, so the operands' type shows which unit's rules a sum follows.
// An expression that mixes the two does not compile.
#pragma once

#include "core/math/vu0_ops.h"
#include "core/real.h"

class VuReal {
public:
    VuReal() = default;
    constexpr VuReal(Real value) : bits_(value.bits()) {}
    constexpr operator Real() const { return Real::fromBits(bits_); }

    static constexpr VuReal fromBits(u32 bits) { return Real::fromBits(bits); }
    constexpr u32 bits() const { return bits_; }

    friend VuReal operator+(VuReal a, VuReal b) { return fromBits(RefVu0_AddBits(a.bits_, b.bits_)); }
    friend VuReal operator-(VuReal a, VuReal b) { return fromBits(RefVu0_SubBits(a.bits_, b.bits_)); }
    friend VuReal operator*(VuReal a, VuReal b) { return fromBits(RefVu0_MulBits(a.bits_, b.bits_)); }
    friend VuReal operator/(VuReal a, VuReal b) { return fromBits(RefVu0_DivBits(a.bits_, b.bits_)); }
    friend constexpr VuReal operator-(VuReal a) { return fromBits(__negsf2(a.bits_)); }
    VuReal &operator+=(VuReal b) { return *this = *this + b; }
    VuReal &operator-=(VuReal b) { return *this = *this - b; }
    VuReal &operator*=(VuReal b) { return *this = *this * b; }

    friend constexpr bool operator==(VuReal a, VuReal b) { return __ltsf2(a.bits_, b.bits_) == 0; }
    friend constexpr std::weak_ordering operator<=>(VuReal a, VuReal b) { return __ltsf2(a.bits_, b.bits_) <=> 0; }

private:
    u32 bits_;
};

// The magnitude's root; see RefVu0_SqrtBits.
inline VuReal vuSqrt(VuReal a)
{
    return VuReal::fromBits(RefVu0_SqrtBits(a.bits()));
}
