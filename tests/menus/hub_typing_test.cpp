#include "menus/hub_typing.h"

#include "core/input/mapping.h"
#include "net/state/snapshot.h"

#include <SDL3/SDL_events.h>
#include <SDL3/SDL_timer.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

namespace {

std::string typed()
{
    std::string text;
    while (const i32 c = PortQvo_TextRead())
        text += static_cast<char>(c);
    return text;
}

i32 press(SDL_Scancode key, bool repeat = false, u64 time = SDL_GetTicksNS())
{
    SDL_Event event{};
    event.type = SDL_EVENT_KEY_DOWN;
    event.key.timestamp = time;
    event.key.scancode = key;
    event.key.repeat = repeat;
    return PortInput_QvoEvent(&event);
}

std::string paste(const char *clipboard, void (*kind)())
{
    setenv("KLX_RENDER_TEST", "1", 1);
    setenv("KLX_TAG_CLIPBOARD_TEXT", clipboard, 1);
    kind();
    PortInput_QvoClipboard();
    return typed();
}

i32 type(const char *letters)
{
    SDL_Event event{};
    event.type = SDL_EVENT_TEXT_INPUT;
    event.text.text = letters;
    return PortInput_QvoEvent(&event);
}

TEST(TextBox, TakesWhatIsTypedWhileItIsOpen)
{
    EXPECT_EQ(press(SDL_SCANCODE_F5), 0);
    PortQvo_TextMode(1);
    press(SDL_SCANCODE_A);
    EXPECT_EQ(type("a\tb"), 1);
    press(SDL_SCANCODE_BACKSPACE);
    press(SDL_SCANCODE_BACKSPACE, true);
    press(SDL_SCANCODE_RETURN);
    press(SDL_SCANCODE_RETURN, true);
    EXPECT_EQ(press(SDL_SCANCODE_F5), 0);
    EXPECT_EQ(typed(), "ab\b\b\r");
}

TEST(TextBox, TheKeyThatOpenedItTypesNothing)
{
    const u64 before = SDL_GetTicksNS();
    PortQvo_TextMode(1); // by the key's state, which the game sees first
    EXPECT_EQ(press(SDL_SCANCODE_K, false, before), 1);
    type("k");
    press(SDL_SCANCODE_K, true);
    type("k");
    EXPECT_EQ(typed(), "");
    press(SDL_SCANCODE_K);
    type("k");
    EXPECT_EQ(typed(), "k");
}

TEST(TextBox, ATriangleKeyLeavesTheBoxOnlyWhenItTypesNothing)
{
    PortQvo_TextMode(1);
    EXPECT_EQ(press(SDL_SCANCODE_I), 1); // the default
    EXPECT_EQ(typed(), "");
    PortInput_Keys(0)[7] = SDL_SCANCODE_INSERT;
    EXPECT_EQ(press(SDL_SCANCODE_INSERT), 1);
    EXPECT_EQ(press(SDL_SCANCODE_INSERT, true), 1);
    EXPECT_EQ(typed(), "\x1B");
}

TEST(TextBox, IsGoneInAMatchThatBeginsMeanwhile)
{
    static StateSnapshot start;
    PortQvo_TextMode(0);
    if (!state_save(&start)) {
        PortQvo_TextMode(1);
        state_load(&start);
    }
    EXPECT_EQ(press(SDL_SCANCODE_K), 0) << "it fights";
}

TEST(TextBox, FindsARoomCodeInAMessage)
{
    EXPECT_EXIT(_exit(paste("join aB12cd now!", PortQvo_Paste) != "aB12cd"), testing::ExitedWithCode(0), "");
    EXPECT_EXIT(_exit(paste("abc-1234567", PortQvo_Paste) != "abc1234567"), testing::ExitedWithCode(0), "");
    EXPECT_EXIT(_exit(paste("go to wss://host:1 ", PortQvo_PasteText) != "wss://host:1"), testing::ExitedWithCode(0),
                "");
    EXPECT_EXIT(_exit(paste("one\ntwo", PortQvo_PasteText) != "one"), testing::ExitedWithCode(0), "");
}

TEST(TextBox, DropsWhatNobodyReads)
{
    PortQvo_TextMode(1);
    for (i32 i = 0; i < 70; i++)
        press(SDL_SCANCODE_BACKSPACE);
    EXPECT_EQ(typed().size(), 64u);
}

} // namespace
