// Until tournaments, the connection front and watching are built: the lobby has only usual matches.
#include "net/front.h"
#include "net/lobby/tournament.h"
#include "net/spectators.h"

// Weak, so ordinary definitions replace these one at a time when linking. The answers fit
// together: no match is started, no result is awaited, no place is held for a member who leaves,
// and so nobody is recognised as returning.
#define PENDING __attribute__((weak))

PENDING bool Tournament_StartNext()
{
    return false;
}

PENDING bool Tournament_Choose(i32)
{
    return false;
}

PENDING void Tournament_Draw() {}
PENDING void Tournament_CallOff() {}
PENDING void Tournament_Switch() {}
PENDING void Tournament_Resize(i32) {}

PENDING bool Tournament_AwaitsResult()
{
    return false;
}

PENDING void Tournament_Decide(i32) {}

PENDING bool Tournament_Disagree()
{
    return false;
}

PENDING bool Tournament_PutBack()
{
    return false;
}

// The token isn't looked at: with no bracket, every newcomer gets kNone, whatever he shows.
PENDING i32 Tournament_Returning(const RejoinToken &, NetAddress)
{
    return Bracket::kNone;
}

PENDING void Tournament_Admitted(i32, i32, const RejoinToken &) {}

PENDING bool Tournament_HoldPlace(const LobbyMember &, i32)
{
    return false;
}

PENDING void Tournament_Left(const LobbyMember &) {}
PENDING void Tournament_Tick() {}
PENDING void Tournament_SendToken(LobbyMember *) {}
PENDING void Rejoin_Load() {}
PENDING void Rejoin_Take(const TokenPacket &) {}

// A value-initialised token, the same for every key, so it can't tell one lobby from another.
PENDING RejoinToken Rejoin_TokenFor(const std::string &)
{
    return {};
}

PENDING void Rejoin_Forget(const char *) {}

PENDING bool NetIo_HostPunch(NetAddress, std::span<const HostCandidate>)
{
    return false;
}
