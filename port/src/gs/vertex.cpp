/*
 * Gathers vertices in gGs.vtx until the current primitive type has enough of them, draws, and
 * keeps the vertices that a strip or fan needs again. Drawing goes to the GPU renderer when it is
 * on, otherwise to the software one. Beside this runs a table of unrounded positions:
 * Port_SeamExact files them under their rounded coordinates, and queueVertex looks them up there
 * and prefers them. The flags in sVtxSeam must move together with gGs.vtx, since they decide
 * whether a triangle is widened.
 */
#include "gs/vertex.h"

#include "core/environment.h"
#include "gs/chain.h"
#include "gs/draw/primitives.h"
#include "gs/draw/records.h"
#include "gs/frame.h"
#include "gs/gif.h"
#include "gs/memory/memory.h"
#include "gs/raster/probes.h"
#include "gs/raster/software.h"
#include "gs/registers.h"
#include "gs/thread/render_thread.h"

#include <algorithm>
#include <atomic>
#include <bit>
#include <cmath>
#include <cstdlib>

GsDrawnFrame sTargets[kGsDrawnFrames];
i32 sTargetCount;

namespace {

// What stays queued after a primitive.
enum class Queue { kNone, kLast, kFirstAndLast, kAll };

struct PrimitiveRule {
    GsPrimitive drawnAs;
    i32 vertices;
    Queue after;
};
// Indexed by the primitive type. Four vertices are never reached, because queueVertex holds three
// at most.
constexpr PrimitiveRule kRules[8] = {
    {kGsPoint, 1, Queue::kNone},    {kGsLine, 2, Queue::kNone},    {kGsLine, 2, Queue::kLast},
    {kGsTriangle, 3, Queue::kNone}, {kGsTriangle, 3, Queue::kAll}, {kGsTriangle, 3, Queue::kFirstAndLast},
    {kGsSprite, 2, Queue::kNone},   {kGsSprite, 4, Queue::kAll}, // the reserved type never draws
};

// The game thread writes positions here while the render thread looks vertices up; `tag` is 0 during a change.
struct SeamPosition {
    std::atomic<u64> tag;
    std::atomic<float> x;
    std::atomic<float> y;
};
// Must stay 2 to the power of 14, as seamPosition keeps 14 bits of its hash.
constexpr u32 kSeamPositions = 16384;
SeamPosition sSeam[kSeamPositions];
std::atomic<i32> sSeamOn;
std::atomic<i32> sSeamWiden;

// Which queued vertices took an exact position.
bool sVtxSeam[3];

// Bit 63 keeps a key from ever being 0, the tag of an empty or changing slot. For x 0x8010, y
// 0x7FF0 and z 5 the key is 0x800000057FF08010.
constexpr u64 seamKey(u32 x, u32 y, u32 z)
{
    return 1ull << 63 | u64{z & 0xFFFFFF} << 32 | (y & 0xFFFF) << 16 | (x & 0xFFFF);
}

// The top 14 bits of the product choose the slot. Keys that share a slot overwrite each other, so
// a reader must compare the tag.
SeamPosition &seamPosition(u64 key)
{
    return sSeam[key * 0x9E3779B97F4A7C15 >> 50];
}

bool takeSeamPosition(u64 key, const GsXyoffset &offset, GsVertex *vertex)
{
    const SeamPosition &position = seamPosition(key);
    if (position.tag.load(std::memory_order_acquire) != key)
        return false;
    const float x = position.x.load(std::memory_order_acquire);
    const float y = position.y.load(std::memory_order_acquire);
    // The tag is read again because the game thread may have begun a change, or given the slot to
    // another key, since the first look.
    if (position.tag.load(std::memory_order_acquire) != key)
        return false;
    // Exact positions are in whole pixels but the offset is in sixteenths: 2058.25 with an offset
    // of 32768 becomes 10.25.
    vertex->x = x - static_cast<float>(offset.x) / 16;
    vertex->y = y - static_cast<float>(offset.y) / 16;
    return true;
}

void queueVertex(u32 x, u32 y, u32 z, const GsXyoffset &offset)
{
    // Only a triangle strip leaves three vertices queued. The oldest makes room, so 0, 1, 2 is
    // followed by 1, 2, 3.
    if (gGs.count == 3) {
        gGs.vtx[0] = gGs.vtx[1];
        gGs.vtx[1] = gGs.vtx[2];
        sVtxSeam[0] = sVtxSeam[1];
        sVtxSeam[1] = sVtxSeam[2];
        gGs.count = 2;
    }
    GsVertex &queued = gGs.vtx[gGs.count];
    // Subtracted as signed numbers, so that a vertex left of the offset turns negative: 32760 with
    // an offset of 32768 gives -0.5.
    queued = {
        .x = static_cast<float>(static_cast<i32>(x) - static_cast<i32>(offset.x)) / 16,
        .y = static_cast<float>(static_cast<i32>(y) - static_cast<i32>(offset.y)) / 16,
        .z = z,
        .s = std::bit_cast<float>(static_cast<u32>(gGs.st)),
        .t = std::bit_cast<float>(static_cast<u32>(gGs.st >> 32)),
        .q = gGs.q,
        .u = static_cast<i32>(gGs.uv & 0x3FFF),
        .v = static_cast<i32>(gGs.uv >> 16 & 0x3FFF),
        .rgba = static_cast<u32>(gGs.rgbaq),
    };
    // Comes after the rounded position is set, which stays in place when the lookup fails.
    sVtxSeam[gGs.count] = sSeamOn.load(std::memory_order_relaxed) && GsGpu_Enabled() &&
                          takeSeamPosition(seamKey(x, y, z), offset, &queued);
    gGs.count++;
}

void keepInQueue(Queue kept)
{
    switch (kept) {
    case Queue::kNone:
        gGs.count = 0;
        break;
    case Queue::kLast:
        gGs.vtx[0] = gGs.vtx[1];
        sVtxSeam[0] = sVtxSeam[1];
        gGs.count = 1;
        break;
    // The fan's centre stays first and the newest vertex becomes the second.
    case Queue::kFirstAndLast:
        gGs.vtx[1] = gGs.vtx[2];
        sVtxSeam[1] = sVtxSeam[2];
        gGs.count = 2;
        break;
    // The count stays at 3, and the next queueVertex drops the oldest.
    case Queue::kAll:
        break;
    }
}

// Finds the entry for a page or appends one. Once the table is full, further pages share entry 0.
i32 drawnFrame(i32 page)
{
    for (i32 i = 0; i < sTargetCount; i++)
        if (sTargets[i].page == page)
            return i;
    if (sTargetCount == kGsDrawnFrames)
        return 0;
    sTargets[sTargetCount] = {page, 0};
    return sTargetCount++;
}

// Triangles along a seam reach half an output pixel further, so that rounding leaves no gap between two models' parts.
void drawWidened(i32 context)
{
    const GsVertex *const p = gGs.vtx;
    const float centreX = (p[0].x + p[1].x + p[2].x) / 3;
    const float centreY = (p[0].y + p[1].y + p[2].y) / 3;
    // In units of the game's pixels: at a scale of 4 the reach is 0.125.
    const float reach = 0.5f / (gsScale > 0 ? gsScale : 1);
    GsVertex widened[3];
    for (i32 i = 0; i < 3; i++) {
        widened[i] = p[i];
        const float x = p[i].x - centreX;
        const float y = p[i].y - centreY;
        const float distance = std::sqrt(x * x + y * y);
        // A corner on the centre has no direction to move in, and dividing by its distance would
        // blow up.
        if (distance <= 0.0001f)
            continue;
        widened[i].x += x / distance * reach;
        widened[i].y += y / distance * reach;
    }
    GsGpu_Draw(kGsTriangle, context, widened);
}

void drawSoftware(GsPrimitive primitive, i32 target, i32 context)
{
    const GsVertex &first = gGs.vtx[0];
    switch (primitive) {
    case kGsPoint:
        return pixel(target, context, static_cast<i32>(first.x), static_cast<i32>(first.y), first.z, first.rgba);
    case kGsLine:
        return draw_line(target, context);
    case kGsTriangle:
        return draw_triangle(target, context);
    default:
        return draw_sprite(target, context);
    }
}

void draw(GsPrimitive primitive, const GsPrim &prim, const GsFrame &frame)
{
    const i32 context = prim.context;
    const i32 target = drawnFrame(frame.page);
    if (!GsGpu_Enabled())
        return drawSoftware(primitive, target, context);

    // A sprite one page wide clears memory that the game goes on to use as a texture.
    if (primitive == kGsSprite && !prim.textured && frame.width == 1 && gGsPageGen[frame.page]) {
        drawSoftware(primitive, target, context);
        // Marks this page and the next as changed; the modulo takes the last page round to 0.
        gGsPageGen[frame.page]++;
        gGsPageGen[(frame.page + 1) % kGsPages]++;
        return;
    }
    // A single rounded corner is enough to leave the triangle as it is. The test below looks at
    // the type itself, so strips and fans are not widened although they are drawn as triangles.
    const bool onSeam = sVtxSeam[0] && sVtxSeam[1] && sVtxSeam[2];
    if (prim.type == kGsTriangle && onSeam && sSeamWiden.load(std::memory_order_relaxed))
        return drawWidened(context);
    GsGpu_Draw(primitive, context, gGs.vtx);
}

} // namespace

