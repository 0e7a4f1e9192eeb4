/*
 * Describes a finished draw list so that the next tick can find the same things again. Draws of
 * vector unit programs mark the block they use with a hash of their vertices, while plain 2D
 * triangles are cut into small connected pieces, sorted by key. Interp_History has to succeed
 * first, since the rest writes through the pointers it sets. Interp_Capture fills sInterpTick, and
 * interp_remember then swaps it with sInterpPrevTick and copies the lists, so that the next
 * capture overwrites the older tick.
 */
#include "gs/interpolation/capture.h"

#include "core/environment.h"
#include "core/fnv_hash.h"
#include "gs/display.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <tuple>
#include <utility>

InterpTick *sInterpTick;
InterpTick *sInterpPrevTick;
GsVuBlock *sInterpPrev;
GsDrawVertex *sInterpPrevVerts;
GsVuBlock *sInterpBlend;
GsDrawVertex *sInterpBlendVerts;
ScreenPoint *sInterpPlanPoint;
u32 *sInterpPrevByKind;

namespace {

constexpr float kHugeArea = 25000;
constexpr u32 kLayerWord = 71;

// The vertices of a shadow are the ground's, so its signature can't come from them: all shadows look alike.
constexpr u32 kShadowSignature = 0x53484457;

struct History {
    InterpTick ticks[2];
    GsVuBlock blocks[2][kMaxVuBlocks];
    GsDrawVertex verts[2][kMaxVerts];
    ScreenPoint points[kMaxVerts];
    u32 byKind[kMaxPieces];
};

// Program, vertex count and up to four leading vertices are enough to tell draws apart cheaply.
// Indices past the recorded vertices add nothing to the hash.
u32 vertexHash(const GsDraw &draw)
{
    constexpr u32 kMostVertices = 4;
    u32 mixed = static_cast<u32>(draw.vuProgram) << 28 ^ draw.count * 0x9E3779B1;
    for (u32 i = 0; i < std::min(draw.count, kMostVertices); i++) {
        const u32 vertex = gsVuIdx[draw.first + i];
        if (vertex >= gsVuVertCount)
            continue;
        for (const u32 word : std::bit_cast<std::array<u32, 12>>(gsVuVerts[vertex]))
            mixed = FnvHash_AddWord(mixed, word);
    }
    return mixed;
}

void captureBlock(const GsDraw &draw)
{
    InterpBlock &block = sInterpTick->blocks[draw.block];
    // A signature is never 0 once set, so the point comes from the block's first draw that has
    // vertices, and later draws leave it alone.
    if (!block.signature && draw.count)
        std::memcpy(block.point, gsVuVerts[gsVuIdx[draw.first]].quad[0], sizeof block.point);
    const bool shadow = draw.vuProgram == kFromVuProgram6;
    // Multiplying by 31 makes the order of a block's draws count. The lowest bit is forced on
    // because 0 means that the block isn't followed.
    block.signature = shadow ? kShadowSignature : (vertexHash(draw) + block.signature * 31) | 1;
    block.object = draw.object;
    block.view = Interp_ViewHash(draw);
    block.program = static_cast<u8>(draw.vuProgram);
    block.layer = static_cast<u8>(gsVuUni[draw.block].word[kLayerWord]);
}

// The HUD stays where it is in every picture.
bool isHud(const GsDraw &draw)
{
    static const bool followed = Port_GetTestEnv("KLX_HUD_INTERP_REFERENCE");
    return draw.anchor != 0 && !followed;
}

// Compares positions, as each triangle has its own three vertices. Two corners of a with exactly
// the same x and y as corners of b make an edge.
bool haveCommonEdge(const GsDrawVertex *a, const GsDrawVertex *b)
{
    const auto isInB = [b](const GsDrawVertex &v) {
        return std::any_of(b, b + 3, [&v](const GsDrawVertex &other) { return v.x == other.x && v.y == other.y; });
    };
    return std::count_if(a, a + 3, isInB) >= 2;
}

// The main buffer counts as 0 wherever it lies, so the number stays the same when its base
// changes.
u32 targetNumber(const GsDraw &draw)
{
    if (draw.target < 0 || draw.target >= gsTargetCount)
        return 1024;
    const i32 base = gsTargets[draw.target].base;
    return base == gGsMainFbp ? 0 : static_cast<u32>(base) + 1;
}

void capturePieces(const GsDraw &draw)
{
    if (isHud(draw) || draw.native != kDrawPlain || draw.count % 3 != 0 || draw.texIsTarget)
        return;
    const u32 view = Interp_ViewHash(draw);
    const bool flat = draw.texelSnap != 0;
    const u32 state = flat ^ view * 0xC2B2AE35 ^ targetNumber(draw) * 0x9E3779B1 ^
                      static_cast<u32>(draw.pipeline) * 40503 ^ draw.object * 0x27D4EB2D;
    // The texture is in the kind but not in the state, so a piece whose texture changed can still
    // be found by its state.
    const u32 kind = state ^ static_cast<u32>(draw.texture) * 0x9E3779B1;

    const u32 end = draw.first + draw.count;
    // Each triangle joins the piece while it shares an edge with the one just before it. Two
    // separate quads in 12 vertices give two pieces of 2 triangles, starting at 0 and 6 from the
    // draw's first vertex.
    for (u32 first = draw.first; first < end && sInterpTick->pieceCount < kMaxPieces;) {
        u32 tris = 1;
        for (const GsDrawVertex *last = gsVerts + first;
             tris < InterpPiece::kMostTris && first + tris * 3 < end && haveCommonEdge(last, last + 3); last += 3)
            tris++;
        InterpPiece &piece = sInterpTick->pieces[sInterpTick->pieceCount++];
        piece = {};
        piece.key = Interp_PieceKey(kind, tris);
        piece.first = first;
        piece.kind = kind;
        piece.state = state;
        piece.view = view;
        piece.tris = static_cast<u8>(tris);
        piece.flat = flat;
        piece.huge = ScreenBox(gsVerts + first, piece.count()).area() > kHugeArea;
        first = piece.end();
    }
}

} // namespace

