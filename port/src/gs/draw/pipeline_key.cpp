/*
 * Packs the blending, depth and mask registers of a context into a key, then looks the key up in a
 * table of 4096 slots. Each key has one slot, and a newcomer overwrites whatever was there. The
 * back end is asked only when the slot holds another key or nothing.
 */
#include "gs/draw/pipeline_key.h"

#include "core/environment.h"
#include "gs/draw/settings.h"
#include "gs/draw/state.h"
#include "gs/registers.h"

namespace {

constexpr u32 kDepthAlways = 1;
constexpr u32 kDepthGreater = 3;

enum AlphaInput : u32 { kSourceColour, kDestinationColour, kNothing };

struct Slot {
    u32 key;
    // Zero marks an empty slot, so that pipeline 0 can be stored too.
    i32 pipelinePlus1;
};
constexpr u32 kSlotBits = 12;
Slot gSlots[1 << kSlotBits];

// What (a - b) * C + d multiplies one of the two colours with.
u32 factor(GsAlpha alpha, AlphaInput colour)
{
    // With a = source, b = destination and d = destination, the source gets C and the destination
    // 1 - C. When a and b name the same colour they cancel out, and only d counts.
    const bool added = alpha.d == colour;
    if (alpha.a == colour && alpha.b != colour)
        return added ? kFactorOnePlusC : kFactorC;
    if (alpha.b == colour && alpha.a != colour)
        return added ? kFactorOneMinusC : kFactorMinusC;
    return added ? kFactorOne : kFactorZero;
}

u32 blendBits(GsAlpha alpha)
{
    const u32 source = factor(alpha, kSourceColour);
    const u32 destination = factor(alpha, kDestinationColour);
    u32 bits = kKeyBlend | source << kKeySourceFactorShift | destination << kKeyDestinationFactorShift |
               static_cast<u32>(alpha.c) << kKeyFactorAlphaShift;
    // Up to kFactorOne the destination's factor is zero or one, so C has no part in it.
    const bool scalesSourceOnly = destination <= kFactorOne && (source == kFactorC || source == kFactorMinusC);
    if (alpha.c == kAlphaOfSource && scalesSourceOnly)
        bits |= kKeySourceAlpha;
    return bits;
}

u32 writtenChannels(u32 keptBits)
{
    // A channel is left out only when all eight of its bits are kept: 0xFF000000 gives 7, red,
    // green and blue. A partly kept channel counts as written.
    u32 written = 0;
    for (u32 channel = 0; channel < 4; channel++)
        if ((keptBits >> channel * 8 & 0xFF) != 0xFF)
            written |= 1 << channel;
    return written;
}

// KLW_NZ=0 has every draw write its own depth.
bool depthMayBeLeftToTheGpu()
{
    static const bool allowed = !Port_EnvIsZero("KLW_NZ");
    return allowed;
}

u32 pipelineKey(i32 context, i32 primClass, i32 vuClass, i32 callerFlag)
{
    const auto test = std::bit_cast<GsTest>(gGs.test[context]);
    const auto zbuf = std::bit_cast<GsZbuf>(gGs.zbuf[context]);
    const auto frame = std::bit_cast<GsFrame>(gGs.frame[context]);
    const bool blends = std::bit_cast<GsPrim>(gGs.prim).blend;

    const u32 blend = blends ? blendBits(std::bit_cast<GsAlpha>(gGs.alpha[context])) : 0;
    const u32 mask = writtenChannels(frame.mask) << kKeyColourMaskShift;
    if (vuClass == kKeyProgramDepthClut)
        return blend | mask | kKeyProgramDepthClut << kKeyProgramShift;

    u32 key = blend | mask | static_cast<u32>(primClass) << kKeyPrimitiveShift |
              static_cast<u32>(vuClass) << kKeyProgramShift;
    // Without a depth test the key says "always", so both ways of asking share a pipeline.
    key |= (test.depthTest ? static_cast<u32>(test.depthMethod) : kDepthAlways) << kKeyDepthTestShift;
    if (!zbuf.readOnly)
        key |= kKeyDepthWrite;
    if (callerFlag)
        key |= kKeyAlphaVariant;
    if (depthMayBeLeftToTheGpu() && zbuf.readOnly && test.depthMethod != kDepthGreater) {
        key |= kKeyNoDepth;
        if (sBlockSample && vuClass == 0)
            key |= kKeyBlockSample;
    }
    return key;
}

} // namespace

i32 pipeline_get(i32 context, i32 primClass, i32 vuClass, i32 callerFlag)
{
    const u32 key = pipelineKey(context, primClass, vuClass, callerFlag);
    // The product wraps at 32 bits and its top 12 bits choose the slot.
    Slot &slot = gSlots[key * 0x9E3779B1 >> (32 - kSlotBits)];
    if (slot.pipelinePlus1 && slot.key == key)
        return slot.pipelinePlus1 - 1;

    // A negative answer is not stored, so the next draw with this key asks again.
    const i32 pipeline = sBackend->pipe_get(key);
    if (pipeline >= 0)
        slot = {key, pipeline + 1};
    return pipeline;
}
