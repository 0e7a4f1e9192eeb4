/*
 * Unpacks the bit fields of a pipeline key into blending, depth and program choices, which a
 * renderer can look up in its own tables. Pipeline_State does the unpacking and asks
 * Pipeline_Brightens about the one blend equation that needs another source factor.
 * Pipeline_Simpler and Pipeline_CanDraw weigh a key against a draw instead. Nothing is remembered
 * between calls.
 */
#include "gs/backends/pipeline_state.h"

#include "gs/draw/pipeline_key.h"
#include "gs/draw/records.h"

#include <algorithm>

namespace {

// The code says what is done with C, and alpha says which alpha C is. A negative C ends in the
// default like a positive one, because Pipeline_State puts the sign into the operation.
PipelineFactor factorOf(u32 code, u32 alpha)
{
    static constexpr PipelineFactor kAlphas[] = {kTimesSourceAlpha, kTimesDestinationAlpha, kTimesConstant,
                                                 kTimesConstant};
    switch (code) {
    case kFactorZero:
        return kTimesZero;
    case kFactorOne:
    case kFactorOnePlusC:
        return kTimesOne;
    case kFactorOneMinusC:
        // Relies on each inverse standing right after its factor in PipelineFactor:
        // kTimesSourceAlpha is 2 and its inverse 3.
        return static_cast<PipelineFactor>(kAlphas[alpha] + 1);
    default:
        return kAlphas[alpha];
    }
}

PipelineFragments fragmentsOf(u32 key)
{
    const bool depth = !(key & kKeyNoDepth);
    if (key & kKeyNoTexture)
        return depth ? kColourWithDepth : kColourWithoutDepth;
    // Sampling from blocks has a single program, whatever the key says about depth.
    if (key & kKeyBlockSample)
        return kFragmentsFromBlocks;
    if (key & kKeyPlainTexture)
        return depth ? kPlainWithDepth : kPlainWithoutDepth;
    return depth ? kFragmentsWithDepth : kFragmentsWithoutDepth;
}

} // namespace

PipelineState Pipeline_State(u32 key)
{
    const u32 program = key >> kKeyProgramShift & 7;
    const u32 source = key >> kKeySourceFactorShift & 7;
    const u32 destination = key >> kKeyDestinationFactorShift & 7;
    const u32 alpha = key >> kKeyFactorAlphaShift & 3;
    const u32 channels = key >> kKeyColourMaskShift & 0xF;

    PipelineState state{};
    state.blends = key & kKeyBlend;
    // With kKeySourceAlpha the program has already multiplied the colour by its alpha.
    state.source = key & kKeySourceAlpha ? kTimesOne : factorOf(source, alpha);
    // The sum becomes alpha * destination + destination. An alpha of 0.5 over 0.4 gives 0.2 + 0.4
    // = 0.6, which is the destination times one plus C.
    if (Pipeline_Brightens(key))
        state.source = kTimesDestinationColour; // the program puts out its alpha
    state.destination = factorOf(destination, alpha);
    state.operation = source == kFactorMinusC        ? kSubtractsFromDestination
                      : destination == kFactorMinusC ? kSubtracts
                                                     : kAdds;
    state.channels = channels;
    state.writesAux = channels & 8 && !(key & kKeyNoAux);

    state.depthClut = program & kKeyProgramDepthClut;
    // Has to be set before the early return: in a zeroed state the test would be kNeverPasses.
    state.depthTest = kAlwaysPasses;
    if (state.depthClut)
        return state;
    state.vertices = program;
    state.fragments = fragmentsOf(key);
    // The field has two bits and can hold 3, so it is limited to the last class.
    state.primitive = std::min<u32>(key >> kKeyPrimitiveShift & 3, kPoints);
    state.depthTest = static_cast<PipelineTest>(key >> kKeyDepthTestShift & 3);
    state.writesDepth = key & kKeyDepthWrite;
    state.drawsOnce = key & kKeyAlphaVariant;
    return state;
}

bool Pipeline_Brightens(u32 key)
{
    // The blend bit, two factors of three bits and two bits for the alpha make nine. Differences
    // in higher bits don't matter here.
    constexpr u32 kEquation = (1 << 9) - 1;
    return (key & kEquation) ==
           (kKeyBlend | kFactorZero << kKeySourceFactorShift | kFactorOnePlusC << kKeyDestinationFactorShift |
            kAlphaOfSource << kKeyFactorAlphaShift);
}

u32 Pipeline_Simpler(u32 key, const GsDraw &draw)
{
    if (draw.native != kDrawPlain || draw.dateMode != 0)
        return 0;
    if (draw.texMode == kTexNone)
        return kKeyNoTexture;
    const bool plain = draw.texMode != kTexPackImage && draw.texelSnap == 0 && draw.portraitShift == 0;
    return plain && !(key & kKeyBlockSample) ? kKeyPlainTexture : 0;
}

bool Pipeline_CanDraw(u32 key, const GsDraw &draw)
{
    // A depth CLUT draw needs its own program, whatever its vuProgram says.
    const u32 needed = draw.native == kDrawDepthClut ? kKeyProgramDepthClut : static_cast<u32>(draw.vuProgram);
    return (key >> kKeyProgramShift & 7) == needed;
}
