/*
 * Tests oriented boxes against each other and against spheres, and finds normal, point and depth
 * of a contact. ColObb_Init stores the sizes and local corners; ColObb_Update has to follow it and
 * each later move, since the tests read the center and axes, and ColBounds_OfObb the corners, that
 * it refreshes. Two boxes are compared by projecting both on a shared axis, where a single gap is
 * enough to tell them apart. Pair holds the projections for both box tests, Approach the sphere's
 * place in the box's own axes for both sphere tests.
 */
#include "sys/collision/obb.h"

#include "core/math/library.h"
#include "sys/collision/fpu_vector.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <initializer_list>

namespace {

constexpr Real kTolerance = Real::fromBits(0x358637BD); // 1e-6

// For each axis, the two others.
constexpr i32 kOthers[3][2] = {{1, 2}, {0, 2}, {0, 1}};

// How two boxes lie towards each other.
struct Pair {
    // The sign of way carries over to wayOnA and wayOnB. ColObb_Overlaps only takes their size,
    // while ColObb_Contact picks its normal by the sign.
    Pair(const ColObb *boxA, const ColObb *boxB, const Vec4 *way)
    {
        for (i32 i = 0; i < 3; i++) {
            a[i] = at(xyz(boxA->half), i);
            b[i] = at(xyz(boxB->half), i);
            wayOnA[i] = Vec3_Dot(&boxA->axis[i], way);
            wayOnB[i] = Vec3_Dot(&boxB->axis[i], way);
            for (i32 j = 0; j < 3; j++) {
                // The cosine of the angle between the two axes; its size times a half size is how
                // far that half edge reaches along the other box's axis.
                turn[i][j] = Vec3_Dot(&boxA->axis[i], &boxB->axis[j]);
                size[i][j] = Port_fabsf(turn[i][j]);
            }
        }
    }

    // How far both boxes reach along an axis of one of them.
    Real reachOnA(i32 i) const { return a[i] + (size[i][0] * b[0] + size[i][1] * b[1] + size[i][2] * b[2]); }
    // Takes a column of size where reachOnA takes a row. Two aligned cubes of half size 1 reach 1
    // + 1 = 2; if a is turned by 45 degrees about another of b's axes, it is 1 + 0.707 + 0.707 =
    // 2.414.
    Real reachOnB(i32 j) const { return b[j] + (size[0][j] * a[0] + size[1][j] * a[1] + size[2][j] * a[2]); }

    Real a[3], b[3];
    Real wayOnA[3], wayOnB[3];
    Real turn[3][3], size[3][3];
};

// How a sphere lies towards a box.
struct Approach {
    Approach(const ColSphere *s, const ColObb *o)
    {
        Vec4 way;
        Vec4_Sub(&way, &s->center, &o->center);
        for (i32 i = 0; i < 3; i++) {
            const Real local = dot(xyz(way), xyz(o->axis[i]));
            side[i] = local < -local ? -1.0_r : 1.0_r;
            outside[i] = Port_fabsf(local) - at(xyz(o->half), i);
            // Leaves the later entries of side and outside unset, so they may only be read when
            // touches is true.
            if (outside[i] > s->radius)
                return;
        }
        // A center between two pairs of faces is measured against a face of the third axis. The
        // loop has shown that this one is no further than the radius, so no other test is needed.
        if (outside[0] < 0.0_r && outside[1] < 0.0_r)
            face = 2;
        else if (outside[0] < 0.0_r && outside[2] < 0.0_r)
            face = 1;
        else if (outside[1] < 0.0_r && outside[2] < 0.0_r)
            face = 0;
        if (face >= 0) {
            touches = true;
            return;
        }
        // An edge or a corner is nearest; a slab that the center lies in counts for nothing.
        const auto square = [this](i32 i) { return isOutside(i) ? outside[i] * outside[i] : 0.0_r; };
        // Each axis alone was within the radius, but a corner can still be out of reach: 0.8
        // outside on two axes gives 1.28, more than the square of a radius of 1.
        distanceSq = square(0) + square(1) + square(2);
        touches = distanceSq <= s->radius * s->radius;
    }

    bool isOutside(i32 i) const { return outside[i] >= 0.0_r; }

