/*
 * Owns the lists that a frame's draws are gathered in, and the table that assigns render targets
 * to frame buffer pages. The lists have fixed capacities and are allocated once; emptying them
 * only resets the counts. Targets are found by page, and one that has rested long enough is taken
 * over by a new page before the table grows.
 */
#include "gs/draw/records.h"

#include "gs/chain.h"
#include "gs/draw/markers.h"
#include "gs/draw/settings.h"
#include "gs/draw/statistics.h"
#include "gs/interpolation/pacing.h"
#include "gs/memory/memory.h"
#include "gs/texture/cache.h"
#include "platform/clock.h"

#include <cstdlib>

GsDraw *gsDraws;
u32 gsDrawCount;
GsDrawVertex *gsVerts;
u32 gsVertCount;
GsVuVertex *gsVuVerts;
u32 gsVuVertCount;
u32 *gsVuIdx;
u32 gsVuIdxCount;
GsVuBlock *gsVuUni;
u32 gsVuUniCount;
GsTarget gsTargets[kMaxTargets];
i32 gsTargetCount;

GsTexture gsWhite;
float gsScale = 2;
float gsZMax;

i32 gsAnchor;
u32 gsNative;
u32 gsSkipped;

u64 gDrawStartNs;
i32 gDrawLogged;
u64 gDrawVuNs;
u64 gDrawXferNs;
u64 gDrawLookNs;
u64 gDrawTexNs;
u32 gDrawNewTex;
u64 gDrawPipeNs;
u64 gDrawImgNs;
u32 gDrawImgMade;
u32 gDrawImgPooled;
u32 gDrawImgFreed;
u64 gDrawUpBytes;

u64 gGpuTexNs;
u32 gGpuNewTex;
u32 gGpuNewTexPixels;
u32 gGpuTexReplaced;
u64 gGpuPipeNs;
u32 gGpuNewPipes;

namespace {

// Frames after which a target nobody used may serve another frame buffer.
constexpr u32 kTargetRest = 120;

template <class T>
bool allocate(T *&list, u32 capacity)
{
    // An existing list is kept, so a repeated call does no harm. The memory is not cleared; only
    // entries below the count have meaning.
    if (!list)
        list = static_cast<T *>(std::malloc(sizeof(T) * capacity));
    return list != nullptr;
}

template <class T>
void release(T *&list)
{
    std::free(list);
    list = nullptr;
}

i32 oldestRestingTarget()
{
    i32 oldest = -1;
    for (i32 i = 0; i < gsTargetCount; i++) {
        const u32 lastUse = gsTargets[i].lastUse;
        // A target last used in frame 100 can be taken from frame 221 on.
        if (lastUse + kTargetRest < gGsFrame && (oldest < 0 || lastUse < gsTargets[oldest].lastUse))
            oldest = i;
    }
    return oldest;
}

} // namespace

i32 GsDraw_AllocateLists()
{
    if (allocate(gsDraws, kMaxDraws) && allocate(gsVerts, kMaxVerts) && allocate(gsVuVerts, kMaxVuVerts) &&
        allocate(gsVuIdx, kMaxVuIndices) && allocate(gsVuUni, kMaxVuBlocks))
        return 1;
    // Reached after any failure; lists that were never made are null, which free accepts.
    release(gsDraws);
    release(gsVerts);
    release(gsVuVerts);
    release(gsVuIdx);
    release(gsVuUni);
    return 0;
}

void GsDraw_EmptyLists()
{
    gsDrawCount = 0;
    gsVertCount = 0;
    gsVuVertCount = 0;
    gsVuIdxCount = 0;
    gsVuUniCount = 0;
}

void GsGpu_ListStart()
{
    if (!gGsResim && sBackend)
        Interp_ListStart();
    TextureCache_Trim();

    sMenuFree = 0;
    gDrawStartNs = Clock_Now();
    gDrawLogged = 0;
    gDrawVuNs = gDrawXferNs = gDrawLookNs = gDrawTexNs = gDrawPipeNs = gDrawImgNs = gDrawUpBytes = 0;
    gDrawNewTex = gDrawImgMade = gDrawImgPooled = gDrawImgFreed = 0;
    Gs_ResumeFbUploads();
}

i32 GsDraw_TargetGet(i32 base, i32 create)
{
    for (i32 i = 0; i < gsTargetCount; i++) {
        if (gsTargets[i].base == base) {
            // Each lookup counts as use and keeps the target from being taken over.
            gsTargets[i].lastUse = gGsFrame;
            return i;
        }
    }
    if (!create)
        return -1;

    i32 index = oldestRestingTarget();
    if (index >= 0) {
        // The back end gives up its old target before the index is used for another page.
        sBackend->target_drop(index);
    } else {
        if (gsTargetCount == kMaxTargets)
            return -1;
        index = gsTargetCount++;
    }
    sBackend->target_ensure(index);
    GsTarget &target = gsTargets[index];
    // Clears the previous owner's state, such as valid and draws, so it must come before base and
    // lastUse are set.
    target = {};
    target.base = base;
    target.lastUse = gGsFrame;
    return index;
}
