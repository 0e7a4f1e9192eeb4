/*
 * Answers questions about a fighter's place, flags, action, motion and timers from the id of his
 * object. A call looks the id up afresh and reads the record through the query templates, or by
 * hand where nobody needs an answer other than 0 or where several fields must be combined. Two
 * helpers carry much of the load: one tests a single flag, the other asks whether the current
 * action lies in a range, so those answers depend on the order of the action ids. A few functions
 * write instead, raising held flags or storing injected input, and do nothing for nobody.
 */
#include "battle/queries/state.h"

#include "actions/action.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/queries/query.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "objects/object.h"
#include "objects/table.h"
#include "sys/math/quaternion.h"
#include "sys/math/vector.h"

#include <algorithm>

// Returning bool turns whatever the flag test yields into 0 or 1, and nobody's empty answer into
// false. Callers may therefore negate and combine the results freely.
static bool testFlag(i32 objectId, i32 flag)
{
    return BtlQuery_Object(objectId, BtlChar_TestFlag, flag);
}

// Both ends are included. Nobody's action reads as 0, so a range that contained 0 would also match
// ids without a fighter.
static bool isInAction(i32 objectId, i32 first, i32 last)
{
    const i32 action = BtlCharApi_GetAction(objectId);
    return action >= first && action <= last;
}

i32 BtlCharApi_IsFighter(i32 objectId)
{
    return BtlChar_FindByObjId(objectId) != nullptr;
}

// Looks the fighter up by hand because the query form would answer 0 for nobody, and 0 is the
// first fighter's index.
i32 BtlCharApi_GetPlayer(i32 objectId)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    return fighter ? fighter->actor : -1;
}

// Takes a fighter's index, not an object's id, and reads the record without a null check, so the
// index must belong to an existing fighter.
i32 BtlCharApi_GetObjIdOfPlayer(i32 actor)
{
    return BtlChar_Get(actor)->objectId;
}

i32 BtlCharApi_GetOpponentObjId(i32 objectId)
{
    return BtlQuery_Object(objectId, BtlOpp_GetObjId);
}

i32 BtlCharApi_GetPartnerObjId(i32 objectId)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    return fighter && fighter->partner.attached ? fighter->partner.objectId : objectId;
}

// A fighter's pose wins over the placement of his object; the placement serves only objects that
// aren't fighters. Out is written in every case, so callers needn't clear it.
void BtlCharApi_GetBasePos(i32 objectId, Vec4 *out)
{
    const BtlObj *object = BtlObj_Get(objectId);
    if (const BtlChar *fighter = BtlChar_FindByObjId(objectId))
        *out = fighter->pose.position;
    else if (object)
        *out = object->placement.position;
    else
        Vec4_SetZeroW1(out);
}

// The base position must come first, as it overwrites out; the offset is then added in place. For
// objects that aren't fighters both positions are the same.
void BtlCharApi_GetPos(i32 objectId, Vec4 *out)
{
    BtlCharApi_GetBasePos(objectId, out);
    if (const BtlChar *fighter = BtlChar_FindByObjId(objectId))
        Vec3_Add(out, out, &fighter->pose.offset);
}

void BtlCharApi_GetRot(i32 objectId, Vec4 *out)
{
    const BtlObj *object = BtlObj_Get(objectId);
    if (const BtlChar *fighter = BtlChar_FindByObjId(objectId))
        *out = fighter->pose.rotation;
    else
        *out = object ? object->placement.rotation : Vec4{};
}

void BtlCharApi_GetModelRot(i32 objectId, Vec4 *out)
{
    // Stays zero when there is neither a fighter nor a root node, which leaves the plain rotation
    // as the result.
    Vec4 added{};
    const BtlObj *object = BtlObj_Get(objectId);
    if (const BtlChar *fighter = BtlChar_FindByObjId(objectId))
        added = fighter->pose.rootRotation;
    else if (const BtlObjNode *root = object ? BtlObj_GetNode(object, 0) : nullptr)
        Quat_ToEuler(&added, &root->rotation);
    BtlCharApi_GetRot(objectId, out);
    Vec3_Add(out, out, &added);
    // The sum of two angles can leave the range that each of them kept, so it is wrapped again.
    BtlUtil_WrapAngles(out, out);
}

