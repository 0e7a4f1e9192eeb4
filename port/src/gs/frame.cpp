#include "gs/frame.h"

#include "audio/menu_movie.h"
#include "core/environment.h"
#include "core/pace.h"
#include "core/settings.h"
#include "gs/chain.h"
#include "gs/draw/build.h"
#include "gs/draw/markers.h"
#include "gs/draw/records.h"
#include "gs/draw/settings.h"
#include "gs/interpolation/pacing.h"
#include "gs/texture/port/port_pictures.h"
#include "peer/tag_room.h"
#include "platform/clock.h"
#include "ui/overlay.h"

#include <algorithm>
#include <cfloat>
#include <cstdio>
#include <cstdlib>

std::atomic<i32> gsSkipFrame;
u64 gGpuEndNs;

namespace {

constexpr i32 kMostSkipped = 4; // frames in a row

i32 sSkipOn = -1;
i32 sSkipRun;
u32 sSkipped;

struct Span {
    float left = FLT_MAX;
    float right = -FLT_MAX;
};

// Portraits fade out towards the middle of the screen. Where the fade lies depends on all pieces of a portrait, so it
// is known only now.
void setPortraitEdges()
{
    Span portraits[2]; // left, right
    const auto isPortrait = [](const GsDraw &draw) {
        return draw.native == kDrawPlain && draw.vuProgram == kFromGs && draw.portraitEdge != 0;
    };
    for (u32 i = 0; i < gsDrawCount; i++) {
        const GsDraw &draw = gsDraws[i];
        if (!isPortrait(draw))
            continue;
        Span &span = portraits[draw.portraitEdge > 0];
        for (u32 v = draw.first; v < draw.first + draw.count; v++) {
            span.left = std::min(span.left, gsVerts[v].x);
            span.right = std::max(span.right, gsVerts[v].x);
        }
    }
    for (u32 i = 0; i < gsDrawCount; i++) {
        GsDraw &draw = gsDraws[i];
        if (!isPortrait(draw))
            continue;
        const bool right = draw.portraitEdge > 0;
        const Span &span = portraits[right];
        const float fade = 0.12f * (span.right - span.left) * gsScale;
        draw.portraitEdge = gsScale * (right ? span.right : span.left);
        draw.portraitShift = right ? -fade : fade;
    }
}

void printTagAudit()
{
    static bool done = false;
    if (done || !Port_TagBattleRenderActive() || !Port_GetTestEnv("KLX_TAG_RENDER_AUDIT"))
        return;
    done = true;
    std::fprintf(stderr, "tag render audit: actor-identities=1 interpolation-requested=%d\n", gsInterp.load());
}

bool shouldSkip(i32 behindUs)
{
    if (Port_GetEnv("KLW_SKIP_FORCE"))
        return sSkipRun == 0;
    if (gPortOverlayOpen || sSkipRun >= kMostSkipped)
        return false;
    if (Port_TagBattleRenderActive() && Port_TagCatchup())
        return true;
    const bool late = behindUs > static_cast<i32>(Port_BlankNs() / 1000);
    return late && GsDraw_FrameSkip() && !Port_GetEnv("KLW_UNCAPPED") && !Port_GetEnv("KLW_SHOT");
}

void skip_decide()
{
    const i32 behindUs = Port_PaceBehindUs();
    const bool skip = shouldSkip(behindUs);
    gsSkipFrame = skip;
    sSkipRun = skip ? sSkipRun + 1 : 0;
    sSkipped += skip;

    if (gGsFrame % 120 != 0 || !sSkipped || !Port_GetEnv("KLW_GS_VERBOSE"))
        return;
    std::fprintf(stderr,
                 "skip: %u ticks were not shown in the last 120 pictures (the game was %d.%d ms behind just now)\n",
                 sSkipped, behindUs / 1000, behindUs / 100 - behindUs / 1000 * 10);
    sSkipped = 0;
}

void showLists()
{
    if (sPortraitFrame == gGsFrame)
        setPortraitEdges();
    const u64 start = Clock_Now();
    if (sBackend)
        Interp_FrameEnd();
    gGpuEndNs += Clock_Now() - start;
}

} // namespace

i32 GsDraw_FrameSkip()
{
    if (sSkipOn < 0) {
        const char *text = Port_GetEnv("KLW_FRAME_SKIP");
        sSkipOn = text ? std::atoi(text) : Port_Setting("frame_skip", 1);
    }
    return sSkipOn;
}

void GsDraw_FrameSkipSet(i32 on)
{
    sSkipOn = on != 0;
    Port_SettingSave("frame_skip", sSkipOn);
}

void GsGpu_FrameEnd()
{
    if (sBackend) {
        TagMenuMovie_Maintain();
        TagMenuMovie_RetireTexture();
    }
    printTagAudit();
    sInGlowChain = 0;
    if (gGsResim)
        return;
    if (gsSkipFrame)
        Interp_SkipTick();
    else
        showLists();
    skip_decide();
}
