/*
 * Plays small animations built by the WithClips fixture and checks what the menu helpers do to
 * their clips, from blinking and scrolling to drawn numbers. A test calls play, takes references
 * with find, runs a helper once per pretended frame and reads the result from the clip's draw
 * data. Counters, timers and scroll positions belong to the test and are passed by pointer, so
 * they last from call to call.
 */
#include "menus/animation.h"
#include "menus/clips.h"
#include "menus/numbers.h"
#include "menus/screen.h"
#include "sys/gfx/texture_set.h"
#include "sys/random.h"
#include "tests/menus/clips_fixture.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

using MenuAnimation = WithClips;

TEST_F(MenuAnimation, BlinksForTwelveFrames)
{
    play({"eye"});
    const FlashClipRef eye = find("eye");
    i32 counter = 0;
    std::string seen;
    for (i32 frame = 0; frame < 50; frame++) {
        FlashAnim_Blink(&player, &eye, &counter, 0);
        seen += !isShown("eye") ? '.' : clip("eye").draw.textureRecord ? '-' : 'o';
    }
    // 36 hidden frames, twelve shown ones in groups of four, with a texture record in the middle
    // group, and two hidden ones add up to the 50 of the loop.
    EXPECT_EQ(seen, std::string(36, '.') + "oooo----oooo..");

    // The next one comes after 136 to 301 frames.
    Rand_Seed(1);
    for (i32 round = 0; round < 20; round++) {
        i32 frames = 0;
        // The counter is zero between rounds, so the condition has to come after the first call,
        // or a round would end before it began.
        do {
            FlashAnim_Blink(&player, &eye, &counter, 0);
            frames++;
        } while (counter != 0);
        // The first round goes on with the counter that the 50 frames above have left, so its
        // length isn't that of a whole pause.
        if (round > 0) {
            EXPECT_GE(frames, 136);
            EXPECT_LE(frames, 301);
        }
    }
}

TEST_F(MenuAnimation, AFaceIsAllTheClipsOfItsName)
{
    play({"first_eye", "first_mouth", "first_eye", "second_eye"});
    const FlashClipRef first = Clip_FindFace(&player, "_eye"), second = Clip_FindFace(&player, "_eye", 1);
    // Clips 0 and 2 share the name "first_eye", so the first face starts at 0 and has one more
    // clip. The second face is clip 3, and asking for a third gives -1.
    EXPECT_EQ(first.index, 0);
    EXPECT_EQ(first.more, 1);
    EXPECT_EQ(second.index, 3);
    EXPECT_EQ(Clip_FindFace(&player, "_eye", 2).index, -1);
}

TEST_F(MenuAnimation, StepsThroughASheet)
{
    play({"icon"});
    const FlashClipRef icon = find("icon");
    const i32 cell[4] = {0, 96, 48, 144};
    i32 timer = 0, frame = 0;
    std::vector<i32> columns;
    // 31 is one more than five columns times six frames, enough to see the first column again.
    for (i32 i = 0; i < 31; i++) {
        FlashAnim_Sheet(&player, &icon, &timer, &frame, cell, 5, 1, 6);
        // Just the changes of column are kept, so the list doesn't depend on how long a column
        // stays.
        if (const i32 column = clip("icon").draw.uv[0] / 48; columns.empty() || columns.back() != column)
            columns.push_back(column);
    }
    EXPECT_THAT(columns, ElementsAre(0, 1, 2, 3, 4, 0));
    EXPECT_THAT(clip("icon").draw.uv, ElementsAre(0, 96, 48, 144));
}

