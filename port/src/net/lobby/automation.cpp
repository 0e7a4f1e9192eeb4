/*
 * Drives a lobby from environment variables instead of a player's hands. Automation_Start opens or
 * joins one lobby, once, at the blank asked for. Automation_Run goes through a script: when a
 * step's time has come, isDone looks its command up in kCommands and runs it, and a command that
 * returns false is tried again at the next call. What has to wait for others therefore blocks the
 * script but not the game.
 */
#include "net/lobby/automation.h"

#include "core/environment.h"
#include "core/start/exit.h"
#include "net/lobby/actions.h"
#include "net/lobby/matches.h"
#include "net/lobby/notes.h"
#include "net/lobby/opening.h"
#include "net/lobby/tournament.h"
#include "watch/traces/battle_state.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace {

struct Step {
    i32 first = 0, second = 0;
    std::string text;
};

// Counts taken seats, or only those whose member is ready.
i32 countSeats(bool onlyReady)
{
    return static_cast<i32>(std::ranges::count_if(
        sLobby.table.seats, [&](const LobbySeat &seat) { return seat.member && (seat.isReady || !onlyReady); }));
}

// Makes a plain function of each action, so that the table can point to it. It is done as soon as
// the request is made, not when it has taken effect; the wait commands are there for that.
template <LobbyAction action>
bool act(const Step &step)
{
    Port_LobbyDo(action, step.first, step.second);
    return true;
}

bool quit(const Step &)
{
    Notes_Log("test: quit");
    Port_Exit(0);
}

bool say(const Step &step)
{
    Port_LobbySay(step.text.c_str());
    return true;
}

// Each returns false as long as it has to wait.
constexpr struct {
    std::string_view name;
    // For a guest, start, next and choose are done at once, so that the owner and guests can run
    // the same script. The owner repeats them until they succeed.
    bool (*run)(const Step &step);
} kCommands[] = {
    {"start", [](const Step &) { return !Lobby_IsOwner() || LobbyMatch_Start(); }},
    {"back", act<kLobbyBack>},
    {"leave", act<kLobbyLeave>},
    {"quit", quit},
    {"kick", act<kLobbyRemove>},
    {"move", act<kLobbyMove>},
    {"rule", act<kLobbyChangeRule>},
    {"ready", [](const Step &) { return act<kLobbyReady>({.first = 1, .second = 0, .text = {}}); }},
    {"say", say},
    {"wait", [](const Step &step) { return Opening_IsDone() && countSeats(false) >= step.first; }},
    {"waitseq", [](const Step &step) { return Port_BattleSeqState() == step.first; }},
    {"waitready", [](const Step &step) { return countSeats(true) >= step.first; }},
    {"tour", act<kLobbyDraw>},
    {"next", [](const Step &) { return !Lobby_IsOwner() || LobbyMatch_Start(); }},
    {"choose",
     [](const Step &step) { return !Lobby_IsOwner() || (!LobbyMatch_IsBusy() && Tournament_Choose(step.first)); }},
    {"waittour",
     [](const Step &) {
         // The last result alone isn't enough: the match has to be off the table and its session
         // over before the next step.
         return sLobby.table.bracket.state == LobbyView::kOver && !sLobby.table.isMatchOn && !LobbyMatch_IsBusy();
     }},
    {"waitmatch", [](const Step &) { return LobbyMatch_IsInSession(); }},
    {"waitlobby", [](const Step &) { return !LobbyMatch_IsBusy() && !sLobby.table.isMatchOn; }},
};

bool isDone(const std::string &command)
{
    // Without a space the whole command is its name, and the text behind it is empty.
    const size_t space = std::min(command.find(' '), command.size());
    const auto *known = std::ranges::find(kCommands, std::string_view(command).substr(0, space),
                                          &std::remove_reference_t<decltype(kCommands[0])>::name);
    // An unknown command counts as done; the script goes on instead of waiting forever.
    if (known == std::end(kCommands))
        return true;
    // "rule 2 1" leaves "2 1" as text, from which first becomes 2 and second 1: the speed, one
    // step up. Where no numbers are found, as in "say hello", both stay 0.
    Step step = {.text = command.substr(std::min(space + 1, command.size()))};
    std::sscanf(step.text.c_str(), "%d %d", &step.first, &step.second);
    return known->run(step);
}

void open(const char *what)
{
    constexpr i32 kTime = 3, kSpeed = 100, kRollback = 8, kDelay = 2;
    char host[128];
    i32 port = 0;
    if (const char *name = Port_GetEnv("KLW_NET_NAME"))
        Port_NetNameSet(name);
    if (std::sscanf(what, "lobbyjoin:%127[^:]:%d", host, &port) == 2)
        return Port_LobbyJoin(host, port);
    // "lobby:7000" gives a port; plain "lobby" gives none, and the lobby gets a room's code.
    const bool hasPort = std::sscanf(what, "lobby:%d", &port) == 1;
    Port_LobbyCreate(!hasPort, port, 0, kTime, kSpeed, kRollback, kDelay);
}

} // namespace

void Automation_Start()
{
    static const char *const what = Port_GetEnv("KLW_LOBBY");
    static const char *const at = Port_GetEnv("KLW_LOBBY_AT");
    static i32 blanks;
    static bool isDone;
    // With KLW_LOBBY_AT at 300, the first 299 calls return here and the 300th opens the lobby.
    // Without it the first call does.
    if (isDone || !what || !std::string_view(what).starts_with("lobby") || (at && ++blanks < std::atoi(at)))
        return;
    isDone = true;
    open(what);
}

// One step at a time, so that each finds what the one before has asked for.
void Automation_Run()
{
    static const char *script = Port_GetEnv("KLW_LOBBY_DO");
    static Stopwatch since;
    if (!script || !*script)
        return;
    const std::string_view rest = script;
    const std::string step(rest.substr(0, rest.find('|')));
    const size_t colon = step.find(':');
    // A step without a colon ends the script, whatever follows it.
    if (colon == step.npos) {
        script = nullptr;
        return;
    }
    const std::string command = step.substr(colon + 1);
    // strtod stops at the colon: "0.5:ready" gives 0.5, so 500 milliseconds.
    const double seconds = std::strtod(step.c_str(), nullptr);
    if (!since.reached(static_cast<u64>(seconds * 1000)) || !isDone(command))
        return;
    Notes_Log("test: %s", command.c_str());
    // The extra one skips the bar. The last step has none, and there min stops at the string's
    // end: "2:leave" moves on by 7, not 8.
    script += std::min(step.size() + 1, rest.size());
    since.restart();
}