    Real side[3];
    // How far the center lies beyond the face, negative between the two faces: 3 along an axis
    // with a half size of 2 gives 1.
    Real outside[3];
    // Stays -1 when an edge or corner is nearest, and when the loop finds the sphere out of reach.
    i32 face = -1;
    Real distanceSq = 0.0_r;
    bool touches = false;
};

// The corner or edge of a box that lies furthest along a direction; of the axis without, its middle.
Vec3 furthestPoint(const ColObb *o, const Vec3 &direction, i32 without)
{
    Vec3 p = xyz(o->center);
    for (i32 i : kOthers[without]) {
        const Vec3 reach = xyz(o->axis[i]) * at(xyz(o->half), i);
        p = dot(reach, direction) > 0.0_r ? p + reach : p - reach;
    }
    return p;
}

// Where an edge of a and an edge of b come closest.
void contactOfEdges(const ColObb *a, const ColObb *b, i32 axisA, i32 axisB, const Vec4 &way, Vec4 *normal,
                    Vec4 *contact)
{
    Vec4 across;
    Vec3_Cross(&across, &a->axis[axisA], &b->axis[axisB]);
    // way runs from a to b, so the flip makes the direction point towards b whichever sign the
    // cross product had. Each box then gives its edge furthest towards the other.
    const Vec3 towardsB = xyz(across) * (dot(xyz(across), xyz(way)) < 0.0_r ? -1.0_r : 1.0_r);
    const Vec4 onA = point(furthestPoint(a, towardsB, axisA));
    const Vec4 onB = point(furthestPoint(b, towardsB * -1.0_r, axisB));
    Real s, t;
    Col_LineLineParams(&s, &t, &onA, &a->axis[axisA], &onB, &b->axis[axisB]);
    const Vec3 nearA = xyz(onA) + xyz(a->axis[axisA]) * s, nearB = xyz(onB) + xyz(b->axis[axisB]) * t;
    *contact = withW(nearA, contact->w);
    *normal = withW(nearB - nearA, normal->w);
    // The boxes overlap here, so a's edge lies beyond b's and the normal points from b back to a,
    // as it does for faces.
    Vec3_Normalize(normal, normal);
}

// The corner of box that lies deepest in the other one, whose face has the normal; turn tells how the box's axes lie
// towards it.
void contactOfFace(const ColObb *box, const Vec4 &axis, const Real turn[3], bool isAlongAxis, Vec4 *normal,
                   Vec4 *contact)
{
    // Just below 0, so that rounding about a right angle does not make the corner jump: 1e-6 and
    // -1e-6 both pick the positive side.
    constexpr Real kNearlyZero = Real::fromBits(0xB727C5AC); // -1e-5
    Vec3 corner = xyz(box->center);
    for (i32 i = 0; i < 3; i++) {
        const Vec3 reach = xyz(box->axis[i]) * (turn[i] > kNearlyZero ? 1.0_r : -1.0_r) * at(xyz(box->half), i);
        corner = isAlongAxis ? corner + reach : corner - reach;
    }
    *contact = withW(corner, contact->w);
    *normal = withW(xyz(axis), normal->w);
}

Vec4 negated(const Vec4 &v)
{
    return {-v.x, -v.y, -v.z, v.w};
}

} // namespace

// Axes and world corners are not filled in here, and the center holds only until ColObb_Update
// replaces it with row 3 of the placing.
void ColObb_Init(ColObb *o, const Vec4 *center, Real halfX, Real halfY, Real halfZ)
{
    o->center = point(xyz(*center));
    o->half = {halfX, halfY, halfZ, 1.0_r};
    // Bits 0, 1 and 2 of i flip x, y and z: corner 5 is (-halfX, halfY, -halfZ).
    for (i32 i = 0; i < 8; i++)
        o->localCorner[i] = {i & 1 ? -halfX : halfX, i & 2 ? -halfY : halfY, i & 4 ? -halfZ : halfZ, 1.0_r};
}

// Rows 0 to 2 are taken as they are and must have length 1: a scale in them would stretch the
// projections, but not half.
void ColObb_Update(ColObb *o, const Mtx *placing)
{
    o->placing = *placing;
    for (i32 i = 0; i < 3; i++)
        Vec3_Copy(&o->axis[i], &placing->row[i]);
    Vec3_Copy(&o->center, &placing->row[3]);
    for (i32 i = 0; i < 8; i++)
        Mtx_MulVec4(&o->corner[i], placing, &o->localCorner[i]);
}

