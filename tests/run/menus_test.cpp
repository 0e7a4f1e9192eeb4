// From the program's start through logos and title to the main menu, and through its entries.
#include "tests/disc/menu_art.h"
#include "tests/gs/screen.h"
#include "tests/run/folder.h"
#include "tests/run/pad_tape.h"
#include "tests/run/pictures.h"
#include "tests/run/program.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <iostream>

namespace {

using testing::HasSubstr;
using testing::Not;

// The menu's entries are 0 1 2 3 4 11 5 6 7 8 9, eleven in all, so ten steps down lead from the
// first to the last, and two up lead back to 7. The list that CanBeSeen expects depends on both
// counts.
constexpr i32 kDownward = 10, kUpward = 2;

// The last logo cannot be skipped. The first one is looked at.
PadTape pads()
{
    PadTape tape;
    tape.wait(150);
    // A turn takes 40 frames: press() holds the button for two frames and lets go for two, then
    // come 36 of waiting.
    for (i32 logo = 0; logo < 5; logo++)
        tape.press(kPadStart).wait(36);
    tape.wait(270).press(kPadStart).wait(50).press(kPadStart).wait(30).press(kPadCross).wait(150);
    for (i32 i = 0; i < kDownward; i++)
        tape.press(kPadDown).wait(12);
    for (i32 i = 0; i < kUpward; i++)
        tape.press(kPadUp).wait(12);
    return tape;
}

// The parameter is the graphics interface, and only the TEST_P has one. GetParam() would fail in
// the TEST_F, so play() leaves the choice of renderer to its caller's variables.
class Menus : public testing::TestWithParam<const char *> {
protected:
    Menus()
    {
        folder.write("settings", "skip_intro=1\nskip_copyright=1\n");
        folder.link(kSampleData, "gamedata");
    }

    ProgramRun play(std::map<std::string, std::string> environment) const
    {
        // insert() keeps what is already there, so a variable from the caller wins over the one of
        // the same name here.
        environment.insert({{"KLW_DATA", folder / "gamedata"},
                            {"KLW_SAVES", folder / "saves"},
                            {"KLW_SETTINGS", folder / "settings"},
                            {"KLW_PAD_PLAY", pads().write(folder / "pads")},
                            {"KLW_NOSOUND", "1"}});
        // The program is killed when the pads have run out, so the exit code says nothing about
        // success and the tests look at the messages and pictures instead.
        return runProgram({.program = kGame,
                           .environment = environment,
                           .folder = folder.path(),
                           .until = "the recorded input has ended",
                           .limit = std::chrono::seconds(240)});
    }

    TestFolder folder;
};

TEST_F(Menus, AreReachedWithoutAWindow)
{
    const ProgramRun run = play({{"KLW_GS", "none"}, {"KLX_RENDER_TEST", "1"}, {"KLX_MAINMENU_REVIEW", "1"}});
    EXPECT_THAT(run.errors, HasSubstr("main menu entries: 0 1 2 3 4 11 5 6 7 8 9\n"));
    EXPECT_THAT(run.errors, Not(HasSubstr("file not found")));
}

auto showsLogo(i32 number)
{
    // The logo is drawn once and kept in the returned function, which is called for picture after
    // picture.
    return [logo = drawLogo(number)](const Canvas &screen) { return differenceAt(screen, 0, 0, logo) < 2; };
}

// Two more have names of the port's own, which look different from one disc to another.
constexpr i32 kDiscEntries[] = {0, 1, 2, 3, 5, 6, 7, 8, 9, 10};

// The entry whose name is lit on one of the plates, or -1. The plates are drawn a little smaller than the words, so
// even the right one differs; a name that isn't lit is much further off.
i32 findLitEntry(const Canvas &screen, const std::vector<Canvas> &words)
{
    // The search starts from this limit, and only a smaller difference replaces it. With
    // differences of 50, 30 and 35 the second wins; if none is below 47, the result stays -1.
    constexpr double kFarthest = 47;
    i32 found = -1;
    double nearest = kFarthest;
    for (i32 plate = 1; plate < 5; plate++) {
        for (const i32 entry : kDiscEntries) {
            const double difference =
                differenceAt(screen, kMenuWordLeft, kMenuWordTop + plate * kMenuRow, words[static_cast<u32>(entry)]);
            if (difference >= nearest)
                continue;
            nearest = difference;
            found = entry;
        }
    }
    return found;
}

TEST_P(Menus, CanBeSeen)
{
    TestScreen_Open();
    // DISPLAY has to be handed on, as the program gets little of this process's environment.
    const ProgramRun run = play({{"DISPLAY", std::getenv("DISPLAY")},
                                 {"KLW_GPU_API", GetParam()},
                                 {"KLW_SCALE", "1"},
                                 {"KLW_WINDOW", "512x448"},
                                 {"KLW_UNCAPPED", "1"},
                                 {"KLW_INTERP", "0"},
                                 {"KLW_SKIP_FORCE", "1"}, // draws only every second frame, which halves the time
                                 {"KLW_SHOT", "8"}});
    EXPECT_THAT(run.errors, Not(HasSubstr("file not found")));
    EXPECT_THAT(run.errors, HasSubstr("game profile=")) << "the renderer did not start, so another one drew";

    // The folder is listed right here, so this has to come after the run.
    Pictures pictures(folder / "port/build/shots");
    // These searches share one position, so they also check the order: the second logo only counts
    // after the first, the title after both. One that finds nothing uses up all the pictures, and
    // then what follows fails too.
    EXPECT_TRUE(pictures.findNext(showsLogo(0)));
    EXPECT_TRUE(pictures.findNext(showsLogo(5)));
    EXPECT_TRUE(pictures.findNext(
        [name = drawTitleName()](const Canvas &screen) { return differenceAt(screen, 0, kTitleNameTop, name) < 12; }));

    // findLitEntry() takes a word by its entry number, so every name goes in, in the table's
    // order, even those it doesn't look for.
    std::vector<Canvas> words;
    for (const std::u16string_view name : kMenuName)
        words.push_back(drawPlateWord(name, true));
    std::vector<i32> seen;
    pictures.forRest([&](const Canvas &screen) {
        const i32 entry = findLitEntry(screen, words);
        // An entry stays lit over several pictures and counts once. Pictures without a known entry
        // are passed over, so 4 and 11 leave no gap in the list: after 3 comes 5.
        if (entry >= 0 && (seen.empty() || seen.back() != entry))
            seen.push_back(entry);
    });
    EXPECT_THAT(seen, testing::ElementsAre(0, 1, 2, 3, 5, 6, 7, 8, 9, 8, 7));

    if (HasFailure()) {
        const std::string kept = std::string("menus ") + GetParam();
        std::filesystem::copy(folder / "port/build/shots", kept, std::filesystem::copy_options::recursive);
        std::cerr << "The pictures are in the folder '" << kept << "'.\n" << run.errors;
    }
}

// The function puts the renderer's name at the end of the test's name, as in
// Renderers/Menus.CanBeSeen/vulkan, where there would otherwise be a number.
INSTANTIATE_TEST_SUITE_P(Renderers, Menus, testing::Values("gl", "vulkan"),
                         [](const auto &info) { return std::string(info.param); });

} // namespace
