// Integer vectors: colours, and screen coordinates with 4 fraction bits in x and y.
#pragma once

#include "core/math/types.h"

void IVec4_Set(IVec4 *v, i32 x, i32 y, i32 z, i32 w);
void IVec3_Set(IVec4 *v, i32 x, i32 y, i32 z);
void IVec4_SetZero(IVec4 *v);
void IVec4_SetZeroW1(IVec4 *v);
void IVec4_Copy(IVec4 *out, const IVec4 *a);
void IVec4_Swap(IVec4 *a, IVec4 *b);
void IVec4_Add(IVec4 *out, const IVec4 *a, const IVec4 *b);
void IVec4_Sub(IVec4 *out, const IVec4 *a, const IVec4 *b);
void IVec4_Mul(IVec4 *out, const IVec4 *a, const IVec4 *b);
void IVec4_Scale(IVec4 *out, const IVec4 *a, i32 s);
void IVec4_Div(IVec4 *out, const IVec4 *a, i32 s); // leaves out alone when s is 0
void IVec4_Clamp(IVec4 *out, const IVec4 *a, const IVec4 *lo, const IVec4 *hi);

// Only x, y and z; out's w stays, except that the clamp copies it from a.
void IVec3_Copy(IVec4 *out, const IVec4 *a);
void IVec3_Add(IVec4 *out, const IVec4 *a, const IVec4 *b);
void IVec3_Sub(IVec4 *out, const IVec4 *a, const IVec4 *b);
void IVec3_Mul(IVec4 *out, const IVec4 *a, const IVec4 *b);
void IVec3_Scale(IVec4 *out, const IVec4 *a, i32 s);
void IVec3_Div(IVec4 *out, const IVec4 *a, i32 s);
void IVec3_Clamp(IVec4 *out, const IVec4 *a, const IVec4 *lo, const IVec4 *hi);

// With 12, 4 or no fraction bits.
void IVec4_ToFloat12(Vec4 *out, const IVec4 *a);
void IVec4_ToFloat4(Vec4 *out, const IVec4 *a);
void IVec4_ToFloat(Vec4 *out, const IVec4 *a);

// 1 when all points lie strictly inside the 4096 x 4096 drawing range and before the eye (w above 0).
i32 IVec4_InGsRange(const IVec4 *p);
i32 IVec4_InGsRange3(const IVec4 *p, const IVec4 *q, const IVec4 *r);
i32 IVec4_InGsRange4(const IVec4 *p, const IVec4 *q, const IVec4 *r, const IVec4 *s);