// A fighter answers with his heading, which is a separate field from the rotation that
// BtlCharApi_GetRot copies. Other objects have only their rotation about y.
Real BtlCharApi_GetYaw(i32 objectId)
{
    if (const BtlChar *fighter = BtlChar_FindByObjId(objectId))
        return fighter->pose.headingYaw;
    const BtlObj *object = BtlObj_Get(objectId);
    return object ? object->placement.rotation.y : 0.0_r;
}

// Nobody still gets out written, with an empty vector, so no old value survives the call.
void BtlCharApi_GetVelocity(i32 objectId, Vec4 *out)
{
    *out = BtlQuery_Object(objectId, &BtlPose::velocity);
}

void BtlCharApi_GetFrameMove(i32 objectId, Vec4 *out)
{
    *out = BtlQuery_Object(objectId, &BtlPose::frameMovement);
}

void BtlCharApi_GetDir(i32 objectId, Vec4 *out)
{
    *out = BtlQuery_Object(objectId, &BtlPose::direction);
}

Real BtlCharApi_GetSpeed(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlPose::forwardSpeed);
}

Real BtlCharApi_GetFallSpeed(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlPose::verticalSpeed);
}

Real BtlCharApi_GetGroundY(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlPose::groundHeight);
}

// Height grows towards smaller y, hence ground minus position: with the ground at 0 and the
// fighter at y -50 the answer is 50. It uses the shown position, offset included.
Real BtlCharApi_GetAltitude(i32 objectId)
{
    Vec4 position;
    BtlCharApi_GetPos(objectId, &position);
    return BtlCharApi_GetGroundY(objectId) - position.y;
}

Real BtlCharApi_GetCloseRange(i32 objectId)
{
    return BtlQuery_Object(objectId, BtlChar_GetSpacing, 0);
}

i32 BtlCharApi_IsOverRing(i32 objectId, i32 force)
{
    constexpr u32 kBit = 0x80;

    // The bit test binds tighter than the logical and, so the attributes are masked first and the
    // answer is 0 or 1. Without force, a stage that has no ring ends the test before the fighter
    // is looked up.
    return (force || BtlChar_IsRingStage()) && BtlQuery_Object(objectId, &BtlPose::groundAttributes) & kBit;
}

i32 BtlCharApi_IsBlockedByOpponent(i32 objectId)
{
    return BtlQuery_Object(objectId, BtlMove_IsBlockedByOpponent);
}

i32 BtlCharApi_IsLockedOn(i32 objectId)
{
    return testFlag(objectId, kFlagLockedOn);
}

i32 BtlCharApi_IsOnGround(i32 objectId)
{
    return testFlag(objectId, kFlagGrounded);
}

i32 BtlCharApi_IsInWater(i32 objectId)
{
    return testFlag(objectId, kFlagInWater);
}

i32 BtlCharApi_IsClose(i32 objectId)
{
    return testFlag(objectId, kFlagTargetClose);
}

i32 BtlCharApi_IsChargingKi(i32 objectId)
{
    return testFlag(objectId, kFlagCharging);
}

i32 BtlCharApi_IsMaxPowerStart(i32 objectId)
{
    return testFlag(objectId, kFlagMaxPowerStarted);
}

i32 BtlCharApi_IsChargingKiBlast(i32 objectId)
{
    return testFlag(objectId, kFlagChargesBlast);
}

i32 BtlCharApi_IsSkillApplied(i32 objectId)
{
    return testFlag(objectId, kFlagSkillApplied);
}

i32 BtlCharApi_IsRushConnected(i32 objectId)
{
    return testFlag(objectId, kFlagRushConnects);
}

i32 BtlCharApi_IsSightBlocked(i32 objectId)
{
    return testFlag(objectId, kFlagNoSight);
}

i32 BtlCharApi_IsModelNew(i32 objectId)
{
    return testFlag(objectId, kFlagModelReplaced);
}

i32 BtlCharApi_IsMotionNew(i32 objectId)
{
    return testFlag(objectId, kFlagAnimationStarted);
}

i32 BtlCharApi_IsBlowSpent(i32 objectId)
{
    return testFlag(objectId, kFlagWindowHit);
}

i32 BtlCharApi_HasGuarded(i32 objectId)
{
    return testFlag(objectId, kFlagGuarded);
}

i32 BtlCharApi_IsKiDraining(i32 objectId)
{
    return testFlag(objectId, kFlagKiDrains);
}

i32 BtlCharApi_IsQuickTechnique(i32 objectId)
{
    return testFlag(objectId, kFlagQuickTechnique);
}

