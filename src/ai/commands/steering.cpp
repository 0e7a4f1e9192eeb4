/*
 * Turns points in the world into a pad for a computer-played fighter. The way to a point is
 * flattened to the ground and turned by the camera's yaw into a stick, while height, dashing and a
 * blocked way become held buttons. Choosing a direction is a separate job: it draws from a list,
 * and near the ring's edge a side has to earn its place there. Heights grow downwards, so a
 * smaller y is higher up.
 */
#include "ai/commands/steering.h"

#include "ai/commands/movement.h"
#include "ai/data.h"
#include "ai/manager.h"
#include "ai/pad.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/tag.h"
#include "core/math/library.h"
#include "stages/stage.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"
#include "sys/random.h"

#include <algorithm>

// The camera looks along (sine, cosine) on the ground, and the part of the way that lies along it
// becomes minus y. With yaw 0 the way (0, 1) gives the stick (0, -1), so forward is negative.
// Without a fighter the yaw counts as 0.
BtlAiStick BtlAi_ToStick(i32 objectId, Real x, Real z)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    const Real yaw = fighter ? fighter->camera.yaw : 0.0_r;
    const Real cosine = Mathf_Cos(yaw), sine = Mathf_Sin(yaw);
    return {x * cosine - z * sine, -(x * sine + z * cosine)};
}

// What the stick can't say: how high, and whether he dashes.
static u32 getHeld(const BtlAiSide *side, const Vec4 &own, const Vec4 &target, Real climb, i32 approach, u32 dash)
{
    constexpr Real kLevel = 30.0_r;

    const bool isGrounded = BtlCharApi_IsOnGround(side->objId);
    u32 held = dash;
    // From the ground he rises to a higher point only if he isn't above the target already; in the
    // air the height of the point is enough.
    if (!approach && climb < -kLevel && (!isGrounded || own.y >= target.y))
        held |= kPadRise;
    if (!approach && climb > kLevel)
        held |= kPadSink;
    if (side->seq.flags & BtlAiSeqState::kWayBlocked && !(held & kPadSink))
        held |= kPadRise;
    if (isGrounded && !BtlCharApi_IsOnGround(TagBattle_Target(side->objId)) && own.y > target.y)
        held |= kPadRise;
    return held;
}

static void keepLargerAxis(BtlAiStick *stick)
{
    if (Port_fabsf(stick->x) <= Port_fabsf(stick->y))
        stick->x = 0.0_r;
    else
        stick->y = 0.0_r;
}

void BtlAiMove_Steer(BtlAiSide *side, const Vec4 *point, i32 approach)
{
    Vec4 own, target;
    BtlCharApi_GetPos(side->objId, &own);
    BtlCharApi_GetPos(TagBattle_Target(side->objId), &target);
    Vec4 way = {point->x - own.x, 0.0_r, point->z - own.z, 0.0_r};
    // Measured on the ground alone, and not less than his own radius, so standing on the point
    // doesn't give 0.
    const Real distance = std::max(Vec3_Length(&way), BtlCharApi_GetRadius(side->objId));
    Vec3_Normalize(&way, &way);
    BtlAiStick stick = BtlAi_ToStick(side->objId, way.x, way.z);
    stick.x = std::clamp(stick.x, -1.0_r, 1.0_r);
    stick.y = std::clamp(stick.y, -1.0_r, 1.0_r);

    const bool isClose = BtlCharApi_IsClose(side->objId);
    const bool isFree = !isClose && !BtlCharApi_IsOnGround(side->objId);
    u32 held = getHeld(side, own, target, point->y - own.y, approach, isFree ? kPadDash : 0);
    const i32 mode = side->move.moveMode;
    if (approach && distance < side->ranges[2] && mode <= BtlAiMoveWork::kNear) {
        held |= kPadForward;
        stick = {};
    }
    if (isClose && !(held & kPadRise)) {
        if (mode > BtlAiMoveWork::kNear)
            held |= kPadCharge;
        keepLargerAxis(&stick);
    }
    // In free flight the dash is already among the held buttons. Otherwise it is passed on its
    // own, until his motion is a dash.
    const bool startsDash = !isFree && BtlAi_GetMotionClass(side->objId) != kClassDash;
    BtlAiPad_Set(side, held, startsDash ? kPadDash : 0, 0, 0, stick.x, stick.y);
}

