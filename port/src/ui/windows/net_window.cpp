/*
 * Draws the online window: tabs of pages and, below them, the search controls of the page that is
 * shown. build_net loads the name, places the window and draws its content, while drawSearch
 * copies the state and error of the search into gNetWindow for the pages to read. A NetEnd travels
 * back up from the page through drawContent, and build_net decides from it whether the window
 * closes. Calls that change the lobby are handed to the game thread.
 */
#include "ui/windows/net_window.h"

#include "core/environment.h"
#include "core/game_thread.h"
#include "core/settings.h"
#include "net/front/view.h"
#include "net/lobby.h"
#include "online/services.h"
#include "text/catalogues/translations.h"
#include "text/cut.h"
#include "ui/overlay/style.h"
#include "ui/settings/items.h"
#include "ui/windows/net/window.h"

#include <algorithm>
#include <string_view>
#include <utility>

NetWindow gNetWindow = {.name = "Player", .port = "7000", .search = 0, .error = {}, .failure = 0, .since = 0};

namespace {

// draw runs inside the tab. drawSearch runs after the tab bar has ended, so it gets the page as a
// value and not from the tabs.
struct Page {
    const char *name, *key; // the second for KLW_UI_NET_TAB
    void (*draw)();
    NetEnd (*drawSearch)();
};
constexpr Page kPages[] = {
    {"Host", "host", NetPage_Host, NetPage_HostSearch},
    {"Quick match", "quick", NetPage_Quick, NetPage_QuickSearch},
    {"Join", "join", NetPage_Join, NetPage_JoinSearch},
};

void readName()
{
    static bool isRead = false;
    // Loads the name on the first call alone. A later read would overwrite what the player is
    // typing.
    if (std::exchange(isRead, true))
        return;
    char saved[64]; // the longest that a setting can be
    Port_SettingText("net_name", "Player", saved, sizeof(saved));
    Text_Copy(gNetWindow.name, sizeof(gNetWindow.name), saved);
}

void place()
{
    const ImVec2 display = ImGui::GetIO().DisplaySize;
    const float width = std::min(560 * gUi.scale, 0.96F * display.x);
    ImGui::SetNextWindowPos({display.x / 2, display.y / 2}, ImGuiCond_Appearing, {0.5F, 0.5F});
    // Equal least and greatest widths fix the width, while the height follows the content up to
    // 96% of the display. The floor of 1 keeps that limit positive when the display has no height.
    ImGui::SetNextWindowSizeConstraints({width, 0}, {width, std::max(0.96F * display.y, 1.0F)});
}

void releaseLines()
{
    i32 least = 0, latest = 0;
    const i32 own = Port_LobbyRelease(&least, &latest);
    // Releases are numbers with two digits for the last part: 512 is shown as 0.5.12. If both
    // limits are still 0, nothing is drawn.
    if (own >= std::max(least, latest))
        return;
    if (own < least) {
        NetPage_Warning("Update available. Online servers are unreachable until you update.");
        ImGui::TextDisabled(f1_text("You have 0.%d.%d; 0.%d.%d or newer is needed."), own / 100, own % 100, least / 100,
                            least % 100);
    } else {
        ImGui::TextColored(kNewsColour, f1_text("Update available: release 0.%d.%d."), latest / 100, latest % 100);
    }
    ImGui::TextDisabled("%s", Service_Address(Service::kReleasePage));
    ImGui::Separator();
}

void nameField()
{
    NetPage_NextItem(kNetItemWidth);
    ImGui::InputText(Item_Label("Player name"), gNetWindow.name, sizeof(gNetWindow.name));
    Item_SaveWhenLetGo([] {
        Port_SettingTextSave("net_name", gNetWindow.name);
        Port_SettingsWrite();
    });
}

// The page that a start asks for, while the library gets to know the tabs.
const Page *forcedPage()
{
    // Selecting the tab in each picture would undo the player's clicks, so the wish holds for ten
    // pictures and then lapses. An unknown key selects nothing.
    static i32 pictures = 10;
    const char *wish = Port_GetEnv("KLW_UI_NET_TAB");
    if (!wish || pictures <= 0)
        return nullptr;
    pictures--;
    const Page *page = std::ranges::find(kPages, std::string_view(wish), &Page::key);
    return page != std::end(kPages) ? page : nullptr;
}

const Page &drawPages()
{
    // Remembers the last open page, so that drawSearch has one even in a picture where no tab
    // reports itself open.
    static const Page *shown = kPages;
    if (!ImGui::BeginTabBar("net"))
        return *shown;
    const Page *forced = forcedPage();
    for (const Page &page : kPages) {
        if (!ImGui::BeginTabItem(Item_Label(page.name), nullptr, &page == forced ? ImGuiTabItemFlags_SetSelected : 0))
            continue;
        shown = &page;
        page.draw();
        ImGui::EndTabItem();
    }
    ImGui::EndTabBar();
    return *shown;
}

NetEnd drawSearch(const Page &page)
{
    const FrontView front = Front_Shown();
    // After the press that begins a search, the state of the one before it may still come in.
    const bool hasBegun = std::exchange(gNetWindow.search, front.search) <= 0 && front.search > 0;
    if (hasBegun)
        gNetWindow.failure = 0;
    Text_Copy(gNetWindow.error, sizeof(gNetWindow.error), front.error);
    if (gNetWindow.search == kSearchInLobby) {
        GameThread_Do(Port_LobbyCancel);
        return kNetInLobby;
    }
    if (gNetWindow.search == kSearchConnected) {
        GameThread_Do(Port_LobbyLaunch);
        set_open(false);
    }
    // Kept apart from search, so the reason outlasts a return of the state to 0.
    if (gNetWindow.search < 0)
        gNetWindow.failure = gNetWindow.search;
    return page.drawSearch();
}

NetEnd drawContent()
{
    releaseLines();
    Item_Text("Fight a player on another computer. One of you hosts, the other joins with the host's address.");
    nameField();
    const NetEnd end = drawSearch(drawPages());
    // Left out once the window is ending, since build_net closes it after this picture.
    if (end == kNetStays)
        NetPage_Greyed("In a match both players get the same roster, with everything unlocked, and your own save is",
                       "left alone. When the match ends everyone is back on the lobby's page.");
    return end;
}

void tellOfLobby()
{
    const char *text = MenuTranslation_PortText("net/lobby_joined");
    Port_UiNotice(
        text ? text : f1_text("You are in the lobby. Its screen opens from the main menu (Mirovane Talvesh Online)."));
}

} // namespace

void build_net()
{
    readName();
    // The pad's button and the window's cross meet in this flag: ImGui clears it when the cross is
    // clicked.
    bool staysOpen = !pad_pressed(ImGuiKey_GamepadFaceRight);
    place();
    NetEnd end = kNetStays;
    if (ImGui::Begin("Zephra Net Battle", staysOpen ? &staysOpen : nullptr,
                     ImGuiWindowFlags_NoCollapse | ImGuiWindowFlags_AlwaysAutoResize |
                         ImGuiWindowFlags_NoSavedSettings)) {
        ImGui::PushTextWrapPos(0);
        end = drawContent();
        ImGui::PopTextWrapPos();
    }
    // ImGui wants End after Begin even when Begin returned false.
    ImGui::End();

    // Tested first, because drawSearch has already asked for the cancel in this case. The other
    // ways out still have to stop a running search.
    if (end == kNetInLobby)
        tellOfLobby();
    else if (!staysOpen || end == kNetLeft)
        GameThread_Do(Port_LobbyCancel);
    else
        return;
    set_open(false);
}
