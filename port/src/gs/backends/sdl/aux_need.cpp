/*
 * Works out which rectangle of each draw's alpha bytes is read later. AuxNeed_Analyse goes through
 * the frame's draws backwards and keeps, for each target, the region that is still to be read:
 * copies widen it, a clear empties it, and a plain draw is given its overlap with it. AuxNeed_Of
 * hands out these results, so the analysis has to come first for the same list of draws. sAuxBegan
 * carries over from one frame to the next.
 */
#include "gs/backends/sdl/aux_need.h"

#include "core/environment.h"
#include "gs/backends/clear_draw.h"
#include "gs/backends/sdl/device.h"
#include "gs/backends/sdl/pipelines.h"

#include <algorithm>
#include <cmath>

namespace sdlgpu {

namespace {

AuxRect sAuxNeed[kMaxDraws];
bool sAuxBegan[kMaxTargets]; // the target's first draw of the last frame cleared it

// x1 and y1 lie just outside the region. Corners that cross mean an empty one, which is what
// common() gives for regions that don't meet.
struct Region {
    i32 x0, y0, x1, y1;

    bool empty() const { return x0 >= x1 || y0 >= y1; }

    // Takes the box around both, which may cover more than the two together. Too large a region
    // only costs writes, while too small a one would lose bytes.
    void add(const Region &other)
    {
        x0 = std::min(x0, other.x0);
        y0 = std::min(y0, other.y0);
        x1 = std::max(x1, other.x1);
        y1 = std::max(y1, other.y1);
    }

