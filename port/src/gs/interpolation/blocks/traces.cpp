/*
 * Reports what matching and the camera's code decided, and lets parts of the picture be left out
 * of the blending to find the cause of an error. Everything is switched by environment variables,
 * which are read once, at first use. The InterpTrace functions only read the shared block tables
 * and write text, so each must be called while the state it reports still stands. The InterpTest
 * functions do change the result: one tells the caller to leave a block, the other puts words of
 * this tick back into sInterpBlend.
 */
#include "gs/interpolation/blocks/traces.h"

#include "core/environment.h"
#include "core/pace.h"
#include "gs/chain.h"
#include "gs/interpolation/blocks/camera.h"
#include "gs/interpolation/blocks/matching.h"
#include "gs/interpolation/decompose.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <cstdio>
#include <cstdlib>

namespace {

// Places in a block's uniforms, counted in floats; used here for printing only.
constexpr u32 kOriginWord = 32;
constexpr u32 kColourWord = 60;
constexpr u32 kLastWords = 68;

// Text that doesn't begin with a number counts as 0, not as the fallback, which stands only for a
// variable that isn't set.
i32 numberIn(const char *text, i32 fallback)
{
    return text ? std::atoi(text) : fallback;
}

// True during the one frame named in KLW_INTERP_JUMPS. Unset gives -1, which no frame matches.
bool tracesJumps()
{
    static const i32 frame = numberIn(Port_GetEnv("KLW_INTERP_JUMPS"), -1);
    return frame >= 0 && static_cast<u32>(frame) == gGsFrame;
}

// Program and layer in one figure for the printed lines: program number 4 with layer 2 gives 258.
u32 kindNumber(const InterpBlock &block)
{
    return static_cast<u32>(block.program << 6 | block.layer);
}

bool sameKind(const InterpBlock &a, const InterpBlock &b)
{
    return a.program == b.program && a.layer == b.layer;
}

struct Place {
    float x, y, w;
};

// Divides without looking at w. It is printed beside x and y, so that a place behind the camera
// can be recognised.
Place placeOf(const float clip[4])
{
    return {clip[0] / clip[3], clip[1] / clip[3], clip[3]};
}

Place placeOf(const GsVuBlock &block, const float point[3])
{
    float clip[4];
    interp_clip_pos(block, point, clip);
    return placeOf(clip);
}

// With no block of the kind, the number stays -1 and the distance FLT_MAX; callers must check the
// number before they index with it.
struct Nearest {
    i32 block = -1;
    float distance = FLT_MAX;
    i32 ofKind = 0; // blocks that were looked at
    i32 free = 0;
};

// The previous block of the same kind with the smallest distance.
template <class Distance>
Nearest nearest(const InterpBlock &info, Distance distanceTo)
{
    // Used blocks take part too and may win, since a near but taken partner is often the
    // explanation sought. On equal distances the lower number stays.
    Nearest found;
    for (u32 i = 0; i < sInterpPrevTick->blockCount; i++) {
        if (!sameKind(info, sInterpPrevTick->blocks[i]))
            continue;
        found.ofKind++;
        found.free += !sInterpUsed[i];
        if (const float distance = distanceTo(i); distance < found.distance) {
            found.distance = distance;
            found.block = static_cast<i32>(i);
        }
    }
    return found;
}

void printNoPartner(u32 block)
{
    const InterpBlock &info = sInterpTick->blocks[block];
    const float *now = gsVuUni[block].word;
    // No limit is passed, so the printed distance is the full sum and not one cut off early.
    const Nearest found =
        nearest(info, [now](u32 i) { return Interp_Difference(now, sInterpPrev[i].word, kModelWords); });
    // Stands in for a missing block, and the difference from its zeros is the block's size.
    // Distance and size show whether findNearby's twentieth was exceeded: 12 with a size of 200 is
    // above the 10 allowed.
    constexpr GsVuBlock kNothing = {};
    const float *was = found.block < 0 ? kNothing.word : sInterpPrev[found.block].word;
    std::fprintf(stderr,
                 "no partner for block %u: kind %u, %d of that kind before, nearest %d at distance %.3f (size %.3f), "
                 "used %d; bone row3 %.2f %.2f %.2f; before %.2f %.2f %.2f\n",
                 block, kindNumber(info), found.ofKind, found.block, found.distance,
                 Interp_Difference(now, kNothing.word, kModelWords), found.block >= 0 && sInterpUsed[found.block],
                 now[12], now[13], now[14], was[12], was[13], was[14]);
}

void printFirstDraw(u32 block)
{
    // Draws of kFromGs are passed over, as in drawsOf; their block number is not compared.
    const GsDraw *draw = std::find_if(gsDraws, gsDraws + gsDrawCount,
                                      [block](const GsDraw &d) { return d.vuProgram != kFromGs && d.block == block; });
    // Without indices there is no last vertex, and count - 1 would wrap around.
    if (draw == gsDraws + gsDrawCount || !draw->count)
        return;
    const float *misc = gsVuUni[block].word + kLastWords;
    const GsVuVertex &first = gsVuVerts[gsVuIdx[draw->first]];
    const float *last = gsVuVerts[gsVuIdx[draw->first + draw->count - 1]].quad[0];
    const float *at = first.quad[0], *colour = first.quad[1];
    std::fprintf(
        stderr,
        "  block %u draw %u: %u indices, tex %lx target-tex %d sampler %d mode %d %d %d %d misc %.1f %.1f %.1f "
        "%.1f blendc %.2f | v0 %.2f %.2f %.2f %.3f col %.0f %.0f %.0f %.0f | vlast %.2f %.2f %.2f %.3f\n",
        block, static_cast<u32>(draw - gsDraws), draw->count, draw->texture, draw->texIsTarget,
        static_cast<i32>(draw->sampler), draw->texMode, draw->tfx, draw->tcc, draw->alphaTest, misc[0], misc[1],
        misc[2], misc[3], draw->fix, at[0], at[1], at[2], at[3], colour[0], colour[1], colour[2], colour[3], last[0],
        last[1], last[2], last[3]);
}

// Pipeline and target are those of the block's last draw, and -1 when it has none.
struct BlockDraws {
    u32 count = 0;
    u32 tris = 0;
    i32 pipeline = -1;
    i32 target = -1;
};

BlockDraws drawsOf(u32 block)
{
    BlockDraws draws;
    for (u32 i = 0; i < gsDrawCount; i++) {
        const GsDraw &draw = gsDraws[i];
        if (draw.vuProgram == kFromGs || draw.block != block)
            continue;
        draws.count++;
        // Rounded down for each draw, so leftover indices don't add up to a triangle.
        draws.tris += draw.count / 3;
        draws.pipeline = draw.pipeline;
        draws.target = draw.target;
    }
    return draws;
}

void printBlock(u32 i, const InterpView &view)
{
    printFirstDraw(i);
    const InterpBlock &info = sInterpTick->blocks[i];
    const BlockDraws draws = drawsOf(i);
    const i32 pair = sInterpPair[i];
    // Both places are of this tick's first vertex, so they differ only by the uniforms. Without a
    // partner the old place is printed as zeros.
    const Place now = placeOf(gsVuUni[i], info.point);
    const Place was = pair == kNoPartner ? Place{} : placeOf(sInterpPrev[pair], info.point);
    const float *colour = gsVuUni[i].word + kColourWord;
    std::fprintf(stderr,
                 "block %u kind %u sig %08x pair %d scenery %d tris %u pipe %d target %d | now %.0f,%.0f w %.2f | was "
                 "%.0f,%.0f w %.2f | colour %.0f %.0f %.0f %.0f\n",
                 i, kindNumber(info), info.signature, pair, view.camera.isScene(gsVuUni[i].word + kCameraWord),
                 draws.tris, draws.pipeline, draws.target, now.x, now.y, now.w, was.x, was.y, was.w, colour[0],
                 colour[1], colour[2], colour[3]);
}

void writeFrameLines(const InterpView &view, u32 blended)
{
    // Opened at the first call and kept open for the rest of the run; an earlier file of that name
    // is emptied. If it can't be opened, nothing is written.
    static std::FILE *const file = [] {
        const char *path = Port_GetEnv("KLW_INTERP_FRAMES");
        return path ? std::fopen(path, "w") : nullptr;
    }();
    if (!file)
        return;
    const InterpCamera &camera = view.camera;
    const auto followers = std::ranges::count_if(Interp_BlocksOf(view), [](u32 i) { return sInterpFollow[i]; });
    // The camera figure holds two things: 103 is an agreed camera with 3 screens, while a value
    // below 100 means that none was agreed on.
    std::fprintf(file, "%u %u blocks %u paired %u jumped %u previous %u camera %d\n  follow %u\n",
                 static_cast<u32>(gPortVBlanks), gGsFrame.load(), sInterpTick->blockCount, blended,
                 static_cast<u32>(camera.jumped), sInterpPrevTick->blockCount, 100 * camera.agreed + camera.screenCount,
                 static_cast<u32>(followers));
}

// KLW_INTERP_ONE
struct Range {
    // The default holds no block, since block numbers start at 0.
    i32 first = -1;
    i32 last = -1;

