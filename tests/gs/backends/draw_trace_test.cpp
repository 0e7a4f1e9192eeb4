/*
 * Checks that a cut of "7:3" leaves the list of frame 7 with three draws and that of frame 6
 * whole.
 */
#include "gs/backends/draw_trace.h"

#include "gs/chain.h"
#include "gs/draw/records.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

TEST(DrawTrace, CutsTheListOfOneFrame)
{
    setenv("KLW_GPU_CUT", "7:3", 1);
    setenv("KLW_GPU_TAIL", "7", 1);
    ASSERT_TRUE(GsDraw_AllocateLists());
    struct Case {
        u32 frame, draws;
        u32 kept, tail;
        bool dropped;
    };
    constexpr Case kCases[] = {
        {6, 20, 20, 20, false},
        {7, 20, 3, 0, true},
        {7, 3, 3, 0, false},
        {7, 0, 0, 0, false},
    };
    for (const Case &c : kCases) {
        gGsFrame = c.frame;
        gsDrawCount = c.draws;
        // The result points to the first draw that was dropped, or is null if none was, as with a
        // list of exactly three.
        EXPECT_EQ(DrawTrace_Cut(), c.dropped ? gsDraws + c.kept : nullptr) << c.draws;
        EXPECT_EQ(gsDrawCount, c.kept);
        EXPECT_EQ(DrawTrace_Tail(), c.tail);
    }
    gsDrawCount = 20;
    EXPECT_EQ(DrawTrace_Tail(), 6U);
}

} // namespace
