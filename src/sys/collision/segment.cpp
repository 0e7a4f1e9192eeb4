#include "core/math/library.h"
#include "sys/collision/fpu_vector.h"
#include "sys/collision/sweep.h"

namespace {

constexpr Real kTolerance = Real::fromBits(0x358637BD); // 1e-6
constexpr Real kNoLength = Real::fromBits(0x2B8CBCCC);  // 1e-12, of a square

Real toUnitRange(Real x)
{
    return x < 0.0_r ? 0.0_r : x > 1.0_r ? 1.0_r : x;
}

struct Line {
    explicit Line(const ColSeg *seg) : start(xyz(seg->start)), way(xyz(seg->end) - start), lengthSq(dot(way, way)) {}

    // The fraction of the way at which the line comes closest to q.
    Real fraction(const Vec3 &q) const { return lengthSq < kNoLength ? 0.0_r : dot(way, q - start) / lengthSq; }
    Vec3 at(Real fraction) const { return start + way * fraction; }
    Vec3 nearest(const Vec3 &q) const { return at(toUnitRange(fraction(q))); }

    Vec3 start, way;
    Real lengthSq;
};

// Where a comes closest to the endless line through b; for parallel ones, the middle of the part that lies along b.
Real closestFraction(const Line &a, const Line &b)
{
    const Real along = dot(a.way, b.way);
    const Real determinant = a.lengthSq * b.lengthSq - along * along;
    if (Port_fabsf(determinant) < kTolerance)
        return (toUnitRange(a.fraction(b.start)) + toUnitRange(a.fraction(b.at(1.0_r)))) * 0.5_r;
    const Vec3 between = b.start - a.start;
    return toUnitRange((dot(a.way, between) * b.lengthSq - dot(b.way, between) * along) / determinant);
}

} // namespace

i32 ColSeg_ClosestToSeg(const ColSeg *first, const ColSeg *second, Vec4 *onA, Vec4 *onB)
{
    const Line a(first), b(second);
    const Vec3 nearB = b.nearest(a.at(closestFraction(a, b)));
    const Vec3 nearA = a.nearest(nearB), gap = nearB - nearA;
    *onA = point(nearA);
    *onB = point(nearB);
    return Port_fabsf(gap.x) + Port_fabsf(gap.y) + Port_fabsf(gap.z) < kTolerance;
}
