// Cuts: short filmed views of a fighter's moves.
#include "cameras/cut_camera.h"

#include "actions/action.h"
#include "actions/ids.h"
#include "actions/units.h"
#include "battle/fighter.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/tag.h"
#include "cameras/framing.h"
#include "core/environment.h"
#include "core/math/library.h"
#include "objects/nodes.h"
#include "objects/object.h"
#include "sys/files/archive.h"
#include "sys/math/vector.h"

#include <algorithm>

constexpr i32 kNoNode = -1;

static Vec4 midpoint(const Vec4 &a, const Vec4 &b)
{
    Vec4 middle;
    Vec4_Lerp(&middle, &a, &b, 0.5_r);
    return middle;
}

static Vec4 nodeOf(i32 objectId, i32 node)
{
    Vec4 position;
    BtlCharApi_GetNodePos(objectId, node, &position);
    return position;
}

static Vec4 bodyOf(i32 objectId)
{
    Vec4 position;
    BtlCharApi_GetBodyPos(objectId, &position);
    return position;
}

// Of a camera's angles.
static Vec4 directionOf(Real pitch, Real yaw)
{
    // A positive pitch looks down: pitch 0.5 gives y = sin(-0.5) = -0.48. Pitch and yaw of 0 look
    // along +z.
    return {Port_cosf(-pitch) * Port_sinf(yaw), Port_sinf(-pitch), Port_cosf(-pitch) * Port_cosf(yaw), 0.0_r};
}

static Vec4 along(const Vec4 &start, const Vec4 &delta, Real progress)
{
    Vec4 place;
    Vec3_ScaleAdd(&place, &delta, &start, progress);
    return place;
}

static Real getProgress(const BtlCamCut &cut)
{
    // With 15 of 60 frames left this is 0.75. The last counted frame reaches 59/60; a held cut
    // then stays at 1. A cut of 0 frames gives 0 instead of a division by zero.
    return cut.frames ? 1.0_r - Real(cut.framesLeft) / Real(cut.frames) : 0.0_r;
}

static bool runs(const BtlCamCut &cut)
{
    return cut.framesLeft > 0 || cut.flags & BtlCamCut::kHolds;
}

// A request counts as active before ChrCam_StartCut has built anything from it.
i32 ChrCam_IsCutActive(const BtlChar *fighter)
{
    return runs(fighter->camera.cut) || BtlChar_TestFlag(fighter, kFlagCutRequested);
}

// Just notes which cut is wanted. A second request before ChrCam_StartCut replaces the first,
// while a running cut moves on, as its motion does not read these two numbers.
void ChrCam_RequestCut(BtlChar *fighter, i32 kind, i32 number)
{
    const i32 action = BtlAct_GetCurrent(fighter);
    if (TagBattle_Active() && action >= kActionGrabDash && action <= kActionDraggedDown)
        return;
    fighter->camera.cut.kind = kind;
    fighter->camera.cut.number = number;
    BtlChar_SetFlag(fighter, kFlagCutRequested);
}

// The end flags are read before they are cleared, so a second call raises nothing. Clearing them
// is also what releases a held cut, which runs even with no frames left.
void ChrCam_EndCut(BtlChar *fighter)
{
    BtlCamCut *cut = &fighter->camera.cut;
    if (cut->flags & BtlCamCut::kSnapsAtEnd)
        BtlChar_SetFlag(fighter, kFlagCamSnaps);
    if (cut->flags & BtlCamCut::kSlowAtEnd)
        BtlChar_SetFlag(fighter, kFlagCamRate20);
    cut->framesLeft = 0;
    cut->flags = 0;
}

void ChrCam_SetCut(BtlChar *fighter, const BtlCamCut &cut)
{
    fighter->camera.cut = cut;
    // Set from the length, so callers need not fill in the frames left.
    fighter->camera.cut.framesLeft = cut.frames;
    if (cut.flags & BtlCamCut::kSnapsAtStart)
        BtlChar_SetFlag(fighter, kFlagCamSnaps);
    if (cut.flags & BtlCamCut::kSlowAtStart)
        BtlChar_SetFlag(fighter, kFlagCamRate20);
}

// Takes the place that the running cut has reached: a distance of 100 with a delta of 50 is 125
// halfway through. The deltas and end marks stay those of the new cut.
static void startFromCut(BtlCamCut *next, const BtlCamCut &now)
{
    const Real progress = getProgress(now);
    next->eye = along(now.eye, now.eyeDelta, progress);
    next->center = along(now.center, now.centerDelta, progress);
    next->look = along(now.look, now.lookDelta, progress);
    next->yaw = now.yaw + progress * now.yawDelta;
    next->pitch = now.pitch + progress * now.pitchDelta;
    next->distance = now.distance + progress * now.distanceDelta;
    // With the old marks the start goes on following the old cut's nodes. The new cut's own marks
    // would move it to their nodes at the next update.
    next->eyeNode = now.eyeNode;
    next->lookNode = now.lookNode;
}

