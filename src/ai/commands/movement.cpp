/*
 * Steers a fighter to a goal worked out from his target's place, by pressing pad buttons.
 * BtlAiMove_Dispatch calls the function that seq.phase selects; Init goes straight on to Start and
 * Start to Run, so a new move acts at once. In Run, BtlAiMove_Check decides how to go on, and
 * advance() turns the answer into pad input or a new phase. CalcTarget has to come before Check,
 * because it stores the moveGoal and the flags that Check reads.
 */
#include "ai/commands/movement.h"

#include "ai/data.h"
#include "ai/manager.h"
#include "ai/pad.h"
#include "battle/fighter.h"
#include "battle/fighter/util.h"
#include "battle/tag.h"
#include "stages/stage.h"
#include "stages/trace.h"
#include "sys/math/vector.h"
#include "sys/random.h"

#include <algorithm>

constexpr i32 kAnyHeight = 2;

static bool isJumping(const BtlAiSide *side)
{
    return isBetween(BtlCharApi_GetMotion(side->objId), 31, 34);
}

static Vec4 placeOf(i32 objectId)
{
    Vec4 position;
    BtlCharApi_GetPos(objectId, &position);
    return position;
}

// The trace also leaves its hit for StgCol_GetHit, so a caller who wants it must read it before
// the next trace.
static bool isBlocked(const Vec4 &from, const Vec4 &to)
{
    ColSeg way;
    ColSeg_Set(&way, &from, &to);
    return StgCol_TraceSegment(&way);
}

static Real getDistance(const Vec4 &a, const Vec4 &b, bool flat)
{
    const Vec4 way = {a.x - b.x, flat ? 0.0_r : a.y - b.y, a.z - b.z, 0.0_r};
    return Vec3_Length(&way);
}

// Near is less than 20 units or less than five frames' travel: at speed 6 anything closer than 30
// counts, which keeps a fast fighter from overshooting. Height matters only when flat is 0 and the
// mode is kNear.
i32 BtlAiMove_IsNear(const BtlAiSide *side, const Vec4 *point, i32 flat)
{
    constexpr Real kNear = 20.0_r, kFrames = 5.0_r;

    const Real distance =
        getDistance(placeOf(side->objId), *point, flat || side->move.moveMode != BtlAiMoveWork::kNear);
    return distance < kNear || distance < BtlCharApi_GetSpeed(side->objId) * kFrames;
}

// A direction from a point as far as the stage's limit.
static Vec4 toLimit(const Vec4 &from, const Vec4 &direction)
{
    Vec4 point;
    // With a unit direction the point cannot leave the stage as long as from is inside: at radius
    // 300 and 100 from the centre he gets 200 units, which reach the limit only straight outwards.
    Vec3_ScaleAdd(&point, &direction, &from, BtlStage_GetRadius() - Vec3_Length(&from));
    return point;
}

// To another goal each time. Who approaches or flees has only one.
static bool wanders(const BtlAiSide *side)
{
    return side->move.moveMode == BtlAiMoveWork::kWanders && !BtlChar_IsRingStage();
}

static Vec4 chooseGoal(const BtlAiSide *side, const Vec4 &own, const Vec4 &target, const Vec4 &direction)
{
    constexpr u32 kRange = 400;
    constexpr Real kAbove = 20.0_r;

    const i32 mode = side->move.moveMode;
    Vec4 goal, rotation;
    if (BtlChar_IsRingStage() && mode > BtlAiMoveWork::kNear)
        return {0.0_r, own.y, 0.0_r, 1.0_r};
    if (!wanders(side)) {
        // The direction runs from the target to the fighter, so the goal lies on his side of the
        // target. With a range of 50 he closes in from 80 and backs off from 30.
        Vec3_ScaleAdd(&goal, &direction, &target, side->ranges[mode]);
        return goal;
    }
    // Only the height is kept from the start place, as x and z are overwritten. Y grows downwards,
    // so the subtraction lifts the goal.
    BtlStage_GetStartPlace(side->objId, &goal, &rotation, 0);
    goal.y -= kAbove;
    goal.x = Real(static_cast<i32>(Rand_Range(kRange)) - 200);
    goal.z = Real(static_cast<i32>(Rand_Range(kRange)) - 200);
    return goal;
}

// Whether he runs into something when he goes on as now.
static bool isWayBlocked(const BtlAiSide *side, const Vec4 &own)
{
    Vec4 direction, ahead;
    BtlCharApi_GetVelocity(side->objId, &direction);
    Vec3_Normalize(&direction, &direction);
    // Looks ahead by his radius and three frames of travel: radius 5 and speed 4 give 17 units.
    Vec3_ScaleAdd(&ahead, &direction, &own,
                  BtlCharApi_GetRadius(side->objId) + BtlCharApi_GetSpeed(side->objId) * 3.0_r);
    if (Vec3_Length(&ahead) > BtlStage_GetRadius())
        ahead = toLimit(own, direction);
    ahead.y = own.y;
    return isBlocked(own, ahead);
}

