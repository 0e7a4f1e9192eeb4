/*
 * Calls the speech code from within the process and checks what it says, how loud its cues are on
 * each side and how it finds the desktop's speech service. Fixtures built on SpeechLog start
 * speech with a log file, and hear returns only what came since its last call, so some tests call
 * it just to drop what they don't check. What takes its time, such as sound, is waited for with
 * comesTrue.
 */
#include "speech/speech.h"

#include "menus/select/stage_picker.h"
#include "net/match/match.h"
#include "platform/clock.h"
#include "speech/narration/screens.h"
#include "speech/overlay_items.h"
#include "tests/speech/bridge.h"
#include "tests/speech/heard.h"
#include "ui/accessibility.h"

#include <SDL3/SDL.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <imgui.h>

#include <array>
#include <cmath>
#include <cstring>

namespace {

using testing::HasSubstr;

class Speech : public testing::Test, protected SpeechLog {};

TEST_F(Speech, LongTextsAreSpokenWholeAndAgain)
{
    std::string text;
    while (text.size() < 1900)
        text += "Olé, señor, qué día tan largo y qué noche tan corta. ";
    PortA11y_Say(text.c_str(), kSayInterrupts);
    const std::string said = hear();
    const std::size_t cut = said.find("\n+ ");
    ASSERT_NE(cut, said.npos);
    // The 3 skipped characters are the line break, the plus and the space that the log puts
    // between two pieces. As the first piece ends with its full stop, the space after that opens
    // the second.
    EXPECT_EQ(said.substr(0, cut) + said.substr(cut + 3), text + "\n");
    EXPECT_EQ(said[cut - 1], '.');

    // Repeating goes back to the last text that interrupted and joins what followed. Options gets
    // a full stop in between, Ready! has its own mark.
    PortA11y_Say("Options", kSayInterrupts);
    PortA11y_Say("Ready!", 0);
    PortA11y_Say("Go", 0);
    hear();
    PortA11y_Repeat();
    EXPECT_THAT(hear(), HasSubstr("Options. Ready! Go"));
}

TEST_F(Speech, WhoWatchesHearsThatOthersChoose)
{
    sMode = kSpectator;
    PickSpeech().sayScreen("Character select", StagePicker(), false);
    EXPECT_THAT(hear(), HasSubstr("You are watching. Character select"));
}

TEST_F(Speech, DamagedTextsEnd)
{
    // These bytes can only continue a UTF-8 character, so a search for the start of one finds none
    // in 3000 bytes and still has to end.
    PortA11y_Say((std::string(3000, '\x80') + "after all").c_str(), kSayInterrupts);
    EXPECT_THAT(hear(), HasSubstr("after all"));
}

TEST_F(Speech, EachPlayersGaugesAreAskedForByHisKeyAndHisHalfOfTheTouchpad)
{
    const auto ask = [](SDL_Event event) {
        PortA11y_Event(&event);
        return PortA11y_GaugesAsked(1);
    };
    const auto press = [&ask](SDL_Scancode key) {
        SDL_Event event = {.type = SDL_EVENT_KEY_DOWN};
        event.key.scancode = key;
        return ask(event);
    };
    const auto clickAt = [&ask](float x) {
        // The click doesn't say where the finger is. That comes with the touch before it, as a
        // share of the width, so 0.2 is left and 0.8 right.
        SDL_Event finger = {.type = SDL_EVENT_GAMEPAD_TOUCHPAD_DOWN}, click = {.type = SDL_EVENT_GAMEPAD_BUTTON_DOWN};
        finger.gtouchpad.x = x;
        click.gbutton.button = SDL_GAMEPAD_BUTTON_TOUCHPAD;
        ask(finger);
        return ask(click);
    };
    EXPECT_EQ(press(SDL_SCANCODE_F3), 1);
    EXPECT_EQ(press(SDL_SCANCODE_F4), 2);
    EXPECT_EQ(clickAt(0.2F), 1);
    EXPECT_EQ(clickAt(0.8F), 2);
    EXPECT_EQ(press(SDL_SCANCODE_F2), 0) << "that one repeats";
}

class SpeechCues : public Speech {
protected:
    SpeechCues()
    {
        // SpeechLog's constructor has already run PortA11y_Begin, so these settings reach only
        // what is opened after it. The dummy driver needs no sound card.
        SDL_SetHint(SDL_HINT_AUDIO_DRIVER, "dummy");
        setenv("KLW_SOUND", "1", 1);
        setenv("KLX_RENDER_TEST", "1", 1);
        setenv("KLX_TAG_AUDIO_FILE", (folder / "heard").c_str(), 1);
    }

