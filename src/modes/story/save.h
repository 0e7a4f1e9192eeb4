// Saves the game after a chapter, an outro or the ending.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

struct HistSaveWork {
    static constexpr u32 kFlowStarted = 0x08;

    Ref<u8> sprites;
    u32 flags;
    i32 leaveCountdown;
};
extern Ref<HistSaveWork> gHistSave;

// 1 to go on with the saga's chapters, 0 with the choice of a saga.
i32 HistSave_Run(i32 member);
void HistSave_Init(i32 member);
void HistSave_Term();
void HistSave_OnCardDone(void *argument, u32 flags);
