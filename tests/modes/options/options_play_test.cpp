// A player goes through all options, changes each, and saves them on the way out.
#include "core/settings.h"
#include "main/game_main.h"
#include "main/progress.h"
#include "modes/modes.h"
#include "modes/save/save_data.h"
#include "tests/run/folder.h"
#include "tests/run/pad_tape.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <cstring>

namespace {

using testing::ElementsAre;

// Long enough for every animation and for the card.
class OptionsTape {
public:
    OptionsTape() { tape.wait(120); }

    OptionsTape &press(std::initializer_list<PadButton> buttons)
    {
        for (const PadButton button : buttons)
            tape.press(button).wait(30);
        return *this;
    }

    PadTape tape;
};

TEST(OptionsPlay, EveryChangeIsSaved)
{
    constexpr PadButton kYes = kPadCross, kBack = kPadTriangle;
    OptionsTape player;
    // Screen: type 2, no shaking, the picture to the right.
    player.press({kPadDown, kYes, kYes, kPadRight, kYes, kPadDown, kYes, kPadRight, kYes});
    player.press({kPadDown, kYes, kPadRight, kPadRight, kPadUp, kYes, kBack});
    // Sound: mono, music 8, effects 7 and then 6, which isn't kept; the second song; the other language.
    player.press({kPadDown, kYes, kYes, kPadRight, kYes, kPadDown, kYes, kPadLeft, kYes});
    player.press({kPadDown, kPadLeft, kPadLeft, kYes, kPadLeft, kBack});
    player.press({kPadDown, kYes, kPadDown, kYes, kBack, kPadDown, kYes, kPadRight, kYes, kBack});
    // Controller: the second player's own layout, no vibration for the first one.
    player.press({kPadDown, kYes, kYes, kPadRight, kPadDown, kPadRight, kPadUp, kBack});
    player.press({kPadDown, kYes, kPadDown, kPadRight, kPadUp, kBack, kBack});
    player.press({kPadDown, kYes}).tape.wait(600);

    const TestFolder folder;
    setenv("KLW_GS", "none", 1);
    setenv("KLW_NOSOUND", "1", 1);
    setenv("KLW_SAVES", folder.path().c_str(), 1);
    setenv("KLW_PAD_PLAY", player.tape.write(folder / "pads").c_str(), 1);
    Game_Init();
    gProgress->step = 62;
    OptMode_Main();
    EXPECT_EQ(gProgress->step, kStepMainMenu);
    EXPECT_EQ(Port_Setting("main_menu_bgm", 0), 2071);

    const std::string file = folder.read("card1/BASLUS-58203QXRA5/BASLUS-58203QXRA5");
    ASSERT_EQ(file.size(), sizeof(SaveData));
    static SaveData save;
    std::memcpy(static_cast<void *>(&save), file.data(), sizeof save);
    EXPECT_EQ(save.screenType, 1);
    EXPECT_EQ(save.screenShake, 1);
    EXPECT_EQ(save.screenPosX, 2);
    EXPECT_EQ(save.screenPosY, -1);
    EXPECT_EQ(save.soundMono, 1);
    EXPECT_EQ(save.musicVolume, 8);
    EXPECT_EQ(save.effectVolume, 7);
    EXPECT_EQ(save.optFlags, SaveData::kVibration << 1 | SaveData::kOwnLayout << 1);
}

} // namespace
