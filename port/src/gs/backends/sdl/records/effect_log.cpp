/*
 * Sorts draws into four classes and adds up their number and scissor area. EffectLog_Count takes
 * each draw as it is about to be issued and answers whether to issue it. EffectLog_Frame counts
 * frames, and when the interval is full it prints the means and starts again from zero.
 */
#include "gs/backends/sdl/records/effect_log.h"

#include "core/environment.h"
#include "gs/chain.h"
#include "gs/draw/records.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <iterator>

namespace sdlgpu {

namespace {

// The values index kClassNames and sClasses and are the bit numbers in KLW_FX_SKIP, so their order
// must match both.
enum EffectClass { kOtherBuffer, kPutBack, kVertexProgram, kSprite };
constexpr const char *kClassNames[] = {"other buffers", "effects put back", "3D (vertex programs)",
                                       "sprites (GS vertices)"};

struct Cost {
    u32 draws;
    double pixels;

    void add(const GsDraw &draw)
    {
        draws++;
        // The area of the scissor, not of the pixels really covered: 640 by 448 adds 286720,
        // however small the draw is.
        pixels += static_cast<double>(draw.scissor[2]) * draw.scissor[3];
    }
};

struct BufferCost {
    i32 base;
    Cost cost;
};

u32 sFrames;
Cost sClasses[4];
BufferCost sBuffers[64];
i32 sBufferCount;

EffectClass classOf(const GsDraw &draw)
{
    const i32 base = gsTargets[draw.target].base;
    // Tested first, so a draw that reads a target but goes to another buffer counts under that
    // buffer.
    if (base != 0 && base != 112)
        return kOtherBuffer;
    if (draw.texIsTarget)
        return kPutBack;
    return draw.vuProgram != kFromGs ? kVertexProgram : kSprite;
}

void countBuffer(const GsDraw &draw)
{
    const i32 base = gsTargets[draw.target].base;
    BufferCost *end = sBuffers + sBufferCount;
    BufferCost *found = std::find_if(sBuffers, end, [base](const BufferCost &buffer) { return buffer.base == base; });
    if (found == end) {
        // A base beyond the 64th gets no line of its own, but its draws are still in the class
        // sum.
        if (sBufferCount == static_cast<i32>(std::size(sBuffers)))
            return;
        sBufferCount++;
        *found = {base, {}};
    }
    found->cost.add(draw);
}

u32 interval()
{
    static const char *const sValue = Port_GetEnv("KLW_FX_STAT");
    // Negative numbers and text that is no number become 0, which switches the statistics off.
    return sValue ? static_cast<u32>(std::max(std::atoi(sValue), 0)) : 0;
}

} // namespace

void EffectLog_Frame()
{
    const u32 frames = interval();
    if (!frames || ++sFrames < frames)
        return;
    std::fprintf(stderr, "fx: frame %u, per frame over %u (scissor pixels in millions at this scale)\n",
                 gGsFrame.load(), frames);
    for (i32 i = 0; i < 4; i++) {
        std::fprintf(stderr, "fx:   %-24s %7.1f draws %8.2f Mpx\n", kClassNames[i],
                     static_cast<double>(sClasses[i].draws) / frames, sClasses[i].pixels / 1e6 / frames);
    }
    for (i32 i = 0; i < sBufferCount; i++) {
        const Cost &cost = sBuffers[i].cost;
        std::fprintf(stderr, "fx:     buffer %03x %7.1f draws %8.2f Mpx\n", sBuffers[i].base,
                     static_cast<double>(cost.draws) / frames, cost.pixels / 1e6 / frames);
    }
    sFrames = 0;
    sBufferCount = 0;
    std::ranges::fill(sClasses, Cost{});
}

bool EffectLog_Count(const GsDraw &draw)
{
    static const char *const sSkip = Port_GetEnv("KLW_FX_SKIP");
    if (!sSkip && !interval())
        return true;
    const EffectClass kind = classOf(draw);
    sClasses[kind].add(draw);
    if (kind == kOtherBuffer)
        countBuffer(draw);
    // The shift comes before the and: 4 has bit 2 set and leaves out kVertexProgram. Such draws
    // have been counted all the same.
    return !sSkip || !(std::atoi(sSkip) >> kind & 1);
}

} // namespace sdlgpu
