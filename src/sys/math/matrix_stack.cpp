/*
 * Keeps the working matrices in the emulated vector unit state gRefVu0: a current one with its
 * stack, and one each for clip, screen and view. Most operations on the current matrix hand it to
 * the Mtx routines as both input and output. The stack lies in gRefVu0.memory, with its top
 * counted in rows, four to a matrix, in an integer register. A second family of turns, built on
 * turn, puts the rotation in front of a matrix instead of after it; the view routines use it.
 */
#include "sys/math/matrix_stack.h"

#include "core/math/library.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"
#include "sys/math/vu0.h"
#include "sys/math/vu_lanes.h"

namespace {

Mtx &current()
{
    return gRefVu0.matrix(Vu0State::kCurrent);
}

i16 &stackTop()
{
    return gRefVu0.vi[Vu0State::kStackTop];
}

// The mask wraps the index to 256 rows, so the 65th push, starting at row 256, lands on row 0
// again.
Vec4 &stackSlot(i32 index)
{
    return gRefVu0.memory[index & 0xFF];
}

// Puts a turn about the axis that is neither first nor second in front of m.
void turn(Mtx &m, i32 first, i32 second, Real angle)
{
    // Taken from the library instead of Vu0_SinCos, so gRefVu0.vf[12] plays no part here.
    const Real sine = Port_sinf(angle), cosine = Port_cosf(angle);
    Real toFirst[4] = {}, toSecond[4] = {};
    toFirst[first] = cosine;
    toFirst[second] = -sine;
    toSecond[first] = sine;
    toSecond[second] = cosine;
    const auto apply = [&](const Real *v) { return mtx_apply(m, {v[0], v[1], v[2], v[3]}); };
    // Both new rows are worked out before either is stored, since each mixes the two old ones. The
    // translation row is never touched.
    const Vec4 newFirst = apply(toFirst), newSecond = apply(toSecond);
    m.row[first] = newFirst;
    m.row[second] = newSecond;
}

// Runs opposite to Mtx_RotationX for the same angle: a quarter turn takes Y to -Z.
void turnAboutX(Mtx &m, Real angle)
{
    turn(m, 1, 2, angle);
}

// Unlike the other two, this agrees in direction with Mtx_RotationY, because the pair 0, 2 runs
// against the cyclic order of the axes.
void turnAboutY(Mtx &m, Real angle)
{
    turn(m, 0, 2, angle);
}

void turnAboutZ(Mtx &m, Real angle)
{
    turn(m, 0, 1, angle);
}

Vec4 withW(const Vec4 &v, Real w)
{
    return {v.x, v.y, v.z, w};
}

} // namespace

void Vu0Cur_Init()
{
    Mtx_StoreIdentity(&current());
    Vu0Cur_ResetStack();
}

void Vu0Cur_LoadIdentity()
{
    Mtx_StoreIdentity(&current());
}

void Vu0Cur_LoadIdentityRot()
{
    Mtx_StoreIdentityRot(&current());
}

void Vu0Cur_ClearTrans()
{
    Mtx_ClearTrans(&current());
}

void Vu0Cur_LoadMtx(const Mtx *m)
{
    current() = *m;
}

void Vu0Cur_StoreMtx(Mtx *m)
{
    *m = current();
}

void Vu0Cur_SetTrans(const Vec4 *v)
{
    Mtx_SetTrans(&current(), v);
}

void Vu0Cur_GetTrans(Vec4 *v)
{
    Mtx_GetTrans(v, &current());
}

void Vu0Cur_Translate(const Vec4 *v)
{
    Mtx_Translate(&current(), &current(), v);
}

void Vu0Cur_TranslateLocal(const Vec4 *v)
{
    Mtx_TranslateLocal(&current(), &current(), v);
}

// The current matrix goes in as the second step, so m acts on a point first; Vu0Cur_MulMtxRev
// swaps the two.
void Vu0Cur_MulMtx(const Mtx *m)
{
    Mtx_Mul(&current(), &current(), m);
}

void Vu0Cur_MulMtxRev(const Mtx *m)
{
    Mtx_Mul(&current(), m, &current());
}

void Vu0Cur_Transpose()
{
    Mtx_Transpose(&current(), &current());
}

void Vu0Cur_InverseRT()
{
    Mtx_InverseRT(&current(), &current());
}

void Vu0Cur_ScaleDiag(const Vec4 *v)
{
    Mtx_ScaleDiag(&current(), &current(), v);
}

void Vu0Cur_ScaleDiagUniform(Real s)
{
    Mtx_ScaleDiagUniform(&current(), &current(), s);
}

void Vu0Cur_RotateX(Real angle)
{
    Mtx_RotateX(&current(), &current(), angle);
}

void Vu0Cur_RotateY(Real angle)
{
    Mtx_RotateY(&current(), &current(), angle);
}

void Vu0Cur_RotateZ(Real angle)
{
    Mtx_RotateZ(&current(), &current(), angle);
}

void Vu0Cur_RotateZXY(const Vec4 *euler)
{
    Mtx_RotateZXY(&current(), &current(), euler);
}

void Vu0Cur_RotateXYZ(const Vec4 *euler)
{
    Mtx_RotateXYZ(&current(), &current(), euler);
}

void Vu0Cur_RotateZXYTranslate(const Vec4 *euler, const Vec4 *v)
{
    Mtx_RotateZXYTranslate(&current(), &current(), euler, v);
}

void Vu0Cur_RotateYXZ(const Vec4 *euler)
{
    // Copied, as euler may lie in the current matrix. Each turn goes in front of the one before,
    // so a point meets them in reverse order: Z, X, Y, then the old matrix.
    const Vec4 angles = *euler;
    turnAboutY(current(), angles.y);
    turnAboutX(current(), angles.x);
    turnAboutZ(current(), angles.z);
}

