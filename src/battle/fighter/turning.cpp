/*
 * Turns a fighter's heading, and his model after it, by a limited angle per call. A goal code is
 * first resolved to an angle, from the stick, the locked-on target or the stage's centre, and
 * turned() then moves the current angle towards it by the shorter way. The results stay in the
 * fighter's pose, where steerYaw and steerPitch carry the stick's bend from one steering call to
 * the next; the plain turns set them back to 0. Since y grows downwards, a positive pitch looks
 * up.
 */
#include "battle/fighter.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "core/math/library.h"
#include "objects/object.h"
#include "sys/math/vector.h"

#include <algorithm>

// A hundredth of a radian short of straight up or down.
constexpr Real kSteepest = Real(1.5607961f);

static bool isLockedOn(const BtlChar *fighter)
{
    return BtlChar_TestFlag(fighter, kFlagLockedOn);
}

// Wrapping the difference picks the shorter way, across the seam at pi if need be: from 3.0 to
// -3.0 the difference -6.0 becomes 0.28, and a step of 0.1 gives 3.1. The sum is wrapped again
// because the step itself may cross the seam.
static Real turned(Real angle, Real goal, Real step)
{
    const Real difference = BtlUtil_ClampF(BtlUtil_WrapAngle(goal - angle), -step, step);
    return BtlUtil_WrapAngle(angle + difference);
}

// Without a held direction or a lock the present heading is the goal, so that turned() finds no
// difference and nothing moves.
static Real yawGoal(const BtlChar *fighter, i32 goal, Real step)
{
    const BtlPose &pose = fighter->pose;
    const Real stickX = BtlInput_GetStickX(fighter), stickY = BtlInput_GetStickY(fighter);
    switch (goal) {
    case kYawStick:
        if (!BtlInput_IsHeld(fighter, kDirections))
            break;
        // Relative to the camera: stick up (0, -1) gives its own yaw, stick right (1, 0) a quarter
        // turn more.
        return BtlUtil_WrapAngle(fighter->camera.yaw + Port_atan2f(stickX, -stickY));
    case kYawByStick:
        // The goal lies only a part of the step away, so a stick at 0.5 turns half as fast.
        return pose.headingYaw + step * stickX;
    case kYawTarget:
    case kYawTarget2:
        return isLockedOn(fighter) ? BtlOpp_GetYaw(fighter) : pose.headingYaw;
    case kYawFromTarget:
        // This may pass pi, which turned() evens out: a target at yaw 1 gives 4.14, and from
        // heading 0 the turn goes towards -2.14.
        return isLockedOn(fighter) ? BtlOpp_GetYaw(fighter) + kPi : pose.headingYaw;
    case kYawCentre:
        return Port_atan2f(-pose.position.x, -pose.position.z);
    case kYawFromCentre:
        return Port_atan2f(pose.position.x, pose.position.z);
    case kYawOfTarget:
        return BtlOpp_GetTargetYaw(fighter);
    }
    return pose.headingYaw;
}

// A step of pi reaches whatever goal there is in one call.
void BtlMove_TurnYaw(BtlChar *fighter, i32 goal, Real step)
{
    fighter->pose.headingYaw = turned(fighter->pose.headingYaw, yawGoal(fighter, goal, step), step);
    fighter->pose.steerYaw = 0.0_r;
}

// Towards the middle of his body.
static Vec4 toTarget(const BtlChar *fighter)
{
    Vec4 way;
    BtlOpp_GetTargetPos(fighter, &way);
    Vec3_Sub(&way, &way, &fighter->pose.position);
    way.y += BtlOpp_GetHalfHeightDiff(fighter);
    return way;
}

// Divides by both lengths, so callers must rule out vectors of length 0 first.
static Real cosBetween(const Vec4 *a, const Vec4 *b)
{
    return Vec3_Dot(a, b) / (Vec3_Length(a) * Vec3_Length(b));
}

// How fast the target gets away along the fighter's own movement. 0 when one of them stands.
static Real escapeSpeed(const BtlChar *fighter, Real still)
{
    Vec4 its;
    BtlOpp_GetLastMove(fighter, &its);
    const Vec4 *own = &fighter->pose.velocity;
    // Also keeps cosBetween() from dividing by 0. The result is signed: a target moving at 3 gives
    // 3 straight ahead of him, 0 sideways and -3 when it comes towards him.
    if (Vec3_Length(own) <= still || Vec3_Length(&its) <= still)
        return 0.0_r;
    return Vec3_Length(&its) * cosBetween(own, &its);
}

