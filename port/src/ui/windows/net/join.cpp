// Joins a lobby.
#include "core/game_thread.h"
#include "menus/hub_typing.h"
#include "net/lobby.h"
#include "net/session.h"
#include "ui/settings/items.h"
#include "ui/windows/net/window.h"

#include <cctype>
#include <cstring>
#include <string>

namespace {

char sRoomCode[8];
char sAddress[64];

void pasteCode()
{
    const char *text = ImGui::GetClipboardText();
    std::size_t length = 0;
    for (; text && *text && length < sizeof(sRoomCode) - 1; text++) {
        const auto letter = static_cast<unsigned char>(*text);
        if (letter < 128 && std::isalnum(letter))
            sRoomCode[length++] = static_cast<char>(std::toupper(letter));
    }
    sRoomCode[length] = 0;
}

NetEnd join()
{
    if (sRoomCode[0]) {
        GameThread_Do([code = std::string(sRoomCode)] {
            Port_NetOptions(-1, -1);
            Port_LobbyStartCode(0, code.c_str());
        });
        return kNetStays;
    }
    GameThread_Do(Port_LobbyCancel);
    Port_LobbyJoin(sAddress, net_port());
    return kNetInLobby;
}

} // namespace

void NetPage_Join()
{
    NetPage_NextItem(120);
    ImGui::InputText(Item_Label("Room code"), sRoomCode, sizeof(sRoomCode),
                     ImGuiInputTextFlags_CharsUppercase | ImGuiInputTextFlags_CharsNoBlank);
    ImGui::SameLine();
    if (ImGui::Button(Item_Label("Paste")))
        pasteCode();

    ImGui::TextDisabled("%s", f1_text("or, without a code, the host's address and port:"));
    const bool byAddress = !sRoomCode[0];
    ImGui::BeginDisabled(!byAddress);
    NetPage_NextItem(kNetItemWidth);
    ImGui::InputText(Item_Label("Host's address"), sAddress, sizeof(sAddress));
    ImGui::EndDisabled();
    NetPage_PortField(byAddress);
}

NetEnd NetPage_JoinSearch()
{
    const bool isReady = sRoomCode[0] ? std::strlen(sRoomCode) == kRoomCodeLength : sAddress[0] && net_port();
    return NetPage_LobbySearch({"Join the lobby", isReady, join});
}