i32 BtlCharApi_IsExhausted(i32 objectId)
{
    return testFlag(objectId, kFlagExhausted);
}

// Stops at the first fighter who passes. The manager may not exist yet, and then nobody passes.
// Only lambdas without captures fit the plain function pointer, and they must return exactly bool,
// hence the comparisons with 0 in the callers.
static bool anyFighter(bool (*test)(const BtlChar *))
{
    if (!gBtlChars)
        return false;
    for (i32 actor = 0; actor < gBtlChars->count; actor++)
        if (test(BtlChar_Get(actor)))
            return true;
    return false;
}

i32 BtlCharApi_AnyChanging()
{
    return anyFighter([](const BtlChar *fighter) { return BtlChar_TestFlag(fighter, kFlagChangesForm) != 0; });
}

static void holdFlag(i32 objectId, i32 flag)
{
    if (BtlChar *fighter = BtlChar_FindByObjId(objectId))
        BtlChar_SetHeldFlag(fighter, flag);
}

void BtlCharApi_SetBeamCharged(i32 objectId)
{
    holdFlag(objectId, kFlagBeamCharged);
}

void BtlCharApi_SetBeamFired(i32 objectId)
{
    holdFlag(objectId, kFlagBeamFired);
}

void BtlCharApi_SetSecondShotEnded(i32 objectId)
{
    holdFlag(objectId, kFlagSecondShotEnded);
}

void BtlCharApi_SetStruggling(i32 objectId)
{
    holdFlag(objectId, kFlagStruggles);
}

void BtlCharApi_SetClashLost(i32 objectId)
{
    holdFlag(objectId, kFlagLostClash);
}

i32 BtlCharApi_IsFrozen(i32 objectId)
{
    return BtlQuery_Object(objectId, BtlChar_IsFrozen);
}

i32 BtlCharApi_AnyFrozen()
{
    return anyFighter([](const BtlChar *fighter) { return BtlChar_IsFrozen(fighter) != 0; });
}

// There are two ways to a yes: the parameter flag, which counts only while the impact flag is
// clear, and his own flag. With the impact flag set, the parameter is ignored and his own flag
// alone decides.
i32 BtlCharApi_BreaksStageMoving(i32 objectId)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    if (!fighter)
        return 0;
    if (BtlParam_GetFlags(fighter) & BtlParamBlock::kBreaksStage && !BtlChar_TestFlag(fighter, kFlagImpactBreaksStage))
        return 1;
    return BtlChar_TestFlag(fighter, kFlagBreaksStage);
}

// Either kind of recovery cancels the impact. The last test has to be a positive one: for nobody
// all three flags read false, and the two negations alone would say yes.
i32 BtlCharApi_BreaksStageThrown(i32 objectId)
{
    return !testFlag(objectId, kFlagRecovers) && !testFlag(objectId, kFlagRecoversToTarget) &&
           testFlag(objectId, kFlagImpactBreaksStage);
}

i32 BtlCharApi_GetAction(i32 objectId)
{
    return BtlQuery_Object(objectId, BtlAct_GetCurrent);
}

i32 BtlCharApi_IsCircleDash(i32 objectId)
{
    return isInAction(objectId, kActionCircleDash, kActionCircleDash);
}

i32 BtlCharApi_IsInSkill(i32 objectId)
{
    return isInAction(objectId, kActionSkill, kActionLastSkill);
}

i32 BtlCharApi_IsSkillStart(i32 objectId)
{
    return BtlCharApi_IsInSkill(objectId) && testFlag(objectId, kFlagActionStarted);
}

i32 BtlCharApi_IsInBeamClash(i32 objectId)
{
    return isInAction(objectId, kActionStruggle, kActionLastTechnique);
}

// Two single ids are tested instead of one range, so that actions lying between them don't count.
i32 BtlCharApi_IsInBlowClash(i32 objectId)
{
    return isInAction(objectId, kActionClashBlows, kActionClashBlows) ||
           isInAction(objectId, kActionClashExchange, kActionClashExchange);
}

// Form changes are numbered before the member switches, and this range spans both.
// BtlCharApi_IsChangingForm ends just before kActionSwitchLeave, so a new action must be put on
// the right side of that id.
i32 BtlCharApi_IsChanging(i32 objectId)
{
    return isInAction(objectId, kActionTransform, kActionKoSwitchFlyIn);
}

