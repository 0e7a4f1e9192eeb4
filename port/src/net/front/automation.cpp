/*
 * Runs one attempt without menus, as an environment variable describes it. The beginning of the
 * text picks a function from kWays, which gets the rest and calls the same Port_Lobby functions
 * that menus can use. Each later call of FrontAutomation_Run reports changes and launches the
 * match once the state is connected. It relies on Port_LobbyPoll being called elsewhere to move
 * the state on.
 */
#include "net/front/automation.h"

#include "core/environment.h"
#include "net/front/attempt.h"
#include "online/profile.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <utility>

namespace {

struct Place {
    char host[128];
    i32 port;
};

// Needs both parts: "localhost:7000" gives the host and 7000, while "7000" or a room's code yields
// one field and so nothing. The width of 127 leaves room for the terminator.
std::optional<Place> readPlace(const char *text)
{
    Place place;
    return std::sscanf(text, "%127[^:]:%d", place.host, &place.port) == 2 ? std::optional(place) : std::nullopt;
}

void quick(const char *name)
{
    const auto *queue = std::ranges::find(kMatchQueues, std::string_view(name));
    // An unknown name becomes -1. The rules then fall back on queue 2, but Port_LobbyStartQuick
    // refuses the index, so no search begins.
    const i32 index = queue == std::end(kMatchQueues) ? -1 : static_cast<i32>(queue - kMatchQueues);
    constexpr i32 kFirstWithPoints = 2;
    Port_LobbyQuickRules(index < 0 ? kFirstWithPoints : index);
    if (!Port_GetEnv("KLW_NET_ROLLBACK") && !Port_GetEnv("KLW_NET_DELAY"))
        Port_NetAutomaticOptions();
    Port_LobbyQuickArea(Port_GetEnv("KLW_QUICK_AREA"));
    Port_LobbyStartQuick(index);
}

void ranked(const char *)
{
    Port_RankedSearch(1);
    quick(kMatchQueues[0]);
}

void spectate(const char *where)
{
    if (const auto place = readPlace(where))
        Port_LobbySpectate(place->host, place->port);
    else
        Port_LobbySpectateCode(where);
}

// A bare number isn't a place, so "7000" hosts at that port.
void direct(const char *where)
{
    if (const auto place = readPlace(where))
        Port_LobbyStart(0, place->host, place->port);
    else
        Port_LobbyStart(1, "", std::atoi(where));
}

void join(const char *code)
{
    Port_LobbyStartCode(0, code);
}

void host(const char *)
{
    Port_LobbyStartCode(1, "");
}

// The first match wins. The empty beginning matches whatever is left and must stay last; it also
// guarantees that start finds an entry.
constexpr struct {
    std::string_view beginning;
    void (*start)(const char *rest);
} kWays[] = {{"quick:", quick},   {"ranked", ranked}, {"spectate:", spectate},
             {"direct:", direct}, {"join:", join},    {"", host}};

void start(std::string_view what)
{
    if (const char *name = Port_GetEnv("KLW_NET_NAME"))
        Port_NetNameSet(name);
    const auto *way =
        std::ranges::find_if(kWays, [what](const auto &each) { return what.starts_with(each.beginning); });
    way->start(what.data() + way->beginning.size());
}

void tellOfChange()
{
    static i32 state;
    static std::string code;
    const std::string now = Port_LobbyCode();
    // Goes on when the state has changed or when a code appears for the first time, which may
    // happen within one state.
    if (std::exchange(state, sAttempt.state) == sAttempt.state && (now.empty() || !code.empty()))
        return;
    code = now;
    const bool isRefused = state == kSearchRefused;
    std::fprintf(stderr, "klw: lobby: state %d, code '%s'%s%s\n", state, code.c_str(), isRefused ? ", " : "",
                 isRefused ? Port_LobbyError() : "");
}

// Returns whether it is over.
bool follow()
{
    tellOfChange();
    if (sAttempt.state == kSearchConnected) {
        std::fprintf(stderr, "klw: lobby: the other player is there (%s)\n",
                     Port_LobbyRelayed() ? "through the relay" : "directly");
        Port_LobbyLaunch();
        return true;
    }
    return sAttempt.state < 0 || sAttempt.state == kSearchInLobby;
}

} // namespace

void FrontAutomation_Run()
{
    static const char *what = Port_GetEnv("KLW_LOBBY");
    static const char *const at = Port_GetEnv("KLW_LOBBY_AT");
    static i32 blanks;
    static bool hasStarted;
    // With KLW_LOBBY_AT at 3, two calls return here and the third starts.
    if (!what || std::string_view(what).starts_with("lobby") || (at && ++blanks < std::atoi(at)))
        return;
    if (!std::exchange(hasStarted, true))
        start(what);
    // Forgetting the text makes later calls return at once, so nothing is started twice.
    if (follow())
        what = nullptr;
}
