#include "ui/frame/frame.h"

#include "core/environment.h"
#include "core/settings.h"
#include "gs/placement/aspect.h"
#include "menus/hub_typing.h"
#include "menus/quit_question.h"
#include "net/lobby.h"
#include "net/session.h"
#include "platform/clock.h"
#include "speech/overlay_items.h"
#include "ui/frame/chat.h"
#include "ui/frame/pieces.h"
#include "ui/mods.h"
#include "ui/overlay/quit.h"
#include "ui/overlay/state.h"
#include "ui/overlay/style.h"
#include "ui/renderer.h"
#include "ui/settings/window.h"
#include "ui/windows/microphone.h"
#include "ui/windows/net_window.h"
#include "ui/windows/tag_menu.h"
#include "ui/windows/updates.h"

#include <SDL3/SDL.h>

#include <cstdlib>
#include <imgui_impl_opengl3.h>
#include <imgui_impl_sdl3.h>
#include <imgui_impl_sdlgpu3.h>
#include <span>
#include <utility>

namespace {

void drawWindow(u64)
{
    gUi.isNet ? build_net() : Settings_Build();
    UiA11y_End();
}

void drawQuit(u64)
{
    if (PortQuit_Failed())
        Quit_Draw();
}

template <auto call>
auto timeless(u64)
{
    return call();
}

// In the order in which they cover each other.
struct Piece {
    bool (*isDue)(u64 now);
    void (*draw)(u64 now);
    bool isOfBattle; // hidden with the battle's display
};
constexpr Piece kPieces[] = {
    {[](u64) { return gUi.isUpdateAsked || gUpdates.isPromptQueued; }, timeless<update_prompt_draw>, false},
    {Bars_Due, bars_draw, true},
    {[](u64) { return Mods_HudActive() && !PortHud_Hidden(); }, timeless<ModsUi_Draw>, false},
    {[](u64) { return gUi.isOpen; }, drawWindow, false},
    {[](u64) { return gUi.isQuitAsked; }, drawQuit, false},
    {Meter_Due, Meter_Draw, true},
    {Chat_IsDue, chat_draw, true},
    {Plates_Due, Plates_Draw, true},
    {timeless<TagMenu_Open>, timeless<tag_menu_draw>, false},
    {Banner_Due, Banner_Draw, true},
    {Ranked_Due, Ranked_Draw, true},
    {Ball_Due, Ball_Draw, true},
    {Saving_Due, Saving_Draw, true},
    {Watchers_Due, Watchers_Draw, true},
    {Update_LineDue, Update_LineDraw, false},
    {Notice_Due, Notice_Draw, true},
    {Stage_NameDue, Stage_NameDraw, false},
    {Song_NameDue, Song_NameDraw, false},
    {timeless<VoiceIndicator_IsDue>, timeless<voice_indicator_draw>, true},
};

bool isGameFree()
{
    return !gUi.isOpen && !gUi.isQuitAsked && !gUi.isChatOpen;
}

// The online hub draws its own text box, so the window has to be told that text is typed.
void hearHubTyping()
{
    static SDL_Window *listening;
    SDL_Window *window = gPortQvoTyping && isGameFree() ? SDL_GetKeyboardFocus() : nullptr;
    if (window == listening)
        return;
    if (listening)
        SDL_StopTextInput(listening);
    if (window)
        SDL_StartTextInput(window);
    listening = window;
}

void serveRequests()
{
    const bool opens = gPortNetMenuRequest.exchange(0);
    if (gPortNetWindowClose) {
        gPortNetWindowClose = 0;
        set_open(false);
    } else if (opens) {
        set_open(true);
        gUi.isNet = true;
        gPortInputCapture = 1;
        Port_LobbyHelloAsk();
    }
    if (gPortSettingsRequest.exchange(0) && !gUi.isOpen)
        Ui_Toggle();
}

// KLW_SPEC_PAUSE_AT: asks for the spectator's menu after so many seconds of watching.
void testSpectatorPause(u64 now)
{
    static u64 since = 0;
    static bool done = false;
    const char *seconds = Port_GetEnv("KLW_SPEC_PAUSE_AT");
    if (done || !seconds || gUi.isOpen || !Port_NetSpectating())
        return;
    if (!since)
        since = now;
    done = now > since + static_cast<u64>(std::atoi(seconds)) * 1000;
    if (done)
        gPortSpecMenuAsk = 1;
}

bool anyPadHolds()
{
    bool holds = false;
    SDL_LockJoysticks();
    int count = 0;
    SDL_JoystickID *ids = SDL_GetGamepads(&count);
    for (const SDL_JoystickID id : std::span(ids, ids ? count : 0)) {
        SDL_Gamepad *pad = SDL_GetGamepadFromID(id);
        for (i32 button = 0; pad && button < SDL_GAMEPAD_BUTTON_COUNT; button++)
            holds |= SDL_GetGamepadButton(pad, static_cast<SDL_GamepadButton>(button));
    }
    SDL_free(ids);
    SDL_UnlockJoysticks();
    return holds;
}

void allowPadNavigation()
{
    if (gUi.waitsForPads)
        gUi.waitsForPads = gUi.capture == kCaptureButton || anyPadHolds();
    const bool allowed = !gUi.waitsForPads && (!gUi.isChatOpen || gUi.isOpen);
    int &flags = ImGui::GetIO().ConfigFlags;
    flags = allowed ? flags | ImGuiConfigFlags_NavEnableGamepad : flags & ~ImGuiConfigFlags_NavEnableGamepad;
}

// Not left to the library, which has no frames most of the time and would show the pointer in each of them.
void hidePointer()
{
    static bool isHidden;
    const bool hides = isGameFree() && !gUi.isUpdateAsked && Port_Setting("hide_pointer", 1);
    if (hides == isHidden)
        return;
    isHidden = hides;
    if (Port_GetEnv("KLX_RENDER_TEST"))
        return;
    int &flags = ImGui::GetIO().ConfigFlags;
    flags = hides ? flags | ImGuiConfigFlags_NoMouseCursorChange : flags & ~ImGuiConfigFlags_NoMouseCursorChange;
    hides ? SDL_HideCursor() : SDL_ShowCursor();
}

// Else the next window would first live through every change that came without frames, one in each.
void forgetInput()
{
    ImGuiIO &io = ImGui::GetIO();
    io.ClearEventsQueue();
    io.ClearInputKeys();
    io.ClearInputMouse();
}

void beginFrame()
{
    gUi.device ? ImGui_ImplSDLGPU3_NewFrame() : ImGui_ImplOpenGL3_NewFrame();
    SDL_LockJoysticks();
    ImGui_ImplSDL3_NewFrame();
    SDL_UnlockJoysticks();
    ui_scale_apply();
    gUi.wasBusy = ImGui::IsAnyItemActive() || ImGui::IsPopupOpen(nullptr, ImGuiPopupFlags_AnyPopup);
    ImGui::NewFrame();
}

} // namespace

