// One battle from its setup to its result.
#pragma once

#include "battle/setup.h"
#include "sys/types.h"

struct BattleResult {
    u32 flags;
    u32 reason;
    i32 aborted;
    i32 reserved;
    u64 eventSummary;
    i32 knockOuts;
    i32 bestComboDamage[2];
    i32 bestComboHits[2];
    Real teamHealth[2];
    u32 clock[4];
    i32 foundItem;
};
static_assert(sizeof(BattleResult) == 72);

// Events are numbered 0 to 127; event n is bit n mod 64 of word n / 64.
struct BtlEventSet {
    u64 pending[2];
    u64 current[2];
    u64 accumulated[2];
};

struct BtlEventWork {
    i32 script;
    i32 scriptHandle;
    BtlEventSet sides[2];
    i32 interruptRequest;
    i32 wait;
};
static_assert(sizeof(BtlEventWork) == 112);

struct BattleWork {
    static constexpr u64 kPaused = 1 << 8;
    static constexpr u64 kSwapsStage = 1 << 13;

    BattleSetup setup;
    i32 poolIndex;
    i32 poolCount;
    BattleSetupMember pool[50];
    BattleResult result;
    BtlEventWork events;
    u64 flags;
    i32 running;
    u32 reserved;
};
static_assert(sizeof(BattleWork) == 6656);

extern BattleWork gBattleWork;

i32 Battle_Main(i32 unused);
void Battle_ClearWork();
BattleWork *Battle_GetWork();
BattleSetup *Battle_GetSetup();
BattleResult *Battle_GetResult();
i32 Battle_GetMode();
i32 Battle_IsSplitScreen();

u32 BattleResult_GetFlags();
u32 BattleResult_GetReason();

i32 BattleReplay_Load(const void *data, i32 length);

// The last battle's image, which begins with its setup. The size may be left out.
const void *BattleReplay_GetBuffer(i32 *size);
i32 BtlGame_IsReplay();
