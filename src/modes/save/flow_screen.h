// A screen that has nothing but a dialogue around the memory card. There is at most one.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

struct FlowScreen {
    Ref<u8> sprites;
    u32 flags;
    i32 leaveCountdown;
};
extern Ref<FlowScreen> gFlowScreen;

// The member of the archive in the slot, and its entry with the dialog.
void FlowScreen_Init(i32 slot, i32 member, i32 dialog);
void FlowScreen_Run(i32 flow); // to its end
void FlowScreen_Term();