void vertex(u32 x, u32 y, u32 z, i32 kick)
{
    const auto prim = std::bit_cast<GsPrim>(gGs.prim);
    const i32 context = prim.context;
    const auto frame = std::bit_cast<GsFrame>(gGs.frame[context]);
    const bool clearsMemory = prim.type == kGsSprite && frame.width == 1;
    // Resimulated and skipped frames draw nothing, yet sprites one page wide must still reach
    // memory.
    if ((gGsResim || gsSkipFrame) && !clearsMemory)
        return;

    sStat.vertices++;
    queueVertex(x, y, z, std::bit_cast<GsXyoffset>(gGs.xyoffset[context]));
    const PrimitiveRule &rule = kRules[prim.type];
    if (gGs.count < rule.vertices)
        return;
    if (kick && rule.drawnAs == kGsSprite)
        GsProbe_Sprite(context);
    if (kick && GsProbe_Primitive(context))
        draw(rule.drawnAs, prim, frame);
    // Happens even without a kick or when the probe refuses, so that a strip moves on past a
    // triangle that is not drawn.
    keepInQueue(rule.after);
}

// Takes x and y in sixteenths, as vertex() does, but z sixteen times as large: 0x1230 matches a
// vertex with z 0x123. The exact values are pixels before the offset is taken away.
void Port_SeamExact(i32 x, i32 y, i32 z, float exactX, float exactY)
{
    static bool switchesRead;
    if (!switchesRead) {
        switchesRead = true;
        const char *const rounded = Port_GetEnv("KLW_SEAM_ROUND");
        const char *const widen = Port_GetEnv("KLW_SEAM_WIDEN");
        // Widening is on unless the variable turns it off with 0.
        sSeamWiden = widen ? std::atoi(widen) : 1;
        sSeamOn = !(rounded && std::atoi(rounded));
    }
    const u64 key = seamKey(static_cast<u32>(x), static_cast<u32>(y), static_cast<u32>(z / 16));
    SeamPosition &position = seamPosition(key);
    // The tag goes to 0 first and gets its key last. Otherwise a reader could find a valid key
    // beside a half-written position.
    position.tag.store(0, std::memory_order_release);
    position.x.store(exactX, std::memory_order_release);
    position.y.store(exactY, std::memory_order_release);
    position.tag.store(key, std::memory_order_release);
}
