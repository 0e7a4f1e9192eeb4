// The strikes that end a rush, each with follow-ups of its own.
#include "actions/action.h"
#include "actions/attack_records.h"
#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/melee/charge.h"
#include "actions/melee/strikes.h"
#include "actions/units.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/vibration.h"
#include "battle/hits/responses.h"
#include "objects/nodes.h"
#include "objects/object.h"

#include <iterator>

namespace {

// The stages of a finisher are consecutive motions counted from firstMotion. followUps are offered
// in order, so the first has precedence; kNoAction marks an empty place.
struct Finisher {
    i32 firstMotion;
    i32 followUps[2] = {kNoAction, kNoAction}; // attacks, the first that he asks for
    bool needsFullCharge = false;              // to be followed
};

// From kActionRushFinish on.
constexpr Finisher kFinishers[] = {
    {65},
    {68, {kActionAfterFinishDown, kActionAfterFinishDownOther}},
    {71, {kActionAfterFinishPlain, kActionAfterFinishPlainOther}},
    {144, {kActionAfterFinishCharged, kActionAfterFinishChargedOther}, true},
    {144, {kActionAfterFinishLast, kNoAction}},
    {}, // kActionFollowStrike is none
    {86, {kActionVolleyDash, kActionAfterFinishOdd}},
    {89, {kActionVolleyDash, kActionAfterFinishEven}},
    {409},
};
// Nine rows mean that kActionRushFinishBurst must be eight past kActionRushFinish. The empty row
// for kActionFollowStrike keeps the later rows at their index. The check covers the number of
// rows, not their order.
static_assert(std::size(kFinishers) == kActionRushFinishBurst - kActionRushFinish + 1);

// The burst's row begins at 409, so these are its stages 2 and 3. The other finishers have no
// stage after the blow.
constexpr i32 kBurstBlow = 411, kBurstEnd = 412; // motions
constexpr Real kFullCharge = 0.99_r;

const Finisher &finisherOf(const BtlChar *fighter)
{
    return kFinishers[fighter->action - kActionRushFinish];
}

// Turns the motion into a stage shared by the finishers: motion 73 in the row that begins at 71 is
// stage 2. It holds only while one of the row's own motions plays.
i32 stageOf(const BtlChar *fighter)
{
    return fighter->animation - finisherOf(fighter).firstMotion;
}

bool bursts(const BtlChar *fighter)
{
    return fighter->action == kActionRushFinishBurst;
}

} // namespace

// Starts the burst blow as a sub-motion, then asks its hit event which nodes strike, and returns
// the node for the burst effect. The sub-motion has to be started first, since the event is read
// from the object's motion.
i32 BtlAct_StartBurstBlow(BtlChar *fighter)
{
    constexpr i32 kRightFoot = 45, kLeftFoot = 31, kBody = 21;

    BtlAnim_PlaySub(fighter, kBurstBlow);
    const BtlObj *object = BtlChar_GetObj(fighter);
    const auto nodes =
        static_cast<u32>(BtlObjAnim_QueryEvent(object, BtlMotionEvent::kOpensHit, 1, kEventFirstArgument));
    // Goes through the mask from the lowest bit and ends when the bit is shifted out to 0. The
    // first node with a side decides: with 0x28, bit 0x08 is looked at before 0x20. Nodes without
    // a side are passed over, and with none left the body is taken.
    for (u32 bit = 1; bit; bit <<= 1) {
        const i32 side = nodes & bit ? BtlObj_GetNodeSide(BtlObjAnim_MaskToNode(bit)) : kSideNone;
        if (side == kSideRight)
            return kRightFoot;
        if (side == kSideLeft)
            return kLeftFoot;
    }
    return kBody;
}

