/*
 * Works on the upper 3x3 part of matrices: products, sums and the steps that turn an orientation.
 * Each result is computed in full before the first write, so out may be one of the inputs, as when
 * Rigid_Step multiplies into its own factor.
 */
#include "sys/collision/fpu_vector.h"
#include "sys/collision/rigid_body.h"
#include "sys/math/vector.h"

namespace {

void setRows(Mtx *out, const Vec3 &r0, const Vec3 &r1, const Vec3 &r2)
{
    Vec3_Set(&out->row[0], r0.x, r0.y, r0.z);
    Vec3_Set(&out->row[1], r1.x, r1.y, r1.z);
    Vec3_Set(&out->row[2], r2.x, r2.y, r2.z);
}

Vec3 timesRows(const Vec4 &v, const Mtx &m)
{
    return xyz(m.row[0]) * v.x + xyz(m.row[1]) * v.y + xyz(m.row[2]) * v.z;
}

} // namespace

void Mat3_MulVecCols(Vec4 *out, const Vec4 *v, const Mtx *m)
{
    const Vec3 in = xyz(*v);
    *out = withW({dot(in, xyz(m->row[0])), dot(in, xyz(m->row[1])), dot(in, xyz(m->row[2]))}, out->w);
}

void Mat3_MulVecRows(Vec4 *out, const Vec4 *v, const Mtx *m)
{
    *out = withW(timesRows(*v, *m), out->w);
}

void Mat3_Mul(Mtx *out, const Mtx *a, const Mtx *b)
{
    setRows(out, timesRows(a->row[0], *b), timesRows(a->row[1], *b), timesRows(a->row[2], *b));
}

void Mat3_Add(Mtx *out, const Mtx *a, const Mtx *b)
{
    setRows(out, xyz(a->row[0]) + xyz(b->row[0]), xyz(a->row[1]) + xyz(b->row[1]), xyz(a->row[2]) + xyz(b->row[2]));
}

// A row r times this matrix gives the cross product of v and r: with v = (0, 0, 1), the row (1, 0,
// 0) becomes (0, 1, 0).
void Mat3_SetSkew(Mtx *m, const Vec4 *v)
{
    const Vec3 s = xyz(*v);
    setRows(m, {0.0_r, s.z, -s.y}, {-s.z, 0.0_r, s.x}, {s.y, -s.x, 0.0_r});
}

// Row 2 keeps its direction, row 1 only helps to find the new row 0, and the old row 0 is not
// read.
void Mat3_Orthonormalize(Mtx *m)
{
    Vec4 x, y, z;
    Vec3_Normalize(&z, &m->row[2]);
    Vec3_Cross(&x, &m->row[1], &z);
    Vec3_Normalize(&x, &x);
    Vec3_Cross(&y, &z, &x);
    setRows(m, xyz(x), xyz(y), xyz(z));
}
