// A member's side of a match, and what both sides do when a session ends.
#include "net/lobby/farewell.h"
#include "net/lobby/matches.h"
#include "net/lobby/notes.h"
#include "net/lobby/opening.h"
#include "net/lobby/owner.h"
#include "net/lobby/view.h"
#include "net/lobby_match.h"
#include "net/net_io.h"
#include "text/format.h"

#include <algorithm>

namespace {

// False as well when no seat in the table bears this member's id.
bool isSeatReady()
{
    const auto &seats = sLobby.table.seats;
    const auto own = std::ranges::find(seats, sLobby.guest.id, &LobbySeat::member);
    return own != std::end(seats) && own->isReady;
}

// The newest note may only say that the match has begun, or that somebody has come to watch it.
bool isReason(const std::string &note)
{
    // A note that LobbyNote_Read() doesn't know counts as a reason, as does any known one but
    // these two. An empty note doesn't.
    const auto known = LobbyNote_Read(note);
    return !note.empty() && !(known && (known->format == kNoteMatch || known->format == kNoteJoined));
}

// Returns whether the lobby goes on. An owner who is closing it switches it off here, now that the
// session no longer stands in the way.
bool endedForOwner()
{
    if (sLobby.owner.isClosing) {
        lobby_off();
        return false;
    }
    match_over();
    log_table();
    return true;
}

// Returns whether the lobby goes on. The order matters: the comparison and the retry both need
// lastGo and match as the session left them, so they come before either is set to 0.
bool endedForMember(bool followsAgain)
{
    LobbyGuest &guest = sLobby.guest;
    // Can clear the flag but not set it. With lastGo 5 and lastOver 4 the match may still run
    // without this member, and the flag stays; with lastOver 5 it is cleared.
    sLobby.table.isMatchOn &= guest.lastOver < guest.lastGo;
    if (followsAgain && Lobby_SpectatorMayRetry()) {
        // LobbyMatch_TakeGo() refuses a spectator the match he has seen last, so lastGo is cleared
        // to let him in again. The line below limits this to one retry for a match.
        guest.lastGo = 0;
        guest.retried = guest.match;
    }
    guest.match = 0;
    if (guest.hasLeft || !guest.closedBecause.empty()) {
        lobby_off(guest.closedBecause);
        return false;
    }
    alive_send();
    guest.heard.restart();
    return true;
}

} // namespace

// Match numbers rise: with lastOver 5, a go for match 5 is stale and one for 6 is taken. While
// guest.match is set, a repeated go is dropped. A spectator isn't sent twice to the same match,
// but a player may be.
void LobbyMatch_TakeGo(const Datagram &datagram)
{
    static constexpr const char *kRoles[] = {"hosting it (player 1)", "joining it (player 2)", "watching it"};
    LobbyGuest &guest = sLobby.guest;
    const auto go = Packet_Read<GoPacket>(datagram);
    // Checked before the role is used as an index into kRoles.
    const bool isRole = go.role >= kHost && go.role <= kSpectator;
    const bool isSeen = go.role == kSpectator && go.match == guest.lastGo;
    if (!isRole || go.match <= guest.lastOver || guest.match || LobbyMatch_IsBusy() || guest.hasLeft || isSeen)
        return;
    // Without a first address the owner's own is taken as the host's.
    const NetAddress first = go.addresses[0], host = first ? first : guest.owner;
    guest.lastGo = guest.match = go.match;
    // With rival 0 a spectator's packets aren't routed, as both directions in route.cpp ask for a
    // rival.
    guest.rival = go.role == kSpectator ? 0 : go.rival;
    guest.rivalAddress = go.role == kHost ? NetAddress(go.addresses[2]) : host;
    guest.isRouted = false;
    guest.goAge.restart();
    Notes_Log("match %u: %s", go.match, kRoles[go.role - kHost]);
    alive_send(); // while the lobby still has the socket
    LobbyMatch_Go(go, host);
}

