// Comparing and printing vectors and matrices.
#pragma once

#include "core/math/types.h"

#include <gtest/gtest.h>

#include <ostream>

// GoogleTest calls this when an assertion on a Real fails. The bits tell apart neighbours whose
// decimals print alike, and std::dec gives the stream back its base.
inline void PrintTo(Real value, std::ostream *out)
{
    *out << static_cast<float>(value) << " (" << std::hex << value.bits() << std::dec << ")";
}

inline void PrintTo(const Vec4 &v, std::ostream *out)
{
    *out << "(" << static_cast<float>(v.x) << ", " << static_cast<float>(v.y) << ", " << static_cast<float>(v.z) << ", "
         << static_cast<float>(v.w) << ")";
}

// The fourth lane counts too, so an expected value must name the w it wants.
inline bool operator==(const Vec4 &a, const Vec4 &b)
{
    return a.x == b.x && a.y == b.y && a.z == b.z && a.w == b.w;
}

inline bool operator==(const IVec4 &a, const IVec4 &b)
{
    return a.x == b.x && a.y == b.y && a.z == b.z && a.w == b.w;
}

inline Vec4 vec(double x, double y, double z, double w = 1)
{
    return {Real(x), Real(y), Real(z), Real(w)};
}

// The error is absolute and applies to w as well; the letter says which lane missed.
inline void expectNear(const Vec4 &a, const Vec4 &b, double error = 1e-5)
{
    EXPECT_NEAR(static_cast<double>(a.x), static_cast<double>(b.x), error) << "x";
    EXPECT_NEAR(static_cast<double>(a.y), static_cast<double>(b.y), error) << "y";
    EXPECT_NEAR(static_cast<double>(a.z), static_cast<double>(b.z), error) << "z";
    EXPECT_NEAR(static_cast<double>(a.w), static_cast<double>(b.w), error) << "w";
}
