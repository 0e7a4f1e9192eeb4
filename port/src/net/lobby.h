// The lobby as screens see it: requests go into a queue, and a copy of its state comes back.
#pragma once

#include "platform/types.h"

constexpr i32 kLobbySeats = 34, kLobbyEntrants = 32, kLobbyChatLines = 32, kLobbyNewsLines = 6;

struct LobbyMatch {
    i32 sides[2]; // entrants, -1 unknown, -2 none: the other goes on
    i32 winner;
    i32 result;
};

struct LobbyView {
    enum State : i32 { kNothing, kOpening, kOpen, kEnded }; // opening or joining
    enum Tournament : i32 { kNone, kRuns, kOver };

    i32 state;
    i32 isOwner;
    i32 seat; // own, or -1
    i32 places;
    i32 isMatchOn;
    i32 isSessionOn;
    char code[8];
    i32 port;
    i32 isTaken[kLobbySeats], isSeatReady[kLobbySeats], isOwnersSeat[kLobbySeats];
    char names[kLobbySeats][20];
    i32 mode, time, speed, rollback, delay; // the rules
    char note[128];
    i32 noteNumber;
    char message[256]; // why it ended
    i32 chatCount;
    char chatNames[kLobbyChatLines][20];
    char chatTexts[kLobbyChatLines][164];
    i32 newsCount, newsTotal;
    char newsNames[kLobbyNewsLines][20];
    char newsTexts[kLobbyNewsLines][164];
    i32 isTournament, tournamentState, tournamentNumber, bracketSize, entrantCount;
    char entrants[kLobbyEntrants][20];
    i32 isOut[kLobbyEntrants], secondsLeft[kLobbyEntrants];
    i32 entrant; // own, or -1
    i32 bracket[kLobbyEntrants];
    LobbyMatch matches[kLobbyEntrants - 1];
    i32 nextMatch, currentMatch, champion, undecidedMatch; // -1 for none
    i32 readyCount, playerPlaces, playersPresent;
    i32 hasLongClashes;
};
static_assert(sizeof(LobbyView) == 10112);

// What players do, with up to two numbers. Members can only leave, and say whether they are ready.
enum LobbyAction : i32 {
    kLobbyStart = 1,
    kLobbyBack, // from the match, with everybody
    kLobbyLeave,
    kLobbyRemove,     // who sits in the seat
    kLobbyMove,       // from a seat to another, whose member comes here
    kLobbyChangeRule, // a LobbyRule, by 1 or -1
    kLobbyReady,      // 1 or 0
    kLobbyDismiss,    // the message why the lobby ended
    kLobbyDraw,
    kLobbyCallOff,
    kLobbyChooseWinner, // of the undecided match: side 0 or 1
};
enum LobbyRule : i32 {
    kRuleMode,
    kRuleTime,
    kRuleSpeed,
    kRuleRollback,
    kRuleDelay,
    kRuleTournament,
    kRuleCapacity,
    kRuleLongClashes,
};

i32 Lobby_Active();                 // this game owns a lobby or is in one
i32 Port_LobbyView(LobbyView *out); // 0 when there is nothing to show
void Port_LobbyDo(i32 action, i32 first, i32 second);
i32 Port_LobbyRelayed(); // the match's packets go through the relay
void Port_LobbySay(const char *text);
void Port_LobbyReviewFixture(i32 number); // a lobby to look at, for tests

// Opens a lobby, by its room's code or at a port of its own; a delay of 0 is automatic. And joins one by its address.
void Port_LobbyCreateAccess(i32 byCode, i32 port, i32 battle, i32 time, i32 speed, i32 rollback, i32 delayPlusOne,
                            i32 isOpenRoom, i32 isTournament);
void Port_LobbyCreate(i32 byCode, i32 port, i32 battle, i32 time, i32 speed, i32 rollback, i32 delayPlusOne);
void Port_LobbyJoin(const char *host, i32 port);

// A search for a rival, or for the lobby with a code. Starting returns the search's state. One that has failed stays so
// until the next begins or it is cancelled.
enum LobbySearch : i32 {
    kSearchUnreachable = -4,
    kSearchRefused = -3, // Port_LobbyError says why
    kSearchOtherVersion = -2,
    kSearchNotStarted = -1, // the port or the address can't be used
    kSearchIdle = 0,
    kSearchConnecting = 1,
    kSearchConnected = 2,
    kSearchSearching = 3,
    kSearchInLobby = 5,
};
i32 Port_LobbyStart(i32 isHost, const char *address, i32 port); // a host needs no address
i32 Port_LobbyStartCode(i32 isHost, const char *code);          // a host gets one
i32 Port_LobbyStartQuick(i32 queue);
void Port_LobbyQuickRules(i32 queue); // before that, for the usual match of the queue
i32 Port_LobbySpectate(const char *address, i32 port);
i32 Port_LobbySpectateCode(const char *code);
i32 Port_LobbySpectateWaiting(); // the host's match hasn't begun yet
void Port_LobbyQuickArea(const char *area);
i32 Port_LobbyPoll(); // goes on with it
void Port_LobbyLaunch();
void Port_LobbyCancel();
const char *Port_LobbyError();
const char *Port_LobbyCode();        // "" until there is one
const char *Port_LobbyRivalRegion(); // "" until it is known
const char *Port_LobbyRegionName(const char *code);
const char *Port_LobbyQuickRefusal(); // why this game's data are none for quick matches, or null
i32 Port_LobbyOther();                // somebody with another version tried to join
i32 Port_LobbyWiden();                // seconds until the search looks everywhere

// Training while a search goes on.
void Port_LobbyBackground(i32 on);
i32 Port_LobbyInBackground();

// What the matchmaking service tells: this build's release, the oldest that it serves and the newest; and who waits.
// Any thread may ask.
i32 Port_LobbyRelease(i32 *minimum, i32 *latest);
void Port_LobbyHelloAsk();
void Port_LobbyQueuesAsk();
i32 Port_LobbyQueueWaiting(i32 queue); // below 0 until it is known

struct RoomDirectory {
    static constexpr i32 kMaxRooms = 40;
    struct Room {
        char code[7];
        char name[20];
        i32 kind; // 0 duel, 1 tournament, 2 tag team
        i32 occupancy, capacity;
    };
    i32 status; // 0 on its way, 1 there, -1 failed
    i32 count;
    Room rooms[kMaxRooms];
};
void Port_LobbyDirectory(RoomDirectory *out);

const char *Port_OnlineBlocked(); // why nobody may go online, or null; any thread may ask
