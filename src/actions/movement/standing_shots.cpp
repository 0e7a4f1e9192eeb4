// Ki blasts of those who stand or hover: one after the other, a charged one, downwards, and ten at once.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/ki_blasts.h"
#include "actions/melee/attacks.h"
#include "actions/movement/moves.h"
#include "actions/movement/shooting.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/record.h"
#include "battle/fighter/voices.h"

// Ki blasts from the spot: single shots, a volley, one downwards and the two charged ones.
// Entering an action starts the motion, and the update phase advances it, faces the target and
// aims again in each frame. Single shots change hands through handToggle, which has to outlast the
// action, while the volley counts its shots in actionLocals[2]. The charged blasts leave their
// sequence to the BtlShoot functions, which must be given the same first motion in all three
// phases.
constexpr i32 kFiresRight = 113, kFiresLeft = 114; // motions
constexpr i32 kShotVoice = 12;

// False once the stance has taken over from the shot. shoot() and decideAfterShot() both split
// their work at this point.
static bool fires(const BtlChar *fighter)
{
    return fighter->animation == kFiresRight || fighter->animation == kFiresLeft;
}

static void showPitch(BtlChar *fighter)
{
    // The two forms for the pitch lie 2 and 4 after the shot: 115 and 117 for the right hand, 116
    // and 118 for the left.
    BtlAct_SetPitchMotion(fighter, fighter->animation + 2, fighter->animation + 4, 1);
}

namespace {

// Hands take turns.
i32 chooseHand(BtlChar *fighter)
{
    // The toggle counts only directly after another ki blast, so a new series starts with the
    // right hand. Three shots in a row give 113, 114, 113.
    const bool takesOther = BtlAct_GetPrev(fighter) == kActionKiBlast && fighter->handToggle;
    if (!takesOther) {
        fighter->handToggle = 1;
        return kFiresRight;
    }
    // With one hand the toggle stays set, and the series becomes 113, 114, 114.
    if (!BtlShoot_HasOneHand(fighter))
        fighter->handToggle = 0;
    return kFiresLeft;
}

void beginShot(BtlChar *fighter)
{
    BtlAnim_Play(fighter, chooseHand(fighter), 0.1_r);
    // Paid on entering; a shot that is broken off later gives nothing back here.
    BtlShoot_Pay(fighter, kKiBlast);
    BtlChar_PlayVoice(fighter, kShotVoice);
    BtlShoot_CountShots(fighter, BtlKiBlast_GetHitsOf(fighter, kKiBlast));
}

void shoot(BtlChar *fighter)
{
    if (fires(fighter)) {
        BtlAnim_AdvanceThen(fighter, 0, BtlActMove_GetStance(fighter), 0.2_r);
        showPitch(fighter);
    } else {
        BtlAnim_Advance(fighter, 1);
        // The stance is held until its cross-fade is over, and only then does he return to
        // neutral.
        if (!BtlChar_TestFlag(fighter, kFlagCrossFades))
            BtlAct_Request(fighter, kActionNeutral);
        BtlChar_SetFlag(fighter, kFlagBetweenBlows);
    }
    BtlShoot_Stand(fighter);
    BtlMove_ApplyGravity(fighter);
    BtlChar_SetFlag(fighter, kFlagCamNoDrift);
    BtlAct_Swim(fighter);
    BtlShoot_AimLevel(fighter, kChest);
}

void decideAfterShot(BtlChar *fighter)
{
    BtlDecide_Attack(fighter, kMayKiBlast | kMayChargedKiBlast);
    // In the stance he may also move, guard or chase, and what is queued follows at once. During
    // the shot itself a queued blast waits until the motion has ended.
    if (!fires(fighter))
        BtlDecide_Main(fighter, kMayJump | kMayDashFar | kMayAscend | kMayDescend | kMayCharge | kMayChase | kMayGuard);
    else if (!BtlChar_TestFlag(fighter, kFlagAnimationEnded))
        return;
    BtlDecide_Follow(fighter);
}

} // namespace

void BtlAct_KiBlastHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginShot(fighter);
    else if (phase == kActUpdate)
        shoot(fighter);
    else if (phase == kActDecide)
        decideAfterShot(fighter);
}

