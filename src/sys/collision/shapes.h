// The shapes of hit and push tests, and the simple tests among them. A shape's points carry w = 1.
//
// Everything here computes as the FPU does, except where it calls the vector routines. Tests return 1 for a hit and
// leave their results alone otherwise.
#pragma once

#include "core/math/types.h"

struct ColBox {
    Vec3 min, max;
};
static_assert(sizeof(ColBox) == 24);

struct ColSphere {
    Vec4 center;
    Real radius;
    Real radiusSq;
};

struct ColCapsule {
    Vec4 end[2];
    Real radius;
};

struct ColSeg {
    Vec4 start, end;
};

struct ColRay {
    Vec4 origin;
    Vec4 direction; // of length 1
};

struct ColTri {
    Vec4 vertex[3];
    Vec4 normal; // w is the plane constant: normal x p = w on the plane
};

struct ColPlane {
    Vec4 normal; // w is a constant whose sign depends on the operation
};

void StgAabb_SetEmpty(ColBox *b);
void ColBox_SetCenterHalf(ColBox *b, const Vec4 *center, const Vec4 *half);
void ColBox_AddPoint(ColBox *b, Vec4 *p); // sets p's w to 1
void ColBox_AddPointKeepW(ColBox *b, const Vec4 *p);
void ColBox_GetCenter(const ColBox *b, Vec4 *out);
void ColBox_GetHalf(const ColBox *b, Vec4 *out);
void ColBox_GetSize(const ColBox *b, Vec4 *out);
i32 ColBox_HasVolume(const ColBox *b);
i32 ColBox_ContainsPoint(const ColBox *b, const Vec4 *p);
i32 ColBox_Overlaps(const ColBox *a, const ColBox *b); // also when they only touch
// Where the ray enters the box; its origin when that lies inside.
i32 ColBox_ClipRay(const ColBox *b, const ColRay *ray, Vec4 *out);
i32 ColBox_TestSegment(const ColBox *b, const ColSeg *seg);

void ColBounds_OfSeg(ColBox *b, const ColSeg *seg);
void ColBounds_OfSphere(ColBox *b, const ColSphere *s);
void ColBounds_AddSphere(ColBox *b, const ColSphere *s);
void ColBounds_OfCapsule(ColBox *b, const ColCapsule *c);

void ColSphere_Set(ColSphere *s, const Vec4 *center, Real radius);
void ColSeg_Set(ColSeg *seg, const Vec4 *a, const Vec4 *b);
void ColCapsule_Set(ColCapsule *c, const Vec4 *a, const Vec4 *b, Real radius);
void ColTri_Set(ColTri *t, const Vec4 *a, const Vec4 *b, const Vec4 *c, const Vec4 *normal);
void ColRay_FromSeg(ColRay *ray, const ColSeg *seg);
void ColSeg_GetMidpoint(const ColSeg *seg, Vec4 *out);
// The capsule's axis from tip to tip, and its direction.
void ColCapsule_GetLongSeg(ColSeg *seg, const ColCapsule *c);
void ColCapsule_GetLongSegDir(ColSeg *seg, Vec4 *direction, const ColCapsule *c);
void ColCapsule_GetBoundSphere(ColSphere *s, const ColCapsule *c);

i32 ColSphere_TestSphere(const ColSphere *a, const ColSphere *b);
// The normal points from b to a.
i32 ColSphere_ContactSphere(const ColSphere *a, const ColSphere *b, Vec4 *normal, Vec4 *point, Real *depth);
// When two moving spheres first touch.
i32 ColSphere_SweepSphere(const ColSphere *a, const ColSphere *b, const Vec4 *velocityA, const Vec4 *velocityB,
                          Real *time);
// Where two spheres that touch have to go to part, and the direction from a to b.
i32 ColSphere_SeparateSphere(const ColSphere *a, const ColSphere *b, Vec4 *newA, Vec4 *newB, Vec4 *normal);
i32 ColSphere_TestRay(const ColSphere *s, const ColRay *ray, Real *distance, Vec4 *out);

// From p to the endless line through a and b.
Real ColLine_DistSqPoint(const Vec4 *p, const Vec4 *a, const Vec4 *b, Vec4 *closest);
Real ColLine_DistPoint(const Vec4 *p, const Vec4 *a, const Vec4 *b, Vec4 *closest);

// Where the endless lines through p0 and p1 and through q0 and q1 cross in a plane, as a fraction of the way from p0 to
// p1 (time may be null).
struct ColPoint2 {
    Real x, y;
};
i32 ColLine2_Intersect(ColPoint2 p0, ColPoint2 p1, ColPoint2 q0, ColPoint2 q1, Real *time);

i32 Col_NearEq(Real a, Real b, Real epsilon);

void ColPlane_FromPoints(ColPlane *plane, const Vec4 *a, const Vec4 *b, const Vec4 *c); // normal x p + w = 0
void ColPlane_ProjectPoint(Vec4 *out, const ColPlane *plane, const Vec4 *p);            // the same
Real ColPlane_DistPoint(const ColPlane *plane, const Vec4 *p);                          // normal x p - w, as ColTri's
