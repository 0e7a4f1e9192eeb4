// The console library's calls for a pair of frame buffers: one is drawn into while the other is shown.
#pragma once

#include "platform/types.h"

// A packet that writes registers: each quadword is a value and the register's number.
struct GsRegisterPacket {
    struct Write {
        u64 value;
        u64 reg;
    };

    u64 tag[2];
    Write frame, zbuf, xyoffset, scissor, prmodecont, colclamp, dthe, test;

    // Sent only when the buffers were set up with a clear: a black sprite over the whole frame.
    Write clearTest, clearPrim, clearRgbaq, clearFrom, clearTo, clearTestAfter;
};
static_assert(sizeof(GsRegisterPacket) == 240);

struct GsDoubleBuffer {
    u64 display[2][5]; // left alone here
    GsRegisterPacket draw[2];
};
static_assert(sizeof(GsDoubleBuffer) == 560);

// The first page of the frame buffer on screen, -1 before the first swap.
extern i32 gGsMainFbp;

// depthTest: 0 none, else the GS method (1 always, 2 greater or equal, 3 greater).
i32 sceGsSetDefDBuff(GsDoubleBuffer *record, u32 psm, u32 width, u32 height, u32 depthTest, u32 depthPsm, i32 clear);
i32 sceGsPutDrawEnv(const u64 *tag);
i32 sceGsSwapDBuff(GsDoubleBuffer *record, u32 which);
