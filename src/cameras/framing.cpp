/*
 * Works out where a fighter's camera stands and looks: free behind him, locked on his target, or
 * fixed at his side. Heights grow towards negative y. The lock-on and fixed poses start from an
 * offset behind him, find the way to the target, tilt and turn the offset, and hand it to `place`,
 * which turns it by the camera's yaw. They share the fighter's camera record: `framingYaw` must be
 * written before `place` reads it, and the bob's phase moves on as a pose is made, so asking for a
 * pose is not a mere query.
 */
#include "cameras/framing.h"

#include "battle/fighter.h"
#include "battle/fighter/change.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "core/math/library.h"
#include "stages/stage.h"
#include "sys/math/angles.h"
#include "sys/math/vector.h"

#include <algorithm>

constexpr Real kShoulders = -0.7_r;             // of the height, upwards
constexpr Real kWidestPitch = Real(1.0995573f); // 63 degrees
constexpr Real kNoWay = 0.01_r;

// Behind him and above, by the player's distance option. Returns the pitch.
static Real getOffset(const BtlChar *fighter, Vec4 *out)
{
    struct Option {
        Real y, z, pitch;
    };
    constexpr Option kOptions[] = {
        {-1.2_r, -2.4_r, -0.05_r},
        {-1.5_r, -2.8_r, -0.06_r},
        {-2.0_r, -3.3_r, -0.1_r},
    };

    const Option &option = kOptions[std::clamp(fighter->camera.distanceOption, 0, 2)];
    const Real height = BtlCharApi_GetHeight(fighter->objectId);
    // The floor of 10 holds the camera off small fighters. A height of 20 gives 11, so option 0
    // stands 13.2 above and 26.4 behind, with a pitch of -0.05 - 0.02 = -0.07.
    const Real size = std::max(height * 0.5_r + 1.0_r, 10.0_r);
    *out = {0.0_r, size * option.y, size * option.z, 1.0_r};
    return option.pitch + height * -0.001_r;
}

// The camera sways with a fighter who hovers.
static Real getBob(BtlChar *fighter)
{
    constexpr Real kStep = Real(0.0418879f), kStepBack = Real(0.1047197f), kSize = 1.5_r;

    BtlCharCamera *camera = &fighter->camera;
    if (TagBattle_IsActorLoading(fighter->actor) || !camera->shakes) {
        camera->bob = 0.0_r;
        return 0.0_r;
    }
    // One step per call and 150 calls to a full sway, so a second pose in the same frame would
    // double the speed.
    if (BtlChar_TestFlag(fighter, kFlagFlying)) {
        camera->bob = BtlUtil_WrapAngle(camera->bob + kStep);
    } else {
        // Once he stops flying, a phase past a quarter turn is mirrored to the one with the same
        // sine: 2.0 becomes 1.14, and both sines are 0.91. The camera doesn't jump and has the
        // shorter way back to 0.
        if (camera->bob > kHalfPi)
            camera->bob = kPi - camera->bob;
        if (camera->bob < -kHalfPi)
            camera->bob = -kPi - camera->bob;
        camera->bob = BtlUtil_ApproachF(camera->bob, 0.0_r, kStepBack);
    }
    return Port_sinf(camera->bob) * kSize;
}

static Real getWidthAngle(const BtlChar *fighter)
{
    return Port_atanf(BtlCharApi_GetWidth(fighter->objectId));
}

Real ChrCam_GetSideLimit(const BtlChar *fighter)
{
    return std::max(getWidthAngle(fighter), 0.7_r);
}

// A narrow fighter gets pi / 4 here but 0.7 as his limit, so the range is never below the limit.
// It is never 0 either, and `lookPast` divides by it.
Real ChrCam_GetSideRange(const BtlChar *fighter)
{
    const Real angle = getWidthAngle(fighter);
    return angle < 0.7_r ? kPi / 4.0_r : angle;
}

CamPose ChrCam_CalcFree(BtlChar *fighter)
{
    const Vec4 &position = fighter->pose.position;
    const Real yaw = fighter->camera.yaw, up = BtlCharApi_GetHeight(fighter->objectId) * kShoulders;
    Vec4 offset;
    const Real pitch = getOffset(fighter, &offset);
    CamPose pose;
    // `up` is added and taken off again, so only the look point sits at the shoulders. offset.z is
    // negative, which puts the eye behind him.
    pose.eye = {position.x + Port_sinf(yaw) * offset.z, up + (position.y + (offset.y - up)) + getBob(fighter),
                position.z + Port_cosf(yaw) * offset.z, 1.0_r};
    pose.look = {position.x, up + position.y, position.z, 1.0_r};
    pose.rotation = {pitch, yaw, 0.0_r, 0.0_r};
    return pose;
}

