// The lobby's work: once a vertical blank, and during sessions whenever they read packets.
#include "net/lobby/pump.h"
#include "net/lobby/automation.h"
#include "net/lobby/guest.h"
#include "net/lobby/join.h"
#include "net/lobby/matches.h"
#include "net/lobby/notes.h"
#include "net/lobby/opening.h"
#include "net/lobby/owner.h"
#include "net/lobby/requests.h"
#include "net/lobby/tournament.h"
#include "net/lobby/view.h"
#include "net/lobby_match.h"
#include "net/net_io.h"
#include "ui/overlay.h"

#include <algorithm>

namespace {

// Drives the lobby on the game thread: queued requests first, then packets, then timers and the
// screens' view. Lobby_Pump does all of this outside sessions, while Lobby_Tick leaves out the
// reading of packets. Packets are sorted by type and by this game's role into the owner's, the
// member's or the joining code. Requests and packets may begin a session, so its start is asked
// about again before the next step.
constexpr u64 kViewInterval = 50;

// Somebody may send faster than packets are read. The game goes on nevertheless.
constexpr i32 kMostAtOnce = 1000;

// An owner can be searching only while he asks for a code, a guest only until he has an id. As
// long as it lasts, readPackets leaves the socket alone.
bool isSearching()
{
    const bool usesService = Lobby_IsOwner() ? sLobby.owner.asksForCode : !sLobby.guest.id;
    MatchState search;
    if (!usesService)
        return false;
    Match_Poll(&search);
    return search.state == MatchState::kSearching;
}

void take(const Datagram &datagram)
{
    const u32 type = Packet_Type(datagram);
    if (type >= kPacketFirstOfLobby && type <= kPacketLastOfLobby)
        Lobby_Packet(datagram, type);
    else if (Lobby_IsOwner())
        Lobby_Stranger(datagram, type);
    else if (!sLobby.guest.id)
        Join_TakeOther(datagram, type);
}

void readPackets()
{
    Datagram datagram;
    if (!sSock.isOpen() || Match_SocketBusy() || isSearching())
        return;
    // Asked again before each packet, since handling the last one may have closed the socket. What
    // is left over waits for the next call.
    for (i32 i = 0; i < kMostAtOnce && sSock.isOpen() && net_recv(&datagram); i++)
        take(datagram);
}

// Nobody comes by a code that the service has forgotten. Whoever is here stays, and others can come by the address.
void loseCode()
{
    // With this off, takeCode no longer polls, so the failure is handled once, and isSearching no
    // longer holds up the packets.
    sLobby.owner.asksForCode = false;
    sLobby.owner.port = sSock.port();
    sLobby.owner.isStateDue = true;
    sLobby.table.code.clear();
    Port_UiNotice(
        "The lobby's room code has run out (the matchmaking service no longer knows it). Members by address can "
        "still come.");
}

// The owner's room gets its code, or doesn't.
void takeCode()
{
    MatchState search;
    if (!Lobby_IsOwner() || !sLobby.owner.asksForCode || LobbyMatch_IsInSession())
        return;
    Match_Poll(&search);
    std::string &code = sLobby.table.code;
    // Without a code nobody could have come yet, so the lobby ends; one that had its code goes on
    // without it.
    if (search.state == MatchState::kFailed)
        return code.empty() ? lobby_off(search.message) : loseCode();
    if (!search.code[0] || code == search.code)
        return;
    code = search.code;
    sLobby.owner.isStateDue = true;
    Notes_Log("code '%s'", code.c_str());
}

void timers()
{
    static Repeat views;
    Result_Tick();
    // This may end the lobby, so the role is asked only afterwards.
    takeCode();
    if (Lobby_IsOwner())
        Owner_Tick();
    else if (Lobby_IsGuest())
        Guest_Tick();
    if (views.isDue(kViewInterval))
        view_update();
}

} // namespace

void Lobby_Pump()
{
    [[maybe_unused]] static const bool isLoaded = (Rejoin_Load(), true);
    Automation_Start();
    if (LobbyMatch_IsBusy())
        return;
    // Before the test for a lobby, because a request may be the one that opens it.
    queue_run();
    if (!Lobby_Active())
        return view_update();
    Automation_Run();
    if (!NetIo_SessionStarting())
        readPackets();
    if (!NetIo_SessionStarting())
        timers();
}

void Lobby_Tick()
{
    static Repeat ticks;
    // The session may call far more often than this work is needed.
    if (!Lobby_Active() || !ticks.isDue(20))
        return;
    queue_run();
    Automation_Run();
    timers();
}

void Lobby_Packet(const Datagram &datagram, u32 type)
{
    if (Lobby_IsOwner())
        owner_packet(datagram, type);
    else if (Lobby_IsGuest())
        member_packet(datagram, type);
}

// They expected a match here. Who only asks whether there is one may join the lobby instead.
void Lobby_Stranger(const Datagram &datagram, u32 type)
{
    // The length comes first, so that a shorter packet is never read as a hello.
    const bool isAsking = datagram.length >= sizeof(ShortHelloPacket) &&
                          Packet_Read<ShortHelloPacket>(datagram).mark == ShortHelloPacket::kMark;
    if (!Lobby_IsOwner() || (type != kPacketHello && type != kPacketWatch))
        return;
    if (type == kPacketWatch || isAsking) {
        auto packet = Packet_New<LobbyHerePacket>();
        packet.lobbyVersion = kLobbyVersion;
        Lobby_Send(packet, datagram.from);
    } else if (datagram.length >= sizeof(ShortAnswerPacket)) {
        Lobby_Send(Packet_New<ShortAnswerPacket>(), datagram.from);
    }
}

bool Lobby_IsMember(NetAddress address)
{
    if (Lobby_IsGuest())
        return address == sLobby.guest.owner;
    return Lobby_IsOwner() && Owner_MemberAt(address);
}

bool Lobby_MaySpectate(NetAddress address)
{
    const LobbyMember *member = Lobby_IsOwner() ? Owner_MemberAt(address) : nullptr;
    if (!member || !sLobby.table.rules.isTournament)
        return Lobby_IsMember(address);
    // In a tournament only the running match's two watchers may, not every member. An empty place
    // is -1 and matches no index.
    return std::ranges::count(sLobby.owner.watchers, Owner_IndexOf(*member)) != 0;
}
