// The matchmaking service: questions and answers, both short JSON texts.
#pragma once

#include "net/matchmaking.h"

#include <vector>

const char *Match_ServiceAddress(); // null: there is none, and rooms are found in another way

// The answer to an operation; empty when there is none.
std::string http_post(const char *operation, const std::string &body);

// A field is found wherever it stands in an answer. What is cut or isn't JSON has none.
bool Json_Has(const std::string &answer, const char *text);
std::string json_str(const std::string &answer, const char *field, std::size_t longest); // empty: not there or too long
std::optional<i64> Json_Number(const std::string &answer, const char *field);
bool json_peer(const std::string &answer, MatchState *out); // name and addresses; false when there is nobody
std::optional<std::vector<MatchWatcher>> json_watchers(const std::string &answer);
void clock_learn(const std::string &answer); // what time it is for the service, which signatures depend on

// Which question was refused, and what the player is told.
enum MatchQuestion { kAskHost, kAskQuick, kAskJoin, kAskWatch };
std::string Match_Refusal(MatchQuestion question, const std::string &answer);
