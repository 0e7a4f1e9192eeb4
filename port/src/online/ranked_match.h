// Ranked play and the online service watch the matches that it arranged.
#pragma once

#include "platform/types.h"

struct TtRoom;

i32 Port_RankedRivalPoints(const char *name);  // below 0 when they aren't known
void Port_RankedDisconnected(i32 isRivalLost); // the session ends

// Once a blank. Only what happened up to the confirmed blank can't change any more.
void Port_OnlineDuelObserve(i32 state, i32 result, u32 blank, u32 confirmed, i32 isSkipped, u32 seed,
                            const char *firstName, const char *secondName);
void Port_OnlineTagObserve(const TtRoom *room, const char *descriptor, i32 state, i32 result); // of teams
void Port_RankedObserveRock(i32 state, i32 rockEvent, u32 blank, u32 confirmed);
void Port_RankedObserve(i32 state, i32 result, u32 blank, u32 confirmed, i32 runsAgain, i32 quitter); // a seat or -1
i32 Port_RankedPauseAbortPad(); // who gave the last battle up in its pause menu, -1 nobody

// What a match was worth, once the service has taken its report.
enum RankedResult : i32 { kRankedRefused = -1, kRankedUnknown, kRankedReported, kRankedApplied, kRankedUnderReview };
i32 Port_RankedResult(i32 *total, i32 *change);
i32 Port_RankedTakeSettlement(i32 *total, i32 *change); // of an earlier match: 1 one, 2 one that is under review
