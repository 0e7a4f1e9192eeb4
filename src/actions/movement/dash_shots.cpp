// Ki blasts out of a dash: ahead at the target, or to the side.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/ki_blasts.h"
#include "actions/movement/moves.h"
#include "actions/movement/shooting.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/voices.h"

#include <algorithm>

namespace {

// Of the action's work: he flies at the target while he fires.
i32 &homes(BtlChar *fighter)
{
    // Set once on entering. It stays set if the lock is lost on the way, so fly has to test the
    // lock again.
    return fighter->actionLocals[0];
}

// Where he flies on the screen.
enum Course { kInwards, kOutwards, kToTheLeft, kToTheRight };

// The motion depends on the course that it returns.
Course begin(BtlChar *fighter)
{
    // The sector number serves as the course and then as the index into both motion tables, so the
    // order of the enum and of the tables must agree. Sector 2, for example, is kToTheLeft and
    // picks motion 120 or 135.
    const auto course = static_cast<Course>(BtlUtil_AngleToSector(BtlAct_GetFacingRelCam(fighter)));
    // Flying out of the screen uses the same motion as flying in, but he homes only on the way in
    // and with a lock.
    homes(fighter) = course == kInwards && BtlChar_TestFlag(fighter, kFlagLockedOn);
    if (homes(fighter))
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
    return course;
}

// Those who fly to a side fire into the screen.
void aim(BtlChar *fighter, i32 leftMotion, i32 rightMotion)
{
    // To the sides x and z change places and one changes its sign, a quarter turn about the
    // vertical that keeps the height. From (1, 0, 0) the left motion aims at (0, 0, -1) and the
    // right one at (0, 0, 1).
    const Vec4 &way = fighter->pose.direction;
    if (fighter->animation == leftMotion)
        fighter->aimDir = {way.z, way.y, -way.x, 0.0_r};
    else if (fighter->animation == rightMotion)
        fighter->aimDir = {-way.z, way.y, way.x, 0.0_r};
    else
        fighter->aimDir = way;
}

void flyAtTarget(BtlChar *fighter, Real speed)
{
    const Real most = kPi * 0.3_r;
    // The closer the target, the smaller the value handed on: a gap of 50 gives 0.5 and so half of
    // most, and from 100 on it is all of it.
    const Real far = std::min(BtlOpp_GetGapXZ(fighter) * 0.01_r, 1.0_r);
    // In the action's first frame he gets half a circle to turn to the target, afterwards 9
    // degrees.
    BtlMove_SteerAtOpponent(fighter, speed, fighter->actionFrame ? kPi * 0.05_r : kPi, 0.0_r, far * most, 0.0_r, most);
    BtlMove_TurnModelYaw(fighter, kPi * 0.2_r, 0.5_r);
    BtlMove_SetDirection(fighter, kDirAheadPitched);
    BtlMove_Advance(fighter, speed, Unit_Speed(20.0_r));
}

void fly(BtlChar *fighter)
{
    const Real speed = BtlActMove_GetSpeed(fighter, BtlMoveParams::kSpeedDash);
    // Without the lock the stick steers him. If the lock returns during the same action, he homes
    // again.
    const bool isHoming = homes(fighter) && BtlChar_TestFlag(fighter, kFlagLockedOn);
    if (isHoming)
        flyAtTarget(fighter, speed);
    else
        BtlActMove_Steer(fighter, BtlMoveParam_GetTurnRate(fighter, 0), kPitchLevel, kPi * 0.05_r, speed, kAtOnce);
    BtlMove_ApplyGravity(fighter);
    BtlMove_RequestOrbit(fighter, 20.0_r, 50.0_r);
    BtlChar_SetFlag(fighter, kFlagCamFollowsFacing);
    BtlChar_SetFxBit(fighter, kFxBodyTrails);
    BtlAct_Swim(fighter);
    if (isHoming)
        BtlMove_SetLeanX(fighter, fighter->pose.headingPitch);
}

} // namespace

namespace {

constexpr i32 kAhead = 119, kLeft = 120, kRight = 121;

void beginShot(BtlChar *fighter)
{
    constexpr i32 kMotions[] = {kAhead, kAhead, kLeft, kRight};
    constexpr i32 kShout = 12;

    // begin has to run first, since it finds the course that picks the motion.
    BtlAnim_Play(fighter, kMotions[begin(fighter)], kBlend);
    BtlShoot_Pay(fighter, kDashKiBlast);
    BtlChar_PlayVoice(fighter, kShout);
    BtlShoot_CountMotionsShots(fighter);
}

void decideInShot(BtlChar *fighter)
{
    // Nothing is decided in the first half of the motion, and at exactly 0.5 he still waits.
    if (BtlAnim_GetProgress(fighter) <= 0.5_r)
        return;
    BtlDecide_Attack(fighter, kMayFireDashing);
    if (BtlDecide_Asks(fighter, kAskFlightStep))
        BtlAct_SetQueue(fighter, 0, kActionFlightStep);
    // What was queued in the second half waits until the motion has ended, so the shot isn't cut
    // short.
    if (BtlChar_TestFlag(fighter, kFlagAnimationEnded))
        BtlDecide_Follow(fighter);
}

} // namespace

void BtlAct_DashKiBlastHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        beginShot(fighter);
    } else if (phase == kActUpdate) {
        // The dash knows this action as its predecessor and goes on without a start motion.
        BtlAct_PlayThen(fighter, kActionDash);
        aim(fighter, kLeft, kRight);
        fly(fighter);
    } else if (phase == kActDecide) {
        decideInShot(fighter);
    }
}

namespace {

constexpr i32 kChargesAhead = 132, kChargesLeft = 135, kChargesRight = 138;

i32 firstMotion(const BtlChar *fighter)
{
    constexpr i32 kMotions = 3;
    // The motions come in threes from 132 on, so the remainder is the step within a three. 136
    // leaves 1 and gives 135. The animation must not be below 132.
    return fighter->animation - (fighter->animation - kChargesAhead) % kMotions;
}

} // namespace

void BtlAct_DashChargedKiBlastHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kMotions[] = {kChargesAhead, kChargesAhead, kChargesLeft, kChargesRight};

    if (phase == kActEnter) {
        BtlShoot_BeginCharge(fighter, kMotions[begin(fighter)]);
    } else if (phase == kActUpdate) {
        BtlShoot_PlayCharge(fighter, firstMotion(fighter), kActionDash);
        // Only the motions that fire turn the aim aside. While he still charges, it points where
        // he flies.
        aim(fighter, kChargesLeft + kChargeFires, kChargesRight + kChargeFires);
        fly(fighter);
    } else if (phase == kActDecide) {
        BtlShoot_DecideCharge(fighter, firstMotion(fighter));
    }
}