void ColBounds_OfObb(ColBox *b, const ColObb *o)
{
    StgAabb_SetEmpty(b);
    for (const Vec4 &corner : o->corner)
        ColBox_AddPointKeepW(b, &corner);
}

i32 ColObb_Overlaps(const ColObb *boxA, const ColObb *boxB)
{
    Vec4 way;
    Vec4_Sub(&way, &boxA->center, &boxB->center);
    const Pair p(boxA, boxB, &way);
    for (i32 i = 0; i < 3; i++) {
        // Only a true gap separates; boxes that just touch count as overlapping.
        if (Port_fabsf(p.wayOnA[i]) > p.reachOnA(i) || Port_fabsf(p.wayOnB[i]) > p.reachOnB(i))
            return 0;
    }
    for (i32 i = 0; i < 3; i++) {
        const auto [a0, a1] = kOthers[i];
        for (i32 j = 0; j < 3; j++) {
            const auto [b0, b1] = kOthers[j];
            // Projects on the cross product of A's axis i and B's axis j without normalizing it:
            // the distance and both reaches carry the same factor, so the comparison holds. For
            // exactly parallel axes all three are 0, which is no gap.
            const Real distance = Port_fabsf(p.turn[a0][j] * p.wayOnA[a1] - p.wayOnA[a0] * p.turn[a1][j]);
            const Real reachOfA = p.size[a1][j] * p.a[a0] + p.size[a0][j] * p.a[a1];
            const Real reachOfB = p.size[i][b0] * p.b[b1] + p.size[i][b1] * p.b[b0];
            if (distance > reachOfA + reachOfB)
                return 0;
        }
    }
    return 1;
}

i32 ColSphere_TestObb(const ColSphere *s, const ColObb *o)
{
    return Approach(s, o).touches;
}

i32 ColSphere_ContactObb(const ColSphere *s, const ColObb *o, Vec4 *normal, Vec4 *contact, Real *depth)
{
    const Approach approach(s, o);
    if (!approach.touches)
        return 0;
    Vec3 n;
    Real distance;
    if (approach.face >= 0) {
        // Negative when the center is inside the box, which makes the depth larger than the
        // radius.
        distance = approach.outside[approach.face];
        n = xyz(o->axis[approach.face]) * approach.side[approach.face];
    } else {
        distance = Port_sqrtf(approach.distanceSq);
        const auto part = [&](i32 i) {
            // 0.3 and 0.4 outside on two axes make a distance of 0.5 and weights of 0.6 and 0.8,
            // so n has length 1.
            const Real weight = approach.isOutside(i) ? approach.side[i] * approach.outside[i] / distance : 0.0_r;
            return xyz(o->axis[i]) * weight;
        };
        n = part(0) + part(1) + part(2);
    }
    *normal = withW(n, normal->w);
    *contact = withW(xyz(s->center) - n * s->radius, contact->w);
    *depth = s->radius - distance;
    return 1;
}

