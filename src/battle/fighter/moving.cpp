/*
 * Changes a fighter's pose: where he heads, how far he goes in a frame, and where he lands when he
 * is put beside his target. Most steps derive a unit direction from heading, stick or target and
 * move pose.position along it, so turning has to come before setting the direction, and that
 * before advancing. The target is read through the BtlOpp functions, and the warps beside it do
 * nothing without a lock. Orbits and impulses are stored in the pose first and act when their
 * apply functions run; the orbit compares the position with a snapshot, so it has an effect only
 * after the fighter has moved.
 */
#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/tag.h"
#include "core/math/library.h"
#include "objects/object.h"
#include "stages/stage.h"
#include "stages/trace.h"
#include "sys/math/vector.h"

#include <algorithm>

void BtlMove_ResetAnimStep(BtlChar *fighter)
{
    BtlAnim_SetSubWeight(fighter, 0.0_r);
    BtlAnim_SetStep(fighter, 2.0_r);
}

void BtlMove_UpdateAction(BtlChar *fighter)
{
    // The defaults go in first, so that a weight or step set by the action survives; the blend
    // comes last and works with what the action left.
    BtlMove_ResetAnimStep(fighter);
    BtlAct_Update(fighter);
    BtlAnim_ApplyBlend(fighter);
}

// A unit vector: yaw 0 is +Z and a yaw of half pi is +X. Y points down, so a positive pitch
// climbs.
static Vec4 ahead(Real yaw, Real pitch)
{
    const Real level = Port_cosf(pitch);
    return {level * Port_sinf(yaw), -Port_sinf(pitch), level * Port_cosf(yaw), 0.0_r};
}

static Vec4 negated(const Vec4 &v)
{
    return {-v.x, -v.y, -v.z, 0.0_r};
}

// Turns the stick by the camera's yaw. A stick of (0, 1) gives the reverse of ahead(camera.yaw).
// Without pitch, the length is the stick's deflection, which BtlMove_SetDirection normalizes away.
static Vec4 alongStick(const BtlChar *fighter, Real pitch)
{
    const Real x = BtlInput_GetStickX(fighter), y = BtlInput_GetStickY(fighter);
    const Real turn = -fighter->camera.yaw, level = Port_cosf(pitch);
    return {(x * Port_cosf(turn) + y * Port_sinf(turn)) * level, -Port_sinf(pitch),
            (x * Port_sinf(turn) - y * Port_cosf(turn)) * level, 0.0_r};
}

static Vec4 directionFor(const BtlChar *fighter, i32 direction)
{
    const BtlPose &pose = fighter->pose;
    const Real yaw = pose.headingYaw, pitch = pose.headingPitch;
    switch (direction) {
    case kDirStick:
    case kDirStickPitched:
        // Without a direction held there is nothing to follow, so the present direction stays.
        // kDirKeep and unknown values end there too.
        if (!BtlInput_IsHeld(fighter, kDirections))
            break;
        return alongStick(fighter, direction == kDirStick ? 0.0_r : pitch);
    case kDirAhead:
        return ahead(yaw, 0.0_r);
    case kDirAheadPitched:
        return ahead(yaw, pitch);
    case kDirBack:
        return negated(ahead(yaw, 0.0_r));
    case kDirBackPitched:
        return negated(ahead(yaw, pitch));
    case kDirLevel:
        return {pose.direction.x, 0.0_r, pose.direction.z, 0.0_r};
    }
    return pose.direction;
}

void BtlMove_SetDirection(BtlChar *fighter, i32 direction)
{
    constexpr Real kNone = 0.001_r;

    BtlPose *pose = &fighter->pose;
    // A direction near zero can't be normalized, and the choices that keep the present one would
    // pass it on, so it is first replaced by the heading.
    if (Vec3_Length(&pose->direction) < kNone)
        pose->direction = ahead(pose->headingYaw, 0.0_r);
    const Vec4 wanted = directionFor(fighter, direction);
    Vec3_Normalize(&pose->direction, &wanted);
    pose->direction.w = 0.0_r;
}

