// The current matrix with its stack, the clip, screen and view matrices, and the projection of points to the screen.
#pragma once

#include "core/math/types.h"

void Vu0Cur_Init(); // also empties the stack
void Vu0Cur_LoadIdentity();
void Vu0Cur_LoadIdentityRot();
void Vu0Cur_ClearTrans();
void Vu0Cur_LoadMtx(const Mtx *m);
void Vu0Cur_StoreMtx(Mtx *m);
void Vu0Cur_SetTrans(const Vec4 *v);
void Vu0Cur_GetTrans(Vec4 *v);
void Vu0Cur_Translate(const Vec4 *v);      // after the current matrix
void Vu0Cur_TranslateLocal(const Vec4 *v); // before it
void Vu0Cur_MulMtx(const Mtx *m);          // m, then what was current
void Vu0Cur_MulMtxRev(const Mtx *m);       // what was current, then m
void Vu0Cur_Transpose();
void Vu0Cur_InverseRT();
void Vu0Cur_ScaleDiag(const Vec4 *v);
void Vu0Cur_ScaleDiagUniform(Real s);

// After the current matrix, by angles within [-pi, pi]. The combined forms turn in the order of their names.
void Vu0Cur_RotateX(Real angle);
void Vu0Cur_RotateY(Real angle);
void Vu0Cur_RotateZ(Real angle);
void Vu0Cur_RotateZXY(const Vec4 *euler);
void Vu0Cur_RotateXYZ(const Vec4 *euler);
void Vu0Cur_RotateZXYTranslate(const Vec4 *euler, const Vec4 *v);
// Before the current matrix: about Z and X the other way round, then about Y.
void Vu0Cur_RotateYXZ(const Vec4 *euler);
// For the stages' animated parts: about X and Z the other way round.
void StgVu_RotateX(Real angle);
void StgVu_RotateY(Real angle);
void StgVu_RotateZ(Real angle);

void Vu0Cur_MulVec4(Vec4 *out, const Vec4 *v);
void Vu0Cur_MulVec3(Vec4 *out, const Vec4 *v); // w of v
// These two leave the rotation as the current matrix.
void Vu0Cur_RotEulerMulVec4(Vec4 *out, const Vec4 *euler, const Vec4 *v);
void Vu0Cur_RotEulerMulVec3(Vec4 *out, const Vec4 *euler, const Vec4 *v);
void Vu0Cur_AxisZToEuler(Vec4 *out);

// The stack holds 64 matrices and then overwrites the oldest.
void Vu0Cur_Push();
void Vu0Cur_Pop();
void Vu0Cur_PopN(i32 count);
void Vu0Cur_ResetStack();
i32 Vu0Cur_GetStackDepth();
i32 Vu0Cur_IsStackUsed();

void Vu0Clip_LoadMtx(const Mtx *m);
void Vu0Clip_StoreMtx(Mtx *m);
void Vu0Clip_SetMulMtx(const Mtx *a, const Mtx *b); // b, then a
void Vu0Screen_LoadMtx(const Mtx *m);
void Vu0Screen_StoreMtx(Mtx *m);
void Vu0Screen_SetMulMtx(const Mtx *a, const Mtx *b);
void Vu0View_LoadMtx(const Mtx *m);
void Vu0View_StoreMtx(Mtx *m);
void Vu0View_SetMulMtx(const Mtx *a, const Mtx *b);
// The view of a camera at -translation that is turned by euler about X, then Z, then Y.
void Vu0View_SetRotTrans(const Vec4 *euler, const Vec4 *translation);
// The same in front of the view there is.
void Vu0View_ApplyTransRot(const Vec4 *euler, const Vec4 *translation);

// Screen coordinates (x and y with 4 fraction bits) of points through the current matrix or through m. 1 when the point
// lies in the drawing range; of several points, the first that does not ends the work with 0. The Stq forms also give
// texture coordinates for perspective-correct drawing; stq's w is uv's, and stays with several points.
i32 Vu0Cur_ProjectPoint(IVec4 *out, const Vec4 *v);
i32 Vu0Cur_ProjectPoints(IVec4 *out, const Vec4 *v, i32 count);
i32 Vu0Cur_ProjectPointStq(IVec4 *out, Vec4 *stq, const Vec4 *v, const Vec4 *uv);
i32 Vu0Cur_ProjectPointsStq(IVec4 *out, Vec4 *stq, const Vec4 *v, const Vec4 *uv, i32 count);
i32 Mtx_ProjectPoint(IVec4 *out, const Mtx *m, const Vec4 *v);
i32 Mtx_ProjectPoints(IVec4 *out, const Mtx *m, const Vec4 *v, i32 count);
i32 Mtx_ProjectPointStq(IVec4 *out, Vec4 *stq, const Mtx *m, const Vec4 *v, const Vec4 *uv);
i32 Mtx_ProjectPointsStq(IVec4 *out, Vec4 *stq, const Mtx *m, const Vec4 *v, const Vec4 *uv, i32 count);

// Whole pixels, without a range test; the result is out's w.
i32 Vu0Cur_ProjectInt(IVec4 *out, const Vec4 *v);
i32 Mtx_ProjectInt(IVec4 *out, const Mtx *m, const Vec4 *v);
