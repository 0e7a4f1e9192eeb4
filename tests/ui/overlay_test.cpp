/*
 * Works the settings overlay as a player would, and checks what it saves, binds, draws and passes
 * on. The settings tests show a tab, use an item and read the stored value back. Binding tests
 * start a capture directly and then send keys and buttons until one is taken or the wait is given
 * up. Drawing tests go through tabs, languages and window sizes and look into Dear ImGui's own
 * state. The slow-motion tests queue several inputs before a frame and count how often a switch
 * turns, so that a lost or doubled input shows.
 */
#include "core/files/profile.h"
#include "core/input/mapping.h"
#include "core/input/release.h"
#include "core/settings.h"
#include "gs/window/video.h"
#include "peer/voice.h"
#include "platform/clock.h"
#include "tests/mods/mods_folder.h"
#include "tests/ui/overlay.h"
#include "ui/overlay/capture.h"

#include <algorithm>

namespace {

TEST_F(Overlay, TakesInputAndPointerOnlyWhileItIsOpen)
{
    // The first frame runs with the overlay closed, and has to hide the pointer.
    frame();
    EXPECT_FALSE(SDL_CursorVisible());
    press(SDL_SCANCODE_F1);
    EXPECT_TRUE(gUi.isOpen);
    EXPECT_TRUE(gPortOverlayOpen);
    EXPECT_TRUE(SDL_CursorVisible());
    press(SDL_SCANCODE_ESCAPE);
    EXPECT_FALSE(gUi.isOpen);
    // The Escape that closes the settings must not ask to quit as well. That takes a second one,
    // pressed while they are closed.
    EXPECT_FALSE(gUi.isQuitAsked);
    EXPECT_FALSE(gPortOverlayOpen);
    EXPECT_FALSE(SDL_CursorVisible());
    EXPECT_TRUE(Release_GamepadsWait() && Release_KeysWait());
    press(SDL_SCANCODE_ESCAPE);
    EXPECT_TRUE(gUi.isQuitAsked);
    // The flag covers the question about quitting too, not just the settings.
    EXPECT_TRUE(gPortOverlayOpen);
}

TEST_F(Overlay, SavesWhatIsChosen)
{
    // An empty entry means a check box or switch, which a single use turns. Otherwise the item is
    // a list from which the entry is picked.
    struct Choice {
        i32 tab;
        const char *label, *entry, *setting;
        i32 value;
    };
    // The order counts, as the rows share one profile: the weather row expects the haze bit that
    // the row before it has put into fx_off. The aspect ratio is kept in thousandths, so 16:10
    // becomes 1600.
    constexpr Choice kChoices[] = {
        {kVideoTab, "V-sync", "", "vsync", 1},
        {kVideoTab, "Smooth motion", "120 pictures a second", "interp", 2},
        {kVideoTab, "Aspect ratio", "16:10", "aspect_milli", 1600},
        {kVideoTab, "Renderer", "DirectX 11", "gpu_api", 3},
        {kEffectsTab, "Depth tint", "", "fx_off", kEffectHaze},
        {kEffectsTab, "Weather amount", "Light", "fx_off", kEffectHaze | kEffectHalfTheWeather},
        {kInterfaceTab, "Menus", "4:3", "menus_43", 1},
        {kInterfaceTab, "HUD Style", "KLX original, centered", "hud_layout", 2},
        {kControlsTab, "Button icons", "Xbox", "pad_glyph_style", 2},
        {kCheatsTab, "Emote", "04  Dance 01", "battle_emote", 4},
        {kMiscTab, "Quick saving", "", "save_quick", 0},
        {kOnlineTab, "Chat size", "Large", "chat_size", 2},
        {kSpectatorTab, "Follow fighter", "", "spectator_mode", 2},
        {kTechTab, "Z Counter fix", "", "tech_zcounter2", 1},
    };
    for (const Choice &choice : kChoices) {
        showTab(choice.tab);
        useItem(choice.label, choice.entry);
        // The fallback -1 is none of the expected values, so a setting that was not saved can't
        // pass, not even where 0 is expected.
        EXPECT_EQ(Port_Setting(choice.setting, -1), choice.value) << choice.label;
    }
}

TEST_F(Overlay, BindsTheNextKeyOrButton)
{
    set_open(true);
    const auto wait = [](UiCapture kind, i32 action) {
        Capture_Start(kind, action, 1);
        EXPECT_TRUE(gPortInputCapture);
    };
    // Enter has started it and is still held.
    key(SDL_SCANCODE_RETURN, true);
    frame();
    wait(kCaptureKey, 4);
    // A repeat of the Enter that is still held must not be bound. The capture goes on until a
    // fresh press, here K.
    key(SDL_SCANCODE_RETURN, true, true);
    frame();
    EXPECT_EQ(gUi.capture, kCaptureKey);
    key(SDL_SCANCODE_RETURN, false);
    press(SDL_SCANCODE_K);
    EXPECT_EQ(PortInput_Keys(1)[4], SDL_SCANCODE_K);
    EXPECT_FALSE(gPortInputCapture);
    // Enter was let go during the capture. Dear ImGui has to hear of that all the same, or the key
    // would stay down for it.
    EXPECT_FALSE(ImGui::IsKeyDown(ImGuiKey_Enter));

    wait(kCaptureButton, 5);
    // K doesn't end a wait for a button, but the trigger after it does.
    press(SDL_SCANCODE_K);
    EXPECT_EQ(gUi.capture, kCaptureButton);
    trigger(SDL_GAMEPAD_AXIS_RIGHT_TRIGGER);
    EXPECT_EQ(PortInput_PadButtons(1)[5], kBindRightTrigger);
    wait(kCaptureButton, 5);
    // Escape gives up the capture and nothing more: the old binding stays, and so do the settings,
    // which Escape would close otherwise.
    press(SDL_SCANCODE_ESCAPE);
    EXPECT_EQ(PortInput_PadButtons(1)[5], kBindRightTrigger);
    EXPECT_TRUE(gUi.isOpen);

    // What leads to the windows can be changed, but never be lost.
    wait(kCaptureKey, kBindOverlay);
    press(SDL_SCANCODE_F5);
    EXPECT_EQ(*PortInput_OverlayKey(), SDL_SCANCODE_F5);
    wait(kCaptureKey, kBindOverlay);
    // Delete brings the overlay's key back to F1 instead of leaving it without one.
    press(SDL_SCANCODE_DELETE);
    EXPECT_EQ(*PortInput_OverlayKey(), SDL_SCANCODE_F1);
    wait(kCaptureButton, kBindOverlay);
    trigger(SDL_GAMEPAD_AXIS_LEFT_TRIGGER);
    // A trigger is not stored for the overlay: the binding reads -1, which is no button's number.
    EXPECT_EQ(*PortInput_OverlayPad(), -1);
    wait(kCaptureButton, kBindOverlay);
    button(SDL_GAMEPAD_BUTTON_GUIDE);
    EXPECT_EQ(*PortInput_OverlayPad(), SDL_GAMEPAD_BUTTON_GUIDE);
}

// Whoever looks for a way to talk has all keys, and all the time that he looks at it. Triggers can't be held for it.
TEST_F(Overlay, BindsAnyKeyForTalking)
{
    // Reads the options afresh, so the checks see what was stored and not the local copy.
    const auto chosen = [] {
        VoiceOptions options;
        PortVoice_Options(&options);
        return std::pair(options.key, options.button);
    };
    const auto wait = [] {
        // The clock jumps ahead before each frame, to show that a capture for talking doesn't run
        // out while its page is looked at.
        for (i32 i = 0; i < 3; i++) {
            Clock_Forward(3'000'000'000);
            frame();
        }
    };
    VoiceOptions options;
    PortVoice_Options(&options);
    options.isEnabled = 1;
    PortVoice_OptionsSet(&options);
    showTab(kAudioTab);
    Capture_Start(kCaptureKey, kBindTalk, 0);
    wait();
    // A key without a known scancode is passed over. Delete, which resets the overlay's key in the
    // test above, is bound here like any other.
    press(SDL_SCANCODE_UNKNOWN);
    press(SDL_SCANCODE_DELETE);
    EXPECT_EQ(chosen().first, SDL_SCANCODE_DELETE);

    Capture_Start(kCaptureButton, kBindTalk, 0);
    wait();
    // Neither a trigger nor a key such as Backspace ends the wait for a button. Escape does,
    // further down, and keeps the button bound before.
    trigger(SDL_GAMEPAD_AXIS_LEFT_TRIGGER);
    press(SDL_SCANCODE_BACKSPACE);
    EXPECT_EQ(gUi.capture, kCaptureButton);
    button(SDL_GAMEPAD_BUTTON_GUIDE);
    EXPECT_EQ(chosen().second, SDL_GAMEPAD_BUTTON_GUIDE);
    Capture_Start(kCaptureButton, kBindTalk, 0);
    press(SDL_SCANCODE_ESCAPE);
    EXPECT_EQ(gUi.capture, kNoCapture);
    EXPECT_EQ(chosen().second, SDL_GAMEPAD_BUTTON_GUIDE);

    Capture_Start(kCaptureKey, kBindTalk, 0);
    // Turning to another tab ends the capture.
    gUi.forcedTab = kVideoTab;
    frame();
    wait();
    EXPECT_EQ(gUi.capture, kNoCapture) << "or the next key would be lost on another page";
}

// What is shown may have been a default, or out of range.
TEST_F(Overlay, SavesAlsoTheEntryThatIsShown)
{
    showTab(kInterfaceTab);
    // 7 is no entry of the list. Choosing "Fighter panels" has to write 2, even if the list showed
    // that entry already.
    Port_SettingSave("side_bars", 7);
    useItem("Side bars", "Fighter panels");
    EXPECT_EQ(Port_Setting("side_bars", -1), 2);
    showTab(kCheatsTab);
    useItem("Emote", "Original taunt");
    // If choosing the entry shown were taken for no change, nothing would be saved and this would
    // read -1.
    EXPECT_EQ(Port_Setting("battle_emote", -1), 0);
    showTab(kEffectsTab);
    useItem("Weather amount", "Full");
    EXPECT_EQ(Port_Setting("fx_off", 0), 0);
}

TEST_F(Overlay, PressingTwiceOnAChoiceKeepsIt)
{
    ASSERT_EQ(*PortInput_PadSlot(0), 0);
    showTab(kControlsTab);
    // Opens the list without picking from it. Return then takes the entry that has the focus,
    // which must be the current one.
    useItem("Controller");
    press(SDL_SCANCODE_RETURN);
    EXPECT_TRUE(GImGui->OpenPopupStack.empty());
    EXPECT_EQ(*PortInput_PadSlot(0), 0) << "not the first entry, which is none";
}

TEST_F(Overlay, AControllerThatIsChosenLeavesTheOtherPlayer)
{
    showTab(kControlsTab);
    useItem("Player 2");
    useItem("Controller");
    // One step up from player 2's own entry is slot 0, which player 1 holds. Player 1 has to end
    // up with slot 1, so that the two don't share a controller.
    press(SDL_SCANCODE_UP);
    press(SDL_SCANCODE_RETURN);
    EXPECT_EQ(*PortInput_PadSlot(1), 0);
    EXPECT_EQ(*PortInput_PadSlot(0), 1);
}

// As the player's hand does, an arrow key moves a slider and holds it.
TEST_F(Overlay, SavesASliderThatIsHeldWhileItCloses)
{
    const ModsFolder mods;
    mods.add("one", R"(return { settings = { { id = "size", type = "slider", max = 9, step = 1, default = 5 } } })");
    Mods_Tick();
    // The settings file goes into the mods' folder, so that isSaved can look for both kinds of
    // file in one place.
    setenv("KLW_SETTINGS", (mods.folder / "settings").c_str(), 1);
    *PortInput_Deadzone(0) = 20;

    enum Place { kPage, kSticks, kMod };
    // Each line is the starting value less one step to the left: the dead zone set to 20 becomes
    // 19, and the mod's size goes from its default 5 to 4.
    const struct {
        i32 tab;
        Place place;
        const char *label, *file, *line;
    } sliders[] = {
        {kVideoTab, kPage, "Menu size", "settings", "ui_scale=95\n"},
        {kControlsTab, kPage, "Strength", "settings", "vibration_p1_strength=99\n"},
        {kControlsTab, kSticks, "deadzone0", "settings", "deadzone_p1_ls=19\n"},
        {kModsTab, kMod, "size", ".settings", "one.size=4\n"},
    };
    // Rebuilds the seed of the slider's ID from the scopes it lies in: the page itself, the
    // "sticks" scope, or two nested scopes numbered 0 for the first mod and its first setting.
    const auto placeOf = [](Place place) {
        const i32 first = 0;
        const ImGuiID page = GImGui->TabBars.GetByIndex(0)->SelectedTabId;
        if (place == kMod)
            return ImHashData(&first, sizeof(first), ImHashData(&first, sizeof(first), page));
        return place == kSticks ? ImHashStr("sticks", 0, page) : page;
    };
    for (const auto &slider : sliders) {
        const auto isSaved = [&] {
            Mods_Tick();
            // The file may not exist before the first save, so has() is asked before read().
            return mods.folder.has(slider.file) && mods.folder.read(slider.file).find(slider.line) != std::string::npos;
        };
        showTab(slider.tab);
        use(slider.label, placeOf(slider.place));
        press(SDL_SCANCODE_LEFT);
        // The slider must still be active and its value unsaved here, or the check after closing
        // would prove nothing.
        EXPECT_TRUE(ImGui::IsAnyItemActive()) << slider.label;
        EXPECT_FALSE(isSaved()) << slider.label;
        // F1 closes the settings in the middle of the edit, and the value has to be written then.
        press(SDL_SCANCODE_F1);
        EXPECT_TRUE(isSaved()) << slider.label << "\n" << mods.folder.read(slider.file);
    }
}

TEST_F(Overlay, SavesASliderThatIsHeldWhileTheGameCloses)
{
    showTab(kVideoTab);
    useItem("Menu size");
    press(SDL_SCANCODE_LEFT);
    SDL_Event quit{};
    quit.type = SDL_EVENT_QUIT;
    // Goes straight to the handler with no frame after it, so the value must be saved while the
    // event is handled.
    Ui_Event(&quit);
    EXPECT_EQ(Port_Setting("ui_scale", 100), 95);
}

class OverlayMeter : public Overlay {
protected:
    // Runs before the first fixture of this suite is built, so the variable is already set when
    // the overlay starts.
    static void SetUpTestSuite() { setenv("KLW_METER", "1", 1); }
};

TEST_F(OverlayMeter, CanBeTurnedOffThoughTheStartTurnedItOn)
{
    const auto isShown = [] {
        frame();
        const ImGuiWindow *meter = ImGui::FindWindowByName("##meter");
        // Dear ImGui finds no window until it was drawn once, and keeps it after it is no longer
        // drawn. Active tells whether it belongs to the current picture.
        return meter && meter->Active;
    };
    EXPECT_TRUE(isShown());
    showTab(kVideoTab);
    useItem("Show frame rate, and the connection in an online match");
    EXPECT_FALSE(isShown());
}

// The circle would close it at once.
TEST_F(Overlay, IsNotToldOfButtonsHeldSinceTheFight)
{
    SDL_Joystick *pad = attachPad();
    const auto hold = [&](bool isDown) {
        // The virtual button keeps its state until it is set again. The frames give the change
        // time to reach the overlay.
        SDL_SetJoystickVirtualButton(pad, SDL_GAMEPAD_BUTTON_EAST, isDown);
        for (i32 i = 0; i < 3; i++)
            frame();
    };
    hold(true);
    press(SDL_SCANCODE_F1);
    EXPECT_TRUE(gUi.isOpen);
    // Letting go of the button held since before the opening changes nothing. The next real press
    // closes the settings.
    hold(false);
    EXPECT_TRUE(gUi.isOpen);
    hold(true);
    EXPECT_FALSE(gUi.isOpen);
}

TEST_F(Overlay, HearsTheFirstKeyAfterALongFight)
{
    // Shift changes with every release while the overlay is closed. Dear ImGui can spread queued
    // input over several frames, so a backlog from here would keep the arrow key below from being
    // heard in its one frame.
    for (i32 i = 0; i < 20; i++) {
        SDL_Event event{};
        event.type = SDL_EVENT_KEY_UP;
        event.key.windowID = SDL_GetWindowID(GsDraw_Window());
        event.key.scancode = SDL_SCANCODE_K;
        event.key.key = SDLK_K;
        event.key.mod = i % 2 ? SDL_KMOD_NONE : SDL_KMOD_SHIFT;
        SDL_PushEvent(&event);
        frame();
    }
    press(SDL_SCANCODE_F1);
    key(SDL_SCANCODE_DOWN, true);
    frame();
    EXPECT_TRUE(ImGui::IsKeyDown(ImGuiKey_DownArrow));
}

TEST_F(Overlay, ClosesItsListsToo)
{
    showTab(kVideoTab);
    useItem("Smooth motion");
    EXPECT_FALSE(GImGui->OpenPopupStack.empty());
    // Escape closes the settings together with the open list, and F1 opens them again without it.
    // Had Escape closed just the list, F1 would have closed the settings and isOpen would be
    // false.
    press(SDL_SCANCODE_ESCAPE);
    press(SDL_SCANCODE_F1);
    EXPECT_TRUE(gUi.isOpen);
    EXPECT_TRUE(GImGui->OpenPopupStack.empty());
}

TEST_F(Overlay, ClosesTheChatLineWithItsKeyOnceThatWasLetGo)
{
    // Hands the event out without drawing, so Dear ImGui's queue can be looked at before a new
    // frame empties it.
    const auto send = [](bool isDown, bool isRepeat = false) {
        key(SDL_SCANCODE_TAB, isDown, isRepeat);
        GsBackend_WindowEvents(false);
    };
    // The state just after the key has opened the chat line and is still held.
    gUi.isChatOpen = gUi.isChatKeyHeld = true;
    send(true, true);
    // Even a press that is not marked as a repeat doesn't close the line before a release has been
    // seen.
    send(true);
    EXPECT_TRUE(gUi.isChatOpen);
    // The library would go on to its next item.
    EXPECT_TRUE(std::ranges::none_of(GImGui->InputEventsQueue, [](const ImGuiInputEvent &event) {
        return event.Type == ImGuiInputEventType_Key && event.Key.Key == ImGuiKey_Tab;
    }));
    send(false);
    send(true);
    EXPECT_FALSE(gUi.isChatOpen);
}

// The library ends the program over many mistakes, so drawing is the test.
TEST_F(Overlay, DrawsEveryTabInEveryLanguageAndSize)
{
    // showsTabs is false for a window too small to show its tabs. There the tab need not change,
    // and drawing without a failure is enough.
    struct Size {
        i32 width, height;
        bool showsTabs;
    };
    for (const Size &size : {Size{1920, 1080, true}, Size{640, 480, true}, Size{20, 10, false}}) {
        SDL_SetWindowSize(GsDraw_Window(), size.width, size.height);
        // A window system may resize later than asked. This waits, so that the next frame has the
        // new size.
        SDL_SyncWindow(GsDraw_Window());
        for (i32 language = 0; language < 3; language++) {
            F1_LanguageSet(language);
            for (i32 tab = 0; tab < kSettingsTabs; tab++) {
                showTab(tab);
                EXPECT_TRUE(gUi.tab == tab || !size.showsTabs) << tab;
            }
        }
    }
}

class OverlayTips : public Overlay {
protected:
    // Of the first few items. Returns how many there are.
    i32 readTips()
    {
        // Without the delay, a tip's appearance doesn't depend on how fast the frames run.
        ImGui::GetStyle().HoverDelayNormal = 0;
        i32 count = 0;
        for (i32 i = 0; i < 4; i++) {
            press(SDL_SCANCODE_DOWN);
            frame();
            for (const ImGuiWindow *window : GImGui->Windows) {
                if (window->Active && window->Flags & ImGuiWindowFlags_Tooltip) {
                    count++;
                    // A range to scroll sideways would mean that the text is wider than the tip,
                    // so 0 shows that it was wrapped.
                    EXPECT_EQ(window->ScrollMax.x, 0);
                }
            }
        }
        return count;
    }
};

TEST_F(OverlayTips, WrapInASmallWindow)
{
    const ModsFolder mods;
    mods.add("one", R"(return { settings = { { id = "size", type = "slider", max = 9,
        tip = "A mod tells here what this is for, and takes as much room for it as it is given, in a single line." } } })");
    Mods_Tick();
    SDL_SetWindowSize(GsDraw_Window(), 640, 480);
    SDL_SyncWindow(GsDraw_Window());
    showTab(kModsTab);
    EXPECT_EQ(readTips(), 2) << "the mod's, and that of the button above it";
}

