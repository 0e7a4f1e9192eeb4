// What happens in the lobby, told to those in it and to the log.
#pragma once

#include "net/lobby/record.h"

[[gnu::format(printf, 1, 2)]] void lobby_log(const char *format, ...);

// The owner's note, which everybody gets with the next state.
[[gnu::format(printf, 1, 2)]] void note_set(const char *format, ...);

void log_push(const PlayerName &name, const std::string &text); // the newest lines, shown during matches
void chat_push(const PlayerName &name, const std::string &text);

std::string rules_text();
std::string table_text(); // who sits where, by which rules
void log_table();