static void startFromCamera(BtlCamCut *next, const BtlCharCamera &camera)
{
    next->pitch = camera.rotation.x;
    next->yaw = camera.rotation.y;
    next->center = camera.lookPoint;
    next->distance = Vec3_Dist(&camera.lookPoint, &camera.eye);
    // The point lies ahead of the camera by the same distance that ChrCam_CalcCut later steps
    // back, so the cut begins exactly at the present eye. Looking at that point also gives the
    // present direction. Having no marks keeps the start there.
    next->eye = next->look = along(camera.eye, directionOf(next->pitch, next->yaw), next->distance);
    next->eyeNode = next->lookNode = kNoNode;
}

void ChrCam_BlendToCut(BtlChar *fighter, const BtlCamCut &cut)
{
    // A copy, because the running cut is still read while the new one is put together.
    BtlCamCut next = cut;
    if (runs(fighter->camera.cut))
        startFromCut(&next, fighter->camera.cut);
    else
        startFromCamera(&next, fighter->camera);
    // A snap at the start would jump over the blend.
    next.flags &= ~(BtlCamCut::kSnapsAtStart | BtlCamCut::kSlowAtStart);
    ChrCam_SetCut(fighter, next);
}

enum CutPlace { kOwn, kTarget, kBetween };

// What a cut is built from.
struct CutBuilder {
    i32 own, other; // objects

    Vec4 node(CutPlace place, i32 number) const
    {
        if (place == kBetween)
            return midpoint(nodeOf(own, number), nodeOf(other, number));
        return nodeOf(place == kTarget ? other : own, number);
    }

    // Packs the place into the high bits of the node's number: node 5 of the target becomes
    // 0x40000005. CutTracker::find takes it apart again.
    static i32 track(CutPlace place, i32 number)
    {
        if (place == kBetween)
            return number | BtlCamCut::kMidpointNode;
        return place == kTarget ? number | BtlCamCut::kTargetNode : number;
    }
};

// The target wins if both bits are set.
static CutPlace placeOf(u16 build, u16 onTarget, u16 between)
{
    if (build & onTarget)
        return kTarget;
    return build & between ? kBetween : kOwn;
}

static const BtlCutRecord *findRecord(const BtlChar *fighter)
{
    const BtlCamCut &cut = fighter->camera.cut;
    const bool isShared = cut.kind == kSharedCut;
    const u8 *table = isShared ? gBtlChars->sharedCuts : BtlChar_GetObj(fighter)->files.cuts;
    // The cast turns a negative number into a huge one, so a single comparison covers both ends of
    // the shared table.
    if (!table || (isShared && static_cast<u32>(cut.number) >= gBtlChars->sharedCutCount))
        return nullptr;
    return Archive_FindRow(reinterpret_cast<const BtlCutRecord *>(table), cut.number);
}

static void buildEye(BtlCamCut *cut, const CutBuilder &builder, const BtlCutRecord &record)
{
    const CutPlace place = placeOf(record.build, BtlCutRecord::kEyeOnTarget, BtlCutRecord::kEyeBetween);
    const Vec4 end = builder.node(place, record.eyeEndNode);
    cut->eye = builder.node(place, record.eyeNode);
    Vec3_Sub(&cut->eyeDelta, &end, &cut->eye);
    // The center becomes the look point of the pose, from which the stage is traced: the body of
    // the fighter whom the eye is placed on, or the eye's own midpoint.
    cut->center = place == kBetween ? cut->eye : bodyOf(place == kTarget ? builder.other : builder.own);
    const bool tracks = record.build & BtlCutRecord::kTracksEye;
    // Without tracking the eye's path stays where the nodes were when the cut was built.
    cut->eyeNode = tracks ? CutBuilder::track(place, record.eyeNode) : kNoNode;
    cut->eyeEndNode = tracks ? CutBuilder::track(place, record.eyeEndNode) : kNoNode;
}

// Start and end choose their fighter separately, unlike the eye's, so the look can travel from one
// fighter to the other.
static void buildLook(BtlCamCut *cut, const CutBuilder &builder, const BtlCutRecord &record)
{
    const CutPlace start = placeOf(record.build, BtlCutRecord::kLookOnTarget, BtlCutRecord::kLookBetween);
    const CutPlace end = placeOf(record.build, BtlCutRecord::kLookEndOnTarget, BtlCutRecord::kLookEndBetween);
    // Between the two fighters the body nodes are used, whatever node the record names.
    const Vec4 endPoint = builder.node(end, end == kBetween ? i32{kNodeBody} : record.lookEndNode);
    cut->look = builder.node(start, start == kBetween ? i32{kNodeBody} : record.lookNode);
    Vec3_Sub(&cut->lookDelta, &endPoint, &cut->look);
    cut->lookNode = record.build & BtlCutRecord::kTracksLook ? CutBuilder::track(start, record.lookNode) : kNoNode;
    cut->lookEndNode =
        record.build & BtlCutRecord::kTracksLookEnd ? CutBuilder::track(end, record.lookEndNode) : kNoNode;
}

