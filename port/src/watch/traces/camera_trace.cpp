/*
 * Prints where the first fighter's camera stands and which stage polygons lie between it and its
 * look point. The sight check gathers polygons near the line from every zone, tests them one by
 * one, and then runs the game's own sphere sweep in both directions, so that the two results can
 * be compared. It only reports and moves nothing itself.
 */
#include "watch/traces/camera_trace.h"

#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "core/environment.h"
#include "objects/object.h"
#include "stages/collision/zone_query.h"
#include "stages/file/record.h"
#include "stages/stage.h"
#include "stages/trace.h"
#include "sys/collision/sweep.h"
#include "watch/traces/battle.h"

#include <cstdio>
#include <cstdlib>

void CameraTrace_Log()
{
    if (!Port_GetEnv("KLW_TRACE_CAM"))
        return;
    Vec4 eye, rotation;
    BtlCharApi_GetCamPose(0, &eye, &rotation);
    BtlGround ground{};
    BtlStage_ProbeGround(-1, &eye, &ground);
    // The coordinates are printed as raw bits, so two runs can be compared exactly, without
    // rounding.
    std::printf("cam tick %u eye %08x %08x %08x ground %08x\n", Watch_BattleTicks(), eye.x.bits(), eye.y.bits(),
                eye.z.bits(), ground.point.y.bits());
}

namespace {

template <class Action>
void forEachPolygonNear(const ColSeg &line, Action action)
{
    // The box around the line only narrows the search: a polygon found here may still miss the
    // line, which is why listCrossing tests each one.
    ColBox box;
    ColBounds_OfSeg(&box, &line);
    StgCol_SetModeAll();
    for (i32 zone = 0; zone < gBtlStage->zoneCount; zone++) {
        StgColQuery query;
        StgCol_QueryZone(&query, zone, &box, [&](const StgColLeaf &leaf) {
            action(leaf);
            return 0;
        });
    }
}

i32 listCrossing(const ColSeg &line)
{
    constexpr i32 kMostListed = 6;

    i32 number = 0, crossing = 0;
    forEachPolygonNear(line, [&](const StgColLeaf &leaf) {
        Vec4 point;
        Real time;
        const ColTri triangle = leaf.facingTriangle();
        // The crossing count rises only on a hit and goes on past the limit: with eight hits six
        // are printed and 8 is returned. The number counts near polygons as well, so it gives the
        // place in the search order.
        if (ColSeg_TestTri(&line, &triangle, &point, &time) && crossing++ < kMostListed)
            std::printf("camcheck:   polygon %d crosses the line of sight at %.3f of the way (first word %08x)\n",
                        number, double(time), leaf.polygon->attributes);
        number++;
    });
    return crossing;
}

void sweep(const char *kind, const Vec4 &from, const Vec4 &to)
{
    constexpr Real kCamera = 2.0_r;

    ColCapsule way;
    ColCapsule_Set(&way, &from, &to, kCamera);
    // The zone comes from the starting point, so the two directions may begin in different zones.
    const i32 zone = BtlStage_FindZoneNear(-1, &from);
    Vec4 point;
    Real fraction = 1.0_r;
    const i32 hits = StgCol_TraceSphere(zone, &way, &point, &fraction, nullptr);
    std::printf("%s returns %d, fraction %.3f, zone %d\n", kind, hits, double(fraction), zone);
}

} // namespace

void CameraTrace_CheckSight(u32 vblank)
{
    const char *wanted = Port_GetEnv("KLW_CAMCHECK");
    // StateDump_Battle calls this only at multiples of KLW_TRACE, so there the wanted blank has to
    // be one too: with an interval of 60, 120 is reached and 90 is not.
    if (!wanted || static_cast<u32>(std::atoi(wanted)) != vblank || !BtlStage_IsReady())
        return;
    Vec4 eye, rotation;
    BtlCharApi_GetCamPose(0, &eye, &rotation);
    const Vec4 target = BtlChar_Get(0)->camera.lookPoint;
    ColSeg line;
    ColSeg_Set(&line, &eye, &target);
    i32 polygons = 0;
    forEachPolygonNear(line, [&](const StgColLeaf &) { polygons++; });
    std::printf("camcheck: vblank %u, eye (%.2f %.2f %.2f) target (%.2f %.2f %.2f), %d polygons (counts in the header: "
                "%d, %d)\n",
                vblank, double(eye.x), double(eye.y), double(eye.z), double(target.x), double(target.y),
                double(target.z), polygons, gBtlStage->zoneCount, gBtlStage->objectCount);
    // The argument is evaluated before the print, so the lines of the single polygons come out
    // ahead of this total.
    std::printf("camcheck: %d polygons cross the line of sight; ", listCrossing(line));
    sweep("the game's sweep (eye -> target)", eye, target);
    sweep("camcheck: the game's sweep the other way (target -> eye)", target, eye);
}