i32 ColObb_Contact(const ColObb *boxA, const ColObb *boxB, Vec4 *normal, Vec4 *contact, Real *depth)
{
    // From A to B, the other way round than in ColObb_Overlaps; the signs chosen at the end rely
    // on it.
    const Vec4 way = point(xyz(boxB->center) - xyz(boxA->center));
    const Pair p(boxA, boxB, &way);
    // best numbers the axes: 0 to 2 are A's faces, 3 to 5 B's, and from 6 on pairs of edges. 11 is
    // 6 + 3 * 1 + 2, axis 1 of A with axis 2 of B.
    constexpr i32 kFacesOfB = 3, kEdges = 6;
    Real least = Real::fromBits(0x7F7FFFFF);
    i32 best = 0;
    const auto isApart = [&](Real penetration, i32 axis) {
        // Keeps the axis of least overlap, the shortest way to part the boxes. On a tie the
        // earlier axis stays, so faces win over edges.
        if (penetration < least) {
            least = penetration;
            best = axis;
        }
        // A negative overlap is a gap; the function then returns 0 with normal, contact and depth
        // untouched.
        return penetration < 0.0_r;
    };

    for (i32 i = 0; i < 3; i++) {
        if (isApart(p.reachOnA(i) - Port_fabsf(p.wayOnA[i]), i))
            return 0;
    }
    for (i32 i = 0; i < 3; i++) {
        if (isApart(p.reachOnB(i) - Port_fabsf(p.wayOnB[i]), kFacesOfB + i))
            return 0;
    }
    for (i32 x = 0; x < 3; x++) {
        const auto [a0, a1] = kOthers[x];
        for (i32 i = 0; i < 3; i++) {
            const auto [b0, b1] = kOthers[i];
            const auto length = [](Real u, Real v) { return Port_sqrtf(u * u + v * v); };
            const Real lengthOnB = length(p.turn[x][b1], p.turn[x][b0]);
            const Real lengthOnA = x == 0 && i == 0 ? lengthOnB : length(p.turn[a1][i], p.turn[a0][i]);
            const Real onA = Port_fabsf(p.wayOnA[a1] * p.turn[a0][i] - p.wayOnA[a0] * p.turn[a1][i]);
            const Real onB = Port_fabsf(p.wayOnB[b0] * p.turn[x][b1] - p.wayOnB[b1] * p.turn[x][b0]);
            if (Port_fabsf(lengthOnA - lengthOnB) <= kTolerance || Port_fabsf(onB - onA) <= kTolerance)
                continue;
            const Real reachOfA = p.a[a0] * p.size[a1][i] + p.a[a1] * p.size[a0][i];
            const Real reachOfB = p.b[b0] * p.size[x][b1] + p.b[b1] * p.size[x][b0];
            // The cross product of two axes is shorter than 1 unless they stand at right angles;
            // dividing by its length makes the overlap comparable with those of the faces.
            const Real penetration = (reachOfA + reachOfB - onA) / (lengthOnA == 0.0_r ? kTolerance : lengthOnA);
            if (penetration != 0.0_r && isApart(penetration, kEdges + 3 * x + i))
                return 0;
        }
    }

    *depth = least;
    if (best >= kEdges) {
        contactOfEdges(boxA, boxB, (best - kEdges) / 3, (best - kEdges) % 3, way, normal, contact);
    } else if (best >= kFacesOfB) {
        const i32 y = best - kFacesOfB;
        const Real turn[3] = {p.turn[0][y], p.turn[1][y], p.turn[2][y]};
        // With B ahead on its own axis, A's deepest corner lies along that axis, and the normal
        // runs against it, from B to A.
        const bool isAhead = p.wayOnB[y] > 0.0_r;
        contactOfFace(boxA, isAhead ? negated(boxB->axis[y]) : boxB->axis[y], turn, isAhead, normal, contact);
    } else {
        const bool isBehind = p.wayOnA[best] <= 0.0_r;
        contactOfFace(boxB, isBehind ? boxA->axis[best] : negated(boxA->axis[best]), p.turn[best], isBehind, normal,
                      contact);
    }
    return 1;
}

void Col_LineLineParams(Real *s, Real *t, const Vec4 *p0, const Vec4 *d0, const Vec4 *p1, const Vec4 *d1)
{
    *s = *t = 0.0_r;
    // The formulas below leave out the squared lengths because they are 1; with other directions s
    // and t stay 0.
    for (const Vec4 *direction : {d0, d1}) {
        if (!Col_NearEq(Vec3_LengthSq(direction), 1.0_r, kTolerance))
            return;
    }
    const Vec3 r = xyz(*p1) - xyz(*p0);
    const Real a = dot(r, xyz(*d0)), b = dot(r, xyz(*d1)), c = dot(xyz(*d0), xyz(*d1));
    // Minus the squared sine of the angle between the lines: -1 at right angles and 0 for parallel
    // ones, where the division would fail.
    const Real determinant = c * c - 1.0_r;
    if (determinant >= -kTolerance)
        return;
    // With p0 = (0, 0, 0), d0 = (1, 0, 0), p1 = (2, 3, 0) and d1 = (0, 1, 0), a is 2, b is 3, c is
    // 0 and e is -1. So s = 2 and t = -3, and both lines meet at (2, 0, 0).
    const Real e = 1.0_r / determinant;
    *s = (b * c - a) * e;
    *t = (b - a * c) * e;
}
