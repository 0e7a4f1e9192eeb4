/*
 * Builds, combines and applies 4 by 4 matrices for row vectors. Multiplication comes down to
 * mtx_apply, which weighs a matrix's rows by a vector's components; product sends the rows of one
 * matrix through another that way, and the turns and the screen matrix are chained with it.
 * Temporaries and early copies let an output overlap an input. The turns by an angle also share
 * state: Vu0_SinCos leaves sine and cosine in gRefVu0.vf[12], to be read before the next call
 * replaces them.
 */
#include "sys/math/matrix.h"

#include "sys/math/vector.h"
#include "sys/math/vu0.h"
#include "sys/math/vu_lanes.h"

namespace {

constexpr VuReal kZero = 0.0_r, kOne = 1.0_r;
constexpr Mtx kIdentity = {{{1.0_r, 0.0_r, 0.0_r, 0.0_r},
                            {0.0_r, 1.0_r, 0.0_r, 0.0_r},
                            {0.0_r, 0.0_r, 1.0_r, 0.0_r},
                            {0.0_r, 0.0_r, 0.0_r, 1.0_r}}};

// b, then a.
Mtx product(const Mtx &a, const Mtx &b)
{
    return {{mtx_apply(a, b.row[0]), mtx_apply(a, b.row[1]), mtx_apply(a, b.row[2]), mtx_apply(a, b.row[3])}};
}

} // namespace

// The fast routine works on the raw words of the floats and is tried only with console floats; if
// it reports failure, the sum of rows below gives the result. v's w weighs row 3, so a w of 1 adds
// the translation and a w of 0 leaves it out.
Vec4 mtx_apply(const Mtx &m, const Vec4 &v)
{
    const auto words = [](const Vec4 *values) { return reinterpret_cast<const u32 *>(values); };
    Vec4 out;
    if (hasConsoleFloats() && Port_FastMtxApply(words(m.row), words(&v), reinterpret_cast<u32 *>(&out)))
        return out;
    return VuVec(m.row[0]) * VuReal(v.x) + VuVec(m.row[1]) * VuReal(v.y) + VuVec(m.row[2]) * VuReal(v.z) +
           VuVec(m.row[3]) * VuReal(v.w);
}

// A quarter turn, with sine 1 and cosine 0, takes the Y axis to Z and Z to -Y.
Mtx Mtx_RotationX(VuReal sine, VuReal cosine)
{
    Mtx m = kIdentity;
    m.row[1] = VuVec{kZero, kZero + cosine, kZero + sine, kZero};
    m.row[2] = VuVec{kZero, kZero - sine, kZero + cosine, kZero};
    return m;
}

// The minus sign sits in the upper row here: a quarter turn takes Z to X and X to -Z.
Mtx Mtx_RotationY(VuReal sine, VuReal cosine)
{
    Mtx m = kIdentity;
    m.row[0] = VuVec{kZero + cosine, kZero, kZero - sine, kZero};
    m.row[2] = VuVec{kZero + sine, kZero, kZero + cosine, kZero};
    return m;
}

Mtx Mtx_RotationZ(VuReal sine, VuReal cosine)
{
    Mtx m = kIdentity;
    m.row[0] = VuVec{kZero + cosine, kZero + sine, kZero, kZero};
    m.row[1] = VuVec{kZero - sine, kZero + cosine, kZero, kZero};
    return m;
}

void Mtx_StoreIdentity(Mtx *m)
{
    *m = kIdentity;
}

void Mtx_StoreIdentityRot(Mtx *m)
{
    *m = {{kIdentity.row[0], kIdentity.row[1], kIdentity.row[2], m->row[3]}};
}

void Mtx_ClearTrans(Mtx *m)
{
    m->row[3] = kIdentity.row[3];
}

void Mtx_GetTrans(Vec4 *v, const Mtx *m)
{
    *v = m->row[3];
}

// The w of v is stored too, so it has to be 1 for a matrix that simply moves points.
void Mtx_SetTrans(Mtx *m, const Vec4 *v)
{
    m->row[3] = *v;
}

void Mtx_SetRows(Mtx *out, const Vec4 *r0, const Vec4 *r1, const Vec4 *r2, const Vec4 *r3)
{
    *out = {{*r0, *r1, *r2, *r3}};
}

void Mtx_Copy(Mtx *out, const Mtx *m)
{
    *out = *m;
}

// The whole result is built before it is assigned, so transposing in place works; Mtx_InverseRT
// relies on that.
void Mtx_Transpose(Mtx *out, const Mtx *m)
{
    const Vec4 *r = m->row;
    *out = {{{r[0].x, r[1].x, r[2].x, r[3].x},
             {r[0].y, r[1].y, r[2].y, r[3].y},
             {r[0].z, r[1].z, r[2].z, r[3].z},
             {r[0].w, r[1].w, r[2].w, r[3].w}}};
}