    bool has(u32 block) const { return static_cast<i32>(block) >= first && static_cast<i32>(block) <= last; }
};

const Range &leftBlocks()
{
    static const Range range = [] {
        Range read;
        const char *text = Port_GetEnv("KLW_INTERP_ONE");
        // "12-20" reads both ends. "12" reads only one, and the range becomes that single block.
        // Text without a number leaves the range empty.
        if (text && std::sscanf(text, "%d-%d", &read.first, &read.last) == 1)
            read.last = read.first;
        return read;
    }();
    return range;
}

i32 keptPart()
{
    static const i32 part = numberIn(Port_GetEnv("KLW_INTERP_PART"), 0);
    return part;
}

bool isSkipped(u32 block, i32 which)
{
    const InterpBlock &info = sInterpTick->blocks[block];
    const bool model = info.program != kFromVuProgram6 && info.layer <= 1;
    const i32 pair = sInterpPair[block];
    // Asks for a partner first, as the previous blocks can't be indexed with kNoPartner.
    const bool moved = pair != kNoPartner && !Interp_SameModel(gsVuUni[block], sInterpPrev[pair]);
    // The cases overlap: 5 and 6 split the models of case 3 into those that moved and those that
    // stood still, and models without a partner fall under 3 and 7 only. Any other number, such as
    // the default 0, skips nothing.
    switch (which) {
    case 1:
        return info.program == kFromVuProgram6;
    case 2:
        return info.layer == 2;
    case 3:
        return model;
    case 4:
        return info.layer >= 3;
    case 5:
        return model && moved;
    case 6:
        return model && pair != kNoPartner && !moved;
    case 7:
        return pair == kNoPartner;
    default:
        return false;
    }
}

} // namespace

