// Angles, curves and orientations of effects.
#pragma once

#include "core/math/types.h"

// Into [-pi, pi]. Pi itself becomes -pi, and the other way round.
Real EftMath_WrapAngle(Real angle);

// Curves through or along points; w is computed like x, y and z.
void EftMath_CatmullRom(Vec4 *out, const Vec4 points[4], Real t); // from the second (0) to the third (1)
void EftMath_Spline3(Vec4 *out, const Vec4 points[3], Real t);    // through them at 0, 1 and 2; w is 1
void EftMath_Spline3B(Vec4 *out, const Vec4 points[3], Real t);   // through them at -1, 0 and 1
void EftMath_Bezier(Vec4 *out, const Vec4 points[4], Real t);
void EftMath_TcbSpline(Vec4 *out, const Vec4 points[4], Real t, Real tension, Real continuity, Real bias);

// Turns Z along a direction, and then about it. 0, and out stays, for a direction without length.
i32 EftMath_MtxFromDir(Mtx *out, const Vec4 *direction, Real roll);

// The same by two angles, with an identity for straight ahead; it never fails.
void EftMath_MtxFromAim(Mtx *out, const Vec4 *unitDirection);

Vec4 EftMath_GetDirection(const Vec4 &from, const Vec4 &to); // with length 1

// How many pieces stand along a way; 1 for a short one.
i32 EftMath_CountPieces(Real length, Real spacing);

// Turns a direction up and aside.
void EftMath_TurnDir(Vec4 *out, const Vec4 *unitDirection, Real pitch, Real yaw);

// The axes of a triangle's texture in the world: along u, along v, away from it.
void EftMath_CalcTangentFrame(Mtx *out, const Vec4 positions[3], const Vec4 uvs[3]);
