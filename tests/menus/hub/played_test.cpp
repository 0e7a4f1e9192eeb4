// Through the hub with a pad, by what a blind player hears.
#include "tests/run/folder.h"
#include "tests/run/pad_tape.h"
#include "tests/run/program.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ContainsRegex;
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

    // Returns what was said, without the time at the lines' beginnings.
    std::string play(const PadTape &pads, std::map<std::string, std::string> environment)
    {
        environment.insert(
            {{"KLW_DATA", folder / "gamedata"},
             {"KLW_SAVES", folder / "saves"},
             {"KLW_SETTINGS", folder.write("settings", "skip_logos=1\nskip_intro=1\nskip_copyright=1\n")},
             {"KLW_PAD_PLAY", pads.write(folder / "pads")},
             {"KLW_A11Y_LOG", folder / "said"},
             {"KLW_A11Y_LANG", "en"},
             {"KLW_GS", "none"},
             {"KLW_NOSOUND", "1"}});
        run = runProgram({.program = folder / "Klexane",
                          .environment = environment,
                          .folder = folder.path(),
                          .until = "the recorded input has ended"});
        return folder.read("said");
    }

    TestFolder folder;
    ProgramRun run;
};

constexpr i32 kHeard = 250; // frames that a line surely needs to be noted

PadTape &choose(PadTape *pads, PadButton button, i32 times)
{
    for (i32 i = 0; i < times; i++)
        pads->press(button).wait(i + 1 < times ? 20 : kHeard);
    return *pads;
}

TEST_F(PlayedHub, LeadsFromTheMainMenuAndBackFromAllThatNeedsTheNetwork)
{
    PadTape pads;
    pads.wait(600);
    choose(&pads, kPadDown, 5).press(kPadCross).wait(500);  // the main menu's entry
    choose(&pads, kPadUp, 2).press(kPadCross).wait(kHeard); // quick match
    pads.press(kPadCross).wait(kHeard).press(kPadTriangle).wait(kHeard);
    choose(&pads, kPadDown, 3).press(kPadCross).wait(kHeard).press(kPadTriangle).wait(kHeard); // public rooms
    choose(&pads, kPadDown, 2).press(kPadCross).wait(kHeard); // tournament: who may find it
    pads.press(kPadCross).wait(kHeard).press(kPadTriangle).wait(kHeard).press(kPadTriangle).wait(600);

    const std::string said = play(pads, {{"KLX_TEST_MODE", "4"}});
    const char *refused = "Online play is not connected yet.";
    EXPECT_THAT(said, ContainsRegex("Mirovane Talvesh Online. Create Match\n"));
    for (const char *way : {"Quick Match. Search", "Public Rooms", "Room Access. By Code"})
        EXPECT_THAT(said, ContainsRegex(std::string(way) + "\n[0-9]+ [+] " + refused + "\n[0-9]+ Mirovane"));
    EXPECT_THAT(said, ContainsRegex("Mirovane Talvesh Online. Tournament\n[0-9]+ # mode 4\n"));
    EXPECT_THAT(run.errors, Not(HasSubstr("file not found")));
}

TEST_F(PlayedHub, TakesBackWhoLeavesTheChoiceOfFighters)
{
    PadTape pads;
    pads.wait(600);
    choose(&pads, kPadDown, 4).press(kPadCross).wait(500).press(kPadStart).wait(800); // a local battle
    pads.press(kPadTriangle).wait(600).press(kPadTriangle).wait(800);

    const std::string said = play(pads, {{"KLX_TEST_MODE", "4"}});
    EXPECT_THAT(said, ContainsRegex(" Zuv Urav[^#]* Team select\n[^#]* Zuv Urav[^#]*# mode 4\n"));
    EXPECT_THAT(run.errors, Not(HasSubstr("file not found")));
}

} // namespace