void InterpTrace_NoPartners()
{
    constexpr u32 kTraced = 14;
    // The frame is asked in the loop's condition, so on other frames the loop ends at once.
    // Matching calls this before findJumps dissolves any pair, so jumped blocks don't show up
    // here.
    for (u32 i = 0; i < std::min(sInterpTick->blockCount, kTraced) && tracesJumps(); i++) {
        if (sInterpPair[i] == kNoPartner)
            printNoPartner(i);
    }
}

void InterpTrace_Follow(u32 block, const float cameraMoved[3])
{
    constexpr u32 kTraced = 30;
    if (block >= kTraced || !tracesJumps())
        return;
    const InterpBlock &info = sInterpTick->blocks[block];
    // The same measure as in findFollowers, but without its limit and with used blocks included,
    // to show how close a refused block came.
    const Nearest found = nearest(info, [&](u32 i) {
        float off = 0;
        for (i32 axis = 0; axis < 3; axis++)
            off += std::abs(info.point[axis] - sInterpPrevTick->blocks[i].point[axis] - cameraMoved[axis]);
        return off;
    });
    constexpr InterpBlock kNothing = {};
    const float *was = (found.block < 0 ? kNothing : sInterpPrevTick->blocks[found.block]).point;
    std::fprintf(stderr,
                 "follow? block %u first vertex %.3f %.3f %.3f; camera went %.4f %.4f %.4f; %d free blocks of the kind "
                 "before; nearest (any) %d off by %.4f, its vertex %.3f %.3f %.3f, used %d\n",
                 block, info.point[0], info.point[1], info.point[2], cameraMoved[0], cameraMoved[1], cameraMoved[2],
                 found.free, found.block, found.distance, was[0], was[1], was[2],
                 found.block >= 0 && sInterpUsed[found.block]);
}

