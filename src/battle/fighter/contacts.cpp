// What stops fighters: one another, and the limits of the stage.
#include "battle/fighter.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "core/math/library.h"
#include "objects/object.h"
#include "stages/stage.h"
#include "sys/math/vector.h"

#include <algorithm>

// Leaves y out, so a difference in height neither adds to a distance nor counts as an approach.
static Real dotLevel(const Vec4 &a, const Vec4 &b)
{
    return a.x * b.x + a.z * b.z;
}

// Moves only this fighter, along the level line between the two, and returns 1 if he was moved.
// The flags it raises last one frame and are what BtlMove_IsBlockedByOpponent goes by.
i32 BtlMove_PushOut(BtlChar *fighter)
{
    constexpr Real kNone = 0.001_r;

    if (BtlChar_TestFlag(fighter, kFlagPlaced) || BtlChar_TestFlag(fighter, kFlagTargetPlaced))
        return 0;
    // An aligned pair is kept apart at any difference in height, because the height test below is
    // skipped for it. Others are pushed only while their bodies overlap vertically.
    const bool isAligned = BtlChar_TestFlag(fighter, kFlagLockedOn) && !BtlChar_TestFlag(fighter, kFlagRunsThrough) &&
                           !BtlChar_TestFlag(fighter, kFlagTargetRunsThrough);
    Vec4 own, ownMove, its[2], way;
    BtlChar_GetSnapPos(fighter, &own, 0);
    BtlChar_GetSnapDelta(fighter, &ownMove, 0, 1);
    BtlOpp_GetSnapPos(fighter, &its[0], 0);
    BtlOpp_GetSnapPos(fighter, &its[1], 1);
    Vec3_Sub(&way, &its[0], &own);
    // Positive y points down. A way.y of -25 puts the opponent 25 above, out of contact if this
    // fighter is 20 tall; when the opponent is below, his own height decides.
    if (!isAligned && (way.y < -BtlCharApi_GetHeight(fighter->objectId) || way.y > BtlOpp_GetHeight(fighter)))
        return 0;
    way.y = 0.0_r;
    // One straight above the other leaves no level direction to push in, and nothing that could be
    // normalized.
    if (Vec3_Length(&way) < kNone)
        return 0;
    Vec3_Normalize(&way, &way);

    // Whichever of the target's places lies further away counts.
    Vec4 itsMove, toIt;
    Vec3_Sub(&itsMove, &its[1], &its[0]);
    const Vec4 &place = dotLevel(itsMove, way) >= 0.0_r ? its[1] : its[0];
    Vec3_Sub(&toIt, &place, &fighter->pose.position);
    // Negative when the bodies overlap: 10 apart with radii of 6 and 6 gives -2.
    const Real gap = dotLevel(way, toIt) - BtlCharApi_GetRadius(fighter->objectId) - BtlOpp_GetRadius(fighter);

    // Each gives way by his share of the approach.
    Vec4 itsApproach;
    // Zero if the later place was chosen, since then he moved away or stood still. Otherwise it is
    // his whole move towards this fighter.
    Vec3_Sub(&itsApproach, &its[1], &place);
    const Real approach = std::max(dotLevel(way, ownMove), 0.0_r);
    const Real both = approach + std::max(-dotLevel(way, itsApproach), 0.0_r);
    // With neither approaching there is nothing to divide by, so the overlap is split in half.
    const Real share = both < kNone ? 0.5_r : approach / both;
    // Approach plus gap is the room there was before his own step, and he may use his share of it.
    // With an approach of 3 against 1 and a gap of -2, the share is 0.75 and the correction 1 *
    // 0.75 - 3 = -2.25. If both stand still, the same gap gives -1.
    const Real correction = (approach + gap) * share - approach;
    // Only a negative correction is applied, so the push never draws him closer.
    if (correction >= 0.0_r)
        return 0;
    Vec3_ScaleAdd(&fighter->pose.position, &way, &fighter->pose.position, correction);
    BtlChar_SetFlag(fighter, kFlagPushed);
    if (!isAligned)
        BtlChar_SetFlag(fighter, kFlagPushedAside);
    return 1;
}

// Being pushed aside blocks at once. An aligned push ignored height, so here the levels must also
// be close: an opponent 15 lower blocks if he is more than 30 tall, and one who is higher is
// measured by this fighter's own height.
i32 BtlMove_IsBlockedByOpponent(const BtlChar *fighter)
{
    if (!BtlChar_TestFlag(fighter, kFlagPushed))
        return 0;
    if (BtlChar_TestFlag(fighter, kFlagPushedAside))
        return 1;
    Vec4 target;
    BtlOpp_GetTargetPos(fighter, &target);
    const Real below = target.y - fighter->pose.position.y;
    return below > 0.0_r ? below < BtlOpp_GetHeight(fighter) / 2.0_r
                         : -below < BtlCharApi_GetHeight(fighter->objectId) / 2.0_r;
}

