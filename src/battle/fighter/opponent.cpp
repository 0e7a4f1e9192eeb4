/*
 * Answers what a fighter needs to know of his target: his place, movement, body and state, and the
 * geometry between the two. The target is looked up anew through the fighter's actor number, so no
 * pointer to him is kept here. Distances, headings towards him, pitches and the closing time start
 * from BtlOpp_GetDelta, which measures from the fighter's current pose to the target's latest
 * snapshot. BtlOpp_MirrorFlags is the one function that writes to the fighter: it turns the
 * target's state into flags of his own.
 */
#include "battle/fighter/opponent.h"

#include "actions/action.h"
#include "actions/parameters.h"
#include "battle/fighter.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/tag.h"
#include "core/math/library.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

#include <algorithm>

// The last of the BtlChar::kSnapshots slots, which run from 0 to 6.
constexpr i32 kLatest = 6; // snapshot

BtlChar *BtlOpp_Get(const BtlChar *fighter)
{
    return BtlChar_Get(BtlOpp_GetPlayer(fighter));
}

i32 BtlOpp_GetPlayer(const BtlChar *fighter)
{
    return TagBattle_Target(fighter->actor);
}

i32 BtlOpp_GetObjId(const BtlChar *fighter)
{
    return BtlOpp_Get(fighter)->objectId;
}

BtlObj *BtlOpp_GetObj(const BtlChar *fighter)
{
    return BtlChar_GetObj(BtlOpp_Get(fighter));
}

void BtlOpp_GetTargetPos(const BtlChar *fighter, Vec4 *out)
{
    BtlOpp_GetSnapPos(fighter, out, kLatest);
}

void BtlOpp_GetTargetRot(const BtlChar *fighter, Vec4 *out)
{
    BtlOpp_GetSnapRot(fighter, out, kLatest);
}

void BtlOpp_GetSnapPos(const BtlChar *fighter, Vec4 *out, i32 slot)
{
    BtlChar_GetSnapPos(BtlOpp_Get(fighter), out, slot);
}

void BtlOpp_GetSnapRot(const BtlChar *fighter, Vec4 *out, i32 slot)
{
    BtlChar_GetSnapRot(BtlOpp_Get(fighter), out, slot);
}

Real BtlOpp_GetTargetYaw(const BtlChar *fighter)
{
    Vec4 rotation;
    BtlOpp_GetTargetRot(fighter, &rotation);
    return rotation.y;
}

// A frozen fighter keeps his last movement in the record. With two fighters, whoever looks at him is frozen, too.
static void copyMovement(const BtlChar *target, Vec4 BtlPose::*movement, Vec4 *out)
{
    // The zero reaches BtlOpp_GetClosingTime, too: a frozen target then counts as standing still,
    // and the fighter's own approach alone decides.
    if (TagBattle_Active() && BtlChar_IsFrozen(target))
        *out = {};
    else
        *out = target->pose.*movement;
}

void BtlOpp_GetLastMove(const BtlChar *fighter, Vec4 *out)
{
    copyMovement(BtlOpp_Get(fighter), &BtlPose::velocity, out);
}

// Takes the movement since this frame's first snapshot, while BtlOpp_GetLastMove takes that of the
// last frame. The two aren't interchangeable.
void BtlOpp_GetVelocity(const BtlChar *fighter, Vec4 *out)
{
    copyMovement(BtlOpp_Get(fighter), &BtlPose::frameMovement, out);
}

void BtlOpp_GetHeadOffset(const BtlChar *fighter, Vec4 *out)
{
    *out = BtlOpp_Get(fighter)->look.offset;
}

void BtlOpp_GetBodyPos(const BtlChar *fighter, Vec4 *out)
{
    BtlCharApi_GetBodyPos(BtlOpp_GetObjId(fighter), out);
}

void BtlOpp_GetNodePos(const BtlChar *fighter, i32 node, Vec4 *out)
{
    BtlCharApi_GetNodePos(BtlOpp_GetObjId(fighter), node, out);
}

// Y points down, so a negative y means that the target is higher. From (10, 0, 0) to (40, -40, 0)
// the delta is (30, -40, 0): 50 units in space, 30 on the ground plane.
void BtlOpp_GetDelta(const BtlChar *fighter, Vec4 *out)
{
    Vec4 target;
    BtlOpp_GetTargetPos(fighter, &target);
    Vec4_Sub(out, &target, &fighter->pose.position);
}

Real BtlOpp_GetDistance(const BtlChar *fighter)
{
    Vec4 delta;
    BtlOpp_GetDelta(fighter, &delta);
    return Vec3_Length(&delta);
}

Real BtlOpp_GetDistanceXZ(const BtlChar *fighter)
{
    Vec4 delta;
    BtlOpp_GetDelta(fighter, &delta);
    return BtlUtil_LengthXZ(&delta);
}

