/*
 * Keeps the lobby's lines of text: the owner's note, the chat, and the news, a bounded list that
 * gets both. note_set and Notes_PushChat pass their text on through log_push and also write it to
 * stderr. The rest turns the table and its rules into one readable line, which log_table writes
 * there.
 */
#include "net/lobby/notes.h"

#include "text/format.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>

namespace {

// Lines come one at a time, so dropping one at the limit is enough, as long as a list is pushed
// with the same limit each time.
void push(std::deque<LobbyLine> *lines, i32 kept, const PlayerName &name, const std::string &text)
{
    if (std::ssize(*lines) == kept)
        lines->pop_front();
    lines->push_back({name, text});
}

} // namespace

void Notes_Log(const char *format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    std::fputs("klw: lobby: ", stderr);
    std::vfprintf(stderr, format, arguments);
    std::fputc('\n', stderr);
    va_end(arguments);
}

void note_set(const char *format, ...)
{
    char note[kLobbyNoteRoom];
    va_list arguments;
    va_start(arguments, format);
    // Formatted apart from table.note, so an argument may point into the old note; a longer text
    // is cut to the room.
    std::vsnprintf(note, sizeof(note), format, arguments);
    va_end(arguments);
    sLobby.table.note = note;
    sLobby.table.noteNumber++;
    sLobby.owner.isStateDue = true;
    log_push({}, note);
    Notes_Log("%s", note);
}

void log_push(const PlayerName &name, const std::string &text)
{
    push(&sLobby.news, kLobbyNewsLines, name, text);
    // Counts the dropped lines too, which the list's size can't tell.
    sLobby.newsTotal++;
}

void Notes_PushChat(const PlayerName &name, const std::string &text)
{
    push(&sLobby.chat, kLobbyChatLines, name, text);
    log_push(name, text);
    Notes_Log("chat: %s: %s", name.text, text.c_str());
}

std::string rules_text()
{
    static constexpr const char *kModeNames[] = {"single battle", "team battle", "DP battle (10)", "DP battle (15)",
                                                 "DP battle (20)"};
    static constexpr const char *kTimeNames[] = {"60 s", "90 s", "180 s", "240 s", "no limit"};
    const LobbyRules &rules = sLobby.table.rules;
    const std::string tournament = rules.isTournament ? Text_Format("tournament of %d, ", rules.capacity) : "";
    // A set delay is shown one lower than it is stored: 3 reads "delay 2", and 0 reads "delay
    // auto0".
    return Text_Format("%s%s, %s, %d%%, rollback %d, delay %s%d", tournament.c_str(),
                       kModeNames[rules.isTournament ? 0 : rules.mode], kTimeNames[rules.time], rules.speed,
                       rules.rollback, rules.delay ? "" : "auto", std::max(rules.delay - 1, 0));
}

std::string Notes_TableText()
{
    static constexpr const char *kPlayers[] = {"P1", "P2"};
    std::string text = "places ";
    for (i32 i = 0; i < sLobby.table.places; i++) {
        const LobbySeat &seat = sLobby.table.seats[i];
        text += Text_Format("%s%s=%s%s", i ? ", " : "", i < 2 ? kPlayers[i] : "S", seat.member ? seat.name.text : "-",
                            seat.member && seat.isReady ? "(ready)" : "");
    }
    return text + "; rules " + rules_text();
}

void log_table()
{
    Notes_Log("%s", Notes_TableText().c_str());
}
