/*
 * Checks that a picture of the set aspect is centred in the window at the largest size that fits.
 */
#include "gs/backends/picture.h"

#include "gs/placement/aspect.h"

#include <gtest/gtest.h>

namespace {

TEST(PicturePlace, IsAsLargeAsTheWindowAllowsAndNeverEmpty)
{
    // 2333 stands for 2.333 to 1. A window 1 wide would give a height of 0, so it gets 1, at (700
    // - 1) / 2 = 349.
    Port_SetAspectMilli(2333);
    const struct {
        i32 window[2];
        PictureRect picture;
    } cases[] = {
        {{2333, 1000}, {0, 0, 2333, 1000}},
        {{3333, 1000}, {500, 0, 2333, 1000}},
        {{2333, 2000}, {0, 500, 2333, 1000}},
        {{1, 700}, {0, 349, 1, 1}},
    };
    for (const auto &[window, picture] : cases) {
        const PictureRect placed = GsBackend_PlacePicture(window[0], window[1]);
        EXPECT_EQ(placed.x, picture.x) << window[0];
        EXPECT_EQ(placed.y, picture.y) << window[0];
        EXPECT_EQ(placed.width, picture.width) << window[0];
        EXPECT_EQ(placed.height, picture.height) << window[0];
    }
}

} // namespace
