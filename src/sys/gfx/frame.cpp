/*
 * Opens and closes each game frame around two picture buffers, and writes the GS settings that
 * drawing starts from. Gfx_Init prepares both buffers and the display. After that every frame runs
 * from Gfx_BeginFrame to Gfx_EndFrame, which waits for the blank and swaps. The lowest bit of the
 * counter in gGfx decides which buffer a frame's packets name. That counter is read while a packet
 * is built, so a packet holds good only for the frame it was built in.
 */
#include "sys/gfx/frame.h"

#include "console/console.h"
#include "console/vblank.h"
#include "gs/backends/picture.h"
#include "menus/port_screen.h"
#include "menus/quit_question.h"
#include "modes/save/save_data.h"
#include "objects/table.h"
#include "sys/debug.h"
#include "sys/dma.h"
#include "sys/font/tags.h"
#include "sys/gfx/registers.h"
#include "sys/gif.h"
#include "sys/pads/pad_watch.h"
#include "sys/screen/fade.h"
#include "sys/vsync.h"

GfxWork gGfx;

namespace {

// A page holds 64 x 32 pixels of 32 bits, so a buffer of 512 x 448 takes 8 pages across and 14
// down: 112.
constexpr u32 kSecondBufferPage = 112;
constexpr u32 kWidthUnits = 8; // of 64 pixels

constexpr i32 kInterlace = 1;
constexpr i32 kNtsc = 2;
constexpr i32 kFieldMode = 0, kFrameMode = 1;
constexpr u32 kPsmCt32 = 0x00, kPsmZ24 = 0x31;
constexpr u32 kDepthGreaterEqual = 2, kDepthGreater = 3;

// Overwrites what sceGsSetDefDBuff filled in, so it has to run after that call. The corners of the
// clearing sprite are in sixteenths of a pixel, hence the factor 16.
void setUpBuffer(GsRegisterPacket *packet, u32 page)
{
    packet->frame.value = kWidthUnits << 16 | page;
    packet->zbuf.value = kGfxWriteDepth;
    packet->xyoffset.value = kGfxScreenOffset;
    packet->scissor.value = kGfxScreenScissor;
    packet->clearRgbaq.value = Gif_Rgbaq(0);
    packet->clearFrom.value = Gif_Xyz2(kScreenX, kScreenY);
    packet->clearTo.value = Gif_Xyz2(kScreenX + kScreenWidth * 16, kScreenY + kScreenHeight * 16);
}

void sendStartRegisters()
{
    // One GIF tag and five registers, each a quadword of two words: 12 words, sent as 6 quadwords.
    // A register more needs both numbers raised.
    alignas(16) u64 packet[12];
    u64 *out = packet;
    Gif_PutRegisters(&out, true, {{kGsPabe, 0}, {kGsScanmsk, 0}, {kGsDthe, 0}, {kGsClamp_1, 0}, {kGsClamp_2, 0}});
    Dma_SendGif(packet, 6);
}

// The console's boot picture is wider than the game's: both of its buffers are cleared once in full.
void clearWideBuffers()
{
    GsDoubleBuffer buffers;
    sceGsSetDefDBuff(&buffers, kPsmCt32, 640, 448, kDepthGreaterEqual, kPsmZ24, 1);
    // The packets were written through the data cache, and DMA reads memory, so the cache goes out
    // first.
    FlushCache(0);
    sceGsSyncV(0);
    for (GsRegisterPacket &draw : buffers.draw) {
        sceGsPutDrawEnv(draw.tag);
        // The packets lie on this function's stack, so each transfer has to end before the
        // function returns.
        sceGsSyncPath(0, 0);
    }
}

} // namespace

void Gfx_Init()
{
    gGfx = {};
    sceGsResetPath();
    sceGsResetGraph(0, kInterlace, kNtsc, kFrameMode);
    sendStartRegisters();
    sceGsResetGraph(0, kInterlace, kNtsc, kFrameMode);
    clearWideBuffers();

    // 1 when the wait returns 0. Gfx_EndFrame flips it once for each frame.
    gGfx.fieldParity = sceGsSyncV(0) == 0;
    sceGsResetGraph(0, kInterlace, kNtsc, kFieldMode);
    sceGsSetDefDBuff(&gGfx.buffers, kPsmCt32, kScreenWidth, kScreenHeight, kDepthGreater, kPsmZ24, 1);
    setUpBuffer(&gGfx.buffers.draw[0], 0);
    setUpBuffer(&gGfx.buffers.draw[1], kSecondBufferPage);
    FlushCache(0);
}