// The way to the target's middle.
static Real findWay(const BtlChar *fighter, const Vec4 &position, Vec4 *way, Vec4 *direction)
{
    Vec4 target;
    BtlOpp_GetTargetPos(fighter, &target);
    Vec3_Sub(way, &target, &position);
    way->y += BtlOpp_GetHalfHeightDiff(fighter);
    const Real distance = Vec3_Length(way);
    *direction = {0.0_r, 0.0_r, 1.0_r, 0.0_r};
    // When the two share a spot there is no length to divide by, so the direction stays straight
    // ahead.
    if (distance >= kNoWay)
        Vec3_Scale(direction, way, 1.0_r / distance);
    return distance;
}

static Real lengthLevel(const Vec4 &v)
{
    return Port_sqrtf(v.x * v.x + v.z * v.z);
}

// Faster at first, slower at the end; from -1 to 1.
static Real ease(Real t)
{
    // 0.5 gives 0.75 and -0.5 gives -0.75. Beyond 1 the curve would turn back, so callers keep t
    // within -1 to 1.
    return 2.0_r * t - t * Port_fabsf(t);
}

// Turns the offset up or down with the target's height, and brings it nearer. Returns the pitch; `down` is how much
// he looks down, from 0 to 1.
static Real tilt(Vec4 *offset, const Vec4 &direction, Real range, Real *down)
{
    constexpr Real kShare = 0.4_r;

    // The inner clamp stops rounding from leaving asin's domain. A higher target has a negative
    // direction.y and so a positive slope; only then does `down` leave 0. For direction.y = -0.5
    // and a range of 1.0996, the slope is 0.476, the pitch 0.32, `down` 0.45, and the offset
    // shrinks to 0.86 of its length.
    const Real slope = std::clamp(-Port_asinf(std::clamp(direction.y, -1.0_r, 1.0_r)) / range, -1.0_r, 1.0_r);
    const Real pitch = range * ease(slope) * kShare;
    *down = ease(2.0_r * std::max(slope, 0.0_r) - 1.0_r) * 0.5_r + 0.5_r;
    const Vec4 turn = {pitch, 0.0_r, 0.0_r, 0.0_r};
    Vec4_RotateEuler(offset, &turn, offset);
    Vec3_Scale(offset, offset, *down * -0.3_r + 1.0_r);
    return pitch;
}

// The offset counts from the look point, not from the fighter, so callers take `lookOffset` off it
// first.
static CamPose place(BtlChar *fighter, const Vec4 &position, const Vec4 &lookOffset, const Vec4 &offset, Real pitch)
{
    const BtlCharCamera &camera = fighter->camera;
    const Real sinYaw = Port_sinf(camera.yaw), cosYaw = Port_cosf(camera.yaw);
    CamPose pose;
    Vec3_Add(&pose.look, &position, &lookOffset);
    pose.look.w = 1.0_r;
    pose.eye = {pose.look.x + (sinYaw * offset.z - cosYaw * offset.x), pose.look.y + offset.y + getBob(fighter),
                pose.look.z + (sinYaw * offset.x + cosYaw * offset.z), 1.0_r};
    pose.rotation = {pitch, BtlUtil_WrapAngle(camera.yaw - camera.framingYaw), 0.0_r, 0.0_r};
    return pose;
}

// Nearer when the two are close.
static void comeNearer(Vec4 *offset, Vec4 *lookOffset, Real distance)
{
    constexpr Real kClose = 100.0_r;

    // The scale is 0.8 at distance 0, 0.9 at 50 and 1 from 100 on, with no step there. The look
    // offset shrinks half as much, to 0.95 at 50.
    const Real part = distance < kClose ? distance / kClose * 2.0_r - 1.0_r : 1.0_r;
    const Real scale = (ease(part) * 0.5_r + 0.5_r) * 0.2_r + 0.8_r;
    Vec3_Scale(offset, offset, scale);
    Vec3_Scale(lookOffset, lookOffset, 1.0_r - (1.0_r - scale) * 0.5_r);
}

