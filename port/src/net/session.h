// The online session of two players, as the rest of the port sees it.
#pragma once

#include "core/above.h"

struct PadRecord;

// Time spent waiting for the other player since the frame statistics last cleared it.
extern u64 gPortNetWaitNs;

void Port_LobbyAuto();

// A session that the environment asks for begins with the first vertical blank. Only the game thread may call these.
void Port_NetChoose();
void Port_NetBeginTick(u32 blank);

i32 Port_NetActive();
i32 Port_NetWarp();
i32 Port_NetResim();
u32 Port_NetTick();            // the number of the session's current blank
i32 Port_NetLongBeamClash();   // by the session's rules
i32 Port_RankedActive();       // a ranked match runs
u32 Port_RankedRockSeed();     // of the rock that its stage hides, 0 for none
i32 Port_NetVoiceAlt();        // the session plays with the voices of the other language
i32 Port_NetItemsRestricted(); // by the session's rules

// Each side's own options. Returns 0 when no session knows them.
i32 Port_NetSideOptions(i32 cameraTypes[2], i32 screenShakes[2]);
i32 Port_NetSpecSkip();
i32 Port_NetSpeedMilli();
void Port_NetRules(i32 *kind, i32 *variant, i32 *timeLimit);
u32 Port_NetSeed();
i32 Port_NetLobbyOwnerSide();

// The player's name, "Player" until he has one; and the next session's rules.
const char *Port_NetNameGet();
void Port_NetNameSet(const char *name);
i32 Port_NetNameSave(const char *name); // 0 when that was not possible
i32 Port_NetSpeedStandard();            // percent
void Port_NetSpeedSet(i32 percent);
void Port_NetRulesSet(i32 kind, i32 variant, i32 timeLimit);

// In blanks. -1 is as usual, which for a joiner means as the host, and -2 automatic.
void Port_NetOptions(i32 rollback, i32 delay);
void Port_NetAutomaticOptions();
i32 Port_NetOwnCamera();          // the camera type of the player's own options
const char *Port_NetLanAddress(); // "" without a network
i32 Port_NetSessionsEnded();      // so far
i32 Port_NetTakeRankedRequeue();  // what the player asked for at the end of the last one
i32 Port_NetTakeTournamentExit();

// The menu after an online match.
i32 Port_NetTournamentResult(); // its owner decides what comes next
i32 Port_NetRankedRequeueSupported();
i32 Port_NetRequestRankedRequeue();
void Port_NetRequestTournamentExit();

i32 Port_LobbyWantsScreen(); // a lobby is open and no match runs
i32 Port_NetFixedStart();    // an online session needs the same start on both sides: no screen may be skipped
[[noreturn]] void Port_NetLeave();
void Port_NetArrived();
i32 Port_NetView(); // the side that is watched here, -1 none
i32 Port_NetMe();
i32 Port_HudSwap(); // 1 when the display shows side 1 at the left
void Port_NetInput(i32 port, PadRecord *out);

// Any thread may ask these.
i32 Port_NetSpectating();
i32 Port_NetSpecView(); // 0 and 1 a player's, 2 both
void Port_NetSpecViewSet(i32 view);
void Port_NetSpecLeave();
const char *Port_NetName(i32 side); // empty without a session
i32 Port_NetWatchers();             // how many watch
const char *Port_NetWatcher(i32 index);

i32 PortSpectator_ConsumesInput();
u32 PortSpectator_FilterButtons(u32 buttons);

// A session within the running program. It begins at the vertical blank after the request, where the game starts over;
// Port_SessionReturn goes back there.
void Port_SessionPoll(); // once a vertical blank
i32 Port_SessionCan();
i32 Port_SessionAsked();
void Port_SessionRequest(i32 role, const char *address, i32 port);
[[noreturn]] void Port_SessionReturn();
void Port_NetSessionBegin(i32 role, const char *address, i32 port);
void Port_NetSessionEnd();

// Set when the player's own game is back: the overlay closes its window and clears it.
extern i32 gPortNetWindowClose;

// How the connection does. Both return 0 when there is nothing to tell.
struct PortNetStats {
    i32 ping;                      // milliseconds, below 0 until it is known
    i32 rollbacks, rollbackLength; // in the last second; the length in tenths of a blank
    i32 waits, waitedMs;
    i32 window; // the most blanks that are rolled back, below 1 none
    i32 delay, isDelayAutomatic;
    i32 stall; // 0 none, 1 the other game is behind, 2 nothing arrived
    i32 desyncAt;
};
struct NetTimingQuality {
    i32 medianPing, highPing; // nine of ten are below the latter; -1 when nothing was answered
    i32 missed, sent;
};
struct NetSpecStatus {
    i32 catchUp;  // percent, while it runs without picture; else -1
    i32 isAtEnd;  // of what has come: it waits
    i32 desyncAt; // the first blank that differed from the host's, 0 none
};
i32 Port_NetSpecStatus(NetSpecStatus *out);
i32 Port_NetStats(PortNetStats *out);
i32 Port_NetTimingStats(NetTimingQuality *out);

// Runs the request-signing self-test; its result becomes the exit code.
i32 Match_SignTest();
