/*
 * Presents the last picture again without disturbing the list being recorded. Gs_HoldFrame can be
 * called as often as one likes, as it returns early until the interval has passed.
 */
#include "gs/interpolation/hold_frame.h"

#include "core/environment.h"
#include "gs/chain.h"
#include "gs/display.h"
#include "gs/draw/settings.h"
#include "gs/draw/utilities.h"
#include "gs/interpolation/list_counts.h"
#include "gs/thread/render_thread.h"
#include "gs/window/video.h"
#include "peer/tag_room.h"
#include "platform/clock.h"

#include <cstdio>

namespace {

constexpr u64 kInterval = 33'000'000;

// Tests of tag-team battles see that a held picture doesn't change.
bool isAudited()
{
    constexpr i32 kMostAudits = 32;
    static i32 audits;
    // The counter comes last, so only calls that really lead to an audit use up the 32.
    return Port_TagBattleRenderActive() && Port_GetTestEnv("KLX_TAG_PRESENT_AUDIT") && audits++ < kMostAudits;
}

void present()
{
    // With the counts at zero the back end finds nothing new to draw. Putting them back lets
    // recording go on where it stopped.
    const ListCounts kept = ListCounts_Get();
    ListCounts_Set({});
    sBackend->frame();
    ListCounts_Set(kept);
}

void presentAudited()
{
    const i32 target = GsDraw_TargetGet(gGsMainFbp, 0);
    const u32 before = tag_present_hash(target);
    present();
    const u32 after = tag_present_hash(target);
    std::fprintf(stderr, "tag hold pixels: frame=%u target=%d pending-draws=%u before=%08X after=%08X stable=%d\n",
                 gGsFrame.load(), target, gsDrawCount, before, after, before == after);
}

} // namespace

void Gs_HoldFrame()
{
    static u64 last;
    // With OpenGL and a render thread, only that thread may present.
    const bool foreign = Gs_RenderThreaded() && GsGpu_BackendIsGl() && !Gs_OnRenderThread();
    const u64 now = Clock_Now();
    if (!sBackend || foreign || now - last < kInterval)
        return;
    last = now;
    Gs_RenderIdle();
    if (isAudited())
        presentAudited();
    else
        present();
}
