// The lobby's record. Only the game thread touches it; screens get copies, and leave requests.
#pragma once

#include "core/timing.h"
#include "net/lobby/bracket.h"
#include "net/match/match.h"

#include <deque>
#include <vector>

enum class LobbyRole : i32 { kNone, kOwner, kGuest };
extern std::atomic<LobbyRole> sLobbyRole;

// Seats 0 and 1 are the next match's players'. The others watch, or wait for their turn in a tournament.
struct LobbySeat {
    u32 member = 0; // id, 0: nobody's
    bool isReady = false;
    PlayerName name;
};

struct LobbyRules {
    static constexpr i32 kModes = 5, kTimes = 5, kUsualTime = 3, kAutomaticRollback = 10, kMostDelay = 7;
    static constexpr i32 kSlowest = 100, kFastest = 150; // percent

    i32 mode = 0;                      // single battle, team battle, and DP battles with 10, 15 and 20 points
    i32 time = kUsualTime;             // 60, 90, 180 and 240 seconds, and no limit
    i32 speed = 114;                   // percent
    i32 rollback = kAutomaticRollback; // blanks
    i32 delay = 0;                     // blanks + 1, 0: automatic
    bool isTournament = false;
    i32 capacity = kLobbyEntrants; // a tournament's players; two more may watch
};

// The choice that lies so many steps further, forwards or back. Behind the last comes the first.
inline i32 Rules_InRing(i32 choice, i32 steps, i32 count)
{
    return (choice + steps % count + count) % count;
}

struct LobbyLine {
    PlayerName name; // empty for notes
    std::string text;
};

// What all see alike: the owner makes it, and the members read it from his packets.
struct LobbyTable {
    u32 owner = 0; // id
    i32 places = StatePacket::kFirstSeats;
    LobbySeat seats[kLobbySeats];
    LobbyRules rules;
    bool hasLongClashes = false; // of beams; in the running match, or else in the next one
    bool isMatchOn = false;
    u32 match = 0; // the newest one's number
    std::string note;
    u32 noteNumber = 0;
    std::string code; // of the room; "" when the lobby is found by its address
    Bracket bracket;
};

enum class LobbyResult : u32 { kNone, kFirstWon, kSecondWon, kNobodyWon };

// The seats that older releases know: those from before tournaments, and those with smaller ones.
inline constexpr i32 kFewSeats = StatePacket::kFirstSeats, kManySeats = 22;

// A member as the owner knows him.
struct LobbyMember {
    u32 id = 0;                          // 0: the record is free
    NetAddress address, publicAddress;   // where the owner sees him, and where he says that others do
    std::vector<NetAddress> greetedFrom; // he speaks from the one where the first answer has reached him
    PlayerName name;
    u32 nonce = 0;
    RejoinToken token = {}; // that he greeted with
    bool knowsLongClashes = false;
    i32 knownSeats = kFewSeats; // by his release
    bool isReady = false;
    bool wasExpected = false; // the matchmaking service had told of him
    bool hasSpoken = false;   // since he joined: the owner's answer has reached him
    u32 lastChat = 0;
    Stopwatch heard, joined;

    // What he said last about matches.
    u32 lastGo = 0, match = 0;
    bool isConnected = false;
    u32 resultMatch = 0;
    LobbyResult result = LobbyResult::kNone;

    bool tookPart = false; // in the running match
    Stopwatch sentGo;
    i32 tokenNotices = 0; // still to be sent
};

inline constexpr i32 kNobody = -1;

// Who loses the connection during a tournament may come back to his place.
struct LobbyEntrant {
    struct Held {
        Stopwatch since;
        i32 seat;
    };
    std::optional<std::array<u8, 16>> token; // as long as he needs one
    std::optional<Held> held;
};

struct LobbyOwner {
    LobbyMember members[kLobbySeats]; // the first is the owner himself
    i32 seated[kLobbySeats];          // the member in each seat, or kNobody
    u32 lastId = 0, chatNumber = 0;
    i32 port = 0; // where it is found without a code
    bool asksForCode = false, isClosing = false;
    bool wantsLongClashes = false;

    u32 stateNumber = 0;
    bool isStateDue = false;
    Stopwatch sentState;
    Repeat refusals, versionNotes; // in the log, and for the members

    i32 players[2] = {kNobody, kNobody},
        watchers[2] = {kNobody, kNobody}; // of the running match; all watch a usual one
    bool allKnowTournaments = false;      // as it began
    Stopwatch matchAge;
    bool haveMet = false;       // its players
    Stopwatch sinceBothTold;    // or neither has, who won it
    bool isMatchEnding = false; // but the own session still runs
    std::string whyOver;        // the note that says why the running match ends, if one does

    LobbyEntrant entrants[kLobbyEntrants];      // in the order of the bracket's
    i32 disagreements[kLobbyEntrants - 1] = {}; // of its players, in each match
};

// This game as a member.
struct LobbyGuest {
    u32 id = 0; // 0 until the owner has let it in
    u32 nonce = 0;
    NetAddress owner;
    bool hasLeft = false;
    std::string closedBecause; // "" while the lobby is open
    u32 lastState = 0, lastBracket = 0;
    Stopwatch heard;
    Repeat alive;
    std::optional<bool> readyWish; // until the owner knows
    u32 chatNumber = 0, lastChat = 0;

    u32 lastGo = 0, match = 0, lastOver = 0; // matches; the second is the one it is in, 0 none
    u32 retried = 0;                         // the match that it began to watch anew
    u32 rival = 0;                           // id, if he is a member, too
    NetAddress rivalAddress;
    Stopwatch goAge;
    bool isRouted = false; // their packets go through the owner
};

// The newest match's battle, as this game itself sees it.
struct LobbyBattle {
    u32 match = 0;
    bool hasRun = false;
    LobbyResult candidate = LobbyResult::kNone; // a correction of the past may still change it
    Stopwatch since;
    LobbyResult settled = LobbyResult::kNone;
};

struct Lobby {
    LobbyTable table;
    LobbyOwner owner;
    LobbyGuest guest;
    LobbyBattle battle;
    std::deque<LobbyLine> chat, news;
    i32 newsTotal = 0;
    std::string message; // why there is none any more, until the player has read it
};
extern Lobby sLobby;

inline bool Lobby_IsOwner()
{
    return sLobbyRole == LobbyRole::kOwner;
}

inline bool Lobby_IsGuest()
{
    return sLobbyRole == LobbyRole::kGuest;
}
