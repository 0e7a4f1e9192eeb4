// The battle setup: everything that the menus decide before a battle. It is also the head of every replay, so its
// layout is a stored format.
#pragma once

#include "core/real.h"
#include "sys/ref.h"
#include "sys/types.h"

// Eight item values: record index + 1, 0 for an empty slot.
struct ItemSet {
    u16 items[8];
};
static_assert(sizeof(ItemSet) == 16);

struct BattleSetupMember {
    i32 character;
    i32 costume;
    i32 alternateForm;
    i32 cpuLevel;
    Real startHealth;
    ItemSet items;
    i32 statBonuses[8];
    i32 aiType;
    u32 abilities[4];
    Ref<u8> facePicture;
    Ref<u8> firstFaceBuffer;
    Ref<u8> secondFaceBuffer;
};
static_assert(sizeof(BattleSetupMember) == 100);

struct BattleSide {
    static constexpr i32 kHuman = 0;
    static constexpr i32 kCpu = 2;

    i32 memberCount;
    BattleSetupMember members[5];
    i32 activeMember;
    i32 changePermission;
    i32 switchOption;
    i32 pad;
    i32 control;
    u32 reserved;
    u64 usableCharacters[8];
    i32 startCharacter, startCostume, startAlternateForm;
    i32 character, costume, alternateForm;
    i32 objectId;
    i32 modelSlot;
};
static_assert(sizeof(BattleSide) == 624);

struct BattleSetup {
    char magic[4];
    u32 version;
    i32 mode;
    i32 music;
    i32 timeLimit;
    i32 announcer;
    i32 stageChange;
    i32 startStage;
    i32 hiddenBall;
    i32 splitScreen;
    i32 stage;
    i32 optionsSet;
    i32 cameraTypes[2];
    i32 screenShakes[2];
    i32 extraOption;
    u8 reserved[120];
    i32 storyScript;
    BattleSide sides[2];
    i32 finished;
    u32 reserved2;
};
static_assert(sizeof(BattleSetup) == 1448);

void BattleSetup_Clear();
void BattleSetup_SetScript(i32 script);
void BattleSetup_SetRule(i32 split, i32 mode, i32 music, i32 timeLimit, i32 announcer, i32 stage, i32 stageChange);
void BattleSetup_SetSide(i32 side, i32 control, i32 pad, i32 memberCount, i32 changePermission, i32 switchOption,
                         i32 activeMember, const u64 *usableCharacters);
void BattleSetup_SetMember(i32 side, i32 index, i32 character, i32 costume, i32 alternateForm, i32 cpuLevel,
                           Real startHealth, const ItemSet *items);
void BattleSetup_Finish();

BattleSetupMember *BattleSide_GetMember(i32 side, i32 index);
i32 BattleSide_GetMemberCount(i32 side);
i32 BattleSide_GetMemberChara(i32 side, i32 index);