    // How loud the cue is on the left and on the right.
    std::array<double, 2> hearCue(i32 side)
    {
        constexpr std::size_t kSilence = 1000;
        PortA11y_Cue(side, kCueTransformation);
        std::array<double, 2> sums;
        EXPECT_TRUE(comesTrue([&] {
            const std::string bytes = folder.read("heard");
            // The file is still growing, so half a float at its end is dropped.
            std::vector<float> samples(bytes.size() / sizeof(float));
            std::memcpy(samples.data(), bytes.data(), samples.size() * sizeof(float));
            sums = {};
            std::size_t last = 0;
            for (std::size_t i = heard_; i < samples.size(); i++) {
                // Left and right samples alternate, with the left on even indexes. That is why
                // heard_ is rounded down to an even number: 1001 becomes 1000.
                sums[i % 2] += std::abs(samples[i]);
                last = samples[i] != 0 ? i : last;
            }
            // More than 1000 samples of silence, 500 for each side, end a cue; shorter gaps belong
            // to it. While last is 0, nothing was heard yet.
            const bool hasEnded = last && samples.size() > last + kSilence;
            heard_ = hasEnded ? samples.size() / 2 * 2 : heard_;
            return hasEnded;
        }));
        return sums;
    }

private:
    std::size_t heard_ = 0;
};

TEST_F(SpeechCues, ComeFromTheirPlayersSide)
{
    const auto [left, right] = hearCue(0);
    EXPECT_GT(left, 2 * right);
    EXPECT_GT(right, 0);
    const auto [otherLeft, otherRight] = hearCue(1);
    EXPECT_GT(otherRight, 2 * otherLeft);
}

// The desktop's libraries: its speech service, and its bus, which knows whether a screen reader is on.
constexpr char kDesktop[] = R"(
#include <stdio.h>
#include <stdlib.h>
#include <unistd.h>
static int anything;
static int note(const char *name, const char *text)
{
    FILE *file = fopen(getenv(name), "a");
    fprintf(file, "%s\n", text);
    return fclose(file);
}
void *spd_open2() { return &anything; }
void spd_close() {}
int spd_say(void *connection, int priority, const char *text) { return note("SAID", text); }
int spd_cancel() { return 0; }
int spd_set_language() { return 0; }
void *dbus_bus_get_private() { return &anything; }
void dbus_connection_set_exit_on_disconnect() {}
void *dbus_message_new_method_call() { return &anything; }
unsigned dbus_message_append_args(void *message, int type, ...) { return 1; }
void *dbus_connection_send_with_reply_and_block() { return &anything; }
unsigned dbus_message_iter_init(void *message, char *iterator) { return *iterator = 'v'; }
int dbus_message_iter_get_arg_type(char *iterator) { return *iterator; }
void dbus_message_iter_recurse(char *iterator, char *inner) { *inner = 'b'; }
void dbus_message_iter_get_basic(char *iterator, unsigned *value)
{
    *value = !access(getenv("READER"), F_OK);
    note("ASKED", *value ? "on" : "off");
}
void dbus_message_unref() {}
)";