// A repeated packet stops at the first check. With guest.match 7, a late end of match 6 is
// recorded in lastOver but leaves the table and the running match alone.
void LobbyMatch_TakeOver(const Datagram &datagram)
{
    LobbyGuest &guest = sLobby.guest;
    const auto packet = Packet_Read<MatchOverPacket>(datagram);
    if (packet.match <= guest.lastOver)
        return;
    guest.lastOver = packet.match;
    if (packet.match < guest.match) // the next one has overtaken it
        return;
    sLobby.table.note = Packet_Text(packet.note, sizeof(packet.note));
    sLobby.table.isMatchOn = false;
    LobbyMatch_BackToLobby(sLobby.table.note);
}

void LobbyMatch_BackToLobby(const std::string &why)
{
    if (LobbyMatch_IsBusy())
        NetIo_End(kLobbyEnds, isReason(why) ? Text_Format(kNoteBack, why.c_str()).c_str() : "Back to the lobby.");
}

void alive_send()
{
    const LobbyGuest &guest = sLobby.guest;
    auto alive = Packet_New<AlivePacket>();
    alive.member = guest.id;
    alive.state = guest.lastState;
    // The member's own wish goes before what the table says of his seat, which may not show it
    // yet.
    alive.isReady = guest.readyWish.value_or(isSeatReady());
    alive.lastGo = guest.lastGo;
    alive.match = guest.match;
    alive.isConnected = NetIo_Connected();
    // Goes by lastGo and not by match, which is 0 once the session has ended, so that the result
    // can still be told afterwards.
    alive.resultMatch = guest.lastGo;
    alive.result = static_cast<u32>(Result_Of(guest.lastGo));
    Lobby_Send(alive, guest.owner);
}

bool Lobby_InMatch()
{
    return Lobby_Active() && LobbyMatch_IsInSession();
}

bool Lobby_ServesSpectators()
{
    return Lobby_IsOwner() && LobbyMatch_IsInSession();
}

// One retry for each match, while it isn't known to be over. Has to be asked before guest.match is
// cleared.
bool Lobby_SpectatorMayRetry()
{
    const LobbyGuest &guest = sLobby.guest;
    return Lobby_IsGuest() && guest.match > guest.lastOver && guest.retried != guest.match && !guest.hasLeft &&
           guest.closedBecause.empty();
}

// The owner may be the first to know, and whoever only watches has to hear who is gone.
const char *Lobby_SessionBreaksOff(const char *notice)
{
    if (!Lobby_IsOwner() || sNet.end >= kLobbyEnds)
        return notice;
    const auto &players = sLobby.owner.players;
    const auto *gone = std::ranges::find_if(players, [](i32 player) {
        return player && (NetIo_HasRivalLeft() || Owner_IsSilent(sLobby.owner.members[player]));
    });
    if (gone != std::end(players))
        LobbyMatch_Left(sLobby.owner.members[*gone]);
    else if (Match_IsPlaying())
        match_end(notice);
    // Read again, as the calls above may have ended the session with a note of their own, which
    // then replaces the notice.
    return sNet.end >= kLobbyEnds ? sNet.endNote : notice;
}

// An owner who keeps the lobby ends just the match; one who closes it, or a guest who leaves, says
// farewell.
void Lobby_SessionLeaving()
{
    if (Lobby_IsOwner() && !sLobby.owner.isClosing)
        match_over();
    else if (sLobby.owner.isClosing || sLobby.guest.hasLeft)
        Farewell_Say();
}

bool Lobby_SessionEnded(bool followsAgain)
{
    // False too for whoever is neither owner nor guest. The view is updated after this, so that it
    // shows what the end has changed.
    const bool goesOn = Lobby_IsOwner() ? endedForOwner() : Lobby_IsGuest() && endedForMember(followsAgain);
    view_update();
    return goesOn;
}
