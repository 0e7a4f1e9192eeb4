// Looks for whoever wants the same battle.
#include "core/game_thread.h"
#include "core/settings.h"
#include "net/lobby.h"
#include "net/session.h"
#include "online/profile.h"
#include "platform/clock.h"
#include "speech/overlay_items.h"
#include "ui/settings/items.h"
#include "ui/windows/net/window.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr u64 kLongestSearch = 180000; // milliseconds

i32 &queue()
{
    static i32 queue = NetPage_Choice("net_queue", 0, std::size(kNetBattles));
    return queue;
}

bool isPlayerThere()
{
    const ImVec2 moved = ImGui::GetIO().MouseDelta;
    bool isThere = moved.x != 0 || moved.y != 0 || ImGui::IsAnyItemActive();
    for (int key = ImGuiKey_NamedKey_BEGIN; key < ImGuiKey_NamedKey_END && !isThere; key++)
        isThere = ImGui::IsKeyDown(static_cast<ImGuiKey>(key));
    return isThere;
}

// How many wait in each queue, while somebody looks at it.
void askForCounts()
{
    constexpr u64 kPause = 30000, kAttention = 120000;
    static u64 seenAt = 0, askedAt = 0;
    const u64 now = Clock_Ms();
    if (!seenAt || isPlayerThere())
        seenAt = now;
    const bool isDue = !askedAt || (now - askedAt > kPause && now - seenAt < kAttention);
    if (NetPage_IsBusy() || !isDue)
        return;
    askedAt = now;
    Port_LobbyQueuesAsk();
}

void queueItem(i32 index)
{
    const char *name = f1_text(kNetBattles[index]);
    const i32 waiting = Port_LobbyQueueWaiting(index);
    char label[160];
    if (waiting >= 0)
        std::snprintf(label, sizeof(label), f1_text("%s   (%d searching)###q%d"), name, waiting, index);
    else
        std::snprintf(label, sizeof(label), "%s###q%d", name, index);
    const bool isChosen = queue() == index;
    if (ImGui::RadioButton(label, isChosen))
        queue() = index;
    UiA11y_Radio(isChosen);
}

void startSearch()
{
    const i32 wish = queue();
    gNetWindow.since = Clock_Ms();
    NetPage_SaveName();
    Port_SettingSave("net_queue", wish);
    Port_SettingsWrite();
    gNetWindow.failure = 0;
    GameThread_Do([wish] {
        Port_NetAutomaticOptions();
        Port_LobbyQuickRules(wish);
        Port_RankedSearch(0); // the last search may have ended before it told the service that it was ranked
        Port_LobbyStartQuick(wish);
    });
}

void showFailure()
{
    switch (gNetWindow.failure) {
    case kSearchRefused:
        return ImGui::Text("%s", f1_text(gNetWindow.error));
    case kSearchUnreachable:
        return Item_Text("The games could not establish a connection. Search again for another player.");
    case kSearchOtherVersion:
        return Item_Text("The other player's game is a different version. Search again.");
    case kSearchTimedOut:
        return Item_Text("Nobody was searching this queue in the last three minutes. Search again, or try another "
                         "queue.");
    }
}

void offerSearch()
{
    showFailure();
    const char *refusal = Port_LobbyQuickRefusal();
    if (refusal)
        NetPage_Warning(refusal);
    const char *label = gNetWindow.failure == kSearchTimedOut ? "Search again" : "Search for a match";
    if (NetPage_ActionButton(label, !refusal))
        startSearch();
}

void showSearch(u64 left)
{
    if (gNetWindow.search == kSearchConnecting) {
        Item_Text("Found a player. Connecting...");
    } else {
        Item_Text("Searching for a player in this queue...");
        const i32 seconds = static_cast<i32>(left / 1000);
        if (gNetWindow.since)
            ImGui::TextDisabled(f1_text("Searching for %d:%02d more. Leave the window open."), seconds / 60,
                                seconds % 60);
    }
    NetPage_CancelButton();
}

} // namespace

void NetPage_Quick()
{
    askForCounts();
    ImGui::Text(f1_text("Be matched with whoever is searching the same queue. All quick matches have no time limit and "
                        "run at %d%% speed, between games with the original disc's data."),
                Port_NetSpeedStandard());
    ImGui::BeginDisabled(NetPage_IsBusy());
    for (i32 i = 0; i < static_cast<i32>(std::size(kNetBattles)); i++)
        queueItem(i);
    ImGui::EndDisabled();
    NetPage_Greyed("The two games connect to each other directly when they can, as in most online fighting",
                   "games: a player who inspects their own network traffic can see the other's address.");
}

NetEnd NetPage_QuickSearch()
{
    const u64 searched = gNetWindow.since ? Clock_Ms() - gNetWindow.since : 0;
    if (gNetWindow.search == kSearchSearching && searched > kLongestSearch) {
        GameThread_Do(Port_LobbyCancel);
        gNetWindow.search = kSearchIdle;
        gNetWindow.failure = kSearchTimedOut;
    }
    if (NetPage_IsBusy())
        showSearch(kLongestSearch - std::min(searched, kLongestSearch));
    else
        offerSearch();
    return kNetStays;
}
