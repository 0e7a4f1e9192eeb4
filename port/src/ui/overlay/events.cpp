#include "ui/overlay/events.h"

#include "core/game_thread.h"
#include "core/input/actions.h"
#include "menus/hub_typing.h"
#include "net/lobby.h"
#include "net/session.h"
#include "peer/voice.h"
#include "ui/frame/chat.h"
#include "ui/overlay/capture.h"
#include "ui/overlay/quit.h"
#include "ui/overlay/state.h"
#include "ui/renderer.h"

#include <SDL3/SDL.h>

#include <imgui_impl_sdl3.h>
#include <iterator>
#include <span>

namespace {

// By SDL_GamepadButton.
constexpr ImGuiKey kPadKeys[] = {
    ImGuiKey_GamepadFaceDown, ImGuiKey_GamepadFaceRight, ImGuiKey_GamepadFaceLeft,
    ImGuiKey_GamepadFaceUp,   ImGuiKey_GamepadBack,      ImGuiKey_None,
    ImGuiKey_GamepadStart,    ImGuiKey_GamepadL3,        ImGuiKey_GamepadR3,
    ImGuiKey_GamepadL1,       ImGuiKey_GamepadR1,        ImGuiKey_GamepadDpadUp,
    ImGuiKey_GamepadDpadDown, ImGuiKey_GamepadDpadLeft,  ImGuiKey_GamepadDpadRight,
};

// Some gamepads show as two, which let go one after the other.
bool isHeldOnAnotherPad(const SDL_GamepadButtonEvent &event)
{
    bool isHeld = false;
    SDL_LockJoysticks();
    int count = 0;
    SDL_JoystickID *ids = SDL_GetGamepads(&count);
    for (const SDL_JoystickID id : std::span(ids, ids ? count : 0)) {
        SDL_Gamepad *pad = id == event.which ? nullptr : SDL_GetGamepadFromID(id);
        isHeld |= pad && SDL_GetGamepadButton(pad, static_cast<SDL_GamepadButton>(event.button));
    }
    SDL_free(ids);
    SDL_UnlockJoysticks();
    return isHeld;
}

void tellButton(const SDL_GamepadButtonEvent &event)
{
    if (event.button < std::size(kPadKeys) && (event.down ? !gUi.waitsForPads : !isHeldOnAnotherPad(event)))
        ImGui::GetIO().AddKeyEvent(kPadKeys[event.button], event.down);
}

// The library itself looks where the pointer is and what the pads hold only when it begins a picture. With few of them
// a second, the pointer has left what was clicked by then, and a button was let go.
void tellLibrary(const SDL_Event *event)
{
    if (event->type == SDL_EVENT_MOUSE_BUTTON_DOWN || event->type == SDL_EVENT_MOUSE_BUTTON_UP)
        ImGui::GetIO().AddMousePosEvent(event->button.x, event->button.y);
    else if (event->type == SDL_EVENT_GAMEPAD_BUTTON_DOWN || event->type == SDL_EVENT_GAMEPAD_BUTTON_UP)
        tellButton(event->gbutton);
    ImGui_ImplSDL3_ProcessEvent(event);
}

bool isPress(const SDL_Event *event)
{
    return event->type == SDL_EVENT_KEY_DOWN && !event->key.repeat;
}

bool isPadInput(u32 type)
{
    return type == SDL_EVENT_GAMEPAD_AXIS_MOTION || type == SDL_EVENT_GAMEPAD_BUTTON_DOWN ||
           type == SDL_EVENT_GAMEPAD_BUTTON_UP;
}

bool changesView(const SDL_Event *event)
{
    if (event->type == SDL_EVENT_GAMEPAD_BUTTON_DOWN)
        return event->gbutton.button == SDL_GAMEPAD_BUTTON_RIGHT_SHOULDER;
    const i32 key = PortInput_Keys(0)[kR1Action];
    return isPress(event) && (event->key.key == SDLK_V || (key > 0 && static_cast<i32>(event->key.scancode) == key));
}

i32 spectatorEvent(const SDL_Event *event)
{
    if (isPress(event) && event->key.key == SDLK_ESCAPE) {
        gPortSpecMenuAsk = 1;
        return 1;
    }
    if (changesView(event)) {
        Port_NetSpecViewSet((Port_NetSpecView() + 1) % 3);
        return 1;
    }
    return 0;
}

i32 windowEvent(const SDL_Event *event)
{
    if (gUi.capture) {
        Capture_Event(event);
        return event->type == SDL_EVENT_KEY_DOWN || event->type == SDL_EVENT_KEY_UP || Events_Give(event);
    }
    if (event->type == SDL_EVENT_KEY_DOWN && event->key.key == SDLK_ESCAPE) {
        if (gUi.isNet)
            GameThread_Do(Port_LobbyCancel); // else a rival could be found whom nobody answers
        set_open(false);
        return 1;
    }
    return Events_Give(event);
}

} // namespace

i32 Events_Give(const SDL_Event *event)
{
    tellLibrary(event);
    switch (event->type) {
    case SDL_EVENT_KEY_DOWN:
    case SDL_EVENT_KEY_UP:
    case SDL_EVENT_MOUSE_BUTTON_DOWN:
    case SDL_EVENT_MOUSE_BUTTON_UP:
    case SDL_EVENT_MOUSE_WHEEL:
    case SDL_EVENT_TEXT_INPUT:
        return 1;
    default:
        return 0;
    }
}

i32 Ui_Event(const SDL_Event *event)
{
    PortVoice_Event(event);
    if (!gUi.isReady)
        return 0;
    // Whoever uses the event, the library has to learn what was let go: it may have seen the press.
    if (event->type == SDL_EVENT_KEY_UP || event->type == SDL_EVENT_MOUSE_BUTTON_UP)
        tellLibrary(event);

    if (event->type == SDL_EVENT_QUIT && gUi.isOpen)
        set_open(false); // the player may still hold a slider
    if (event->type == SDL_EVENT_GAMEPAD_ADDED || event->type == SDL_EVENT_GAMEPAD_REMOVED)
        return Events_Give(event);
    if (gUi.isUpdateAsked)
        return Events_Give(event) || isPadInput(event->type);
    if (gUi.isQuitAsked)
        return Quit_Event(event);
    if (gUi.isOpen)
        return windowEvent(event);
    if (gUi.isChatOpen)
        return Chat_Event(event);
    if (PortInput_QvoEvent(event))
        return 1;
    if (Port_NetSpectating())
        return spectatorEvent(event);
    return Chat_Opens(event);
}
