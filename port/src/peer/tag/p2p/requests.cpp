/*
 * Numbers the requests to the online service and hands them to its client as compact JSON text.
 */
#include "peer/tag/p2p/requests.h"

#include "online/signalling/client.h"

#include <atomic>

namespace p2p {

u32 newSerial()
{
    static std::atomic<u32> last = 1000;
    return ++last;
}

bool ask(const char *command, const json &payload, u32 serial)
{
    return KlxSignal_Command(kSignalTagTeam, serial, command, online::compact(payload).c_str());
}

} // namespace p2p
