// One point on its way to the screen, for the routines of this folder.
#pragma once

#include "sys/math/vu_lanes.h"

struct ProjectedPoint {
    ProjectedPoint(const Mtx &m, const Vec4 &v);

    bool isInRange() const;
    Vec4 texture(const Vec4 &uv, Real w) const;

    Vec4 position; // in pixels; w is the distance
    VuReal q;      // 1 / w
};
