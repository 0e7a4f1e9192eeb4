// Attacks that run into their target: the touch is the hit.
#include "actions/handlers.h"
#include "actions/melee/attacks.h"
#include "actions/melee/strikes.h"
#include "actions/parameters.h"
#include "actions/units.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"

namespace {

// The dash with one touch uses only the first of these; the other two belong to countTouch.
constexpr i32 kDashFrames = 2, kRearmFrames = 3, kTouches = 4; // words of the action's work

// What playing the motion decides about the movement of the same update. The defaults brake him
// towards 0 without a lean, so returning {} means slowing down.
struct Course {
    Real speed = 0.0_r, acceleration = kTenKmh;
    Real lean = 0.0_r; // 0 to 1
};

void beginDash(BtlChar *fighter, i32 motion, Real blend)
{
    BtlAct_LatchAttack(fighter);
    BtlAnim_Play(fighter, motion, blend);
    BtlAct_PlayPickedVoice(fighter);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    BtlAttack_ShowStart(fighter);
    // Unlike an ordinary attack, a dash shows its cut without asking whether the opponent attacked
    // later.
    BtlAttack_ShowCut(fighter);
}

Course runAtTarget(BtlChar *fighter)
{
    BtlAnim_AdvanceLoop(fighter, 0);
    BtlChar_SetFxBit(fighter, kFxBlurRises);
    return {fighter->attack.approach, kAtOnce, 1.0_r};
}

Course stopRunning(BtlChar *fighter)
{
    // The stop gets a fixed length, and the lean fades with it: at progress 0.25 it is still 0.75,
    // at the end 0.
    BtlAnim_SetDuration(fighter, 0.3_r);
    if (BtlAnim_Advance(fighter, 0))
        BtlAct_RequestAttackEnd(fighter, &fighter->attack);
    return {.lean = 1.0_r - BtlAnim_GetProgress(fighter)};
}

void showDash(BtlChar *fighter, Real lean)
{
    BtlChar_SetFlags(fighter, {kFlagRunsThrough, kFlagCamNoDrift});
    BtlMove_SetLeanX(fighter, lean);
    BtlAttack_EndCutOnHit(fighter);
}

// One touch.

constexpr i32 kRuns = 407, kStops = 408;

Course playDash(BtlChar *fighter)
{
    if (fighter->animation == kRuns)
        return runAtTarget(fighter);
    if (fighter->animation != kStops)
        return {};
    BtlChar_SetFlag(fighter, kFlagPlaced);
    return stopRunning(fighter);
}

void updateDash(BtlChar *fighter)
{
    const Course course = playDash(fighter);
    BtlAct_Move(fighter, kYawKeep, kPitchKeep, kDirAheadPitched, course.speed, course.acceleration);
    const Real pitch = fighter->pose.headingPitch, most = kPi / 4.0_r;
    // He leans towards the target but at most 45 degrees away from his heading. With a heading of
    // 10 degrees and a target at 70, he leans 55, and less as the stop fades it.
    showDash(fighter, course.lean * BtlUtil_ClampF(BtlOpp_GetPitchAdjusted(fighter), pitch - most, pitch + most));
    BtlChar_SetFlag(fighter, kFlagWidensTargetView);
    BtlChar_SetFxBit(fighter, kFxCharacter);
}

// Ends the run at the first touch or when it lasts too long; follow-ups are decided in the stop
// motion alone.
void decideInDash(BtlChar *fighter)
{
    constexpr i32 kLongest = 20;

    if (fighter->animation == kStops)
        return BtlAct_DecideAttackFollow(fighter, &fighter->attack);
    if (fighter->animation != kRuns)
        return;
    // A blocked blow has touched him too and must end the run just like a hit.
    const bool touched = BtlStrike_HasHit(fighter) || BtlChar_TestFlag(fighter, kFlagAttackBlocked);
    // The count is compared before it rises, so without a touch the 21st call in the run ends it.
    if (fighter->actionLocals[kDashFrames]++ != kLongest && !touched)
        return;
    // After a touch he stands at once. Without one he keeps half of his speed, which the stop
    // motion then brakes away.
    fighter->pose.forwardSpeed = touched ? 0.0_r : fighter->pose.forwardSpeed * 0.5_r;
    BtlAnim_Request(fighter, kStops, 0.0_r);
    BtlChar_ClearFlag(fighter, kFlagTouches);
}

} // namespace

