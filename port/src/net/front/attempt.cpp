/*
 * Starts, ends and hands over an attempt to reach another player; its whole progress is kept in
 * sAttempt. Starting by address, by room code or by queue goes through begin, which drops the
 * previous attempt, opens the socket and sets the first state. Port_LobbyPoll then moves that
 * state on until the attempt is connected, in a lobby or failed. Port_LobbyLaunch turns a
 * connected attempt into a session request, while Port_LobbyCancel gives up one that is still
 * going on.
 */
#include "net/front/attempt.h"

#include "core/files/build_identity.h"
#include "net/link/link.h"
#include "net/match/relaunch.h"
#include "net/match/rules.h"
#include "net/net_io.h"
#include "net/relay.h"
#include "net/spectators.h"

#include <algorithm>
#include <cstdio>
#include <utility>

Attempt sAttempt;

namespace {

constexpr char kNotCompatible[] =
    "Quick match requires compatible KLX W93 Rev2 data. Check your installation and try again.";

// Kept outside sAttempt, so that the reset in Port_LobbyCancel leaves the reason readable until
// the next begin or failure.
std::string sError;

// With a socket of its own. Returns whether it has begun.
bool begin(NetMode mode, i32 port)
{
    // Cancelling comes first: it resets sAttempt and may close the socket, so later it would undo
    // what is set up here.
    Port_LobbyCancel();
    sError.clear();
    const char *reason = Port_OnlineBlocked();
    if (!reason && Port_DataFingerprintNeed() != 1)
        reason = Port_DataFingerprintText();
    if (reason) {
        Attempt_Fail(kSearchRefused, reason);
        return false;
    }
    // The range is checked before the cast, which would turn port 65537 into 1.
    const bool isFree = !Lobby_Active() && !Port_NetActive() && !NetIo_SessionStarting();
    if (!isFree || port < 0 || port > UINT16_MAX || NetIo_Open(static_cast<u16>(port)) < 0) {
        Attempt_Fail(kSearchNotStarted);
        return false;
    }
    sNext.rivalRegion[0] = 0;
    sRules &= ~kRulesFewItems;
    sAttempt.mode = mode;
    sAttempt.state = kSearchConnecting;
    return true;
}

// The port is the other side's; this side opens its own socket with 0. A host that parses as an
// address becomes the one candidate at once. Otherwise it is looked up, and Connection_Follow
// greets nobody until that is over.
i32 beginAt(NetMode mode, const char *host, i32 port)
{
    if (!begin(mode, 0))
        return sAttempt.state;
    if (port < 1 || port > UINT16_MAX)
        return Attempt_Fail(kSearchNotStarted);
    if (const auto address = NetAddress_Parse(host, static_cast<u16>(port)))
        sAttempt.candidates = {{*address, false}};
    else
        sAttempt.lookUp.emplace(host, static_cast<u16>(port));
    return sAttempt.state;
}

i32 search(MatchMode how, NetMode mode, const char *code)
{
    if (!begin(mode, 0))
        return sAttempt.state;
    sAttempt.usesService = true;
    sAttempt.state = kSearchSearching;
    // For a quick match the code is a queue's name and not a room's, so joinLobby must not find it
    // here.
    sAttempt.typedCode = how == kMatchQuick ? "" : code;
    if (how == kMatchQuick)
        sRules |= kRulesFewItems;
    sNext.localPort = sSock.port();
    Spectators_ForgetExpected();
    Match_Watch(how == kMatchHost && Spectators_Allowed());
    Match_Begin(how, sSock, sNext.localPort, code, Port_NetNameGet(), kNetVersion);
    return sAttempt.state;
}

} // namespace

i32 Attempt_Fail(i32 state, const char *message)
{
    sError = message;
    return sAttempt.state = state;
}

void Attempt_Read(void (*take)(const Datagram &))
{
    constexpr i32 kMostAtOnce = 1000; // somebody may send faster than packets are read
    // A handler that changes the state ends the reading, because the next datagram may be meant
    // for whoever follows that state.
    const i32 state = sAttempt.state;
    Datagram datagram;
    for (i32 i = 0; i < kMostAtOnce && sAttempt.state == state && net_recv(&datagram); i++)
        take(datagram);
}

i32 Port_LobbyStart(i32 isHost, const char *address, i32 port)
{
    if (!isHost)
        return beginAt(kJoiner, address, port);
    begin(kHost, port);
    return sAttempt.state;
}

i32 Port_LobbySpectate(const char *address, i32 port)
{
    return beginAt(kSpectator, address, port);
}