void Gfx_BeginFrame()
{
    Dbg_BeginFrame();
    BtlObj_RebuildTable();
    Fade_UpdateAll();
}

// The swap clears the buffer that the frame was drawn for: its packets reach the picture only with the flush after it.
void Gfx_EndFrame(i32 blanks)
{
    // The overlays come last so that they lie over everything the frame has drawn.
    Fade_DrawScreen();
    PortQvo_SpecDraw(blanks);
    PortQuit_Draw(blanks);
    FontIcon_Tick(blanks);
    PadWatch_Update();
    PadWatch_Draw();
    Dbg_ProfColor("", 0);
    Dbg_EndFrame();
    sceGsSyncPath(0, 0);
    Vsync_Wait(blanks);
    // From here on Gfx_FramePage names the other buffer, so nothing that belongs to the finished
    // frame may be built after this step.
    gGfx.frame++;
    gGfx.fieldParity ^= 1;
    if (gSaveData)
        Port_MovePicture(gSaveData->screenPosX, gSaveData->screenPosY);
    sceGsSwapDBuff(&gGfx.buffers, gGfx.frame);
    sceGsSyncPath(0, 0);
}

u32 Gfx_FramePage()
{
    // A frame built while the counter is 5 goes to page 0, the next one, at 6, to page 112.
    return gGfx.frame & 1 ? 0 : kSecondBufferPage;
}

u64 Gfx_FrameRegister(u32 mask)
{
    // The mask fills the upper half, the width starts at bit 16 and the page is at the bottom:
    // without a mask, page 112 gives 0x80070.
    return u64{mask} << 32 | kWidthUnits << 16 | Gfx_FramePage();
}

void Gfx_ClearScreen(u32 mask, u32 colour)
{
    Dma_AddFrame(Gfx_FramePage(), kWidthUnits, mask);
    Dma_AddScissor(0, kScreenWidth - 1, 0, kScreenHeight - 1);
    // Depth writes are off only for the rectangle. Afterwards they are on again and the colour
    // mask is 0, but the scissor stays at the full screen.
    Dma_AddZbuf(kGfxDepthPage, 1);
    Dma_AddFillRect(kScreenX / 16, kScreenY / 16, kScreenWidth, kScreenHeight, colour);
    Dma_AddZbuf(kGfxDepthPage, 0);
    Dma_AddFrame(Gfx_FramePage(), kWidthUnits, 0);
}

// Writes corners only: the caller sets the primitive and its colour first. The screen's width has
// to be a multiple of 32, or a strip at the right stays uncovered.
void Gfx_PutScreen(u64 **cursor, bool end)
{
    constexpr i32 kStripeWidth = 32;
    constexpr i32 kStripes = kScreenWidth / kStripeWidth;
    Gif_PutListTag(cursor, end, kStripes, {kGsXyz2, kGsXyz2});
    // Read only now, because Gif_PutListTag has moved the cursor past its tag.
    u64 *out = *cursor;
    for (i32 i = 0; i < kStripes; i++) {
        const i32 x = kScreenX + i * kStripeWidth * 16;
        *out++ = Gif_Xyz2(x, kScreenY);
        *out++ = Gif_Xyz2(x + kStripeWidth * 16, kScreenY + kScreenHeight * 16);
    }
    *cursor = out;
}

// Needs room for 13 quadwords, the tag and twelve registers, and closes the GIF packet. Only
// registers of the first drawing context and shared ones are set.
void Gfx_PutDefaultEnv(u64 **cursor)
{
    Gif_PutRegisters(cursor, true,
                     {
                         {kGsTexa, 0x8000000000},
                         {kGsXyoffset_1, kGfxScreenOffset},
                         {kGsScissor_1, kGfxScreenScissor},
                         {kGsFrame_1, Gfx_FrameRegister()},
                         {kGsTest_1, kGfxDrawNear},
                         {kGsFba_1, 0},
                         {kGsZbuf_1, kGfxWriteDepth},
                         {kGsAlpha_1, kGfxBlend},
                         {kGsClamp_1, kGfxClampBoth},
                         {kGsPrmodecont, 1},
                         {kGsColclamp, 1},
                         {kGsTex1_1, kGfxBilinear},
                     });
}

void Gfx_AddDefaultEnv()
{
    u64 *out = Dma_BeginDirect();
    Gfx_PutDefaultEnv(&out);
    Dma_EndDirect(out);
}
