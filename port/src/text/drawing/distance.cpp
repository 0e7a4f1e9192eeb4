/*
 * Finds each pixel's distance to the nearest site, working on squares along the rows, then on
 * those results along the columns, with the root taken last. Each line is done in two passes: one
 * gathers the lowest parabolas, the other reads them off from left to right.
 */
#include "text/drawing/distance.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kLeastNoSite = 1e11f;

} // namespace

// Each site's distances form a parabola. The lowest ones at each place are kept with the bounds between which they are
// the lowest.
void menu_text_distance_line(const float *in, float *out, i32 count, i32 stride, i32 *sites, float *bounds)
{
    i32 kept = 0;
    bounds[0] = -kNoSite;
    for (i32 i = 0; i < count; i++) {
        const float own = in[i * stride];
        // A row without sites comes out as kNoSite, so the column pass skips its values here.
        if (own >= kLeastNoSite)
            continue;
        float begin = -kNoSite;
        for (; kept > 0; kept--) {
            const i32 site = sites[kept - 1];
            // Where the two parabolas cross: value 0 at place 0 and value 8 at place 4 meet at (8
            // / 4 + 4) / 2 = 3.
            begin = ((own - in[site * stride]) / static_cast<float>(i - site) + static_cast<float>(i + site)) / 2;
            // Otherwise the older parabola is nowhere the lowest, so it is dropped and the one
            // before it tried.
            if (begin > bounds[kept - 1])
                break;
            begin = -kNoSite;
        }
        sites[kept] = i;
        bounds[kept] = begin;
        bounds[++kept] = kNoSite;
    }
    for (i32 i = 0, site = 0; i < count; i++) {
        if (kept == 0) {
            out[i * stride] = kNoSite;
            continue;
        }
        // Moves forward only; the last bound, kNoSite, stops it.
        while (bounds[site + 1] < static_cast<float>(i))
            site++;
        const float distance = static_cast<float>(i - sites[site]);
        out[i * stride] = distance * distance + in[sites[site] * stride];
    }
}

std::vector<float> distances(std::vector<float> squares, i32 width, i32 height)
{
    std::vector<float> rows(squares.size());
    std::vector<i32> sites(static_cast<u32>(std::max(width, height)));
    std::vector<float> bounds(sites.size() + 1);
    for (i32 y = 0; y < height; y++)
        menu_text_distance_line(&squares[static_cast<u32>(y * width)], &rows[static_cast<u32>(y * width)], width, 1,
                                sites.data(), bounds.data());
    for (i32 x = 0; x < width; x++)
        menu_text_distance_line(&rows[static_cast<u32>(x)], &squares[static_cast<u32>(x)], height, width, sites.data(),
                                bounds.data());
    for (float &square : squares)
        square = std::sqrt(square);
    return squares;
}
