// Lines through the stage, from zone to zone.
#include "stages/trace.h"

#include "stages/breakables/breakables.h"
#include "stages/collision/zone_query.h"
#include "stages/file/record.h"
#include "stages/stage.h"
#include "sys/collision/sweep.h"

// Holds the last trace's result. A miss overwrites it as well, with hit 0 and object -1.
StgColHit gStgColHit;

namespace {

// The state of one trace, shared by all the zones it passes. The nearest time and the hit carry
// over from zone to zone, so a later zone can only replace a hit with a nearer one.
struct Trace {
    ColSeg segment;
    ColBox bounds;
    ColRay ray;
    i32 startZone, endZone;
    Real nearest; // a part of the way
    StgColHit hit;
};

// Zones are told apart by x and z only, so the column is made tall enough for the height not to
// matter.
ColBox getColumn(const StgZone &zone)
{
    constexpr Real kHeight = 10000.0_r;
    const Vec4 &center = zone.center, &half = zone.half;
    return {{center.x - half.x, -kHeight, center.z - half.z}, {center.x + half.x, kHeight, center.z + half.z}};
}

// Where the line leaves a column that it has entered.
void findExit(const Trace &trace, const ColBox &column, Vec4 *point)
{
    const Vec4 &direction = trace.ray.direction;
    // Seen from the far end, the exit is an entry: on a line from x -5 to 25 through a column from
    // 0 to 10, the reversed ray meets it at 10. The end has to lie outside the column, so this is
    // asked only for zones other than the last.
    const ColRay back = {trace.segment.end, {-direction.x, -direction.y, -direction.z, direction.w}};
    ColBox_ClipRay(&column, &back, point);
}

// The box round the line's part in a zone. `point` goes from where it enters to where it leaves.
ColBox clipToZone(const Trace &trace, i32 zone, const ColBox &column, Vec4 *point)
{
    if (trace.startZone == trace.endZone)
        return trace.bounds;
    // In the first zone the part begins at the segment's own start, and in the last it stops at
    // its end. The zones between use the points where the line crosses their columns.
    Vec4 from = zone == trace.startZone ? trace.segment.start : *point, to = trace.segment.end;
    if (zone != trace.endZone) {
        findExit(trace, column, point);
        to = *point;
    }
    ColBox box;
    // The box has to be emptied before points are added, as each of them only widens it.
    StgAabb_SetEmpty(&box);
    ColBox_AddPoint(&box, &from);
    ColBox_AddPoint(&box, &to);
    return box;
}

bool hitZone(Trace *trace, i32 zone, const ColBox &box)
{
    StgCol_SetModeAll();
    StgColQuery query;
    StgCol_QueryZone(&query, zone, &box, [=](const StgColLeaf &leaf) {
        Vec4 point;
        Real time;
        const ColTri triangle = leaf.facingTriangle();
        // The time has to beat the nearest one so far, so of two equal hits the first is kept.
        if (leaf.polygon->attributes & kStgOpen || !ColSeg_TestTri(&trace->segment, &triangle, &point, &time) ||
            time >= trace->nearest)
            return 0;
        trace->nearest = time;
        trace->hit.hit = 1;
        trace->hit.point = point;
        trace->hit.polygon = *leaf.polygon;
        return 1;
    });
    const i32 object = StgCol_FirstBit(query.objects);
    if (object >= 0 && !BtlStage_IsObjBroken(object))
        trace->hit.object = object;
    return query.hit;
}

void traceZone(Trace *trace, i32 number)
{
    StgZone *zone = BtlStage_GetZone(number);
    // The mark keeps neighbours that list each other from calling back and forth without end.
    if (!zone || zone->isVisited)
        return;
    zone->isVisited = 1;
    const ColBox column = getColumn(*zone);
    Vec4 point;
    if (!ColBox_Overlaps(&column, &trace->bounds) || !ColBox_ClipRay(&column, &trace->ray, &point))
        return;
    const ColBox box = clipToZone(*trace, number, column, &point);
    // The zones are entered in the line's order, so after a hit the neighbours farther on are not
    // asked. Nor are they after the zone in which the line ends.
    if (hitZone(trace, number, box) || number == trace->endZone)
        return;
    for (i32 i = 0; i < zone->neighbourCount; i++) {
        const i32 next = zone->neighbours[i];
        const StgZone *neighbour = BtlStage_GetZone(next);
        const ColBox nextColumn = neighbour ? getColumn(*neighbour) : ColBox{};
        // By now the point is the line's exit from this zone, so the trace goes on where that lies
        // in a neighbour's column. At a corner several can contain it, and the nearest time
        // settles which hit stays.
        if (neighbour && ColBox_ContainsPoint(&nextColumn, &point))
            traceZone(trace, next);
    }
}

} // namespace

i32 StgCol_TraceSegment(const ColSeg *segment)
{
    constexpr Real kFar = 2.0_r; // more than the whole way

    // This leaves the hit of an earlier trace in place, so StgCol_GetHit() should be read only
    // after a trace has returned 1.
    if (!BtlStage_IsReady())
        return 0;
    // Marks left by the last trace would make traceZone() turn back at once.
    BtlStage_ClearZoneMarks();
    Trace trace{};
    trace.segment = *segment;
    trace.nearest = kFar;
    trace.hit.object = -1;
    trace.startZone = BtlStage_FindZoneNear(-1, &segment->start);
    trace.endZone = BtlStage_FindZoneNear(-1, &segment->end);
    ColBounds_OfSeg(&trace.bounds, segment);
    ColRay_FromSeg(&trace.ray, segment);
    traceZone(&trace, trace.startZone);
    gStgColHit = trace.hit;
    return trace.hit.hit;
}

const StgColHit *StgCol_GetHit()
{
    return &gStgColHit;
}
