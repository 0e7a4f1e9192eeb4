// Until the online service's client is built: nicknames are switched off, and ranked play is unavailable.
#include "online/profile.h"

#include "net/packets.h"
#include "net/session.h"

#include <cstdio>
#include <cstring>

#define PENDING __attribute__((weak))

namespace {

constexpr i32 kSwitchedOff = 3, kUnavailable = -1;

} // namespace

PENDING void Port_OnlineNicknameBegin() {}

PENDING i32 Port_OnlineNicknameView(char *name)
{
    std::snprintf(name, sizeof(PlayerName), "%s", Port_NetNameGet());
    return kSwitchedOff;
}

PENDING i32 Port_OnlineNicknameSubmit(const char *)
{
    return 0;
}

PENDING i32 Port_OnlinePresence(i32)
{
    return -1;
}

PENDING void Port_RankedView(RankedView *out)
{
    *out = {};
    out->state = out->boardState = kUnavailable;
}

PENDING i32 Port_RankedTopTen(RankedEntry *)
{
    return -1;
}

PENDING void Port_RankedRefresh(i32) {}
PENDING void Port_RankedPage(i32) {}
PENDING void Port_RankedSearch(i32) {}
