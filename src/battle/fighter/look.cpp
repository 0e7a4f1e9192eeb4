// Fighters turn their heads to their target.
#include "actions/parameters.h"
#include "battle/fighter.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "core/math/library.h"
#include "objects/nodes.h"
#include "objects/object.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/quaternion.h"
#include "sys/math/vector.h"

// Blends a look towards the target into a fighter's neck and head. BtlChar_UpdateHead eases the
// world direction to the target in look.direction, measures it as yaw and pitch in the neck's
// space and, if both are in range, stores rotations for the two nodes. The weights beside them
// decide how much of those rotations shows, so a look that ends fades out with its last rotation
// still in place. look.looking carries over between frames, and BtlChar_UpdateLookOffset supplies
// the head offset that the aim starts from.
constexpr Real degrees(i32 angle)
{
    return Real(static_cast<double>(angle) * 3.14159265358979 / 180.0);
}

// How far a head turns.
constexpr Real kYawLimit = degrees(60), kUpLimit = degrees(30), kDownLimit = degrees(30);

// Where a look may go before it is given up. Once begun it goes further.
struct LookRange {
    // Radians, compared with absolute values, so each limit holds to both sides.
    Real yaw, pitch;
};

// Weights of 0 hide a look in progress at once. look.height restarts from a share of the body, 70
// for a body 100 tall, while look.offset stays as it was.
void BtlChar_ResetLook(BtlChar *fighter)
{
    BtlObj *object = BtlChar_GetObj(fighter);
    Quat_SetIdentity(&object->animation.neckLook);
    Quat_SetIdentity(&object->animation.headLook);
    object->animation.neckWeight = object->animation.headWeight = 0.0_r;
    fighter->look.height = object->body.height * 0.7_r;
}

// With 0 the angles are still measured and the rotations still follow the target, but the wanted
// weight becomes 0, so the head eases back instead of jumping.
void BtlChar_SetLookEnabled(BtlChar *fighter, i32 enabled)
{
    fighter->look.enabled = enabled;
}

void BtlChar_UpdateLookOffset(BtlChar *fighter)
{
    constexpr Real kEase = 0.2_r;

    if (BtlChar_TestFlag(fighter, kFlagModelLoading)) {
        BtlChar_ResetLook(fighter);
        return;
    }
    const BtlObj *object = BtlChar_GetObj(fighter);
    Vec4 head, offset;
    BtlCharApi_GetNodePos(fighter->objectId, kNodeHead, &head);
    Vec3_Sub(&offset, &object->placement.root, &head);
    // Y points down, so root minus head is positive for a head above its root. Each call covers a
    // fifth of the gap: a height of 10 with 15 measured becomes 11.
    fighter->look.height += (offset.y - fighter->look.height) * kEase;
    Vec3_Lerp(&fighter->look.offset, &offset, &fighter->look.offset, kEase);
}

static void aim(BtlChar *fighter)
{
    constexpr Real kEase = 0.3_r;

    Vec4 target, ownHead = fighter->look.offset, itsHead, direction;
    BtlOpp_GetTargetPos(fighter, &target);
    BtlOpp_GetHeadOffset(fighter, &itsHead);
    Vec3_Sub(&direction, &target, &fighter->pose.position);
    // The own offset is root minus head; adding it makes the direction start at the head instead
    // of the root.
    Vec3_AddSub(&direction, &direction, &ownHead, &itsHead);
    Vec3_Normalize(&direction, &direction);
    if (!fighter->look.snaps)
        Vec3_Lerp(&direction, &direction, &fighter->look.direction, kEase);
    // An eased mix of two unit vectors can be shorter than 1, which is why measure normalizes
    // again before it takes an arcsine.
    fighter->look.direction = direction;
    fighter->look.direction.w = 0.0_r;
}

static bool seesReason(const BtlChar *fighter)
{
    // A disabled look passes even without a lock; BtlChar_UpdateHead then holds its weight at 0.
    return !BtlChar_TestFlag(fighter, kFlagTargetAway) &&
           (BtlChar_TestFlag(fighter, kFlagLockedOn) || !fighter->look.enabled);
}

// The target in the neck's space; yaw and pitch from straight ahead.
struct LookAngles {
    Vec4 direction;
    Real yaw, pitch;
};

static LookAngles measure(const BtlChar *fighter, const BtlObjNode *neck)
{
    Mtx inverse;
    LookAngles look;
    Mtx_InverseRT(&inverse, &neck->world);
    // Only the rotation may act on a direction; the neck's position would shift it.
    Mtx_ClearTrans(&inverse);
    Mtx_MulVec3(&look.direction, &inverse, &fighter->look.direction);
    Vec3_Normalize(&look.direction, &look.direction);
    // Straight ahead is -Z here, so (0, 0, -1) gives a yaw of 0. A sideways look adds to the
    // pitch: a yaw of 1 with a level direction gives 0.2.
    look.yaw = Port_atan2f(-look.direction.x, -look.direction.z);
    look.pitch = 0.2_r * Port_fabsf(look.yaw) - Port_asinf(look.direction.y);
    return look;
}