void BtlAiMove_CalcTarget(BtlAiSide *side)
{
    Vec4 own = placeOf(side->objId), direction;
    const Vec4 target = placeOf(TagBattle_Target(side->objId));
    Vec3_Sub(&direction, &own, &target);
    Vec3_Normalize(&direction, &direction);
    Vec4 *goal = &side->move.moveGoal;
    *goal = chooseGoal(side, own, target, direction);
    // Raised only after the goal is chosen, so that the goal comes from his true position but the
    // traces start half his height above it.
    own.y += BtlCharApi_GetHeight(side->objId) * -0.5_r;
    if (Vec3_Length(goal) > BtlStage_GetRadius())
        *goal = toLimit(own, direction);

    u32 *flags = &side->seq.flags;
    *flags &= ~(BtlAiSeqState::kWayBlocked | BtlAiSeqState::kGoalBlocked | BtlAiSeqState::kGoalBehindObject);
    if (isBlocked(own, *goal)) {
        *flags |= BtlAiSeqState::kGoalBlocked;
        // This has to be read before isWayBlocked traces again and replaces the hit.
        if (StgCol_GetHit()->object != -1)
            *flags |= BtlAiSeqState::kGoalBehindObject;
    }
    if (isWayBlocked(side, own))
        *flags |= BtlAiSeqState::kWayBlocked;
}

i32 BtlAiMove_BuildPath(BtlAiSide *side)
{
    constexpr i32 kPause = 60;

    BtlAiMoveWork *move = &side->move;
    const Vec4 own = placeOf(side->objId);
    StgNav_FindPath(&own, &move->moveGoal, &move->path);
    move->replanTimer = kPause;
    const i32 count = move->path.count;
    // Waypoints are stored backwards: points[0] ends the path and points[count - 1] comes next, so
    // a passed one is dropped by lowering the count.
    move->waypointDist = count ? getDistance(own, move->path.points[count - 1], false) : 0.0_r;
    return !count;
}

static BtlAiWay beginWay(BtlAiSide *side)
{
    const u32 flags = side->seq.flags;
    const bool isSightBlocked = gBtlAi->sightFlags & BtlAiMgrBlock::kSightBlocked;
    // While the sight is blocked, being close does not count as arriving.
    if (!isSightBlocked && BtlAiMove_IsNear(side, &side->move.moveGoal, 0))
        return kWayArrived;
    if (!(flags & BtlAiSeqState::kGoalBlocked) ||
        (flags & BtlAiSeqState::kGoalBehindObject && side->move.heightMode == kAnyHeight))
        return kWayStraight;
    if (!BtlAiMove_BuildPath(side))
        return kWayPath;
    return wanders(side) ? kWayLost : kWayStraight; // where no way leads there he tries it all the same
}

// A waypoint is also done as soon as the one after it can be reached in a straight line, which
// cuts corners. The count must be at least 1; BtlAiMove_Check sees to that.
static bool hasReachedWaypoint(const BtlAiSide *side, const Vec4 &own)
{
    const StgNavPath &path = side->move.path;
    return (path.count > 1 && !isBlocked(own, path.points[path.count - 2])) ||
           BtlAiMove_IsNear(side, &path.points[path.count - 1], 1);
}

static BtlAiWay followPath(BtlAiSide *side)
{
    constexpr Real kTargetStays = 50.0_r;

    BtlAiMoveWork *move = &side->move;
    const Vec4 own = placeOf(side->objId);
    if (hasReachedWaypoint(side, own)) {
        move->path.count--;
        // Gives him the full patience of Run again for the next waypoint.
        move->moveFrames = 0;
        if (!move->path.count)
            return kWayArrived;
        if (isJumping(side))
            return kWayJump;
        move->waypointDist = getDistance(own, move->path.points[move->path.count - 1], false);
    }
    const Vec4 target = placeOf(TagBattle_Target(side->objId));
    // The path is kept while its timer runs, and after that as long as the target is within 50
    // units of the path's end.
    if (move->replanTimer > 0 || getDistance(target, move->path.points[0], false) < kTargetStays)
        return kWayPath;
    return BtlAiMove_BuildPath(side) ? kWayLost : kWayPath;
}

