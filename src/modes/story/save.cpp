/*
 * Saves the game on a screen of its own. HistSave_Run sets it up, starts the card flow once the
 * fade-in is done and turns frames until the screen's turn is over. Success and failure of the
 * flow both end in HistSave_OnCardDone, which begins the leaving through the same flags and
 * countdown that the loop reads.
 */
#include "modes/story/save.h"

#include "console/console.h"
#include "modes/save/card_flow.h"
#include "modes/story/story.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/gfx/sprite.h"
#include "sys/heap.h"
#include "sys/progress.h"
#include "sys/screen/color_fade.h"
#include "sys/screen/dialog.h"

Ref<HistSaveWork> gHistSave;

i32 HistSave_Run(i32 member)
{
    HistSave_Init(member);
    ColorFade_StartIn(0, 0, 0, kScreenFade);
    for (ScreenTurn turn = kTurnNone; turn != kTurnOver;) {
        Screen_BeginFrame();
        McFlow_Update();
        Screen_EndFrame();
        // The flag lets the flow start a single time, though this test comes round on every frame.
        if (ColorFade_IsInDone() && !(gHistSave->flags & HistSaveWork::kFlowStarted)) {
            gHistSave->flags |= HistSaveWork::kFlowStarted;
            McFlow_Start(kFlowSave);
        }
        turn = Screen_GetTurn(gHistSave->flags, &gHistSave->leaveCountdown);
    }
    // What was sent to the GS must be through before the sprites are freed.
    sceGsSyncPath(0, 0);
    HistSave_Term();
    Dma_ResetBuffers();
    const i32 before = gProgress->previousStep;
    return before != kStepEnding && before != kStepSagaOutro;
}

void HistSave_Init(i32 member)
{
    gHistSave = Heap_New<HistSaveWork>();
    gHistSave->sprites = static_cast<u8 *>(Sprite_Unpack(Story_GetMember(member), nullptr, nullptr));
    Dialog_Init(Archive_GetEntry(gHistSave->sprites, 1), nullptr, 0);
    McFlow_Init(1);
    McFlow_SetDoneCb(kFlowDone, HistSave_OnCardDone, nullptr);
    McFlow_SetDoneCb(kFlowFailed, HistSave_OnCardDone, nullptr);
}

void HistSave_Term()
{
    McFlow_Term();
    Dialog_Term();
    Heap_Free(gHistSave->sprites);
    Heap_Free(gHistSave);
    gHistSave = nullptr;
}

void HistSave_OnCardDone(void *, u32)
{
    Screen_Leave(&gHistSave->flags, &gHistSave->leaveCountdown);
}
