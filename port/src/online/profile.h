// What the online service knows of the player: his nickname, his season in ranked play and the leaderboard.
#pragma once

#include "platform/types.h"

enum NicknameState : i32 {
    kNicknameUnknown,
    kNicknameReady,
    kNicknameRequired,
    kNicknameDisabled,
    kNicknameSubmitting,
    kNicknameTaken,
    kNicknameInvalid,
    kNicknameError,
    kNicknameOptional,
};

// A NicknameState. View also writes the confirmed name, of 20 bytes.
void Port_OnlineNicknameBegin(); // asks afresh
i32 Port_OnlineNicknameView(char *name);
i32 Port_OnlineNicknameSubmit(const char *name); // 0 when another answer is awaited

i32 Port_OnlinePresence(i32 isHere); // how many are online, below 0 until that is known

struct RankedEntry {
    char name[64];
    i32 rating;
    i32 wins, losses;
    i32 zephraBalls;
};
static_assert(sizeof(RankedEntry) == 80);

struct RankedView {
    static constexpr i32 kRows = 5;

    i32 state; // 0 not known yet, 1 open, -1 unavailable
    i32 rating;
    i32 wins, losses;
    i32 pageEntries, page, pages;
    i32 boardState; // as `state`
    char season[40];
    char updatedAt[40];
    RankedEntry pageRows[kRows];
    i32 streakScoring;
    i32 streakWins, streakPoints;
    i32 monthlyReset;
    i32 zephraBalls; // 0 to 7
    i32 collectionPosition;
    char nextResetAt[40];
    i32 forfeitPenalty;
};
static_assert(sizeof(RankedView) == 580);

void Port_RankedView(RankedView *out);
void Port_RankedRefresh(i32 withStatus);
void Port_RankedPage(i32 step);             // 0 the first page
i32 Port_RankedTopTen(RankedEntry out[10]); // how many; below 0 while there is no list
void Port_RankedSearch(i32 isRanked);       // the next search
