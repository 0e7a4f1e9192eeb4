// Until the connection front is built: lobbies are found only by their addresses.
#include "net/lobby.h"

// Weak, so the linker prefers an ordinary definition of any of these. Together they describe a
// search that never starts: starting gives -1, polling says idle, and the texts are empty.
#define PENDING __attribute__((weak))

PENDING const char *Port_OnlineBlocked()
{
    return nullptr;
}

PENDING i32 Port_LobbyStartQuick(i32)
{
    return -1;
}

PENDING i32 Port_LobbyStartCode(i32, const char *)
{
    return -1;
}

PENDING i32 Port_LobbyPoll()
{
    return kSearchIdle;
}

PENDING const char *Port_LobbyError()
{
    return "";
}

PENDING const char *Port_LobbyCode()
{
    return "";
}

PENDING const char *Port_LobbyRivalRegion()
{
    return "";
}

PENDING i32 Port_LobbyCheckingData()
{
    return 0;
}

// Null and not "", unlike the error text above: callers must test the pointer before they read it.
PENDING const char *Port_LobbyQuickRefusal()
{
    return nullptr;
}

PENDING i32 Port_LobbyOther()
{
    return 0;
}

PENDING i32 Port_LobbyWiden()
{
    return 0;
}

PENDING i32 Port_LobbyInBackground()
{
    return 0;
}

// Both numbers are written even though the result is 0, so the caller reads no uninitialised
// values. Neither pointer may be null.
PENDING i32 Port_LobbyRelease(i32 *minimum, i32 *latest)
{
    *minimum = *latest = 0;
    return 0;
}

// Below zero, which no real count can be, so it stays distinct from an empty queue's 0.
PENDING i32 Port_LobbyQueueWaiting(i32)
{
    return -1;
}

PENDING void Port_LobbyDirectory(RoomDirectory *out)
{
    *out = {.status = -1, .count = 0, .rooms = {}};
}

PENDING void Port_LobbyReviewFixture(i32) {}
PENDING void Port_LobbyQuickArea(const char *) {}
PENDING void Port_LobbyLaunch() {}
PENDING void Port_LobbyCancel() {}
PENDING void Port_LobbyBackground(i32) {}
PENDING void Port_LobbyQueuesAsk() {}
