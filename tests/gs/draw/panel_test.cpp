/*
 * Checks menu_panel_slice, which cuts triangles down to the slab between two x positions, then
 * moves and stretches the result. The tests build panels from corner(), whose colour and texture
 * coordinates follow from the position, so that any vertex made by a cut can be checked from its
 * position alone. Areas and vertex counts show that nothing is lost or drawn twice.
 */
#include "gs/draw/panel.h"

#include "gs/draw/records.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

namespace {

GsDrawVertex corner(float x, float y)
{
    return {
        .x = x, .y = y, .z = x, .r = static_cast<u8>(x), .g = 0, .b = 0, .a = 0x80, .s = x / 100, .t = y / 100, .q = 1};
}

// Half the cross product of two edges; the absolute value makes the winding irrelevant, and
// vertices that don't complete a triangle are left out.
double areaOf(const std::vector<GsDrawVertex> &triangles)
{
    double area = 0;
    for (std::size_t i = 0; i + 3 <= triangles.size(); i += 3) {
        const GsDrawVertex *p = &triangles[i];
        area += std::abs((p[1].x - p[0].x) * (p[2].y - p[0].y) - (p[1].y - p[0].y) * (p[2].x - p[0].x)) / 2;
    }
    return area;
}

std::vector<GsDrawVertex> slice(const std::vector<GsDrawVertex> &in, float x0, float x1, float scale, float offset)
{
    // A triangle cut by two parallel lines has at most five corners, which is three triangles: 9
    // vertices for 3.
    std::vector<GsDrawVertex> out(in.size() * 3);
    out.resize(static_cast<std::size_t>(
        menu_panel_slice(out.data(), in.data(), static_cast<i32>(in.size()), x0, x1, scale, offset)));
    return out;
}

TEST(MenuPanel, SlabsMakeUpTheWholeAndKeepItsTexture)
{
    // The fourth corner begins a triangle that is never completed and must add nothing to the area
    // of 100 * 80 / 2.
    const std::vector<GsDrawVertex> panel = {corner(0, 0), corner(100, 0), corner(50, 80), corner(7, 7)};
    double area = 0;
    for (const auto &[from, to] : {std::pair{0.0F, 20.0F}, {20.0F, 50.0F}, {50.0F, 100.0F}}) {
        const std::vector<GsDrawVertex> slab = slice(panel, from, to, 1, 0);
        area += areaOf(slab);
        for (const GsDrawVertex &v : slab) {
            EXPECT_GE(v.x, from);
            EXPECT_LE(v.x, to);
            EXPECT_NEAR(v.s, v.x / 100, 1e-5);
            EXPECT_NEAR(v.t, v.y / 100, 1e-5);
            EXPECT_NEAR(v.r, v.x, 0.5);
        }
    }
    EXPECT_NEAR(area, 4000, 0.01);
}

TEST(MenuPanel, ASlabIsMovedAndStretched)
{
    const std::vector<GsDrawVertex> panel = {corner(10, 0), corner(20, 0), corner(10, 10)};
    const std::vector<GsDrawVertex> slab = slice(panel, 0, 100, 2, 5);
    ASSERT_EQ(slab.size(), 3u);
    // The offset comes before the scale: (10 + 5) * 2 = 30 and (20 + 5) * 2 = 50.
    EXPECT_EQ(slab[0].x, 30);
    EXPECT_EQ(slab[1].x, 50);
    EXPECT_TRUE(slice(panel, 30, 40, 1, 0).empty());
    // Between 20 and 60 this triangle is a four-sided shape, so two triangles.
    EXPECT_EQ(slice({corner(0, 0), corner(100, 50), corner(0, 100)}, 20, 60, 1, 0).size(), 6u);
    // The corner at x = 50 lies inside the slab and the others are cut off, which leaves five
    // corners and three triangles.
    EXPECT_EQ(slice({corner(0, 0), corner(100, 10), corner(50, 100)}, 20, 60, 1, 0).size(), 9u);
}

} // namespace