// Letters that reach over the edge of what shows them. The tabs' names may: their bar scrolls.
i32 countCutLetters()
{
    // Letters and shapes share a texture, and plain shapes take their colour from one white pixel.
    // A corner with another u is therefore counted as part of a letter.
    const float white = ImGui::GetDrawListSharedData()->TexUvWhitePixel.x; // of shapes
    const float tabsEnd = GImGui->TabBars.GetByIndex(0)->BarRect.Max.y;
    i32 count = 0;
    for (const ImDrawList *list : ImGui::GetDrawData()->CmdLists) {
        for (const ImDrawCmd &command : list->CmdBuffer) {
            for (u32 i = command.IdxOffset; i < command.IdxOffset + command.ElemCount; i++) {
                // The indices count from the command's own vertex offset, not from the start of
                // the list.
                const u32 index = command.VtxOffset + list->IdxBuffer[static_cast<i32>(i)];
                const ImDrawVert &corner = list->VtxBuffer[static_cast<i32>(index)];
                // ClipRect.z is the right edge, with one pixel to spare: at an edge of 600, a
                // corner at 601.5 counts and one at 600.8 doesn't. A letter can count several
                // times, as its corners are visited by index, so what matters is whether the sum
                // is 0.
                count += corner.uv.x != white && corner.pos.y > tabsEnd && corner.pos.x > command.ClipRect.z + 1;
            }
        }
    }
    return count;
}

