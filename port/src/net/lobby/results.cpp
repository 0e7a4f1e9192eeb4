// Who won a lobby's battle, as this game saw it.
#include "core/environment.h"
#include "net/lobby/matches.h"
#include "net/lobby/notes.h"
#include "watch/traces/battle_state.h"

namespace {

// Watches the battle of the current match during a session and settles its result once the same
// one has stood long enough. Result_Tick starts a fresh record for each match, reads the outcome
// and times it; settle then fixes it for Result_Of.
LobbyResult read()
{
    enum Sequence : i32 { kRuns = 3, kFirstOfEnd = 4, kLastOfEnd = 6 };
    LobbyBattle &battle = sLobby.battle;
    i32 result;
    const i32 state = Port_BattleOutcome(&result);
    // An end counts only after the battle was seen running, so one left over from the last battle
    // is ignored.
    battle.hasRun |= state == kRuns;
    const bool isOver = state >= kFirstOfEnd && state <= kLastOfEnd && result & 15;
    if (!isOver || !battle.hasRun)
        return LobbyResult::kNone;
    // A result of 6 gives 2, the second player; 3 and 4 give 3 and 0, so nobody won.
    const i32 winner = result & 3;
    return winner == 1 || winner == 2 ? static_cast<LobbyResult>(winner) : LobbyResult::kNobodyWon;
}

LobbyResult lie(LobbyResult result)
{
    if (!Lobby_IsGuest() || !Port_GetEnv("KLW_TEST_RESULT_LIE") || result == LobbyResult::kNobodyWon)
        return result;
    Notes_Log("test: the result reported is the other one");
    return result == LobbyResult::kFirstWon ? LobbyResult::kSecondWon : LobbyResult::kFirstWon;
}

void settle()
{
    static constexpr const char *kTexts[] = {"", "player 1 won", "player 2 won", "no winner"};
    LobbyBattle &battle = sLobby.battle;
    Notes_Log("match %u: the battle ended: %s", battle.match, kTexts[static_cast<i32>(battle.candidate)]);
    // Set before alive_send, so that the result is there when the guest reports.
    battle.settled = lie(battle.candidate);
    if (Lobby_IsGuest())
        alive_send();
}

} // namespace

LobbyResult Result_Of(u32 match)
{
    return match == sLobby.battle.match ? sLobby.battle.settled : LobbyResult::kNone;
}

void Result_Tick()
{
    constexpr u64 kCertain = 300;
    LobbyBattle &battle = sLobby.battle;
    const u32 match = Lobby_IsGuest() ? sLobby.guest.match : sLobby.table.isMatchOn ? sLobby.table.match : 0;
    // Leaving before the reset keeps the last result for Result_Of after the session.
    if (!LobbyMatch_IsInSession())
        return;
    if (match != battle.match) {
        battle = {};
        battle.match = match;
    }
    if (!match || battle.settled != LobbyResult::kNone)
        return;
    const LobbyResult result = read();
    // Going back to none restarts the clock, too: a win seen at 0, gone at 200 and back at 250
    // settles from 550 on.
    if (result != battle.candidate) {
        battle.candidate = result;
        battle.since.restart();
    } else if (result != LobbyResult::kNone && battle.since.reached(kCertain)) {
        settle();
    }
}
