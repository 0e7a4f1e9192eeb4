// The recorded input of the last battle. Together with its setup, that is a replay.
#pragma once

#include "battle/setup.h"
#include "platform/types.h"

// A stored format.
struct BattleReplaySide {
    static constexpr i32 kFrames = 9000;

    u8 sticks[kFrames][2]; // x, y; 0x7F is the centre
    u32 buttons[kFrames];
    i32 frameCount;
    i32 position; // of the playback
};
static_assert(sizeof(BattleReplaySide) == 54008);

struct BattleReplayData {
    // Of dataFlags.
    static constexpr u32 kInputEnded = 1;                  // no room for more, or nothing left to play
    static constexpr u32 kZCounter2 = 2, kBombardment = 4; // techniques that were on

    BattleSetup setup;
    BattleReplaySide sides[2];
    u32 dataFlags;

    // Of the running program.
    i32 playback;
    i32 loaded;
    u32 reserved;
};
static_assert(sizeof(BattleReplayData) == 109480);

extern BattleReplayData gBattleReplay;

BattleReplaySide *BattleReplay_GetData();

// With every finished setup a new recording begins.
void BattleReplay_Begin(const BattleSetup *setup);

// For saving it. The size may be left out.
const void *BattleReplay_GetBuffer(i32 *size);

// Replaces the battle setup, too. Returns 0, and changes nothing, when this is no replay that could be played.
i32 BattleReplay_Load(const void *image, i32 size);
void BattleReplay_SetActive(i32 on);
i32 BattleReplay_IsActive();
i32 BattleReplay_IsLoaded();
i32 BattleReplay_TestDataFlag();
void BattleReplay_ClearDataFlag();