TEST_F(Overlay, CutsNoTextInASmallWindow)
{
    const ModsFolder mods;
    // The mod fails on purpose, so that its long error message is among the texts to be wrapped.
    mods.add("broken", R"(return { name = "Broken", description = "It only fails, and says so at some length.",
        settings = { { id = "size", label = "The size of what it would draw", type = "slider", max = 9 } },
        on_frame = function() error("what went wrong is told in a sentence that is too long for one line") end })");
    Mods_Tick();
    VoiceOptions options;
    PortVoice_Options(&options);
    options.isEnabled = options.isByVoice = 1;
    PortVoice_OptionsSet(&options);
    const auto countOnPage = [] {
        ImGuiWindow *page = GImGui->TabBars.GetByIndex(0)->Window;
        // A copy, because the frames drawn in the loop can reorder Dear ImGui's own list.
        const ImVector<ImGuiWindow *> windows = GImGui->Windows;
        i32 count = 0;
        for (ImGuiWindow *window : windows) { // the page, then the tables at its end
            if (!window->Active || !ImGui::IsWindowChildOf(window, page, false))
                continue;
            // Goes a step past the end, so that the last part is seen too: with 300 to scroll, it
            // asks for 0, 200 and 400, and the last is held at 300.
            for (float at = 0; at < window->ScrollMax.y + 200; at += 200) {
                ImGui::SetScrollY(window, at);
                ImGui::SetNavCursorVisible(false); // it reaches over the edge
                // The new scroll position is applied when the window is next begun, so it takes a
                // frame to show.
                frame();
                frame();
                count += countCutLetters();
            }
        }
        return count;
    };
    // Letters that begin beyond the edge aren't drawn, so one width alone could hide a cut text.
    for (const i32 width : {640, 645}) {
        SDL_SetWindowSize(GsDraw_Window(), width, 480);
        SDL_SyncWindow(GsDraw_Window());
        for (i32 language = 0; language < 3; language++) {
            F1_LanguageSet(language);
            for (i32 tab = 0; tab < kSettingsTabs; tab++) {
                showTab(tab);
                EXPECT_EQ(countOnPage(), 0) << "language " << language << ", tab " << tab;
            }
        }
    }
}

