// An attempt to reach somebody, from the menus' request until a session or a lobby takes over. Only the game thread
// touches it.
#pragma once

#include "net/front.h"
#include "net/lobby.h"
#include "net/match/match.h"
#include "net/matchmaking.h"
#include "platform/name_look_up.h"

#include <vector>

struct Attempt {
    i32 state = kSearchIdle;
    NetMode mode = kOffline;  // what this game will be
    bool usesService = false; // the matchmaking service finds the others; else they have an address
    std::string typedCode;

    std::vector<HostCandidate> candidates; // where the others may be
    NetAddress seen;                       // where the service saw them, without a port
    i32 peerChanges = 0, relaysAdded = 0;  // of the search, when they were taken
    std::optional<NameLookUp> lookUp;

    Stopwatch since; // they are greeted
    Repeat greeting, punchReply;
    bool isOtherVersionThere = false;
    bool mustWait = false; // to watch, until the match begins
    NetAddress met;
};
extern Attempt sAttempt;

i32 Attempt_Fail(i32 state, const char *message = ""); // returns the state
void Attempt_Read(void (*take)(const Datagram &));     // until one of them changes the state

void Search_Follow();     // until the service has found somebody
void Connection_Follow(); // until he answers

// Where the service says that the others are. The search lives on and may tell more.
void Candidates_Take(const MatchState &found);
bool Candidates_Update();                 // false: they have left, and it searches on
bool Candidates_Have(NetAddress address); // whatever its port