// Close to the target the way levels out, so that he doesn't dive past him.
static Real flattened(const BtlChar *fighter, const Vec4 &way)
{
    constexpr Real kStill = 0.01_r;

    Vec4 its;
    BtlOpp_GetLastMove(fighter, &its);
    const Real speed = Vec3_Length(&fighter->pose.velocity);
    if (speed <= kStill || Vec3_Length(&its) <= kStill)
        return way.y;
    const Real closing = speed - escapeSpeed(fighter, kStill);
    // When he doesn't gain on the target there is no time of arrival to divide out, and the height
    // stays as it is.
    if (closing <= kStill)
        return way.y;
    Vec4 direction;
    Vec3_Normalize(&direction, &way);
    // The radii count only as far as the way is horizontal. Straight above or below the target,
    // level is 0 and the full distance remains.
    const Real level = 1.0_r - Port_fabsf(direction.y);
    const Real gap =
        Vec3_Length(&way) - level * BtlCharApi_GetRadius(fighter->objectId) - level * BtlOpp_GetRadius(fighter);
    // Frames until the two touch. A gap of 3 at a closing speed of 12 gives 0.25, which leaves a
    // quarter of the height; from one frame on, the height is untouched.
    const Real frames = std::max(gap, 0.0_r) / closing;
    return frames < 1.0_r ? way.y * frames : way.y;
}

static Real pitchToTarget(const BtlChar *fighter, i32 goal)
{
    constexpr Real kNear = 50.0_r;

    Vec4 way = toTarget(fighter);
    const Real distance = Vec3_Length(&way);
    // The height is changed before normalizing, so it alters the slope: 45 degrees become about
    // 63.
    if (goal == kPitchTargetSteep)
        way.y *= 2.0_r;
    // Fades the height out with the distance: at 25 units half of it counts.
    if (goal == kPitchTargetNear && distance < kNear)
        way.y *= distance / kNear;
    way.y = flattened(fighter, way);
    Vec3_Normalize(&way, &way);
    const Real pitch = -Port_asinf(BtlUtil_ClampF(way.y, -1.0_r, 1.0_r));
    if (goal != kPitchTargetByStick)
        return pitch;
    const Real stick = BtlInput_GetStickY(fighter);
    // Pushed fully forward (-1) he takes the whole pitch, halfway half of it; pulled back he stays
    // level.
    return stick <= 0.0_r ? pitch * -stick : 0.0_r;
}

static Real pitchGoal(const BtlChar *fighter, i32 goal, Real step)
{
    const Real pitch = fighter->pose.headingPitch;
    if (goal == kPitchLevel)
        return 0.0_r;
    if (goal == kPitchByStick)
        return BtlUtil_ClampF(pitch - step * BtlInput_GetStickY(fighter), -kSteepest, kSteepest);
    // The goals aimed at the target must stay neighbours in their enum. Whatever falls outside
    // this range, or has no lock, holds the present pitch.
    const bool isAimed = goal >= kPitchTarget && goal <= kPitchTargetNear && isLockedOn(fighter);
    return isAimed ? pitchToTarget(fighter, goal) : pitch;
}

void BtlMove_TurnPitch(BtlChar *fighter, i32 goal, Real step)
{
    fighter->pose.headingPitch = turned(fighter->pose.headingPitch, pitchGoal(fighter, goal, step), step);
    fighter->pose.steerPitch = 0.0_r;
}

void BtlMove_TurnModelYaw(BtlChar *fighter, Real limit, Real fraction)
{
    constexpr Real kLeast = Real(0.031415921f);

    BtlPose *pose = &fighter->pose;
    const Real difference = BtlUtil_WrapAngle(pose->headingYaw - pose->rotation.y);
    // Slows down towards the end, but never below kLeast unless the limit is smaller still. With
    // fraction 0.25 and limit 0.3, a difference of 2 turns by 0.3, one of 0.4 by 0.1, and one of
    // 0.1 by kLeast instead of 0.025.
    const Real step = std::min(limit, std::max(fraction * Port_fabsf(difference), kLeast));
    pose->rotation.y =
        Port_fabsf(difference) < step ? pose->headingYaw : turned(pose->rotation.y, pose->headingYaw, step);
}