TEST_F(OverlayTips, WrapInLargeLetters)
{
    SDL_SetWindowSize(GsDraw_Window(), 640, 480);
    SDL_SyncWindow(GsDraw_Window());
    Port_SettingSave("ui_scale", 200);
    showTab(kInterfaceTab);
    // The number of tips is left open here. readTips itself checks that each one fits its width.
    EXPECT_GT(readTips(), 0);
}

// Its page is drawn later than the tabs, and may take room from them.
TEST_F(Overlay, ShowsTheWholeNameOfItsPage)
{
    SDL_SetWindowSize(GsDraw_Window(), 640, 480);
    SDL_SyncWindow(GsDraw_Window());
    F1_LanguageSet(kPortuguese);
    showTab(kSpectatorTab);
    ImGuiTabBar *bar = GImGui->TabBars.GetByIndex(0);
    const ImGuiTabItem *tab = ImGui::TabBarFindTabByID(bar, bar->SelectedTabId);
    const float room = bar->ScrollingRectMaxX - bar->ScrollingRectMinX;
    // Offset and width give the tab's end within the bar, and the scrolling is taken off to get
    // its place on screen: 500 + 90 - 200 ends at 390.
    EXPECT_LE(tab->Offset + tab->Width - bar->ScrollingTarget, room);
}

