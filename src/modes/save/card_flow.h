// The dialogues around the memory card: saving, loading, starting a game, and replays.
//
// A screen that has them makes a dialog, calls Init when it starts, Update once a frame, which also draws, and Term at
// its end. The dialog's archive must have the texts of all pages.
#pragma once

#include "platform/types.h"

enum McFlowKind : i32 {
    kFlowSave = 0,
    kFlowLoad = 1,
    kFlowBootLoad = 2,
    kFlowNewSave = 3,
    kFlowSaveOptions = 4,
    kFlowReplaySave = 5,
    kFlowReplayLoad = 6,
    kFlowReplayScan = 7, // fills the list of replays in the progress record
    kFlowReplayAsk = 8,  // whether to leave without saving
    kFlowReplayRemoved = 9,
    kFlowKinds,
};

// Called when a flow ends, with its own argument and the flow's flags.
using McFlowCallback = void(void *argument, u32 flags);

// By how the flow ended.
enum McFlowEnd : i32 {
    kFlowDone = 0,
    kFlowFailed = 1,
    kFlowRefused = 2,     // replays only: the player said no to the flow's own question
    kFlowCardRemoved = 3, // replays only: comes before the end
};

// Remembers the last battle, to be saved as a replay.
void McFlow_Init(i32);
void McFlow_Term();

// One set of callbacks serves everything but replays, which have one for each kind.
void McFlow_SetDoneCb(i32 end, McFlowCallback *callback, void *argument);
void McFlow_SetModeCb(i32 kind, i32 end, McFlowCallback *callback, void *argument);

void McFlow_SetSlot(i32 slot); // of the replay to save or load, 0 to 6
void McFlow_Start(i32 kind);

// 0 while no flow runs.
i32 McFlow_Update();

// 0 while it asks, then 1 for a usable card and 2 for none.
i32 McFlow_PollCard();