i32 Port_LobbyStartCode(i32 isHost, const char *code)
{
    return isHost ? search(kMatchHost, kHost, "") : search(kMatchJoin, kJoiner, code);
}

i32 Port_LobbySpectateCode(const char *code)
{
    return search(kMatchWatch, kSpectator, code);
}

i32 Port_LobbyStartQuick(i32 queue)
{
    if (queue < 0 || queue >= static_cast<i32>(std::size(kMatchQueues))) {
        // As begin isn't reached here, the old attempt is cancelled by hand. It has to happen
        // before Attempt_Fail, since cancelling would reset the new state to idle.
        Port_LobbyCancel();
        return Attempt_Fail(kSearchNotStarted);
    }
    if (const char *refusal = Port_LobbyQuickRefusal()) {
        u64 fingerprint = 0;
        Port_DataFingerprint(&fingerprint);
        std::fprintf(stderr,
                     "klw: net: no quick match: this game's data are not the original disc's (gameplay fingerprint "
                     "%016llx)\n",
                     static_cast<unsigned long long>(fingerprint));
        Port_LobbyCancel();
        return Attempt_Fail(kSearchRefused, refusal);
    }
    return search(kMatchQuick, kHost, kMatchQueues[queue]); // unless the service makes it a joiner
}

const char *Port_LobbyQuickRefusal()
{
    return Port_DataFingerprintOriginal() ? nullptr : kNotCompatible;
}

// One step a call: a search that finds somebody now is followed by Connection_Follow from the next
// call on. A failure clears usesService, so that the service is cancelled once and not at every
// later call.
i32 Port_LobbyPoll()
{
    if (sAttempt.state == kSearchSearching)
        Search_Follow();
    else if (sAttempt.state == kSearchConnecting)
        Connection_Follow();
    // Menus may show for long why it has failed, and whom it had found would hear this player meanwhile.
    if (sAttempt.state < kSearchIdle && std::exchange(sAttempt.usesService, false))
        Match_Cancel();
    return sAttempt.state;
}

void Port_LobbyLaunch()
{
    if (sAttempt.state != kSearchConnected)
        return;
    // Emptied at once, so that a later Port_LobbyCancel finds it idle and touches neither the
    // socket nor the search.
    const Attempt done = std::exchange(sAttempt, {});
    const bool isHost = done.mode == kHost, isInProgram = Port_SessionCan();
    const bool keepsSearch = Match_KeepSession() || (isHost && Spectators_Allowed());
    // Read before the socket is moved or closed below. A joiner or spectator needs the port of
    // whom he met instead.
    const i32 port = isHost ? sSock.port() : done.met.port;
    if (done.usesService && !(isInProgram && keepsSearch))
        Match_Cancel();
    // Within the same program the session can take over the open socket, through which the others
    // already reach this player.
    if (done.usesService && isInProgram)
        Match_MoveSocket(&sSock, &sNext.socket);
    else
        sSock.close();
    const std::string host = isHost ? "" : done.met.host();
    if (!isInProgram)
        Match_Relaunch(done.mode, host.c_str(), port);
    Port_SessionRequest(done.mode, host.c_str(), port);
}

// A lobby that was found goes on with the socket.
void Port_LobbyCancel()
{
    const Attempt ended = std::exchange(sAttempt, {});
    if (ended.state == kSearchIdle || ended.state == kSearchInLobby)
        return;
    if (ended.usesService)
        Match_Cancel();
    if (!Lobby_Active())
        NetIo_Close();
}

const char *Port_LobbyError()
{
    return sError.c_str();
}

i32 Port_LobbyOther()
{
    return sAttempt.isOtherVersionThere;
}

i32 Port_LobbySpectateWaiting()
{
    return sAttempt.state == kSearchConnecting && sAttempt.mustWait;
}

// Before a session the answer comes from how the two met; during one that was handed over and is
// being played, from the peer's present address.
i32 Port_LobbyRelayed()
{
    const bool isPlayedOn = sNet.isHandedOver && Match_IsPlaying() && sNet.isConnected;
    return sNext.isRelayed || (isPlayedOn && (Relay_IsPeer(sNet.peer) || Spectators_AreRelayed(sNet.peer)));
}

void Port_LobbyQuickRules(i32 queue)
{
    constexpr i32 kFirstWithPoints = 2, kNoTimeLimit = 4;
    Port_NetSpeedSet(Port_NetSpeedStandard());
    // The first two arguments come from the one queue number: queue 1 gives 1 and 0, queue 2 gives
    // 2 and 0, queue 4 gives 2 and 2.
    Port_NetRulesSet(std::min(queue, kFirstWithPoints), std::max(queue - kFirstWithPoints, 0), kNoTimeLimit);
}
