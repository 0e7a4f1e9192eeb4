// Through the hub with a pad, by what a blind player hears.
#include "tests/run/folder.h"
#include "tests/run/live_pad.h"
#include "tests/run/program.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <future>

namespace {

using testing::HasSubstr;
using testing::Not;

class PlayedHub : public testing::Test {
protected:
    PlayedHub()
    {
        folder.link(kSampleData, "gamedata");
        for (const char *file : {"", ".dat", ".mem"})
            folder.link(kGame + file, std::string("Klexane") + file);
    }

    void play(const std::function<void(LivePad &)> &player)
    {
        const ProgramStart start = {
            .program = folder / "Klexane",
            .environment = {{"KLW_DATA", folder / "gamedata"},
                            {"KLW_SAVES", folder / "saves"},
                            {"KLW_SETTINGS",
                             folder.write("settings", "skip_logos=1\nskip_intro=1\nskip_copyright=1\n")},
                            {"KLX_TEST_MODE", "4"},
                            {"KLW_PAD_PLAY", folder / "pads"},
                            {"KLW_A11Y_LOG", folder / "said"},
                            {"KLW_A11Y_LANG", "en"},
                            {"KLW_GS", "none"},
                            {"KLW_NOSOUND", "1"}},
            .folder = folder.path(),
            .until = "the recorded input has ended",
            .limit = std::chrono::seconds(200),
        };
        std::future<ProgramRun> run;
        {
            LivePad pad(folder / "pads", folder / "said");
            run = std::async(std::launch::async, runProgram, start);
            player(pad);
        }
        EXPECT_THAT(run.get().errors, Not(HasSubstr("file not found")));
    }

    TestFolder folder;
};

TEST_F(PlayedHub, LeadsFromTheMainMenuAndBackFromAllThatNeedsTheNetwork)
{
    const std::string refused = "Online play is not connected yet.", home = "Mirovane Talvesh Online. ";
    play([&](LivePad &pad) {
        pad.hear("Main Menu").press(kPadDown, 5).press(kPadCross).hear(home + "Create Match");
        pad.press(kPadUp, 2).press(kPadCross).hear("Quick Match. Search").press(kPadCross).hear(refused);
        pad.press(kPadTriangle).hear(home + "Quick Match");
        pad.press(kPadDown, 3).press(kPadCross).hear("Public Rooms").hear(refused);
        pad.press(kPadTriangle).hear(home + "Public Rooms");
        pad.press(kPadDown, 2).press(kPadCross).hear("Room Access. By Code").press(kPadCross).hear(refused);
        pad.press(kPadTriangle).hear(home + "Tournament").press(kPadTriangle).hear("Main Menu");
    });
}

TEST_F(PlayedHub, TakesBackWhoLeavesTheChoiceOfFighters)
{
    play([](LivePad &pad) {
        pad.hear("Main Menu").press(kPadDown, 4).press(kPadCross).hear("Zuv Urav. Mode: Singleplayer");
        pad.hear("Choose solo play").press(kPadRight).hear("Mode: Two-player");
        pad.press(kPadLeft).hear("Mode: Singleplayer").press(kPadStart).hear("Team select");
        pad.press(kPadTriangle).hear("Zuv Urav. Mode").press(kPadTriangle).hear("Main Menu");
    });
}

} // namespace
