// Where fighters stand when a battle begins.
#include "core/math/library.h"
#include "objects/object.h"
#include "stages/file/info.h"
#include "stages/ground.h"
#include "stages/stage.h"
#include "sys/math/angles.h"
#include "sys/math/vector.h"

static Real Stg_CalcYaw(const StgPlace &place)
{
    // Points from the place that is faced back to the position. The y of 1 keeps the vector from
    // being zero when both coincide.
    const Vec4 back = {place.position.x - place.facing.x, 1.0_r, place.position.z - place.facing.z, 0.0_r};
    Vec4 direction;
    Vec3_Normalize(&direction, &back);
    // Subtracting half a turn makes the yaw look forward again. Facing a point at +x from the
    // origin gives -90 degrees, then -270, which the wrap below turns into 90.
    const Real yaw = Port_atan2f(direction.x, direction.z) - kPi;
    if (yaw > kPi)
        return yaw - kTwoPi;
    return yaw < -kPi ? yaw + kTwoPi : yaw;
}

static i32 probeFromAbove(const Vec4 &place, BtlGround *ground)
{
    constexpr Real kHigh = -700.0_r;

    // Heights grow downwards, so the probe begins above the place, whose own height is ignored.
    // The normal starts at zero because BtlStage_ProbeGround leaves the ground untouched when no
    // stage is ready.
    const Vec4 above = {place.x, kHigh, place.z, 1.0_r};
    *ground = {above, {}, 0};
    return BtlStage_ProbeGround(-1, &above, ground);
}

static i32 getPlace(const StgPlace &place, Vec4 *position, Vec4 *rotation)
{
    BtlGround ground;
    const i32 zone = probeFromAbove(place.position, &ground);
    *position = {place.position.x, ground.point.y, place.position.z, 1.0_r};
    *rotation = {0.0_r, Stg_CalcYaw(place), 0.0_r, 1.0_r};
    return zone;
}

// In battles of many, several begin at the same place. The starts stand in for places that a stage lacks, and its
// middle for those.
static StgPlace findPlace(StgInfoList list, i32 place)
{
    const StgInfoList places = StgInfo_Get<StgPlace>(list) ? list : kInfoStarts;
    const StgPlace *first = StgInfo_Get<StgPlace>(places);
    // More fighters than places wrap round: with 4 places, number 5 gets the one at index 1.
    return first ? first[place % gBtlStage->info->lists[places].count] : StgPlace{};
}

i32 BtlStage_GetStartPlace(i32 place, Vec4 *position, Vec4 *rotation, i32 extra)
{
    return getPlace(findPlace(extra == 1 ? kInfoRestart : kInfoStarts, place), position, rotation);
}

i32 BtlStage_GetPlace(Vec4 *position, Vec4 *rotation)
{
    return getPlace(findPlace(kInfoCentre, 0), position, rotation);
}

i32 BtlStage_PutOnGround(Vec4 *position)
{
    BtlGround ground;
    const i32 zone = probeFromAbove(*position, &ground);
    // A normal that points up has a negative y; zero means that no ground was found.
    const bool isAnyThere = ground.normal.y < 0.0_r;
    if (isAnyThere)
        position->y = ground.point.y;
    return zone;
}

i32 BtlStage_ProbeGround(i32 hint, const Vec4 *point, BtlGround *out)
{
    if (!BtlStage_IsReady())
        return hint;
    *out = {};
    out->point = {point->x, point->y, point->z, 0.0_r};
    const Vec4 half = {1.0_r, 1.0_r, 1.0_r, 0.0_r};
    ColBox box;
    ColBox_SetCenterHalf(&box, point, &half);
    const i32 zone = BtlStage_FindZoneNear(hint, point);
    // As heights grow downwards, min.y is the upper side of the box, one unit above the point.
    StgGround_Probe(zone, &box, out, box.min.y);
    return zone;
}
