/*
 * Keeps a copy of the last finished picture in main memory and draws it over the following frames
 * while its alpha falls from 128 to 0. ScrXfade_Start sets the ramp and the request,
 * ScrXfade_PostDraw reads the frame buffer into two heap blocks, and ScrXfade_Update steps the
 * ramp, sends the blocks back and draws them. PostDraw has to run before Update in a frame,
 * because Update, unless paused, cancels a fade that has no picture.
 */
#include "stages/filters/cross_fade.h"

#include "battle/work.h"
#include "console/console.h"
#include "post/kit.h"
#include "sys/debug.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gif.h"
#include "sys/heap.h"
#include "sys/ramp.h"

#include <algorithm>

// Half of a picture, ready to be sent back: one transfer can't hold more.
struct ScrXfadeHalf {
    static constexpr i32 kRows = kScreenHeight / 2;
    static constexpr i32 kBytes = kScreenWidth * kRows * 3;

    // The whole struct is sent as one run of bytes, so the order of its fields is the order of the
    // transfer.
    u32 vifCodes[4];
    u64 setup[10];
    u64 imageTag[2];
    u8 pixels[kBytes];
    u64 flush[4];
};
static_assert(sizeof(ScrXfadeHalf) == 344208);

struct ScrXfade {
    Ref<ScrXfadeHalf> halves[2]; // null without a picture
    i32 alpha;
    i32 isRequested;
    Ramp ramp;
};

ScrXfade gScrXfade;

namespace {

constexpr i32 kHalfBlocks = 1792; // of GS memory, in 32 bits a pixel

void freePicture()
{
    for (Ref<ScrXfadeHalf> &half : gScrXfade.halves) {
        if (half)
            Heap_Free(half);
        half = nullptr;
    }
}

bool allocatePicture()
{
    for (Ref<ScrXfadeHalf> &half : gScrXfade.halves) {
        if (!half)
            half = static_cast<ScrXfadeHalf *>(Heap_Alloc(sizeof(ScrXfadeHalf), 32, 0, kHeapAnyRegion));
        // If one half can't be had, the other is given back too. A test of halves[0] is then
        // enough to know whether there is a picture.
        if (!half) {
            freePicture();
            return false;
        }
    }
    return true;
}

void readPixels(ScrXfadeHalf *half, i32 block)
{
    u64 packet[16];
    sceGsSetDefStoreImage(packet, block, kScreenWidth / 64, kGsCt24, 0, 0, kScreenWidth, ScrXfadeHalf::kRows);
    // The packet must be written back from the data cache before the transfer reads it from
    // memory.
    FlushCache(0);
    sceGsExecStoreImage(packet, half->pixels);
    sceGsSyncPath(0, 0);
    Dbg_AfterStoreImage();
}

void writeTransfer(ScrXfadeHalf *half, i32 block)
{
    constexpr u32 kDirect = 0x50000000;
    constexpr u64 kImage = 2ull << 58 | 1 << 15;

    // Three empty codes put the direct code at the end of its quadword, so the data after it
    // starts aligned.
    half->vifCodes[0] = half->vifCodes[1] = half->vifCodes[2] = 0;
    half->vifCodes[3] = kDirect | (sizeof *half / 16 - 1);
    u64 *out = half->setup;
    Gif_PutRegisters(
        &out, true,
        {
            {kGsBitbltbuf, u64{kGsCt24} << 56 | u64{kScreenWidth / 64} << 48 | static_cast<u64>(block) << 32},
            {kGsTrxpos, 0},
            {kGsTrxreg, u64{ScrXfadeHalf::kRows} << 32 | kScreenWidth},
            {kGsTrxdir, 0},
        });
    // One half takes 21504 quadwords. Both would take 43008, more than the 32767 that the tag's 15
    // bits can count.
    half->imageTag[0] = kImage | ScrXfadeHalf::kBytes / 16;
    half->imageTag[1] = 0;
    out = half->flush;
    Gif_PutRegisters(&out, true, {{kGsTexflush, 0}});
}

// From the buffer that shows the last frame, since this one isn't drawn yet.
void takePicture()
{
    constexpr i32 kSecondBuffer = 0xE00;
    // A page other than 0 means that the second buffer is being drawn, so the first holds the
    // finished picture.
    const i32 shown = Gfx_FramePage() ? 0 : kSecondBuffer;
    sceGsSyncPath(0, 0);
    for (i32 i = 0; i < 2; i++) {
        readPixels(gScrXfade.halves[i], shown + i * kHalfBlocks);
        writeTransfer(gScrXfade.halves[i], kGfxDepthBlock + i * kHalfBlocks);
    }
}

// The depth buffer isn't needed any more in this frame: the picture takes its way through it.
void drawPicture(i32 alpha)
{
    // The halves are queued before the drawing that samples them.
    for (const Ref<ScrXfadeHalf> &half : gScrXfade.halves)
        Dma_AddRef(half, sizeof(ScrXfadeHalf));

    GsTex0 picture = GfxPost_Layout(kGfxDepthBlock, kGsCt24, kScreenWidth, 512);
    picture.function = 1;
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, false,
                     {
                         {kGsTest_1, kGfxDrawAlways},
                         {kGsZbuf_1, kGfxKeepDepth},
                         {kGsTex1_1, 0},
                         {kGsTexflush, 0},
                         {kGsTex0_1, std::bit_cast<u64>(picture)},
                     });
    Dma_PutTexStrips(&out, 0, 0, kScreenWidth, kScreenHeight, 0, 0, 0, 0, kScreenWidth, kScreenHeight, kHalfTexel,
                     kHalfTexel, static_cast<u32>(alpha) << 24 | 0x808080, 1);
    Gfx_PutDefaultEnv(&out);
    Dma_EndDirect(out);
}

} // namespace

void ScrXfade_Reset()
{
    gScrXfade.alpha = gScrXfade.isRequested = 0;
    Ramp_Stop(&gScrXfade.ramp);
    freePicture();
}

void ScrXfade_RequestCapture()
{
    gScrXfade.isRequested = 1;
}

void ScrXfade_Start(i32 capture, Real seconds)
{
    Ramp_Start(&gScrXfade.ramp, seconds, 0.0_r, 1.0_r);
    // A zero here withdraws an earlier ScrXfade_RequestCapture.
    gScrXfade.isRequested = capture;
}

i32 ScrXfade_IsActive()
{
    return gScrXfade.alpha != 0;
}

void ScrXfade_PostDraw()
{
    if (gScrXfade.isRequested != 1)
        return;
    // Without memory the request is dropped all the same, and the next update ends the fade: the
    // scene then changes with a hard cut.
    if (allocatePicture())
        takePicture();
    gScrXfade.isRequested = 0;
}

void ScrXfade_Update()
{
    // A pause holds the ramp, but the picture is still drawn at its last alpha. A ramp value of
    // 0.25 gives alpha 96.
    if (!(gBattleWork.flags & BattleWork::kPaused)) {
        if (Ramp_Step(&gScrXfade.ramp) || !gScrXfade.halves[0])
            ScrXfade_Reset();
        else
            gScrXfade.alpha = i32(128.0_r - gScrXfade.ramp.value * 128.0_r);
    }
    if (gScrXfade.alpha)
        drawPicture(gScrXfade.alpha);
}