i32 Interp_History()
{
    if (sInterpTick)
        return 1;
    // Zeroed memory makes both ticks start with no blocks and no pieces. All the pointers lead
    // into this one allocation, so none can be freed by itself.
    auto *history = static_cast<History *>(std::calloc(1, sizeof(History)));
    if (!history)
        return 0;
    sInterpTick = &history->ticks[0];
    sInterpPrevTick = &history->ticks[1];
    sInterpPrev = history->blocks[0];
    sInterpBlend = history->blocks[1];
    sInterpPrevVerts = history->verts[0];
    sInterpBlendVerts = history->verts[1];
    sInterpPlanPoint = history->points;
    sInterpPrevByKind = history->byKind;
    return 1;
}

void Interp_Capture()
{
    sInterpTick->blockCount = gsVuUniCount;
    sInterpTick->pieceCount = 0;
    // Blocks that no draw uses keep signature 0.
    std::fill_n(sInterpTick->blocks, gsVuUniCount, InterpBlock{});
    for (u32 i = 0; i < gsDrawCount; i++) {
        const GsDraw &draw = gsDraws[i];
        if (draw.vuProgram == kFromGs)
            capturePieces(draw);
        else if (draw.block < gsVuUniCount)
            captureBlock(draw);
    }
    Interp_SortPieces(sInterpTick);
}

void interp_remember()
{
    // Only the pointers change places. The list counts must still be in force here, or the copies
    // below would take nothing; dropReal restores them first for that reason.
    std::swap(sInterpTick, sInterpPrevTick);
    std::copy_n(gsVuUni, gsVuUniCount, sInterpPrev);
    std::copy_n(gsVerts, gsVertCount, sInterpPrevVerts);
}

u32 Interp_ViewHash(const GsDraw &draw)
{
    constexpr u32 kFactors[4] = {0x466F45D, 0x127409F, 0x4F9FFB7, 0xB11924E1};
    u32 hash = 0;
    for (i32 i = 0; i < 4; i++)
        hash ^= static_cast<u32>(draw.scissor[i]) * kFactors[i];
    if (draw.target >= 0 && draw.target < gsTargetCount) {
        const i32 base = gsTargets[draw.target].base;
        const bool main = base == gGsMainFbp && gGsMainFbp >= 0;
        hash ^= (main ? 1 : static_cast<u32>(base) + 2) * 0x9E3779B9;
    }
    return hash | 1;
}

u32 Interp_PieceKey(u32 kind, u32 tris)
{
    return kind ^ tris * 0x85EBCA6B;
}

void Interp_SortPieces(InterpTick *tick)
{
    // Equal keys end up side by side, and among them the first vertex decides, because std::sort
    // doesn't keep the order of equals.
    std::sort(tick->pieces, tick->pieces + tick->pieceCount, [](const InterpPiece &a, const InterpPiece &b) {
        return std::tie(a.key, a.first) < std::tie(b.key, b.first);
    });
}
