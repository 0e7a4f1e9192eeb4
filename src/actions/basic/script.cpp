// What the story's script makes a fighter do: any motion, and a dash.
#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/movement/dashes.h"
#include "actions/parameters.h"
#include "actions/units.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/voices.h"
#include "battle/sound_requests.h"
#include "objects/object.h"

namespace {

// Carries out orders that the script leaves in the fighter's fields and flags. For a motion, entry
// takes its number and start frame, each update keeps him in place and shows the effects whose
// flags are up, and the decision restarts or ends it. Leaving settles him on the ground or in
// flight, unless another script motion follows. The dash runs through start, flight and end, and
// its update hands back the lean that the handler applies.
constexpr Real kNearGround = 5.0_r;

void beginMotion(BtlChar *fighter)
{
    BtlAnim_Play(fighter, fighter->scriptMotion, 0.0_r);
    // Only a script motion straight after another starts at the script's own frame. This stands
    // after the call that starts the motion, so that the frame is set on the new one.
    if (fighter->prevAction == kActionScriptMotion)
        BtlChar_GetObj(fighter)->animation.frame = Real(fighter->scriptMotionFrame);
    fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
    BtlChar_SetFlag(fighter, kFlagRestartsBob);
    BtlAct_EndKiDrain(fighter);
    BtlChar_ClearFlag(fighter, kFlagExhausted);
    fighter->stunFrames = 0;
    // Marks the order as taken. Left up, it would make decideAfterMotion ask for the motion again
    // at every decision.
    BtlChar_ClearFlag(fighter, kFlagScriptMotion);
}

void playMotion(BtlChar *fighter)
{
    enum { kOnce, kLoop };

    // With any other mode the motion is not advanced and stands at its frame.
    if (fighter->scriptLoopMode == kLoop)
        BtlAnim_AdvanceLoop(fighter, 0);
    else if (fighter->scriptLoopMode == kOnce)
        BtlAnim_Advance(fighter, 0);
}

void showScriptEffects(BtlChar *fighter)
{
    // The script's flags stay up until they are cleared, so each update turns them into effects
    // again.
    if (BtlChar_TestFlag(fighter, kFlagAuraOn))
        BtlChar_SetFxBit(fighter, kFxAura);
    if (BtlChar_TestFlag(fighter, kFlagAuraOff))
        BtlChar_SetFxBit(fighter, kFxAuraEnd);
    if (BtlChar_TestFlag(fighter, kFlagScriptHidden))
        BtlChar_SetFlag(fighter, kFlagHidden);
    if (BtlChar_TestFlag(fighter, kFlagChargeEffect)) {
        BtlChar_SetFxBit(fighter, kFxCharge);
        BtlCharSnd_PlayCommon(fighter, BtlParam_GetChargeLoopSound(fighter));
    }
    if (BtlChar_TestFlag(fighter, kFlagChargeBurst)) {
        // Clearing both flags makes the burst show once and ends the charging effect with it. The
        // range rests on the order in which the flags are declared.
        BtlChar_ClearFlagRange(fighter, kFlagChargeEffect, kFlagChargeBurst);
        BtlChar_SetFxBit(fighter, kFxCharge);
        BtlChar_SetFxBit(fighter, kFxChargeBurst);
        BtlCharSnd_PlayCommon(fighter, BtlParam_GetMaxPowerSound(fighter));
    }
    BtlChar_SetFxBit(fighter, BtlAct_GetHeight(fighter) > kNearGround ? kFxCharacter : kFxCharacterEnd);
}

void updateMotion(BtlChar *fighter)
{
    constexpr i32 kPoseFrames = 3;

    playMotion(fighter);
    // Zeroed on every update, so no speed carries him away during the motion.
    fighter->pose.velocity = {};
    fighter->holdForced = 1;
    BtlChar_SetFlags(fighter, {kFlagPlaced, kFlagChangesForm});
    BtlAct_IgnoreHits(fighter);
    showScriptEffects(fighter);
    // Put back to 3 on each update, so it cannot run out while the motion lasts.
    fighter->storyTimer = kPoseFrames;
}

void decideAfterMotion(BtlChar *fighter)
{
    // If both flags are up, both requests are made, and the one for the stop comes second.
    if (BtlChar_TestFlag(fighter, kFlagScriptMotion))
        BtlAct_Request(fighter, kActionScriptMotion);
    if (!BtlChar_TestFlag(fighter, kFlagStopScriptMotion))
        return;
    // The motion's own flags tell whether it leaves him lying down; if so, he stays down instead
    // of standing in neutral.
    const bool lies = BtlAnim_GetFlags(fighter->scriptMotion) & kMotionDown;
    BtlAct_Request(fighter, lies ? kActionLieDown : kActionNeutral);
    if (BtlAct_CheckStoryForced(fighter))
        BtlDecide_Follow(fighter);
}

void endMotion(BtlChar *fighter)
{
    // Between two script motions nothing is settled: his place and the effects' flags carry over,
    // and only the last motion of a row cleans up.
    if (fighter->requestedAction == kActionScriptMotion)
        return;
    // Below 5.0 he is put exactly on the ground; from 5.0 on he is left in the air, flying.
    // Without this he could start the next action slightly above the ground.
    if (BtlAct_GetHeight(fighter) < kNearGround) {
        BtlChar_SetHeldFlag(fighter, kFlagGrounded);
        fighter->pose.position.y = BtlAct_GetGroundY(fighter);
        BtlChar_ClearFlag(fighter, kFlagFlying);
    } else {
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
    }
    BtlChar_ClearFlagRange(fighter, kFlagAuraOn, kFlagChargeBurst);
    BtlChar_SetFlag(fighter, kFlagNoCrossFade);
}

} // namespace