// With few pictures a second, whole presses lie between two of them.
class OverlayInSlowMotion : public Overlay {
protected:
    // The settings are open, and a switch has the focus.
    void SetUp() override
    {
        showTab(kVideoTab);
        const ImGuiID id = ImHashStr("###Performance mode", 0, GImGui->TabBars.GetByIndex(0)->SelectedTabId);
        // Walks down to the switch by at most five presses. The assertion after the loop stops the
        // test if it was not reached.
        for (i32 i = 0; i < 5 && GImGui->NavId != id; i++)
            press(SDL_SCANCODE_DOWN);
        ASSERT_EQ(GImGui->NavId, id);
        ImGuiWindow *window = GImGui->NavWindow;
        // The focus rectangle is relative to its window and is turned into screen coordinates,
        // where the clicks will land.
        place_ = ImGui::WindowRectRelToAbs(window, window->NavRectRel[0]).GetCenter();
    }

    void click(bool isDown) const { Overlay::click(isDown, place_); }

    static void movePointer(ImVec2 to)
    {
        i32 x, y;
        SDL_GetWindowPosition(GsDraw_Window(), &x, &y);
        // The warp takes coordinates of the whole desktop, so the window's position is added.
        SDL_WarpMouseGlobal(static_cast<float>(x) + to.x, static_cast<float>(y) + to.y);
    }