void BtlAct_ChargedKiBlastHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kMotion = 123;

    if (phase == kActEnter) {
        BtlShoot_BeginCharge(fighter, kMotion);
    } else if (phase == kActUpdate) {
        BtlShoot_PlayCharge(fighter, kMotion, kActionNeutral);
        BtlShoot_Stand(fighter);
        BtlMove_ApplyGravity(fighter);
        BtlChar_SetFlag(fighter, kFlagCamNoDrift);
        BtlAct_Swim(fighter);
        // Three motions begin at 123, so their forms for the pitch lie 3 and 6 further: 124 goes
        // with 127 and 130.
        BtlAct_SetPitchMotion(fighter, fighter->animation + 3, fighter->animation + 6, 1);
        // Aims from the node in fireNode, not from the chest as the single shot does.
        BtlShoot_AimLevel(fighter, fighter->fireNode);
    } else if (phase == kActDecide) {
        BtlShoot_DecideCharge(fighter, kMotion);
    }
}

// Asked anew in each update, so what counts is whether he flies when the motion ends, not when it
// began.
static i32 afterDownShot(const BtlChar *fighter)
{
    return BtlChar_TestFlag(fighter, kFlagFlying) ? kActionNeutral : kActionAirborne;
}

static void hangAndAim(BtlChar *fighter)
{
    BtlShoot_Stand(fighter);
    // Braking takes the place of gravity here, which keeps him from dropping while he shoots
    // downwards.
    BtlMove_BrakeVertical(fighter);
    BtlChar_SetFlag(fighter, kFlagCamNoDrift);
    BtlShoot_AimDown(fighter);
}

void BtlAct_DownKiBlastHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kMotion = 122;

    if (phase == kActEnter) {
        BtlAnim_Play(fighter, kMotion, kBlend);
        BtlShoot_Pay(fighter, kDownKiBlast);
        BtlChar_PlayVoice(fighter, kShotVoice);
        fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
        // Must come after BtlAnim_Play, since it goes by the motion now playing.
        BtlShoot_CountMotionsShots(fighter);
    } else if (phase == kActUpdate) {
        BtlAct_PlayThen(fighter, afterDownShot(fighter));
        hangAndAim(fighter);
    }
}

void BtlAct_DownChargedKiBlastHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kMotion = 141;

    if (phase == kActEnter) {
        BtlShoot_BeginCharge(fighter, kMotion);
    } else if (phase == kActUpdate) {
        BtlShoot_PlayCharge(fighter, kMotion, afterDownShot(fighter));
        hangAndAim(fighter);
    } else if (phase == kActDecide) {
        BtlShoot_DecideCharge(fighter, kMotion);
    }
}

namespace {

void beginVolley(BtlChar *fighter)
{
    constexpr i32 kShout = 20;

    BtlAct_LatchAttack(fighter);
    // Nothing is paid yet: fireVolley pays for the shots one by one, this first one included.
    BtlAnim_Play(fighter, kFiresRight, 0.1_r);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    BtlChar_PlayVoice(fighter, kShout);
    BtlAttack_ShowStart(fighter);
    BtlAttack_ShowCut(fighter);
}

i32 nextVolleyMotion(const BtlChar *fighter)
{
    // The test for one hand belongs to the condition as a whole, so such a fighter goes on with
    // the left after the first shot. Others alternate.
    return BtlShoot_HasOneHand(fighter) || fighter->animation == kFiresRight ? kFiresLeft : kFiresRight;
}

void fireVolley(BtlChar *fighter)
{
    constexpr i32 kMost = 10;

    i32 *shots = &fighter->actionLocals[2];
    // A motion is new for one frame, so each shot is counted and paid once. This has to be tested
    // before the motion is advanced below.
    if (BtlAnim_IsNew(fighter)) {
        ++*shots;
        BtlShoot_Pay(fighter, kKiBlastVolley);
    }
    BtlAnim_SetDuration(fighter, 0.1_r);
    if (!BtlAnim_Advance(fighter, 0))
        return;
    // The count already includes the shot that has just ended: after the ninth another is
    // requested, after the tenth he goes to neutral.
    if (*shots < kMost)
        BtlAnim_Request(fighter, nextVolleyMotion(fighter), 0.0_r);
    else
        BtlAct_Request(fighter, kActionNeutral);
}

} // namespace

void BtlAct_KiVolleyHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        beginVolley(fighter);
    } else if (phase == kActUpdate) {
        fireVolley(fighter);
        showPitch(fighter);
        BtlShoot_Stand(fighter);
        BtlMove_ApplyGravity(fighter);
        BtlShoot_AimLevel(fighter, kChest);
        BtlAttack_EndCutOnHit(fighter);
    }
}
