// The match of two: what its files share. Only the game thread touches it, except for what is atomic.
//
// The host is player 1 and has seat 0, the joiner seat 1. Time is counted in blanks: vertical blanks from the session's
// start, the first being 1.
#pragma once

#include "core/timing.h"
#include "net/packets.h"
#include "net/session.h"

#include <atomic>

enum NetMode : i32 { kNotChosen = -1, kOffline, kHost, kJoiner, kSpectator };
extern std::atomic<i32> sMode;
extern std::atomic<i32> sMe; // the own seat

// The session was started from the online menus: it tells the player what happens, and leads back there.
extern std::atomic<bool> sSession;

extern std::atomic<bool> sVoiceAlt; // it plays with the voices of the other language
extern std::atomic<u32> sRules;     // the rules word, see net/match/rules.h

// What the menus and the lobby choose for the next session.
inline constexpr i32 kUnset = -1, kAutomatic = -2;
struct NextSession {
    i32 window = kUnset; // how many blanks may be rolled back
    i32 delay = kUnset;
    bool isDelayAutomatic = false;

    UdpSocket socket;               // one that has already met the other player
    NetAddress otherAddress;        // of the host, whom a joiner greets there, too
    NetAddress punches[2];          // whom a waiting host opens the way for
    u16 localPort = 0;              // 0 any
    bool isRelayed = false;         // as the two met
    char rivalRegion[4] = "";       // its code, if the matchmaking service knows it
    bool hasBeenHandedOver = false; // by the lobby, and hasn't begun yet
};
extern NextSession sNext;

// Why the other side, or the lobby, has ended the session.
enum EndCode : i32 { kGoesOn, kPeerLeft, kPeerApart, kLobbyEnds };

enum class OthersData { kUnknown, kSame, kDiffer }; // the other side's game data, by their fingerprint

struct NetSession {
    bool isHandedOver; // its socket comes from the connection front
    NetAddress peer;
    PlayerName names[2];
    OptionsWord options[2];
    u32 seed;
    i32 delay;  // blanks between a pad's reading and its use
    i32 window; // the most blanks that are rolled back; 0: each side waits for the other
    bool isConnected;
    Stopwatch connectedFor;

    bool isDelayAutomatic;
    bool offersAdaptive, isAdaptive;     // the host measures the line, and both play by that
    bool requeuesRanked;                 // both can search for the next ranked match from here
    bool wantsRequeue, leavesTournament; // what the player asked for at the end
    bool isOtherVersion;
    OthersData othersData;

    // The host's word: the joiner has it from an answer or from a config, and the host knows that he has it.
    enum Terms { kNone, kFromAnswer, kFromConfig } terms;
    i32 hostDelay, hostWindow;
    bool isConfigTaken;

    // The start of the game, which both run through alone until they meet at the character select.
    bool hasArrived, haveMet;
    u32 myArrival, theirArrival;

    u32 tick;       // the blank that runs
    bool runsAgain; // after a rollback

    i32 end; // EndCode
    char endNote[160];
    ByeReason byeWhy, byeHeard;
};
extern NetSession sNet;

void Names_Show(); // from here on, the overlay has them

inline i32 Match_OtherSeat()
{
    return sMe ^ 1;
}

inline bool Match_IsPlaying()
{
    return sMode == kHost || sMode == kJoiner;
}

// Milliseconds, but never 0, which means "none" in packets.
inline u32 Match_Clock()
{
    return static_cast<u32>(Clock_Ms()) | 1;
}