    // How often the switch was turned, until all is heard.
    static i32 countTurns()
    {
        // A turn is a change of the setting across one frame. Two turns within the same frame
        // would cancel out and count as none, so queued presses have to be spread over the ten
        // frames.
        i32 count = 0;
        for (i32 i = 0; i < 10; i++) {
            const i32 before = Port_Setting("performance_mode", 0);
            frame();
            count += Port_Setting("performance_mode", 0) != before;
        }
        return count;
    }

    ImVec2 place_; // of the switch
};

TEST_F(OverlayInSlowMotion, HearsEveryKey)
{
    // Three presses with their releases are queued before any frame is drawn.
    for (i32 i = 0; i < 6; i++)
        key(SDL_SCANCODE_RETURN, i % 2 == 0);
    EXPECT_EQ(countTurns(), 3);
}

TEST_F(OverlayInSlowMotion, HearsEveryClickWhereItWas)
{
    movePointer(place_);
    frame();
    for (i32 i = 0; i < 6; i++)
        click(i % 2 == 0);
    EXPECT_EQ(countTurns(), 3);

    click(true);
    GsBackend_WindowEvents(false);
    click(false);
    Ui_DrawGL();
    EXPECT_EQ(countTurns(), 1) << "let go while the picture was drawn";

    // The pointer rests at 3, 3 while the click's events carry the place of the switch, and that
    // place has to count.
    movePointer({3, 3});
    Ui_DrawGL();
    click(true);
    click(false);
    EXPECT_EQ(countTurns(), 1) << "the pointer had left before the click was heard";
}

