/*
 * Adds records to the shared list gsDraws and compares them for the code that builds draws.
 * addPass takes the next free place; date_snapshot uses it to put an alpha copy ahead of a draw
 * that tests destination alpha, so it has to run before that draw is appended. The environment
 * switches are read once, at first use, and later changes have no effect.
 */
#include "gs/draw/utilities.h"

#include "core/environment.h"
#include "core/fnv_hash.h"
#include "gs/draw/records.h"
#include "gs/draw/settings.h"
#include "gs/registers.h"

#include <cstring>
#include <memory>

namespace {

// The work buffers of the glow chain.
constexpr i32 kGlowBases[] = {336, 368, 502, 504};

bool glowStaysSmall()
{
    static const bool small = !Port_EnvIsZero("KLW_GLOW_NATIVE");
    return small;
}

} // namespace

bool depthsAreExactFractions()
{
    static const bool exact = Port_GetEnv("KLW_DEPTH_FRAC") != nullptr;
    return exact;
}

i32 same_state(const GsDraw &a, const GsDraw &b)
{
    // Only a plain draw can be extended, never a pass. The first memcmp runs from uvRect up to
    // portraitEdge, so whatever fields GsDraw has between them are compared too.
    return a.native == kDrawPlain && a.texture == b.texture && a.pipeline == b.pipeline && a.target == b.target &&
           a.sampler == b.sampler && a.anchor == b.anchor && a.vuProgram == b.vuProgram && a.texMode == b.texMode &&
           a.tfx == b.tfx && a.tcc == b.tcc && a.alphaTest == b.alphaTest && a.alphaRef == b.alphaRef &&
           a.dateMode == b.dateMode && a.fba == b.fba && a.texelSnap == b.texelSnap &&
           std::memcmp(a.uvRect, b.uvRect, offsetof(GsDraw, portraitEdge) - offsetof(GsDraw, uvRect)) == 0 &&
           a.portraitEdge == b.portraitEdge && a.portraitShift == b.portraitShift && a.fix == b.fix &&
           std::memcmp(a.scissor, b.scissor, sizeof a.scissor) == 0 && a.wall == b.wall;
}

i32 lowres_now(i32 target)
{
    if (gsScale <= 1 || !glowStaysSmall())
        return 0;
    for (const i32 base : kGlowBases)
        if (gsTargets[target].base == base)
            return 1;
    return 0;
}

GsDraw *addPass(i32 kind, i32 target)
{
    if (gsDrawCount >= kMaxDraws)
        return nullptr;
    GsDraw *record = &gsDraws[gsDrawCount++];
    *record = {};
    record->native = kind;
    record->target = target;
    return record;
}

void date_snapshot(i32 target, float dateMode)
{
    // One place stays free for the draw itself.
    if (dateMode == 0 || gsDrawCount + 1 >= kMaxDraws)
        return;
    // Consecutive testing draws on one target share the copy made before the first of them.
    if (gsDrawCount) {
        const GsDraw &last = gsDraws[gsDrawCount - 1];
        if (last.native == kDrawPlain && last.dateMode != 0 && last.target == target)
            return;
    }
    addPass(kDrawAlphaCopy, target);
}

u32 tag_present_hash(i32 target)
{
    constexpr u32 kPictureBytes = 512 * 448 * 4;
    // A back end may come without read_target.
    if (target < 0 || !sBackend->read_target)
        return 0;
    const auto pixels = std::make_unique<u8[]>(kPictureBytes);
    if (!sBackend->read_target(target, pixels.get()))
        return 0;
    u32 hash = kFnv32Start;
    for (u32 i = 0; i < kPictureBytes; i++)
        hash = FnvHash_Add32(hash, pixels[i]);
    return hash;
}