void Mtx_Mul(Mtx *out, const Mtx *a, const Mtx *b)
{
    *out = product(*a, *b);
}

void Mtx_InverseRT(Mtx *out, const Mtx *m)
{
    Mtx rotation = *m;
    // Cleared before the transpose, which would otherwise carry the translation into the w column.
    rotation.row[3] = {};
    Mtx_Transpose(&rotation, &rotation);
    rotation.row[3] = {};
    const Vec4 &translation = m->row[3];
    // Undoing v * R + T means v * R' - T * R', with R' the transpose, so the old translation is
    // turned back and then negated. This holds only while the rows of R have length 1 and stand at
    // right angles.
    const Vec4 turned = mtx_apply(rotation, {translation.x, translation.y, translation.z, kZero});
    rotation.row[3] = (VuVec(Vec4{}) - turned).withW(translation.w);
    *out = rotation;
}

void Mtx_Translate(Mtx *out, const Mtx *m, const Vec4 *v)
{
    Mtx moved = *m;
    Vec3_Add(&moved.row[3], &moved.row[3], v);
    *out = moved;
}

void Mtx_TranslateLocal(Mtx *out, const Mtx *m, const Vec4 *v)
{
    // All of m acts on v: a w of 1 keeps m's own translation in the sum, a w of 0 drops it.
    const Vec4 translation = mtx_apply(*m, *v);
    *out = {{m->row[0], m->row[1], m->row[2], translation}};
}

void Mtx_ScaleDiag(Mtx *out, const Mtx *m, const Vec4 *v)
{
    const VuVec scale = *v;
    *out = *m;
    out->row[0].x = VuReal(m->row[0].x) * scale.x;
    out->row[1].y = VuReal(m->row[1].y) * scale.y;
    out->row[2].z = VuReal(m->row[2].z) * scale.z;
}

void Mtx_ScaleDiagUniform(Mtx *out, const Mtx *m, Real s)
{
    const Vec4 scale = {s, s, s, s};
    Mtx_ScaleDiag(out, m, &scale);
}

void Mtx_RotateX(Mtx *out, const Mtx *m, Real angle)
{
    // The turn is the second step of the product, so it also swings m's translation around the
    // origin.
    Vu0_SinCos(angle);
    *out = product(Mtx_RotationX(gRefVu0.vf[12].x, gRefVu0.vf[12].y), *m);
}

void Mtx_RotateY(Mtx *out, const Mtx *m, Real angle)
{
    Vu0_SinCos(angle);
    *out = product(Mtx_RotationY(gRefVu0.vf[12].x, gRefVu0.vf[12].y), *m);
}

void Mtx_RotateZ(Mtx *out, const Mtx *m, Real angle)
{
    Vu0_SinCos(angle);
    *out = product(Mtx_RotationZ(gRefVu0.vf[12].x, gRefVu0.vf[12].y), *m);
}

void Mtx_RotateZXY(Mtx *out, const Mtx *m, const Vec4 *euler)
{
    // Copied because euler may lie in out, which the first turn already overwrites.
    const Vec4 angles = *euler;
    Mtx_RotateZ(out, m, angles.z);
    Mtx_RotateX(out, out, angles.x);
    Mtx_RotateY(out, out, angles.y);
}

void Mtx_RotateXYZ(Mtx *out, const Mtx *m, const Vec4 *euler)
{
    const Vec4 angles = *euler;
    Mtx_RotateX(out, m, angles.x);
    Mtx_RotateY(out, out, angles.y);
    Mtx_RotateZ(out, out, angles.z);
}

void Mtx_RotateZXYTranslate(Mtx *out, const Mtx *m, const Vec4 *euler, const Vec4 *v)
{
    const Vec4 translation = *v;
    Mtx_RotateZXY(out, m, euler);
    Mtx_Translate(out, out, &translation);
}

void Mtx_MulVec4(Vec4 *out, const Mtx *m, const Vec4 *v)
{
    *out = mtx_apply(*m, *v);
}

void Mtx_MulVec3(Vec4 *out, const Mtx *m, const Vec4 *v)
{
    // Saved first, since out may be v itself.
    const Real w = v->w;
    *out = mtx_apply(*m, *v);
    out->w = w;
}

