// What the lobby's rules, actions and notes are called.
#include "menus/hub/texts/lobby_values.h"

#include "menus/hub/texts/text.h"

#include "net/session.h"
#include "text/cut.h"

#include <charconv>
#include <string_view>

namespace {

// A note that begins with a player's name. Longer endings stand before those that they end with.
constexpr const char *kNamedNotes[] = {
    "%s joined the lobby",
    "%s left the lobby",
    "%s was removed from the lobby",
    "%s lost the connection to the lobby",
    "%s won the match",
    "%s won by walkover",
    "%s is the champion!",
    "%s lost the connection: the place is held for 90 s",
    "%s is back in the tournament",
    "%s did not come back in time",
    "%s won the match (the owner's choice)",
    "%s's match ended (their game left it).",
};

struct Name {
    char text[24];
    explicit Name(std::string_view name) { Text_Copy(text, sizeof text, name); }
};

// Takes the number at the beginning; -1 when there is none.
i32 takeNumber(std::string_view *text)
{
    i32 number = -1;
    const auto [end, error] = std::from_chars(text->data(), text->data() + text->size(), number);
    if (error != std::errc())
        return -1;
    text->remove_prefix(static_cast<size_t>(end - text->data()));
    return number;
}

bool takeWord(std::string_view *text, std::string_view word)
{
    if (!text->starts_with(word))
        return false;
    text->remove_prefix(word.size());
    return true;
}

bool writeNamed(char *out, i32 size, std::string_view line)
{
    for (const char *format : kNamedNotes) {
        const std::string_view ending = format + 2;
        if (line.size() <= ending.size() || !line.ends_with(ending))
            continue;
        line.remove_suffix(ending.size());
        Qv_Subst(out, size, format, Name(line).text, nullptr, 0);
        return true;
    }
    return false;
}

bool writeTournament(char *out, i32 size, std::string_view line)
{
    if (!takeWord(&line, "Tournament: "))
        return false;
    const i32 entrants = takeNumber(&line);
    if (entrants < 0 || line != " entrants")
        return false;
    Qv_Subst(out, size, "Tournament: %d entrants", nullptr, nullptr, entrants);
    return true;
}

bool writeMatch(char *out, i32 size, std::string_view line)
{
    constexpr std::string_view kAgainst = " vs ";
    if (!takeWord(&line, "Match "))
        return false;
    const i32 match = takeNumber(&line);
    if (match < 0 || !takeWord(&line, ": "))
        return false;
    const size_t against = line.find(kAgainst);
    if (against == line.npos)
        return false;
    const Name first(line.substr(0, against)), second(line.substr(against + kAgainst.size()));
    Qv_Subst(out, size, "Match %d: %s vs %s", first.text, second.text, match);
    return true;
}

bool writeReturn(char *out, i32 size, std::string_view line)
{
    if (!takeWord(&line, "Back to the lobby: "))
        return false;
    char reason[256];
    Qv_LobbyLine(reason, sizeof reason, line.data());
    Qv_Subst(out, size, "Back to the lobby: %s", reason, nullptr, 0);
    return true;
}

} // namespace

void Qv_LobbyLine(char *out, i32 size, const char *line)
{
    if (!writeReturn(out, size, line) && !writeNamed(out, size, line) && !writeTournament(out, size, line) &&
        !writeMatch(out, size, line))
        Ps_Copy(out, line, size);
}

const char *Qv_RuleName(i32 rule)
{
    constexpr const char *kNames[kLobbyFirstAction] = {"Mode",     "Battle",      "Time Limit", "Game Speed",
                                                       "Rollback", "Input Delay", "Beam Clash"};
    return rule == kLobbyBattleRow && sQvLv.isTournament ? "Entrants" : kNames[rule];
}

HubLine Qv_RuleValue(i32 rule)
{
    constexpr const char *kBattles[] = {"SINGLE BATTLE", "TEAM BATTLE", "DP BATTLE: 10 DP", "DP BATTLE: 15 DP",
                                        "DP BATTLE: 20 DP"};
    constexpr i32 kAutomaticRollback = 10;
    const auto pick = [](const char *const(&names)[5], i32 index) {
        return HubText_Fill(names[static_cast<u32>(index) % 5]);
    };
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
        if (sQvLv.rollback == kAutomaticRollback)
            return HubText_Fill("Automatic");
        return sQvLv.rollback > 0 ? HubText_Fill("UP TO %d FRAMES", sQvLv.rollback) : HubText_Fill("OFF");
    case kLobbyDelayRow:
        return delay < 0 ? HubText_Fill("Automatic") : HubText_Fill(delay == 1 ? "%d FRAME" : "%d FRAMES", delay);
    default:
        return HubText_Fill(sQvLv.hasLongClashes && !sQvLv.isTournament ? "Extended" : "Standard");
    }
}

const char *Qv_LobbyActName(i32 action)
{
    const bool isReady = sQvLv.seat >= 0 && sQvLv.isSeatReady[sQvLv.seat];
    switch (action) {
    case kLobbyActStart:
        if (sQvLv.isMatchOn)
            return "Match On";
        if (!sQvLv.isTournament)
            return "Start Match";
        return sQvLv.tournamentState == LobbyView::kRuns   ? "Start Next Match"
               : sQvLv.tournamentState == LobbyView::kOver ? "New Tournament"
                                                           : "Start Tournament";
    case kLobbyActReady:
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
