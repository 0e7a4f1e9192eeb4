// Duel mode: a free battle, alone, with a friend or between two computers. Its menu chooses the kind of battle and
// keeps the rules.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;
struct TexSet;
struct TextTable;

enum DuelPlate : i32 {
    kDuelAgainstComputer = 0,
    kDuelAgainstPlayer = 1,
    kDuelComputers = 2,
    kDuelSettings = 3,
};
constexpr i32 kDuelPlates = 4;

enum DuelKind : i32 {
    kDuelSingle = 0,
    kDuelTeams = 1,
    kDuelPoints = 2,
    kDuelTagTeam = 3, // only in the menu: the port's own battles
};

enum DuelSetting : i32 {
    kDuelTime = 0,
    kDuelCpuLevel = 1,
    kDuelReferee = 2,
    kDuelTransformation = 3, // each side has its own
    kDuelStageDestruction = 4,
    kDuelDefaults = 5,
};
constexpr i32 kDuelSettingRows = 6;

enum DuelLevel : i32 {
    kDuelLevelPlates = 0,
    kDuelLevelKinds = 1,
    kDuelLevelPoints = 2,
    kDuelLevelSettings = 3,
    kDuelLevelValues = 4,
};

enum DuelStart : i32 {
    kDuelStartNone = 0,
    kDuelStartSpeak = 1,
    kDuelStartWait = 2,
    kDuelStartLeave = 3,
};

enum DuelReset : i32 {
    kDuelResetNone = 0,
    kDuelResetOpen = 1,
    kDuelResetAsk = 2,
    kDuelResetClose = 3,
    kDuelResetWait = 4,
};

struct DuelMenuWork {
    static constexpr u32 kInputBegun = 0x04;
    static constexpr u32 kGreeted = 0x08;
    static constexpr u32 kOnePad = 0x10;
    static constexpr i32 kSmoke = 6;

    Ref<u8> sprites;
    Ref<const TextTable> messages;
    Ref<const u8> lipTable;
    Ref<const TextTable> settingMessages;
    FlashPlayer player;
    Ref<const TexSet> background;
    Ref<TexRecord> textures[49];
    Ref<const TexSet> valuePage;
    u32 flags;
    i32 plate;
    i32 kind;
    i32 points;
    i32 setting;
    i32 editedSetting;
    i32 leaveCountdown;
    i32 level;
    i32 line; // -1 before the first
    i32 idleFrames;
    i32 rule; // which of the save's rules is edited
    i32 side; // whose transformation
    i32 values[2];
    i32 valueCount;
    i32 startState;
    i32 speaker;
    i32 blinks[2];
    i32 talks[2];
    i32 iconTimer;
    i32 iconFrame;
    Real smoke[kSmoke];
    Real clouds;
    i32 resetState;
    i32 resetAnswer; // as Dialog_Input gives it
    i32 resetTimer;
};
extern Ref<DuelMenuWork> gDuelMenu;

// 1 when a fighter selection follows, 0 to go back, or the plate + 2 for a tag-team battle.
i32 DuelMenu_Run(i32 member);
void DuelMenu_Init(i32 member);
void DuelMenu_Term();
void DuelMenu_Update();
void DuelMenu_UpdateStart();
void DuelMenu_UpdateReset();
void DuelMenu_Draw();
void DuelMenu_Input(i32 *result);
void DuelMenu_Idle();
void DuelMenu_SetupValue();
void DuelMenu_ShowValues(i32 list, i32 shown);
void DuelMenu_ClipGoto(i32 level, const char *label);
