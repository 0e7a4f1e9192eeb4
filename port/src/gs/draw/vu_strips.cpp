// Strips of the vector unit programs: the renderer's shaders take the vertices as the programs left them.
#include "gs/chain.h"
#include "gs/display.h"
#include "gs/draw/build.h"
#include "gs/draw/markers.h"
#include "gs/draw/pipeline_key.h"
#include "gs/draw/primitives.h"
#include "gs/draw/records.h"
#include "gs/draw/state.h"
#include "gs/draw/utilities.h"
#include "gs/frame.h"
#include "gs/registers.h"
#include "gs/texture/cache.h"
#include "ui/mods.h"

#include <cstring>

namespace {

// Words of a block that are not copied from the unit's memory.
enum BlockWord {
    kColumnX = 56, // word 0 of quadwords 10 to 13
    kOffsetX = 68,
    kOffsetY = 69,
    kDepthMaximum = 70,
    kMode = 71,
    kColumnY = 72, // word 1 of quadwords 10 to 13; in a rim block its colour and strength
    kGlowScale = 76,
};
constexpr float kRimMode = 6;

// Masks depth writes; the depth test still runs.
constexpr u64 kKeepDepth = 1ull << 32; // in ZBUF

// The vertices stay the caller's; addVertices copies them before the call ends.
struct Strip {
    i32 context;
    i32 vuClass;
    const u8 *vertices;
    i32 count;
    u32 stride;
    bool hasDrawFlags;
};

// word counts floats, while first and count are quadwords: word 40, first 14 and count 4 copy 64
// bytes from data[56] to words 40 to 55.
void copyQuadwords(GsVuBlock *block, u32 word, const float *data, u32 first, u32 count)
{
    std::memcpy(&block->word[word], data + first * 4, count * 16);
}

// Starts from zeros, so that words a program does not fill are equal when joinsLast compares
// blocks.
GsVuBlock commonBlock(i32 context, i32 target)
{
    GsVuBlock block{};
    const auto offset = std::bit_cast<GsXyoffset>(gGs.xyoffset[context]);
    // The register counts sixteenths of a pixel: 28672 becomes 1792.
    block.word[kOffsetX] = static_cast<float>(offset.x) / 16;
    block.word[kOffsetY] = static_cast<float>(offset.y) / 16;
    const float depth = depthMaximum(context);
    // The maximum is positive in each format, so its sign is free to tell the two kinds of depth
    // apart.
    block.word[kDepthMaximum] = depthsAreExactFractions() ? -depth : depth;
    block.word[kGlowScale] = sInGlowChain && lowres_now(target) ? gsScale : 1;
    return block;
}

// Quadwords 0 to 9 fill words 0 to 39, 14 to 17 fill 40 to 55, and 22 and 23 fill 60 to 67, ending
// just before kOffsetX. Of quadwords 10 to 13 only the first two words are kept, regrouped by
// column.
GsVuBlock modelBlock(i32 context, i32 target, i32 mode, const float *data)
{
    GsVuBlock block = commonBlock(context, target);
    copyQuadwords(&block, 0, data, 0, 10);
    copyQuadwords(&block, 40, data, 14, 4);
    copyQuadwords(&block, 60, data, 22, 2);
    for (u32 i = 0; i < 4; i++) {
        block.word[kColumnX + i] = data[(10 + i) * 4];
        block.word[kColumnY + i] = data[(10 + i) * 4 + 1];
    }
    block.word[kMode] = static_cast<float>(mode);
    return block;
}

// Asked before anything is written, so a strip that does not fit is dropped whole.
bool hasRoom(const Strip &strip)
{
    return strip.count >= 3 && gsVuVertCount + static_cast<u32>(strip.count) <= kMaxVuVerts &&
           gsDrawCount < kMaxDraws && gsVuUniCount < kMaxVuBlocks;
}

bool starts(const Strip &strip, GsDraw *record, float *scaleU, float *scaleV)
{
    // draw_state comes last because it can mark targets and add passes even when it returns 0.
    // After false, the record must not be used.
    if (gGsResim || gsSkipFrame || !hasRoom(strip) ||
        !draw_state(strip.context, kTriangles, 0, strip.vuClass, record, scaleU, scaleV))
        return false;
    // It marks the pixels that it draws, and leaves out those that are marked.
    if (record->dateMode == 1 && record->fba != 0)
        record->pipeline = pipeline_get(strip.context, kTriangles, strip.vuClass, 1);
    return true;
}

// A vertex can say that no triangle ends with it.
bool endsTriangle(const Strip &strip, i32 vertex)
{
    u16 flag;
    // The flag is the 16 bits at byte 12, in the last word of the vertex's first quadword; any
    // value but 0 leaves the triangle out.
    std::memcpy(&flag, strip.vertices + static_cast<u32>(vertex) * strip.stride + 12, sizeof flag);
    return !strip.hasDrawFlags || flag == 0;
}

// Unrolls the strip into separate triangles: 5 vertices give 0 1 2, 1 2 3 and 2 3 4, less those
// flagged away. Indices count from gsVuVertCount, so this has to run before addVertices moves it.
u32 addIndices(const Strip &strip)
{
    const u32 before = gsVuIdxCount;
    for (i32 j = 0; j + 2 < strip.count; j++) {
        if (!endsTriangle(strip, j + 2))
            continue;
        for (u32 corner = 0; corner < 3; corner++)
            gsVuIdx[gsVuIdxCount++] = gsVuVertCount + static_cast<u32>(j) + corner;
    }
    return gsVuIdxCount - before;
}

void addVertices(const Strip &strip)
{
    GsVuVertex *out = gsVuVerts + gsVuVertCount;
    gsVuVertCount += static_cast<u32>(strip.count);
    if (strip.stride == sizeof(GsVuVertex)) {
        std::memcpy(out, strip.vertices, static_cast<u32>(strip.count) * sizeof(GsVuVertex));
        return;
    }
    // Wider vertices are packed: bytes 0 to 15 and 32 to 47 become the first two quadwords, and
    // the third is cleared. Vertices without a triangle are copied too, so the indices stay right.
    for (i32 i = 0; i < strip.count; i++) {
        const u8 *vertex = strip.vertices + static_cast<u32>(i) * strip.stride;
        std::memcpy(out[i].quad[0], vertex, 16);
        std::memcpy(out[i].quad[1], vertex + 32, 16);
        std::memset(out[i].quad[2], 0, 16);
    }
}

// same_state goes first, as it makes sure that the last record belongs to the same vertex program
// before its block number is used.
bool joinsLast(const GsDraw &record, const GsVuBlock &block)
{
    if (!gsDrawCount)
        return false;
    const GsDraw &last = gsDraws[gsDrawCount - 1];
    return same_state(last, record) && std::memcmp(&gsVuUni[last.block], &block, sizeof block) == 0;
}

// Checks no limits; callers have made sure of a free record and block. It also sets object and
// block in the caller's record, which addRim and addFailed then copy.
void append(GsDraw *record, const GsVuBlock &block)
{
    record->object = sPresentationObject;
    record->block = gsVuUniCount;
    gsVuUni[gsVuUniCount++] = block;
    gsDraws[gsDrawCount++] = *record;
}

// Returns 1 when the strip became a record of its own.
i32 addStrip(const Strip &strip, GsDraw *record, const GsVuBlock &block)
{
    // The alpha copy has to stand before the draw that tests against it.
    date_snapshot(record->target, record->dateMode);
    record->vuProgram = strip.vuClass;
    record->first = gsVuIdxCount;
    record->count = addIndices(strip);
    if (!record->count)
        return 0;
    addVertices(strip);
    noteTargetUse(record->target);
    // The new indices lie directly behind those of the last record, so a larger count is enough
    // and the block is not stored again.
    if (joinsLast(*record, block)) {
        gsDraws[gsDrawCount - 1].count += record->count;
        return 0;
    }
    append(record, block);
    return 1;
}

// pipeline_get reads the registers, so they are changed for the call and put back. The equation
// 0x48 is source * source alpha + destination. Depth is masked because the strip itself has
// already written it.
i32 rimPipeline(i32 context)
{
    constexpr u64 kAddBySourceAlpha = 0x48;
    constexpr u64 kBlend = 1 << 6;
    const GsRegs kept = gGs;
    gGs.alpha[context] = (gGs.alpha[context] & ~0xFFull) | kAddBySourceAlpha;
    gGs.prim |= kBlend;
    gGs.zbuf[context] |= kKeepDepth;
    const i32 pipeline = pipeline_get(context, kTriangles, kFromVuProgram0, 0);
    gGs.alpha[context] = kept.alpha[context];
    gGs.prim = kept.prim;
    gGs.zbuf[context] = kept.zbuf[context];
    return pipeline;
}

// A mod's rim light: the strip once more, white, with the light's colour in its block.
void addRim(i32 context, GsDraw record, GsVuBlock block)
{
    // Record and block are copies, so the caller's stay as they were. first and count are kept,
    // which draws the same triangles again.
    const ModsLook *look = Mods_Look();
    const bool onMain = gsTargets[record.target].base == gGsMainFbp;
    if (look->rim < 1 || !onMain || gsDrawCount >= kMaxDraws || gsVuUniCount >= kMaxVuBlocks)
        return;
    block.word[kMode] = kRimMode;
    // The colour sits in the upper three bytes: 0xFF804000 gives 255, 128 and 64. A rim of 50
    // gives a strength of 0.5 * 1.4 = 0.7.
    block.word[kColumnY] = static_cast<float>(look->rimColour >> 24);
    block.word[kColumnY + 1] = static_cast<float>(look->rimColour >> 16 & 0xFF);
    block.word[kColumnY + 2] = static_cast<float>(look->rimColour >> 8 & 0xFF);
    block.word[kColumnY + 3] = static_cast<float>(look->rim) / 100 * 1.4f;
    record.texture = gsWhite;
    record.texMode = kTexNone;
    record.alphaTest = 0;
    record.dateMode = 0;
    record.pipeline = rimPipeline(context);
    append(&record, block);
}

// Fading debris: what fails the alpha test is seen all the same, but hides nothing.
void addFailed(i32 context, GsDraw record, GsTest test)
{
    // Indexed by the GS alpha method: never and always swap, less pairs with greater or equal,
    // less or equal with greater, equal with not equal. Method 5 becomes 2 and is stored as 3.
    constexpr i32 kOpposites[] = {1, 0, 5, 6, 7, 2, 3, 4};
    if (gsDrawCount >= kMaxDraws)
        return;
    record.alphaTest = kOpposites[test.alphaMethod] + 1;
    const u64 zbuf = gGs.zbuf[context];
    gGs.zbuf[context] |= kKeepDepth;
    record.pipeline = pipeline_get(context, kTriangles, kFromVuProgram0, 0);
    gGs.zbuf[context] = zbuf;
    gsDraws[gsDrawCount++] = record;
}

} // namespace

