// What the lobby's rules, actions and notes are called.
#include "menus/hub/texts/lobby_values.h"

#include "menus/hub/texts/text.h"

#include "net/lobby_notes.h"
#include "net/session.h"

#include <string_view>

namespace {

// Recognises the note by the fixed text before the first '%' of kNoteBack. What follows it is the
// reason, itself a lobby line, so it goes through Qv_LobbyLine before being put into the format.
// Returns false, with out untouched, for any other line.
bool writeReturn(char *out, i32 size, std::string_view line)
{
    constexpr std::string_view kBack = kNoteBack;
    constexpr std::string_view kBefore = kBack.substr(0, kBack.find('%'));
    if (!line.starts_with(kBefore))
        return false;
    char reason[256];
    // Passing data() on works because the rest reaches to the end of a terminated string. Each
    // round drops the prefix, so nested reasons get shorter and the recursion ends.
    Qv_LobbyLine(reason, sizeof reason, line.substr(kBefore.size()).data());
    Qv_Subst(out, size, kNoteBack, reason, nullptr, 0);
    return true;
}

} // namespace

// Tries the return note first, then the other known notes, and copies a line that is neither as it
// stands.
void Qv_LobbyLine(char *out, i32 size, const char *line)
{
    if (writeReturn(out, size, line))
        return;
    if (const auto note = LobbyNote_Read(line))
        return Qv_Subst(out, size, note->format, note->names[0], note->names[1], note->number);
    Ps_Copy(out, line, size);
}

const char *Qv_RuleName(i32 rule)
{
    constexpr const char *kNames[kLobbyFirstAction] = {"Mode",     "Battle",      "Time Limit", "Game Speed",
                                                       "Rollback", "Input Delay", "Beam Clash"};
    // The names are in row order, so rule must be below kLobbyFirstAction. In a tournament the
    // battle row holds the number of entrants instead.
    return rule == kLobbyBattleRow && sQvLv.isTournament ? "Entrants" : kNames[rule];
}

HubLine Qv_RuleValue(i32 rule)
{
    constexpr const char *kBattles[] = {"SINGLE BATTLE", "TEAM BATTLE", "DP BATTLE: 10 DP", "DP BATTLE: 15 DP",
                                        "DP BATTLE: 20 DP"};
    constexpr i32 kAutomaticRollback = 10;
    // Wraps the index so that it can't leave the table: 6 picks entry 1. The cast makes a negative
    // index unsigned first, since % would otherwise keep its sign. It takes tables of exactly five
    // labels.
    const auto pick = [](const char *const(&names)[5], i32 index) {
        return HubText_Fill(names[static_cast<u32>(index) % 5]);
    };
    // The delay is stored one higher than it is shown, to leave 0 for automatic: 0 gives -1, 1
    // gives "0 FRAMES" and 2 gives "1 FRAME".
    const i32 delay = sQvLv.delay - 1;
    switch (rule) {
    case kLobbyModeRow:
        return HubText_Fill(sQvLv.isTournament ? "TOURNAMENT" : "VERSUS");
    case kLobbyBattleRow:
        return sQvLv.isTournament ? HubText_Fill("%d PLAYERS", sQvLv.playerPlaces) : pick(kBattles, sQvLv.mode);
    case kLobbyTimeRow:
        return pick(kTimeLabels, sQvLv.time);
    case kLobbySpeedRow:
        return HubText_Fill(sQvLv.speed == Port_NetSpeedStandard() ? "%d%% (STANDARD)" : "%d%%", sQvLv.speed);
    case kLobbyRollbackRow:
        // Must come before the test below, which would write this value as "UP TO 10 FRAMES".
        if (sQvLv.rollback == kAutomaticRollback)
            return HubText_Fill("Automatic");
        return sQvLv.rollback > 0 ? HubText_Fill("UP TO %d FRAMES", sQvLv.rollback) : HubText_Fill("OFF");
    case kLobbyDelayRow:
        return delay < 0 ? HubText_Fill("Automatic") : HubText_Fill(delay == 1 ? "%d FRAME" : "%d FRAMES", delay);
    default:
        // The clash row lands here. A tournament shows "Standard" even when long clashes are set.
        return HubText_Fill(sQvLv.hasLongClashes && !sQvLv.isTournament ? "Extended" : "Standard");
    }
}

const char *Qv_LobbyActName(i32 action)
{
    // A seat below 0 has no entry in isSeatReady, so it is checked before the lookup.
    const bool isReady = sQvLv.seat >= 0 && sQvLv.isSeatReady[sQvLv.seat];
    switch (action) {
    case kLobbyActStart:
        // A running match goes before everything else. After that come Versus and the tournament's
        // state, where any state but running or over counts as not yet started.
        if (sQvLv.isMatchOn)
            return "Match On";
        if (!sQvLv.isTournament)
            return "Start Match";
        return sQvLv.tournamentState == LobbyView::kRuns   ? "Start Next Match"
               : sQvLv.tournamentState == LobbyView::kOver ? "New Tournament"
                                                           : "Start Tournament";
    case kLobbyActReady:
        // The label says what the press will do, so a player who is ready reads "Not Ready".
        return isReady ? "Not Ready" : "Ready";
    case kLobbyActChat:
        return "Chat";
    case kLobbyActLeave:
        return sQvLv.isOwner ? "Close Lobby" : "Leave Lobby";
    case kLobbyActBracket:
        return "Bracket";
    default:
        return "";
    }
}