i32 BtlCharApi_IsChangingForm(i32 objectId)
{
    return isInAction(objectId, kActionTransform, kActionSwitchLeave - 1);
}

// The first range ends right before kActionStruggle; the second, for victims, runs to the last
// action there is. An action appended to the end of the list would thus count as a victim's.
i32 BtlCharApi_IsInRushSequence(i32 objectId)
{
    return isInAction(objectId, kActionRushSequence, kActionStruggle - 1) ||
           isInAction(objectId, kActionRushSequenceVictim, kActions - 1);
}

i32 BtlCharApi_HasJustLostClash(i32 objectId)
{
    return testFlag(objectId, kFlagActionStarted) && isInAction(objectId, kActionClashLost, kActionClashLost);
}

i32 BtlCharApi_IsChangingBody(i32 objectId)
{
    return isInAction(objectId, kActionChangeBody, kActionChangeBody) || testFlag(objectId, kFlagSharedTables);
}

i32 BtlCharApi_IsInTechnique(i32 objectId)
{
    return BtlAct_IsTechniqueId(BtlCharApi_GetAction(objectId));
}

// A negative id means that there is no opponent to ask.
i32 BtlCharApi_IsPairInTechnique(i32 objectId)
{
    const i32 opponent = BtlCharApi_GetOpponentObjId(objectId);
    return BtlCharApi_IsInTechnique(objectId) || (opponent >= 0 && BtlCharApi_IsInTechnique(opponent));
}

// Compares the current action with the previous one, so going from one technique straight to
// another isn't an entry. No start flag is tested: the answer holds for as long as both actions
// stay recorded.
i32 BtlCharApi_EnteredTechnique(i32 objectId)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    return fighter && BtlAct_IsTechniqueId(BtlAct_GetCurrent(fighter)) &&
           !BtlAct_IsTechniqueId(BtlAct_GetPrev(fighter));
}

i32 BtlCharApi_GetActionFxKind(i32 objectId)
{
    const i32 action = BtlCharApi_GetAction(objectId);
    if (action == kActionFastAscend || action == kActionSwitchLeave)
        return 3;
    if (action == kActionFastDescend || action == kActionSlamThrow)
        return 4;
    if (action >= kActionRushSequence && action < kActionStruggle)
        return 5;
    // Any other action gives 1 for a fighter and 0 for nobody. A rush sequence's victim ends up
    // here too, as only the first rush range gives 5.
    return BtlCharApi_IsFighter(objectId);
}

i32 BtlCharApi_GetMotion(i32 objectId)
{
    return BtlQuery_Object(objectId, BtlAnim_GetId);
}

// The fighter is checked before the flags are read, since nobody's motion id would be 0 and the
// flags of motion 0 would be returned for him.
u32 BtlCharApi_GetMotionFlags(i32 objectId)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    return fighter ? BtlAnim_GetFlags(BtlAnim_GetId(fighter)) : 0;
}

i32 BtlCharApi_IsStaggering(i32 objectId)
{
    return (BtlCharApi_GetMotionFlags(objectId) & kMotionStagger) != 0;
}

i32 BtlCharApi_IsOnBack(i32 objectId)
{
    const u32 flags = BtlCharApi_GetMotionFlags(objectId);
    return flags & (kMotionDown | kMotionFalls) && !(flags & kMotionOnFace);
}

// The larger of the two charges counts, and the 0 in the list keeps negative levels from showing:
// -1 and 0.4 give 0.4, -1 and -1 give 0.
Real BtlCharApi_GetChargeRate(i32 objectId)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    return fighter ? std::max({fighter->chargeLevel, fighter->blastChargeLevel, 0.0_r}) : 0.0_r;
}

Real BtlCharApi_GetSequenceFrame(i32 objectId)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    if (!fighter)
        return 0.0_r;
    Real frames = BtlAnim_GetFrame(fighter);
    // In a rush sequence the motion's level serves as the index of the step. Elsewhere it stays 0,
    // so the loop adds nothing and the plain frame of the motion is returned.
    const i32 step = BtlCharApi_IsInRushSequence(objectId) ? BtlAct_GetMotionLevel(BtlAnim_GetId(fighter)) : 0;
    // Adds the steps already done, each with one frame more than its stored length. At frame 5 of
    // step 2, after steps stored as 10 and 20, the result is 5 + 11 + 21 = 37.
    for (i32 i = 0; i < step; i++)
        frames += fighter->rush.stepFrames[i] + 1.0_r;
    return frames;
}

