/*
 * Defines the state, locks and request counter that the room code shares, and the helpers that
 * send commands and name versions.
 */
#include "online/rooms/state.h"

#include "online/signalling/client.h"
#include "text/format.h"

namespace online {

std::mutex lock, rankedLock;
DiscoveryState &state = *new DiscoveryState; // threads may outlive main

std::atomic<bool> rankedActive, rankedRocksAvailable;
std::atomic<u32> rankedRockSeed;
bool rankedNext;

u32 serial = 20'000;

bool isCurrent(u32 session)
{
    return state.isActive && state.session == session;
}

bool rpc(const char *command, const json &payload, u32 number)
{
    // A caller that awaits the reply passes its own number; 0 draws the next one.
    return KlxSignal_Command(kSignalRooms, number ? number : ++serial, command, compact(payload).c_str());
}

std::string wireName(i32 version)
{
    return Text_Format("klx-duel-%d", version);
}

std::string contentName(u64 identity)
{
    // Padded to 16 digits: 255 becomes "00000000000000ff".
    return Text_Format("%016llx", static_cast<unsigned long long>(identity));
}

} // namespace online