TEST_F(OverlayInSlowMotion, HearsEveryButton)
{
    SDL_Joystick *pad = attachPad(), *other = attachPad();
    frame();
    const auto hold = [](SDL_Joystick *which, bool isDown) {
        SDL_SetJoystickVirtualButton(which, SDL_GAMEPAD_BUTTON_SOUTH, isDown);
        // Setting the button only stores its state. Pumping turns each change into an event at
        // once, or a press and release between two frames would leave no trace.
        SDL_PumpEvents();
    };
    for (i32 i = 0; i < 6; i++)
        hold(pad, i % 2 == 0);
    EXPECT_EQ(countTurns(), 3);

    // The two presses overlap: the second pad goes down before the first is let go. Together they
    // have to turn the switch once, and the last release adds nothing.
    hold(pad, true);
    hold(other, true);
    hold(pad, false);
    EXPECT_EQ(countTurns(), 1) << "a gamepad that shows as two is pressed once";
    hold(other, false);
    EXPECT_EQ(countTurns(), 0);

    Capture_Start(kCaptureButton, 5, 1);
    hold(pad, true);
    hold(pad, false);
    EXPECT_EQ(countTurns(), 0) << "the button was only bound";
    EXPECT_EQ(PortInput_PadButtons(1)[5], SDL_GAMEPAD_BUTTON_SOUTH);
}

} // namespace