i32 BtlCharApi_GetRushFinishPhase(i32 objectId)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    if (!fighter || !BtlCharApi_IsInRushSequence(objectId))
        return -1;
    const BtlRushState &rush = fighter->rush;
    const bool isAttacker = fighter->actor == rush.attacker;
    // The attacker's finish is the last of his steps, the victim's is stored on its own. A count
    // of 0 gives -1, which the next test treats as no finish.
    const i32 finish = isAttacker ? rush.stepCount - 1 : rush.lastStep;
    if (!(isAttacker ? rush.attackerChangesForm : rush.victimChangesForm) || finish < 0)
        return 0;
    // With 4 steps the attacker's finish is step 3: steps 0 to 2 answer 2, and step 3 answers 1.
    return BtlAct_GetMotionLevel(BtlAnim_GetId(fighter)) < finish ? 2 : 1;
}

Real BtlCharApi_GetTechniqueProgress(i32 objectId)
{
    // A motion that advances by no more than this is taken as standing. It would never arrive at
    // the event, and dividing by so small a step would give a huge number.
    constexpr Real kStands = 0.01_r;

    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    if (!fighter)
        return 0.0_r;
    // A count that is already known goes before the estimate from the motion; a negative one means
    // that there is none.
    if (fighter->framesToReach >= 0)
        return Real(fighter->framesToReach);
    const BtlObj *object = BtlChar_GetObj(fighter);
    const i32 next = BtlObjAnim_QueryEvent(object, BtlMotionEvent::kOpensHit, 0, kEventNextFrame);
    const BtlObjAnim &animation = object->animation;
    // Frames of the motion are turned into frames of play by its step: an event at 30, seen from
    // frame 12 at a step of 1.5, is 12 frames away.
    return next >= 0 && animation.step > kStands ? (Real(next) - animation.frame) / animation.step : -1.0_r;
}

Real BtlCharApi_GetTechCharge(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlChar::techCharge);
}

i32 BtlCharApi_GetTechCooldown(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlChar::techCooldown);
}

i32 BtlCharApi_GetStunTimer(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlChar::stunFrames);
}

// Both numbers are converted before the division, or 45 of 90 would be cut to 0 instead of giving
// 0.5. Values past either end are held at 0 or 1; most must not be 0.
static Real ratio(i32 value, i32 most)
{
    return std::clamp(Real(value) / Real(most), 0.0_r, 1.0_r);
}

Real BtlCharApi_GetBlindRatio(i32 objectId)
{
    return ratio(BtlQuery_Object(objectId, &BtlChar::skillHoldLevel), 90);
}

// A value of -30 passes and -29 doesn't. For nobody the field is read from an empty copy of the
// record, so no null check is needed.
i32 BtlCharApi_IsGuardRested(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlChar::defence).guard < -29;
}

// Exactly -30 stands for no recent try, and any other value counts as one. The fighter has to be
// checked here, as a plain 0 read for nobody would look like a try.
i32 BtlCharApi_HasTriedCounter(i32 objectId)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    return fighter && fighter->defence.counter != -30;
}

Real BtlCharApi_GetMgrTimerRatio()
{
    return gBtlChars ? ratio(gBtlChars->stageTimer, 90) : 0.0_r;
}

Real BtlCharApi_GetClashBias()
{
    return gBtlChars ? gBtlChars->clash.bias : 0.0_r;
}

i32 BtlCharApi_IsInputInjected(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlChar::aiDriven);
}

// Only stores the buttons and the stick. It doesn't touch aiDriven, the field that
// BtlCharApi_IsInputInjected reports.
void BtlCharApi_SetInjectedInput(i32 objectId, u32 buttons, Real x, Real y)
{
    BtlChar *fighter = BtlChar_FindByObjId(objectId);
    if (!fighter)
        return;
    fighter->injectedButtons = buttons;
    fighter->injectedX = x;
    fighter->injectedY = y;
}

u64 BtlCharApi_GetActionBits(i32 objectId)
{
    return BtlQuery_Object(objectId, &BtlChar::actionBits);
}

// The word is read in story mode only; in other modes the answer is 0 whatever the record holds.
i32 BtlCharApi_GetStoryWord(i32 objectId)
{
    return Battle_GetMode() == kModeStory ? BtlQuery_Object(objectId, &BtlChar::storyWord) : 0;
}
