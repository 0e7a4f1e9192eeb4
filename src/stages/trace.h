// What lines and spheres hit of the stage.
#pragma once

#include "sys/collision/mesh.h"

struct StgColHit {
    i32 hit; // 1 when the last segment has hit something
    Vec4 point;
    ColPoly polygon;
    i32 object; // the whole breakable object that was hit, or -1
};

struct StgContacts {
    static constexpr i32 kMost = 64;

    i32 count;
    ColTri triangles[kMost];
};

i32 StgCol_TraceSegment(const ColSeg *segment); // 1 for a hit; 0 without a stage
const StgColHit *StgCol_GetHit();

// Moves a sphere through one zone. Returns 1 when it meets a polygon; null for what isn't wanted.
i32 StgCol_TraceSphere(i32 zone, const ColCapsule *way, Vec4 *point, Real *fraction, ColTri *triangle);

// The triangles that a sphere touches; those over the most are left out. Returns whether there are any.
i32 StgCol_CollectSphere(const ColSphere *sphere, StgContacts *contacts);

// How much of the way from a point to a camera is free of the stage, from 0 to 1.
Real SpecCamera_StageRay(const Vec4 *from, const Vec4 *to);
void SpecCamera_AvoidStage(Vec4 *eye, const Vec4 *from); // stops it before it goes through a wall
