// Until smooth motion is built: every finished list is shown once, as it stands.
#include "gs/interpolation/pacing.h"

#include "gs/draw/records.h"
#include "gs/video.h"
#include "text/menu_text.h"

// Weak definitions, which ordinary ones of the same name replace when linking. Here a frame goes
// straight to the backend, and a new scale is taken up between frames.
#define PENDING __attribute__((weak))

PENDING i32 gsInterp;

PENDING void GsGpu_InterpPump(i32, i32) {}
PENDING void GsGpu_InterpFlush() {}
PENDING void GsGpu_InterpPreempt() {}
PENDING void GsGpu_InterpHurry(i32) {}
PENDING void GsGpu_InterpRun() {}
PENDING void Gs_HoldFrame() {}

// The request is cleared before it is judged, so each is handled once. With gsScale 1 and 2
// pending, the first call switches and returns 1, the next finds 0 and returns 0.
PENDING i32 scale_apply()
{
    const float scale = gsPendingScale;
    gsPendingScale = 0;
    if (scale == 0 || scale == gsScale)
        return 0;
    gsScale = scale;
    sBackend->scale_changed();
    gsTargetCount = 0;
    return 1;
}

PENDING void interp_frame_end()
{
    sBackend->frame();
    // Only after the frame is out, since this drops the targets.
    scale_apply();
    MenuText_Poll();
}

PENDING void interp_skip_tick()
{
    GsDraw_EmptyLists();
}

PENDING void interp_forget() {}