void Passive_Begin(const char *id, ImVec2 at, ImVec2 pivot, float alpha)
{
    constexpr ImGuiWindowFlags kFlags = ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_AlwaysAutoResize |
                                        ImGuiWindowFlags_NoSavedSettings | ImGuiWindowFlags_NoInputs |
                                        ImGuiWindowFlags_NoFocusOnAppearing;
    ImGui::SetNextWindowPos(at, ImGuiCond_Always, pivot);
    ImGui::SetNextWindowBgAlpha(alpha);
    ImGui::Begin(id, nullptr, kFlags);
}

bool frame_build()
{
    PortInput_QvoClipboard();
    hearHubTyping();
    if (!gUi.isReady)
        return false;

    const u64 now = Clock_Ms();
    Quit_Update();
    serveRequests();
    testSpectatorPause(now);
    update_tick();

    // Each is asked in every picture: some count the time.
    const bool hidesBattle = PortHud_Hidden() && !gPortMenuMode;
    bool isDue[std::size(kPieces)], isAnyDue = false;
    for (std::size_t i = 0; i < std::size(kPieces); i++) {
        isDue[i] = kPieces[i].isDue(now) && !(hidesBattle && kPieces[i].isOfBattle);
        isAnyDue |= isDue[i];
    }
    UiA11y_Frame((gUi.isOpen || gUi.isChatOpen || gUi.isUpdateAsked) && !gUi.isQuitAsked, !gUi.isQuitAsked);
    hidePointer();
    // One empty frame at the end: in it the library learns that windows, their lists and text fields are gone.
    static bool wasDue = false;
    if (!std::exchange(wasDue, isAnyDue) && !isAnyDue) {
        forgetInput();
        return false;
    }

    allowPadNavigation();
    beginFrame();
    for (std::size_t i = 0; i < std::size(kPieces); i++) {
        if (isDue[i])
            kPieces[i].draw(now);
    }
    ImGui::Render();
    return true;
}
