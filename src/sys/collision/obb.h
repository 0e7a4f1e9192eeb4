// Oriented boxes: the volumes of bodies and blows.
#pragma once

#include "sys/collision/shapes.h"

struct ColObb {
    Vec4 center;
    Vec4 half;
    Vec4 axis[3];
    Mtx placing;
    Vec4 localCorner[8];
    Vec4 corner[8];
};

void ColObb_Init(ColObb *o, const Vec4 *center, Real halfX, Real halfY, Real halfZ);
void ColObb_Update(ColObb *o, const Mtx *placing);
void ColBounds_OfObb(ColBox *b, const ColObb *o);

i32 ColObb_Overlaps(const ColObb *a, const ColObb *b);
i32 ColSphere_TestObb(const ColSphere *s, const ColObb *o);
// The normal points from the box to the sphere. Only x, y and z of the results are written.
i32 ColSphere_ContactObb(const ColSphere *s, const ColObb *o, Vec4 *normal, Vec4 *point, Real *depth);
i32 ColObb_Contact(const ColObb *a, const ColObb *b, Vec4 *normal, Vec4 *point, Real *depth);

// Where two lines with directions of length 1 come closest, as distances from their points. Parallel ones give 0.
void Col_LineLineParams(Real *s, Real *t, const Vec4 *p0, const Vec4 *d0, const Vec4 *p1, const Vec4 *d1);