void BtlAiMove_Hold(BtlAiSide *side)
{
    constexpr i32 kAnyHeight = 2;

    u32 held = kPadDash;
    if (side->move.heightMode == kAnyHeight)
        held |= kPadCharge;
    if (side->seq.flags & BtlAiSeqState::kWayBlocked)
        held |= kPadRise;
    const bool fliesFast = BtlAi_GetMotionClass(side->objId) == kClassFastDash;
    BtlAiPad_Set(side, held, 0, 0, 0, 0.0_r, fliesFast ? -1.0_r : 0.0_r);
}

enum Direction : i32 { kAhead, kDown, kUp, kLeft, kRight };

// Turned by a third of a half turn, the way to the target still leads out of the ring.
static bool leadsOut(const Vec4 &way, const Vec4 &outward, Real angle)
{
    Vec4 turned;
    Vec3_RotateY(&turned, &way, angle);
    return Vec3_Dot(&turned, &outward) > 0.0_r;
}

// Within 100 of the inner radius a side has to lead outwards. With the target 120 degrees off the
// outward way, a turn of 60 one way leaves 60 and that side counts, while the other makes 180 and
// drops out. With the target straight across, both turns leave 120 and neither is added.
static i32 addSides(const Vec4 &own, const Vec4 &target, i32 *list, i32 count)
{
    constexpr Real kEdge = 100.0_r;
    constexpr Real kThird = Real::fromBits(0x3F860A91);

    Vec4 way = {target.x - own.x, 0.0_r, target.z - own.z, 0.0_r};
    Vec4 outward = {own.x, 0.0_r, own.z, 0.0_r};
    const bool isAtEdge = Vec3_Length(&own) > BtlStage_GetInnerRadius() - kEdge;
    // Without a length there is no direction to test, so near the edge no side is offered.
    if (isAtEdge && (Vec3_Length(&way) == 0.0_r || Vec3_Length(&outward) == 0.0_r))
        return count;
    Vec3_Normalize(&way, &way);
    Vec3_Normalize(&outward, &outward);
    const bool isEither = !isAtEdge || Vec3_Dot(&outward, &way) > 0.0_r;
    if (isEither || leadsOut(way, outward, -kThird))
        list[count++] = kLeft;
    if (isEither || leadsOut(way, outward, kThird))
        list[count++] = kRight;
    return count;
}

i32 BtlAiMove_PickDir(const BtlAiSide *side, i32 heightMode)
{
    constexpr i32 kAnyHeight = 2;
    constexpr Real kMargin = 20.0_r;

    const i32 ids[] = {side->objId, TagBattle_Target(side->objId)};
    Vec4 places[2];
    bool isHigh = false, isLow = false;
    for (i32 i = 0; i < 2; i++) {
        BtlCharApi_GetPos(ids[i], &places[i]);
        isHigh |= BtlStage_GetTop() + kMargin < places[i].y;
        isLow |= places[i].y < BtlCharApi_GetGroundY(ids[i]) - kMargin;
    }
    // Ahead is in from the start, so there is something to draw even when nothing else fits. Five
    // places hold one entry of each direction.
    i32 list[5] = {kAhead}, count = 1;
    if (heightMode == kAnyHeight && isHigh)
        list[count++] = kDown;
    if (heightMode == kAnyHeight && isLow)
        list[count++] = kUp;
    count = addSides(places[0], places[1], list, count);
    return list[Rand_Range(static_cast<u32>(count))];
}
