// How a battle ended, and what is told of it afterwards.
#pragma once

#include "battle/sequence.h"
#include "core/real.h"
#include "platform/types.h"

struct BattleResult {
    // How it ended.
    static constexpr u32 kSide0Won = 1 << 0;
    static constexpr u32 kSide1Won = 1 << 1;
    static constexpr u32 kDraw = 1 << 2;
    static constexpr u32 kDecided = kSide0Won | kSide1Won | kDraw;
    static constexpr u32 kAborted = 1 << 3; // from a menu
    static constexpr u32 kReplayEnded = 1 << 4;

    // Why.
    static constexpr u32 kKo = 1 << 0;
    static constexpr u32 kTimeUp = 1 << 1;
    static constexpr u32 kRingOut = 1 << 2;
    static constexpr u32 kSide1Given = 1 << 5; // the win, when the result is finished
    static constexpr u32 kSide0Given = 1 << 6;
    static constexpr u32 kFightAgain = 1 << 15;
    static constexpr u32 kWatchAgain = 1 << 16; // fight again from the recorded input
    static constexpr u32 kInputRanOut = 1 << 18;

    u32 flags;
    u32 reason;
    i32 aborted;
    i32 reserved;
    u64 eventSummary;
    i32 knockOuts;
    i32 bestComboDamage[2]; // by team, like the next two
    i32 bestComboHits[2];
    Real teamHealth[2]; // percent
    BtlClock clock;
    i32 foundItem;
};
static_assert(sizeof(BattleResult) == 72);

void BattleResult_Clear();
void BattleResult_Set(u32 flags, u32 reason);
void BattleResult_Finish();
void BattleResult_CountFrame();

BattleResult *BattleResult_GetPtr();
u32 BattleResult_GetFlags();
u32 BattleResult_GetReason();
u64 BattleResult_GetEventSummary();

i32 BattleResult_HasWinner();
i32 BattleResult_GetWinnerSide();
i32 BattleResult_IsPlayerWin();
i32 BattleResult_IsAborted();
i32 BattleResult_IsKo();
i32 BattleResult_IsTimeUp();
i32 BattleResult_IsRingOut();
i32 BattleResult_IsInputOver();
i32 BattleResult_IsReasonBit20();
i32 BattleResult_IsWinGiven();
i32 Battle_IsRematchRequested();
i32 BattleResult_IsPerfect();        // the winner was never hurt
i32 BattleResult_HitFirst(i32 side); // the battle's first hit was this side's
