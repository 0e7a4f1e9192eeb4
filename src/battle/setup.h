// The battle setup: everything that the menus decide before a battle. It is also the head of every replay, so its
// layout is a stored format.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"

enum BattleMode : i32 {
    kModeFree,
    kModeStory, // with a script
    kModeRanking,
    kModePool, // side 1 sends in one after the other
    kModeTournament,
    kModeLesson,
    kModeTraining,
    kModeDemo,
    kModeMission,
    kModeMissionWatched, // becomes training when the setup is finished
};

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

constexpr i32 kBattleTimeLimits = 8; // the first is none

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

// The menus fill the setup in this order: Battle_ClearWork, the rule, each side and its members, the pool if the mode
// has one, and last a finish. Sides 2 to 9 exist only in a tag battle of that size.
void BattleSetup_Clear();
i32 BattleSetup_IsValid(const BattleSetup *setup); // of this version
void BattleSetup_SetRule(i32 split, i32 mode, i32 music, i32 timeLimit, i32 announcer, i32 stage, i32 stageChange);

// Without a mask the side uses what the player has unlocked.
void BattleSetup_SetSide(i32 side, i32 control, i32 pad, i32 memberCount, i32 changePermission, i32 switchOption,
                         i32 activeMember, const u64 *usableCharacters);
void BattleSetup_InitCharaBits(u64 *bits, const u64 *source);
void BattleSetup_SetMember(i32 side, i32 index, i32 character, i32 costume, i32 alternateForm, i32 cpuLevel,
                           Real startHealth, const ItemSet *items);

// Eight ids, counted from 0; -1 for an empty slot.
void BattleSetup_SetMemberByItemIds(i32 side, i32 index, i32 character, i32 costume, i32 alternateForm, i32 cpuLevel,
                                    Real startHealth, const i32 *itemIds);
void BattleSetup_SetPoolMember(i32 poolCount, i32 index, i32 character, i32 costume, i32 alternateForm, i32 cpuLevel,
                               Real startHealth, const ItemSet *items);
void BattleSetup_SetScript(i32 script);
void BattleSetup_SetOptions(i32 camera0, i32 camera1, i32 shake0, i32 shake1);
void BattleSetup_SetExtraOption(i32 value);
void BattleSetup_DefaultOptions();
void BattleSetup_FixForMode();
void BattleSetup_Finish();
void BattleSetup_FinishEx(i32 wideBonus); // humans, too, may have more than 20 of a bonus

i32 Battle_GetMode();
i32 Battle_GetBgm();
i32 Battle_GetTimeLimit(); // in seconds
i32 Battle_IsTimeLimitOff();
i32 Battle_GetAnnouncer();
i32 Battle_AllowsStageChange(); // a finishing technique may change the stage
i32 Battle_GetStartStage();
i32 Battle_GetStage();
void Battle_SetStage(i32 stage);
i32 Battle_IsStageChanged();
void Battle_ResetStage();
i32 Battle_GetScript(); // -1 for none
i32 Battle_GetExtraOption();
i32 Battle_IsSplitScreen();
i32 Battle_GetHumanSide(); // the first one's, -1 for none

BattleSide *BattleSide_Get(i32 side);
i32 BattleSide_GetCameraType(i32 side);
i32 BattleSide_IsShakeOff(i32 side);
i32 BattleSide_GetActiveMember(i32 side); // who begins
i32 BattleSide_GetMemberCount(i32 side);
BattleSetupMember *BattleSide_GetMember(i32 side, i32 index);
i32 BattleSide_GetMemberChara(i32 side, i32 index);
i32 BattleSide_GetMemberCostume(i32 side, i32 index);
i32 BattleSide_GetMemberVariant(i32 side, i32 index);
void BattleSide_SetMemberItems(i32 side, i32 index, const ItemSet *items);

// What the side's fighter began as, and what he is now.
i32 BattleSide_GetStartChara(i32 side);
i32 BattleSide_GetStartCostume(i32 side);
i32 BattleSide_GetStartVariant(i32 side);
i32 BattleSide_GetChara(i32 side);
void BattleSide_SetChara(i32 side, i32 character);
void BattleSide_SetForm(i32 side, i32 character, i32 costume, i32 alternateForm);
i32 BattleSide_IsCharaChanged(i32 side);
i32 BattleSide_IsFormChanged(i32 side);
void BattleSide_ResetChara(i32 side);

i32 BattleSide_GetObjId(i32 side);
void BattleSide_SetObjId(i32 side, i32 id);
i32 BattleSide_GetModelSlot(i32 side);
void BattleSide_SetModelSlot(i32 side, i32 slot);
i32 BattleSide_GetPad(i32 side);
i32 BattleSide_GetControl(i32 side);
i32 BattleSide_IsCpu(i32 side);
i32 BattleSide_GetChangePermission(i32 side);
i32 BattleSide_GetSwitchOption(i32 side);
i32 BattleSide_IsCharaUsable(i32 side, i32 character);

// A member's record from its character and items.
void BtlMember_Init(BattleSetupMember *member, i32 character, i32 costume, i32 alternateForm, i32 cpuLevel,
                    Real startHealth, const ItemSet *items);
void BtlMember_ApplyItems(BattleSetupMember *member);
void BtlMember_ClampBonus(BattleSetupMember *member, i32 wide);
