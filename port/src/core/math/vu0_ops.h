// The vector unit's float operations on 32-bit patterns. They differ from the FPU's: sums take in every bit of both
// operands, and divisions and roots are cut like everything else.
#pragma once

#include "core/math/fpu.h"

[[gnu::pure]] u32 Vu0_Add(u32 a, u32 b);
[[gnu::pure]] u32 Vu0_Multiply(u32 a, u32 b);

inline u32 RefVu0_AddBits(u32 a, u32 b)
{
    return hasConsoleFloats() ? Port_FastAdd(a, b) : Vu0_Add(a, b);
}

inline u32 RefVu0_SubBits(u32 a, u32 b)
{
    return RefVu0_AddBits(a, __negsf2(b));
}

inline u32 RefVu0_MulBits(u32 a, u32 b)
{
    return hasConsoleFloats() ? Port_FastMul(a, b) : Vu0_Multiply(a, b);
}

u32 RefVu0_DivBits(u32 a, u32 b);

// The root of the magnitude: that of -4 is 2.
u32 RefVu0_SqrtBits(u32 a);

// The last fractionBits bits of the integer lie behind its binary point.
u32 RefVu0_ItofBits(i32 value, u32 fractionBits);

// out = vector x matrix, a matrix of four rows: (((m0 * x) + (m1 * y)) + (m2 * z)) + (m3 * w) in every lane.
// Returns false and leaves out alone where the packed arithmetic would not be exact.
bool Port_FastMtxApply(const u32 *matrix, const u32 *vector, u32 *out);