static void moveBy(BtlPose *pose, const Vec4 *direction, Real distance)
{
    Vec3_ScaleAdd(&pose->position, direction, &pose->position, distance);
    pose->position.w = 1.0_r;
}

void BtlMove_Advance(BtlChar *fighter, Real speed, Real acceleration)
{
    BtlPose *pose = &fighter->pose;
    // The speed changes before the move, so the new speed counts in this frame already: from 10
    // towards 16 with an acceleration of 4, he moves 14.
    pose->forwardSpeed = BtlUtil_ApproachF(pose->forwardSpeed, speed, acceleration);
    moveBy(pose, &pose->direction, pose->forwardSpeed);
}

void BtlMove_Step(BtlChar *fighter, i32 yaw, i32 pitch, i32 direction, Real speed, Real acceleration)
{
    // The heading must be turned first because the direction may be taken from it. Wrapped angles
    // differ by pi at most, so a step of pi doesn't hold the heading back, while the model follows
    // under its own smaller limit.
    BtlMove_TurnYaw(fighter, yaw, kPi);
    BtlMove_TurnPitch(fighter, pitch, kPi);
    BtlMove_TurnModelYaw(fighter, kPi * 0.2_r, 0.3_r);
    BtlMove_SetDirection(fighter, direction);
    BtlMove_Advance(fighter, speed, acceleration);
}

// The distance between the two centres at which the bodies just touch.
static Real bothRadii(const BtlChar *fighter)
{
    return BtlCharApi_GetRadius(fighter->objectId) + BtlOpp_GetRadius(fighter);
}

static Vec4 targetAtOwnHeight(const BtlChar *fighter)
{
    Vec4 position;
    BtlOpp_GetTargetPos(fighter, &position);
    position.y += BtlOpp_GetHalfHeightDiff(fighter);
    return position;
}

// Where the target will be, and a body's length further.
void BtlMove_WarpAheadOfOpponent(BtlChar *fighter, Real frames)
{
    constexpr Real kSlowest = Real(4.6296291f); // 50 km/h

    if (!BtlChar_TestFlag(fighter, kFlagLockedOn))
        return;
    Vec4 movement, position = targetAtOwnHeight(fighter);
    BtlOpp_GetLastMove(fighter, &movement);
    // A target that hardly moves gives no usable direction. It is treated as moving backwards at
    // the slowest speed, so he lands behind it: with 10 frames, about 46 units and both radii
    // away.
    if (Vec3_Length(&movement) < kSlowest) {
        const Vec4 back = negated(ahead(BtlOpp_GetTargetYaw(fighter), 0.0_r));
        Vec3_Scale(&movement, &back, kSlowest);
    }
    Vec3_ScaleAdd(&position, &movement, &position, frames);
    const Real level = BtlUtil_LengthXZ(&movement);
    // From here the movement serves as the gap between the bodies: its level part is stretched to
    // both radii, its y stays. A purely vertical movement has no level direction, so it is left
    // alone instead of dividing by almost 0.
    if (level > 0.0001_r) {
        const Real scale = bothRadii(fighter) / level;
        movement.x *= scale;
        movement.z *= scale;
    }
    Vec3_Add(&fighter->pose.position, &position, &movement);
    // The reach is measured from the origin. At a distance of 500 with a limit of 400, the whole
    // position is scaled by 0.8.
    const Real distance = BtlUtil_LengthXZ(&fighter->pose.position), limit = BtlMove_GetReach(fighter);
    if (distance > limit)
        Vec3_Scale(&fighter->pose.position, &fighter->pose.position, limit / distance);
    fighter->pose.position.w = 1.0_r;
}

