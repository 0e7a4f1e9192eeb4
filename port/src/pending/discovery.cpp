// Until the online service's client is built: it has no rooms.
#include "online/discovery.h"

#include "net/lobby.h"

// Weak, so that a client linked in beside these takes their place function by function. Until then
// each request answers 0 and the directory comes back empty.
#define PENDING __attribute__((weak))

PENDING i32 KlxDiscovery_Begin(u32, i32, i32, u64, const char *, const char *, const char *, const char *)
{
    return 0;
}

// Leaves the status unwritten, so a caller may read it only if he has filled it himself.
PENDING i32 KlxDiscovery_Poll(u32, DiscoveryStatus *)
{
    return 0;
}

PENDING void KlxDiscovery_CreatePrivacy(i32, i32) {}
PENDING void KlxDiscovery_End(u32) {}

PENDING i32 KlxDiscovery_TakeTurn(u32, RelayCredentials *)
{
    return 0;
}

PENDING void KlxDiscovery_TurnReady(u32, const char *) {}

PENDING i32 KlxDiscovery_Counts(i32, u64, i32 *)
{
    return 0;
}

PENDING void KlxDiscovery_Directory(i32, u64, u64, RoomDirectory *out)
{
    *out = {.status = -1, .count = 0, .rooms = {}};
}