Real BtlOpp_GetGapXZ(const BtlChar *fighter)
{
    const Real gap =
        BtlOpp_GetDistanceXZ(fighter) - BtlCharApi_GetRadius(fighter->objectId) - BtlOpp_GetRadius(fighter);
    // Bodies that overlap give 0, not a negative gap. Centres 100 apart with radii of 20 and 25
    // leave 55.
    return std::max(gap, 0.0_r);
}

Real BtlOpp_GetYaw(const BtlChar *fighter)
{
    constexpr Real kNearly0 = 0.0001_r;
    Vec4 delta;
    BtlOpp_GetDelta(fighter, &delta);
    // Straight above or below, the tiny rests of x and z would give a random heading. The 0 is a
    // heading in the world, along +z; it doesn't mean straight ahead.
    if (Port_fabsf(delta.x) < kNearly0 && Port_fabsf(delta.z) < kNearly0)
        return 0.0_r;
    return Port_atan2f(delta.x, delta.z);
}

Real BtlOpp_GetYawFromFacing(const BtlChar *fighter)
{
    // What the motion adds to the rotation counts as part of the fighter's facing.
    // BtlOpp_GetYawFromItsFacing takes the target's yaw without it.
    const Real facing = BtlUtil_WrapAngle(fighter->pose.rotation.y + fighter->pose.rootRotation.y);
    // Without the wrap, headings of 3.0 and -3.0 would seem 6.0 apart, though only about 0.28 lies
    // between them.
    return BtlUtil_WrapAngle(BtlOpp_GetYaw(fighter) - facing);
}

// Near 0 when the target looks away from the fighter, who is then behind him; near half a turn
// when he looks towards the fighter.
Real BtlOpp_GetYawFromItsFacing(const BtlChar *fighter)
{
    return BtlUtil_WrapAngle(BtlOpp_GetYaw(fighter) - BtlOpp_GetTargetYaw(fighter));
}

constexpr Real kNearlyThere = 0.001_r;

static Real pitchOf(const Vec4 &delta)
{
    // A vector of no length has no direction to normalize, so two who stand in the same spot get a
    // level pitch.
    if (Vec3_Length(&delta) <= kNearlyThere)
        return 0.0_r;
    Vec4 direction;
    Vec3_Normalize(&direction, &delta);
    // The minus makes up positive, as y points down: a delta of (0, -10, 10) gives a direction.y
    // of about -0.71 and a pitch of about 0.79.
    return -Mathf_Asin(direction.y);
}

Real BtlOpp_GetPitch(const BtlChar *fighter)
{
    Vec4 delta;
    BtlOpp_GetDelta(fighter, &delta);
    return pitchOf(delta);
}

Real BtlOpp_GetPitchAdjusted(const BtlChar *fighter)
{
    Vec4 delta;
    BtlOpp_GetDelta(fighter, &delta);
    // Moves both ends from the feet to half the height. With heights of 40 for the fighter and 60
    // for the target, y changes by 20 - 30 = -10, and the aim goes up by 10 units.
    delta.y += BtlOpp_GetHalfHeightDiff(fighter);
    return pitchOf(delta);
}

Real BtlOpp_GetClosingTime(const BtlChar *fighter)
{
    constexpr Real kNever = 10000000.0_r;

    Vec4 delta;
    BtlOpp_GetDelta(fighter, &delta);
    const Real distance = Vec3_Length(&delta);
    if (distance < kNearlyThere)
        return 0.0_r;

    Vec4 direction, targetMovement;
    Vec3_Normalize(&direction, &delta);
    const Real approach = Vec3_Dot(&fighter->pose.frameMovement, &direction);
    // A fighter who moves away gets kNever even if his target is catching up. One who stands still
    // passes, and the target's movement decides.
    if (approach < 0.0_r)
        return kNever;
    BtlOpp_GetVelocity(fighter, &targetMovement);
    // Both movements are measured along the line to the target. At a distance of 100, an approach
    // of 6 and a target who comes with 4 give a speed of 10, so 10 frames; if he flees with 4, the
    // speed is 2 and it takes 50.
    const Real speed = approach - Vec3_Dot(&targetMovement, &direction);
    return speed < kNearlyThere ? kNever : distance / speed;
}

Real BtlOpp_GetRadius(const BtlChar *fighter)
{
    return BtlCharApi_GetRadius(BtlOpp_GetObjId(fighter));
}

Real BtlOpp_GetHeight(const BtlChar *fighter)
{
    return BtlCharApi_GetHeight(BtlOpp_GetObjId(fighter));
}

Real BtlOpp_GetCenterHeight(const BtlChar *fighter)
{
    return BtlCharApi_GetCenterHeight(BtlOpp_GetObjId(fighter));
}