// Two stages have a floor that nobody gets through, and a smaller ring before the fight.
static void clampToHeldFloor(BtlChar *fighter)
{
    constexpr Real kFloor = -10.0_r, kRing = 185.0_r;

    BtlPose *pose = &fighter->pose;
    // Cleared ahead of every early exit, so the flag stays up only if this very call puts him back
    // on the floor.
    BtlChar_ClearFlag(fighter, kFlagHeldAtFloor);
    if (!BtlChar_IsRingStage())
        return;
    if (BtlChar_IsFree(fighter) && !BtlChar_TestFlag(fighter, kFlagPassesHeldFloor) &&
        !BtlChar_TestFlag(fighter, kFlagRingOut) && pose->position.y > kFloor) {
        pose->position.y = kFloor;
        BtlChar_SetHeldFlag(fighter, kFlagHeldAtFloor);
    }
    if (BtlChar_TestFlag(fighter, kFlagReady)) {
        // Each axis is limited by itself, which makes the ring a square 370 wide and not a circle.
        pose->position.x = BtlUtil_ClampF(pose->position.x, -kRing, kRing);
        pose->position.z = BtlUtil_ClampF(pose->position.z, -kRing, kRing);
    }
}

// The body's sphere is taken off the radius, so his surface stops at the wall and not his centre.
Real BtlMove_GetReach(const BtlChar *fighter)
{
    return BtlStage_GetInnerRadius() - BtlChar_GetObj(fighter)->body.sphere->radius;
}

// Applies wall, ceiling, bottom and held floor in turn and keeps a held flag for each limit.
// BtlMove_DeflectAtStageLimit reads these flags, so it needs this call first.
void BtlMove_ClampToStage(BtlChar *fighter)
{
    BtlPose *pose = &fighter->pose;
    const BtlObj *object = BtlChar_GetObj(fighter);
    // The position is the middle of the body, so the vertical limits move inwards by half his
    // height.
    const Real half = object->body.height / 2.0_r;
    BtlChar_HoldFlag(fighter, kFlagAtWall, BtlUtil_DrawIn(&pose->position, BtlMove_GetReach(fighter)));

    if (!BtlChar_TestFlag(fighter, kFlagNoCeiling)) {
        const Real top = BtlStage_GetTop() + half;
        // Compared before the clamp, since afterwards y can no longer lie beyond the limit.
        BtlChar_HoldFlag(fighter, kFlagAtCeiling, pose->position.y < top);
        pose->position.y = std::max(pose->position.y, top);
    }
    // The dead are not stopped at the bottom.
    if (!BtlChar_IsDead(fighter)) {
        const Real bottom = BtlStage_GetBottom() + half;
        BtlChar_HoldFlag(fighter, kFlagAtFloorLimit, pose->position.y > bottom);
        pose->position.y = std::min(pose->position.y, bottom);
    }
    clampToHeldFloor(fighter);
}

void BtlMove_DeflectAtStageLimit(BtlChar *fighter, i32 reverse)
{
    BtlPose *pose = &fighter->pose;
    const Real x = pose->position.x, z = pose->position.z;
    // In the exact centre there is no outward direction to turn away from.
    if (BtlChar_TestFlag(fighter, kFlagAtWall) && (x != 0.0_r || z != 0.0_r)) {
        // The two yaws are half a turn apart, both along the wall, and the side he already moves
        // to picks one. At x = 10, z = 0, a velocity.z of -1 gives yaw 0 and a velocity.z of 1
        // gives pi.
        const bool goesLeft = x * pose->velocity.z <= z * pose->velocity.x;
        const Real yaw = goesLeft ? Port_atan2f(-z, x) : Port_atan2f(z, -x);
        pose->headingYaw = reverse ? BtlUtil_WrapAngle(yaw + kPi) : yaw;
    }
    // In reverse he travels against his heading, so the pitch is negated to test the way he really
    // goes.
    const Real pitch = reverse ? -pose->headingPitch : pose->headingPitch;
    if ((BtlChar_TestFlag(fighter, kFlagAtCeiling) && pitch < 0.0_r) ||
        (BtlChar_TestFlag(fighter, kFlagAtFloorLimit) && pitch > 0.0_r))
        pose->headingPitch = 0.0_r;
}

// Floor normals point to negative y, and -0.707 takes in slopes up to about 45 degrees. Whatever
// is steeper counts as a wall, ceilings included. The direction must lie within the cone around
// straight into the surface: a cone of 60 degrees needs a dot product below -0.5.
static bool isHeadingInto(const BtlChar *fighter, const Vec4 &normal, bool isFloor, Real cone)
{
    constexpr Real kFloorSlope = -0.707_r;

    if ((normal.y <= kFloorSlope) != isFloor)
        return false;
    return cone == kAnyDirection || Port_cosf(cone) < -Vec3_Dot(&normal, &fighter->pose.direction);
}

// Either source is enough: the ground he stands on, or the stage polygon he touches. The second
// needs the object's work, which may be null.
i32 BtlMove_TestContact(const BtlChar *fighter, i32 isFloor, Real cone)
{
    if (BtlChar_TestFlag(fighter, kFlagGrounded) && isHeadingInto(fighter, fighter->pose.groundNormal, isFloor, cone))
        return 1;
    const BtlCharWork *work = BtlChar_GetObj(fighter)->work;
    return work && BtlChar_TestFlag(fighter, kFlagTouchesStage) && !BtlChar_TestFlag(fighter, kFlagGroundBroke) &&
           isHeadingInto(fighter, work->stagePolygon.normal, isFloor, cone);
}

i32 BtlMove_IsHeadingIntoFloor(const BtlChar *fighter, Real cone)
{
    return BtlMove_TestContact(fighter, 1, cone);
}

i32 BtlMove_IsHeadingIntoWall(const BtlChar *fighter, Real cone)
{
    return BtlMove_TestContact(fighter, 0, cone);
}
