/*
 * Turns the GS registers of a drawing context into a draw record. The registers are decoded into a
 * Context, the draws that need special treatment leave early, and then target, texture, sampling,
 * pipeline, tests and scissor are filled in, in that order, because later steps use what earlier
 * ones found. A draw that cannot be reproduced is counted as skipped, and its target may be marked
 * stale so that later draws do not sample pixels it lacks. The last finished record is kept and
 * copied when the same inputs come again.
 */
#include "gs/draw/state.h"

#include "core/environment.h"
#include "gs/chain.h"
#include "gs/display.h"
#include "gs/draw/depth_clut.h"
#include "gs/draw/markers.h"
#include "gs/draw/pipeline_key.h"
#include "gs/draw/records.h"
#include "gs/draw/settings.h"
#include "gs/draw/utilities.h"
#include "gs/memory/memory.h"
#include "gs/registers.h"
#include "gs/texture/cache.h"
#include "gs/texture/port/port_pictures.h"

i32 sWholeFrame;
i32 gsDepthByteIsFog;
i32 sBlockSample;

namespace {

// Render targets are squares of this many GS pixels.
constexpr float kTargetSize = 1024;

constexpr u32 kBlendAddFixed = 0x68;          // source * FIX + destination
constexpr u32 kBlendTakeByDestination = 0x54; // (source - destination) * destination alpha + destination

struct Context {
    GsPrim prim;
    GsTex0 tex0;
    GsTex1 tex1;
    GsClamp clamp;
    GsFrame frame;
    i32 frameBase;
    i32 depthBase;
    i32 textureBase; // page
    bool sprite;
    bool textured;
};

Context readContext(i32 context, i32 sprite)
{
    Context c;
    c.prim = std::bit_cast<GsPrim>(gGs.prim);
    c.tex0 = std::bit_cast<GsTex0>(gGs.tex0[context]);
    c.tex1 = std::bit_cast<GsTex1>(gGs.tex1[context]);
    c.clamp = std::bit_cast<GsClamp>(gGs.clamp[context]);
    c.frame = std::bit_cast<GsFrame>(gGs.frame[context]);
    c.frameBase = c.frame.page;
    c.depthBase = std::bit_cast<GsZbuf>(gGs.zbuf[context]).page;
    // Rounds down, so a texture that begins inside a page gets that page's number. sourceTarget
    // looks at the remainder before it takes a render target for it.
    c.textureBase = c.tex0.base / kGsBlocksPerPage;
    c.sprite = sprite != 0;
    c.textured = c.prim.textured;
    return c;
}

// Counts the draw and gives the 0 that draw_state hands to its caller.
i32 notDrawn()
{
    gsSkipped++;
    return 0;
}

// The frame buffer misses what would have been drawn now; only GS memory could tell.
i32 notDrawnIntoFrame(const Context &c)
{
    // The main frame buffer is exempt, here as in markStale, so draws may go on sampling it
    // although this one is missing.
    const i32 target = GsDraw_TargetGet(c.frameBase, 0);
    if (target >= 0 && c.frameBase != gGsMainFbp)
        gsTargets[target].stale = 1;
    return notDrawn();
}

// Makes the target look current, so that sourceTarget chooses it, and stale, so that findTexture
// then drops the draw that samples it. Without the page generation the lookup could fall back to
// GS memory, which lacks the picture too.
void markStale(i32 target)
{
    GsTarget &entry = gsTargets[target];
    if (entry.base == gGsMainFbp)
        return;
    entry.valid = 1;
    entry.stale = 1;
    entry.pageGen = static_cast<i32>(gGsPageGen[entry.base]);
}

// Nothing is drawn into the colour target here. A T8H texture only sets gsDepthByteIsFog; another
// texture asks for an aux copy of the render target that holds it, if there is one.
i32 drawColourIntoDepth(const Context &c)
{
    if (!c.textured)
        return notDrawnIntoFrame(c);
    gsDepthByteIsFog = c.tex0.psm == kGsT8H;
    if (!gsDepthByteIsFog) {
        const i32 source = GsDraw_TargetGet(c.textureBase, 0);
        // A run of such draws adds one pass, since the following ones find the aux copy still last
        // in the list.
        const bool marked = gsDrawCount && gsDraws[gsDrawCount - 1].native == kDrawAuxCopy;
        if (source >= 0 && !marked)
            addPass(kDrawAuxCopy, source);
    }
    return notDrawn();
}

// Draws into 16-bit frames are left out. Their target is marked stale unless it is the main frame
// buffer or shares its page with the depth buffer.
i32 drawInto16Bits(const Context &c)
{
    if (c.frameBase != c.depthBase && c.frameBase != gGsMainFbp) {
        const i32 target = GsDraw_TargetGet(c.frameBase, 1);
        if (target >= 0)
            markStale(target);
    }
    return notDrawn();
}

// The early return has to come first: a CT24 sprite may read the depth buffer's pages, which the
// last test would refuse.
bool canBeDrawn(const Context &c)
{
    const u32 psm = c.tex0.psm;
    if (!c.textured || psm == kPortPicture || (psm == kGsCt24 && c.sprite))
        return true;
    // These formats keep their indices in the top 8 bits of 32-bit pixels, beside a 24-bit
    // picture.
    const bool readsUpperBits = psm == kGsT8H || psm == kGsT4HL || psm == kGsT4HH;
    return !Gs_IsDepthFormat(psm) && !readsUpperBits && c.textureBase != c.depthBase;
}

// The render target that holds the texture's pixels, -1 when GS memory does.
i32 sourceTarget(const Context &c, i32 target)
{
    // For a draw that reads the whole frame's depth, the target at kSnapshotBase is preferred. If
    // it is not valid or is being drawn into, the ordinary lookup follows.
    if (sWholeFrame) {
        const i32 kept = GsDraw_TargetGet(kSnapshotBase, 0);
        if (kept >= 0 && gsTargets[kept].valid && kept != target)
            return kept;
    }
    const i32 source = GsDraw_TargetGet(c.textureBase, 0);
    if (source < 0 || c.tex0.base % kGsBlocksPerPage != 0)
        return -1;
    const GsTarget &entry = gsTargets[source];
    const bool drawn = entry.valid || entry.draws;
    // When the page generation has moved on since the target recorded it, the target no longer
    // counts and the texture comes from GS memory.
    const bool current = entry.pageGen == static_cast<i32>(gGsPageGen[entry.base]);
    return drawn && current ? source : -1;
}

// Recognises an effect by its blend equation, on blended sprites into the main frame buffer.
// findTexture asks only after it has found a render target as the source, so a sprite with an
// ordinary texture and the same equation is still drawn.
bool switchedOff(const Context &c, i32 context)
{
    if (!c.sprite || c.frameBase != gGsMainFbp || !c.prim.blend)
        return false;
    // The low byte holds four selectors of 2 bits, A to D from the bottom, for (A - B) * C + D.
    // 0x68 gives 0, 2, 2, 1: source, zero, FIX, destination.
    const u32 equation = gGs.alpha[context] & 0xFF;
    return (equation == kBlendAddFixed && gsFxOff & kEffectGlow) ||
           (equation == kBlendTakeByDestination && gsFxOff & kEffectDistanceBlur);
}

// lowres_now looks only at the target's base, so the chain flag has to confirm that the glow chain
// is what is being drawn.
bool isSmallGlowTarget(i32 target)
{
    return sInGlowChain && lowres_now(target);
}

// Two cases qualify: the main frame buffer read into a small glow target, and one work target read
// into another, the latter only with sharp blurs off or inside the glow chain.
bool samplesInBlocks(const Context &c, i32 source, i32 target)
{
    static const bool allowed = !Port_EnvIsZero("KLW_GLOW_BLOCK");
    if (!allowed || gsScale <= 1 || !c.tex1.magnifyLinear)
        return false;
    const bool fromMain = gsTargets[source].base == gGsMainFbp;
    const bool intoMain = c.frameBase == gGsMainFbp;
    return (fromMain && isSmallGlowTarget(target)) || (!fromMain && !intoMain && (!gsSharpBlur || sInGlowChain));
}

// The texel centres that a clamped coordinate stays between, as parts of a render target.
void clampRange(bool region, u32 first, u32 last, u32 log2Size, float *low, float *high)
{
    *low = region ? (static_cast<float>(first) + 0.5f) / kTargetSize : 0.5f / kTargetSize;
    *high = (region ? static_cast<float>(last) + 0.5f : static_cast<float>(1u << log2Size) - 0.5f) / kTargetSize;
}

// The scales turn coordinates of the texture into coordinates of the target: a log2Width of 9
// gives 512 / 1024 = 0.5, so 1 lands halfway across.
void sampleTarget(const Context &c, i32 source, i32 target, GsDraw *record, float *scaleU, float *scaleV)
{
    record->texture = sBackend->target_colour(source);
    record->texIsTarget = 1;
    if (samplesInBlocks(c, source, target)) {
        record->blurScale = gsScale;
        sBlockSample = 1;
    }
    // uvRect is low U, low V, high U, high V. Without a region, 512 texels give 0.5 / 1024 to
    // 511.5 / 1024; a region from 16 to 31 gives 16.5 / 1024 to 31.5 / 1024. The half texels keep
    // linear filtering from reaching the neighbours.
    clampRange(c.clamp.modeU & 2, c.clamp.minU, c.clamp.maxU, c.tex0.log2Width, &record->uvRect[0], &record->uvRect[2]);
    clampRange(c.clamp.modeV & 2, c.clamp.minV, c.clamp.maxV, c.tex0.log2Height, &record->uvRect[1],
               &record->uvRect[3]);
    *scaleU = static_cast<float>(1u << c.tex0.log2Width) / kTargetSize;
    *scaleV = static_cast<float>(1u << c.tex0.log2Height) / kTargetSize;

    // Such a target is drawn at scale 1 and fills only a corner of its image: at scale 4 an edge
    // of 511.5 / 1024 becomes 511.5 / 4096. Its pixels are not enlarged, so the block sampling
    // chosen above is taken back.
    if (isSmallGlowTarget(source)) {
        for (float &edge : record->uvRect)
            edge /= gsScale;
        *scaleU /= gsScale;
        *scaleV /= gsScale;
        record->blurScale = 0;
        sBlockSample = 0;
    }
}

// Finds the texture; 0 when the draw needs pixels that nobody has.
i32 findTexture(const Context &c, i32 context, GsDraw *record, float *scaleU, float *scaleV)
{
    if (c.tex0.psm == kPortPicture) {
        record->texture = qvo_texture(c.tex0.clutBase);
        return 1;
    }
    const i32 target = record->target;
    const i32 source = sourceTarget(c, target);
    if (source < 0) {
        record->texture = texture_get(context);
        return 1;
    }
    // Staleness spreads: the draw's own target now lacks this picture as well.
    if (gsTargets[source].stale) {
        markStale(target);
        return 0;
    }
    if (switchedOff(c, context))
        return 0;
    // A draw cannot sample the image it writes to, and formats other than CT32 and CT24 would read
    // the pixels' bits as something else.
    if (source == target || (c.tex0.psm != kGsCt32 && c.tex0.psm != kGsCt24)) {
        if (c.frameBase != gGsMainFbp)
            gsTargets[target].stale = 1;
        return 0;
    }
    sampleTarget(c, source, target, record, scaleU, scaleV);
    return 1;
}

void setSampling(const Context &c, GsDraw *record)
{
    static const bool packAlphaIsScaled = !Port_EnvIsZero("KLW_TEX_ALPHA");
    record->sampler = (c.tex1.magnifyLinear ? kSampleBilinear : 0u) | (c.clamp.modeU ? kSampleClampU : 0u) |
                      (c.clamp.modeV ? kSampleClampV : 0u);
    if (!c.textured)
        return;
    record->texMode = record->texIsTarget ? kTexTarget : kTexImage;
    // This is the latest entry of the cache, not necessarily this draw's; comparing handles rules
    // out the others.
    const GsTexCacheEntry *cached = TextureCache_Last();
    if (!cached || cached->handle != record->texture || cached->kind == kTexDecoded)
        return;
    // Replacement images are filtered linearly even where the game asked for nearest texels.
    record->sampler |= kSampleBilinear | kSampleReplacement;
    if (cached->kind == kTexPack && packAlphaIsScaled) {
        record->texMode = kTexPackImage;
        // An alphaMax of 128 gives 1, 64 gives 0.5.
        record->alphaScale = static_cast<float>(cached->alphaMax) / 128;
    }
}

// Alpha and destination alpha tests are stored plus 1, so that 0 can mean off: a dateMode of 1
// passes pixels whose alpha bit is 0, and 2 those where it is 1.
void setTests(const Context &c, i32 context, GsDraw *record)
{
    const auto test = std::bit_cast<GsTest>(gGs.test[context]);
    record->tfx = c.tex0.function;
    record->tcc = c.tex0.hasAlpha;
    // Only the failure mode that writes nothing is set here. GsGpu_DrawVu0 deals with the one that
    // writes colour alone.
    record->alphaTest = test.alphaTest && test.alphaFail == 0 ? static_cast<i32>(test.alphaMethod) + 1 : 0;
    record->alphaRef = test.alphaReference;
    record->dateMode = test.destinationAlphaTest ? static_cast<float>(test.destinationAlphaValue) + 1 : 0;
    record->fba = static_cast<float>(gGs.fba[context] & 1);
    record->fix = static_cast<float>(std::bit_cast<GsAlpha>(gGs.alpha[context]).fix) / 128;
}

// Everything that a record's state follows from, apart from the texture's memory. Most primitives repeat the one
// before.
struct Inputs {
    u64 prim, texa, tex0, tex1, clamp, scissor, alpha, test, frame, zbuf, fba;
    i32 context, primClass, sprite, vuClass;
    // These are not registers, but a change in one ends the reuse too: main buffer, glow chain and
    // scale, for instance, decide sampling and scissor.
    u32 gsFrame;
    i32 mainFbp, glowChain, toon, targetCount;
    float scale;

