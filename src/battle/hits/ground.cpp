// A fighter and the ground: landing, breaking through, and water.
#include "battle/fighter.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/hits/responses.h"
#include "objects/object.h"
#include "stages/stage.h"
#include "stages/trace.h"

#include <algorithm>

constexpr u32 kRingGround = 0x80; // of the ground's attributes
constexpr u32 kRing = 64;         // the least value inside the ring

// The ground above him, if he has fallen through any. What hangs over an abyss isn't it.
static bool findWayOut(const BtlChar *fighter, Vec4 *place)
{
    *place = fighter->pose.position;
    BtlStage_PutOnGround(place);
    if (place->y >= fighter->pose.position.y)
        return false;
    ColSeg way;
    ColSeg_Set(&way, &fighter->pose.position, place);
    if (!StgCol_TraceSegment(&way))
        return true;
    const Vec4 ceiling = StgCol_GetHit()->point;
    BtlGround ground{};
    BtlStage_ProbeGround(-1, &ceiling, &ground);
    const Real height = BtlCharApi_GetHeight(fighter->objectId);
    if (ground.normal.y >= 0.0_r)
        return fighter->pose.position.y - ceiling.y < height; // too near to fly below it
    if (ground.point.y - ceiling.y > height)
        place->y = ground.point.y;
    return true;
}

// A scene may have shown him inside a slope.
static void climbOut(BtlChar *fighter)
{
    Vec4 place;
    if (BtlChar_TestFlag(fighter, kFlagPlaced) || !findWayOut(fighter, &place))
        return;
    fighter->pose.position = place;
    BtlObjBody_Reset(BtlChar_GetObj(fighter)); // else his way up would end at the ground's lower side
    BtlChar_SetFlag(fighter, kFlagUnmeasured);
}

static void takeGround(BtlChar *fighter, const BtlGround &ground)
{
    if (ground.point.y > BtlGround::kNone)
        return climbOut(fighter);
    BtlPose *pose = &fighter->pose;
    pose->groundHeight = ground.point.y;
    pose->groundNormal = ground.normal;
    pose->groundAttributes = ground.attributes;
}

constexpr Real kSteepest = Real(-0.707f); // of the normal's y, where he still stands

// A broad body comes down on a slope before the feet do. Returns how far above it he stands.
static Real getRise(const BtlChar *fighter, Real slope)
{
    constexpr Real kFall = 0.5_r; // a frame's, which would make him slide

    if (fighter->pose.groundNormal.y > kSteepest || BtlChar_TestFlag(fighter, kFlagWarps) ||
        BtlChar_TestFlag(fighter, kFlagUnmeasured))
        return 0.0_r;
    const BtlObj *object = BtlChar_GetObj(fighter);
    const ColSphere &body = *object->body.sphere;
    return std::max(body.radius / -slope + kFall - (object->placement.root.y - body.center.y), 0.0_r);
}

// How far above the ground he still walks down a slope instead of falling.
static Real getReach(const BtlChar *fighter)
{
    if (BtlChar_TestFlag(fighter, kFlagNoReach) || BtlChar_TestFlag(fighter, kFlagUnmeasured) ||
        BtlChar_TestFlag(fighter, kFlagFlying) || !BtlChar_TestFlag(fighter, kFlagGrounded) ||
        (BtlChar_IsRingStage() && !(fighter->pose.groundAttributes & kRingGround)))
        return 0.0_r;
    Vec4 movement;
    BtlChar_GetSnapDelta(fighter, &movement, 0, 1);
    const Real reach = BtlUtil_LengthXZ(&movement) + 1.0_r;
    return movement.y > 0.0_r ? reach + getRise(fighter, kSteepest) : reach; // he may come from a steeper one
}

static bool land(BtlChar *fighter)
{
    BtlPose *pose = &fighter->pose;
    const Real ground = pose->groundHeight - pose->offset.y, highest = ground - getRise(fighter, pose->groundNormal.y);
    const bool isPlaced = BtlChar_TestFlag(fighter, kFlagPlacedOnGround);
    if (!isPlaced && highest - getReach(fighter) >= pose->position.y)
        return false;
    Vec4 movement;
    BtlChar_GetSnapDelta(fighter, &movement, 0, 1);
    pose->position.y = std::clamp(pose->position.y - std::max(movement.y, 0.0_r), highest, ground);
    if (!isPlaced && movement.y <= 0.0_r)
        return false;
    pose->verticalSpeed = 0.0_r;
    return true;
}

static void fallThrough(BtlChar *fighter, u32 contact)
{
    struct Row {
        u32 bit;
        i32 damage;
    };
    constexpr Row kDamages[] = {
        {BtlCharWork::kBrokeLight, 200},
        {BtlCharWork::kBrokeMiddle, 600},
        {BtlCharWork::kBrokeHeavy, 1000},
    };

    BtlChar_SetFlag(fighter, kFlagGroundBroke);
    BtlChar_ClearFlag(fighter, kFlagGrounded);
    if (!BtlChar_TestFlag(fighter, kFlagImpactBreaksStage))
        return;
    for (const Row &row : kDamages)
        if (contact & row.bit)
            BtlMember_Damage(fighter, row.damage, 0);
}

static void updateWater(BtlChar *fighter)
{
    constexpr Real kReach = Real(30.0f * 0.02f);

    BtlPose *pose = &fighter->pose;
    const bool wasIn = BtlChar_TestFlag(fighter, kFlagInWater);
    BtlChar_ClearFlag(fighter, kFlagInWater);
    BtlChar_ClearFlag(fighter, kFlagAtWaterSurface);
    Real level;
    if (!BtlStage_GetWaterLevel(&level) || level >= pose->groundHeight)
        return;
    const Real y = pose->position.y, height = BtlCharApi_GetHeight(fighter->objectId);
    if (level < y - 0.5_r * height)
        BtlChar_SetHeldFlag(fighter, kFlagInWater);
    if (y - height < level && level < y + pose->forwardSpeed * kReach)
        BtlChar_SetHeldFlag(fighter, kFlagAtWaterSurface);
    if (!wasIn && BtlChar_TestFlag(fighter, kFlagInWater))
        pose->verticalSpeed *= 0.5_r;
}

static void checkRing(BtlChar *fighter, const BtlCharWork &work, bool hasLanded)
{
    constexpr Real kFloor = -10.0_r;

    if (!BtlChar_IsRingStage())
        return;
    if (fighter->pose.groundHeight < kFloor)
        BtlChar_ClearFlag(fighter, kFlagHeldAtFloor);
    const bool isOut = (work.contact & BtlCharWork::kTouchesStage && work.stagePolygon.attributes < kRing) ||
                       work.contact & BtlCharWork::kBrokeObject ||
                       (hasLanded && fighter->pose.groundAttributes < kRing);
    if (isOut)
        BtlChar_SetHeldFlag(fighter, kFlagRingOut);
}

void BtlColl_UpdateGround(BtlChar *fighter)
{
    const BtlCharWork *work = BtlChar_GetObj(fighter)->work;
    if (!work)
        return;
    takeGround(fighter, work->ground);
    const bool hasLanded = land(fighter);
    if (work->contact & BtlCharWork::kBrokeObject)
        fallThrough(fighter, work->contact);
    else
        BtlChar_HoldFlag(fighter, kFlagGrounded, hasLanded);
    updateWater(fighter);
    checkRing(fighter, *work, hasLanded);
    BtlChar_HoldFlag(fighter, kFlagTouchesStage, work->contact & BtlCharWork::kTouchesStage);
}
