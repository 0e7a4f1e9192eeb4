/*
 * Takes points through a matrix, divides by w and writes screen coordinates, with texture
 * coordinates if wanted. A ProjectedPoint holds the divided position and the reciprocal q, from
 * which the Mtx forms derive outputs and range result. The Vu0Cur forms pass in the current matrix
 * from gRefVu0.
 */
#include "sys/math/projection.h"

#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"
#include "sys/math/vu0.h"

ProjectedPoint::ProjectedPoint(const Mtx &m, const Vec4 &v)
{
    const VuVec transformed = mtx_apply(m, v);
    q = VuReal(1.0_r) / transformed.w;
    // w keeps the distance, not 1, so that isInRange can reject points behind the eye. (200, 100,
    // 50, 2) gives q 0.5 and position (100, 50, 25, 2).
    position = (transformed * q).withW(transformed.w);
}

bool ProjectedPoint::isInRange() const
{
    constexpr Real kRange = 4096.0_r;
    return position.x > 0.0_r && position.x < kRange && position.y > 0.0_r && position.y < kRange && position.w > 0.0_r;
}

Vec4 ProjectedPoint::texture(const Vec4 &uv, Real w) const
{
    // Interpolating these and dividing by the interpolated q restores uv with correct perspective.
    return VuVec{VuReal(uv.x) * q, VuReal(uv.y) * q, q, w};
}

i32 Mtx_ProjectPoint(IVec4 *out, const Mtx *m, const Vec4 *v)
{
    const ProjectedPoint point(*m, *v);
    Vec4_ToFixed4XY(out, &point.position);
    return point.isInRange();
}

i32 Mtx_ProjectPoints(IVec4 *out, const Mtx *m, const Vec4 *v, i32 count)
{
    // Copied in case an output overlaps the matrix. A failing point is still written, later ones
    // are not; a count of 0 gives 1.
    const Mtx matrix = *m;
    for (i32 i = 0; i < count; i++) {
        if (!Mtx_ProjectPoint(&out[i], &matrix, &v[i]))
            return 0;
    }
    return 1;
}

i32 Mtx_ProjectPointStq(IVec4 *out, Vec4 *stq, const Mtx *m, const Vec4 *v, const Vec4 *uv)
{
    const ProjectedPoint point(*m, *v);
    *stq = point.texture(*uv, uv->w);
    Vec4_ToFixed4XY(out, &point.position);
    return point.isInRange();
}

i32 Mtx_ProjectPointsStq(IVec4 *out, Vec4 *stq, const Mtx *m, const Vec4 *v, const Vec4 *uv, i32 count)
{
    const Mtx matrix = *m;
    for (i32 i = 0; i < count; i++) {
        const ProjectedPoint point(matrix, v[i]);
        // stq's old w is passed back in, where the single form takes uv's.
        stq[i] = point.texture(uv[i], stq[i].w);
        Vec4_ToFixed4XY(&out[i], &point.position);
        if (!point.isInRange())
            return 0;
    }
    return 1;
}

i32 Mtx_ProjectInt(IVec4 *out, const Mtx *m, const Vec4 *v)
{
    const ProjectedPoint point(*m, *v);
    Vec4_ToInt(out, &point.position);
    return out->w;
}

i32 Vu0Cur_ProjectPoint(IVec4 *out, const Vec4 *v)
{
    return Mtx_ProjectPoint(out, &gRefVu0.matrix(Vu0State::kCurrent), v);
}

i32 Vu0Cur_ProjectPoints(IVec4 *out, const Vec4 *v, i32 count)
{
    return Mtx_ProjectPoints(out, &gRefVu0.matrix(Vu0State::kCurrent), v, count);
}

i32 Vu0Cur_ProjectPointStq(IVec4 *out, Vec4 *stq, const Vec4 *v, const Vec4 *uv)
{
    return Mtx_ProjectPointStq(out, stq, &gRefVu0.matrix(Vu0State::kCurrent), v, uv);
}

i32 Vu0Cur_ProjectPointsStq(IVec4 *out, Vec4 *stq, const Vec4 *v, const Vec4 *uv, i32 count)
{
    return Mtx_ProjectPointsStq(out, stq, &gRefVu0.matrix(Vu0State::kCurrent), v, uv, count);
}

i32 Vu0Cur_ProjectInt(IVec4 *out, const Vec4 *v)
{
    return Mtx_ProjectInt(out, &gRefVu0.matrix(Vu0State::kCurrent), v);
}
