// What the matchmaking service has found.
#include "net/front/attempt.h"
#include "net/link/link.h"
#include "net/lobby/requests.h"
#include "net/spectators.h"
#include "text/cut.h"

namespace {

void answerWatcher(const Datagram &datagram)
{
    if (Packet_Type(datagram) == kPacketWatch)
        Spectators_AnswerEarly(datagram);
}

// The room is open. Somebody may already ask whether he can watch.
void keepRoom()
{
    // The service is using the socket, and reading now could swallow its replies.
    if (Match_SocketBusy())
        return;
    NetIo_WatchService();
    Attempt_Read(answerWatcher);
}

void joinLobby(MatchState found)
{
    // The service may leave out the code. The one the player typed then stands in, so that the
    // lobby still has it.
    if (!found.code[0])
        Text_Copy(found.code, sizeof(found.code), sAttempt.typedCode);
    // The lobby takes over the search and the socket, so this attempt must no longer cancel them.
    sAttempt.usesService = false;
    sAttempt.state = kSearchInLobby;
    Lobby_JoinFound(found);
}

void meet(const MatchState &found)
{
    if (found.isLobby)
        return joinLobby(found);
    Text_Copy(sNext.rivalRegion, sizeof(sNext.rivalRegion), found.region);
    Candidates_Take(found);
    // Noted here because Candidates_Take doesn't do it. Otherwise the first Candidates_Update
    // could take relays already known for new ones.
    sAttempt.relaysAdded = found.relaysAdded;
    sAttempt.since.restart();
    // Without one usable address greeting would be pointless, so it fails at once instead of after
    // the time limit.
    sAttempt.state = sAttempt.candidates.empty() ? kSearchUnreachable : kSearchConnecting;
}

} // namespace

void Search_Follow()
{
    MatchState found;
    Match_Poll(&found);
    if (found.state == MatchState::kFailed)
        Attempt_Fail(kSearchRefused, found.message);
    else if (found.state == MatchState::kWaiting)
        keepRoom();
    else if (found.state == MatchState::kFound)
        meet(found);
}
