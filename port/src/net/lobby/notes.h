// What happens in the lobby, told to those in it and to the log.
#pragma once

#include "net/lobby/record.h"
#include "net/lobby_notes.h"

[[gnu::format(printf, 1, 2)]] void Notes_Log(const char *format, ...);

// The owner's note, which everybody gets with the next state.
[[gnu::format(printf, 1, 2)]] void note_set(const char *format, ...);

void log_push(const PlayerName &name, const std::string &text); // the newest lines, shown during matches
void Notes_PushChat(const PlayerName &name, const std::string &text);

std::string rules_text();
std::string Notes_TableText(); // who sits where, by which rules
void log_table();
