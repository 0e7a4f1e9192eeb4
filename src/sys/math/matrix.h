// Matrices, computed as the vector unit does. Vectors are rows multiplied from the left: v x M.
//
// out may be one of the operands everywhere.
#pragma once

#include "core/math/types.h"

void Mtx_StoreIdentity(Mtx *m);
void Mtx_StoreIdentityRot(Mtx *m); // the translation stays
void Mtx_ClearTrans(Mtx *m);
void Mtx_GetTrans(Vec4 *v, const Mtx *m);
void Mtx_SetTrans(Mtx *m, const Vec4 *v);
void Mtx_SetRows(Mtx *out, const Vec4 *r0, const Vec4 *r1, const Vec4 *r2, const Vec4 *r3);
void Mtx_Copy(Mtx *out, const Mtx *m);
void Mtx_Transpose(Mtx *out, const Mtx *m);

// Transforming by out is transforming by b first, then by a.
void Mtx_Mul(Mtx *out, const Mtx *a, const Mtx *b);
// Of a matrix that only turns and moves.
void Mtx_InverseRT(Mtx *out, const Mtx *m);

void Mtx_Translate(Mtx *out, const Mtx *m, const Vec4 *v);      // after m
void Mtx_TranslateLocal(Mtx *out, const Mtx *m, const Vec4 *v); // before m
// Only the three elements on the diagonal.
void Mtx_ScaleDiag(Mtx *out, const Mtx *m, const Vec4 *v);
void Mtx_ScaleDiagUniform(Mtx *out, const Mtx *m, Real s);

// m, then the turn by an angle within [-pi, pi]. The combined forms turn in the order of their names.
void Mtx_RotateX(Mtx *out, const Mtx *m, Real angle);
void Mtx_RotateY(Mtx *out, const Mtx *m, Real angle);
void Mtx_RotateZ(Mtx *out, const Mtx *m, Real angle);
void Mtx_RotateZXY(Mtx *out, const Mtx *m, const Vec4 *euler);
void Mtx_RotateXYZ(Mtx *out, const Mtx *m, const Vec4 *euler);
void Mtx_RotateZXYTranslate(Mtx *out, const Mtx *m, const Vec4 *euler, const Vec4 *v);

void Mtx_MulVec4(Vec4 *out, const Mtx *m, const Vec4 *v);
void Mtx_MulVec3(Vec4 *out, const Mtx *m, const Vec4 *v); // w of v, although it has weighted the translation

// From the world to a camera that looks along direction.
void Mtx_MakeCamera(Mtx *out, const Vec4 *position, const Vec4 *direction, const Vec4 *up);
// A normal times out gives how far it faces each of three directional lights.
void Mtx_MakeNormalLight(Mtx *out, const Vec4 *light0, const Vec4 *light1, const Vec4 *light2);
// From the camera to the screen; depth runs from zMax at nearZ to zMin at farZ.
void Mtx_MakeViewScreen(Mtx *out, Real screenDistance, Real scaleX, Real scaleY, Real centerX, Real centerY, Real zMin,
                        Real zMax, Real nearZ, Real farZ);
// Onto the plane a*x + b*y + c*z = 1, away from a light's position or along its direction.
void Mtx_MakeDropShadow(Mtx *out, const Vec4 *light, Real a, Real b, Real c, i32 isPosition);

// The turn about X, then about Y, that points the Z axis as m does.
void Mtx_AxisZToEuler(Vec4 *out, const Mtx *m);
