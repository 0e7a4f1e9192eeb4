/*
 * Asks whether to close the game and carries the answer back. Ui_QuitAsk marks the question in gUi
 * and passes it to the game through PortQuit_Request. While PortQuit_Active holds, Quit_Event
 * turns keys, clicks and gamepad buttons into the game's actions; otherwise events go to the
 * library, for the popup of Quit_Draw. Quit_Update ends the question once the game's is neither
 * active nor failed, and a cancelled popup ends it from Quit_Draw. What is asked and chosen is
 * also spoken.
 */
#include "ui/overlay/quit.h"

#include "core/input/actions.h"
#include "core/start/exit.h"
#include "gs/backends/picture.h"
#include "menus/quit_question.h"
#include "net/session.h"
#include "peer/tag_room.h"
#include "speech/speech.h"
#include "text/catalogues/translations.h"
#include "ui/overlay/events.h"
#include "ui/overlay/state.h"
#include "ui/renderer.h"

#include <SDL3/SDL_events.h>

#include <algorithm>
#include <cstdio>

namespace {

// The values index kNames and are compared with PortQuit_Cursor; kButtons is their number.
enum Button : i32 { kExit, kCancel, kButtons };
constexpr const char *kNames[kButtons] = {"Exit", "Cancel"};

bool sIsRefused; // Escape, for the overlay's own question

void say_quit_button(i32 button, u32 flags)
{
    char line[160];
    i32 length = std::snprintf(line, sizeof(line), "%s", PortA11y_Label(kNames[button]));
    // snprintf returns the length it wanted, not what it wrote. A label of 200 bytes is cut to
    // 159, which leaves one byte for the terminator in the next call.
    length = std::min<i32>(length, sizeof(line) - 1);
    std::snprintf(line + length, sizeof(line) - static_cast<std::size_t>(length), PortA11y_Label(", %d of %d"),
                  button + 1, kButtons);
    PortA11y_Say(line, flags);
}

void sayQuestion()
{
    const char *question = MenuTranslation_PortText("quit/confirm");
    PortA11y_Say(question ? question : PortA11y_Label("Close the game? Progress that was not saved is lost."),
                 kSayInterrupts);
    say_quit_button(kCancel, 0);
    PortA11y_Say(PortA11y_Label("Left and right choose, Enter confirms, Escape goes back to the game"), 0);
}

void close()
{
    gUi.isQuitAsked = false;
    input_owner();
    PortA11y_Say(PortA11y_Label("Back to the game"), kSayInterrupts);
}

// Then the game may wait for others, without a frame of its own, for as long as that takes.
bool isOnline()
{
    return Port_NetActive() || (Port_TagNetwork() && Port_TagBattleRenderActive());
}

void act(QuitAction action)
{
    // Speaks before the action, while the cursor is still on the old button, and so names the
    // other one. With two buttons, each direction means the same move.
    if (action == kQuitMove && PortQuit_Ready())
        say_quit_button(PortQuit_Cursor() == kExit ? kCancel : kExit, kSayInterrupts);
    PortQuit_Action(action);
}

// The keys with which the player answers the game's own questions.
QuitAction findBoundAction(i32 scancode)
{
    struct Answer {
        i32 action;
        QuitAction means;
    };
    constexpr Answer kAnswers[] = {{kLeftAction, kQuitMove},     {kRightAction, kQuitMove},
                                   {kLeftStickLeft, kQuitMove},  {kLeftStickRight, kQuitMove},
                                   {kCrossAction, kQuitConfirm}, {kTriangleAction, kQuitCancel}};
    // An action without a key holds 0, which is also this scancode; without the check an unknown
    // key would answer for it.
    if (scancode == SDL_SCANCODE_UNKNOWN)
        return kQuitNothing;
    const i32 *keys = PortInput_Keys(0);
    const auto *found = std::ranges::find_if(kAnswers, [=](const Answer &a) { return keys[a.action] == scancode; });
    return found != std::end(kAnswers) ? found->means : kQuitNothing;
}

void pressKey(const SDL_KeyboardEvent &event)
{
    switch (event.key) {
    case SDLK_ESCAPE:
        return act(kQuitCancel);
    case SDLK_RETURN:
    case SDLK_SPACE:
    case SDLK_KP_ENTER:
        return act(kQuitConfirm);
    case SDLK_RIGHT:
    case SDLK_LEFT:
    case SDLK_DOWN:
    case SDLK_UP:
        return act(kQuitMove);
    default:
        // The fixed keys above come first, so an arrow moves even if the player has bound it to
        // kCrossAction. The test relies on kQuitNothing being zero.
        if (const QuitAction action = findBoundAction(event.scancode))
            act(action);
    }
}

void click(const SDL_MouseButtonEvent &event)
{
    float x, y;
    if (event.button == SDL_BUTTON_LEFT && GsBackend_FindClick(event, &x, &y))
        PortQuit_Click(static_cast<i32>(x), static_cast<i32>(y));
}

// SDL numbers the four directions of the pad in a row, so one range covers them.
void pressButton(i32 button)
{
    if (button == SDL_GAMEPAD_BUTTON_SOUTH)
        act(kQuitConfirm);
    else if (button == SDL_GAMEPAD_BUTTON_EAST)
        act(kQuitCancel);
    else if (button >= SDL_GAMEPAD_BUTTON_DPAD_UP && button <= SDL_GAMEPAD_BUTTON_DPAD_RIGHT)
        act(kQuitMove);
}

bool button(Button which)
{
    // Shared by both buttons and kept between pictures, so that a button is spoken only when the
    // focus moves to it. A new window starts at Cancel in silence, because sayQuestion has already
    // named it.
    static Button sFocused;
    const bool isPressed = ImGui::Button(f1_text(kNames[which]), {140 * gUi.scale, 0});
    if (which == kCancel)
        ImGui::SetItemDefaultFocus();
    if (ImGui::IsWindowAppearing()) {
        sFocused = kCancel;
    } else if (ImGui::IsItemFocused() && sFocused != which) {
        sFocused = which;
        say_quit_button(which, kSayInterrupts);
    }
    return isPressed;
}

} // namespace

