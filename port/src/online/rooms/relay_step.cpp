/*
 * Takes one relay request from asking to its end, so that addresses can be exchanged with or
 * without a relay. The normal path is kNotAsked, kAsked, kReady, kTaken, kFinished: the reply
 * brings credentials, the caller collects them with KlxDiscovery_TakeTurn and hands back an
 * address with KlxDiscovery_TurnReady. A refusal or a missed deadline goes straight to kFinished.
 * The last two functions take `lock` themselves; the others expect it to be held.
 */
#include "online/rooms/relay_step.h"

#include "online/relay_offer.h"
#include "online/rooms/exchange.h"
#include "text/format.h"

#include <cstring>

namespace online {

namespace {

void finish()
{
    // This must precede refreshStatus(), which withholds the rival while the relay is pending.
    // Clearing the serial makes a late reply match nothing.
    state.relay.state = RelayStep::kFinished;
    state.relay.serial = 0;
    if (!hasMembers())
        return;
    announce();
    refreshStatus();
}

bool takeCredentials(const json &body)
{
    const std::optional<RelayOffer> offer = readRelayOffer(body);
    if (!offer)
        return false;
    RelayCredentials &credentials = state.relay.credentials;
    std::strcpy(credentials.server, Text_Format("%s:%u", offer->host.c_str(), offer->port).c_str());
    std::strcpy(credentials.user, offer->user.c_str());
    std::strcpy(credentials.password, offer->password.c_str());
    return true;
}

} // namespace

void askForRelay()
{
    RelayStep &relay = state.relay;
    if (relay.state != RelayStep::kNotAsked || !number(state.room, "self") || list(state.room, "members").size() < 2)
        return;
    relay.serial = ++serial;
    relay.asked.restart();
    const bool isAsked = rpc("turn_credentials", {{"generation", text(state.room, "generation")}}, relay.serial);
    // If the command isn't taken, the step ends here, and the announce() at the end of each poll
    // carries on.
    relay.state = isAsked ? RelayStep::kAsked : RelayStep::kFinished;
}

void takeRelayReply(const json &body)
{
    state.relay.serial = 0;
    if (takeCredentials(body))
        state.relay.state = RelayStep::kReady;
    else
        finish();
}

void watchRelayDeadline()
{
    constexpr u64 kLimit = 2'500;
    if (state.relay.state == RelayStep::kAsked && state.relay.asked.reached(kLimit))
        finish();
}

void wipeRelay()
{
    // Unlike a plain memset, explicit_bzero isn't optimised away when nobody reads the memory
    // afterwards.
    explicit_bzero(&state.relay.credentials, sizeof(state.relay.credentials));
    state.relay.serial = 0;
}

} // namespace online

using namespace online;

i32 KlxDiscovery_TakeTurn(u32 session, RelayCredentials *out)
{
    const std::lock_guard guard(lock);
    if (!isCurrent(session) || state.relay.state != RelayStep::kReady)
        return 0;
    *out = state.relay.credentials;
    // The credentials are handed out once: the copy is made first, then they are wiped and the
    // state moves on.
    wipeRelay();
    state.relay.state = RelayStep::kTaken;
    return 1;
}

void KlxDiscovery_TurnReady(u32 session, const char *address)
{
    const std::lock_guard guard(lock);
    if (!isCurrent(session) || state.relay.state != RelayStep::kTaken)
        return;
    // Null means that no relay came about; the step still finishes, or the rival would stay
    // hidden.
    if (address)
        state.relay.address = address;
    finish();
}
