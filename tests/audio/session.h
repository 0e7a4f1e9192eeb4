// An online session for tests of what differs in it. It replaces the stand-ins of port/src/pending/net.cpp; once there
// is real online play, these tests start a real session instead.
#pragma once

#include "platform/types.h"

struct TestSession {
    i32 isActive;
    i32 runsAgain; // after a rollback
    u32 blank;
    i32 alternateVoices;
    i32 restrictsItems;
    i32 isRanked;
    i32 lobbyOwner = -1; // his side
    i32 isTournament;
};
extern TestSession gTestSession;
