// The replays on the memory card: to be watched, or to save that of the last battle among them.
//
// The menu watches the card while it is open.
#pragma once

#include "core/ref.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;
struct TexSet;

enum ReplayMenuState : i32 {
    kReplayIdle = 0,
    kReplayScans = 1,
    kReplayWorks = 2, // saves or loads
    kReplayAsks = 3,  // whether to leave without saving
    kReplayCardGone = 4,
};

struct ReplayMenuWork {
    static constexpr u32 kLeaving = 0x01;
    static constexpr u32 kFading = 0x02;
    static constexpr u32 kStarted = 0x04;
    static constexpr u32 kScanned = 0x08;
    static constexpr u32 kHasReplay = 0x10; // as shown: the slot's chips and the lit plate

    static constexpr i32 kPictures = 9;
    static constexpr i32 kChips = 10;

    Ref<u8> sprites;
    Ref<const u8> chipTable;
    FlashPlayer player;
    Ref<const TexSet> background;
    Ref<TexRecord> textures[kPictures + kChips]; // the chips of the slot shown come last
    i32 nextStep;
    i32 state;
    i32 cursor;
    i32 leaveCount;
    u32 flags;
    i32 flowStep;
};
extern Ref<ReplayMenuWork> gReplayMenu;

// Returns 1 when a replay is ready to be watched, else the progress step that follows, or 0 for the data center's menu.
i32 ReplayMenu_Run(i32 member);
void ReplayMenu_Init(i32 member);
void ReplayMenu_Term();
void ReplayMenu_Update();
void ReplayMenu_Draw();
void ReplayMenu_Input();
void ReplayMenu_WatchCard();
i32 ReplayMenu_CheckLeave(i32 *step);

// Shows what the slot under the cursor has become.
void ReplayMenu_RefreshSlot();
void ReplayMenu_PlayNoData(const char *label);
void ReplayMenu_LightPlate(i32 on);
void ReplayMenu_ConfirmPlate();

// Whether the last battle's replay waits to be saved.
i32 ReplayMenu_IsSaving();
void ReplayMenu_SetCallbacks();
