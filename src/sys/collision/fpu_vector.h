// What the routines of this folder are written with: x, y and z computed as the FPU does. The routines of
// sys/math/vector.h give other bits, and some steps call for those.
#pragma once

#include "core/math/types.h"
#include "sys/math/vector.h"

inline Vec3 xyz(const Vec4 &v)
{
    return {v.x, v.y, v.z};
}

inline Vec4 withW(const Vec3 &v, Real w)
{
    return {v.x, v.y, v.z, w};
}

inline Vec4 point(const Vec3 &v)
{
    return withW(v, 1.0_r);
}

inline Vec3 operator+(const Vec3 &a, const Vec3 &b)
{
    return {a.x + b.x, a.y + b.y, a.z + b.z};
}

inline Vec3 operator-(const Vec3 &a, const Vec3 &b)
{
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}

inline Vec3 operator*(const Vec3 &a, Real s)
{
    return {a.x * s, a.y * s, a.z * s};
}

inline Real dot(const Vec3 &a, const Vec3 &b)
{
    return a.x * b.x + a.y * b.y + a.z * b.z;
}

// As the vector unit computes it.
inline Vec3 cross(const Vec3 &a, const Vec3 &b)
{
    const Vec4 first = point(a), second = point(b);
    Vec4 out;
    Vec3_Cross(&out, &first, &second);
    return xyz(out);
}

// Axis 0, 1 or 2.
inline Real at(const Vec3 &v, i32 axis)
{
    return (&v.x)[axis];
}

inline Real &at(Vec3 &v, i32 axis)
{
    return (&v.x)[axis];
}
