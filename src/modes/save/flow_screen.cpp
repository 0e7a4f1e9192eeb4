/*
 * Runs one card dialogue as a screen of its own. FlowScreen_Init makes the screen and has success
 * and failure both start the same leave countdown; FlowScreen_Run draws frames until that has run
 * out and then calls FlowScreen_Term itself.
 */
#include "modes/save/flow_screen.h"

#include "console/console.h"
#include "menus/screen.h"
#include "modes/save/card_flow.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/screen/color_fade.h"
#include "sys/screen/dialog.h"

Ref<FlowScreen> gFlowScreen;

static void leave(void *, u32)
{
    Screen_Leave(&gFlowScreen->flags, &gFlowScreen->leaveCountdown);
}

void FlowScreen_Init(i32 slot, i32 member, i32 dialog)
{
    gFlowScreen = Heap_New<FlowScreen>();
    gFlowScreen->sprites = Screen_Unpack(slot, member);
    Dialog_Init(Archive_GetEntry(gFlowScreen->sprites, dialog), nullptr, 0);
    McFlow_Init(1);
    McFlow_SetDoneCb(kFlowDone, leave, nullptr);
    McFlow_SetDoneCb(kFlowFailed, leave, nullptr);
}

void FlowScreen_Run(i32 flow)
{
    bool hasStarted = false;
    Screen_FadeIn();
    do {
        Screen_BeginFrame();
        McFlow_Update();
        Screen_EndFrame();
        // McFlow_Update runs from the first frame, but the flow starts once, when the fade-in is
        // done.
        if (ColorFade_IsInDone() && !hasStarted) {
            hasStarted = true;
            McFlow_Start(flow);
        }
    } while (Screen_GetTurn(gFlowScreen->flags, &gFlowScreen->leaveCountdown) != kTurnOver);
    // Waits for the transfers to the GS to end before the sprites are freed.
    sceGsSyncPath(0, 0);
    FlowScreen_Term();
    Dma_ResetBuffers();
}

void FlowScreen_Term()
{
    Dialog_Term();
    McFlow_Term();
    Heap_Free(gFlowScreen->sprites);
    Heap_Free(gFlowScreen);
    gFlowScreen = nullptr;
}
