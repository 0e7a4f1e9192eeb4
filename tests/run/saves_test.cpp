// The player's progress over several starts of the program.
#include "modes/save/card.h"
#include "modes/save/save_data.h"
#include "tests/run/folder.h"
#include "tests/run/pad_tape.h"
#include "tests/run/program.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <csignal>
#include <cstring>

namespace {

using testing::HasSubstr;

constexpr char kSave[] = "saves/card1/BASLUS-58203QXRA5/BASLUS-58203QXRA5";

// The main menu has one entry more for a player who holds all seven balls.
constexpr char kEntries[] = "main menu entries: 0 1 2 3 4 11 5 6 7 8 9\n";
constexpr char kEntriesWithWish[] = "main menu entries: 0 1 2 3 4 11 5 6 7 8 9 10\n";

class SavedProgress : public testing::Test {
protected:
    SavedProgress() { folder.write("settings", "skip_logos=1\nskip_intro=1\nskip_copyright=1\n"); }

    // From the start to the main menu. A shell may set limits first.
    ProgramRun play(const PadTape &pads, const std::string &limits = "") const
    {
        return runProgram({.program = "/bin/sh",
                           .environment = {{"KLW_DATA", kSampleData},
                                           {"KLW_SAVES", folder / "saves"},
                                           {"KLW_SETTINGS", folder / "settings"},
                                           {"KLW_PAD_PLAY", pads.write(folder / "pads")},
                                           {"KLW_GS", "none"},
                                           {"KLW_NOSOUND", "1"},
                                           {"KLX_RENDER_TEST", "1"},
                                           {"KLX_MAINMENU_REVIEW", "1"}},
                           .arguments = {"-c", limits + "exec " + kGame},
                           .until = "main menu review:",
                           .limit = std::chrono::seconds(20)});
    }

    static PadTape toTitle() { return PadTape().wait(300).press(kPadStart).wait(100); }

    // The cursor is on the other answer.
    static void change(PadTape *pads) { pads->press(kPadLeft).wait(5).press(kPadCross).wait(60); }

    // A new game in place of the one that is loaded: start over, create a save, overwrite the old one. Only the first
    // and the last question begin on No.
    static PadTape replaceGame()
    {
        PadTape pads = toTitle().press(kPadUp).wait(10).press(kPadCross).wait(100);
        change(&pads);
        pads.press(kPadCross).wait(60);
        change(&pads);
        return pads;
    }

    void saveWithBalls() const
    {
        play(toTitle().press(kPadCross));
        std::string file = folder.read(kSave);
        ASSERT_EQ(file.size(), sizeof(SaveData));
        static SaveData save;
        std::memcpy(static_cast<void *>(&save), file.data(), sizeof save);
        EXPECT_EQ(McCard_Checksum(&save, sizeof save, 0), 0);
        save.ballFlags = 0x7F;
        McCard_Checksum(&save, sizeof save, 1);
        folder.write(kSave, {reinterpret_cast<const char *>(&save), sizeof save});
    }

    TestFolder folder;
};

TEST_F(SavedProgress, IsThereAtTheNextStart)
{
    saveWithBalls();
    EXPECT_THAT(play(toTitle().press(kPadCross)).errors, HasSubstr(kEntriesWithWish));
    EXPECT_THAT(play(replaceGame()).errors, HasSubstr(kEntries));
    EXPECT_THAT(play(toTitle().press(kPadCross)).errors, HasSubstr(kEntries));
}

TEST_F(SavedProgress, IsLeftAloneWhenItIsDamaged)
{
    saveWithBalls();
    std::string file = folder.read(kSave);
    file[0x3028] ^= 1;
    file[0x3029] ^= 1;
    folder.write(kSave, file);
    // The start tells of the damage and asks whether to go on without the save.
    PadTape pads = PadTape().wait(200).press(kPadCross).wait(60);
    change(&pads);
    pads.wait(300).press(kPadStart).wait(100).press(kPadCross).wait(100);
    // A new game asks for everything now. This player says no to a save and goes on.
    pads.press(kPadCross).wait(60);
    change(&pads);
    EXPECT_THAT(play(pads).errors, HasSubstr(kEntries));
    EXPECT_EQ(folder.read(kSave), file);
}

TEST_F(SavedProgress, SurvivesAKillWhileSaving)
{
    saveWithBalls();
    const std::string file = folder.read(kSave);
    // The system ends a program that writes more than it may: here in the middle of the save.
    EXPECT_EQ(play(replaceGame(), "ulimit -f 24; ").exitCode, -SIGXFSZ);
    EXPECT_EQ(folder.read(kSave), file);
    EXPECT_THAT(play(toTitle().press(kPadCross)).errors, HasSubstr(kEntriesWithWish));
}

TEST_F(SavedProgress, SurvivesAFullDisk)
{
    saveWithBalls();
    const std::string file = folder.read(kSave);
    // After the failure, back to the title, and on with the old game.
    PadTape pads = replaceGame().press(kPadCross).wait(60);
    change(&pads);
    pads.wait(40).press(kPadDown).wait(10);
    const ProgramRun run = play(PadTape(pads).press(kPadCross).wait(100), "trap '' XFSZ; ulimit -f 24; ");
    EXPECT_THAT(run.errors, HasSubstr(kEntriesWithWish));
    EXPECT_EQ(folder.read(kSave), file);
}

} // namespace