// The height by which the record's distances are multiplied, taken from the fighter whom the eye
// is placed on, or the taller one for a place between them. With the minimum, a height of 10 and a
// distance of 3 give 45 instead of 30.
static Real measure(const CutBuilder &builder, u16 build)
{
    constexpr Real kLeast = 15.0_r;

    const Real own = BtlCharApi_GetHeight(builder.own), its = BtlCharApi_GetHeight(builder.other);
    Real height = own;
    if (build & BtlCutRecord::kEyeOnTarget)
        height = its;
    else if (build & BtlCutRecord::kEyeBetween)
        height = std::max(own, its);
    return build & BtlCutRecord::kNotTooSmall ? std::max(height, kLeast) : height;
}

void ChrCam_StartCut(BtlChar *fighter)
{
    if (!BtlChar_TestFlag(fighter, kFlagCutRequested))
        return;
    const BtlCutRecord *record = findRecord(fighter);
    // A number without a record leaves a running cut untouched.
    if (!record)
        return;
    const CutBuilder builder{fighter->objectId, BtlOpp_GetObjId(fighter)};
    const bool isOnTarget = record->build & BtlCutRecord::kEyeOnTarget;
    const Real baseYaw = isOnTarget ? BtlOpp_GetTargetYaw(fighter) : fighter->pose.rotation.y;
    const Real height = measure(builder, record->build);
    // Zeroed, so the center has no delta of its own.
    BtlCamCut cut{};
    buildEye(&cut, builder, *record);
    buildLook(&cut, builder, *record);
    cut.yaw = BtlUtil_WrapAngle(baseYaw + Unit_Radians(record->yaw));
    // Not wrapped, unlike the starting yaw: a turn of 270 degrees has to stay one and not become
    // 90 the other way.
    cut.yawDelta = Unit_Radians(record->yawDelta);
    cut.pitch = Unit_Radians(record->pitch);
    cut.pitchDelta = Unit_Radians(record->pitchDelta);
    cut.distance = height * record->distance;
    cut.distanceDelta = height * record->distanceDelta;
    // At least one frame, because a cut with none left would not run unless it holds.
    cut.frames = std::max(Unit_Frames(record->duration), 1);
    cut.flags = record->flags;
    if (record->build & BtlCutRecord::kBlends)
        ChrCam_BlendToCut(fighter, cut);
    else
        ChrCam_SetCut(fighter, cut);
}

// Follows the nodes that a running cut names.
struct CutTracker {
    const BtlChar *fighter;
    i32 own, other;

    // A negative mark names no node. While the target's camera is frozen, points on the target
    // stay where they were last; midpoints are still followed.
    bool follows(i32 mark) const
    {
        return mark >= 0 && (!(mark & BtlCamCut::kTargetNode) || !BtlChar_TestFlag(fighter, kFlagTargetCamFrozen));
    }

    Vec4 find(i32 mark) const
    {
        // Strips the two place bits: 0x40000005 becomes 5.
        const i32 node = mark & 0x1FFFFFFF;
        if (mark & BtlCamCut::kTargetNode)
            return nodeOf(other, node);
        if (mark & BtlCamCut::kMidpointNode)
            return midpoint(nodeOf(own, node), nodeOf(other, node));
        return nodeOf(own, node);
    }

    // If just the start is followed, the delta stays and the whole path moves along with the node.
    // If the end is followed too, the delta is measured anew, and equal marks make it zero.
    void update(Vec4 *point, Vec4 *delta, i32 start, i32 end) const
    {
        if (follows(start))
            *point = find(start);
        if (!follows(end))
            return;
        const Vec4 goal = end == start ? *point : find(end);
        Vec3_Sub(delta, &goal, point);
    }
};

static void updatePoints(BtlCamCut *cut, const CutTracker &tracker)
{
    tracker.update(&cut->eye, &cut->eyeDelta, cut->eyeNode, cut->eyeEndNode);
    tracker.update(&cut->look, &cut->lookDelta, cut->lookNode, cut->lookEndNode);
    // The -1 of a missing mark has the place bits set and would pass for the target's, so it is
    // raised to 0 first.
    const i32 start = std::max(cut->eyeNode, 0), end = std::max(cut->eyeEndNode, 0);
    if (cut->eyeNode < 0 && cut->eyeEndNode < 0)
        return;
    if ((start | end) & BtlCamCut::kTargetNode)
        cut->center = bodyOf(tracker.other);
    else if ((start | end) & BtlCamCut::kMidpointNode)
        cut->center = midpoint(bodyOf(tracker.own), bodyOf(tracker.other));
    else
        cut->center = bodyOf(tracker.own);
    // The center now moves with the bodies themselves, and a delta would be added on top of that.
    cut->centerDelta = {};
}

