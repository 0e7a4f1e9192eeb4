// The settings for players who don't see them, by keyboard and by pad.
#include "core/files/profile.h"
#include "net/match/match.h"
#include "tests/speech/heard.h"
#include "tests/ui/overlay.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

// Works the overlay by keyboard and by a virtual pad. Both forms of press() go through the press
// and the release and return what was heard, so each expectation covers the words of one step.
class SettingsSpeech : public Overlay, protected SpeechLog {
protected:
    SettingsSpeech()
    {
        // The pad is attached by now, as members are set up before the constructor's body. These
        // frames let it be noticed before a test presses a button.
        for (i32 i = 0; i < 3; i++)
            frame();
    }

    std::string press(SDL_Scancode code, i32 times = 1)
    {
        // Even rounds press and odd ones let go, so times = 2 gives down, up, down, up. What is
        // heard on the way is returned together at the end.
        for (i32 i = 0; i < 2 * times; i++) {
            key(code, i % 2 == 0);
            frame();
            frame();
        }
        return hear();
    }

    std::string press(SDL_GamepadButton button)
    {
        for (const bool isDown : {true, false}) {
            SDL_SetJoystickVirtualButton(pad_, button, isDown);
            for (i32 i = 0; i < 3; i++)
                frame();
        }
        return hear();
    }

private:
    SDL_Joystick *pad_ = attachPad();
};

TEST_F(SettingsSpeech, TellWhereThePlayerIsOnEveryWay)
{
    EXPECT_EQ(press(SDL_SCANCODE_F1), "Settings, Video tab\n+ Hide HUD, button\n");
    EXPECT_EQ(press(SDL_SCANCODE_RETURN), "Show HUD\n");
    EXPECT_EQ(press(SDL_GAMEPAD_BUTTON_RIGHT_SHOULDER), "Effects tab\n+ Outline, checked\n");
    EXPECT_EQ(press(SDL_SCANCODE_DOWN), "See-through tint, checked\n");
    EXPECT_EQ(press(SDL_GAMEPAD_BUTTON_LEFT_SHOULDER), "Video tab\n+ Show HUD, button\n");

    // Back leaves a list first.
    press(SDL_SCANCODE_DOWN, 2);
    press(SDL_GAMEPAD_BUTTON_SOUTH);
    // The first press leaves the list and names the box it belongs to. The second closes the
    // settings.
    EXPECT_EQ(press(SDL_GAMEPAD_BUTTON_EAST), "Internal resolution, 2x  (1024 x 896), combo box\n");
    EXPECT_EQ(press(SDL_GAMEPAD_BUTTON_EAST), "Back to the game\n");
    EXPECT_EQ(press(SDL_SCANCODE_F1), "Settings, Video tab\n+ Show HUD, button\n");
}

TEST_F(SettingsSpeech, LeadThroughTheTableOfKeys)
{
    press(SDL_SCANCODE_F1);
    // One press of the shoulder button for each tab, which relies on the tabs being numbered in
    // the order they are shown.
    for (i32 tab = kVideoTab; tab < kControlsTab; tab++)
        press(SDL_GAMEPAD_BUTTON_RIGHT_SHOULDER);
    // The condition does the work: it presses down and compares what is heard, until the row is
    // reached or 20 steps are used up.
    for (i32 i = 0; i < 20 && press(SDL_SCANCODE_DOWN) != "Open this window, F1, button\n"; i++) {
    }
    press(SDL_SCANCODE_DOWN, 2);
    EXPECT_EQ(press(SDL_SCANCODE_RETURN), "press a key...\n");
    EXPECT_EQ(press(SDL_SCANCODE_Z), "Z\n");
    EXPECT_EQ(press(SDL_SCANCODE_DOWN), "D-pad down, Down, button\n");
    // Thirty steps run far down the page, and their words come back as one text, of which a part
    // is looked for.
    EXPECT_THAT(press(SDL_SCANCODE_DOWN, 30), HasSubstr("Exit game"));
}

TEST_F(SettingsSpeech, HaveALanguageOfTheirOwn)
{
    F1_LanguageSet(kSpanish);
    showTab(kControlsTab);
    std::string heard;
    // heard keeps the last step's words alone, so the check below is made on the row where the
    // loop stopped.
    for (i32 i = 0; i < 20 && !heard.starts_with("Selección de objetivo, L3"); i++)
        heard = press(SDL_SCANCODE_DOWN);
    EXPECT_THAT(heard, HasSubstr("Selección de objetivo")) << "the game speaks English";
}

TEST_F(SettingsSpeech, WarnBeforeWhatCannotBeUndone)
{
    press(SDL_SCANCODE_F1);
    for (i32 tab = kVideoTab; tab < kCheatsTab; tab++)
        press(SDL_GAMEPAD_BUTTON_RIGHT_SHOULDER);
    press(SDL_SCANCODE_DOWN, 2);
    EXPECT_EQ(press(SDL_SCANCODE_RETURN), "Unlock everything? Your records list will be emptied. This cannot be undone "
                                          "once the game saves.\n+ Unlock\n");
    // Going back leaves the question without unlocking, and the focus returns to the button that
    // asked it.
    EXPECT_EQ(press(SDL_GAMEPAD_BUTTON_EAST), "Settings\n+ Unlock everything..., button\n");
}

TEST_F(SettingsSpeech, LeadThroughTheChatLineOfAMatch)
{
    // The chat line belongs to a match, so the mode says that one is hosted.
    sMode = kHost;
    EXPECT_EQ(press(SDL_SCANCODE_TAB), "Chat (Tab), text field, editing\n");
    EXPECT_EQ(press(SDL_SCANCODE_UP), "Mute, not checked\n");
    EXPECT_EQ(press(SDL_SCANCODE_ESCAPE), "Back to the game\n");
    // The mode outlives the fixture, so it is put back for the tests that follow.
    sMode = kOffline;
}

} // namespace