void StgVu_RotateX(Real angle)
{
    Vu0_SinCos(angle);
    // A negated sine with the same cosine is the turn by -angle.
    const Mtx rotation = Mtx_RotationX(-gRefVu0.vf[12].x, gRefVu0.vf[12].y);
    Vu0Cur_MulMtxRev(&rotation);
}

void StgVu_RotateY(Real angle)
{
    Vu0Cur_RotateY(angle);
}

void StgVu_RotateZ(Real angle)
{
    Vu0_SinCos(angle);
    const Mtx rotation = Mtx_RotationZ(-gRefVu0.vf[12].x, gRefVu0.vf[12].y);
    Vu0Cur_MulMtxRev(&rotation);
}

void Vu0Cur_MulVec4(Vec4 *out, const Vec4 *v)
{
    Mtx_MulVec4(out, &current(), v);
}

void Vu0Cur_MulVec3(Vec4 *out, const Vec4 *v)
{
    Mtx_MulVec3(out, &current(), v);
}

// The old current matrix is lost, so push it first if it is still needed. euler and v must not
// point into it, as it is overwritten before they are read.
void Vu0Cur_RotEulerMulVec4(Vec4 *out, const Vec4 *euler, const Vec4 *v)
{
    Vu0Cur_LoadIdentity();
    Vu0Cur_RotateZXY(euler);
    Vu0Cur_MulVec4(out, v);
}

void Vu0Cur_RotEulerMulVec3(Vec4 *out, const Vec4 *euler, const Vec4 *v)
{
    Vu0Cur_LoadIdentity();
    Vu0Cur_RotateZXY(euler);
    Vu0Cur_MulVec3(out, v);
}

void Vu0Cur_AxisZToEuler(Vec4 *out)
{
    const Vec4 direction = mtx_apply(current(), {0.0_r, 0.0_r, 1.0_r, 1.0_r});
    Vec3_DirToEuler(out, &direction);
}

// The rows are written at the top before it moves up by 4; popping moves it down first and then
// reads.
void Vu0Cur_Push()
{
    for (i32 i = 0; i < 4; i++)
        stackSlot(stackTop() + i) = current().row[i];
    stackTop() += 4;
}

void Vu0Cur_Pop()
{
    Vu0Cur_PopN(1);
}

// Only the last matrix reached is restored. A count of 2 skips the newest and loads the one pushed
// before it; 0 or less changes nothing.
void Vu0Cur_PopN(i32 count)
{
    if (count <= 0)
        return;
    stackTop() = static_cast<i16>(stackTop() - 4 * count);
    for (i32 i = 0; i < 4; i++)
        current().row[i] = stackSlot(stackTop() + i);
}

void Vu0Cur_ResetStack()
{
    stackTop() = 0;
}

i32 Vu0Cur_GetStackDepth()
{
    return stackTop() / 4;
}

i32 Vu0Cur_IsStackUsed()
{
    // The top moves in steps of 4, so 0 is the one value that counts as unused. A top of -4, from
    // a pop on an empty stack, reads as 65532 here and counts as used.
    const u16 top = static_cast<u16>(stackTop());
    return top >= 4 && top <= 65532;
}

void Vu0Clip_LoadMtx(const Mtx *m)
{
    gRefVu0.matrix(Vu0State::kClip) = *m;
}

void Vu0Clip_StoreMtx(Mtx *m)
{
    *m = gRefVu0.matrix(Vu0State::kClip);
}

void Vu0Clip_SetMulMtx(const Mtx *a, const Mtx *b)
{
    Mtx_Mul(&gRefVu0.matrix(Vu0State::kClip), a, b);
}

void Vu0Screen_LoadMtx(const Mtx *m)
{
    gRefVu0.matrix(Vu0State::kScreen) = *m;
}

void Vu0Screen_StoreMtx(Mtx *m)
{
    *m = gRefVu0.matrix(Vu0State::kScreen);
}

void Vu0Screen_SetMulMtx(const Mtx *a, const Mtx *b)
{
    Mtx_Mul(&gRefVu0.matrix(Vu0State::kScreen), a, b);
}

void Vu0View_LoadMtx(const Mtx *m)
{
    gRefVu0.matrix(Vu0State::kView) = *m;
}

void Vu0View_StoreMtx(Mtx *m)
{
    *m = gRefVu0.matrix(Vu0State::kView);
}

void Vu0View_SetMulMtx(const Mtx *a, const Mtx *b)
{
    Mtx_Mul(&gRefVu0.matrix(Vu0State::kView), a, b);
}

void Vu0View_SetRotTrans(const Vec4 *euler, const Vec4 *translation)
{
    Mtx view;
    Mtx_StoreIdentity(&view);
    turnAboutX(view, euler->x);
    turnAboutZ(view, euler->z);
    turnAboutY(view, -euler->y);
    // With no translation in view yet, this is the translation turned by the finished rotation. A
    // point p therefore ends up as (p + translation) turned about Y, Z and X, undoing the camera's
    // own turns in reverse.
    view.row[3] = withW(mtx_apply(view, *translation), translation->w);
    Vu0View_LoadMtx(&view);
}

void Vu0View_ApplyTransRot(const Vec4 *euler, const Vec4 *translation)
{
    Mtx view;
    Vu0View_StoreMtx(&view);
    // Has to come before the turns, so that the translation passes through the old view only. A
    // point is then turned about X, Z and Y, moved, and sent through the old view, whose own
    // translation stays in the sum when translation's w is 1.
    view.row[3] = withW(mtx_apply(view, *translation), translation->w);
    turnAboutY(view, -euler->y);
    turnAboutZ(view, euler->z);
    turnAboutX(view, euler->x);
    Vu0View_LoadMtx(&view);
}