void BtlAct_AttackDashHandler(BtlChar *fighter, BtlActPhase phase)
{
    switch (phase) {
    case kActEnter:
        beginDash(fighter, kRuns, 0.0_r);
        // Here the touch counts from the first frame. The volley waits with this until its run
        // begins.
        BtlChar_SetHeldFlag(fighter, kFlagTouches);
        BtlCharSnd_PlayCommon(fighter, BtlParam_GetDashSound(fighter));
        break;
    case kActUpdate:
        updateDash(fighter);
        break;
    case kActDecide:
        decideInDash(fighter);
        break;
    case kActLeave:
        // A hit from the opponent can end the action in the middle of the run, and the held flag
        // must not outlast it.
        BtlChar_ClearFlag(fighter, kFlagTouches);
        break;
    }
}

// Up to four touches.
namespace {

constexpr i32 kVolleyStarts = 45, kVolleyRuns = 25, kVolleyStops = 26;

// Goes from the start motion through the run to the stop. The sound and the touch flag belong to
// the first frame of the run, so the start motion cannot touch.
Course playVolley(BtlChar *fighter)
{
    switch (fighter->animation) {
    case kVolleyStarts:
        BtlAnim_AdvanceThen(fighter, 0, kVolleyRuns, 0.1_r);
        return {};
    case kVolleyRuns:
        if (BtlAnim_IsNew(fighter)) {
            BtlCharSnd_PlayCommon(fighter, BtlParam_GetDashSound(fighter));
            BtlChar_SetHeldFlag(fighter, kFlagTouches);
        }
        BtlChar_SetFxBit(fighter, kFxPowerUp);
        return runAtTarget(fighter);
    case kVolleyStops:
        // decideInVolley can raise the flag again in the very frame in which it requests this
        // motion, so it is cleared here too.
        BtlChar_ClearFlag(fighter, kFlagTouches);
        if (BtlMove_IsBlockedByOpponent(fighter))
            BtlStrike_Stop(fighter);
        return stopRunning(fighter);
    default:
        return {};
    }
}

// He goes on through the target and touches him again a moment later. Returns 1 after the last touch.
bool countTouch(BtlChar *fighter)
{
    constexpr i32 kPause = 2, kMost = 4;

    i32 *pause = &fighter->actionLocals[kRearmFrames];
    if (BtlChar_TestFlag(fighter, kFlagTouches))
        return false;
    // The flag being down with no pause running means that a touch was just used. It is counted
    // and a pause of 2 begins: the next call leaves 1, the one after reaches 0 and raises the flag
    // again. The fourth touch ends the volley without waiting for that.
    if (*pause == 0) {
        *pause = kPause;
        return ++fighter->actionLocals[kTouches] == kMost;
    }
    if (--*pause == 0)
        BtlChar_SetHeldFlag(fighter, kFlagTouches);
    return false;
}

void decideInVolley(BtlChar *fighter)
{
    constexpr i32 kLongest = 23;

    if (fighter->animation == kVolleyStops)
        return BtlAct_DecideAttackFollow(fighter, &fighter->attack);
    if (fighter->animation != kVolleyRuns)
        return;
    // Both counters are stepped before the test. Inside the condition, a true first part would
    // skip the second count.
    const bool isDone = countTouch(fighter);
    const bool isLong = fighter->actionLocals[kDashFrames]++ == kLongest;
    if (isDone || isLong || BtlChar_TestFlag(fighter, kFlagAttackMissed))
        BtlAnim_Request(fighter, kVolleyStops, kBlend);
}

} // namespace

void BtlAct_AttackVolleyDashHandler(BtlChar *fighter, BtlActPhase phase)
{
    switch (phase) {
    case kActEnter:
        beginDash(fighter, kVolleyStarts, kBlend);
        BtlStrike_Shake(fighter);
        break;
    case kActUpdate: {
        const Course course = playVolley(fighter);
        // The volley keeps turning to the target, while the dash with one touch holds the heading
        // that it began with.
        BtlAct_Move(fighter, kYawTarget, kPitchTarget, kDirAheadPitched, course.speed, course.acceleration);
        showDash(fighter, course.lean * fighter->pose.headingPitch);
        break;
    }
    case kActDecide:
        decideInVolley(fighter);
        break;
    case kActLeave:
        BtlChar_ClearFlag(fighter, kFlagTouches);
        break;
    }
}