void GsGpu_DrawVu0(i32 mode, i32 context, const void *vertices, i32 count, const void *vuData)
{
    const Strip strip{context, kFromVuProgram0,    static_cast<const u8 *>(vertices),
                      count,   sizeof(GsVuVertex), mode == kModelStrip};
    GsDraw record;
    float scaleU, scaleV;
    // Set only around starts, where draw_state compares it with the last draw's, and cleared
    // before any return so that other draws do not inherit it.
    sToonWanted = mode == kModelToon;
    const bool drawn = starts(strip, &record, &scaleU, &scaleV);
    sToonWanted = 0;
    if (!drawn)
        return;

    constexpr u32 kFrameOnly = 1;
    const auto test = std::bit_cast<GsTest>(gGs.test[context]);
    const bool showsFailed = test.alphaTest && test.alphaFail == kFrameOnly;
    // setTests left the test off for this failure mode. It is put back because addFailed draws the
    // remaining pixels separately.
    if (showsFailed)
        record.alphaTest = static_cast<i32>(test.alphaMethod) + 1;

    const GsVuBlock block = modelBlock(context, record.target, mode, static_cast<const float *>(vuData));
    // A strip that has no triangles or joined the last record gets no further passes.
    if (!addStrip(strip, &record, block))
        return;
    if (mode == kModelToon)
        addRim(context, record, block);
    if (showsFailed)
        addFailed(context, record, test);
}