// The side is 1 for in front of the target and -1 for behind it. The height is the target's own,
// and the result isn't held within the stage's reach.
static void warpBeside(BtlChar *fighter, Real distance, Real side)
{
    if (!BtlChar_TestFlag(fighter, kFlagLockedOn))
        return;
    Vec4 position, movement;
    BtlOpp_GetTargetPos(fighter, &position);
    BtlOpp_GetLastMove(fighter, &movement);
    // One more frame of the target's last movement, so that he doesn't land where it has just
    // been.
    Vec3_Add(&position, &position, &movement);
    const Vec4 front = ahead(BtlOpp_GetTargetYaw(fighter), 0.0_r);
    // The distance is the gap between the bodies: 10 with radii of 3 and 4 puts the centres 17
    // apart.
    Vec3_ScaleAdd(&fighter->pose.position, &front, &position, (distance + bothRadii(fighter)) * side);
    fighter->pose.position.w = 1.0_r;
}

void BtlMove_WarpBehindOpponent(BtlChar *fighter, Real distance)
{
    warpBeside(fighter, distance, -1.0_r);
}

void BtlMove_WarpInFrontOfOpponent(BtlChar *fighter, Real distance)
{
    warpBeside(fighter, distance, 1.0_r);
}

void BtlMove_SnapToOpponent(BtlChar *fighter)
{
    BtlPose *pose = &fighter->pose;
    Vec4 own, its, move;
    BtlCharApi_GetBodyPos(fighter->objectId, &own);
    BtlOpp_GetBodyPos(fighter, &its);
    // Moves by the difference of the body positions, since the pose's position needn't be the
    // body's. Speeds and impulse are cleared so that nothing carries him off again.
    Vec3_Sub(&move, &its, &own);
    Vec3_Add(&pose->position, &pose->position, &move);
    pose->forwardSpeed = pose->verticalSpeed = 0.0_r;
    pose->impulse = {};
    BtlChar_SetWarp(fighter, &its);
    BtlChar_SetFlag(fighter, kFlagPlaced);
    BtlChar_SetFlag(fighter, kFlagUnmeasured);
}

// Finds where the way from inside to outside leaves a circle around the origin, seen from above.
// From (0, 0) to (10, 0) with radius 5, a is 100, b 0 and c -25, so t is 0.5 and the point (5, 0).
// On 0, out isn't written.
i32 BtlMove_ClipToRadius(Vec4 *out, const Vec4 *inside, const Vec4 *outside, Real radius)
{
    const Real x = outside->x - inside->x, z = outside->z - inside->z;
    const Real a = x * x + z * z;
    const Real b = 2.0_r * (inside->x * x + inside->z * z);
    const Real c = inside->x * inside->x + inside->z * inside->z - radius * radius;
    const Real discriminant = b * b - 4.0_r * a * c;
    // A way that is almost vertical has no level length to divide by, and without a real root the
    // line misses the circle.
    if (discriminant < 0.0_r || a < 0.001_r)
        return 0;
    // The larger root is the way out of the circle; the smaller one is where the line enters.
    // Above 1, the circle is left only beyond the outside point.
    const Real t = (Port_sqrtf(discriminant) - b) / (2.0_r * a);
    if (t < 0.0_r || t > 1.0_r)
        return 0;
    // The height is interpolated as well. t is the share of the outside point, hence the order of
    // the arguments.
    Vec4_Lerp(out, outside, inside, t);
    return 1;
}

// The longer it takes to get there, the further the target runs.
static void leadTarget(const BtlChar *fighter, Vec4 *target, Real angle, Real frames)
{
    constexpr Real kSlow = Real(0.0925926f);

    Vec4 movement;
    BtlOpp_GetVelocity(fighter, &movement);
    if (BtlUtil_LengthXZ(&movement) <= kSlow)
        return;
    const Real aside = Port_fabsf(BtlUtil_WrapAngle(angle - Port_atan2f(movement.x, movement.z)));
    // 1 when the target moves against the angle, 0 when it moves at a right angle to it; anything
    // less gives no lead. At 135 degrees half of the frames count.
    const Real away = (aside - kHalfPi) / kHalfPi;
    if (away > 0.0_r)
        Vec3_ScaleAdd(target, &movement, target, frames * away);
}

