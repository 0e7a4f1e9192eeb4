// How many pictures a tick is shown as, and when.
#include "gs/draw/records.h"
#include "gs/interpolation/hold_frame.h"
#include "gs/interpolation/present.h"
#include "gs/interpolation/scale.h"
#include "gs/interpolation/statistics.h"
#include "gs/window/video.h"
#include "platform/clock.h"
#include "tests/gs/interpolation/smooth_motion.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

// Yaw stays 0, so this camera looks straight along positive z from nine units before the origin.
constexpr Camera kCamera = {{-1, 2, -9}};

void scenery(Stage &stage)
{
    stage.floor();
    stage.box({2, 0, -2}, 0, 0x80E02020);
    stage.box({3, 0, 4}, 0, 0x80E020E0);
}

TEST_F(SmoothMotion, PicturesOfATickFollowFromItsLengthAndTheLevel)
{
    setenv("KLW_UNCAPPED", "1", 1);
    struct Case {
        i32 level, blanks;
        std::size_t pictures;
    };
    // Two blanks give 2 to the power of the level, one blank gives half of that: level 3 makes 8
    // or 4 pictures. Nine blanks count as two, so level 2 still makes 4.
    constexpr Case kCases[] = {
        {0, 2, 1}, {1, 2, 2}, {2, 2, 4}, {3, 2, 8}, {1, 1, 1}, {3, 1, 4}, {2, 9, 4}, // a hitch
    };
    for (const auto &[level, blanks, pictures] : kCases) {
        // A picture in between needs a tick before it, so each case first runs one at level 1 and
        // forgets its pictures.
        gsInterp = 1;
        tick(kCamera, scenery);
        backend.frames.clear();
        gsInterp = level;
        begin(kCamera, scenery, blanks);
        // begin() leaves the later pictures of the tick waiting, and they must be out before they
        // are counted.
        GsGpu_InterpFlush();
        EXPECT_EQ(backend.frames.size(), pictures) << "level " << level << ", " << blanks << " blanks";
    }
}

// Off means that the lists go to the renderer as they are, once.
TEST_F(SmoothMotion, OffChangesNothing)
{
    // The fixture's constructor has already set this to 1, so it has to be overwritten before the
    // first tick.
    setenv("KLW_INTERP", "0", 1);
    // The second tick moves everything by one. With smooth motion on, its first picture would show
    // 0.5 and 100.5 instead of 1 and 101.
    for (const float x : {0.0f, 1.0f}) {
        const auto draw = [x](Stage &stage) {
            scenery(stage);
            stage.box({x, 0, 0}, x, 0x802020E0);
            stage.sprite(100 + x, 50, 16, 16, 0x80FFFFFF);
        };
        backend.frames.clear();
        tick({{x, 2, -9}}, draw);
        ASSERT_EQ(backend.frames.size(), 1u);
        // Word 12 is the x translation that Stage::box writes into its first bone matrix.
        EXPECT_EQ(backend.frames[0].blocks.back().word[12], x);
        EXPECT_EQ(backend.frames[0].verts.back().x, 100 + x);
    }
}

TEST_F(SmoothMotion, TheRealPictureWaitsForItsTime)
{
    tick(kCamera, scenery);
    const u64 start = Clock_Now();
    begin(kCamera, scenery);
    const std::size_t shown = backend.frames.size();
    GsGpu_InterpPump(1, 0);
    if (Clock_Now() - start < Port_BlankNs() / 2) { // else this process had to wait itself
        EXPECT_EQ(backend.frames.size(), shown);
    }
    GsGpu_InterpPump(30, 0);
    EXPECT_EQ(backend.frames.size(), shown + 1);
    // The tick's two blanks are split by one picture in between, so the real one is due a blank
    // after the start. It may come up to 4 ms early.
    EXPECT_GE(Clock_Now() - start, Port_BlankNs() - 4'000'000);
    // Once the real picture is out, pumping again must not repeat it.
    GsGpu_InterpPump(30, 0);
    EXPECT_EQ(backend.frames.size(), shown + 1);
}