TEST_F(MenuAnimation, CloudsComeRound)
{
    play({"cloud"});
    const FlashClipRef cloud = find("cloud");
    const i32 sky[4] = {0, 0, 512, 256};
    Real left = 0.0_r, right = 511.0_r;
    FlashAnim_Scroll(&player, &cloud, sky, &left, nullptr, -0.5_r, 0.0_r);
    // The position wraps at the sky's width of 512: 0 - 0.5 becomes 511.5, and below 511 + 2
    // becomes 1.
    EXPECT_EQ(left, 511.5_r);
    FlashAnim_Scroll(&player, &cloud, sky, &left, nullptr, -0.5_r, 0.0_r);
    EXPECT_THAT(clip("cloud").draw.uv, ElementsAre(511, 0, 1023, 256));
    FlashAnim_Scroll(&player, &cloud, sky, &right, nullptr, 2.0_r, 0.0_r);
    EXPECT_EQ(right, 1.0_r);
}

TEST_F(MenuAnimation, NumbersAreMadeOfDigits)
{
    play({"n1", "n2", "n3"});
    const auto draw = [this](i32 digits, i32 value, NumZeros zeros) {
        Num_Draw(&player, "n%d", 1, digits, value, 10, 20, zeros);
        std::string seen;
        for (const char *name : {"n3", "n2", "n1"}) {
            const i32 *uv = clip(name).draw.uv;
            // Turns the picture's corner back into a digit: cells are 10 by 20, four in a row. A 7
            // lies at 30, 20, which gives 3 + 1 * 4, and the blank cell at 20, 40 gives 10, the
            // underscore.
            seen += isShown(name) ? "0123456789_"[uv[0] / 10 + uv[1] / 20 * 4] : ' ';
        }
        return seen;
    };
    EXPECT_EQ(draw(3, 7, kZerosShown), "007");
    EXPECT_EQ(draw(3, 7, kZerosHidden), "  7");
    EXPECT_EQ(draw(3, -205, kZerosHidden), "205");
    EXPECT_EQ(draw(3, 5, kAllBlank), "___");
    // This relies on the call before it: n2 and n3 aren't touched and still show their blanks.
    EXPECT_EQ(draw(0, 0, kZerosHidden), "__0"); // only as many clips as the number has digits
}

TEST(Numbers, BecomeDigits)
{
    u8 digits[8];
    Num_ToDigits(digits, 42, 4, 0);
    // 10 stands for a blank in place of a leading zero and 255 ends the list, so four digits take
    // five bytes.
    EXPECT_THAT(std::vector(digits, digits + 5), ElementsAre(10, 10, 4, 2, 255));
    Num_ToDigits(digits, -700, 4, 1);
    EXPECT_THAT(std::vector(digits, digits + 5), ElementsAre(0, 7, 0, 0, 255));
    Num_ToDigits(digits, 0, 2, 0);
    // The last digit of a zero stays, or nothing would be seen.
    EXPECT_THAT(std::vector(digits, digits + 3), ElementsAre(10, 0, 255));
    EXPECT_EQ(Num_CountDigits(-1000), 4);
}

// Pictures have powers of two, and what a screen loads later has none yet.
TEST_F(MenuAnimation, TellsOfPicturesOfAnotherSize)
{
    play({"chip"});
    TexRecord record{};
    textures[0] = &record;
    constexpr ScreenPicture kPicture = {17, 3};
    const auto compare = [&](u64 width, u64 height) {
        // The sizes are stored as exponents of two, so 7 means 128 and 6 means 64, the size of the
        // fixture's bitmap.
        record.tex0 = width << 26 | height << 30;
        testing::internal::CaptureStderr();
        Screen_ComparePictures(player, &kPicture, 1);
        return testing::internal::GetCapturedStderr();
    };
    // The width differs here too, but without an image offset the record counts as not loaded, and
    // nothing is reported.
    EXPECT_EQ(compare(7, 6), "");
    record.imageOffset = 1;
    EXPECT_EQ(compare(6, 6), "");
    EXPECT_EQ(compare(7, 5), "klw: selection: bitmap 0 is 64 x 64, its picture (entry 17, record 3) 128 x 32\n");
    // Clearing the entry tests a missing record and also keeps the static array from pointing at a
    // local one after the test.
    textures[0] = nullptr;
    EXPECT_EQ(compare(7, 5), "");
}

} // namespace
