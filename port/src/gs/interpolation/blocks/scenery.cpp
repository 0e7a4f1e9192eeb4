/*
 * Tells whether the straight way of the camera's centre between two ticks cuts through a triangle
 * of the scenery. Each triangle is first held against a box around that way, and only those that
 * reach into it get the exact test. The view's camera must already have both centres and its list
 * of scene screens.
 */
#include "gs/interpolation/blocks/scenery.h"

#include "gs/interpolation/blocks/matching.h"

#include <algorithm>
#include <cmath>

namespace {

struct Point {
    float x, y, z;

    Point operator-(const Point &p) const { return {x - p.x, y - p.y, z - p.z}; }
};

float dot(const Point &a, const Point &b)
{
    return a.x * b.x + a.y * b.y + a.z * b.z;
}

Point cross(const Point &a, const Point &b)
{
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

struct Path {
    Point from, to;
    Point low, high; // of the box around it

    Path(const double a[3], const double b[3]) : from(pointAt(a)), to(pointAt(b))
    {
        // Keeps the box from being flat when the way runs along an axis, and leaves room for
        // rounding.
        constexpr float kMargin = 0.01f;
        low = {std::min(from.x, to.x) - kMargin, std::min(from.y, to.y) - kMargin, std::min(from.z, to.z) - kMargin};
        high = {std::max(from.x, to.x) + kMargin, std::max(from.y, to.y) + kMargin, std::max(from.z, to.z) + kMargin};
    }

    float length() const
    {
        const Point way = to - from;
        return std::abs(way.x) + std::abs(way.y) + std::abs(way.z);
    }

    // True means a sure miss. False means only that the boxes overlap, so hits has to decide.
    bool passes(const Point (&triangle)[3]) const
    {
        return isBeside(triangle, &Point::x) || isBeside(triangle, &Point::y) || isBeside(triangle, &Point::z);
    }

    bool hits(const Point (&triangle)[3]) const
    {
        // Solves from + t * way = a + u * ab + v * ac. The point is in the triangle when u and v
        // are not negative and add up to at most 1, and on the way when t lies between 0 and 1,
        // such as 0.5 for halfway. Either side of the triangle counts.
        const auto &[a, b, c] = triangle;
        const Point way = to - from, ab = b - a, ac = c - a, start = from - a;
        const Point across = cross(way, ac);
        // Near zero when the way runs parallel to the triangle or the triangle has no area; the
        // divisions below would then be worthless.
        const float determinant = dot(ab, across);
        if (std::abs(determinant) < 1e-12f)
            return false;
        const Point lift = cross(start, ab);
        const float u = dot(start, across) / determinant;
        const float v = dot(way, lift) / determinant;
        const float t = dot(ac, lift) / determinant;
        return u >= 0 && v >= 0 && u + v <= 1 && t > 0 && t < 1;
    }

private:
    static Point pointAt(const double p[3])
    {
        return {static_cast<float>(p[0]), static_cast<float>(p[1]), static_cast<float>(p[2])};
    }

    // The whole triangle on one side of the box.
    bool isBeside(const Point (&t)[3], float Point::*axis) const
    {
        const auto [least, most] = std::minmax({t[0].*axis, t[1].*axis, t[2].*axis});
        return most < low.*axis || least > high.*axis;
    }
};

Point vertex(u32 index)
{
    const float *position = gsVuVerts[gsVuIdx[index]].quad[0];
    return {position[0], position[1], position[2]};
}

} // namespace

bool Interp_CameraHitsScenery(const InterpView &view)
{
    constexpr float kStandsStill = 0.05f;
    const InterpCamera &camera = view.camera;
    const Path path(camera.centreWas, camera.centreNow);
    if (path.length() <= kStandsStill)
        return false;
    // Interp_SceneryDraws can't be stopped, so after a hit the remaining draws return at once.
    bool hit = false;
    Interp_SceneryDraws(view, [&](const GsDraw &draw) {
        if (hit || !camera.isScene(gsVuUni[draw.block].word + kCameraWord))
            return;
        // Three indices make a triangle, and a remainder is left out: 8 indices give the triangles
        // at 0 and 3.
        for (u32 i = 0; i + 2 < draw.count && !hit; i += 3) {
            const Point triangle[3] = {vertex(draw.first + i), vertex(draw.first + i + 1), vertex(draw.first + i + 2)};
            hit = !path.passes(triangle) && path.hits(triangle);
        }
    });
    return hit;
}