    Region common(const Region &other) const
    {
        return {std::max(x0, other.x0), std::max(y0, other.y0), std::min(x1, other.x1), std::min(y1, other.y1)};
    }
};

Region wholeTarget()
{
    const auto side = static_cast<i32>(targetSide());
    return {0, 0, side, side};
}

// Adding to it gives what was added.
Region nothing()
{
    const auto side = static_cast<i32>(targetSide());
    // With a side of 1024 this is 1024, 1024, 0, 0. Adding 10, 20, 30, 40 leaves exactly that,
    // since each minimum and maximum picks the new value.
    return {side, side, 0, 0};
}

Region scissorOf(const GsDraw &draw)
{
    return {draw.scissor[0], draw.scissor[1], draw.scissor[0] + draw.scissor[2], draw.scissor[1] + draw.scissor[3]};
}

bool clears(const GsDraw &draw)
{
    float depth;
    return clear_draw(&draw, Pipelines_Key(draw.pipeline), &depth) != 0;
}

// What the vertices can touch; everything when that is not to be told from them.
Region boundsOf(const GsDraw &draw)
{
    if (draw.vuProgram != kFromGs || !draw.count)
        return wholeTarget();
    const GsDrawVertex *v = gsVerts + draw.first;
    float x0 = v->x, y0 = v->y, x1 = v->x, y1 = v->y;
    for (u32 i = 1; i < draw.count; i++) {
        x0 = std::min(x0, v[i].x);
        y0 = std::min(y0, v[i].y);
        x1 = std::max(x1, v[i].x);
        y1 = std::max(y1, v[i].y);
    }
    constexpr float kSane = 1e6F;
    // Bounds this far out say little about the picture, and could leave the range of the casts
    // below.
    if (!(std::min(x0, y0) > -kSane && std::max(x1, y1) < kSane))
        return wholeTarget();
    // Leaves one GS pixel to spare on each side: at a scale of 2, 10.3 becomes 20.6, and then 18
    // before and 23 after.
    const auto before = [](float gsPixel) { return static_cast<i32>(std::floor(gsPixel * gsScale) - gsScale); };
    const auto after = [](float gsPixel) { return static_cast<i32>(std::ceil(gsPixel * gsScale) + gsScale); };
    return {before(x0), before(y0), after(x1), after(y1)};
}

// The part of the draw whose alpha bytes are read later.
Region neededPart(const GsDraw &draw, const Region &later)
{
    const Region visible = scissorOf(draw).common(later);
    // The vertices are only gone through when the scissor leaves something to find.
    return visible.empty() ? visible : visible.common(boundsOf(draw));
}

AuxRect packed(const Region &region)
{
    // AuxRect::empty() looks at x alone, so a region without height has to become all zeros to
    // count as empty.
    if (region.empty())
        return {};
    return {static_cast<i16>(region.x0), static_cast<i16>(region.y0), static_cast<i16>(region.x1),
            static_cast<i16>(region.y1)};
}

bool copyRegion(u32 index, Region *region)
{
    i32 x, y, width, height;
    const bool found = gsDraws[index].native == kDrawAuxCopy ? aux_region(index, &x, &y, &width, &height)
                                                             : GsDraw_DateRegion(index, &x, &y, &width, &height);
    // aux_region finds nothing while KLW_AUX_COPY_WHOLE is set, hence the whole target in its
    // place. Otherwise false means that the copy has no readers and adds nothing.
    if (found)
        *region = {x, y, x + width, y + height};
    else if (gsDraws[index].native == kDrawAuxCopy && Port_GetEnv("KLW_AUX_COPY_WHOLE"))
        *region = wholeTarget();
    else
        return false;
    return true;
}

} // namespace

void AuxNeed_Analyse()
{
    // What the next frame may read: everything, unless the target is about to begin with a clear as it did before.
    Region needed[kMaxTargets];
    std::ranges::fill(needed, wholeTarget());
    bool seen[kMaxTargets]{};
    for (u32 i = 0; i < gsDrawCount; i++) {
        const GsDraw &draw = gsDraws[i];
        // Only the first plain draw on each target tells how its frame begins.
        if (draw.native != kDrawPlain || draw.target < 0 || draw.target >= gsTargetCount || seen[draw.target])
            continue;
        seen[draw.target] = true;
        const bool begins = clears(draw);
        // Takes a clear in this frame and in the last one as a sign that the next will clear too.
        // One clear alone still keeps everything.
        if (begins && sAuxBegan[draw.target])
            needed[draw.target] = nothing();
        sAuxBegan[draw.target] = begins;
    }

    // Going backwards, the region at draw i holds just what the draws after it need. For a clear,
    // a model and a copy, the copy adds its region, the model gets its overlap, and so does the
    // clear.
    for (u32 i = gsDrawCount; i-- > 0;) {
        const GsDraw &draw = gsDraws[i];
        if (draw.target < 0 || draw.target >= gsTargetCount)
            continue;
        Region &later = needed[draw.target];
        if (draw.native == kDrawPlain) {
            sAuxNeed[i] = packed(neededPart(draw, later));
            // Comes after the clear's own part is stored, since later passes may read the bytes
            // that it writes. What was drawn before it is no longer needed.
            if (clears(draw))
                later = nothing();
        } else if (draw.native == kDrawAuxCopy || draw.native == kDrawAlphaCopy) {
            Region copied;
            if (copyRegion(i, &copied))
                later.add(copied);
        }
    }
}

const AuxRect &AuxNeed_Of(u32 draw)
{
    return sAuxNeed[draw];
}

i32 aux_region(u32 draw, i32 *x, i32 *y, i32 *width, i32 *height)
{
    if (Port_GetEnv("KLW_AUX_COPY_WHOLE"))
        return 0;
    Region readers = nothing();
    // Stops at the next aux copy, because the readers after that one see its result instead.
    for (u32 i = draw + 1; i < gsDrawCount && gsDraws[i].native != kDrawAuxCopy; i++) {
        if (gsDraws[i].native == kDrawOutline || gsDraws[i].native == kDrawDepthClut)
            readers.add(scissorOf(gsDraws[i]));
    }
    // The passes look at neighbouring pixels.
    const i32 margin = static_cast<i32>(2 * gsScale + 8);
    // With no readers the corners stay crossed in spite of the margin: at a scale of 1 it is 10,
    // which gives 1014 on the left and 10 on the right.
    readers =
        wholeTarget().common({readers.x0 - margin, readers.y0 - margin, readers.x1 + margin, readers.y1 + margin});
    if (readers.empty())
        return 0;
    *x = readers.x0;
    *y = readers.y0;
    *width = readers.x1 - readers.x0;
    *height = readers.y1 - readers.y0;
    return 1;
}

} // namespace sdlgpu
