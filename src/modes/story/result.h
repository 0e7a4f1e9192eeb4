// What a chapter's battle has brought: its points, which go into the player's money, and its rewards one by one.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "menus/windows.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;
struct TexSet;

enum ResultState : i32 {
    kResultRests = 0,
    kResultBegins = 1,
    kResultCountsPoints = 2,
    kResultShowsPoints = 3,
    kResultPays = 4,
    kResultHasPaid = 5,
    kResultLeaves = 51,
    kResultShowsReward = 52,
    kResultRewardComes = 53,
    kResultRewardStays = 54,
    kResultClosesRewards = 55,
    kResultRewardsGo = 56,
    kResultEnds = 57,
};

enum ResultSound : i32 {
    kJingleNone = 0,
    kJingleBegins,
    kJinglePlays,
    kJingleIsOver,
};

struct HistResultWork {
    static constexpr u32 kInputBegun = 0x04;
    static constexpr u32 kJingleStarted = 0x08;
    static constexpr u32 kLost = 0x20;
    static constexpr u32 kClosing = 0x40;

    Ref<u8> sprites;
    Ref<u8> sagaData;
    Ref<u8> sheet;
    FlashPlayer player;
    Ref<const TexSet> background;
    Ref<TexRecord> textures[11];
    u32 flags;
    i32 leaveCountdown;
    i32 state;
    i32 pointsShown;
    i32 points;
    i32 jingle;
    Real lines[4];
    GetWinList rewards;
};
extern Ref<HistResultWork> gHistResult;

// 0 for a lost battle, 2 when it was the saga's last chapter, for the first time; 1 otherwise.
i32 HistResult_Run(i32 member);
void HistResult_Init(i32 member);
void HistResult_Term();

// Grants what the chapter's script has promised and the player doesn't have yet.
void HistResult_BuildRewards();
void HistResult_UpdateState();
void HistResult_Input(i32 *result);
void HistResult_Draw();
