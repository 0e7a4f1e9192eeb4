/*
 * Checks where sprites end up when a 4:3 picture fills a screen of 1.778: kept in shape around a
 * pivot, or left stretched. The fixture sets the aspect and installs a recording renderer, then
 * each test sends sprites behind their markers through one helper and compares the edges, clip or
 * vertices that come out. The lists are emptied before each placement, but the menu mode, the HUD
 * layout and the frame counter stay as last set.
 */
#include "gs/draw/records.h"

#include "gs/chain.h"
#include "gs/display.h"
#include "gs/draw/settings.h"
#include "gs/placement/aspect.h"
#include "gs/placement/placement.h"
#include "tests/gs/gif_packet.h"
#include "tests/gs/recording_backend.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace {

// The part of its width that a piece keeps: 1333.3334 / 1778 is about 0.75, so 100 units become
// 75.
constexpr float kSqueeze = 1333.3334f / 1778;

class WideScreen : public testing::Test {
protected:
    WideScreen()
    {
        gGsMainFbp = 0;
        Port_SetAspectMilli(1778);
        Port_MenusWideSet(1);
    }

    RecordingBackend backend;

    struct Placed {
        float left, right;
        i32 scissorLeft, scissorRight;
        u32 vertices;
    };

    // The markers go ahead of the sprite in the same packet, so that they are in force when its
    // corners arrive. The edges are the extremes over all vertices, however many pieces the sprite
    // became, while the clip is that of the first draw, turned from left and width into left and
    // right. The sprite must therefore produce at least one draw.
    Placed place(std::initializer_list<u32> markers, float x0, float y0, float x1, float y1, u64 attributes = 0)
    {
        GsDraw_EmptyLists();
        GifPacket packet;
        packet.target(0);
        for (const u32 marker : markers)
            packet.reg(kGsMarker, marker);
        packet.reg(kGsPrim, kGsSprite | attributes).vertex(x0, y0).vertex(x1, y1).send();
        const auto [left, right] = std::minmax_element(
            gsVerts, gsVerts + gsVertCount, [](const GsDrawVertex &a, const GsDrawVertex &b) { return a.x < b.x; });
        const i32 *scissor = gsDraws[0].scissor;
        return {left->x, right->x, scissor[0], scissor[0] + scissor[2], gsVertCount};
    }
};

TEST_F(WideScreen, HudPiecesKeepTheirShapeAtTheirEdge)
{
    struct Case {
        u32 marker;
        i32 layout;
        float x0, x1, pivot;
    };
    // Distances to the pivot shrink: 400 to 500 around 512 becomes about 428 to 503. Layout 2
    // moves the pivot of the left and right pieces to the middle, 256.
    const Case cases[] = {
        {kMarkerHudLeft, 0, 20, 100, 0},   {kMarkerHudRight, 0, 400, 500, 512},   {kMarkerHudMiddle, 0, 200, 300, 256},
        {kMarkerHudByPlace, 0, 0, 100, 0}, {kMarkerHudByPlace, 0, 400, 512, 512}, {kMarkerHudNotice, 0, 200, 300, 256},
        {kMarkerHudLeft, 2, 20, 100, 256}, {kMarkerHudRight, 2, 400, 500, 256},
    };
    for (const Case &c : cases) {
        SCOPED_TRACE(testing::Message() << "marker " << c.marker << " layout " << c.layout);
        sHudLayout = c.layout;
        const Placed placed = place({c.marker}, c.x0, 20, c.x1, 40);
        EXPECT_FLOAT_EQ(placed.left, (c.x0 - c.pivot) * kSqueeze + c.pivot);
        EXPECT_FLOAT_EQ(placed.right, (c.x1 - c.pivot) * kSqueeze + c.pivot);
    }
}

TEST_F(WideScreen, OtherPicturesAreStretched)
{
    EXPECT_EQ(place({kMarkerPartNone}, 0, 0, 512, 448).left, 0);
    EXPECT_EQ(place({kMarkerHudLeft}, 100, 0, 200, 448).left, 100); // a plain bar over the whole height
    // An edge that stays at 100 proves the stretching, as a squeeze around 0 would move it to
    // about 75.
    EXPECT_EQ(place({kMarkerHudFree}, 100, 0, 200, 40).left, 100);
    gPortMenuMode = 1;
    EXPECT_EQ(place({kMarkerHudLeft}, 100, 0, 200, 40).left, 100);
    // At 4:3 there is nothing to make up for, so even a menu piece that belongs to the left stays
    // put.
    Port_SetAspectMilli(1333);
    EXPECT_EQ(place({kMarkerLeft}, 100, 0, 200, 40).left, 100);
}

