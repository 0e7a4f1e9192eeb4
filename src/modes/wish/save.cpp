// After the wishes: the player is asked whether to save.
#include "menus/screen.h"
#include "modes/save/card_flow.h"
#include "modes/wish/wish.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/gfx/sprite.h"
#include "sys/heap.h"
#include "sys/progress.h"
#include "sys/screen/color_fade.h"
#include "sys/screen/dialog.h"

struct QorinSaveWork {
    static constexpr u32 kStarted = 0x04;

    u32 flags;
    i32 leaveCountdown;
};

// Ends the screen when the flow is over; both callbacks lead here, so a failed save leaves in the
// same way.
static void onFlowDone(void *argument, u32)
{
    auto *work = static_cast<QorinSaveWork *>(argument);
    Screen_Leave(&work->flags, &work->leaveCountdown);
}

void QorinSave_Run(i32 member)
{
    constexpr i32 kArchiveSlot = 12;
    // The callbacks get the address of this local, so the flow must be ended before the function
    // returns.
    QorinSaveWork work = {};
    auto *sprites =
        static_cast<u8 *>(Sprite_Unpack(Archive_GetEntry(gMenuArc[kArchiveSlot], member), nullptr, nullptr));
    Dialog_Init(Archive_GetEntry(sprites, 10), nullptr, 0);
    McFlow_Init(1);
    McFlow_SetDoneCb(kFlowDone, onFlowDone, &work);
    McFlow_SetDoneCb(kFlowFailed, onFlowDone, &work);
    ColorFade_StartIn(0, 0, 0, kScreenFade);
    do {
        Screen_BeginFrame();
        McFlow_Update();
        Screen_EndFrame();
        // The flow starts when the fade in has ended, and the flag keeps later frames from
        // starting it again.
        if (ColorFade_IsInDone() && !(work.flags & QorinSaveWork::kStarted)) {
            work.flags |= QorinSaveWork::kStarted;
            McFlow_Start(kFlowSave);
        }
    } while (Screen_GetTurn(work.flags, &work.leaveCountdown) != kTurnOver);
    Dialog_Term();
    McFlow_Term();
    // The dialog was set up from an entry in this block, so it is ended first.
    Heap_Free(sprites);
    Dma_ResetBuffers();
}
