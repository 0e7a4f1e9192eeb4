// How strong a screen effect is at each distance: a smooth line through three points.
#pragma once

#include "core/math/types.h"

struct StgCurve {
    // A point is (distance, 0, strength, 1), both from 0 to 255.
    struct Point {
        Vec4 position;
        Vec4 out; // the tangents that leave and reach it
        Vec4 in;
    };

    Point points[3];
    i32 count; // of the table's entries that are written
};

constexpr i32 kCurveEntries = 256;

// As the stages' files have them: distance and strength of each.
void StgCurve_SetPoints(StgCurve *curve, const u8 points[3][2]);

// The strengths from 0 to 1. Sets the tangents of the middle point.
void StgCurve_Build(StgCurve *curve, Real table[kCurveEntries]);

// Returns the last strength.
Real StgCurve_AddSegment(StgCurve *curve, Real table[kCurveEntries], const StgCurve::Point *from,
                         const StgCurve::Point *to, i32 steps);
