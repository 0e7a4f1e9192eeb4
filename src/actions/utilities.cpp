/*
 * Measures fighters and passes common orders on to movement, animation and the object that is
 * drawn. Stage coordinates have y pointing down, so heights are the ground minus the position, and
 * a positive vertical speed means falling. Yaw 0 looks along positive z, which the angles of
 * movement and the pushes share. The scaling of speeds and the aiming of motions work only while
 * the fighter is locked on to a target. Apart from the pitch that is kept between calls for the
 * aim, the results are worked out anew from the fighter's current state.
 */
#include "actions/utilities.h"

#include "actions/action.h"
#include "actions/parameters.h"
#include "actions/units.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/stats.h"
#include "battle/fighter/util.h"
#include "battle/fighter/vibration.h"
#include "core/math/library.h"
#include "objects/chains.h"
#include "objects/look.h"
#include "stages/stage.h"
#include "sys/math/vector.h"

#include <algorithm>

Real BtlAct_GetGroundY(const BtlChar *fighter)
{
    return fighter->pose.groundHeight;
}

// With the ground at 0 and the fighter at -50 this gives 50; below the ground it is negative.
Real BtlAct_GetHeight(const BtlChar *fighter)
{
    return BtlAct_GetGroundY(fighter) - fighter->pose.position.y;
}

Real BtlAct_GetHeightRatio(const BtlChar *fighter)
{
    const Real half = BtlCharApi_GetHeight(fighter->objectId) * 0.5_r;
    // Since y points down, the smaller value is the higher place. Ground that rises above the
    // stage's bottom therefore becomes the zero of the ratio.
    const Real low = std::min(BtlStage_GetBottom() + half, BtlAct_GetGroundY(fighter));
    const Real high = BtlStage_GetTop() + half;
    // With low at 0, high at -200 and the fighter at -50 this is 50 / 200, a quarter. Nothing
    // clamps it, so a fighter beyond either end gets less than 0 or more than 1.
    return (low - fighter->pose.position.y) / (low - high);
}

Real BtlAct_GetFramesToGround(const BtlChar *fighter)
{
    constexpr Real kNever = 1000000.0_r, kFalls = 0.001_r;

    if (BtlChar_TestFlag(fighter, kFlagGrounded))
        return 0.0_r;
    // Covers rising, hovering and speeds too small to divide by; callers get a huge number instead
    // of an infinite one.
    if (fighter->pose.verticalSpeed < kFalls)
        return kNever;
    const Real height = BtlAct_GetHeight(fighter);
    // Takes the present speed as constant: 30 units at 5 a frame are 6 frames, though gravity may
    // shorten that. Below the ground there is nothing left to fall.
    return height < 0.0_r ? 0.0_r : height / fighter->pose.verticalSpeed;
}

// Wraps the difference, because two yaws on either side of the half turn would otherwise seem
// almost a full turn apart.
static Real fromCamera(const BtlChar *fighter, Real yaw)
{
    return BtlUtil_WrapAngle(yaw - fighter->camera.yaw);
}

Real BtlAct_GetRotYRelCam(const BtlChar *fighter)
{
    return fromCamera(fighter, fighter->pose.rotation.y);
}

Real BtlAct_GetFacingRelCam(const BtlChar *fighter)
{
    return fromCamera(fighter, fighter->pose.headingYaw);
}

Real BtlAct_GetVelDirRelCam(const BtlChar *fighter)
{
    const Vec4 &direction = fighter->pose.direction;
    // x comes before z, so that movement along z has yaw 0 and movement along x a quarter turn.
    return fromCamera(fighter, Port_atan2f(direction.x, direction.z));
}

// Towards the target and away from him he keeps his speed.
Real BtlAct_ScaleSpeedByApproach(const BtlChar *fighter, Real speed, Real range)
{
    constexpr Real kNearest = 0.01_r;

    if (!BtlChar_TestFlag(fighter, kFlagLockedOn))
        return speed;
    Vec4 way;
    BtlOpp_GetDelta(fighter, &way);
    way.y = 0.0_r;
    // The floor keeps the divisions below from meeting zero when both stand in the same spot.
    // Height is left out, so only the distance on the plane counts.
    const Real distance = std::max(Vec3_Length(&way), kNearest);
    if (distance >= range)
        return speed;
    Vec4 direction = fighter->pose.direction;
    direction.y = 0.0_r;
    Vec3_Normalize(&direction, &direction);
    // The cosine between movement and target, without its sign: 1 straight towards him or away, 0
    // when circling.
    const Real straight = Port_fabsf(Vec3_Dot(&direction, &way) / distance);
    // Only the sideways share is slowed, by how near the target is. At speed 10, distance 50 and
    // range 100, circling gives 5, a cosine of 0.5 gives 7.5 and a straight approach the full 10.
    return speed * straight + (distance / range) * (speed * (1.0_r - straight));
}

