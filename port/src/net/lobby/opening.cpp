/*
 * Brings this game into a lobby and out again. Opening_Begin clears the shared sLobby and sets the
 * role; Opening_Make goes on from there for an owner, opening the port, seating him and, for a
 * room by code, starting the matchmaking. Opening_IsDone tells when the way in is complete.
 * lobby_off clears role and lobby again and leaves just a message.
 */
#include "net/lobby/opening.h"

#include "core/files/build_identity.h"
#include "menus/screen_texts.h"
#include "net/lobby/expected.h"
#include "net/lobby/farewell.h"
#include "net/lobby/matches.h"
#include "net/lobby/notes.h"
#include "net/lobby/owner.h"
#include "net/lobby/view.h"
#include "net/matchmaking.h"
#include "net/net_io.h"
#include "online/discovery.h"
#include "text/format.h"

#include <algorithm>
#include <utility>

std::atomic<LobbyRole> sLobbyRole;
Lobby sLobby;

i32 Lobby_Active()
{
    return sLobbyRole != LobbyRole::kNone;
}

// A negative mode or time, or a speed out of range, leaves the default. Large modes and times wrap
// round: with five modes, 7 becomes 2. A delay counts only beside a valid rollback, and one out of
// range becomes 0, automatic.
LobbyRules Rules_From(i32 mode, i32 time, i32 speed, i32 rollback, i32 delay)
{
    LobbyRules rules;
    if (mode >= 0)
        rules.mode = mode % LobbyRules::kModes;
    if (time >= 0)
        rules.time = time % LobbyRules::kTimes;
    if (speed >= LobbyRules::kSlowest && speed <= LobbyRules::kFastest)
        rules.speed = speed;
    if (rollback >= 0 && rollback <= LobbyRules::kAutomaticRollback) {
        rules.rollback = rollback;
        rules.delay = delay >= 0 && delay <= LobbyRules::kMostDelay ? delay : 0;
    }
    return rules;
}

// Also ends the lobby when it says no, since the reason is shown through lobby_off.
bool Opening_IsAllowed()
{
    const char *reason = nullptr;
    if (!Port_SessionCan())
        reason = "Lobbies need the game's state list (the .mem file beside the program): copy all the files of the "
                 "release.";
    else if (Port_DataFingerprintNeed() != 1)
        reason = Port_DataFingerprintText();
    else
        reason = Port_OnlineBlocked();
    if (reason)
        lobby_off(reason);
    return !reason;
}

void Opening_Begin(LobbyRole role)
{
    sLobby = Lobby();
    // 0 is the owner's own index, so an empty seat needs kNobody.
    std::ranges::fill(sLobby.owner.seated, kNobody);
    sLobbyRole = role;
    Farewell_Begin();
}

bool Opening_IsDone()
{
    return Lobby_IsOwner() ? !sLobby.owner.asksForCode || !sLobby.table.code.empty() : sLobby.guest.id != 0;
}

void Opening_Make(const LobbyWish &wish)
{
    Opening_Begin(LobbyRole::kOwner);
    const i32 port = NetIo_Open(wish.byCode ? 0 : wish.port);
    if (port < 0)
        return lobby_off(Text_Format(PortText_Line("Port %d cannot be used (another program has it?)."), wish.port));

    LobbyOwner &owner = sLobby.owner;
    owner.asksForCode = wish.byCode;
    owner.port = wish.byCode ? 0 : port;
    LobbyMember &self = owner.members[0];
    self.id = owner.lastId = 1;
    self.name = PlayerName(Port_NetNameGet());
    // The owner is counted when the members' abilities are compared, so his own must be filled in
    // too.
    self.knowsLongClashes = true;
    self.knownSeats = kLobbySeats;
    owner.seated[0] = 0;
    sLobby.table.rules = wish.rules;
    table_make();
    Expected_Begin();
    if (wish.byCode) {
        KlxDiscovery_CreatePrivacy(wish.isListed, wish.isPublicTournament);
        Match_Begin(kMatchLobby, sSock, static_cast<u16>(port), "", Port_NetNameGet(), kNetVersion);
    }
    Notes_Log("made%s, on port %d", wish.byCode ? " (a room code is asked for)" : "", port);
    log_table();
    view_update();
}

void lobby_off(std::string message)
{
    Match_Cancel(); // also when this game can't enter the lobby that it has found
    sLobbyRole = LobbyRole::kNone;
    // Clears the old message as well, so the new one is set only after this.
    sLobby = Lobby();
    sLobby.message = std::move(message);
    Farewell_Update();
    // A session that runs or is starting keeps its connection.
    if (!LobbyMatch_IsBusy())
        NetIo_Close();
    view_update();
}
