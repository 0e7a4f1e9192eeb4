/*
 * Each triangle is clipped first at x0 and then, as a polygon, at x1; what remains is moved,
 * scaled and written out as a fan of triangles. Colour, depth and texture coordinates are
 * interpolated at the cuts, so the art on a slab isn't squeezed by the clipping itself. The input
 * is a plain triangle list and stays unchanged.
 */
#include "gs/draw/panel.h"

#include "gs/draw/records.h"

#include <algorithm>

namespace {

// A triangle gains one vertex with each of the two cuts.
constexpr i32 kMostVertices = 5;

float between(float from, float to, float part)
{
    return from + (to - from) * part;
}

u8 between(u8 from, u8 to, float part)
{
    return static_cast<u8>(between(static_cast<float>(from), static_cast<float>(to), part) + 0.5f);
}

GsDrawVertex cut(const GsDrawVertex &from, const GsDrawVertex &to, float x)
{
    const float part = (x - from.x) / (to.x - from.x);
    return {
        .x = x,
        .y = between(from.y, to.y, part),
        .z = between(from.z, to.z, part),
        .r = between(from.r, to.r, part),
        .g = between(from.g, to.g, part),
        .b = between(from.b, to.b, part),
        .a = between(from.a, to.a, part),
        .s = between(from.s, to.s, part),
        .t = between(from.t, to.t, part),
        .q = between(from.q, to.q, part),
    };
}

// Clips a polygon at `x` and keeps the right side or the left one. Returns the vertices written.
i32 menu_panel_clip(const GsDrawVertex *in, i32 count, GsDrawVertex *out, float x, bool keepRight)
{
    // A vertex exactly on the line counts as kept from either side, so two slabs that share a cut
    // both reach it.
    const auto isKept = [&](const GsDrawVertex &vertex) { return keepRight ? vertex.x >= x : vertex.x <= x; };
    i32 written = 0;
    for (i32 i = 0; i < count; i++) {
        // The first edge starts at the last vertex, which closes the polygon.
        const GsDrawVertex &from = in[i ? i - 1 : count - 1];
        const GsDrawVertex &to = in[i];
        // The ends lie on different sides here, so their x differ and cut() never divides by zero.
        if (isKept(from) != isKept(to))
            out[written++] = cut(from, to, x);
        if (isKept(to))
            out[written++] = to;
    }
    return written;
}

} // namespace

i32 menu_panel_slice(GsDrawVertex *out, const GsDrawVertex *in, i32 count, float x0, float x1, float scale,
                     float offset)
{
    i32 written = 0;
    for (i32 i = 0; i + 3 <= count; i += 3) {
        GsDrawVertex rightOfX0[kMostVertices];
        GsDrawVertex slab[kMostVertices];
        const i32 corners = menu_panel_clip(in + i, 3, rightOfX0, x0, true);
        const i32 kept = menu_panel_clip(rightOfX0, corners, slab, x1, false);
        // Only after both cuts, because x0 and x1 are places before the move.
        for (i32 k = 0; k < kept; k++)
            slab[k].x = (slab[k].x + offset) * scale;
        // Five corners give three triangles, hence nine vertices; fewer than three corners give
        // none.
        for (i32 k = 2; k < kept; k++) {
            out[written++] = slab[0];
            out[written++] = slab[k - 1];
            out[written++] = slab[k];
        }
    }
    return written;
}
