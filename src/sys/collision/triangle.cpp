/*
 * Answers where a point, a sphere or a segment stands to a triangle. Points on the triangle are
 * written as v0 plus shares s and t of the two edges that leave v0. ColTri_DistSqPoint has Nearest
 * find the shares of the closest point, ColTri_GetPoint turns shares back into a position, and
 * ColSphere_TestTri joins the two. ColTri_ContainsPoint and ColSeg_TestTri solve for such shares
 * directly and check their ranges.
 */
#include "core/math/library.h"
#include "sys/collision/fpu_vector.h"
#include "sys/collision/sweep.h"
#include "sys/math/vector.h"

namespace {

// The squared distance of a point from v0 + s * (v1 - v0) + t * (v2 - v0) is a quadratic function of s and t:
// a*s*s + 2*b*s*t + c*t*t + 2*d*s + 2*e*t + f. This finds where it is least within the triangle.
class Nearest {
public:
    // The coefficients depend only on the edges and on the way from p to v0, so find() needs
    // neither the point nor the triangle again.
    Nearest(const Vec3 &p, const ColTri *tri)
    {
        const Vec3 v0 = xyz(tri->vertex[0]);
        const Vec3 e0 = xyz(tri->vertex[1]) - v0, e1 = xyz(tri->vertex[2]) - v0, way = v0 - p;
        a_ = dot(e0, e0);
        b_ = dot(e0, e1);
        c_ = dot(e1, e1);
        d_ = dot(e0, way);
        e_ = dot(e1, way);
        f_ = dot(way, way);
    }

    // False for a triangle without an area.
    bool find()
    {
        constexpr Real kNoArea = Real::fromBits(0x3089705F); // 1e-9
        const Real determinant = Port_fabsf(a_ * c_ - b_ * b_);
        // After a false result s, t and distanceSq hold nothing usable.
        if (determinant < kNoArea)
            return false;
        // The minimum over the whole plane, still multiplied by determinant. The signs and the sum
        // tell which side of the triangle it lies on, and the division is left to the one case
        // that needs it.
        s = b_ * e_ - c_ * d_;
        t = b_ * d_ - a_ * e_;
        if (s + t <= determinant) {
            // Past the corner v0 both shares are negative, and the sign of d_ decides which of the
            // two edges to search.
            if (s < 0.0_r && (t >= 0.0_r || d_ >= 0.0_r))
                alongT();
            else if (t < 0.0_r)
                alongS();
            else
                inside(s * (1.0_r / determinant), t * (1.0_r / determinant));
        } else if (s < 0.0_r) {
            // Past the corner v2 the nearest point may be on the edge to v1 or on the edge to v0.
            // The slope at v2 along the far edge decides.
            const Real m0 = b_ + d_, m1 = c_ + e_;
            if (m1 > m0)
                acrossFromT(m1 - m0);
            else
                alongT();
        } else if (t < 0.0_r) {
            const Real m0 = b_ + e_, m1 = a_ + d_;
            if (m1 > m0)
                acrossFromS(m1 - m0);
            else
                alongS();
        } else {
            // Beyond the edge between v1 and v2. With v0 = (0, 0), v1 = (4, 0), v2 = (0, 4) and p
            // = (3, 3), part is 16 and the edge's squared length 32, so s = t = 0.5: the point (2,
            // 2), at a squared distance of 2.
            const Real part = c_ + e_ - b_ - d_;
            if (part <= 0.0_r)
                atV2();
            else
                acrossFromT(part);
        }
        return true;
    }

    Real s, t, distanceSq;

private:
    void inside(Real newS, Real newT)
    {
        s = newS;
        t = newT;
        distanceSq = f_ + (s * (d_ + d_ + (a_ * s + b_ * t)) + t * (e_ + e_ + (b_ * s + c_ * t)));
    }

    void at(Real newS, Real newT, Real newDistanceSq)
    {
        s = newS;
        t = newT;
        distanceSq = newDistanceSq;
    }

    void atV1() { at(1.0_r, 0.0_r, a_ + (d_ + d_) + f_); }
    void atV2() { at(0.0_r, 1.0_r, f_ + (c_ + (e_ + e_))); }

    // On the edges from v0 to v1 and to v2.
    void alongS()
    {
        // The function rises from v0 on, so v0 is nearest. Otherwise the minimum is at -d_ / a_,
        // held at v1 once that reaches 1.
        if (d_ >= 0.0_r)
            at(0.0_r, 0.0_r, f_);
        else if (a_ > -d_)
            at(-d_ / a_, 0.0_r, f_ + d_ * (-d_ / a_));
        else
            atV1();
    }

    void alongT()
    {
        if (e_ >= 0.0_r)
            at(0.0_r, 0.0_r, f_);
        else if (c_ <= -e_)
            atV2();
        else
            at(0.0_r, -e_ / c_, f_ + e_ * (-e_ / c_));
    }

    // On the edge between v1 and v2, coming from either end.
    Real edgeLengthSq() const { return c_ + (a_ - (b_ + b_)); }

