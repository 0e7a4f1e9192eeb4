// What the lobby's rules, actions and notes are called.
#include "menus/hub/texts/lobby_values.h"

#include "menus/hub/texts/text.h"

#include "net/lobby_notes.h"
#include "net/session.h"
#include "text/cut.h"

#include <charconv>
#include <optional>
#include <string_view>

namespace {

constexpr const char *kNotes[] = {
    kNoteJoined, kNoteLeft,     kNoteRemoved, kNoteLost,   kNoteWon,      kNoteWalkover,   kNoteChampion,
    kNoteHeld,   kNoteReturned, kNoteTooLate, kNoteChosen, kNoteGameLeft, kNoteTournament, kNoteMatch,
};

// What is filled into a note.
struct Values {
    char names[2][24] = {};
    i32 number = 0;
};

bool takeWord(std::string_view *text, std::string_view word)
{
    if (!text->starts_with(word))
        return false;
    text->remove_prefix(word.size());
    return true;
}

bool takeNumber(std::string_view *text, i32 *number)
{
    const auto [end, error] = std::from_chars(text->data(), text->data() + text->size(), *number);
    text->remove_prefix(static_cast<size_t>(end - text->data()));
    return error == std::errc() && *number >= 0;
}

// A name may hold the words that end the note.
bool takeName(std::string_view *text, std::string_view next, bool isLast, char (&name)[24])
{
    const size_t end = !isLast ? text->find(next) : text->ends_with(next) ? text->size() - next.size() : text->npos;
    if (end == text->npos || !end)
        return false;
    Text_Copy(name, sizeof name, text->substr(0, end));
    text->remove_prefix(end);
    return true;
}

std::optional<Values> read(std::string_view note, std::string_view format)
{
    Values values;
    for (i32 names = 0; !format.empty();) {
        const bool isNumber = takeWord(&format, "%d"), isName = !isNumber && takeWord(&format, "%s");
        const std::string_view next = format.substr(0, format.find('%'));
        if (isNumber && !takeNumber(&note, &values.number))
            return std::nullopt;
        if (isName && !takeName(&note, next, next.size() == format.size(), values.names[names++]))
            return std::nullopt;
        if (!takeWord(&note, next))
            return std::nullopt;
        format.remove_prefix(next.size());
    }
    return note.empty() ? std::optional(values) : std::nullopt;
}

bool writeReturn(char *out, i32 size, std::string_view line)
{
    constexpr std::string_view kBack = kNoteBack;
    if (!takeWord(&line, kBack.substr(0, kBack.find('%'))))
        return false;
    char reason[256];
    Qv_LobbyLine(reason, sizeof reason, line.data());
    Qv_Subst(out, size, kNoteBack, reason, nullptr, 0);
    return true;
}

} // namespace

void Qv_LobbyLine(char *out, i32 size, const char *line)
{
    if (writeReturn(out, size, line))
        return;
    for (const char *format : kNotes)
        if (const auto values = read(line, format))
            return Qv_Subst(out, size, format, values->names[0], values->names[1], values->number);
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