BtlAiWay BtlAiMove_Check(BtlAiSide *side)
{
    if (side->move.replanTimer > 0)
        side->move.replanTimer--;
    if (!(side->seq.flags & BtlAiSeqState::kFollowsPath))
        return beginWay(side);
    // A path is followed only while the goal is blocked and waypoints are left; otherwise the move
    // starts over.
    return side->seq.flags & BtlAiSeqState::kGoalBlocked && side->move.path.count ? followPath(side) : kWayLost;
}

// The frames are reset here and not in Start, so restarts after kWayLost use up the same patience.
void BtlAiMove_Init(BtlAiSide *side)
{
    side->seq.phase = BtlAiSeqState::kStart;
    side->move.moveFrames = 0;
    BtlAiMove_Start(side);
}

void BtlAiMove_Start(BtlAiSide *side)
{
    BtlAiMoveWork *move = &side->move;
    const i32 argument = side->seq.entries[side->seq.depth - 1].argument;
    BtlAiPad_Clear(&side->pad, 0);
    // The tens give the height mode and the units the move mode: 21 means heightMode 2 and
    // moveMode 1. Other tens leave heightMode as it was.
    if (isBetween(argument / 10, 1, 2))
        move->heightMode = argument / 10;
    move->moveMode = std::clamp(argument % 10, 0, BtlAiSide::kRanges - 1);
    move->dirKind = BtlAiMove_PickDir(side, move->heightMode);
    move->waypointDist = gBtlAi->sightDistance;
    side->seq.flags &= ~BtlAiSeqState::kFollowsPath;
    BtlAiMove_CalcTarget(side);
    // Set before Run is called, because Run may already move the phase on to kEnd or back to
    // kStart.
    side->seq.phase = BtlAiSeqState::kRun;
    BtlAiMove_Run(side);
}

static void advance(BtlAiSide *side, BtlAiWay way)
{
    BtlAiMoveWork *move = &side->move;
    switch (way) {
    case kWayArrived:
        side->seq.phase = BtlAiSeqState::kEnd;
        return;
    case kWayStraight:
        side->seq.flags &= ~BtlAiSeqState::kFollowsPath;
        BtlAiPad_Clear(&side->pad, 1);
        if (move->moveMode)
            BtlAiMove_Steer(side, &move->moveGoal, 1);
        else
            BtlAiMove_Hold(side);
        return;
    case kWayPath:
        side->seq.flags |= BtlAiSeqState::kFollowsPath;
        return BtlAiMove_Steer(side, &move->path.points[move->path.count - 1], 0);
    case kWayJump:
        return BtlAiPad_Set(side, 0, 0, kPadRise);
    case kWayLost:
        BtlAiMove_CalcTarget(side);
        // The next call goes through Start, which clears kFollowsPath and chooses a goal again.
        side->seq.phase = BtlAiSeqState::kStart;
    }
}

void BtlAiMove_Run(BtlAiSide *side)
{
    constexpr i32 kPatience = 60;

    BtlAiMoveWork *move = &side->move;
    advance(side, BtlAiMove_Check(side));
    // Read after advance(), so that a stall noted there ends the move in the same frame.
    const bool isStalled = move->moveFlags & BtlAiMoveWork::kStalled;
    move->moveFlags &= ~BtlAiMoveWork::kStalled;
    // Overrules whatever phase advance() has set. The 61st frame without a new waypoint ends the
    // move.
    if (isStalled || ++move->moveFrames > kPatience ||
        (move->moveMode == BtlAiMoveWork::kWanders && gBtlAi->sightDistance < side->ranges[1]))
        side->seq.phase = BtlAiSeqState::kEnd;
}

void BtlAiMove_End(BtlAiSide *side)
{
    BtlAiPad_Clear(&side->pad, 1);
    const i32 own = BtlAi_GetMotionClass(side->objId);
    if (own == kClassFastDash)
        BtlAiPad_Set(side, 0, kPadDash);
    if (isJumping(side))
        BtlAiPad_Set(side, kPadRise, 0);
    // Stays in this phase until he is idle; only then does the entry below get its turn.
    if (own != kClassIdle)
        return;
    side->seq.depth--;
    side->seq.phase = BtlAiSeqState::kInit;
}

const BtlAiPhase gBtlAiMovePhases[4] = {BtlAiMove_Init, BtlAiMove_Start, BtlAiMove_Run, BtlAiMove_End};

void BtlAiMove_Dispatch(BtlAiSide *side)
{
    // Drops the whole list, not just this command. The phase can stay, since BtlAiSeq_PushRule and
    // BtlAiSeq_Replace set it anew.
    if (BtlAiSeq_IsInterrupted(side, side->seq.top()))
        side->seq.depth = 0;
    else
        gBtlAiMovePhases[side->seq.phase](side);
}
