#include "core/game_thread.h"
#include "core/settings.h"
#include "net/lobby.h"
#include "net/session.h"
#include "ui/overlay/style.h"
#include "ui/settings/items.h"
#include "ui/windows/net/window.h"

#include <cstdlib>
#include <string>

void NetPage_NextItem(float width)
{
    ImGui::SetNextItemWidth(width * gUi.scale);
}

void NetPage_Greyed(const char *first, const char *second)
{
    ImGui::TextDisabled("%s %s", f1_text(first), f1_text(second));
}

void NetPage_Warning(const char *text)
{
    ImGui::TextColored(kWarningColour, "%s", f1_text(text));
}

i32 NetPage_Choice(const char *setting, i32 fallback, i32 count)
{
    const i32 value = Port_Setting(setting, fallback);
    return value >= 0 && value < count ? value : fallback;
}

void NetPage_SaveName()
{
    GameThread_Do([name = std::string(gNetWindow.name)] { Port_NetNameSet(name.c_str()); });
    Port_SettingTextSave("net_name", gNetWindow.name);
}

static int refuseNonDigit(ImGuiInputTextCallbackData *typed)
{
    return typed->EventChar < '0' || typed->EventChar > '9';
}

void NetPage_PortField(bool isUsed)
{
    ImGui::BeginDisabled(!isUsed);
    NetPage_NextItem(120);
    ImGui::InputText(Item_Label("Port"), gNetWindow.port, sizeof(gNetWindow.port),
                     ImGuiInputTextFlags_CallbackCharFilter, refuseNonDigit);
    ImGui::EndDisabled();
}

i32 net_port()
{
    const i32 port = std::atoi(gNetWindow.port);
    return port <= 65535 ? port : 0;
}

void NetPage_CancelButton()
{
    if (!ImGui::Button(Item_Label("Cancel"), {120 * gUi.scale, 0}))
        return;
    GameThread_Do(Port_LobbyCancel);
    gNetWindow.failure = 0;
}

bool NetPage_ActionButton(const char *label, bool isReady)
{
    const char *reason = Port_OnlineBlocked();
    if (reason)
        NetPage_Warning(reason);
    ImGui::BeginDisabled(reason || !isReady);
    const bool isPressed = ImGui::Button(Item_Label(label), {200 * gUi.scale, 0});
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
        return Item_Text("The games could not establish a connection. Hosting on a port (with port forwarding or a "
                         "virtual network such as Tailscale) still works.");
    case kSearchOtherVersion:
        return Item_Text("The other game is a different version. Everyone needs the same release.");
    default:
        return Item_Text("The search could not be started.");
    }
}

NetEnd NetPage_LobbySearch(const NetLobbyButton &button)
{
    if (NetPage_IsBusy()) {
        Item_Text(progressText());
        NetPage_CancelButton();
        return kNetStays;
    }
    showFailure();
    const bool isPressed = NetPage_ActionButton(button.label, button.isReady);
    ImGui::SameLine();
    if (ImGui::Button(Item_Label("Back"), {120 * gUi.scale, 0}))
        return kNetLeft;
    if (!isPressed)
        return kNetStays;
    NetPage_SaveName();
    gNetWindow.failure = 0;
    gNetWindow.since = 0;
    const NetEnd end = button.press();
    Port_SettingsWrite();
    return end;
}