// Steers for a point on a circle around the target that shrinks as the bearing to the target nears
// the angle. Once they nearly agree, the goal is the target itself. The goal is worked out afresh
// in each call, so this is meant to run every frame.
i32 BtlMove_CircleOpponent(BtlChar *fighter, i32 side, i32 leads, Real angle, Real speed)
{
    constexpr Real kRadius = 200.0_r, kBehind = Real(0.31415921f);

    BtlPose *pose = &fighter->pose;
    Vec4 target = targetAtOwnHeight(fighter), goal;
    const Real x = target.x - pose->position.x, z = target.z - pose->position.z;
    Real left = 0.0_r, radius = 0.0_r;
    // Directly above or below the target there is no bearing, so both values stay 0 and he goes
    // straight for it.
    if (Port_fabsf(x) > 0.01_r || Port_fabsf(z) > 0.01_r) {
        left = Port_fabsf(BtlUtil_WrapAngle(angle - Port_atan2f(x, z)));
        // The full radius from a quarter turn on, none within kBehind. With 1.0 left, the sine of
        // 0.686 gives 0.63, a radius of about 127.
        radius = left >= kHalfPi ? 1.0_r : left <= kBehind ? 0.0_r : Port_sinf(left - kBehind);
    }
    // The arc left to run divided by the speed gives the frames: 1.5 left at a speed of 30 takes
    // 10. The speed must not be 0 here.
    if (leads)
        leadTarget(fighter, &target, angle, left * kRadius / speed);

    const Real half = left / 2.0_r;
    // Seen from the target, the final place lies at the angle plus pi. Stepping back from it by
    // half of what is left leads him round on the chosen side instead of through the middle.
    const Real yaw = BtlUtil_WrapAngle((side ? half : -half) + BtlUtil_WrapAngle(angle + kPi));
    const Vec4 away = ahead(yaw, 0.0_r);
    Vec3_ScaleAdd(&goal, &away, &target, radius * kRadius);
    // The result can be ignored: on 0 the goal stays as it is, which is right when it already lies
    // within the radius.
    BtlMove_ClipToRadius(&goal, &target, &goal, BtlStage_GetInnerRadius());
    BtlMove_TurnToPoint(fighter, &goal, kPi, kPi);
    BtlMove_TurnModelYaw(fighter, kHalfPi, 0.5_r);
    BtlMove_SetDirection(fighter, kDirAheadPitched);

    Vec4 way;
    Vec3_Sub(&way, &goal, &pose->position);
    // Only the part of the way that lies along his direction counts, and he doesn't back up.
    // Taking the smaller of this and the speed keeps him from overshooting the goal.
    const Real distance = std::max(Vec3_Dot(&way, &pose->direction), 0.0_r);
    pose->forwardSpeed = std::min(speed, distance);
    moveBy(pose, &pose->direction, pose->forwardSpeed);
    return distance < speed;
}

// Where the target will be, without walls and floors in between.
static Vec4 predictTarget(const BtlChar *fighter, Real frames)
{
    Vec4 from, movement, to;
    BtlOpp_GetTargetPos(fighter, &from);
    BtlOpp_GetVelocity(fighter, &movement);
    Vec3_ScaleAdd(&to, &movement, &from, frames);
    to.y += BtlOpp_GetHalfHeightDiff(fighter);
    to.w = 1.0_r;

    ColSeg way;
    ColSeg_Set(&way, &from, &to);
    if (StgCol_TraceSegment(&way)) { // he slides along it
        const Vec4 hit = StgCol_GetHit()->point;
        Vec4 rest;
        Vec3_Sub(&rest, &to, &hit);
        // What is left of the way keeps its length but becomes level. A rest of (3, 4, 0) has a
        // level part of 3 and a length of 5, so he goes on 5 units from the hit at the hit's
        // height.
        const Real level = BtlUtil_LengthXZ(&rest), length = Vec3_Length(&rest);
        if (level > 0.001_r) {
            to.x = hit.x + rest.x * length / level;
            to.z = hit.z + rest.z * length / level;
        }
        to.y = hit.y;
    }

    const Real half = BtlOpp_GetHeight(fighter) / 2.0_r;
    // Y points down, so the larger value is the lower one. Half the body's height keeps the whole
    // body below the top, and above the bottom further on.
    to.y = std::max(to.y, BtlStage_GetTop() + half);
    const Real floor = BtlStage_GetBottom() + half;
    if (to.y <= floor)
        return to;
    Vec4 path;
    Vec3_Sub(&path, &to, &from);
    const Real level = BtlUtil_LengthXZ(&path), length = Vec3_Length(&path);
    if (level > 0.001_r && Port_fabsf(path.y) > 0.001_r) {
        // The share of the way that lies below the floor. It is negative for a way that climbs,
        // which is then left alone.
        const Real below = (to.y - floor) / path.y;
        if (below > 0.0_r) {
            // The part below the floor is run along it at full length. For a way of 30 level and
            // 40 down with half of it below, 25 and 15 make 40 instead of 30, a scale of 1.33.
            const Real scale = (length * below + level * (1.0_r - below)) / level;
            to.x = from.x + path.x * scale;
            to.z = from.z + path.z * scale;
        }
    }
    to.y = floor;
    return to;
}

