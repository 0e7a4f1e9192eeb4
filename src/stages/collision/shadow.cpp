/*
 * Gathers the upward-facing triangles under a box for a shadow to lie on, and finds how strong the
 * shadow is from the box's height above the ground. The triangles go to the caller's array, while
 * strength and count go to one shared record that the getter returns by address. Each completed
 * collection replaces that record, so it has to be read before the next one. Heights grow
 * downwards.
 */
#include "stages/shadow.h"

#include "stages/collision/zone_query.h"
#include "stages/stage.h"

#include <algorithm>

StgShadow gStgShadow;

constexpr Real kHighest = 50.0_r; // above the ground, where a shadow has faded
constexpr Real kFades = 20.0_r;

// Full up to 20, then fading evenly: 35 gives 1 - 15 / 30 = 0.5. Above 50 it would be negative, so
// the caller has to cut it off there.
static Real getStrength(Real height)
{
    return height <= kFades ? 1.0_r : 1.0_r - (height - kFades) / (kHighest - kFades);
}

i32 StgShadow_Collect(i32 hint, const ColBox *box, i32 most, ColTri *triangles)
{
    constexpr Real kNarrow = 0.1_r, kFlat = Real(-0.999f);
    if (!box || !triangles || !BtlStage_IsReady())
        return 0;

    Vec4 center, half;
    ColBox_GetCenter(box, &center);
    ColBox_GetHalf(box, &half);
    // Half of the reach goes on the half height and the top stays in place, so the box's bottom
    // sinks by the full 50.
    half.y += kHighest * 0.5_r;
    center.y = box->min.y + half.y;
    ColBox below, narrow;
    ColBox_SetCenterHalf(&below, &center, &half);
    half.x = half.z = kNarrow;
    ColBox_SetCenterHalf(&narrow, &center, &half);

    i32 count = 0;
    // If nothing lies under the centre, this leaves a height of 50, which counts as faded.
    Real ground = below.max.y;
    StgCol_SetModeAll();
    StgColQuery query;
    StgCol_QueryZone(&query, BtlStage_FindZoneNear(hint, &center), &below, [&](const StgColLeaf &leaf) {
        const u32 attributes = leaf.polygon->attributes;
        const Real up = leaf.polygon->normal.y;
        if (attributes & kStgUnshadowed || up >= 0.0_r)
            return 0;
        const ColTri triangle = leaf.triangle();
        if (ColNode_TestBox(leaf.node, &narrow) && StgCol_IsAbove(triangle, center.x, center.z))
            ground = std::min(ground, StgCol_GetHeight(triangle, center.x, center.z));
        // Triangles beyond the array's size are dropped, but they have already had their say in
        // the ground's height.
        if (count < most && (!(attributes & kStgShadowedWhenFlat) || up < kFlat))
            triangles[count++] = triangle;
        return 1;
    });

    const Real height = ground - box->max.y;
    gStgShadow = height < kHighest ? StgShadow{getStrength(height), count} : StgShadow{0.0_r, 0};
    return count;
}

const StgShadow *StgShadow_GetOut()
{
    return &gStgShadow;
}
