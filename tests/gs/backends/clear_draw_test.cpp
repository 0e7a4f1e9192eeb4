/*
 * Checks which draws clear_draw() accepts as a plain clear of the whole target, and the depth it
 * reports for them. The fixture builds one draw that qualifies; the test then spoils a single
 * property at a time, in the record, the pipeline key or the vertices, and expects a refusal each
 * time.
 */
#include "gs/backends/clear_draw.h"
#include "tests/gs/backends/record_renderer.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

class ClearDraw : public testing::Test {
protected:
    ClearDraw()
    {
        // At twice the size, the 512 by 448 of the vertices matches the scissor of 1024 by 896.
        gsScale = 2;
        gsZMax = 0xFFFFFF;
        GsDraw_AllocateLists();
        draw.count = 6;
        draw.scissor[2] = 1024;
        draw.scissor[3] = 896;
        // Two triangles that share the diagonal from the upper right to the lower left corner.
        const float corners[6][2] = {{0, 0}, {512, 0}, {0, 448}, {512, 0}, {0, 448}, {512, 448}};
        for (i32 i = 0; i < 6; i++)
            gsVerts[i] = {corners[i][0], corners[i][1], 0.25F, 0, 0, 0, 0, 0, 0, 1};
    }

    GsDraw draw{};
    float depth = -1;
};

TEST_F(ClearDraw, IsAWholeBlackRectangleThatNothingHoldsBack)
{
    ASSERT_EQ(clear_draw(&draw, kOpaque, &depth), 1);
    // The depth may come out a trifle below that of the vertices, but never above it.
    EXPECT_LE(depth, 0.25F);
    EXPECT_GT(depth, 0.2499999F);

    struct Case {
        const char *name;
        std::function<void(GsDraw &)> change;
        u32 key = kOpaque;
    };
    const Case cases[] = {
        {"special", [](GsDraw &d) { d.native = kDrawOutline; }},
        {"vector unit", [](GsDraw &d) { d.vuProgram = kFromVuProgram4; }},
        {"textured", [](GsDraw &d) { d.texMode = kTexImage; }},
        {"alpha test", [](GsDraw &d) { d.alphaTest = 2; }},
        {"destination alpha", [](GsDraw &d) { d.dateMode = 1; }},
        {"FBA", [](GsDraw &d) { d.fba = 1; }},
        {"native pass", [](GsDraw &d) { d.wall = 1; }},
        {"scissor", [](GsDraw &d) { d.scissor[2] = 1000; }},
        {"scissor origin", [](GsDraw &d) { d.scissor[0] = 2; }},
        {"blending", [](GsDraw &) {}, kOpaque | kKeyBlend},
        {"stencil", [](GsDraw &) {}, kOpaque | kKeyAlphaVariant},
        {"mask", [](GsDraw &) {}, kOpaque & ~(1U << kKeyColourMaskShift)},
        {"depth test", [](GsDraw &) {}, kOpaque | 3 << kKeyDepthTestShift},
        {"colour", [](GsDraw &) { gsVerts[3].g = 1; }},
        {"slope", [](GsDraw &) { gsVerts[3].z = 0.5F; }},
        {"twice the same half", [](GsDraw &) { std::copy_n(gsVerts, 3, gsVerts + 3); }},
        {"a gap", [](GsDraw &) { gsVerts[3].x = 500; }},
    };
    // Some cases change the global vertices and not their copy of the draw, so these are put back
    // after each case.
    const std::vector<GsDrawVertex> vertices(gsVerts, gsVerts + 6);
    for (const Case &c : cases) {
        GsDraw changed = draw;
        c.change(changed);
        EXPECT_EQ(clear_draw(&changed, c.key, &depth), 0) << c.name;
        std::ranges::copy(vertices, gsVerts);
    }
}

} // namespace