TEST_F(WideScreen, MenuPiecesGoWhereTheirPartSays)
{
    // Real pivots lie between 0 and 512, which leaves negative numbers free to mean that x stays
    // unchanged.
    constexpr float kStretched = -1;
    const struct {
        u32 marker;
        float x0, y0, x1, y1, pivot;
    } cases[] = {
        {kMarkerMiddle, 156, 200, 356, 300, 256},
        {kMarkerMiddle, 0, 200, 512, 300, kStretched}, // all over the width
        {kMarkerLeft, 100, 200, 200, 300, 0},
        {kMarkerRight, 300, 200, 400, 300, 512},
        {kMarkerRight, 0, 0, 100, 40, 0}, // a small piece in the corner stays in its corner
        {kMarkerPanel, 100, 200, 200, 300, 256},
        {kMarkerLeftEdge, 300, 200, 400, 300, 0},
        {kMarkerRightEdge, 100, 200, 200, 300, 512},
        {kMarkerWholePage, 0, 0, 100, 40, 0},
        {kMarkerWholePage, 400, 0, 512, 40, 512},
        {kMarkerWholePage, 400, 200, 512, 300, 256},
        {kMarkerTopBand, 0, 0, 100, 40, 0},
        {kMarkerTopBand, 300, 50, 400, 110, 512},
        {kMarkerTopBand, 300, 50, 400, 120, 256},
        {kMarkerTopBand, 100, 120, 400, 300, kStretched}, // a large one
        {kMarkerTopEdge, 0, 200, 300, 300, 0},
        {kMarkerTopEdge, 200, 200, 512, 300, 512},
        {kMarkerTopEdge, 100, 200, 300, 300, 256},
        {kMarkerUnclipped, 300, 200, 400, 300, 256},
        {kMarkerHalves, 100, 200, 200, 300, 0},
        {kMarkerHalves, 300, 200, 400, 300, 512},
        {kMarkerTopEdgeColumn, 0, 20, 100, 60, kStretched},
        {kMarkerTopEdgeColumn, 200, 200, 512, 300, 256},
        {kMarkerTopEdgeRight, 100, 200, 300, 300, 512},
    };
    gPortMenuMode = 1;
    for (const auto &c : cases) {
        const Placed placed = place({c.marker}, c.x0, c.y0, c.x1, c.y1);
        const auto expected = [&](float x) { return c.pivot < 0 ? x : (x - c.pivot) * kSqueeze + c.pivot; };
        EXPECT_FLOAT_EQ(placed.left, expected(c.x0)) << "marker " << c.marker << " at " << c.x0;
        EXPECT_FLOAT_EQ(placed.right, expected(c.x1)) << "marker " << c.marker << " at " << c.x0;
    }
    // The left edge lies on the pivot of 256, so the squeeze leaves it alone and only the shift of
    // 18 remains.
    EXPECT_FLOAT_EQ(place({kMarkerPanelShifted}, 256, 200, 356, 300).left, 256 + 18);
}

TEST_F(WideScreen, RestingPiecesAreClippedToTheConsolePicture)
{
    gPortMenuMode = 1;
    constexpr i32 kLeft = 128 - 1, kRight = 1024 - 127; // 256 -+ 192 pixels, doubled
    // The piece has the same place in each of these frames and so counts as resting. Squeezed, it
    // begins at about 26, left of the console picture's edge at 64, so the clip matters.
    for (gGsFrame = 1; gGsFrame < 4; gGsFrame++) {
        const Placed resting = place({kMarkerMiddle}, -50, 200, 50, 300);
        EXPECT_NEAR(resting.scissorLeft, kLeft, 2);
        EXPECT_NEAR(resting.scissorRight, kRight, 2);
    }
    // Sliding in, from the second frame on.
    EXPECT_EQ(place({kMarkerMiddle}, -40, 200, 60, 300).scissorLeft, 0);
    // The place is that of the call before, which was made in frame 4, so the piece rests again
    // and its clip returns.
    gGsFrame = 6;
    EXPECT_NEAR(place({kMarkerMiddle}, -40, 200, 60, 300).scissorLeft, kLeft, 2);
    EXPECT_EQ(place({kMarkerMiddle, kMarkerFreeOn}, -40, 200, 60, 300).scissorLeft,
              0); // set free by its menu
}

TEST_F(WideScreen, TheMessageFooterKeepsItsEndsAndFillsTheMiddle)
{
    gPortMenuMode = 1;
    const Placed footer = place({kMarkerFooterOff}, 0, 380, 512, 430);
    EXPECT_NEAR(footer.left, 0, 0.01);
    EXPECT_NEAR(footer.right, 512, 0.01);
    // Six vertices would be a single sprite of two triangles; more show that the footer was cut
    // up.
    ASSERT_GT(footer.vertices, 6u);

    // The pieces cover the whole width once: their areas add up to the footer's.
    double area = 0;
    // Half the cross product of two sides is a triangle's area, made positive because the winding
    // may differ. A gap would lower the sum and an overlap would raise it.
    for (u32 i = 0; i < gsVertCount; i += 3) {
        const GsDrawVertex *v = gsVerts + i;
        area += std::abs((v[1].x - v[0].x) * (v[2].y - v[0].y) - (v[2].x - v[0].x) * (v[1].y - v[0].y)) / 2;
    }
    EXPECT_NEAR(area, 512 * 50, 1);
}

} // namespace