TEST(SpeechService, SpeaksAlsoWhenTheScreenReaderWasStartedAfterTheGame)
{
    const TestFolder folder;
    for (const char *library : {"libspeechd.so.2", "libdbus-1.so.3"}) // the program then finds them by these names
        ASSERT_TRUE(SDL_LoadObject(buildLibrary(folder, library, kDesktop).c_str())) << SDL_GetError();
    for (const char *file : {"READER", "ASKED", "SAID"})
        setenv(file, (folder / file).c_str(), 1);

    EXPECT_FALSE(PortA11y_Begin());
    // The first answer has to be off before READER exists, or the change from off to on would go
    // untested.
    ASSERT_TRUE(comesTrue([&] { return folder.has("ASKED"); }));
    PortA11y_Say("Title", kSayInterrupts);
    folder.write("READER", "");
    Clock_Forward(2'000 * kNsPerMs);
    ASSERT_TRUE(comesTrue(PortA11y_On));
    PortA11y_Say("Options", kSayInterrupts);
    // Title was said while no reader was on, so it must not show up here.
    EXPECT_TRUE(comesTrue([&] { return folder.read("SAID") == "Options\n"; }));
}

class OverlaySpeech : public Speech {
protected:
    OverlaySpeech()
    {
        ImGui::CreateContext();
        ImGuiIO &io = ImGui::GetIO();
        io.IniFilename = nullptr;
        io.ConfigFlags |= ImGuiConfigFlags_NavEnableKeyboard;
        io.BackendFlags |= ImGuiBackendFlags_RendererHasTextures;
        io.DisplaySize = {800, 600};
        io.DeltaTime = 1.0f / 60;
    }

    ~OverlaySpeech() override { ImGui::DestroyContext(); }

    void draw(bool isOpen = true)
    {
        // UiA11y_Frame comes before NewFrame and UiA11y_End before Render, with the window's items
        // in between. A closed overlay still gets its frame, or its end would go unsaid.
        UiA11y_Frame(isOpen, 1);
        ImGui::NewFrame();
        if (isOpen)
            drawWindow();
        UiA11y_End();
        ImGui::Render();
    }

    // Until a tip has opened.
    std::string rest()
    {
        constexpr i32 kFrames = 60;
        for (i32 i = 0; i < kFrames; i++)
            draw();
        return hear();
    }

    std::string press(ImGuiKey key)
    {
        // ImGui carries out a move of the focus a frame after the key, so one frame would be too
        // early to hear it.
        for (const bool isDown : {true, false}) {
            ImGui::GetIO().AddKeyEvent(key, isDown);
            draw();
            draw();
        }
        return hear();
    }

    // ImGui takes the window's identity from what follows ###, so the visible name can change
    // without making a new window.
    const char *title = "Settings###settings";
    ImVec2 choice; // where it is

private:
    void drawWindow()
    {
        ImGui::Begin(title);
        ImGui::Checkbox("Performance mode", &isFast);
        choice = ImGui::GetCursorScreenPos();
        // The items end with a zero each. \000 has all three octal digits, so the 16 after it
        // isn't taken into the number.
        ImGui::Combo("Aspect ratio", &shape, "4:3\00016:9\000");
        ImGui::SetItemTooltip("How wide the picture is");
        if (ImGui::BeginTable("keys", 3)) {
            ImGui::TableNextColumn();
            ImGui::TextUnformatted("Punch");
            for (const char *key : {"K###k0", "Square###p0"}) {
                ImGui::TableNextColumn();
                ImGui::Button(key);
            }
            ImGui::EndTable();
        }
        ImGui::End();
    }

    bool isFast = false;
    i32 shape = 1;
};

TEST_F(OverlaySpeech, SaysWhatHasTheFocusAndWhatChanges)
{
    draw();
    draw();
    EXPECT_EQ(hear(), "Settings\n+ Performance mode, not checked\n");
    EXPECT_EQ(press(ImGuiKey_DownArrow), "Aspect ratio, 16:9, combo box\n");
    EXPECT_EQ(press(ImGuiKey_UpArrow), "Performance mode, not checked\n");
    EXPECT_EQ(press(ImGuiKey_Space), "checked\n");
    press(ImGuiKey_DownArrow);
    EXPECT_EQ(press(ImGuiKey_DownArrow), "Punch, K, button\n");
    EXPECT_EQ(press(ImGuiKey_RightArrow), "Punch, Square, button\n");
    draw(false);
    EXPECT_EQ(hear(), "Back to the game\n");
}

TEST_F(OverlaySpeech, ReadsTheTipOfWhatHasTheFocusNotOfWhatLiesUnderTheMouse)
{
    draw();
    ImGui::SetNavCursorVisible(true);
    ImGui::GetIO().AddMousePosEvent(choice.x + 5, choice.y + 5);
    // The mouse rests on the combo box, which has a tip, and the focus on the checkbox, which has
    // none.
    EXPECT_EQ(rest(), "Settings\n+ Performance mode, not checked\n");
    EXPECT_EQ(press(ImGuiKey_DownArrow) + rest(), "Aspect ratio, 16:9, combo box\n+ How wide the picture is\n");
}

TEST_F(OverlaySpeech, SaysTheWindowsNameInTheLanguageThatWasChosenLast)
{
    rest();
    title = "Ajustes###settings";
    EXPECT_EQ(rest(), "Ajustes\n+ Performance mode, not checked\n");
}

} // namespace
