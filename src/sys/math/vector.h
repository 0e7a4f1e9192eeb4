// Vectors, computed as the vector unit does. Points carry w = 1, directions w = 0; colours are r, g, b, a.
//
// The Vec3 forms work on x, y and z of a Vec4. Unless said otherwise they copy w from their first operand.
#pragma once

#include "core/math/types.h"

void Vec4_SetZeroW1(Vec4 *v);
void Vec4_SetZero(Vec4 *v);
void Vec4_Set(Vec4 *v, Real x, Real y, Real z, Real w);
void Vec3_Set(Vec4 *v, Real x, Real y, Real z); // v's w stays
void Vec4_Copy(Vec4 *out, const Vec4 *a);
void Vec3_Copy(Vec4 *out, const Vec4 *a); // out's w stays
void Vec4_Swap(Vec4 *a, Vec4 *b);

void Vec4_Add(Vec4 *out, const Vec4 *a, const Vec4 *b);
void Vec4_Sub(Vec4 *out, const Vec4 *a, const Vec4 *b);
void Vec4_Mul(Vec4 *out, const Vec4 *a, const Vec4 *b);
void Vec4_Scale(Vec4 *out, const Vec4 *a, Real s);
void Vec4_Div(Vec4 *out, const Vec4 *a, Real s);
void Vec3_Add(Vec4 *out, const Vec4 *a, const Vec4 *b);
void Vec3_Sub(Vec4 *out, const Vec4 *a, const Vec4 *b);
void Vec3_Mul(Vec4 *out, const Vec4 *a, const Vec4 *b);
void Vec3_Scale(Vec4 *out, const Vec4 *a, Real s);
void Vec3_Div(Vec4 *out, const Vec4 *a, Real s);

// a * -s with the rules of the FPU; out's w stays.
void Vec3_ScaleNeg(Vec4 *out, const Vec4 *a, Real s);

void Vec3_AddSub(Vec4 *out, const Vec4 *a, const Vec4 *b, const Vec4 *c); // a + b - c
void Vec3_SubAdd(Vec4 *out, const Vec4 *a, const Vec4 *b, const Vec4 *c); // a - b + c
void Vec3_ScaleAdd(Vec4 *out, const Vec4 *a, const Vec4 *b, Real s);      // a * s + b, w of b
void Vec3_ScaleSub(Vec4 *out, const Vec4 *a, const Vec4 *b, Real s);      // a * s - b, w of b
void Vec3_Add4(Vec4 *out, const Vec4 *a, const Vec4 *b, const Vec4 *c, const Vec4 *d);

void Vec4_Clamp(Vec4 *out, const Vec4 *a, const Vec4 *lo, const Vec4 *hi);
void Vec3_Clamp(Vec4 *out, const Vec4 *a, const Vec4 *lo, const Vec4 *hi);
void Vec4_AddClamp(Vec4 *out, const Vec4 *a, const Vec4 *b, const Vec4 *lo, const Vec4 *hi); // a + b clamped
void Vec3_AddClamp(Vec4 *out, const Vec4 *a, const Vec4 *b, const Vec4 *lo, const Vec4 *hi);

Real Vec3_Dot(const Vec4 *a, const Vec4 *b);
Real Vec3_LengthSq(const Vec4 *a);
Real Vec3_Length(const Vec4 *a);
Real Vec3_DistSq(const Vec4 *a, const Vec4 *b);
Real Vec3_Dist(const Vec4 *a, const Vec4 *b);
void Vec3_Cross(Vec4 *out, const Vec4 *a, const Vec4 *b); // w becomes 0
void Vec3_Normalize(Vec4 *out, const Vec4 *a);            // w becomes 0

// a * t + b * (1 - t); the Vec3 form blends nothing but x, y and z.
void Vec4_Lerp(Vec4 *out, const Vec4 *a, const Vec4 *b, Real t);
void Vec3_Lerp(Vec4 *out, const Vec4 *a, const Vec4 *b, Real t);
// a * t + b * u
void lerp4(Vec4 *out, const Vec4 *a, const Vec4 *b, Real t, Real u);

// The turn about X, then about Y, that points the Z axis along a direction (or from b to a); out's w stays.
void Vec3_DirToEuler(Vec4 *out, const Vec4 *direction);
void Vec3_DiffToEuler(Vec4 *out, const Vec4 *a, const Vec4 *b);

void Vec4_RotateEuler(Vec4 *out, const Vec4 *euler, const Vec4 *v); // about Z, then X, then Y
void Vec3_RotateAxis(Vec4 *out, const Vec4 *v, const Vec4 *unitAxis, Real angle);
void Vec3_RotateX(Vec4 *out, const Vec4 *v, Real angle);
void Vec3_RotateY(Vec4 *out, const Vec4 *v, Real angle);

// To integers, cut and saturated, with 12, 4 or no fraction bits.
void Vec4_ToFixed12(IVec4 *out, const Vec4 *a);
void Vec4_ToFixed4(IVec4 *out, const Vec4 *a);
void Vec4_ToInt(IVec4 *out, const Vec4 *a);
// Screen coordinates: 4 fraction bits in x and y only.
void Vec4_ToFixed4XY(IVec4 *out, const Vec4 *a);