Real BtlAct_ScaleSpeedByDist(const BtlChar *fighter, Real speed, Real factor, Real scale)
{
    constexpr Real kLeast = 0.01_r;

    if (!BtlChar_TestFlag(fighter, kFlagLockedOn))
        return speed;
    // Compares the scaled speed with a share of the distance that is left. Speed 20, scale 1,
    // factor 0.5 and 30 units of distance leave 15, so the result is 15; from 40 units on it stays
    // 20. The least value avoids dividing by almost nothing.
    const Real wanted = speed * scale, left = factor * BtlOpp_GetDistanceXZ(fighter);
    return left < wanted && wanted > kLeast ? speed * (left / wanted) : speed;
}

void BtlAct_Move(BtlChar *fighter, i32 yaw, i32 pitch, i32 direction, Real speed, Real acceleration)
{
    BtlMove_Step(fighter, yaw, pitch, direction, speed, acceleration);
    BtlMove_ApplyGravity(fighter);
}

// A step towards speed 0, with yaw, pitch and direction all kept. It slows him by one step per
// call and so has to be repeated until he stands.
void BtlAct_Brake(BtlChar *fighter)
{
    BtlAct_Move(fighter, kYawKeep, kPitchKeep, kDirKeep, 0.0_r, kTenKmh);
}

// This call itself moves the motion on, so an action calls it once per frame; the request goes out
// only when the advance reports the end.
void BtlAct_PlayThen(BtlChar *fighter, i32 action)
{
    if (BtlAnim_Advance(fighter, 0))
        BtlAct_Request(fighter, action);
}

void BtlAct_Swim(BtlChar *fighter)
{
    if (BtlChar_TestFlag(fighter, kFlagInWater))
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
}

void BtlAct_IgnoreHits(BtlChar *fighter)
{
    BtlChar_SetFlags(fighter, {kFlagIgnoresFighters, kFlagIgnoresThrows, kFlagIgnoresBlasts, kFlagIgnoresStrikes,
                               kFlagIgnoresRushes});
}

void BtlAct_PushAngle(BtlChar *fighter, Real yaw, Real strength, Real limit)
{
    // Sine goes to x and cosine to z: yaw 0 with strength 5 pushes by 5 along z. There is never a
    // vertical part, unlike in a push along a given direction.
    const Vec4 push = {strength * Port_sinf(yaw), 0.0_r, strength * Port_cosf(yaw), 0.0_r};
    BtlObj_AddPush(BtlChar_GetObj(fighter), &push, limit);
}

void BtlAct_PushBack(BtlChar *fighter, Real strength, Real limit)
{
    BtlAct_PushAngle(fighter, BtlUtil_WrapAngle(fighter->pose.rotation.y + kPi), strength, limit);
}

void BtlAct_PushDir(BtlChar *fighter, const Vec4 *direction, Real strength, Real limit)
{
    constexpr Real kNone = 0.0001_r;

    // So short a vector has no usable direction and normalizing it would be meaningless; no push
    // is added at all.
    if (Vec3_Length(direction) < kNone)
        return;
    Vec4 push;
    Vec3_Normalize(&push, direction);
    Vec3_Scale(&push, &push, strength);
    BtlObj_AddPush(BtlChar_GetObj(fighter), &push, limit);
}

void BtlAct_AddSway(BtlChar *fighter, Real amount, Real limit)
{
    BtlObj_AddSway(BtlChar_GetObj(fighter), amount, limit);
}

void BtlAct_ShakeNear(const BtlChar *fighter, Real strength, Real seconds, Real padStrength, Real padSeconds)
{
    constexpr Real kNear = 100.0_r, kFar = 1000.0_r;

    const Vec4 *position = &fighter->pose.position;
    BtlCharApi_ShakeCamsNear(position, kNear, kFar, strength, seconds);
    BtlCharApi_RumbleNear(position, kNear, kFar, padStrength, padSeconds);
}

