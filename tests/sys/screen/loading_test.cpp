/*
 * Plays the loading screens with simulated presses, counts the sprites they draw, and runs the job
 * queue behind them. The screen is chosen at random, so tests either ask again until the wanted
 * one comes or prepare for all of them. Unusable files must leave a screen that draws nothing and
 * a message on stderr.
 */
#include "sys/screen/loading.h"

#include "main/game_main.h"
#include "main/progress.h"
#include "sys/dma.h"
#include "sys/files/bpe.h"
#include "sys/pads/pad.h"
#include "sys/random.h"
#include "sys/tasks/job.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/bytes.h"
#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

namespace {

class Loading : public testing::Test {
protected:
    Loading()
    {
        setenv("KLW_GS", "none", 1);
        Game_Init();
    }

    static void start(i32 kind)
    {
        // The field holds the kind plus one. A screen never follows itself, so asking for the
        // current kind passes through another one first.
        do
            Load_InitScreen();
        while (gProgress->loadingScreen != kind + 1);
    }

    static void frame(bool isPressed)
    {
        gPad[0].gamePressed = isPressed ? u32{kGameCross} : 0;
        Load_ReadInput();
        Load_UpdateScreen();
    }

    // The number of textured sprites on the screen.
    static i64 countSprites()
    {
        // Rewinds the buffer so that only this draw is counted.
        Dma_ResetBuffers();
        const auto *start = reinterpret_cast<const u64 *>(gDmaCur.get());
        Load_DrawScreen();
        return std::count(start, reinterpret_cast<const u64 *>(gDmaCur.get()), 0x156);
    }
};

TEST_F(Loading, PressesPileUpTheStack)
{
    constexpr i32 kPressesForAPiece = 6;
    start(0);
    EXPECT_EQ(countSprites(), 2);
    for (i32 i = 0; i < 25 * kPressesForAPiece; i++)
        frame(true);
    // 150 presses at 6 each add 25 pieces to the two sprites of the empty screen. The next 600
    // would add 100 more, but the stack ends at 100.
    EXPECT_EQ(countSprites(), 2 + 25);
    for (i32 i = 0; i < 100 * kPressesForAPiece; i++)
        frame(true);
    EXPECT_EQ(countSprites(), 2 + 100);
}

TEST_F(Loading, TheFieldShowsItsItemsUntilAllAreFound)
{
    start(2);
    EXPECT_EQ(countSprites(), 29 + 1);
    i64 fewest = 30;
    for (i32 i = 0; i < 3000; i++) {
        // Presses at random, since a button held down in each frame would be one fixed pattern.
        frame(Rand_Range(2));
        fewest = std::min(fewest, countSprites());
    }
    // Only the one sprite that isn't an item is left.
    EXPECT_EQ(fewest, 1);
    start(0);
    // Coming back by way of another screen puts all 29 items out again.
    start(2);
    EXPECT_EQ(countSprites(), 29 + 1);
}

TEST_F(Loading, NeverShowsTheSameScreenTwiceInARow)
{
    i32 seen = 0;
    for (i32 i = 0, last = 0; i < 50; i++) {
        Load_InitScreen();
        ASSERT_NE(gProgress->loadingScreen, last);
        last = gProgress->loadingScreen;
        seen |= 1 << last;
    }
    // Bits 1 to 3: each of the three screens turned up in 50 tries.
    EXPECT_EQ(seen, 0b1110);
}

struct SlowJob : Job {
    i32 steps;
};

TEST_F(Loading, RunsAllJobsAndFadesOut)
{
    SlowJob job = {};
    // Reports the end on exactly the 40th step, so a step too many would show in the count below.
    job.step = +[](Job *self) { return i32{++static_cast<SlowJob *>(self)->steps == 40}; };
    // The queue gets a pointer to a local, which is sound because Load_RunBlocking returns only
    // after the job is done.
    Job_Push(&job);
    Load_RunBlocking();
    EXPECT_EQ(job.steps, 40);
    EXPECT_EQ(Job_GetCount(), 0);
    EXPECT_EQ(gProgress->flags & ProgressRecord::kLoading, 0u);
    // With an empty queue it must still come to an end.
    Load_RunBlocking();
}

// Players replace disc files. One that is empty, damaged or too large leaves the plain background.
TEST_F(Loading, DoesWithoutAFileThatItCannotUse)
{
    const TestFolder folder;
    *reinterpret_cast<BpeHeader *>(gProgress->packedBuffer.get()) = {16, 5}; // left by the screen before
    // The header gives the unpacked size and then the packed size. This one claims 0x6801 unpacked
    // bytes, the next 0xFFFF packed ones with only five present. The explicit length keeps the
    // zero bytes in the string.
    const std::string unpacksTooFar("\x01\x68\0\0\x05\0\0\0abcde", 13);
    const std::string packedTooFar("\x10\0\0\0\xFF\xFF\0\0abcde", 13);
    const auto packed = [](const Bytes &content) {
        const Bytes file = pack(content);
        return std::string(file.data(), file.data() + file.size());
    };
    // Both sizes fit here, but the five bytes don't unpack to 16.
    const std::string cannotBeUnpacked("\x10\0\0\0\x05\0\0\0abcde", 13);
    // These three unpack well and fail later, on the texture count in the first word or the offset
    // in the second.
    const std::string noTextures = packed(Bytes().u32s({0, 4, 0, 0, 0}));
    const std::string texturesElsewhere = packed(Bytes().u32s({3, 0x3FFFFFF0, 0, 0, 0}));
    const std::string tooManyTextures = packed(Bytes().u32s({0x10000000, 4, 0, 0, 0}));
    setenv("KLW_DATA", folder.path().c_str(), 1);
    for (const std::string &content : {std::string(), std::string(0x3001, 'x'), unpacksTooFar, packedTooFar,
                                       cannotBeUnpacked, noTextures, texturesElsewhere, tooManyTextures}) {
        // All three files are spoiled because any of the screens may be chosen.
        for (const char *name : {"zuq4us1/00960.bin", "zuq4us1/00961.bin", "zuq4us1/00962.bin"})
            folder.write(name, content);
        testing::internal::CaptureStderr();
        Load_InitScreen();
        EXPECT_NE(testing::internal::GetCapturedStderr().find("for a loading screen"), std::string::npos);
        EXPECT_EQ(countSprites(), 0);
    }
}

} // namespace
