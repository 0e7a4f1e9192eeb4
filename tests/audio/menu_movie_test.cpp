#include "audio/menu_movie.h"
#include "tests/audio/media.h"
#include "tests/platform/threads.h"

#include <SDL3/SDL_filesystem.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

namespace {

using namespace std::chrono_literals;

// An intro of three red pictures and a loop of two blue ones, where the program looks for them.
class MenuMovie : public testing::Test {
protected:
    MenuMovie()
    {
        const std::string red = "-f lavfi -i color=red:s=1280x720:r=24000/1001:d=0.12";
        const std::string blue = " -f lavfi -i color=blue:s=1280x720:r=24000/1001:d=0.08";
        const std::string format = " -c:v mpeg2video -g 1 -q:v 3 -f vob ";
        ffmpeg(red + blue + " -map 0" + format + "tag_ui_intro.pss -map 1" + format + "tag_ui_loop.pss", folder);
        std::filesystem::create_directories(place.parent_path());
        std::filesystem::remove_all(place);
        std::filesystem::create_directory_symlink(folder.path(), place);
    }
    ~MenuMovie() { std::filesystem::remove(place); }

    // The colours of so many new pictures, or of those that come within this time.
    std::string watch(std::size_t count, std::chrono::milliseconds time)
    {
        std::string colours;
        const auto end = std::chrono::steady_clock::now() + time;
        while (colours.size() < count && std::chrono::steady_clock::now() < end) {
            i32 width = 0, height = 0;
            if (u8 *picture = TagMenuMovie_Pixels(&width, &height, &serial)) {
                EXPECT_EQ(width * 1000 + height, 1280720);
                EXPECT_EQ(picture[3], 128);
                colours += picture[0] > 200 ? 'r' : picture[2] > 200 ? 'b' : '?';
                std::free(picture);
            }
            std::this_thread::sleep_for(4ms);
        }
        return colours;
    }

    const TestFolder folder;
    const std::filesystem::path place = std::string(SDL_GetBasePath()) + "qvo/ui";
    u32 serial = 0;
};

// One test, since there is only one place for the files.
TEST_F(MenuMovie, PlaysItsIntroOnceAndTheLoopForEver)
{
    const auto begin = std::chrono::steady_clock::now();
    EXPECT_THAT(watch(7, kPatience), testing::MatchesRegex("r+b+"));
    EXPECT_GE(std::chrono::steady_clock::now() - begin, 6 * 41ms);

    Port_TagMenuMovieBegin();
    EXPECT_EQ(watch(1, kPatience), "r");

    std::filesystem::remove(folder / "tag_ui_loop.pss");
    Port_TagMenuMovieBegin();
    EXPECT_EQ(watch(1, 50ms), "") << "without the loop, the intro isn't shown either";
}

} // namespace
