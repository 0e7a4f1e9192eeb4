// The hub tells the service that the player is there, and shows how many others are.
#include "online/profile.h"
#include "online/rooms/state.h"
#include "online/signalling/client.h"

#include <algorithm>

using namespace online;

namespace {

u32 report(bool isHere)
{
    // Room requests count up from 20'000, these from 400'000, so the two series start well apart.
    static u32 last = 400'000;
    KlxSignal_Command(kSignalPresence, ++last, "presence", compact({{"active", isHere}}).c_str());
    return last;
}

} // namespace

i32 Port_OnlinePresence(i32 isHere)
{
    constexpr u64 kInterval = 300'000;
    constexpr u32 kMost = 100'000;
    // Stays -1 until the service has first given a count.
    static i32 count = -1;
    static u32 request;
    static u64 next;
    static bool wasHere;
    while (const auto message = nextMessage(kSignalPresence)) {
        const auto body = message->find("body");
        // Only the answer to the newest report counts; late answers to earlier ones are read and
        // discarded.
        if (number(*message, "serial") == request && body != message->end() && body->contains("online") &&
            (*body)["online"].is_number_unsigned())
            count = static_cast<i32>(std::min(number(*body, "online"), kMost));
    }
    // While the player is here, this reports at once and then every five minutes. Leaving is
    // reported a single time.
    if (isHere ? !wasHere || Clock_Ms() >= next : wasHere) {
        request = report(isHere);
        next = Clock_Ms() + kInterval;
    }
    wasHere = isHere;
    return count;
}
