#include "ui/overlay/state.h"

#include "core/input/release.h"
#include "core/settings.h"
#include "ui/frame/chat.h"
#include "ui/overlay/capture.h"
#include "ui/renderer.h"
#include "ui/settings/items.h"

std::atomic<i32> gPortUnlockAll;
std::atomic<i32> gPortUnlockDone;
std::atomic<i32> gPortNetMenuRequest;
std::atomic<i32> gPortSpecMenuAsk;
std::atomic<i32> gPortSettingsRequest;

UiState gUi;

void input_owner()
{
    const bool owns = gUi.isOpen || gUi.isQuitAsked || gUi.isUpdateAsked;
    if (!owns && gPortOverlayOpen) {
        PortInput_Swallow();
        PortInput_SwallowKeys(); // Enter on a button is START in the game
    }
    gPortOverlayOpen = owns;
}

void set_open(bool open)
{
    if (open && gUi.isChatOpen)
        Chat_Close();
    gUi.isOpen = open;
    gUi.isNet = false;
    gUi.waitsForPads |= open; // what is held now was meant for the game
    Capture_End();
    Items_LetGo();
    Port_SettingsWrite(); // not while a slider moves, so it may have waited
    input_owner();
}

void Ui_Toggle()
{
    if (gUi.isReady && !gUi.isQuitAsked && !gUi.isUpdateAsked)
        set_open(!gUi.isOpen);
}

bool pad_pressed(ImGuiKey key)
{
    if (gUi.capture || gUi.waitsForPads || gUi.isQuitAsked || gUi.wasBusy)
        return false;
    return ImGui::IsKeyPressed(key, false);
}
