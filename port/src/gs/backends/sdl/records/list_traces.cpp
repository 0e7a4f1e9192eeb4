/*
 * Tells what is in the frame's list of draws, on stderr or in a table of comma-separated values.
 * ListTraces_LogHud measures the geometry of the two HUD sides, ListTraces_Run tells counts, a
 * cut, one dumped draw and the tail, and ListTraces_AuditTag counts draws and clears of the main
 * buffer. They read the shared gsDraws and gsVerts, so they must run while the list is still in
 * place.
 */
#include "gs/backends/sdl/records/list_traces.h"

#include "core/environment.h"
#include "core/fnv_hash.h"
#include "gs/backends/clear_draw.h"
#include "gs/backends/draw_trace.h"
#include "gs/backends/sdl/device.h"
#include "gs/backends/sdl/pipelines.h"
#include "gs/chain.h"
#include "gs/display.h"
#include "gs/draw/statistics.h"
#include "gs/frame.h"

#include <algorithm>
#include <cstdio>
#include <span>

namespace sdlgpu {

namespace {

std::span<const GsDrawVertex> verticesOf(const GsDraw &draw)
{
    return {gsVerts + draw.first, draw.count};
}

// Only for these draws do first and count refer to gsVerts. With a vertex program they count
// indices, so callers ask here before they touch the vertices.
bool isGsDraw(const GsDraw &draw)
{
    return draw.native == kDrawPlain && draw.vuProgram == kFromGs;
}

i32 baseOf(i32 target)
{
    // A target outside the table gives 0 instead of a read beyond its end.
    return target >= 0 && target < gsTargetCount ? gsTargets[target].base : 0;
}

// What one side's HUD drew in a frame.
struct HudGeometry {
    u32 vertices = 0;
    // The box starts inside out, so the first vertex sets all four edges.
    float x0 = 1e9F, y0 = 1e9F, x1 = -1e9F, y1 = -1e9F;
    u64 signature = kFnvStart;