    void acrossFromT(Real part)
    {
        // part / edgeLengthSq() is the share of the way from v2 to v1; from 1 on, v1 itself is
        // nearest.
        if (part >= edgeLengthSq())
            return atV1();
        const Real newS = part / edgeLengthSq();
        inside(newS, 1.0_r - newS);
    }

    void acrossFromS(Real part)
    {
        if (part >= edgeLengthSq())
            return atV2();
        const Real newT = part / edgeLengthSq();
        inside(1.0_r - newT, newT);
    }

    Real a_, b_, c_, d_, e_, f_;
};

} // namespace

// Tests the point's projection along the triangle's normal: the products with the edges drop any
// height, so a point far above the triangle can pass. The border counts as inside.
i32 ColTri_ContainsPoint(const ColTri *tri, const Vec4 *p)
{
    constexpr Real kNoArea = Real::fromBits(0x447A0001); // stands in for 1 / 0
    const Vec3 v0 = xyz(tri->vertex[0]);
    const Vec3 e0 = xyz(tri->vertex[1]) - v0, e1 = xyz(tri->vertex[2]) - v0, way = xyz(*p) - v0;
    const Real a = dot(e0, e0), b = dot(e0, e1), c = dot(e1, e1), d = dot(way, e0), e = dot(way, e1);
    const Real determinant = b * b - a * c;
    const Real k = determinant == 0.0_r ? kNoArea : 1.0_r / determinant;
    // For v0 = (0, 0), v1 = (4, 0), v2 = (0, 4) and p = (1, 2), the determinant is -256, u = -64 /
    // -256 = 0.25 and v = -128 / -256 = 0.5.
    const Real u = (b * e - c * d) * k;
    if (u < 0.0_r || u > 1.0_r)
        return 0;
    const Real v = (b * d - a * e) * k;
    return v >= 0.0_r && u + v <= 1.0_r;
}

Real ColTri_DistSqPoint(const Vec4 *p, const ColTri *tri, Real *s, Real *t)
{
    constexpr Real kFarAway = 1e8_r;
    Nearest nearest(xyz(*p), tri);
    // Without an area, s and t keep what the caller had in them.
    if (!nearest.find())
        return kFarAway;
    if (s)
        *s = nearest.s;
    if (t)
        *t = nearest.t;
    // Rounding can bring the sum slightly below 0 for a point on the triangle.
    return Port_fabsf(nearest.distanceSq);
}

void ColTri_GetPoint(Vec4 *out, const ColTri *tri, Real s, Real t)
{
    const Vec3 v0 = xyz(tri->vertex[0]);
    Vec4 first = withW(xyz(tri->vertex[1]) - v0, 0.0_r), second = withW(xyz(tri->vertex[2]) - v0, 0.0_r);
    Vec4_Scale(&first, &first, s);
    Vec4_Scale(&second, &second, t);
    *out = point(v0 + xyz(first) + xyz(second));
}

i32 ColSphere_TestTri(Vec4 *closest, const ColSphere *sphere, const ColTri *tri)
{
    // Set beforehand, because ColTri_DistSqPoint doesn't write them for a triangle without an
    // area.
    Real s = 0.0_r, t = 0.0_r;
    if (ColTri_DistSqPoint(&sphere->center, tri, &s, &t) > sphere->radiusSq)
        return 0;
    ColTri_GetPoint(closest, tri, s, t);
    return 1;
}

i32 ColSeg_TestTri(const ColSeg *seg, const ColTri *tri, Vec4 *out, Real *time)
{
    const Vec3 v0 = xyz(tri->vertex[0]), v1 = xyz(tri->vertex[1]), v2 = xyz(tri->vertex[2]);
    const Vec3 ab = v1 - v0, ac = v2 - v0, back = xyz(seg->start) - xyz(seg->end);
    // The front follows from the order of the vertices; the triangle's stored normal isn't used.
    const Vec3 normal = cross(ab, ac);
    const Real d = dot(back, normal);
    // Zero when the segment runs along the plane, negative when it comes from behind.
    if (d <= 0.0_r)
        return 0;
    const Vec3 ap = xyz(seg->start) - v0;
    const Real t = dot(ap, normal);
    // All shares stay multiplied by d until a hit is certain. A start 3 above and an end 1 below
    // give t / d = 3 / 4, the time of the crossing.
    if (t < 0.0_r || t > d)
        return 0;
    const Vec3 e = cross(back, ap);
    const Real onAc = dot(ac, e), onAb = dot(ab, e);
    if (onAc < 0.0_r || onAc > d || onAb > 0.0_r || onAc - onAb > d)
        return 0;
    const Real k = 1.0_r / d;
    const Real v = k * onAc, w = k * -onAb;
    // The weights of the three vertices add up to 1, which puts the result on the triangle's
    // plane.
    const Real u = 1.0_r - v - w;
    *time = k * t;
    *out = point(v0 * u + v1 * v + v2 * w);
    return 1;
}
