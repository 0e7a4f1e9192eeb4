/*
 * Saves and restores the fill levels of the frame's lists and each target's draw count; the
 * contents aren't copied, so a saved state holds only until the lists are written again.
 */
#include "gs/interpolation/list_counts.h"

ListCounts ListCounts_Get()
{
    // Filled by position, so the order must match the struct's fields.
    ListCounts counts = {
        gsVertCount, gsVuVertCount, gsVuIdxCount, gsVuUniCount, gsDrawCount, gsAnchor, gsSkipped, gsNative, {}};
    for (i32 i = 0; i < kMaxTargets; i++)
        counts.targetDraws[i] = gsTargets[i].draws;
    return counts;
}

void ListCounts_Set(const ListCounts &counts)
{
    gsVertCount = counts.verts;
    gsVuVertCount = counts.vuVerts;
    gsVuIdxCount = counts.vuIndices;
    gsVuUniCount = counts.vuBlocks;
    gsDrawCount = counts.draws;
    gsAnchor = counts.anchor;
    gsSkipped = counts.skipped;
    gsNative = counts.native;
    for (i32 i = 0; i < kMaxTargets; i++)
        gsTargets[i].draws = counts.targetDraws[i];
}