TEST_F(SmoothMotion, UnlimitedFillsTheTickWithPictures)
{
    setenv("KLW_INTERP", "4", 1);
    tick(kCamera, scenery);
    const std::size_t before = backend.frames.size();
    begin({{0, 2, -9}}, scenery);
    const u64 start = Clock_Now();
    // Three blanks are longer than the tick's two, so the real picture is due by the time the loop
    // ends.
    while (Clock_Now() - start < 3 * Port_BlankNs())
        GsGpu_InterpPump(0, 0);
    GsGpu_InterpPump(0, 0);
    EXPECT_GT(backend.frames.size(), before + 10);
    // The counter leaves out the real picture, which is the one added here.
    EXPECT_EQ(gInterpShown + 1, backend.frames.size() - before);
}

TEST_F(SmoothMotion, ATickWithoutAPredecessorIsShownAgainInstead)
{
    begin(kCamera, scenery);
    GsGpu_InterpPump(0, 1);
    ASSERT_EQ(backend.frames.size(), 2u);
    EXPECT_FALSE(backend.frames[0].draws.empty());
    EXPECT_TRUE(backend.frames[1].draws.empty()); // an empty frame keeps the picture
    EXPECT_EQ(gInterpShown, 0u);
}

TEST_F(SmoothMotion, PicturesInBetweenCanBeShownAlone)
{
    setenv("KLW_INTERP_ONLY", "1", 1);
    tick(kCamera, scenery);
    backend.frames.clear();
    // The second tick has a predecessor and would normally give two frames. Only the one in
    // between is left.
    tick(kCamera, scenery);
    EXPECT_EQ(backend.frames.size(), 1u);
    EXPECT_EQ(gInterpShown, 1u);
}

TEST_F(SmoothMotion, PicturesThatWaitAreDroppedWhenTheirListsAreOverwritten)
{
    tick(kCamera, scenery);
    begin(kCamera, scenery);
    const std::size_t shown = backend.frames.size();
    // This stands for a new tick that starts recording while the real picture still waits for its
    // lists.
    gsDrawCount = 1;
    testing::internal::CaptureStderr();
    GsGpu_InterpPump(0, 1);
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("draws recorded before"));
    // With the count back at zero nothing stands in the way any more, so a picture that still
    // doesn't come was dropped and not just delayed.
    gsDrawCount = 0;
    GsGpu_InterpPump(0, 1);
    EXPECT_EQ(backend.frames.size(), shown);
}

TEST_F(SmoothMotion, AnotherResolutionBeginsAnew)
{
    tick(kCamera, scenery);
    gsPendingScale = 3;
    tick(kCamera, scenery);
    EXPECT_EQ(gsScale, 3);
    // Cleared by hand, so that pictures from the ticks before the change don't count. The next
    // tick shows none in between, and the one after it does again.
    gInterpShown = 0;
    tick(kCamera, scenery);
    EXPECT_EQ(gInterpShown, 0u);
    tick(kCamera, scenery);
    EXPECT_EQ(gInterpShown, 1u);
}

TEST_F(SmoothMotion, AHeldPictureLeavesTheListsAlone)
{
    // The stage is not ended, so its draws are still in the lists when the frame is held.
    Stage stage(kCamera);
    scenery(stage);
    const u32 draws = gsDrawCount;
    ASSERT_GT(draws, 0u);
    Gs_HoldFrame();
    ASSERT_EQ(backend.frames.size(), 1u);
    EXPECT_TRUE(backend.frames[0].draws.empty());
    EXPECT_EQ(gsDrawCount, draws);
}

TEST(PictureCost, LimitsThePicturesOfATick)
{
    constexpr u64 kMillisecond = 1'000'000;
    gsInterp = 3;
    const auto show = [](u64 ns) {
        for (i32 i = 0; i < 100; i++)
            interp_cost(ns);
        return Interp_PossiblePictures();
    };
    // The first 300 costs don't lower the limit, though the same 50 ms brings it down to 1 further
    // on.
    for (i32 i = 0; i < 3; i++)
        EXPECT_EQ(show(50 * kMillisecond), 8); // warming up
    testing::internal::CaptureStderr();
    // The limit moves in powers of two and also recovers: 5 ms allows 4 pictures, 50 ms allows 1,
    // and 2 ms goes back to the 8 of level 3.
    EXPECT_EQ(show(5 * kMillisecond), 4);
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("this machine shows a picture in 5.0 ms"));
    EXPECT_EQ(show(50 * kMillisecond), 1);
    EXPECT_EQ(show(2 * kMillisecond), 8);
}

} // namespace
