/*
 * Plays the game's opening movie with the software renderer and compares what was on the screen
 * with the same movie decoded directly. A handler at the vertical blank copies one line of each
 * screen into sShown, and decodeOpening() gives the lines to expect. Recorded input presses START
 * at a known reading.
 */
#include "sound/movie.h"

#include "audio/mpeg2.h"
#include "console/console.h"
#include "console/vblank.h"
#include "core/input/pad_record.h"
#include "gs/display.h"
#include "gs/memory/memory.h"
#include "main/game_main.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "tests/places.h"
#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <vector>

namespace {

constexpr i32 kWidth = 512;
constexpr i32 kHeight = 448;
constexpr i32 kMiddle = kHeight / 2;

// The middle line tells the pictures of the sample's opening apart.
using Line = std::array<u32, kWidth>;

std::vector<Line> sShown; // at each vertical blank
VsyncHandler sGameHandler;

// Stands before the game's own handler and passes the call on, so that the game keeps its timing.
// The top byte is masked off, as alpha would spoil the comparison of colours.
i32 lookAtScreen(i32 argument)
{
    Line line;
    for (i32 x = 0; x < kWidth; x++)
        line[x] = Gs_VramRead(gGsMainFbp * kGsBlocksPerPage, kWidth / 64, kGsCt32, x, kMiddle) & 0xFFFFFF;
    sShown.push_back(line);
    return sGameHandler(argument);
}

std::vector<Line> decodeOpening()
{
    std::vector<Line> lines;
    std::vector<u8> picture(kWidth * kHeight * 4);
    Mpeg2Stream *movie = Mpeg2_Open((std::string(kSampleFolder) + "/disc/DATA/WQ4USOP.PSS").c_str());
    while (Mpeg2_Next(movie, picture.data(), kWidth, kHeight, 0)) {
        Line line;
        std::memcpy(line.data(), &picture[kMiddle * kWidth * 4], sizeof(line));
        lines.push_back(line);
    }
    Mpeg2_Close(movie);
    return lines;
}

class Movie : public testing::Test {
protected:
    static constexpr i32 kStart = 20; // the reading of the pads that finds START pressed

    Movie()
    {
        std::string input;
        for (i32 i = 0; i < 100; i++) {
            // A cleared bit means a pressed button, so START is down in this one reading only.
            PadRecord pads[2] = {kNeutralPad, kNeutralPad};
            if (i == kStart)
                pads[0].buttons &= ~kPadStart;
            input.append(reinterpret_cast<const char *>(pads), sizeof(pads));
        }
        setenv("KLW_PAD_PLAY", folder.write("pads", input).c_str(), 1);
        setenv("KLW_GS", "soft", 1);
        Game_Init();
        Gfx_BeginFrame();
        Gfx_EndFrame(1);
        Dma_Flush();
        sGameHandler = sceGsSyncVCallback(lookAtScreen);
    }

    const TestFolder folder;
};

TEST_F(Movie, ShowsEveryPictureForTwoBlanksAndStartFadesItOut)
{
    const std::vector<Line> pictures = decodeOpening();
    ASSERT_EQ(pictures.size(), 90u);
    Movie_PlayOpening();

    // The first one shares its time with the start.
    const auto second = std::ranges::find(sShown, pictures[1]);
    // 2 * (20 - 2) = 36 blanks, which show the pictures 1 to 18 twice each.
    constexpr i32 untilFade = 2 * (kStart - 2);
    ASSERT_GT(sShown.end() - second, untilFade);
    for (i32 i = 0; i < untilFade; i++)
        ASSERT_EQ(second[i], pictures[1 + i / 2]) << i;

    constexpr i32 fade = 15, after = 3;
    // 2 * (20 + 15 + 3) = 76 blanks, give or take 4; the whole movie of 90 pictures would take
    // 180.
    EXPECT_NEAR(static_cast<double>(sShown.size()), 2 * (kStart + fade + after), 4);
    EXPECT_EQ(sShown.back(), Line{});
}

TEST_F(Movie, AMissingOneIsSkipped)
{
    // The folder holds no movie, so the call must return before a blank goes by.
    setenv("KLW_DATA", folder.path().c_str(), 1);
    Movie_PlayEnding();
    EXPECT_TRUE(sShown.empty());
}

} // namespace
