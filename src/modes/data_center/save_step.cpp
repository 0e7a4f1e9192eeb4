/*
 * Runs the card flow that saves the progress and remembers whether it has ended. DcSave_Init must
 * come before the rest, DcSave_Start begins the flow, and DcSave_Update moves it on in each frame.
 */
#include "modes/data_center/save_step.h"

#include "main/progress.h"
#include "modes/save/card_flow.h"
#include "sys/heap.h"
#include "sys/screen/dialog.h"

Ref<DcSaveWork> gDcSave;

// Whatever the outcome: the player has had his chance.
static void DcSave_OnDone(void *, u32)
{
    gDcSave->flags |= DcSaveWork::kDone;
}

void DcSave_Init(void *dialogArchive)
{
    gDcSave = Heap_New<DcSaveWork>();
    Dialog_Init(dialogArchive, nullptr, 0);
    McFlow_Init(0);
    McFlow_SetDoneCb(kFlowDone, DcSave_OnDone, nullptr);
    McFlow_SetDoneCb(kFlowFailed, DcSave_OnDone, nullptr);
}

void DcSave_Term()
{
    // Cleared once a save was started, even if it failed, so the same changes don't bring up the
    // question again.
    if (DcSave_IsStarted())
        gProgress->flags &= ~ProgressRecord::kUnsaved;
    Dialog_Term();
    McFlow_Term();
    Heap_Free(gDcSave);
    gDcSave = nullptr;
}

void DcSave_Start()
{
    McFlow_Start(kFlowSave);
    gDcSave->flags |= DcSaveWork::kStarted;
}

void DcSave_Update()
{
    if (DcSave_IsStarted())
        gDcSave->flowStep = McFlow_Update();
}

i32 DcSave_GetState()
{
    return DcSave_IsStarted() ? gDcSave->flowStep : 0;
}

i32 DcSave_IsDone()
{
    // Without a started save there is nothing to wait for.
    return !DcSave_IsStarted() || (gDcSave->flags & DcSaveWork::kDone) != 0;
}

i32 DcSave_IsStarted()
{
    return gDcSave->flags & DcSaveWork::kStarted;
}