void Mtx_MakeCamera(Mtx *out, const Vec4 *position, const Vec4 *direction, const Vec4 *up)
{
    Vec4 x, y, z;
    // up must not be parallel to direction, or this product is zero and gives no X axis. y needs
    // no normalizing, being the product of two unit vectors at right angles; Mtx_InverseRT depends
    // on such axes.
    Vec3_Cross(&x, up, direction);
    Vec3_Normalize(&x, &x);
    Vec3_Normalize(&z, direction);
    Vec3_Cross(&y, &z, &x);
    Mtx camera = {{x, y, z, kIdentity.row[3]}};
    Mtx_Translate(&camera, &camera, position);
    Mtx_InverseRT(out, &camera);
}

void Mtx_MakeNormalLight(Mtx *out, const Vec4 *light0, const Vec4 *light1, const Vec4 *light2)
{
    Mtx lights = {{*light0, *light1, *light2, kIdentity.row[3]}};
    for (i32 i = 0; i < 3; i++) {
        // The lights are given as the way they shine, so they are reversed to make a facing normal
        // count as positive. Light (0, -1, 0) becomes (0, 1, 0), and after the transpose a normal
        // of (0, 1, 0) gets 1 from it.
        Vec4_Scale(&lights.row[i], &lights.row[i], -1.0_r);
        Vec3_Normalize(&lights.row[i], &lights.row[i]);
    }
    Mtx_Transpose(out, &lights);
}

void Mtx_MakeViewScreen(Mtx *out, Real screenDistance, Real scaleX, Real scaleY, Real centerX, Real centerY, Real zMin,
                        Real zMax, Real nearZ, Real farZ)
{
    const VuReal low = zMin, high = zMax, near = nearZ, far = farZ;
    // After the division by w, depth is depthScale / z + centerZ. With near 1, far 5, zMin 0 and
    // zMax 100 these are 125 and -25, which gives 100 at z = 1 and 0 at z = 5. near and far must
    // differ.
    const VuReal depthScale = far * near * (high - low) / (far - near);
    const VuReal centerZ = (-high * near + low * far) / (far - near);
    const Mtx toScreen = {{{scaleX, 0.0_r, 0.0_r, 0.0_r},
                           {0.0_r, scaleY, 0.0_r, 0.0_r},
                           {0.0_r, 0.0_r, depthScale, 0.0_r},
                           {centerX, centerY, centerZ, 1.0_r}}};
    // Depth and weight change places.
    const Mtx toDistance = {{{screenDistance, 0.0_r, 0.0_r, 0.0_r},
                             {0.0_r, screenDistance, 0.0_r, 0.0_r},
                             {0.0_r, 0.0_r, 0.0_r, 1.0_r},
                             {0.0_r, 0.0_r, 1.0_r, 0.0_r}}};
    *out = product(toScreen, toDistance);
}

void Mtx_MakeDropShadow(Mtx *out, const Vec4 *light, Real a, Real b, Real c, i32 isPosition)
{
    const VuVec n = *light, plane = {a, b, c, kZero};
    const VuVec products[3] = {n * plane.x, n * plane.y, n * plane.z};
    const VuReal d = products[0].x + products[1].y + products[2].z;
    if (isPosition) {
        // This form needs a division by w afterwards. For light (0, 10, 0) and plane y = 1, d is
        // 10 and k is -9; point (3, 4, 0) becomes (-27, -6, 0) with w -6, which is (4.5, 1, 0) on
        // the plane.
        const VuReal k = kOne - d;
        *out = {{VuVec{products[0].x + k, products[0].y, products[0].z, plane.x},
                 VuVec{products[1].x, products[1].y + k, products[1].z, plane.y},
                 VuVec{products[2].x, products[2].y, products[2].z + k, plane.z}, VuVec{-n.x, -n.y, -n.z, k - kOne}}};
        return;
    }
    // Scaling by q makes w come out as 1, so no division follows. d must not be 0, which would be
    // a light running parallel to the plane.
    const VuReal q = -kOne / d;
    *out = {{VuVec{q * (products[0].x - d), q * products[0].y, q * products[0].z, kZero},
             VuVec{q * products[1].x, q * (products[1].y - d), q * products[1].z, kZero},
             VuVec{q * products[2].x, q * products[2].y, q * (products[2].z - d), kZero},
             VuVec{q * -n.x, q * -n.y, q * -n.z, q * -d}}};
}

void Mtx_AxisZToEuler(Vec4 *out, const Mtx *m)
{
    // The translation is replaced because the w of 1 below would add it to the direction.
    const Mtx rotation = {{m->row[0], m->row[1], m->row[2], kIdentity.row[3]}};
    const Vec4 direction = mtx_apply(rotation, {0.0_r, 0.0_r, 1.0_r, 1.0_r});
    Vec3_DirToEuler(out, &direction);
}