// Whether the fighter looks at his target in this frame.
static bool keepsLooking(BtlChar *fighter, const LookAngles &look, const LookRange &begin, const LookRange &most)
{
    // Two ranges keep the look from flickering at the edge. With limits of 1.5 and 1.8, a yaw of
    // 1.6 doesn't begin a look but lets a running one go on.
    const LookRange &range = fighter->look.looking ? most : begin;
    if (Port_fabsf(look.yaw) > range.yaw || Port_fabsf(look.pitch) > range.pitch) {
        fighter->look.looking = 0;
        return false;
    }
    const Real fromHeading =
        BtlUtil_WrapAngle(Port_atan2f(fighter->look.direction.x, fighter->look.direction.z) - fighter->pose.headingYaw);
    // A look begins only within a quarter turn of the heading, whatever the neck's pose allows. A
    // running look isn't held to this.
    if (!fighter->look.looking && Port_fabsf(fromHeading) > kPi / 2.0_r)
        return false;
    fighter->look.looking = 1;
    return true;
}

// Half the rotation from straight ahead to the direction; BtlChar_UpdateLook gives the same half
// to neck and head.
static void halfTurnTo(Quat *out, const Vec4 &direction)
{
    constexpr Vec4 kAhead = {Real(0.0f), Real(0.0f), Real(-1.0f), Real(0.0f)};
    Quat_FromVectors(out, &kAhead, &direction, 0.5_r);
}

// Turned back by as much as it goes too far.
static Vec4 limited(const LookAngles &look)
{
    constexpr Vec4 kUp = {Real(0.0f), Real(1.0f), Real(0.0f), Real(0.0f)};

    Vec4 direction = look.direction;
    const Real pitch = -0.2_r * Port_fabsf(look.yaw) * direction.y - Port_asinf(direction.y);
    // The excess over the limit, 0 within it. With no yaw and a y of -0.643 the pitch is 40
    // degrees, so 10 are turned back.
    const Real tooSteep = pitch - BtlUtil_ClampF(pitch, -kDownLimit, kUpLimit);
    if (tooSteep != 0.0_r) {
        Vec4 axis;
        // The axis is horizontal, so this tilt leaves the yaw as measured. It can't vanish:
        // keepsLooking allows a pitch of 1.0 and a yaw of 1.8, which keeps the arcsine of y within
        // 1.36, short of vertical.
        Vec3_Cross(&axis, &direction, &kUp);
        Vec3_Normalize(&axis, &axis);
        Vec3_RotateAxis(&direction, &direction, &axis, tooSteep);
    }
    // This is the correction itself, not the excess: a yaw of 80 degrees gives -20.
    const Real tooWide = BtlUtil_ClampF(look.yaw, -kYawLimit, kYawLimit) - look.yaw;
    if (tooWide != 0.0_r)
        Vec3_RotateY(&direction, &direction, tooWide);
    return direction;
}

// Neck and head share the turn.
static bool BtlChar_UpdateLook(BtlChar *fighter, BtlObj *object, const LookAngles &look)
{
    constexpr LookRange kBegin = {Real(1.5f), Real(0.6f)}, kMost = {Real(1.8f), Real(1.0f)};

    if (!keepsLooking(fighter, look, kBegin, kMost))
        return false;
    halfTurnTo(&object->animation.neckLook, limited(look));
    object->animation.headLook = object->animation.neckLook;
    return true;
}

// One character turns the neck sideways and the head up and down.
static bool BtlChar_UpdateLookAlt(BtlChar *fighter, BtlObj *object, const LookAngles &look)
{
    constexpr LookRange kBegin = {Real(1.8f), Real(0.8f)}, kMost = {Real(2.5f), Real(1.3f)};

    if (!keepsLooking(fighter, look, kBegin, kMost))
        return false;
    // The range reaches 2.5 but the turn stops at 60 degrees, about 1.05, so the neck rests at its
    // limit while the target moves on beyond it.
    Quat_FromAxisAngle(&object->animation.neckLook, 0.0_r, 1.0_r, 0.0_r,
                       BtlUtil_ClampF(look.yaw, -kYawLimit, kYawLimit));
    Quat_FromAxisAngle(&object->animation.headLook, 1.0_r, 0.0_r, 0.0_r,
                       -BtlUtil_ClampF(look.pitch, -kDownLimit, kUpLimit));
    return true;
}

// Covers 0.3 of what is left in each call, so a weight going from 0 to 1 passes 0.3, 0.51 and
// 0.657. With snaps set it arrives at once.
static void easeWeight(Real *weight, Real goal, i32 snaps)
{
    *weight = snaps ? goal : *weight + (goal - *weight) * 0.3_r;
}

void BtlChar_UpdateHead(BtlChar *fighter)
{
    constexpr i32 kLongNeck = 153;

    BtlObj *object = BtlChar_GetObj(fighter);
    BtlObjNode *neck = BtlObj_GetNode(object, kNodeNeck), *head = BtlObj_GetNode(object, kNodeHead);
    if (BtlParam_GetFlags(fighter) & BtlParamBlock::kStiffNeck || !neck || !head)
        return;
    // Done even when there is no reason to look, so that the direction is current when a look
    // begins.
    aim(fighter);
    bool looks = seesReason(fighter);
    if (!looks) {
        fighter->look.looking = 0;
    } else {
        const LookAngles look = measure(fighter, neck);
        looks = object->character == kLongNeck ? BtlChar_UpdateLookAlt(fighter, object, look)
                                               : BtlChar_UpdateLook(fighter, object, look);
    }
    if (looks)
        neck->flags = neck->flags & ~1u, head->flags &= ~1u;
    // A look can be running and still be unwanted; its rotations are then kept up to date while
    // the weights fall.
    const bool isWanted = looks && fighter->look.enabled && BtlChar_TestFlag(fighter, kFlagLockedOn);
    const Real weight = isWanted ? 1.0_r : 0.0_r;
    easeWeight(&object->animation.neckWeight, weight, fighter->look.snaps);
    easeWeight(&object->animation.headWeight, weight, fighter->look.snaps);
}