// Returns 1 when the question is up, also if it was already, in which case nothing is asked or
// spoken again. 0 means that the overlay isn't ready to ask.
i32 Ui_QuitAsk()
{
    if (!gUi.isReady)
        return 0;
    if (gUi.isQuitAsked)
        return 1;
    if (gUi.isOpen)
        set_open(false);
    gUi.isQuitAsked = true;
    sIsRefused = false;
    PortQuit_Request();
    input_owner();
    sayQuestion();
    return 1;
}

void Quit_Update()
{
    if (!gUi.isQuitAsked)
        return;
    // Has to come before the test below, which must see the failure and leave the question to the
    // overlay.
    if (isOnline())
        PortQuit_Fail();
    if (!PortQuit_Active() && !PortQuit_Failed())
        close();
}

i32 Quit_Event(const SDL_Event *event)
{
    // While the game asks, every event is used up, even those that mean nothing here.
    if (PortQuit_Active()) {
        if (event->type == SDL_EVENT_KEY_DOWN && !event->key.repeat)
            pressKey(event->key);
        else if (event->type == SDL_EVENT_MOUSE_BUTTON_DOWN)
            click(event->button);
        else if (event->type == SDL_EVENT_GAMEPAD_BUTTON_DOWN)
            pressButton(event->gbutton.button);
        return 1;
    }
    const bool isKey = event->type == SDL_EVENT_KEY_DOWN || event->type == SDL_EVENT_KEY_UP;
    // The library presses its buttons with Enter, so the player's own confirm key is passed on as
    // that. Releases are changed too, or the library would think Enter still held.
    if (isKey && findBoundAction(event->key.scancode) == kQuitConfirm) {
        SDL_Event enter = *event;
        enter.key.key = SDLK_RETURN;
        return Events_Give(&enter);
    }
    if (event->type != SDL_EVENT_KEY_DOWN || event->key.key != SDLK_ESCAPE)
        return Events_Give(event);
    // Only noted here, for Quit_Draw to act on in its next picture. Repeats don't count, so an
    // Escape still held from before doesn't cancel the question.
    sIsRefused |= !event->key.repeat;
    return 1;
}

void Quit_Draw()
{
    char title[96];
    // The library takes the popup's identity from what follows ###, so it stays the same in every
    // language.
    std::snprintf(title, sizeof(title), "%s###exit-game", f1_text("Exit game"));
    if (!ImGui::IsPopupOpen(title))
        ImGui::OpenPopup(title);
    ImGui::SetNextWindowPos(ImGui::GetMainViewport()->GetCenter(), ImGuiCond_Always, {0.5F, 0.5F});
    if (!ImGui::BeginPopupModal(title, nullptr, ImGuiWindowFlags_AlwaysAutoResize | ImGuiWindowFlags_NoMove))
        return;
    if (ImGui::IsWindowAppearing())
        ImGui::SetNavCursorVisible(true);
    ImGui::TextUnformatted(f1_text("Close the game?\nUnsaved progress will be lost."));
    ImGui::Spacing();
    if (button(kExit))
        Port_AskExit(0);
    ImGui::SameLine();
    const bool isCancelled = button(kCancel);
    // The last argument turns repeats off, so a button that is held down counts once.
    if (isCancelled || sIsRefused || ImGui::IsKeyPressed(ImGuiKey_GamepadFaceRight, false)) {
        ImGui::CloseCurrentPopup();
        PortQuit_Dismiss();
        close();
    }
    // Cleared once it has been read, so that one Escape can't refuse a later question.
    sIsRefused = false;
    ImGui::EndPopup();
}
