// From the main menu through the shop and the equipment to the save.
#include "modes/save/card.h"
#include "modes/save/save_data.h"
#include "tests/run/folder.h"
#include "tests/run/pad_tape.h"
#include "tests/run/program.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

constexpr char kSave[] = "saves/card1/BASLUS-58203QXRA5/BASLUS-58203QXRA5";
constexpr i32 kIronGloves = 4; // 500

struct Press {
    PadButton button;
    i32 gap, times = 1;
};

PadTape &press(PadTape &tape, std::initializer_list<Press> presses)
{
    for (const Press &press : presses) {
        for (i32 i = 0; i < press.times; i++)
            tape.press(press.button).wait(press.gap);
    }
    return tape;
}

class CustomisePlay : public testing::Test {
protected:
    CustomisePlay() { folder.write("settings", "skip_logos=1\nskip_intro=1\nskip_copyright=1\n"); }

    static PadTape toMainMenu()
    {
        PadTape tape;
        return press(tape.wait(300), {{kPadStart, 100}, {kPadCross, 150}});
    }

    void play(const PadTape &pads) const
    {
        runProgram({.program = kGame,
                    .environment = {{"KLW_DATA", kSampleData},
                                    {"KLW_SAVES", folder / "saves"},
                                    {"KLW_SETTINGS", folder / "settings"},
                                    {"KLW_PAD_PLAY", pads.write(folder / "pads")},
                                    {"KLW_GS", "none"},
                                    {"KLW_NOSOUND", "1"}},
                    .until = "the recorded input has ended",
                    .limit = std::chrono::seconds(240)});
    }

    void load(SaveData *save) const
    {
        const std::string file = folder.read(kSave);
        ASSERT_EQ(file.size(), sizeof *save);
        std::memcpy(static_cast<void *>(save), file.data(), sizeof *save);
    }

    TestFolder folder;
};

TEST_F(CustomisePlay, BoughtItemsAndLevelsAreInTheSave)
{
    static SaveData save;
    play(toMainMenu());
    load(&save);
    save.money = 1000;
    McCard_Checksum(&save, sizeof save, 1);
    folder.write(kSave, {reinterpret_cast<const char *>(&save), sizeof save});

    PadTape pads = toMainMenu();
    press(pads, {{kPadDown, 12, 6}, {kPadCross, 200}});                                     // to the mode
    press(pads, {{kPadDown, 20}, {kPadCross, 150}, {kPadCross, 60}, {kPadDown, 12, 4}});    // the shop's gloves
    press(pads, {{kPadCross, 40}, {kPadUp, 12}, {kPadCross, 40}, {kPadCross, 60}});         // bought
    press(pads, {{kPadTriangle, 60}, {kPadTriangle, 20}, {kPadCross, 150}});                // back to the menu
    press(pads, {{kPadUp, 12}, {kPadCross, 150}, {kPadCross, 30}, {kPadUp, 12}});           // the first fighter
    press(pads, {{kPadCross, 30}, {kPadLeft, 12, 2}, {kPadUp, 12}, {kPadCross, 40}});       // 100 points
    press(pads, {{kPadLeft, 12}, {kPadCross, 200}, {kPadTriangle, 30}, {kPadDown, 12}});    // a level
    press(pads, {{kPadCross, 40}, {kPadCross, 40}, {kPadDown, 12, 4}, {kPadCross, 30, 2}}); // put on
    press(pads, {{kPadTriangle, 60, 2}, {kPadTriangle, 200}, {kPadTriangle, 400}});         // saved
    play(pads);

    load(&save);
    EXPECT_TRUE(save.itemFlags[kIronGloves] & 1);
    EXPECT_EQ(save.charRecords[0].equipment[0].items[0], kIronGloves + 1);
    EXPECT_EQ(save.charRecords[0].levels, 1);
    EXPECT_EQ(save.money, 1000 - 500 - 100);
}

} // namespace