    void add(const GsDrawVertex &v)
    {
        vertices++;
        x0 = std::min(x0, v.x);
        y0 = std::min(y0, v.y);
        x1 = std::max(x1, v.x);
        y1 = std::max(y1, v.y);
        // The last signature is the start of the next, so the order of the vertices counts as well
        // as their bytes.
        signature = FnvHash_Of(&v, sizeof(v), signature);
    }
};

std::FILE *hudLog()
{
    static std::FILE *const sFile = [] {
        const char *name = Port_GetTestEnv("KLX_HUD_GEOMETRY_LOG");
        std::FILE *file = name ? std::fopen(name, "w") : nullptr;
        if (file) {
            // Without a buffer each row reaches the file at once, and the rows so far survive a
            // crash.
            std::setvbuf(file, nullptr, _IONBF, 0);
            std::fputs("present,tick,frame,side,vertices,x0,y0,x1,y1,signature\n", file);
        }
        return file;
    }();
    return sFile;
}

void tellDropped(const GsDraw &draw)
{
    std::fprintf(stderr,
                 "cut: first dropped draw: native %d target %d (fbp %03x) vu %d count %u tex_is_target %d mode %d %d "
                 "%d %d\n",
                 draw.native, draw.target, baseOf(draw.target), draw.vuProgram, draw.count, draw.texIsTarget,
                 draw.texMode, draw.tfx, draw.tcc, draw.alphaTest);
}

void dump()
{
    u32 index;
    if (!DrawTrace_NumberForFrame(Port_GetEnv("KLW_GPU_DUMP"), &index) || index >= gsDrawCount ||
        !isGsDraw(gsDraws[index]))
        return;
    const GsDraw &draw = gsDraws[index];
    std::fprintf(stderr, "dump: draw %u: %u vertices, pipeline key %08x, mode %d %d %d %d\n", index, draw.count,
                 Pipelines_Key(draw.pipeline), draw.texMode, draw.tfx, draw.tcc, draw.alphaTest);
    u32 number = 0;
    for (const GsDrawVertex &v : verticesOf(draw)) {
        std::fprintf(stderr, "dump: %3u (%.2f, %.2f) z %.9f st %.4f %.4f q %.5f rgba %u %u %u %u\n", number++, v.x, v.y,
                     v.z, v.s, v.t, v.q, v.r, v.g, v.b, v.a);
    }
}

void tellTailDraw(u32 index)
{
    const GsDraw &draw = gsDraws[index];
    // Draws that are not plain show 0 for the pipeline key, and draws without GS vertices show 0
    // for x, as those look-ups are not made for them.
    std::fprintf(stderr,
                 "tail: draw %u native %d target %d vu %d first %u count %u pipeline key %08x mode %d %d %d %d misc "
                 "%.0f %.0f %.0f %.0f x %.1f..\n",
                 index, draw.native, draw.target, draw.vuProgram, draw.first, draw.count,
                 draw.native == kDrawPlain ? Pipelines_Key(draw.pipeline) : 0, draw.texMode, draw.tfx, draw.tcc,
                 draw.alphaTest, draw.alphaRef, draw.dateMode, draw.fba, draw.texelSnap,
                 isGsDraw(draw) ? gsVerts[draw.first].x : 0);
    // Vertices are told for the last three draws only, and for at most 12 each: of 10 draws these
    // are 7, 8 and 9.
    if (index + 3 < gsDrawCount || !isGsDraw(draw) || draw.count > 12)
        return;
    for (const GsDrawVertex &v : verticesOf(draw)) {
        std::fprintf(stderr, "tail:    (%.1f, %.1f) z %.6f st %.4f %.4f q %.3f rgba %u %u %u %u\n", v.x, v.y, v.z, v.s,
                     v.t, v.q, v.r, v.g, v.b, v.a);
    }
}

} // namespace

void ListTraces_LogHud()
{
    std::FILE *file = hudLog();
    if (!file)
        return;
    static u32 sPresents;
    // Counted even when neither side drew anything, so such a present shows as a gap in the first
    // column.
    sPresents++;
    HudGeometry sides[2];
    for (u32 i = 0; i < gsDrawCount; i++) {
        const GsDraw &draw = gsDraws[i];
        // Bit 2 of the anchor is ignored: 2 and 6 give side 0, 3 and 7 give side 1. Other anchors
        // fall outside 0 to 1 and are passed over.
        const i32 side = (draw.anchor & ~4) - 2;
        if (!isGsDraw(draw) || baseOf(draw.target) != gGsMainFbp || side < 0 || side > 1)
            continue;
        for (const GsDrawVertex &v : verticesOf(draw))
            sides[side].add(v);
    }
    for (u32 side = 0; side < 2; side++) {
        const HudGeometry &hud = sides[side];
        if (!hud.vertices)
            continue;
        std::fprintf(file, "%u,%llu,%u,%u,%u,%.5f,%.5f,%.5f,%.5f,%016llx\n", sPresents,
                     static_cast<unsigned long long>(gDrawStartNs), gGsFrame.load(), side, hud.vertices, hud.x0, hud.y0,
                     hud.x1, hud.y1, static_cast<unsigned long long>(hud.signature));
    }
}

void ListTraces_Run()
{
    DrawTrace_TellCounts(Pipelines_Count());
    // The counts are told before the cut; the dump and the tail come after it and go by the
    // gsDrawCount they find then.
    if (const GsDraw *dropped = DrawTrace_Cut())
        tellDropped(*dropped);
    dump();
    for (u32 i = DrawTrace_Tail(); i < gsDrawCount; i++)
        tellTailDraw(i);
}

void ListTraces_AuditTag()
{
    if (!Port_GetTestEnv("KLX_TAG_PRESENT_AUDIT"))
        return;
    u32 draws = 0;
    u32 clears = 0;
    u32 first = 0;
    for (u32 i = 0; i < gsDrawCount; i++) {
        if (baseOf(gsDraws[i].target) != gGsMainFbp)
            continue;
        // True for the first draw into the main buffer only, whose place in the list is kept.
        if (!draws++)
            first = i;
        float depth;
        clears += clear_draw(&gsDraws[i], Pipelines_Key(gsDraws[i].pipeline), &depth) != 0;
    }
    // A frame that draws to the main buffer without clearing it is told each time, one with a
    // clear only when its number divides by 30. Without such draws nothing is told.
    if (!draws || (clears && gGsFrame % 30))
        return;
    std::fprintf(stderr, "tag present audit: frame=%u fbp=%x main-draws=%u clears=%u first=%u skipped=%d\n",
                 gGsFrame.load(), gGsMainFbp, draws, clears, first, gsSkipFrame.load());
}

} // namespace sdlgpu