namespace {

void begin(BtlChar *fighter)
{
    // The flag is flipped, not set, so starting these two finishers again and again makes it
    // alternate.
    if (fighter->action == kActionRushFinishOdd || fighter->action == kActionRushFinishEven)
        BtlChar_ToggleHeldFlag(fighter, kFlagOtherFinisher);
    BtlAnim_Play(fighter, finisherOf(fighter).firstMotion, 0.1_r);
    BtlMove_BeginRiseToOpponent(fighter);
    BtlCharSnd_PlayCommon(fighter, kCommonCharge);
    if (bursts(fighter))
        fighter->effects.burstNode = BtlAct_StartBurstBlow(fighter);
}

// Runs through the stages before the blow. The stage was worked out before the advance, so in the
// frame that moves on to the next motion the old stage still applies.
void charge(BtlChar *fighter, i32 stage)
{
    BtlAct_SetChargeAnimStep(fighter);
    BtlAnim_AdvanceThen(fighter, 0, fighter->animation + 1, 0.0_r);
    if (stage != kStrikeHold)
        return;
    // The charge level follows the hold motion's progress, so letting go early leaves a low level
    // for the blow.
    BtlAct_SetChargeFromAnim(fighter);
    if (bursts(fighter) && BtlAnim_IsNew(fighter))
        BtlChar_SetFxBit(fighter, kFxRushBurst);
}

void playBlow(BtlChar *fighter)
{
    if (BtlAnim_IsNew(fighter)) {
        BtlAct_PlayPickedVoice(fighter);
        fighter->pose.forwardSpeed = BtlAtk_GetLaunchSpeed(fighter);
        if (fighter->chargeLevel > kFullCharge)
            BtlStrike_Shake(fighter);
    }
    BtlAct_PlayThen(fighter, kActionNeutral);
}

// Unlike playBlow, this hands the launch speed to the course in every frame, so the burst keeps
// driving him on until kBurstEnd.
void playBurst(BtlChar *fighter, BtlStrikeCourse *course)
{
    if (BtlAnim_IsNew(fighter)) {
        BtlAct_PlayPickedVoice(fighter);
        BtlChar_SetFxBit(fighter, kFxRushBurstExplodes);
    }
    BtlChar_Vibrate(fighter, 1.0_r, 0.1_r);
    BtlAnim_AdvanceThen(fighter, 0, kBurstEnd, 0.0_r);
    course->speed = BtlAtk_GetLaunchSpeed(fighter);
    if (BtlChar_TestFlag(fighter, kFlagTargetClose))
        BtlChar_SetFlag(fighter, kFlagCamFixed);
}

void endBurst(BtlChar *fighter)
{
    if (BtlAnim_IsNew(fighter))
        BtlChar_SetFxBit(fighter, kFxRushBurstEnd);
    BtlAnim_SetDuration(fighter, 0.5_r);
    BtlAct_PlayThen(fighter, kActionNeutral);
}

// Fills in a course that BtlStrike_Move carries out at the end, so the helpers that change it must
// run before that call.
void update(BtlChar *fighter)
{
    BtlStrikeCourse course = {.direction = kDirAhead};
    const i32 stage = stageOf(fighter);
    // Tested ahead of the stages: this motion comes after the blow, and the last branch would
    // treat it as a charge and advance it to the motion behind it.
    if (fighter->animation == kBurstEnd) {
        endBurst(fighter);
    } else if (stage == kStrikeBlow) {
        if (bursts(fighter))
            playBurst(fighter, &course);
        else
            playBlow(fighter);
        BtlStrike_FaceStopper(fighter, &course);
    } else {
        BtlStrike_FollowRise(fighter, &course);
        charge(fighter, stage);
    }
    BtlStrike_Move(fighter, course);
}

// The dash is meant for a target seen in kActionLaunched. It is noted as possible then, but queued
// just when he asks to pursue.
void offerRushDash(BtlChar *fighter)
{
    constexpr Real kAfterHit = 20.0_r; // frames

    if (BtlOpp_GetSeenAction(fighter) != kActionLaunched)
        return;
    BtlColl_AddActionBit(fighter, kActionRushDash);
    if (!BtlDecide_Asks(fighter, kAskPursue))
        return;
    const i32 hit = BtlObjAnim_QueryEvent(BtlChar_GetObj(fighter), BtlMotionEvent::kOpensHit, 0, kEventFirstFrame);
    // The cancel point is a share of the motion, 20 frames after the hit opens. A hit at 10 in a
    // motion of 60 gives 30 / 60 = 0.5; in a motion of 30 it would be 1.0 and is held to 0.8.
    const Real cancelAt = (Real(hit) + kAfterHit) / BtlAnim_GetLength(fighter);
    fighter->actionReals[kCancelAt] = BtlUtil_ClampF(cancelAt, 0.2_r, 0.8_r);
    BtlAct_SetQueue(fighter, 0, kActionRushDash);
}

void offerAttacks(BtlChar *fighter)
{
    const Finisher &finisher = finisherOf(fighter);
    const bool mayFollow = !finisher.needsFullCharge || fighter->chargeLevel > kFullCharge;
    // Stops at the first attack that is taken. Without the full charge a row that needs it offers
    // none, but the general attacks below stay open.
    for (const i32 attack : finisher.followUps)
        if (mayFollow && attack != kNoAction && BtlStrike_OfferAttack(fighter, attack, 0.4_r))
            break;
    // Comes after the follow-ups, so a rush or smash chosen here moves the cancel point to 0.6.
    if (BtlDecide_Attack(fighter, kMayRush | kMaySmash))
        fighter->actionReals[kCancelAt] = 0.6_r;
}

void offerAfterBurst(BtlChar *fighter)
{
    constexpr i32 kRecord = 134;

    // Below ten degrees the launch counts as flat: 5 leads to the flat strike, 10 and more to the
    // steep one.
    const bool isFlat = BtlAtk_GetLaunchPitchOf(fighter, kRecord) < Unit_Radians(10.0_r);
    BtlStrike_OfferAttack(fighter, isFlat ? kActionFlatStrike : kActionSteepStrike, 0.9_r);
    if (BtlOpp_GetSeenAction(fighter) != kActionBlowAway && BtlDecide_Attack(fighter, kMayRush | kMaySmash))
        fighter->actionReals[kCancelAt] = 0.6_r;
}

void decide(BtlChar *fighter)
{
    const i32 stage = stageOf(fighter);
    // Letting go during the hold asks for the blow at once instead of waiting for the hold motion
    // to end.
    if (stage == kStrikeHold && BtlDecide_Asks(fighter, kAskReleaseFinish))
        BtlAnim_Request(fighter, fighter->animation + 1, 0.0_r);
    // Nothing can follow during the burst's blow; its follow-ups wait for kBurstEnd.
    if (stage < kStrikeBlow || fighter->animation == kBurstBlow)
        return;
    if (BtlStrike_HasHit(fighter)) {
        if (fighter->animation == kBurstEnd)
            offerAfterBurst(fighter);
        else if (fighter->action == kActionRushFinish)
            offerRushDash(fighter);
        else
            offerAttacks(fighter);
        BtlStrike_Cancel(fighter);
    }
    // Stands outside the hit test, so a guard crush can cancel the finisher even when
    // BtlStrike_HasHit is false.
    BtlAct_CancelOnGuardCrush(fighter, 0.6_r);
}

} // namespace

void BtlAct_RushFinishHandler(BtlChar *fighter, BtlActPhase phase)
{
    switch (phase) {
    case kActEnter:
        begin(fighter);
        break;
    case kActUpdate:
        update(fighter);
        break;
    case kActDecide:
        decide(fighter);
        break;
    case kActLeave:
        // The action can be left before endBurst has run, for example when he is hit. The effect
        // is therefore ended here as well.
        if (bursts(fighter))
            BtlChar_SetFxBit(fighter, kFxRushBurstEnd);
        break;
    }
}
