// Saves the progress when the player leaves a menu with unsaved changes (ProgressRecord::kUnsaved).
//
// Call DcSave_Update while the menu draws, as the questions appear there, and leave when DcSave_IsDone.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

struct DcSaveWork {
    static constexpr u32 kDone = 0x01;
    static constexpr u32 kStarted = 0x04;

    u32 flags;
    i32 flowStep;
};
extern Ref<DcSaveWork> gDcSave;

void DcSave_Init(void *dialogArchive);
void DcSave_Term();
void DcSave_Start();
void DcSave_Update();
i32 DcSave_GetState(); // the card flow's step; 0 while none runs
i32 DcSave_IsDone();   // also when no save was started
i32 DcSave_IsStarted();
