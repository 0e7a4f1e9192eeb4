// What the dialogues around the memory card share. A flow is a walk over the steps: each has a page, and a flow's step
// function says what leads from one to the next.
#pragma once

#include "core/ref.h"
#include "modes/save/card.h"
#include "modes/save/card_flow.h"
#include "modes/save/save_data.h"
#include "platform/types.h"

enum McFlowStep : i32 {
    kStepNone = 0,
    kStepAskRestart = 1,
    kStepAskLoad = 2,
    kStepCheckCard = 3,
    kStepCheckToLoad = 4,
    kStepCheckAtBoot = 5,
    kStepFindSave = 6,
    kStepAskNoCard = 7,
    kStepAskNoSpace = 8,
    kStepAskUnsaved = 9,
    kStepAskCreate = 10,
    kStepCreate = 11,
    kStepAskSave = 12,
    kStepAskOverwrite = 13,
    kStepAskNewCard = 14,
    kStepWrite = 15,
    kStepWritten = 16,
    kStepWriteFailed = 17,
    kStepAskStopSaving = 18,
    kStepRead = 19,
    kStepHaveRead = 20,
    kStepReadFailed = 21,
    kStepAskStopLoading = 22,
    kStepAskFormat = 23,
    kStepFormat = 24,
    kStepFormatted = 25,
    kStepFormatFailed = 26,
    kStepNoCard = 27,
    kStepNoSave = 28,
    kStepDamaged = 29,
    kStepNoSpace = 30,
    kStepMeasure = 31,
    kStepAskSaveOptions = 32,
    kStepAskComplete = 33,
    kStepComplete = 34,
    kStepOpen = 35,
    kStepClose = 37,
    kStepClosing = 38,
    kStepScanSlot = 39,
    kStepNextSlot = 40,
    kStepAskLeave = 41,
};

// A replay's file. Its head has a sum of its own, so that the heads alone can be listed.
struct ReplayHead {
    static constexpr i32 kCheckedSize = 48; // from its own sum on

    u32 fileCheckHigh;
    u32 fileCheckLow;
    u32 checkHigh;
    u32 checkLow;
    i32 fighters[2][5];
};
static_assert(sizeof(ReplayHead) == 56);

struct ReplayFile {
    static constexpr i32 kImageSize = 109480;

    ReplayHead head;
    u8 image[kImageSize];
    u8 reserved[32];
};
static_assert(sizeof(ReplayFile) == 107 * 1024);

struct McFlowWork {
    static constexpr i32 kReplaySlots = 7;

    static constexpr u32 kSucceeded = 0x08;
    static constexpr u32 kFoundReplay = 0x10;
    static constexpr u32 kFoundDamaged = 0x20;
    static constexpr u32 kFoundEmpty = 0x40;
    static constexpr u32 kCardRemoved = 0x80;
    static constexpr u32 kRefused = 0x100;

    struct Callback {
        Ref<McFlowCallback> function;
        Ref<void> argument;
    };

    Ref<void> picFile;
    Ref<void> picPack;
    u32 flags;
    i32 firstStep;
    i32 type;
    i32 step;
    i32 answer;
    i32 timer;
    i32 msg;
    SaveData loadBuf; // what is read; in a new game's flow the progress of before
    i32 keepsProgress;
    ReplayFile replayOut; // the last battle
    ReplayFile replayIn;
    ReplayHead slotHead[kReplaySlots];
    McCardFile saveRequest;
    Callback doneCb[4];
    Callback modeCb[kFlowKinds][4];
    i32 slot;
    i32 scanIndex;
};
extern Ref<McFlowWork> gMcFlow;

// Set while there is a save that the player wants to keep or that can't be read: saving then asks, whatever the
// settings say.
extern i32 sMcAskFirst;

// How saving and loading goes when the player wants no pages and all goes well.
enum McQuick : i32 {
    kQuickOff = 0,
    kQuickSilent = 1,
    kQuickAsks = 2, // and then doesn't wait
};
extern i32 sMcQuick;

// What sets a kind of dialogue apart.
struct McFlowRules {
    McFlowStep first;
    void (*step)();
    McQuick quick;
    bool savesProgress;
    bool isReplay;
    u32 needsCard; // the end after which the replay menu goes on with the card
};
const McFlowRules &McFlow_GetRules();

void McFlow_UpdateSave();
void McFlow_UpdateLoad();
void McFlow_UpdateBootLoad();
void McFlow_UpdateNewSave();
void McFlow_UpdateReplaySave();
void McFlow_UpdateReplayLoad();
void McFlow_UpdateReplayScan();
void McFlow_UpdateReplayAsk();

// Of the progress save, or of a replay's.
void McFlow_SetupRequest(i32 replay, i32 slot);

// Turns a replay's flow into a scan, which begins at the step.
void McFlow_BecomeScan(i32 step);
void McFlow_CallModeRemoved();

// Steps that flows share: whether there is something to load, and what becomes of a replay's flow in trouble. The
// second returns 1 when the step was one of these.
void McFlow_CheckToLoad(i32 noCard);
i32 McFlow_StopReplay();

// A question that a no ends a replay's flow with.
i32 McFlow_AskOrRefuse(i32 yes);

// What the replay menu shows for a slot: a damaged replay has no fighters.
void McFlow_ClearSlotInfo(i32 slot);
void McFlow_CopySlotInfo(i32 slot, const ReplayHead *head);
