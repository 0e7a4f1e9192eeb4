// Opens a lobby.
#include "core/game_thread.h"
#include "core/settings.h"
#include "net/lobby.h"
#include "net/lobby/record.h"
#include "net/rollback.h"
#include "net/session.h"
#include "ui/settings/items.h"
#include "ui/windows/net/window.h"

#include <algorithm>

namespace {

constexpr const char *kRollbacks[] = {"Off (wait for each other)", "Up to 2 frames", "Up to 4 frames", "Up to 6 frames",
                                      "Up to 8 frames"};
constexpr const char *kDelays[] = {"Automatic (from the connection)",
                                   "0 frames",
                                   "1 frame",
                                   "2 frames",
                                   "3 frames",
                                   "4 frames",
                                   "5 frames",
                                   "6 frames"};
constexpr const char *kTimes[] = {"60 seconds", "90 seconds", "180 seconds", "240 seconds", "No limit"};

struct HostRules {
    i32 usesCode = 1;
    i32 rollback, delay; // entries
    i32 battle, time;
    i32 speed; // in percent
};

i32 readRollback()
{
    constexpr i32 kMost = std::size(kRollbacks) - 1;
    if (!Port_RollCan())
        return 0;
    const i32 entry = Port_Setting("net_rollback2", 4) / 2;
    return entry >= 0 && entry <= kMost ? entry : kMost;
}

i32 readDelay()
{
    const i32 entry = Port_Setting("net_delay2", -1) + 1;
    return entry >= 0 && entry < static_cast<i32>(std::size(kDelays)) ? entry : 0;
}

HostRules &rules()
{
    static HostRules rules = {
        .rollback = readRollback(),
        .delay = readDelay(),
        .battle = NetPage_Choice("net_battle", 0, std::size(kNetBattles)),
        .time = NetPage_Choice("net_time", 3, std::size(kTimes)),
        .speed = std::clamp(Port_Setting("net_speed_host", Port_NetSpeedStandard()), LobbyRules::kSlowest,
                            LobbyRules::kFastest),
    };
    return rules;
}

void connectionItems(HostRules *host)
{
    ImGui::BeginDisabled(!Port_RollCan());
    NetPage_NextItem(kNetItemWidth);
    Item_Choice("Rollback", &host->rollback, kRollbacks);
    ImGui::EndDisabled();
    item_help(
        "With rollback your own moves come out at once and the game corrects itself when the\nother player's "
        "buttons arrive. More frames cope with a slower connection and cost\nmore processor time. Off: both games "
        "wait for each other every frame.");
    NetPage_NextItem(kNetItemWidth);
    Item_Choice("Input delay", &host->delay, kDelays);
    item_help("How long after a press your own move comes out. A slow connection needs more, or the game\nhas to guess "
              "too far ahead and stutters. Automatic measures the connection when the match\nstarts: 1 frame on a good "
              "one, more on a slow one.");
}

NetEnd openLobby()
{
    const HostRules &host = rules();
    const i32 rollback = host.rollback * 2;
    Port_SettingSave("net_speed_host", host.speed);
    Port_SettingSave("net_battle", host.battle);
    Port_SettingSave("net_time", host.time);
    Port_SettingSave("net_rollback2", rollback);
    Port_SettingSave("net_delay2", host.delay - 1);
    GameThread_Do(Port_LobbyCancel);
    Port_LobbyCreate(host.usesCode, host.usesCode ? 0 : net_port(), host.battle, host.time, host.speed, rollback,
                     host.delay);
    return kNetInLobby;
}

} // namespace

void NetPage_Host()
{
    HostRules *host = &rules();
    Item_Switch("Use a code (no port forwarding needed)", &host->usesCode);
    item_help("Your lobby gets a short code to tell the others, and the games find each other through a\nsmall "
              "matchmaking service. Works with most home routers. Without it the lobby is on a port,\nwhich must be "
              "reachable from the others (port forwarding or a virtual network).");
    NetPage_PortField(!host->usesCode);
    connectionItems(host);

    NetPage_NextItem(kNetItemWidth);
    Item_Choice("Battle", &host->battle, kNetBattles);
    NetPage_NextItem(kNetItemWidth);
    Item_Choice("Time limit", &host->time, kTimes);
    NetPage_NextItem(kNetItemWidth);
    Item_Slider("Game speed", &host->speed, LobbyRules::kSlowest, LobbyRules::kFastest);
    item_help(
        "How fast the match runs, for both players; the sound keeps its pitch.\n100%% is the game's own speed. %d%% "
        "is the competitive standard used by quick matches.",
        Port_NetSpeedStandard());
    ImGui::TextDisabled("%s", f1_text("The lobby's first rules; its owner changes them on its page. Everyone needs the "
                                      "same game data."));
}

NetEnd NetPage_HostSearch()
{
    return NetPage_LobbySearch({"Open a lobby", rules().usesCode || net_port(), openLobby});
}
