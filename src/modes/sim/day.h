// The Sim: one fighter is trained over seventy days. Every tenth day ends with a battle.
//
// The board is the screen of ten days. Each day the player picks what to do, an event runs (events/event.h), and the
// monitor's switching off brings the next day. What outlasts the board is in gProgress->sim.
#pragma once

#include "core/ref.h"
#include "menus/text_box.h"
#include "modes/sim/stats.h"
#include "modes/ultimate/loop.h"
#include "modes/ultimate/portraits.h"
#include "platform/types.h"

struct SimBattleRow;
struct SimScore;
struct SimStep;
struct UbFoeRow;

constexpr i32 kSimBlock = 10, kSimLastDay = 69;

enum SimState : i32 {
    kSimAction, // what to do today
    kSimTraining,
    kSimQuestion,
    kSimEvent,
    kSimChange, // or another display that the event waits for
    kSimBattleDay,
    kSimMenu,
    kSimItems,
    kSimQuitAsked,
    kSimQuitDeclined,
    kSimRoundStarts,
    kSimRoundShown,
    kSimQuits,
    kSimStates,
};

// The animations.
enum SimPlayer : i32 {
    kSimBoard, // in the screen's own player
    kSimChanges,
    kSimCards,
    kSimShuffle,
    kSimRocks,
    kSimWindow,
    kSimRound,
    kSimPlayers,
};

enum SimButton : i32 {
    kSimTrain,
    kSimGoOut,
    kSimRest,
    kSimRecover,
    kSimActions,
};

struct SimDayWork {
    // In screen.flags, beside those of all screens.
    static constexpr u32 kVisitorShown = 0x20;
    static constexpr u32 kMonitorOff = 0x40; // on its way
    static constexpr u32 kTextWaits = 0x80;
    static constexpr u32 kSameDay = 0x100; // the next day change adds none
    static constexpr u32 kLeap = 0x200;    // it goes ahead
    static constexpr u32 kLevelUp = 0x400; // the state follows when its display is over
    static constexpr u32 kWorstTraining = 0x800, kBestTraining = 0x1000;
    static constexpr u32 kMenuOpen = 0x2000;

    static constexpr i32 kTextures = 64;
    static constexpr i32 kNone = -1;

    UbScreen screen;
    FlashPlayer players[kSimPlayers - 1];
    Ref<TexRecord> textures[kSimPlayers][kTextures];
    UbPortraits portraits;

    Ref<const TextTable> messages, itemNames;
    Ref<const i32> eventWeights;
    Ref<const SimBattleRow> battles;
    Ref<const i32> rivalPools;
    Ref<const UbFoeRow> rivals;
    Ref<const SimTraining> training;
    Ref<const SimLevelRow> levels;

    i32 cursors[kSimStates];
    i32 state;
    i32 menuReturn; // the state from which the menu was opened
    i32 message;
    i32 itemView;
    i32 roundFrames;
    i32 lamps; // days of the block that are over

    i32 items[kSimEventItems]; // that events can give
    i32 itemCount;
    i32 weightColumn;
    i32 rival;
    u32 itemPlates; // shown

    i32 event;
    i32 step;
    i32 counter; // in a step
    i32 phase;   // of a game
    Ref<const SimStep> script;
    i32 lastEvent;
    i32 streak;
    i32 scene, visitor;
    i32 ranks[3]; // of the games
    i32 answer;

    SimChanges changes;
    TextBox itemBoxes[3];
};
extern Ref<SimDayWork> gSimDay;

FlashPlayer *SimDay_GetPlayer(i32 player);
bool SimDay_IsBattleDay();
bool SimDay_IsButtonOff(i32 button);

void SimDay_Init();
void SimDay_Term();
void SimDay_Update();
void SimDay_UpdateTalk();
void SimDay_UpdateFaceLoad();
void SimDay_Input(i32 *result); // writes 0 when the player quits
void SimDay_Draw();

void SimDay_PrepareBattle(); // and shows who comes
void SimDay_RefreshBoard();
void SimDay_SetButton(i32 restore, i32 button);
void SimDay_ClipGoto(i32 player, i32 state, const char *label);
void SimDay_SetMenuAlpha(i32 itemView);
void SimDay_PlayBgm();
i32 SimDay_GetBgm(); // of the current block
void SimDay_SetScenePicture(i32 scene);
void SimDay_SetVisitorPicture(i32 visitor);
void SimDay_PassWait(i32 days);

constexpr i32 kSimBattleScene = 12;