static Real pitchToTarget(const BtlChar *fighter)
{
    constexpr i32 kChest = 17;
    constexpr Real kNone = 0.0001_r;

    Vec4 own, targets, way;
    BtlCharApi_GetNodePos(fighter->objectId, kChest, &own);
    BtlOpp_GetNodePos(fighter, kChest, &targets);
    Vec3_Sub(&way, &targets, &own);
    // When both points coincide the vector stays as it is, almost zero, and the pitch comes out
    // near level.
    if (Vec3_Length(&way) > kNone)
        Vec3_Normalize(&way, &way);
    // The sign turns because y points down: a target above has a negative y and gets a positive
    // pitch. The clamp keeps rounding from pushing the value outside what the arcsine accepts.
    return -Port_asinf(BtlUtil_ClampF(way.y, -1.0_r, 1.0_r));
}

// Without a lock the pitch is forgotten and the motion on top isn't touched. With recomputes at 0
// the pitch of an earlier call is used again, so the aim stays fixed while the target moves.
void BtlAct_SetPitchMotion(BtlChar *fighter, i32 up, i32 down, i32 recomputes)
{
    if (!BtlChar_TestFlag(fighter, kFlagLockedOn)) {
        fighter->aimPitch = 0.0_r;
        return;
    }
    if (recomputes)
        fighter->aimPitch = pitchToTarget(fighter);
    // An eighth of a turn is the full swing: a pitch of 22.5 degrees gives weight 0.5, and 45
    // degrees or more give 1. The sign picks the motion, the size its weight.
    const Real ratio = BtlUtil_ClampF(fighter->aimPitch / (kPi / 4.0_r), -1.0_r, 1.0_r);
    const bool isBelow = ratio < 0.0_r;
    BtlAnim_SetSubWeight(fighter, isBelow ? -ratio : ratio);
    BtlAnim_PlaySub(fighter, isBelow ? down : up);
}

i32 BtlAct_GetMotionLevel(i32 motion)
{
    constexpr i32 kLevels = 5;

    // First motions of groups of five. Motion 291 lies in the group from 289 and has level 2; a
    // motion outside all groups gives 0, the same as the first of a group.
    for (const i32 first : {284, 289, 318, 323, 352, 357})
        if (motion >= first && motion < first + kLevels)
            return motion - first;
    return 0;
}

// Asks in order of precedence: the two flags, then the reaction if the caller wants it and there
// is one, and last the motion that is playing.
i32 BtlAct_IsAirMotion(const BtlChar *fighter, i32 usesReaction)
{
    if (BtlChar_TestFlag(fighter, kFlagFallsOnFace))
        return 1;
    if (BtlChar_TestFlag(fighter, kFlagFallsOnBack))
        return 0;
    if (usesReaction && fighter->reactCode != kReactNone)
        return fighter->reactBackSide;
    return (BtlAnim_GetFlags(fighter->animation) & kMotionOnFace) != 0;
}

i32 BtlAct_TestPoweredSkill(const BtlChar *fighter, u32 mask)
{
    // The mask is applied before the logical and, so the answer is 0 or 1 and not the matching
    // bits.
    return BtlChar_TestFlag(fighter, kFlagMaxPower) && BtlParam_GetPoweredFeats(fighter) & mask;
}

// The counter of hits shows the exchange's points, and only in a frame with a hit.
void BtlAct_CountAndMarkOpponent(BtlChar *fighter)
{
    fighter->clashCount++;
    BtlOpp_Get(fighter)->combo.newHit = 1;
}

void BtlAct_EndKiDrain(BtlChar *fighter)
{
    // The flag makes the end happen once; further calls change nothing and don't end the modifiers
    // a second time.
    if (!BtlChar_TestFlag(fighter, kFlagKiDrains))
        return;
    BtlChar_ClearFlag(fighter, kFlagKiDrains);
    BtlObj_SetColorMode(BtlChar_GetObj(fighter), 2, 0);
    BtlStat_EndDrainMods(fighter);
}

void BtlAct_ApplyLaunchHeading(BtlChar *fighter)
{
    if (BtlChar_TestFlag(fighter, kFlagLaunchHeading))
        BtlMove_SetHeading(fighter, fighter->reactYaw, fighter->reactPitch);
}