    bool operator==(const Inputs &) const = default;
};

struct LastDraw {
    Inputs inputs;
    GsDraw record;
    bool repeatable; // not with a render target as texture, whose state could have changed
};
LastDraw sLastDraw;

// Inline, so that a comparison reads the registers and stores nothing.
inline Inputs readInputs(i32 context, i32 primClass, i32 sprite, i32 vuClass)
{
    // Filled by position, so the order has to stay that of the fields in Inputs.
    return {gGs.prim,
            gGs.texa,
            gGs.tex0[context],
            gGs.tex1[context],
            gGs.clamp[context],
            gGs.scissor[context],
            gGs.alpha[context],
            gGs.test[context],
            gGs.frame[context],
            gGs.zbuf[context],
            gGs.fba[context],
            context,
            primClass,
            sprite,
            vuClass,
            gGsFrame,
            gGsMainFbp,
            sInGlowChain,
            sToonWanted,
            gsTargetCount,
            gsScale};
}

// Equal registers do not prove equal texels, so the texture is looked up again and has to give the
// same handle.
bool hasTexture(const GsDraw &record, i32 context)
{
    return record.texMode == kTexNone || texture_get(context) == record.texture;
}

} // namespace

void DrawState_MemoryReplaced()
{
    sLastDraw.repeatable = false;
    TextureCache_MemoryReplaced();
}

