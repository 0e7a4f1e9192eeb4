/*
 * Aims ki blasts, plays the charged shot and keeps count of shots and ki. A charge runs through
 * three motions numbered from the one the caller gives: the start, the hold and the shot. The same
 * first motion therefore has to be passed to the begin, play and decide steps. The shot is counted
 * when charging begins, while its ki is spent on the first frame of firing.
 */
#include "actions/movement/shooting.h"

#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/ki_blasts.h"
#include "actions/movement/moves.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/record.h"
#include "battle/fighter/voices.h"
#include "battle/queries/blasts.h"
#include "core/math/library.h"
#include "objects/object.h"

i32 BtlAct_PlaySubAnim(BtlChar *fighter, i32 motion)
{
    // The motion has to be on the sub layer first, since the query reads the firing node from its
    // event there.
    BtlAnim_PlaySub(fighter, motion);
    const i32 node =
        BtlObjAnim_QueryEvent(BtlChar_GetObj(fighter), BtlMotionEvent::kFiresBlast, 1, kEventFirstArgument);
    return BtlObjAnim_MaskToNode(static_cast<u32>(node));
}

static void aim(BtlChar *fighter, i32 node, Real lowest, Real highest)
{
    Vec4 from;
    // The aim starts at the chest, whichever node fires.
    BtlCharApi_GetNodePos(fighter->objectId, kChest, &from);
    BtlCharApi_CalcAimDir(fighter->objectId, node, &from, &fighter->aimDir, lowest, highest);
}

void BtlShoot_AimLevel(BtlChar *fighter, i32 node)
{
    // Locked on, the aim may go 36 degrees up or down. Without a lock he shoots level along his
    // heading.
    const Real steepest = kPi * 0.2_r, yaw = fighter->pose.headingYaw;
    if (BtlChar_TestFlag(fighter, kFlagLockedOn))
        aim(fighter, node, -steepest, steepest);
    else
        fighter->aimDir = {Port_sinf(yaw), 0.0_r, Port_cosf(yaw), 0.0_r};
}

void BtlShoot_AimDown(BtlChar *fighter)
{
    // The sine and cosine of 45 degrees, which keep the direction at length 1. A positive y points
    // down here, so the locked aim runs from 18 to 45 degrees downwards.
    const Real yaw = fighter->pose.headingYaw, diagonal = Real(0.70710678f);
    if (BtlChar_TestFlag(fighter, kFlagLockedOn))
        aim(fighter, kChest, kPi * 0.1_r, kPi / 4.0_r);
    else
        fighter->aimDir = {diagonal * Port_sinf(yaw), diagonal, diagonal * Port_cosf(yaw), 0.0_r};
}

void BtlShoot_Stand(BtlChar *fighter)
{
    BtlMove_Step(fighter, kYawTarget, kPitchLevel, kDirKeep, 0.0_r, kTenKmh);
}

void BtlShoot_Pay(BtlChar *fighter, i32 kind)
{
    BtlMember_SpendKi(fighter, BtlKiBlast_GetKiCostOf(fighter, kind), 0);
}

void BtlShoot_CountShots(BtlChar *fighter, i32 shots)
{
    constexpr i32 kRefillFrames = 30;

    fighter->blastsFired += shots;
    // Each shot starts the wait again, so the refill counts from the latest one.
    fighter->blastRefillTimer = kRefillFrames;
}

void BtlShoot_CountMotionsShots(BtlChar *fighter)
{
    // Counts the firing events of the motion on the main layer, so a motion with three of them
    // adds 3.
    BtlShoot_CountShots(fighter,
                        BtlObjAnim_QueryEvent(BtlChar_GetObj(fighter), BtlMotionEvent::kFiresBlast, 0, kEventCount));
}

bool BtlShoot_HasOneHand(const BtlChar *fighter)
{
    return BtlParam_GetFlags(fighter) & BtlParamBlock::kFiresWithOneHand || BtlChar_UsesCommonTables(fighter);
}

void BtlShoot_BeginCharge(BtlChar *fighter, i32 firstMotion)
{
    BtlAnim_Play(fighter, firstMotion, kBlend);
    // The firing motion is put on the sub layer early, so that the node is known while he still
    // charges.
    fighter->fireNode = BtlAct_PlaySubAnim(fighter, firstMotion + kChargeFires);
    BtlChar_SetFxBit(fighter, kFxHeldCharge);
    BtlCharSnd_PlayCommon(fighter, kCommonCharge);
    BtlShoot_CountShots(fighter, 1);
}

static void fire(BtlChar *fighter, i32 next)
{
    constexpr i32 kShout = 37;

    BtlAct_PlayThen(fighter, next);
    if (BtlAnim_IsNew(fighter)) {
        BtlChar_PlayVoice(fighter, kShout);
        BtlMember_SpendKi(fighter, BtlKiBlast_GetKiCost(fighter), 0);
    }
    const i32 leaves = BtlObjAnim_QueryEvent(BtlChar_GetObj(fighter), BtlMotionEvent::kFiresBlast, 0, kEventFirstFrame);
    // The charge stays lit until the blast leaves: with the event at frame 12, the flag is set on
    // frames below 12.
    if (BtlAnim_GetFrame(fighter) < Real(leaves))
        BtlChar_SetFlag(fighter, kFlagChargesBlast);
}

void BtlShoot_PlayCharge(BtlChar *fighter, i32 firstMotion, i32 next)
{
    if (fighter->animation == firstMotion + kChargeFires)
        return fire(fighter, next);
    const bool holds = fighter->animation == firstMotion + kChargeHolds;
    // The start leads to the hold, and a hold that plays out fires by itself.
    BtlAnim_AdvanceThen(fighter, 0, firstMotion + (holds ? kChargeFires : kChargeHolds), 0.0_r);
    BtlChar_SetFlag(fighter, kFlagChargesBlast);
    // The level follows the hold's progress and keeps its last value once firing begins, so an
    // early release gives a weaker charge.
    if (holds)
        fighter->blastChargeLevel = BtlAnim_GetProgress(fighter);
}

void BtlShoot_DecideCharge(BtlChar *fighter, i32 firstMotion)
{
    // A release asked for during the start motion isn't looked at; it counts once the hold plays.
    if (fighter->animation == firstMotion + kChargeHolds && BtlDecide_Asks(fighter, kAskReleaseKiBlast))
        BtlAnim_Request(fighter, firstMotion + kChargeFires, 0.0_r);
}