void GsGpu_DrawVu4(i32 context, const void *vertices, i32 count, const void *vuData)
{
    const Strip strip{context, kFromVuProgram4, static_cast<const u8 *>(vertices), count, sizeof(GsVuVertex), false};
    GsDraw record;
    float scaleU, scaleV;
    if (!starts(strip, &record, &scaleU, &scaleV))
        return;
    GsVuBlock block = commonBlock(context, record.target);
    // The four quadwords go where modelBlock puts 14 to 17.
    copyQuadwords(&block, 40, static_cast<const float *>(vuData), 0, 4);
    addStrip(strip, &record, block);
}

void GsGpu_DrawVu6(i32 context, const void *vertices, i32 count, const void *vuData)
{
    constexpr u32 kVertexBytes = 64;
    const Strip strip{context, kFromVuProgram6, static_cast<const u8 *>(vertices), count, kVertexBytes, true};
    GsDraw record;
    float scaleU, scaleV;
    if (!starts(strip, &record, &scaleU, &scaleV))
        return;
    const float *data = static_cast<const float *>(vuData);
    GsVuBlock block = commonBlock(context, record.target);
    // Here the first 16 words come from quadwords 12 to 15, and word 32 from the start of quadword
    // 16.
    copyQuadwords(&block, 0, data, 12, 4);
    block.word[32] = data[16 * 4];
    // The scales travel in the block, since the vertices are copied without applying them.
    block.word[36] = scaleU;
    block.word[37] = scaleV;
    copyQuadwords(&block, 40, data, 0, 4);
    addStrip(strip, &record, block);
}