static CutTracker makeTracker(const BtlChar *fighter)
{
    if (Port_GetTestEnv("KLX_TEST_LEADER_MIDPOINT"))
        return {fighter, BtlChar_Get(0)->objectId, BtlChar_Get(1)->objectId};
    return {fighter, fighter->objectId, BtlOpp_GetObjId(fighter)};
}

static Vec4 lookAt(const Vec4 &eye, const Vec4 &point)
{
    constexpr Real kNothing = 0.001_r;

    Vec4 way;
    Vec3_Sub(&way, &point, &eye);
    // Two points that nearly coincide give no direction; the short vector is left as it is, and
    // both angles come out near 0.
    if (Vec3_Length(&way) > kNothing)
        Vec3_Normalize(&way, &way);
    // Rounding can leave a component just beyond 1, for which the arc sine has no result.
    const auto unit = [](Real value) { return std::clamp(value, -1.0_r, 1.0_r); };
    // Straight up or down no yaw is defined, so 0 is used.
    const bool isUpright = Port_fabsf(way.x) < kNothing && Port_fabsf(way.z) < kNothing;
    return {Port_asinf(-unit(way.y)), isUpright ? 0.0_r : Port_atan2f(unit(way.x), unit(way.z)), 0.0_r, 0.0_r};
}

static void countFrame(BtlChar *fighter)
{
    BtlCamCut *cut = &fighter->camera.cut;
    // A held cut stops at 0 frames and goes on; any other ends when its count reaches 0.
    if (cut->framesLeft <= 0 || --cut->framesLeft > 0 || cut->flags & BtlCamCut::kHolds)
        return;
    // This frame still shows the cut's last pose, so the jump away from it is left to the next
    // frame, where ChrCam_Update looks at the previous flags.
    if (cut->flags & BtlCamCut::kSnapsAtEnd)
        BtlChar_SetFlag(fighter, kFlagCamSnapsLater);
    ChrCam_EndCut(fighter);
}

// Sets the side angle from where the camera stands, so updateSide carries on from there. A camera
// direction of 0.3 and a facing of 0.1 give -0.2. The eye is still the previous frame's.
static void turnSide(BtlChar *fighter)
{
    constexpr Real kNothing = 0.001_r;

    BtlCharCamera *camera = &fighter->camera;
    Vec4 way;
    Vec3_Sub(&way, &fighter->pose.position, &camera->eye);
    // Straight above or below the fighter there is no side to take.
    if (BtlUtil_LengthXZ(&way) <= kNothing)
        return;
    const Real limit = ChrCam_GetSideLimit(fighter);
    const Real angle = BtlUtil_WrapAngle(Port_atan2f(way.x, way.z) - fighter->pose.rotation.y);
    camera->sideAngle = std::clamp(-angle, -limit, limit);
}

CamPose ChrCam_CalcCut(BtlChar *fighter)
{
    BtlCamCut *cut = &fighter->camera.cut;
    // Taken before the frame is counted, so a new cut begins at 0.
    const Real progress = getProgress(*cut);
    updatePoints(cut, makeTracker(fighter));

    CamPose pose;
    const Vec4 direction = directionOf(cut->pitch + progress * cut->pitchDelta, cut->yaw + progress * cut->yawDelta);
    const Vec4 point = along(cut->eye, cut->eyeDelta, progress);
    // Pitch and yaw just place the eye, stepping back from its point; the aim comes from the
    // separate look path.
    pose.eye = along(point, direction, -(cut->distance + progress * cut->distanceDelta));
    pose.look = along(cut->center, cut->centerDelta, progress);
    pose.rotation = lookAt(pose.eye, along(cut->look, cut->lookDelta, progress));

    // Copied, because countFrame may end the cut and clear its flags before kTurnsSide is tested.
    const u32 flags = cut->flags;
    if (flags & BtlCamCut::kSnaps)
        BtlChar_SetFlag(fighter, kFlagCamSnaps);
    if (flags & BtlCamCut::kSlow)
        BtlChar_SetFlag(fighter, kFlagCamRate20);
    if (flags & BtlCamCut::kPriority)
        BtlChar_SetFlag(fighter, kFlagCutPriority);
    countFrame(fighter);
    if (flags & BtlCamCut::kTurnsSide)
        turnSide(fighter);
    BtlChar_SetFlag(fighter, kFlagCutComputed);
    return pose;
}