// Looks past the fighter, on the side of which the camera stands, so that both are in the picture.
static void lookPast(BtlChar *fighter, Vec4 *offset, const Vec4 &way)
{
    constexpr Real kDistance = 433.0_r;

    const Real range = ChrCam_GetSideRange(fighter), distance = lengthLevel(way), back = lengthLevel(*offset);
    const Real opening = 2.0_r * Port_atanf((Battle_IsSplitScreen() ? 128.0_r : 256.0_r) / kDistance);
    const Real turn = opening * 0.7_r, reach = Port_tanf(turn);
    // Stands in when the target is right above or below, where the level distance is too small to
    // divide by.
    Real angle = distance * back * reach > 0.0_r ? kHalfPi : -kHalfPi;
    if (distance > kNoWay)
        angle = Port_atanf(back / distance * reach);
    const Real side = fighter->camera.sideAngle / range;
    // In the whole picture `opening` is 1.07 and `turn` 0.75. For a very distant target `angle`
    // nears 0, so at full side the camera swings 0.75 round the look point and the view turns by
    // half of that. At side 0 both are 0.
    const Real sideTurn = turn + (range - opening) * angle / range;
    const Vec4 euler = {0.0_r, side * sideTurn, 0.0_r, 0.0_r};
    Vec4_RotateEuler(offset, &euler, offset);
    fighter->camera.framingYaw = side * (range / kHalfPi * angle + sideTurn) * 0.5_r;
}

CamPose ChrCam_CalcLockOn(BtlChar *fighter)
{
    // asin ends at pi / 2, so with this range the slope stops at 0.505 and isn't clamped. The tilt
    // can then reach 0.94 instead of 0.44.
    constexpr Real kWider = Real(3.1101763f);

    const Real height = BtlCharApi_GetHeight(fighter->objectId);
    Vec4 position = fighter->pose.position;
    // y grows downwards, so this keeps the framed position from sinking more than half a height
    // below the stage's bottom.
    position.y = std::min(position.y, BtlStage_GetBottom() + height * 0.5_r);
    Vec4 way, direction, offset, lookOffset = {0.0_r, height * kShoulders, 0.0_r, 0.0_r};
    const Real distance = findWay(fighter, position, &way, &direction);
    const Real pitch = getOffset(fighter, &offset);
    Vec3_Sub(&offset, &offset, &lookOffset);
    comeNearer(&offset, &lookOffset, distance);
    Real down;
    const Real slope =
        tilt(&offset, direction, BtlChar_TestFlag(fighter, kFlagCamWidePitch) ? kWider : kWidestPitch, &down);
    // Comes after the tilt, because it measures the level length that the tilt leaves.
    lookPast(fighter, &offset, way);
    // The option's own pitch fades out as `down` nears 1.
    return place(fighter, position, lookOffset, offset, pitch + (slope - pitch * down));
}

CamPose ChrCam_CalcFixed(BtlChar *fighter)
{
    constexpr Real kAside = Real(1.2566368f); // 72 degrees

    const Real height = BtlCharApi_GetHeight(fighter->objectId);
    const Vec4 &position = fighter->pose.position;
    const Vec4 lookOffset = {0.0_r, height * kShoulders, 0.0_r, 0.0_r};
    Vec4 way, direction, offset = {0.0_r, height * -0.4_r - 10.0_r, -35.0_r, 0.0_r};
    findWay(fighter, position, &way, &direction);
    Vec3_Sub(&offset, &offset, &lookOffset);
    Real down;
    const Real slope = tilt(&offset, direction, kWidestPitch, &down);
    const Vec4 euler = {0.0_r, fighter->camera.sideAngle < 0.0_r ? -kAside : kAside, 0.0_r, 0.0_r};
    Vec4_RotateEuler(&offset, &euler, &offset);
    // Aims at the point halfway to the target. With the target level and 100 away, the eye is 33.3
    // aside and 10.8 behind, so the turn is atan(33.3 / 60.8), about 0.5.
    fighter->camera.framingYaw = Port_atan2f(-offset.x, lengthLevel(way) * 0.5_r - offset.z);
    return place(fighter, position, lookOffset, offset, slope + down * 0.1_r - 0.1_r);
}
