// Columns of a stage's space. Each has a collision mesh of its own.
#include "stages/file/record.h"
#include "stages/stage.h"

// Height is ignored. Borders belong to the zone, so a point on a shared edge is in both.
static bool contains(const StgZone &zone, const Vec4 &point)
{
    const Vec4 &center = zone.center, &half = zone.half;
    return point.x >= center.x - half.x && point.x <= center.x + half.x && point.z >= center.z - half.z &&
           point.z <= center.z + half.z;
}

i32 BtlStage_FindZoneNear(i32 hint, const Vec4 *point)
{
    // The hint goes first, then its neighbours, so a point that moves little seldom needs the full
    // search, and on a shared edge it keeps its zone.
    if (const StgZone *guess = BtlStage_GetZone(hint)) {
        if (contains(*guess, *point))
            return hint;
        for (i32 i = 0; i < guess->neighbourCount; i++) {
            const StgZone *neighbour = BtlStage_GetZone(guess->neighbours[i]);
            if (neighbour && contains(*neighbour, *point))
                return guess->neighbours[i];
        }
    }
    // Ends at the null that BtlStage_GetZone() returns past the last zone.
    for (i32 i = 0; const StgZone *zone = BtlStage_GetZone(i); i++) {
        if (contains(*zone, *point))
            return i;
    }
    // Also the answer for a point outside all zones.
    return 0;
}

StgZone *BtlStage_GetZone(i32 zone)
{
    return gBtlStage && zone >= 0 && zone < gBtlStage->zoneCount ? gBtlStage->zones + zone : nullptr;
}

void BtlStage_ClearZoneMarks()
{
    for (i32 i = 0; StgZone *zone = BtlStage_GetZone(i); i++)
        zone->isVisited = 0;
}
