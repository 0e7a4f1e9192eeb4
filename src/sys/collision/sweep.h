// What moves against a stage meets its triangles: spheres that stand or sweep, and segments.
#pragma once

#include "sys/collision/shapes.h"

struct ColSweep {
    ColCapsule capsule;
    ColSphere sphere; // at the start
    Vec4 motion;
    Vec4 direction;
    Real length;
};

i32 ColTri_ContainsPoint(const ColTri *tri, const Vec4 *p);
// The closest point is v0 + s * (v1 - v0) + t * (v2 - v0); s and t may be null. A triangle without an area is 1e4 away.
Real ColTri_DistSqPoint(const Vec4 *p, const ColTri *tri, Real *s, Real *t);
void ColTri_GetPoint(Vec4 *out, const ColTri *tri, Real s, Real t);

i32 ColSphere_TestTri(Vec4 *closest, const ColSphere *sphere, const ColTri *tri);
// Only through the triangle's front; time is the fraction of the way from start to end.
i32 ColSeg_TestTri(const ColSeg *seg, const ColTri *tri, Vec4 *out, Real *time);
// Where the endless line through p0 and p1 crosses the sphere. Every output may be null.
i32 ColSphere_TestLine(const ColSphere *sphere, const Vec4 *p0, const Vec4 *p1, i32 *count, Real *t1, Real *t2);

void ColSweep_FromCapsule(ColSweep *sweep, const ColCapsule *capsule);
// Where the sphere is when it first touches a triangle that faces it, and how far it has come.
i32 ColSweep_TestTri(const ColSweep *sweep, const ColTri *tri, Vec4 *position, Real *distance);

// 1 when two segments meet; the points where they come closest.
i32 ColSeg_ClosestToSeg(const ColSeg *a, const ColSeg *b, Vec4 *onA, Vec4 *onB);
