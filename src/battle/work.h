// The one record of the running battle.
#pragma once

#include "battle/events.h"
#include "battle/result.h"
#include "battle/setup.h"
#include "platform/types.h"

// Whom side 1 sends in one after the other.
struct BattlePool {
    static constexpr i32 kMembers = 50;

    i32 index; // now fighting
    i32 count;
    BattleSetupMember members[kMembers];
};

struct BattleWork {
    static constexpr u64 kPaused = 1 << 8;
    static constexpr u64 kOutsideFight = 1 << 9; // intro, ready, end, interrupts of the story
    static constexpr u64 kReadyDone = 1 << 10;   // and the fight not begun yet
    static constexpr u64 kLoadsFighter = 1 << 11;
    static constexpr u64 kLoadsObject = 1 << 12;
    static constexpr u64 kSwapsStage = 1 << 13;
    static constexpr u64 kMenuShown = 1 << 14; // fighters get no input
    static constexpr u64 kRestart = 1 << 15;
    static constexpr u64 kShowsAllFighters = 1 << 21;    // also one who stands in front of the camera
    static constexpr u64 kHidesScrolling = u64{1} << 55; // textures of the stage
    static constexpr u64 kNoGlareOrFog = u64{1} << 58;

    BattleSetup setup;
    BattlePool pool;
    BattleResult result;
    BtlEventWork events;
    u64 flags;
    i32 running; // Battle_Main runs a battle
    u32 reserved;
};
static_assert(sizeof(BattleWork) == 6656);

extern BattleWork gBattleWork;

BattleWork *Battle_GetWork();
BattleSetup *Battle_GetSetup();
BattlePool *Battle_GetPool();
BattleResult *Battle_GetResult();
BtlEventWork *Battle_GetEventWork();

void Battle_ClearWork();
void Battle_ResetWork(); // for a restart
void Battle_UpdateWork();

i32 Battle_Load();
i32 Battle_Unload();