void InterpTrace_Jump(u32 block, const InterpCamera &camera)
{
    if (!tracesJumps())
        return;
    const GsVuBlock &uniforms = gsVuUni[block];
    const InterpBlock &info = sInterpTick->blocks[block];
    float clip[4], clipWas[4];
    interp_clip_pos(uniforms, info.point, clip);
    // Where the camera's change alone would put the vertex. If that is near the old place, the
    // camera explains the jump; if not, the model itself moved. It tells something only when the
    // view's camera was agreed on.
    Interp_Transform(camera.D, clip, clipWas);
    const Place now = placeOf(clip), byCamera = placeOf(clipWas);
    // Indexes with the partner, so the pair must still be in place when this is called.
    const Place was = placeOf(sInterpPrev[sInterpPair[block]], info.point);
    const float *pivot = uniforms.word + kOriginWord;
    std::fprintf(stderr,
                 "jump block %u layer %.0f now %.0f,%.0f w %.1f; was %.0f,%.0f w %.1f; by the camera alone %.0f,%.0f w "
                 "%.1f; pivot %.1f %.1f %.1f point %.1f %.1f %.1f\n",
                 block, static_cast<double>(info.layer), now.x, now.y, now.w, was.x, was.y, was.w, byCamera.x,
                 byCamera.y, byCamera.w, pivot[0], pivot[1], pivot[2], info.point[0], info.point[1], info.point[2]);
}

void InterpTrace_CameraPlaced(u32 block, const InterpCamera &camera)
{
    // Comes before drawsOf, which goes through all draws, so that other frames don't pay for it.
    if (!tracesJumps())
        return;
    const InterpBlock &info = sInterpTick->blocks[block];
    const BlockDraws draws = drawsOf(block);
    const float *colour = gsVuUni[block].word + kColourWord;
    std::fprintf(
        stderr,
        "camera-placed block %u: program kind %d, layer %.0f, %u draws, %u triangles, pipeline %d, colour %.0f "
        "%.0f %.0f %.0f, bone moves %d\n",
        block, info.program, static_cast<double>(info.layer), draws.count, draws.tris, draws.pipeline, colour[0],
        colour[1], colour[2], colour[3], camera.bonesInView);
}

void InterpTrace_Cut(const InterpView &view, const InterpCutSigns &signs)
{
    static const bool wanted = Port_GetEnv("KLW_INTERP_CUTLOG") != nullptr;
    if (!wanted)
        return;
    // Counted after findJumps, so jumped blocks are missing. It covers this view only, while the
    // number of blocks printed beside it is that of the whole tick.
    const auto paired =
        std::ranges::count_if(Interp_BlocksOf(view), [](u32 i) { return sInterpPair[i] != kNoPartner; });
    std::fprintf(stderr,
                 "cut? frame %u: agreed %d, still in view %u, far %u, camera move %.0f; fighter parts %u, big %u; "
                 "blocks %u, paired %u\n",
                 gGsFrame.load(), view.camera.agreed, signs.inView, signs.far, view.camera.movement, signs.fighterParts,
                 signs.bigMoves, sInterpTick->blockCount, static_cast<u32>(paired));
}

void InterpTrace_View(const InterpView &view, u32 blended)
{
    constexpr u32 kFirstTraced = 10, kLastTraced = 42;
    // Goes to its own file for every view and frame, whatever KLW_INTERP_JUMPS says; the block
    // lines below belong to the chosen frame.
    writeFrameLines(view, blended);
    if (!tracesJumps())
        return;
    for (const u32 i : Interp_BlocksOf(view)) {
        if (i >= kFirstTraced && i <= kLastTraced)
            printBlock(i, view);
    }
}

bool InterpTest_LeavesBlock(u32 block)
{
    static const i32 skipped = numberIn(Port_GetEnv("KLW_INTERP_SKIP"), 0);
    // The range of KLW_INTERP_ONE leaves whole blocks only while KLW_INTERP_PART is 0. With a part
    // chosen, the block is blended and InterpTest_KeepPart then undoes some of it.
    return (leftBlocks().has(block) && !keptPart()) || isSkipped(block, skipped);
}

// Copies words of this tick over the blended ones, so it must run after the block's blend has been
// written, or the blend would cover them again.
void InterpTest_KeepPart(u32 block)
{
    if (!leftBlocks().has(block))
        return;
    const float *now = gsVuUni[block].word;
    float *out = sInterpBlend[block].word;
    // The end is not included: keep(56, 60) copies words 56 to 59.
    const auto keep = [&](u32 from, u32 to) { std::copy(now + from, now + to, out + from); };
    // Part 1 holds the model and words 56 to 59, part 2 the camera and the same four words, part 3
    // model and camera without them. Whatever is not held stays blended, which shows which group
    // of words causes an error.
    switch (keptPart()) {
    case 1:
        keep(0, kModelWords);
        keep(56, 60);
        break;
    case 2:
        keep(40, 60);
        break;
    case 3:
        keep(0, 56);
        break;
    }
}
