// The guard, high, middle or low, and the counter out of it.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/movement/moves.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/voices.h"

// Keeps up a guard at one of three heights, with the motion's number as the state. A blow moves
// from the held motion to the one behind it, from which he returns to the same height; a buckled
// guard plays a motion of its own and comes back to the middle. Flags on the fighter report what
// hit the guard, and they are read on entry as well as in each decision. The counter is a separate
// action that raises a stat level, adds ki and then leads into an attack or neutral.
static void raiseDust(BtlChar *fighter)
{
    if (BtlChar_TestFlag(fighter, kFlagGrounded) && fighter->pose.forwardSpeed > Unit_Speed(20.0_r))
        BtlChar_SetFxBit(fighter, kFxSteps);
}

namespace {

// Behind each of the first three stands the motion in which it takes a blow.
enum Motion { kMiddle = 239, kHigh = 241, kLow = 243, kCrushed = 245 };

i32 wantedGuard(BtlChar *fighter)
{
    // High wins if both are asked for; with neither, the guard is in the middle.
    if (BtlDecide_Asks(fighter, kAskGuardHigh))
        return kHigh;
    return BtlDecide_Asks(fighter, kAskGuardLow) ? kLow : kMiddle;
}

bool holds(const BtlChar *fighter)
{
    return fighter->animation == kMiddle || fighter->animation == kHigh || fighter->animation == kLow;
}

// The motion of the blow for which he guards, or -1.
i32 guardedBlow(const BtlChar *fighter)
{
    // Gives 242 for high, 244 for low and 240 for the middle.
    if (BtlChar_TestFlag(fighter, kFlagGuardedUpwards))
        return kHigh + 1;
    if (BtlChar_TestFlag(fighter, kFlagGuardedDownwards))
        return kLow + 1;
    return BtlChar_TestFlag(fighter, kFlagGuardedLevel) ? kMiddle + 1 : -1;
}

void begin(BtlChar *fighter)
{
    const i32 blow = guardedBlow(fighter);
    // The guard may begin with a blow already taken; its motion then starts without a blend.
    if (blow >= 0)
        BtlAnim_Play(fighter, blow, 0.0_r);
    else
        BtlAnim_Play(fighter, wantedGuard(fighter), kBlend);
    // No difference in yaw is larger than kPi, so this limit lets him face the target in one go.
    BtlMove_TurnYaw(fighter, kYawTarget, kPi);
}

void playMotion(BtlChar *fighter)
{
    constexpr i32 kCry = 27;

    // Held motions loop and return here, so the two flags below are set only while he takes a blow
    // or is crushed.
    if (holds(fighter)) {
        BtlAnim_AdvanceLoop(fighter, 0);
        return;
    }
    // Read before the advance, which may move on to the next motion. The crushed motion needs its
    // own case: 245 - 1 would be 244, the blow on the low guard, whereas 242 - 1 is rightly 241,
    // the high guard.
    const bool isCrushed = fighter->animation == kCrushed;
    BtlAnim_AdvanceThen(fighter, 0, isCrushed ? i32{kMiddle} : fighter->animation - 1, kBlend);
    BtlChar_SetFlags(fighter, {kFlagInCombo, kFlagGuarding});
    if (isCrushed && BtlAnim_IsNew(fighter))
        BtlChar_PlayVoice(fighter, kCry);
}

void guard(BtlChar *fighter)
{
    playMotion(fighter);
    BtlMove_Step(fighter, kYawKeep, kPitchLevel, kDirAhead, 0.0_r, kTenKmh);
    BtlActMove_Settle(fighter);
    BtlChar_SetFlags(fighter, {kFlagCamSteered, kFlagCamNoDrift, kFlagBobs});
    BtlChar_SetLookEnabled(fighter, 1);
    raiseDust(fighter);
    BtlActMove_FindGround(fighter);
}

void takeBlow(BtlChar *fighter)
{
    i32 motion = fighter->animation;
    // From the held 241 a blow leads to 242. A further blow during 242 asks for 242 again, and one
    // during the crushed motion leads to 240, the middle's.
    if (holds(fighter))
        motion++;
    else if (motion == kCrushed)
        motion = kMiddle + 1;
    BtlAnim_Request(fighter, motion, 0.0_r);
}

// Only a height that he has asked for in three frames changes the guard.
void changeHeight(BtlChar *fighter)
{
    // Counts decisions in a row whose wanted height differs from the one held. The test sees 0, 1
    // and then 2, so the third one changes the guard. Going from one other height to another does
    // not start the count again.
    i32 *frames = &fighter->actionLocals[2];
    if (!BtlDecide_Asks(fighter, kAskGuard))
        BtlAct_Request(fighter, kActionNeutral);
    const i32 wanted = wantedGuard(fighter);
    if (wanted == fighter->animation) {
        *frames = 0;
    } else if ((*frames)++ > 1) {
        BtlAnim_Request(fighter, wanted, kBlend);
        *frames = 0;
    }
}

void decide(BtlChar *fighter)
{
    // A blow goes before a buckled guard, and either one ends the decision, so nothing else is
    // looked at in that call.
    if (BtlChar_TestFlag(fighter, kFlagGuarded))
        return takeBlow(fighter);
    if (BtlChar_TestFlag(fighter, kFlagGuardBuckled))
        return BtlAnim_Request(fighter, kCrushed, 0.0_r);
    // During a blow or the crushed motion neither the height nor the letting go of the guard is
    // looked at here.
    if (holds(fighter))
        changeHeight(fighter);
    BtlDecide_Main(fighter, kMayDeflect);
    BtlDecide_Attack(fighter, kMayCounterStance);
    BtlDecide_Common(fighter, kMayCollapse | kMayTire);
    BtlDecide_Follow(fighter);
}

} // namespace

void BtlAct_GuardHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        begin(fighter);
    else if (phase == kActUpdate)
        guard(fighter);
    else if (phase == kActDecide)
        decide(fighter);
}

static void beginCounter(BtlChar *fighter)
{
    constexpr i32 kMotion = 236, kLevel = 2, kKi = 20000;

    BtlAnim_Play(fighter, kMotion, 0.0_r);
    // One level up for each counter, held within -20 to 80: at 80 it stays at 80.
    i32 *level = &BtlMember_GetActive(fighter)->statLevels[kLevel];
    *level = BtlUtil_Clamp(*level + 1, -20, 80);
    BtlMember_AddKi(fighter, kKi);
}

static void counter(BtlChar *fighter)
{
    if (BtlAnim_Advance(fighter, 0)) {
        const i32 count = BtlDecide_QueueAttack(fighter, BtlAct_GetEvasionAttack(fighter));
        // A count of 0 means that no evasion attack was queued, and neutral follows instead.
        BtlAct_Request(fighter, count ? BtlAct_GetQueued(fighter) : kActionNeutral);
    }
    BtlAct_Move(fighter, kYawKeep, kPitchLevel, kDirAhead, 0.0_r, kTenKmh);
    BtlChar_SetFlags(fighter, {kFlagCamSteered, kFlagCamNoDrift});
    raiseDust(fighter);
    BtlAct_Swim(fighter);
}

void BtlAct_GuardCounterHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginCounter(fighter);
    else if (phase == kActUpdate)
        counter(fighter);
}
