// The frame's drawing commands: two packet buffers, filled in turns, and the channels that send them.
//
// All drawing code appends to the buffer being filled. What no longer fits is left out of the picture.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

#include <initializer_list>

struct GifRegister;

extern Ref<u8> gDmaBuf[2];
extern Ref<u8> gDmaBufEnd[2];
extern i32 gDmaBufSize;
extern i32 gDmaBufIdx;
extern Ref<u8> gDmaCur;

void Dma_InitBuffers();

// Leaves nothing to draw in either buffer. Modes call it when they end.
void Dma_ResetBuffers();

// Sends the frame and goes on with the other buffer.
void Dma_Flush();

i32 Dma_GetBufSize();
i32 Dma_GetUsedSize();
i32 Dma_GetFreeSize();

// Loaders may borrow the second halves of both buffers while little is drawn.
void Dma_LendBufferTails(void **first, void **second, i32 *len);
void Dma_ReclaimBufferTails();

void Dma_AddData(const void *src, i32 len);
void Dma_AddRef(const void *data, i32 len);

// The list goes on at `address`; `record[1]` gets the place where it may come back to.
void Dma_AddNext(const void *address, Ref<u8> record[2]);
void *Dma_Alloc(i32 len);

// Around GIF data that the caller writes itself:
//     u64 *out = Dma_BeginDirect();
//     Gif_PutRegisters(&out, true, {{kGsAlpha_1, kGfxBlend}});
//     Dma_EndDirect(out);
u64 *Dma_BeginDirect();
void *Dma_EndDirect(const u64 *end);

// A packet that only sets registers. Returns where it begins.
void *Dma_AddRegisters(std::initializer_list<GifRegister> registers);

void Dma_AddTexFlush();
void Dma_AddFrame(u32 base, u32 width, u32 mask);
void Dma_AddClamp(u32 modeU, u32 modeV, u32 minU, u32 maxU, u32 minV, u32 maxV);
void Dma_AddScissor(i32 x0, i32 x1, i32 y0, i32 y1); // x first
void Dma_AddXyOffset(u32 x, u32 y);
void Dma_AddZbuf(u32 base, u32 mask);
void Dma_AddTex0(u64 value);
void Dma_AddTex1(u64 value);
void Dma_AddFba(i32 value);
void Dma_AddColClamp(u64 value);
void Dma_AddAlpha(u64 value);

// In whole pixels of the drawing space, where the screen begins at 1792, 1824. Fills whole columns of 32 pixels only.
void Dma_AddFillRect(i32 x, i32 y, i32 w, i32 h, u32 rgba);

// GIF data for a texture drawn in upright strips. Pixels of the screen, texels, and sixteenths of both.
void Dma_PutTexStrips(u64 **cursor, i32 sx0, i32 sy0, i32 sx1, i32 sy1, i32 sxFrac, i32 syFrac, i32 tu0, i32 tv0,
                      i32 tu1, i32 tv1, i32 tuFrac, i32 tvFrac, u32 rgba, i32 blend);

void Dma_SendVif1(const void *list);
void Dma_SendVif1Sync(const void *list);
void Dma_SendVif1Spr(u32 address); // in the scratchpad
void Dma_SendVif1SprSync(u32 address);
void Dma_SendGifChain(const void *list);
void Dma_SendGifChainSync(const void *list);
void Dma_SendGifNoWait(const void *data, i32 quadwords);
void Dma_SendGif(const void *data, i32 quadwords);
void Dma_WaitGif();
void Dma_SendToIop(void *dest, const void *src, i32 len);
void Dma_InitController();
inline void Dma_WaitCond() {}
inline void Dma_WaitVu1() {}
