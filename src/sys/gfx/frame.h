// A game frame: from its opening to the vertical blank.
//
//     Gfx_BeginFrame();
//     ...                  // update and draw
//     Gfx_EndFrame(1);
//     Dma_Flush();
#pragma once

#include "gs/display.h"
#include "platform/types.h"

struct GfxWork {
    GsDoubleBuffer buffers;
    i32 fieldParity;
    u32 frame;
    u32 unused[6];
};
static_assert(sizeof(GfxWork) == 592);

extern GfxWork gGfx;

void Gfx_Init();
void Gfx_BeginFrame();

// The number of vertical blanks that the frame lasts.
void Gfx_EndFrame(i32 blanks);

// The buffer that this frame draws into, as its page in GS memory.
u32 Gfx_FramePage();

// The FRAME register for it; bits of the mask are not written.
u64 Gfx_FrameRegister(u32 mask = 0);

// Keeps the depth buffer.
void Gfx_ClearScreen(u32 mask, u32 colour);

// The corners of sprites over the whole screen, in stripes: the console draws tall narrow ones fastest.
void Gfx_PutScreen(u64 **cursor, bool end);

// Restores the default drawing environment, in the current packet buffer or at a write pointer of the caller's.
void Gfx_AddDefaultEnv();
void Gfx_PutDefaultEnv(u64 **cursor);

// A landmark between the passes of the battle's drawing.
inline void Gfx_MarkPass(i32) {}
