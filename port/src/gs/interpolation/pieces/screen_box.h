// Places on the screen.
#pragma once

#include "platform/types.h"

#include <algorithm>
#include <cfloat>

struct ScreenPoint {
    float x, y, z;
};

struct ScreenBox {
    // Inside out at first, so that the first point sets all four edges.
    float left = FLT_MAX, top = FLT_MAX, right = -FLT_MAX, bottom = -FLT_MAX;

    template <class Point>
    ScreenBox(const Point *points, u32 count)
    {
        for (u32 i = 0; i < count; i++) {
            left = std::min(left, points[i].x);
            top = std::min(top, points[i].y);
            right = std::max(right, points[i].x);
            bottom = std::max(bottom, points[i].y);
        }
    }

    float area() const { return (right - left) * (bottom - top); }

    // Boxes that only touch have 0 in common. With x from 0 to 10 against 6 to 20, and y from 0 to
    // 5 in both, it is 4 * 5 = 20. Both signs are tested because two negative sides would multiply
    // to a positive area.
    float common(const ScreenBox &other) const
    {
        const float width = std::min(right, other.right) - std::max(left, other.left);
        const float height = std::min(bottom, other.bottom) - std::max(top, other.top);
        return width > 0 && height > 0 ? width * height : 0;
    }
};
