#include "core/game_thread.h"
#include "core/settings.h"
#include "net/lobby.h"
#include "net/session.h"
#include "ui/overlay/style.h"
#include "ui/settings/items.h"
#include "ui/windows/net/window.h"

#include <cstdlib>
#include <string>

void net_next_item(float width)
{
    ImGui::SetNextItemWidth(width * gUi.scale);
}

void net_greyed(const char *first, const char *second)
{
    ImGui::TextDisabled("%s %s", f1_text(first), f1_text(second));
}

void net_warning(const char *text)
{
    ImGui::TextColored(kWarningColour, "%s", f1_text(text));
}

i32 net_choice(const char *setting, i32 fallback, i32 count)
{
    const i32 value = Port_Setting(setting, fallback);
    return value >= 0 && value < count ? value : fallback;
}

void net_save_name()
{
    GameThread_Do([name = std::string(gNetWindow.name)] { Port_NetNameSet(name.c_str()); });
    Port_SettingTextSave("net_name", gNetWindow.name);
}

static int refuseNonDigit(ImGuiInputTextCallbackData *typed)
{
    return typed->EventChar < '0' || typed->EventChar > '9';
}

void net_port_field(bool isUsed)
{
    ImGui::BeginDisabled(!isUsed);
    net_next_item(120);
    ImGui::InputText(item_label("Port"), gNetWindow.port, sizeof(gNetWindow.port),
                     ImGuiInputTextFlags_CallbackCharFilter, refuseNonDigit);
    ImGui::EndDisabled();
}

i32 net_port()
{
    const i32 port = std::atoi(gNetWindow.port);
    return port <= 65535 ? port : 0;
}

void net_cancel_button()
{
    if (!ImGui::Button(item_label("Cancel"), {120 * gUi.scale, 0}))
        return;
    GameThread_Do(Port_LobbyCancel);
    gNetWindow.failure = 0;
}

bool net_action_button(const char *label, bool isReady)
{
    const char *reason = Port_OnlineBlocked();
    if (reason)
        net_warning(reason);
    ImGui::BeginDisabled(reason || !isReady);
    const bool isPressed = ImGui::Button(item_label(label), {200 * gUi.scale, 0});
    ImGui::EndDisabled();
    return isPressed;
}

static const char *progressText()
{
    return gNetWindow.search == kSearchConnecting ? "Found the lobby. Connecting to its owner..."
                                                  : "Looking for the lobby...";
}

static void showFailure()
{
    switch (gNetWindow.failure) {
    case 0:
    case kSearchTimedOut: // of a quick match
        return;
    case kSearchRefused:
        return ImGui::Text("%s", f1_text(gNetWindow.error));
    case kSearchUnreachable:
        return item_text("The games could not establish a connection. Hosting on a port (with port forwarding or a "
                         "virtual network such as Tailscale) still works.");
    case kSearchOtherVersion:
        return item_text("The other game is a different version. Everyone needs the same release.");
    default:
        return item_text("The search could not be started.");
    }
}

NetEnd net_lobby_search(const NetLobbyButton &button)
{
    if (net_is_busy()) {
        item_text(progressText());
        net_cancel_button();
        return kNetStays;
    }
    showFailure();
    const bool isPressed = net_action_button(button.label, button.isReady);
    ImGui::SameLine();
    if (ImGui::Button(item_label("Back"), {120 * gUi.scale, 0}))
        return kNetLeft;
    if (!isPressed)
        return kNetStays;
    net_save_name();
    gNetWindow.failure = 0;
    gNetWindow.since = 0;
    const NetEnd end = button.press();
    Port_SettingsWrite();
    return end;
}
