// How much the lists of a frame hold. A back end empties them by taking the counts away; what they held stays until the
// next frame, so that it can be shown again.
#pragma once

#include "gs/draw/records.h"

struct ListCounts {
    u32 verts;
    u32 vuVerts;
    u32 vuIndices;
    u32 vuBlocks;
    u32 draws;
    i32 anchor;
    u32 skipped;
    u32 native;
    i32 targetDraws[kMaxTargets];
};

ListCounts ListCounts_Get();
void ListCounts_Set(const ListCounts &counts);
