// Rotations as quaternions, computed as the FPU does.
#pragma once

#include "core/math/types.h"

void Quat_SetIdentity(Quat *q);
void Quat_FromAxisAngle(Quat *q, Real axisX, Real axisY, Real axisZ, Real angle);
// The part t of the shortest turn from one direction to another.
void Quat_FromVectors(Quat *q, const Vec4 *from, const Vec4 *to, Real t);
void Quat_FromEuler(Quat *q, const Vec4 *euler);
void Quat_FromMtx(Quat *q, const Mtx *m);
void Quat_ToEuler(Vec4 *euler, const Quat *q);
void Quat_ToMtx(Mtx *m, const Quat *q);

Real Quat_LengthSq(const Quat *q);
Real Quat_Length(const Quat *q);
Real Quat_GetAngle(const Quat *q);
void Quat_Conjugate(Quat *out, const Quat *q);
void Quat_Inverse(Quat *out, const Quat *q);
void Quat_Normalize(Quat *out, const Quat *q);
void Quat_Mul(Quat *out, const Quat *a, const Quat *b); // the turn b, then the turn a
void Quat_ConjugateBy(Quat *out, const Quat *q, const Quat *r);
void Quat_LimitAngle(Quat *out, const Quat *q, Real limit);

// From a (or no turn) at t = 0 to b (or q) at t = 1.
void Quat_Slerp(Quat *out, const Quat *a, const Quat *b, Real t);
void Quat_SlerpIdentity(Quat *out, const Quat *q, Real t);

// How animations store rotations: three components of 20 bits, and which one is left out.
u64 Quat_Pack(const Quat *q);
void Quat_Unpack(Quat *out, u64 packed);

// The angles of a rotation about Z, then X, then Y.
void Mtx_ToEuler(Vec4 *euler, const Mtx *m);

// A cubic curve from p0 to p1 with tangents m0 and m1; out's w stays.
void Vec3_Hermite(Vec4 *out, const Vec4 *p0, const Vec4 *p1, const Vec4 *m0, const Vec4 *m1, Real t);
