// From the main menu through the shop and the equipment to the save.
#include "tests/run/played_game.h"

namespace {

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

using CustomisePlay = PlayedGame;

TEST_F(CustomisePlay, BoughtItemsAndLevelsAreInTheSave)
{
    static SaveData save;
    play(toMainMenu());
    load(&save);
    save.money = 1000;
    store(&save);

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