// The approach point lies on the fighter's side of the predicted target, tilted by the pitch. A
// positive pitch puts it below the target, a negative one above.
void BtlMove_CalcApproachPoint(const BtlChar *fighter, Vec4 *approach, Vec4 *predicted, Real distanceFactor, Real pitch,
                               Real distances, Real frames)
{
    constexpr Real kHere = 0.01_r;

    const Vec4 target = predictTarget(fighter, frames);
    *predicted = target;
    const Vec4 &own = fighter->pose.position;
    const Real x = target.x - own.x, z = target.z - own.z, level = Port_sqrtf(x * x + z * z);
    const Real flat = Port_cosf(pitch);
    // Too close for a bearing, he is taken to come along +Z.
    const Vec4 way = level > kHere ? Vec4{x * flat / level, -Port_sinf(pitch), z * flat / level, 0.0_r}
                                   : Vec4{0.0_r, -Port_sinf(pitch), flat, 0.0_r};
    const Real distance = distanceFactor * distances + bothRadii(fighter);
    Vec3_ScaleAdd(approach, &way, &target, -distance);
    approach->w = 1.0_r;

    const Real ceiling = BtlStage_GetTop() + BtlCharApi_GetHeight(fighter->objectId) / 2.0_r;
    if (approach->y >= ceiling)
        return;
    Vec4 offset;
    Vec3_Sub(&offset, approach, &target);
    // Held at the ceiling, the point moves outwards so that its distance to the target stays the
    // same. A distance of 50 with the ceiling 30 above the target needs 40 to the side. Without a
    // side to move to, the scale is 0 and the point lies straight above or below the target.
    const Real side = BtlUtil_LengthXZ(&offset), length = Vec3_Length(&offset), height = ceiling - target.y;
    const Real scale = side > kHere ? Port_sqrtf(length * length - height * height) / side : 0.0_r;
    *approach = {target.x + offset.x * scale, ceiling, target.z + offset.z * scale, 1.0_r};
}

void BtlMove_RequestOrbit(BtlChar *fighter, Real inner, Real outer)
{
    if (!BtlChar_TestFlag(fighter, kFlagLockedOn))
        return;
    // Only stored here; BtlMove_ApplyOrbit does the work and checks the lock again.
    fighter->pose.orbitInner = inner;
    fighter->pose.orbitOuter = outer;
    BtlChar_SetFlag(fighter, kFlagOrbits);
}

