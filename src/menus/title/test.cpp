// A recording that goes through the title on its own.
#include "core/environment.h"
#include "menus/title/title.h"
#include "sys/pads/pad.h"

#include <cstdio>

void Title_PlayTest()
{
    // No phase is -1, so the first call already counts as a change and starts the frame count.
    static i32 sPhase = -1, sFrame;
    if (!Port_GetTestEnv("KLX_TAG_VIDEO_TEST"))
        return;
    if (sPhase != gTitle->phase) {
        sPhase = gTitle->phase;
        sFrame = 0;
        std::fprintf(stderr, "tag video: title state=%d\n", sPhase);
    }
    sFrame++;
    PadState &pad = gPad[0];
    // Outside the plates, start is pressed at frames 120, 180, 240 and so on.
    if (sPhase != kTitlePlates) {
        if (sFrame >= 120 && sFrame % 60 == 0)
            pad.gamePressed |= kGameStart;
    } else if (sFrame >= 90 && sFrame % 30 == 0) {
        // With two plates and the cursor on the first, it moves down and confirms the second 30
        // frames later.
        if (gTitle->plateCount > 1 && gTitle->cursor == 0)
            pad.gameRepeat |= kGameDown;
        else
            pad.gamePressed |= kGameCross;
    }
}
