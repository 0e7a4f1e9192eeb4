/*
 * Connects frame buffers that the game addresses by GS page with the targets held by the back end.
 * Copying and reading a frame both look up the page's target, fall back on the displayed frame,
 * and give up unless the result is valid and not stale. An uploaded image is queued as a pass
 * among the frame's draws, and those queued draws are also searched for the area that a run of
 * destination alpha tests needs.
 */
#include "gs/snapshots.h"

#include "core/environment.h"
#include "gs/chain.h"
#include "gs/display.h"
#include "gs/draw/markers.h"
#include "gs/draw/records.h"
#include "gs/draw/settings.h"
#include "gs/draw/utilities.h"
#include "gs/frame.h"
#include "gs/interpolation/pacing.h"
#include "gs/memory/memory.h"

#include <algorithm>
#include <cfloat>
#include <cmath>

namespace {

constexpr i32 kSecondFrameBase = 112;

// Where the frame at this page is: with its own target, or else with the displayed one. -1 when neither exists.
i32 sourceOf(i32 base)
{
    const i32 own = GsDraw_TargetGet(base, 0);
    if (own >= 0 && gsTargets[own].valid && !gsTargets[own].stale)
        return own;
    // Not checked here: it may be -1 or stale, so callers test the result with isCurrent.
    return GsDraw_TargetGet(gGsMainFbp, 0);
}

bool isCurrent(i32 target)
{
    // The index is tested first, since -1 would read in front of the array.
    return target >= 0 && gsTargets[target].valid && !gsTargets[target].stale;
}

// Starts inside out, so the first point sets all four sides and bounds without points stay
// recognisable by right <= left.
struct Bounds {
    float left = FLT_MAX, top = FLT_MAX, right = -FLT_MAX, bottom = -FLT_MAX;
    bool known = true;

    void add(float x, float y)
    {
        // std::min and std::max would silently pass over a NaN here, so it has to be noted
        // separately.
        if (std::isnan(x) || std::isnan(y))
            known = false;
        left = std::min(left, x);
        top = std::min(top, y);
        right = std::max(right, x);
        bottom = std::max(bottom, y);
    }
};

void addDraw(Bounds *bounds, const GsDraw &draw)
{
    if (draw.vuProgram == kFromGs && !draw.wall) {
        for (u32 i = 0; i < draw.count; i++)
            bounds->add(gsVerts[draw.first + i].x, gsVerts[draw.first + i].y);
        return;
    }
    // Only the shaders know where these vertices go.
    const i32 *scissor = draw.scissor;
    if (scissor[2] <= 0 || scissor[3] <= 0)
        return;
    // The scissor is in scaled pixels, the bounds are not: at a scale of 2, a left edge of 200 and
    // a width of 400 give 100 to 300.
    bounds->add(static_cast<float>(scissor[0]) / gsScale, static_cast<float>(scissor[1]) / gsScale);
    bounds->add(static_cast<float>(scissor[0] + scissor[2]) / gsScale,
                static_cast<float>(scissor[1] + scissor[3]) / gsScale);
}

} // namespace

i32 GsGpu_Snapshot(i32 base)
{
    const i32 source = sourceOf(base);
    if (!sBackend || !sBackend->target_copy || !isCurrent(source))
        return 0;
    const i32 kept = GsDraw_TargetGet(kSnapshotBase, 1);
    // Without this test the snapshot could be copied onto itself.
    if (kept < 0 || kept == source)
        return 0;
    sBackend->target_copy(source, kept);
    gsTargets[kept].valid = 1;
    gsTargets[kept].stale = 0;
    gsTargets[kept].pageGen = static_cast<i32>(gGsPageGen[kSnapshotBase]);
    return 1;
}

i32 GsGpu_ReadFrame(i32 base, u8 *out)
{
    const i32 source = sourceOf(base);
    if (!sBackend || !sBackend->read_target || !isCurrent(source))
        return 0;
    return sBackend->read_target(source, out);
}

void GsGpu_FbUpload(i32 second)
{
    // A full list is refused here, before addPass needs a place in it.
    if (gGsResim || gsSkipFrame || gsDrawCount >= kMaxDraws)
        return;
    const i32 target = GsDraw_TargetGet(second ? kSecondFrameBase : 0, 1);
    if (target < 0)
        return;
    addPass(second ? kDrawUploadSecond : kDrawUploadFirst, target)->object = sPresentationObject;
}

i32 GsDraw_DateRegion(u32 index, i32 *x, i32 *y, i32 *width, i32 *height)
{
    static const bool whole = Port_GetEnv("KLW_DATE_WHOLE") != nullptr;
    const i32 target = gsDraws[index].target;
    Bounds bounds;
    // Gathers the unbroken run of plain draws after `index` that test destination alpha on the
    // same target; the first other draw ends it.
    u32 next = index + 1;
    for (; next < gsDrawCount; next++) {
        const GsDraw &draw = gsDraws[next];
        if (draw.native != kDrawPlain || draw.target != target || draw.dateMode == 0)
            break;
        addDraw(&bounds, draw);
    }
    if (next == index + 1)
        return 0;

    constexpr float kTargetSide = 1024;
    constexpr float kMargin = 2;
    const float side = kTargetSide * gsScale;
    // Falls back on the whole target when the bounds cannot be relied on.
    if (whole || !bounds.known || bounds.right <= bounds.left || bounds.bottom <= bounds.top) {
        *x = *y = 0;
        *width = *height = static_cast<i32>(side);
        return 1;
    }
    // The margin is added before scaling. At a scale of 2, edges 10 and 20 become 16 and 45, a
    // width of 29.
    const auto low = [&](float edge) { return static_cast<i32>(std::clamp((edge - kMargin) * gsScale, 0.0f, side)); };
    const auto high = [&](float edge) {
        // The lower limit is -1, so that bounds ending left of or above the target give an end of
        // 0 and an empty region.
        const float end = std::clamp((edge + kMargin) * gsScale, -1.0f, side);
        return std::min(static_cast<i32>(end) + 1, static_cast<i32>(side));
    };
    *x = low(bounds.left);
    *y = low(bounds.top);
    *width = high(bounds.right) - *x;
    *height = high(bounds.bottom) - *y;
    return *width > 0 && *height > 0;
}

void GsGpu_PagesMoved()
{
    // Clearing `valid` makes isCurrent refuse each target until it is marked valid again.
    for (GsTarget &target : gsTargets)
        target.valid = target.draws = target.pageGen = target.stale = 0;
    GsDraw_EmptyLists();
    Interp_Forget();
}
