// The save record: everything that the player has reached and chosen. Its bytes are what lies on the memory card.
#pragma once

#include "battle/setup.h"
#include "core/ref.h"
#include "platform/types.h"

struct SagaRecord {
    u32 flags; // bit 0 open
    u32 episodes[3];
};

struct RankingEntry {
    i32 value;
    i32 score;
    u8 flag;
    u8 reserved[3];
};

struct CourseRecord {
    u8 cleared;
    u8 best[4];
    u8 reserved[3];
    i32 bestScore;
};

struct SurvivalRecord {
    i32 beaten;
    i32 bestScore;
    u8 best[4];
};

// How a player has trained and equipped one character.
struct CharacterRecord {
    ItemSet equipment[3];
    i32 experience;
    u16 levels;
    u16 bits;
};

// A custom character of the data center.
struct StoredCharacter {
    static constexpr i32 kEmpty = -1;

    ItemSet items;
    u32 figures;
    u16 levels;
    u16 figures2;
    i32 character;
};

struct SaveData {
    static constexpr i32 kCharacterSlots = 97;
    static constexpr i32 kStoredCharacters = 14;
    static constexpr i32 kItems = 350;
    static constexpr u32 kSecondVoices = 1; // in optFlags: voices in the disc's other language
    static constexpr u32 kVibration = 2;    // the first player's, as the next; the second one's follows
    static constexpr u32 kOwnLayout = 8;

    u32 checkHigh;
    u32 checkLow;
    u32 ballFlags;
    i32 storyLevel;
    SagaRecord sagas[9];
    u8 reserved1[0x208 - 0xA0];

    u32 ubFlags;
    i32 missionOpen;
    RankingEntry ranking[10];
    u8 simFlag;
    u8 reserved2[3];
    CourseRecord missions[100];
    SurvivalRecord survivalBest[5];
    u8 reserved3[4];
    i32 ubRank;
    CourseRecord courses[5];
    u8 reserved4[0xA08 - 0x7BC];

    u32 tourFlags;
    i32 tourClock;
    i32 tourPick;
    u8 reserved5[0xC10 - 0xA14];

    u64 charUnlock[3];
    u64 stageUnlock;
    u32 extraUnlock;
    i32 ruleDuelTime; // 60, 90, 180, 240 seconds, none
    i32 ruleCpuLevel;
    i32 ruleReferee;
    i32 ruleTransform1P;
    i32 ruleTransform2P;
    i32 ruleStageDestruction;
    u8 reserved6[0xE0C - 0xC4C];

    u32 trainCleared[3];
    u8 reserved7[0x1008 - 0xE18];
    u32 shopFlags;
    i32 shopStock;
    u8 reserved8[0x1208 - 0x1010];
    u32 dcFlags;
    u8 reserved9[0x1608 - 0x120C];

    u32 optFlags;
    i32 buttonMap[4][8];
    u8 reserved10[8];
    i32 screenType;
    i32 screenShake;
    i32 screenPosX;
    i32 screenPosY;
    i32 soundMono;
    i32 musicVolume;
    i32 effectVolume;
    u8 reserved11[0x1808 - 0x16B0];

    CharacterRecord charRecords[kCharacterSlots];
    StoredCharacter storedChars[kStoredCharacters];
    u8 itemFlags[kItems]; // bit 0 owned, bit 1 not seen yet
    u8 reserved12[2];
    i32 money;
    u8 reserved13[0x4000 - 0x302C];
};
static_assert(sizeof(SaveData) == 0x4000);
static_assert(offsetof(SaveData, ubFlags) == 0x208);
static_assert(offsetof(SaveData, missions) == 0x28C);
static_assert(offsetof(SaveData, survivalBest) == 0x73C);
static_assert(offsetof(SaveData, ubRank) == 0x77C);
static_assert(offsetof(SaveData, tourFlags) == 0xA08);
static_assert(offsetof(SaveData, charUnlock) == 0xC10);
static_assert(offsetof(SaveData, ruleDuelTime) == 0xC34);
static_assert(offsetof(SaveData, trainCleared) == 0xE0C);
static_assert(offsetof(SaveData, shopFlags) == 0x1008);
static_assert(offsetof(SaveData, optFlags) == 0x1608);
static_assert(offsetof(SaveData, screenType) == 0x1694);
static_assert(offsetof(SaveData, charRecords) == 0x1808);
static_assert(offsetof(SaveData, storedChars) == 0x2D40);
static_assert(offsetof(SaveData, itemFlags) == 0x2EC8);
static_assert(offsetof(SaveData, money) == 0x3028);

extern Ref<SaveData> gSaveData;

void Save_Init();

// A new game's record.
void Save_SetDefaults(SaveData *save);
void Save_ResetRules();

// For a record that was read: what chooses from tables gets a place in them.
void Save_Repair(SaveData *save);

void Save_AddItem(u32 item); // counted from 0
void Save_AddMoney(i32 amount);
void Save_UnlockAll(SaveData *save);
