// What the service is asked about the player and for his menus: his nickname, his season, the leaderboard and the
// public rooms. Of each question one is on its way at a time.
//
// Whoever calls anything here holds `rankedLock`.
#pragma once

#include "online/rooms/state.h"

namespace online {

struct ProfileRequest {
    void (*take)(const json &answer);
    void (*fail)();   // the question isn't taken, or nobody answers
    void (*forget)(); // what was answered came from another service

    u32 serial = 0; // 0: none is on its way
    u64 deadline = 0;
    u64 next = 0;

    bool isDue() const { return !serial && Clock_Ms() >= next; }

    // Returns false, after `fail`, when nobody takes it.
    bool ask(const char *command, const json &question, u64 pause = 0);
};

extern ProfileRequest directoryRequest, nicknameRequest, rankedStatusRequest, rankedTopRequest;

void profileRoute(); // begins anew when another service is in use
void profilePump();  // works off the answers

} // namespace online