void BtlMove_TurnToPoint(BtlChar *fighter, const Vec4 *point, Real yawStep, Real pitchStep)
{
    constexpr Real kHere = 0.001_r;

    BtlPose *pose = &fighter->pose;
    Vec4 way;
    Vec3_Sub(&way, point, &pose->position);
    if (Vec3_Length(&way) > kHere)
        Vec3_Normalize(&way, &way);
    // Straight above or below, x and z hold no direction, so the yaw goal becomes 0.
    const bool isVertical = Port_fabsf(way.x) <= kHere && Port_fabsf(way.z) <= kHere;
    const Real yaw = isVertical ? 0.0_r : Port_atan2f(way.x, way.z);
    pose->headingYaw = turned(pose->headingYaw, yaw, yawStep);
    pose->headingPitch = turned(pose->headingPitch, -Port_asinf(BtlUtil_ClampF(way.y, -1.0_r, 1.0_r)), pitchStep);
    pose->steerYaw = pose->steerPitch = 0.0_r;
}

// Jumps there without a step. The model's yaw goes along, so BtlMove_TurnModelYaw has nothing left
// to catch up.
void BtlMove_SetHeading(BtlChar *fighter, Real yaw, Real pitch)
{
    fighter->pose.headingYaw = fighter->pose.rotation.y = yaw;
    fighter->pose.headingPitch = pitch;
}

// How far the stick bends the way: less, the nearer the target is.
static Real bend(Real stick, Real frames, Real limit)
{
    constexpr Real kFull = 2.0_r;

    // From two frames away the stick can bend the way by up to a quarter turn, at one frame by
    // half of that, and on contact not at all.
    const Real most = frames > kFull ? kHalfPi : frames / kFull * kHalfPi;
    return BtlUtil_ClampF(stick * most, -limit, limit);
}

void BtlMove_SteerAtOpponent(BtlChar *fighter, Real closing, Real yawRate, Real pitchRate, Real yawLimit,
                             Real pitchLimit, Real turnLimit)
{
    constexpr Real kStill = 0.001_r, kNever = 1000000.0_r;

    BtlPose *pose = &fighter->pose;
    if (!isLockedOn(fighter)) {
        pose->steerYaw = pose->steerPitch = 0.0_r;
        return;
    }
    Vec4 way = toTarget(fighter);
    // Only half of each radius is taken off: radii of 4 and 6 at a distance of 20 leave 15.
    const Real gap =
        Vec3_Length(&way) - BtlCharApi_GetRadius(fighter->objectId) / 2.0_r - BtlOpp_GetRadius(fighter) / 2.0_r;
    closing -= escapeSpeed(fighter, kStill);
    // When he isn't gaining, the arrival counts as endlessly far off and the stick keeps its full
    // bend.
    const Real frames = closing > kStill ? std::max(gap, 0.0_r) / closing : kNever;

    const Real yawBend = bend(BtlInput_GetStickX(fighter), frames, yawLimit);
    // Two limits work in a row: the bend itself grows by yawRate, then the heading follows target
    // plus bend by turnLimit.
    pose->steerYaw = BtlUtil_ApproachF(pose->steerYaw, yawBend, yawRate);
    pose->headingYaw =
        turned(pose->headingYaw, BtlUtil_WrapAngle(Port_atan2f(way.x, way.z) + pose->steerYaw), turnLimit);

    Vec3_Normalize(&way, &way);
    const Real down = Port_asinf(BtlUtil_ClampF(way.y, -1.0_r, 1.0_r));
    const Real pitchBend = bend(-BtlInput_GetStickY(fighter), frames, pitchLimit);
    pose->steerPitch = BtlUtil_ApproachF(pose->steerPitch, pitchBend, pitchRate);
    pose->headingPitch = turned(pose->headingPitch, BtlUtil_WrapAngle(pose->steerPitch - down), turnLimit);
    // In the last frame before contact the pitch levels out: 0.5 with 0.4 frames left becomes 0.2.
    if (frames < 1.0_r)
        pose->headingPitch *= frames;
}