// ZBUF stores only the low 4 bits of the format, hence the masks. A float cannot hold 4294967295,
// so 32 bits use the next value up.
float depthMaximum(i32 context)
{
    switch (std::bit_cast<GsZbuf>(gGs.zbuf[context]).psm) {
    case kGsZ32 & 0xF:
        return 4294967296.0f;
    case kGsZ24 & 0xF:
        return 16777215.0f;
    default:
        return 65535.0f;
    }
}

// The register's right and lower edges are inclusive, hence the + 1. The width counts from the
// truncated left edge: 5 to 9 at scale 1.5 gives x = 7 and width 15 - 7 = 8.
void scissorRect(i32 context, float scale, i32 out[4])
{
    const auto scissor = std::bit_cast<GsScissor>(gGs.scissor[context]);
    out[0] = static_cast<i32>(static_cast<float>(scissor.x0) * scale);
    out[1] = static_cast<i32>(static_cast<float>(scissor.y0) * scale);
    out[2] = static_cast<i32>(static_cast<float>(scissor.x1 + 1) * scale - static_cast<float>(out[0]));
    out[3] = static_cast<i32>(static_cast<float>(scissor.y1 + 1) * scale - static_cast<float>(out[1]));
}

i32 draw_state(i32 context, i32 primClass, i32 sprite, i32 vuClass, GsDraw *record, float *outScaleU, float *outScaleV)
{
    if (sLastDraw.repeatable && sLastDraw.inputs == readInputs(context, primClass, sprite, vuClass) &&
        hasTexture(sLastDraw.record, context)) {
        *record = sLastDraw.record;
        *outScaleU = *outScaleV = 1;
        // A repeatable record never samples a render target, so its scales are 1.
        return 1;
    }
    // Cleared before the early returns, so that after a dropped draw the next one is worked out in
    // full.
    sLastDraw.repeatable = false;

    *outScaleU = 1;
    *outScaleV = 1;
    const Context c = readContext(context, sprite);
    const bool readsDepth = c.textured && c.sprite && c.textureBase == c.depthBase;
    sWholeFrame = readsDepth && c.tex0.psm == kGsCt24;

    // Comes before the depth test, so a 16-bit draw into the depth buffer's page adds no aux copy.
    if (c.frame.psm == kGsCt16 || c.frame.psm == kGsCt16S)
        return drawInto16Bits(c);
    if (c.frameBase == c.depthBase)
        return drawColourIntoDepth(c);
    if (readsDepth && c.tex0.psm == kGsT8H) {
        drawDepthClut(context);
        return notDrawn();
    }
    if (!canBeDrawn(c))
        return notDrawnIntoFrame(c);

    *record = {};
    record->target = GsDraw_TargetGet(c.frameBase, 1);
    if (record->target < 0)
        return 0;
    record->texture = gsWhite;
    if (c.textured) {
        if (!findTexture(c, context, record, outScaleU, outScaleV))
            return notDrawn();
    } else if (c.sprite) {
        // An untextured sprite is taken as a clear, after which the target's pixels count as known
        // again.
        gsTargets[record->target].stale = 0;
    }

    setSampling(c, record);
    record->pipeline = pipeline_get(context, primClass, vuClass, 0);
    // Reset only after pipeline_get has used it for the key; left set, it would reach the next
    // draw's pipeline.
    sBlockSample = 0;
    setTests(c, context, record);
    scissorRect(context, isSmallGlowTarget(record->target) ? 1 : gsScale, record->scissor);
    const bool samplesItself = c.textured && c.textureBase == c.frameBase; // the target changes with this very draw
    // Port pictures are not kept because hasTexture asks texture_get, which is not where they come
    // from. A negative pipeline is not kept either, so it is asked for again.
    sLastDraw = {readInputs(context, primClass, sprite, vuClass), *record,
                 !record->texIsTarget && !samplesItself && c.tex0.psm != kPortPicture && record->pipeline >= 0};
    return 1;
}
