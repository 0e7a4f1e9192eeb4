/*
 * Builds the register packets for a pair of frame buffers and sends them to the GIF.
 * sceGsSetDefDBuff places both buffers and their common depth buffer one after another from page
 * 0. sceGsSwapDBuff takes one of the two packets, notes its frame page in gGsMainFbp and sends it
 * through sceGsPutDrawEnv.
 */
#include "gs/display.h"

#include "gs/chain.h"
#include "gs/interpolation/pacing.h"
#include "gs/memory/memory.h"
#include "gs/registers.h"
#include "gs/thread/render_thread.h"

#include <cstring>

// Whoever draws and shows pictures reads it. The game's swap changes it, and waits before until the last frame's
// pictures have all been shown and the render thread is idle.
i32 gGsMainFbp = -1;

namespace {

constexpr u32 kCentre = 2048 * 16; // of the drawing space, in sixteenths of a pixel
constexpr u64 kDepthAlwaysPasses = 0x30000;

GsRegisterPacket packet(u64 page, u64 depthPage, u32 psm, u32 width, u32 height, u32 depthTest, u32 depthPsm,
                        bool clears)
{
    constexpr u64 kEndOfPacket = 1 << 15;
    // The clearing writes are always filled in, but the tag counts them only when asked, so
    // without a clear the GIF stops after the first eight.
    const u64 writes = clears ? 14 : 8;
    // The picture lies around the centre: a width of 512 gives 32768 - 4096 = 28672 on the left
    // and 36864 on the right.
    const u64 left = kCentre - width / 2 * 16;
    const u64 top = kCentre - height / 2 * 16;
    const u64 right = kCentre + width / 2 * 16;
    const u64 bottom = kCentre + height / 2 * 16;
    const u64 test = depthTest ? 1 << 16 | (depthTest & 3) << 17 : 0;

    GsRegisterPacket p{};
    p.tag[0] = 1ull << 60 | kEndOfPacket | writes;
    p.tag[1] = kGsAd;
    // The width counts in steps of 64 pixels, rounded up: 640 gives 10.
    p.frame = {page | u64{(width + 63) / 64} << 16 | u64{psm} << 24, kGsFrame_1};
    // Without a depth test the top bit set here also masks depth writes.
    p.zbuf = {depthPage | u64{depthPsm & 0xF} << 24 | u64{!depthTest} << 32, kGsZbuf_1};
    p.xyoffset = {left | top << 32, kGsXyoffset_1};
    p.scissor = {u64{width - 1} << 16 | u64{height - 1} << 48, kGsScissor_1};
    p.prmodecont = {1, kGsPrmodecont};
    p.colclamp = {1, kGsColclamp};
    p.dthe = {psm >> 1 & 1, kGsDthe};
    p.test = {test, kGsTest_1};

    // The sprite has to pass whatever depth is stored, so the test is opened for it and set back
    // by clearTestAfter. Its own depth is zero.
    p.clearTest = {kDepthAlwaysPasses, kGsTest_1};
    p.clearPrim = {kGsSprite, kGsPrim};
    p.clearRgbaq = {0, kGsRgbaq};
    p.clearFrom = {left | top << 16, kGsXyz2};
    p.clearTo = {right | bottom << 16, kGsXyz2};
    p.clearTestAfter = {test, kGsTest_1};
    return p;
}

} // namespace

i32 sceGsSetDefDBuff(GsDoubleBuffer *record, u32 psm, u32 width, u32 height, u32 depthTest, u32 depthPsm, i32 clear)
{
    const u32 bytesPerPixel = psm & 2 ? 2 : 4;
    // Pages of 8192 bytes, rounded up: 512 by 448 at 4 bytes takes 112, so the buffers start at 0
    // and 112 and the depth at 224.
    const u32 pages = (width * height * bytesPerPixel + 8191) / 8192;
    *record = {};
    for (u32 buffer = 0; buffer < 2; buffer++)
        record->draw[buffer] = packet(buffer * pages, 2 * pages, psm, width, height, depthTest, depthPsm, clear != 0);
    return 0;
}

i32 sceGsPutDrawEnv(const u64 *tag)
{
    // The lower 15 bits count the writes; the tag itself is one quadword more.
    const u32 loops = tag[0] & 0x7FFF;
    Port_GsGifChannel(static_cast<u32>(reinterpret_cast<std::uintptr_t>(tag)), loops + 1, 0);
    return 0;
}

i32 sceGsSwapDBuff(GsDoubleBuffer *record, u32 which)
{
    const GsRegisterPacket &shown = record->draw[which & 1];
    GsGpu_InterpPreempt();
    Gs_RenderIdle();
    gGsMainFbp = std::bit_cast<GsFrame>(shown.frame.value).page;
    return sceGsPutDrawEnv(shown.tag);
}
