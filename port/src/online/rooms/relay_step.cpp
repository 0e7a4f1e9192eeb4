#include "online/rooms/relay_step.h"

#include "net/matchmaking/texts.h"
#include "online/rooms/exchange.h"
#include "text/cut.h"

#include <cstring>
#include <ctime>

namespace online {

namespace {

void finish()
{
    state.relay.state = RelayStep::kFinished;
    state.relay.serial = 0;
    if (!hasMembers())
        return;
    announce();
    refreshStatus();
}

bool isHost(const std::string &name)
{
    constexpr char kLetters[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789.-";
    return name.size() >= 2 && name.size() <= 253 && name.find_first_not_of(kLetters) == std::string::npos;
}

template <std::size_t size>
bool fits(const std::string &text, const char (&)[size])
{
    return !text.empty() && text.size() < size && text.find('\0') == std::string::npos;
}

bool takeCredentials(const json &body)
{
    constexpr i64 kShortest = 120; // seconds
    RelayCredentials &credentials = state.relay.credentials;
    const std::string host = text(body, "hostname"), user = text(body, "username"), password = text(body, "credential");
    const u32 port = number(body, "udp_port");
    const bool isValid = text(body, "state") == "ready" && port >= 1 && port <= UINT16_MAX &&
                         number(body, "expires_at") - std::time(nullptr) > kShortest && isHost(host) &&
                         fits(user, credentials.user) && fits(password, credentials.password);
    if (!isValid)
        return false;
    std::strcpy(credentials.server, match_text("%s:%u", host.c_str(), port).c_str());
    std::strcpy(credentials.user, user.c_str());
    std::strcpy(credentials.password, password.c_str());
    return true;
}

} // namespace

void askForRelay()
{
    constexpr u64 kLimit = 2'500;
    RelayStep &relay = state.relay;
    if (relay.state != RelayStep::kNotAsked || !number(state.room, "self") || list(state.room, "members").size() < 2)
        return;
    relay.serial = ++serial;
    relay.deadline = now() + kLimit;
    const bool isAsked = rpc("turn_credentials", {{"generation", text(state.room, "generation")}}, relay.serial);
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
    if (state.relay.state == RelayStep::kAsked && now() >= state.relay.deadline)
        finish();
}

void wipeRelay()
{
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
    wipeRelay();
    state.relay.state = RelayStep::kTaken;
    return 1;
}

void KlxDiscovery_TurnReady(u32 session, const char *address)
{
    const std::lock_guard guard(lock);
    if (!isCurrent(session) || state.relay.state != RelayStep::kTaken)
        return;
    if (address && state.own.size() < DiscoveryStatus::kMostAddresses)
        state.own.push_back(address);
    finish();
}
