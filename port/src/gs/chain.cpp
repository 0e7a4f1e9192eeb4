/*
 * Follows the DMA lists in memory and feeds their data to the VIF or the GIF. A VIF1 list is drawn
 * by drawList, which sends every block through chain_block and then closes the frame with
 * chain_end, where gGsFrame moves on. With a render thread, Port_GsVif1Chain waits for its earlier
 * work and then hands the list over. GIF transfers go straight to Gs_Gif and end no frame. Both
 * entries call gs_on first, so the first transfer of either kind starts the renderer.
 */
#include "gs/chain.h"

#include "core/environment.h"
#include "core/pace.h"
#include "core/start/exit.h"
#include "gs/draw/records.h"
#include "gs/frame.h"
#include "gs/frame_times.h"
#include "gs/gif.h"
#include "gs/interpolation/pacing.h"
#include "gs/raster/probes.h"
#include "gs/raster/software.h"
#include "gs/registers.h"
#include "gs/thread/render_thread.h"
#include "gs/vu1/state.h"
#include "platform/clock.h"
#include "platform/message_box.h"
#include "stages/filters/cross_fade.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>

std::atomic<u32> gGsFrame;
i32 gGsResim;
GsFrameStatistics sStat;

namespace {

constexpr u32 kMostTags = 100000; // more is a list that never ends

enum TagId { kRefe, kCnt, kNext, kRef, kRefs, kCall, kRet, kEnd };

struct DmaTag {
    u32 quadwords : 16;
    u32 : 12;
    u32 id : 3;
    u32 interrupt : 1;
    u32 address;
    u32 vifCodes[2];
};
static_assert(sizeof(DmaTag) == 16);

// The game's lists name the console's addresses, which are this process's too. With the top bit they mean the
// scratchpad.
template <class T>
const T *at(u32 address)
{
    // The lower 14 bits are kept, so 0x80000010 becomes 0x70000010.
    if (address >> 31)
        address = 0x70000000 | (address & 0x3FFF);
    return reinterpret_cast<const T *>(std::uintptr_t{address});
}

bool dataFollowsTag(u32 id)
{
    // For the ids not named here (refe, ref and refs) the data lies at the tag's address instead.
    return id == kCnt || id == kNext || id == kCall || id == kRet || id == kEnd;
}

// What KLW_GS asks for: "gpu", another text for the software rasteriser, or null for no graphics at all.
const char *gs_mode()
{
    const char *const mode = Port_GetEnv("KLW_GS");
    if (!mode)
        return "gpu";
    const bool off = !std::strcmp(mode, "none") || !std::strcmp(mode, "off") || !std::strcmp(mode, "0");
    return off ? nullptr : mode;
}

// It would run on unseen, and as fast as it can.
[[noreturn]] void endWithoutRenderer()
{
    constexpr i32 kExitNoRenderer = 1;
    constexpr const char *kMessage =
        "No renderer could be started. The game needs a graphics card whose driver has Vulkan or OpenGL 3.3.";
    std::fprintf(stderr, "klw: %s\n", kMessage);
    if (!Port_GetEnv("KLX_RENDER_TEST"))
        MessageBox_Show("Klexane", kMessage);
    Port_Exit(kExitNoRenderer);
}

bool isReportedFrame()
{
    // The frame number is tested first, so the environment is searched only on frames 0 to 3 and
    // on multiples of 60.
    return (gGsFrame < 4 || gGsFrame % 60 == 0) && Port_GetEnv("KLW_GS_VERBOSE");
}

void startCrossFade()
{
    static const char *const frame = Port_GetEnv("KLW_XFADE_AT");
    if (!frame || gGsFrame != static_cast<u32>(std::atoi(frame)))
        return;
    ScrXfade_RequestCapture();
    ScrXfade_Start(1, 1.0_r);
}

void drawList(u32 tadr, i32 tte)
{
    // Taken once as the list starts; chain_end looks at this copy to decide whether the frame
    // counts.
    gGsResim = gPortResim;
    GsGpu_ListStart();
    walk_chain(tadr, tte, chain_block);
    chain_end();
}

void sendGifChain(u32 address)
{
    for (u32 tags = 0; tags < kMostTags; tags++) {
        const auto *const tag = at<DmaTag>(address);
        address += sizeof(DmaTag);
        if (dataFollowsTag(tag->id)) {
            Gs_Gif(at<void>(address), tag->quadwords);
            // A cnt tag at 0x1000 with 2 quadwords has its data at 0x1010 and the next tag at
            // 0x1030. Only next jumps elsewhere; call and ret go on behind their data here, unlike
            // in walk_chain.
            address = tag->id == kNext ? tag->address : address + tag->quadwords * 16;
        } else {
            Gs_Gif(at<void>(tag->address), tag->quadwords);
        }
        // Tested after the sending, because the last tag can carry data too.
        if (tag->id == kEnd || tag->id == kRefe)
            return;
    }
}

} // namespace

