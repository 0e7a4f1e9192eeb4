/*
 * Answers questions about the online session from gTestSession, so a test stages a session by
 * setting its fields. The object is global: what one test sets lasts until it is changed back.
 */
#include "tests/audio/session.h"

#include "net/session.h"

TestSession gTestSession;

i32 Port_NetActive()
{
    return gTestSession.isActive;
}

i32 Port_NetSession()
{
    return gTestSession.isActive;
}

i32 Port_NetResim()
{
    return gTestSession.runsAgain;
}

u32 Port_NetTick()
{
    return gTestSession.blank;
}

i32 Port_NetVoiceAlt()
{
    return gTestSession.alternateVoices;
}

i32 Port_NetItemsRestricted()
{
    return gTestSession.restrictsItems;
}

i32 Port_RankedActive()
{
    return gTestSession.isRanked;
}

i32 Port_NetLobbyOwnerSide()
{
    return gTestSession.lobbyOwner;
}

i32 Port_NetTournamentResult()
{
    return gTestSession.isTournament;
}