void BtlAct_ScriptMotionHandler(BtlChar *fighter, BtlActPhase phase)
{
    switch (phase) {
    case kActEnter:
        return beginMotion(fighter);
    case kActUpdate:
        return updateMotion(fighter);
    case kActDecide:
        return decideAfterMotion(fighter);
    case kActLeave:
        return endMotion(fighter);
    }
}

namespace {

// Steers at the target in yaw and pitch with the homing dash's full speed at once. Used by the
// flight and by any motion outside the three known ones.
void fly(BtlChar *fighter)
{
    BtlAct_Move(fighter, kYawTarget, kPitchTarget, kDirAheadPitched,
                BtlMoveParam_GetSpeed(fighter, BtlMoveParams::kSpeedHomingDash), kAtOnce);
    BtlDash_Ram(fighter);
    BtlChar_SetFxBit(fighter, kFxBlurRises);
    BtlChar_SetFxBit(fighter, kFxCharacter);
}

// Returns how far he leans into the dash.
Real updateDash(BtlChar *fighter)
{
    constexpr i32 kLongest = 150; // frames

    switch (fighter->animation) {
    case kDashStarts:
        BtlAnim_AdvanceThen(fighter, 0, kDashFlies, 0.2_r);
        BtlAct_Move(fighter, kYawTarget, kPitchKeep, kDirKeep, 0.0_r, kTenKmh);
        // The lean grows from 0 to 1 during the start, stays at 1 in flight and falls back during
        // the end, so the motions join without a jerk. A quarter into the start it is 0.25, a
        // quarter into the end 0.75.
        return BtlAnim_GetProgress(fighter);
    case kDashFlies:
        BtlAnim_AdvanceLoop(fighter, 0);
        // The sound and the take-off belong to the first update of the flight; the loop must not
        // repeat them.
        if (BtlAnim_IsNew(fighter)) {
            BtlCharSnd_PlayCommon(fighter, BtlParam_GetDashSound(fighter));
            BtlDash_TakeOff(fighter);
        }
        fly(fighter);
        // Nothing else in this switch ends the flight, so without the limit he could push on
        // against an obstacle.
        if (fighter->actionFrame > kLongest) // something stands between them
            BtlAnim_Request(fighter, kDashEnds, 0.2_r);
        return 1.0_r;
    case kDashEnds:
        if (BtlAnim_Advance(fighter, 0)) {
            BtlAct_Request(fighter, kActionNeutral);
            fighter->pose.forwardSpeed = 0.0_r;
        }
        BtlAct_Brake(fighter);
        return 1.0_r - BtlAnim_GetProgress(fighter);
    }
    // Reached only with a motion that is none of the three: he flies on without a lean.
    fly(fighter);
    return 0.0_r;
}

} // namespace

void BtlAct_ScriptDashHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kShout = 36;

    if (phase == kActEnter) {
        BtlAnim_Play(fighter, kDashStarts, kBlend);
        BtlChar_PlayVoice(fighter, kShout);
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
    } else if (phase == kActUpdate) {
        const Real lean = updateDash(fighter);
        // The lean is a share of his heading's pitch: with a pitch of 0.4 and a lean of 0.5, he
        // tilts by 0.2. Level flight gives none.
        BtlMove_SetLeanX(fighter, lean * fighter->pose.headingPitch);
        BtlAct_IgnoreHits(fighter);
        // The handler also serves actions other than kActionScriptDash, and this flag is all that
        // differs for them here.
        BtlChar_SetFlag(fighter, fighter->action == kActionScriptDash ? kFlagBlowClashes : kFlagVanishClashes);
    }
}
