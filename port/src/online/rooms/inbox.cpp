// What the service says to this client: answers, and news of the room.
#include "online/rooms/admission.h"
#include "online/rooms/counts.h"
#include "online/rooms/exchange.h"
#include "online/rooms/relay_step.h"
#include "online/signalling/client.h"

namespace online {

namespace {

void takeReply(u32 serial, const json &body)
{
    // A pending request's field holds 0 when nothing is awaited, so a reply with serial 0 would
    // otherwise match an idle field.
    if (!serial)
        return;
    // Relay and report replies are passed on whatever type their body has. Refresh and admission
    // replies arrive there only as objects; anything else is dropped.
    if (serial == state.relay.serial)
        takeRelayReply(body);
    else if (serial == state.report.reportSerial)
        takeReportReply(body);
    else if (takeAnnouncementReply(serial, body) || takeCounts(serial, body) || !body.is_object())
        return;
    else if (serial == state.refresh.serial)
        takeRefreshReply(body);
    else if (serial == state.admission.serial)
        takeAdmissionReply(body);
}

// The connection was away: the others may have missed what they were told.
void startAgain()
{
    if (state.room.is_null())
        return;
    forgetAnnouncements();
    state.refresh.isWanted = true;
}

// A signal that can't be placed yet is parked in `state.signals`. Once 16 are waiting, a further
// one is dropped.
void keepSignal(const json &signal)
{
    constexpr std::size_t kMost = 16;
    if (text(signal, "channel") != "duel" || text(signal, "kind") != "udp")
        return;
    if (takeSignal(signal))
        refreshStatus();
    else if (state.signals.size() < kMost)
        state.signals.push_back(signal);
}

void take(const json &message)
{
    const auto body = message.find("body");
    if (body == message.end())
        return;
    const std::string event = text(message, "event");
    // Replies come before the `isActive` test, so one can still be matched after stop() has ended
    // the session. News of the room needs an active session, and a description of it also needs a
    // room or a place in a queue.
    if (event == "reply")
        takeReply(number(message, "serial"), *body);
    else if (!state.isActive)
        return;
    else if (event == "klx.ready")
        startAgain();
    else if (event == "klx.closed")
        state.refresh.isWanted = true;
    else if (event == "klx.room" && (!state.room.is_null() || state.isWaiting))
        metadata(*body);
    else if (event == "klx.signal")
        keepSignal(*body);
}

} // namespace

void pump()
{
    // This bounds the work of one call made under the lock; what is left waits for the next.
    constexpr i32 kMostAtOnce = 64;
    for (i32 i = 0; i < kMostAtOnce; i++) {
        const auto message = nextMessage(kSignalRooms);
        if (!message)
            return;
        take(*message);
    }
}

} // namespace online