// He keeps his distance while he runs past the target, and turns with him.
void BtlMove_ApplyOrbit(BtlChar *fighter)
{
    BtlPose *pose = &fighter->pose;
    if (!BtlChar_TestFlag(fighter, kFlagLockedOn) || !BtlChar_TestFlag(fighter, kFlagOrbits))
        return;
    Vec4 target, start;
    BtlOpp_GetTargetPos(fighter, &target);
    BtlChar_GetSnapPos(fighter, &start, 0);
    const Real qx = target.x - start.x, qz = target.z - start.z;
    const Real rx = target.x - pose->position.x, rz = target.z - pose->position.z;
    const Real before = Port_sqrtf(qx * qx + qz * qz), now = Port_sqrtf(rx * rx + rz * rz);
    const Real inner = pose->orbitInner, outer = pose->orbitOuter;
    if (now <= inner || before < inner)
        return;
    // Fades in between the radii: at 150 with 100 and 300 it is a quarter. Equal radii can't
    // divide by 0, since a distance above inner is then beyond outer as well.
    const Real share = now <= outer ? (now - inner) / (outer - inner) : 1.0_r;
    // Restores the part of the way that led to or from the target, which leaves only the sideways
    // movement in (sx, sz). Running straight at the target therefore isn't corrected.
    const Real along = 1.0_r - (qx * rx + qz * rz) / (before * before);
    const Real sx = rx + qx * along, sz = rz + qz * along, length = Port_sqrtf(sx * sx + sz * sz);
    if (length < 0.001_r)
        return;
    // Takes back what the sideways step added to the distance. From 100 away, a step of 20 aside
    // makes 101.98, so at full share he is drawn in by 1.98.
    const Real move = share * (length - before) / length;
    pose->position.x += sx * move;
    pose->position.z += sz * move;

    // Rounding can lift the cosine above 1, where the arccosine is undefined.
    Real turn = Port_acosf(std::min((qx * sx + qz * sz) / (before * length), 1.0_r));
    if (share < 1.0_r)
        turn *= share;
    // An arccosine has no sign, so the cross product tells to which side he went.
    if (qz * sx < qx * sz)
        turn = -turn;
    // Travel, shown model and heading turn by the same angle, so that they keep their relation to
    // one another.
    Vec3_RotateY(&pose->direction, &pose->direction, turn);
    pose->rotation.y = BtlUtil_WrapAngle(pose->rotation.y + turn);
    pose->headingYaw = BtlUtil_WrapAngle(pose->headingYaw + turn);
}

void BtlMove_SetLeanX(BtlChar *fighter, Real angle)
{
    // Just short of a quarter turn, so an angle of 2 becomes 1.56. The lean around Z has no such
    // limit.
    constexpr Real kMost = Real(1.5607961f);
    fighter->pose.leanX = BtlUtil_ClampF(angle, -kMost, kMost);
}

void BtlMove_SetLeanZ(BtlChar *fighter, Real angle)
{
    fighter->pose.leanZ = angle;
}

void BtlMove_SetImpulse(BtlChar *fighter, const Vec4 *impulse)
{
    // Impulses don't add up: 5 replaces 3, and a later 4 is dropped as long as the 5 hasn't faded
    // below it.
    if (Vec3_Length(impulse) > Vec3_Length(&fighter->pose.impulse))
        fighter->pose.impulse = *impulse;
}

// The size is the impulse's length only if the direction has a length of 1.
void BtlMove_SetImpulseDir(BtlChar *fighter, const Vec4 *direction, Real size)
{
    Vec4 impulse;
    Vec3_Scale(&impulse, direction, size);
    BtlMove_SetImpulse(fighter, &impulse);
}

void BtlMove_SetImpulseYaw(BtlChar *fighter, Real yaw, Real size)
{
    const Vec4 direction = ahead(yaw, 0.0_r);
    BtlMove_SetImpulseDir(fighter, &direction, size);
}

void BtlMove_ApplyImpulse(BtlChar *fighter)
{
    constexpr Real kDecay = Real(0.6172838f);

    BtlPose *pose = &fighter->pose;
    // While the model loads, the impulse neither moves him nor fades, so it takes effect in full
    // afterwards.
    if (BtlChar_TestFlag(fighter, kFlagModelLoading))
        return;
    moveBy(pose, &pose->impulse, 1.0_r);
    const Real length = Vec3_Length(&pose->impulse);
    // Loses a fixed length in each call after moving him: an impulse of 2 moves him 2, 1.38, 0.77
    // and 0.15, then it is gone. A shorter rest is cleared, because subtracting would turn it
    // round and a length of 0 can't be divided by.
    if (length >= kDecay)
        Vec3_Scale(&pose->impulse, &pose->impulse, (length - kDecay) / length);
    else
        pose->impulse = {};
}