Real BtlOpp_GetSecondHeight(const BtlChar *fighter)
{
    return BtlCharApi_GetSecondHeight(BtlOpp_GetObjId(fighter));
}

Real BtlOpp_GetHalfHeightDiff(const BtlChar *fighter)
{
    return BtlCharApi_GetHeight(fighter->objectId) / 2.0_r - BtlOpp_GetHeight(fighter) / 2.0_r;
}

i32 BtlOpp_GetBodyType(const BtlChar *fighter)
{
    return BtlParam_GetBodyType(BtlOpp_Get(fighter));
}

u32 BtlOpp_GetTraits(const BtlChar *fighter)
{
    return BtlParam_GetTraits(BtlOpp_Get(fighter));
}

Real BtlOpp_GetGuardBreakScale(const BtlChar *fighter)
{
    return BtlParam_GetGuardBreakScale(BtlOpp_Get(fighter));
}

i32 BtlOpp_HasAbility(const BtlChar *fighter, i32 ability)
{
    return BtlMember_HasAbility(BtlOpp_Get(fighter), ability);
}

i32 BtlOpp_GetBlowClashCount(const BtlChar *fighter)
{
    return BtlOpp_Get(fighter)->clashCount;
}

i32 BtlOpp_GetEvadeCount(const BtlChar *fighter)
{
    return BtlOpp_Get(fighter)->evadeCount;
}

// Before that, one of them would already see the other's next action.
static bool haveBothActed(const BtlChar *fighter, const BtlChar *target)
{
    // The smaller stage is that of the fighter who is further behind, so both must be past the
    // phase.
    return std::min(BtlChar_GetStage(fighter), BtlChar_GetStage(target)) > kPhaseActionEnd;
}

i32 BtlOpp_GetSeenAction(const BtlChar *fighter)
{
    const BtlChar *target = BtlOpp_Get(fighter);
    return haveBothActed(fighter, target) ? target->action : target->prevAction;
}

// Uses the same test as BtlOpp_GetSeenAction, so that the frame belongs to the action that is
// seen.
i32 BtlOpp_GetSeenFrame(const BtlChar *fighter)
{
    const BtlChar *target = BtlOpp_Get(fighter);
    return haveBothActed(fighter, target) ? target->actionFrame : target->prevActionFrame;
}

static void mirror(BtlChar *fighter, i32 flag, i32 on)
{
    // Never clears, so BtlOpp_MirrorFlags has to clear the old state before it calls this.
    if (on)
        BtlChar_SetHeldFlag(fighter, flag);
}

void BtlOpp_MirrorFlags(BtlChar *fighter)
{
    struct Pair {
        i32 target, own;
    };
    constexpr Pair kHeld[] = {{kFlagVanished, kFlagTargetAway},
                              {kFlagRunsThrough, kFlagTargetRunsThrough},
                              {kFlagPlaced, kFlagTargetPlaced},
                              {kFlagOutOfSight, kFlagTargetOutOfSight},
                              {kFlagVanishedFromRush, kFlagTargetVanishedFromRush},
                              {kFlagCamFrozen, kFlagTargetCamFrozen}};
    constexpr Pair kForOneFrame[] = {{kFlagRushIsOver, kFlagTargetRushIsOver},
                                     {kFlagAtFloorLimit, kFlagTargetAtFloorLimit},
                                     {kFlagHeldAtFloor, kFlagTargetHeldAtFloor},
                                     {kFlagCamFixed, kFlagTargetCamFixed},
                                     {kFlagGrabs, kFlagTargetGrabs},
                                     {kFlagWidensTargetView, kFlagCamWidePitch}};

    const BtlChar *target = BtlOpp_Get(fighter);
    // The range goes by the order of the flags: a new mirrored flag has to lie between these two,
    // or this doesn't clear it.
    BtlChar_ClearFlagRange(fighter, kFlagTargetAway, kFlagTargetGrabs);
    for (const Pair &pair : kHeld)
        mirror(fighter, pair.own, BtlChar_TestFlag(target, pair.target));
    // The next three have no flag on the target's side and are worked out from his state. The
    // action is his current one, not the one from BtlOpp_GetSeenAction.
    mirror(fighter, kFlagTargetInTechnique, BtlAct_IsTechniqueId(target->action));
    mirror(fighter, kFlagTargetInSkill, BtlCharApi_IsInSkill(target->objectId));
    mirror(fighter, kFlagTargetKnockedOut, BtlChar_IsDead(target));

    for (const Pair &pair : kForOneFrame) {
        if (BtlChar_TestFlag(target, pair.target))
            BtlChar_SetFlag(fighter, pair.own);
    }
    // The target's flag ends the cut of the fighter who looks at him.
    if (BtlChar_TestFlag(target, kFlagEndsTargetCut))
        ChrCam_EndCut(fighter);
}