i32 gs_on()
{
    // -1 until the first call. The answer is stored before Gs_RenderStart, so a call made during
    // the start returns at once instead of starting a second time.
    static std::atomic<i32> on{-1};
    if (on >= 0)
        return on;
    const char *const mode = gs_mode();
    on = mode ? 1 : 0;
    gGs.prmodecont = 1;
    GsProbe_Start();
    if (mode && !std::strcmp(mode, "gpu")) {
        Gs_RenderStart();
        if (!GsGpu_Enabled())
            endWithoutRenderer();
    }
    return on;
}

void walk_chain(u32 tadr, i32 tte, GsBlockHandler block)
{
    // Two return addresses, like the two address stack registers of the DMA channel. A deeper call
    // jumps without storing one, which keeps the array in bounds.
    u32 returns[2];
    u32 depth = 0;
    for (u32 tags = 0; tags < kMostTags; tags++) {
        const auto *const tag = at<DmaTag>(tadr);
        const u32 after = tadr + sizeof(DmaTag);
        const u32 afterData = after + tag->quadwords * 16;
        if (GsProbe_Dumps())
            std::fprintf(stderr, "  dma tag at %08x: id %u qwc %u addr %08x | %08x %08x (depth %u)\n", tadr, tag->id,
                         tag->quadwords, tag->address, tag->vifCodes[0], tag->vifCodes[1], depth);

        // The block goes out before the jump, so the data of a call comes ahead of the list that
        // it calls.
        block(at<u32>(tadr), at<u32>(dataFollowsTag(tag->id) ? after : tag->address), tag->quadwords, tte);
        switch (tag->id) {
        case kCnt:
            tadr = afterData;
            break;
        case kNext:
            tadr = tag->address;
            break;
        case kRef:
        case kRefs:
            tadr = after;
            break;
        case kCall:
            if (depth < 2)
                returns[depth++] = afterData;
            tadr = tag->address;
            break;
        case kRet:
            // A ret outside a call ends the list.
            if (!depth)
                return;
            tadr = returns[--depth];
            break;
        // Refe and end, the only ids left of the eight that three bits can hold.
        default:
            return;
        }
    }
}

void chain_block(const u32 *tag, const u32 *data, u32 qwc, i32 tte)
{
    sStat.dmaTags++;
    // The VIF codes in the tag's upper half go first, since they can say what to do with the data
    // behind them.
    if (tte)
        vif(tag + 2, 2);
    vif(data, qwc * 4);
}

void chain_end()
{
    if (isReportedFrame())
        std::fprintf(stderr,
                     "gs: frame %u: %u DMA tags, %u VIF codes, %u DIRECT qwords, %u GIF tags, %u register writes, %u "
                     "vertices, %u image qwords, %d targets\n",
                     gGsFrame.load(), sStat.dmaTags, sStat.vifCodes, sStat.directQuadwords, sStat.gifTags,
                     sStat.registerWrites, sStat.vertices, sStat.imageQuadwords, sTargetCount);
    GsProbe_FrameEnd();
    // Zeroed only after the report above has read the counts, so that each list is counted on its
    // own.
    sStat = {};

    GsVu1_FrameEnd();
    if (GsGpu_Enabled())
        GsGpu_FrameEnd();
    startCrossFade();
    if (!GsGpu_Enabled())
        GsProbe_Screenshot();
    for (GsDrawnFrame &frame : sTargets)
        frame.pixels = 0;

    // Moved on only now, because startCrossFade above compares the number of the list that just
    // ended. The old number is kept for the message below.
    const u32 frame = gGsFrame;
    if (!gGsResim)
        gGsFrame = frame + 1;
    if (sMissingTex && Port_GetEnv("KLW_GS_VERBOSE"))
        std::fprintf(stderr, "gs: frame %u: %u texel reads from textures that were never uploaded\n", frame,
                     sMissingTex);
    sMissingTex = 0;
}

void Port_GsVif1Chain(u32 tadr, i32 tte)
{
    if (!gs_on())
        return;
    if (!GsGpu_Enabled())
        return drawList(tadr, tte);

    const u64 started = Clock_Now();
    // With a render thread the measured time is the wait for its earlier work, without one it is
    // the drawing itself. The new list is handed over after the second clock reading and so is not
    // part of it.
    if (Gs_RenderThreaded()) {
        GsGpu_InterpHurry(1);
        Gs_RenderIdle();
    } else {
        drawList(tadr, tte);
    }
    FrameTimes_Add(started, Clock_Now());
    if (Gs_RenderThreaded())
        Gs_RenderList(tadr, static_cast<u32>(tte));
}

void Port_GsGifChannel(u32 address, u32 qwc, i32 chain)
{
    if (!gs_on())
        return;
    // The game thread passes the transfer on to the render thread, while the render thread itself
    // falls through and carries it out below.
    if (!Gs_RenderThreaded())
        GsGpu_InterpPreempt();
    else if (!Gs_OnRenderThread())
        return Gs_RenderGifChannel(address, qwc, chain);

    gGsResim = gPortResim;
    if (chain)
        sendGifChain(address);
    else
        Gs_Gif(at<void>(address), qwc);
}
