/*
 * Gives the handlers of fighters who were hit their shared steps: choosing a motion, letting
 * button presses speed it up, and telling when they may act again. What must last between frames
 * lies in the fighter or in a variable that the caller passes and keeps, such as rate or frames.
 * BtlReact_Mash counts mashOut down and BtlReact_MayGetUp reads it.
 */
#include "actions/melee/reactions.h"

#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/melee/strikes.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/setup.h"
#include "sys/math/vector.h"

i32 BtlReact_NextVariant(BtlChar *fighter, i32 variants)
{
    if (variants < 2)
        return 0;
    // The counter steps before it is used: with 3 variants and 0 stored, the answers run 1, 2, 0.
    // Fewer than two variants leave it untouched.
    return fighter->reactVariant = (fighter->reactVariant + 1) % variants;
}

void BtlReact_SetFlags(BtlChar *fighter)
{
    BtlStrike_EndFrame(fighter);
    BtlChar_SetFlags(fighter, {kFlagInCombo, kFlagHurtLook});
}

i32 BtlReact_PickDownAnim(const BtlChar *fighter)
{
    constexpr i32 kInWater = 216, kLies = 214, kSlides = 211;

    // Who hangs on an edge falls ever faster, but doesn't move.
    const BtlPose &pose = fighter->pose;
    const Vec4 &movement = BtlChar_TestFlag(fighter, kFlagGrounded) ? pose.velocity : pose.frameMovement;
    const bool isSlow = Vec3_Length(&movement) <= Unit_Speed(30.0_r);
    const i32 motion = BtlChar_TestFlag(fighter, kFlagInWater) ? kInWater : isSlow ? kLies : kSlides;
    // The constants are the air motions, and the number below each is its counterpart: a slow
    // fighter out of the water gets 214 or 213. Water outranks speed.
    return BtlAct_IsAirMotion(fighter, 0) ? motion : motion - 1;
}

void BtlReact_UpdateMashRate(BtlChar *fighter, Real *rate, bool isWeighted)
{
    constexpr Real kCalmsDown = Real::fromBits(0x3E088888); // 4 / 30

    Real gain = 1.0_r;
    // After a fifth of the motion a strong reaction makes presses count less: strength 0.8 gives
    // 0.5 + 0.5 * 0.2 = 0.6.
    if (isWeighted && BtlAnim_GetProgress(fighter) > 0.2_r)
        gain = 0.5_r + 0.5_r * (1.0_r - fighter->reactStrength);
    if (BtlChar_IsFree(fighter)) {
        BtlChar_SetFlag(fighter, kFlagMashPrompt);
        if (BtlInput_IsPressed(fighter, kFaceButtons))
            *rate += gain;
    }
    *rate = BtlUtil_ClampF(*rate, 1.0_r, 4.0_r);
    // The step is set before the rate calms down, so a press counts in full this frame. Afterwards
    // the rate heads for 2.0, or for 1.0 if the gain is 0.5.
    BtlAnim_SetStep(fighter, *rate);
    *rate = BtlUtil_ApproachF(*rate, 2.0_r * gain, kCalmsDown);
}

static bool awaitsMember(const BtlChar *fighter)
{
    const bool mayChange = Battle_GetMode() != kModeStory || BtlChar_TestFlag(fighter, kFlagChangeAfterKo);
    return mayChange && BtlChar_TestFlag(fighter, kFlagFight) && BtlChar_IsDead(fighter) &&
           !BtlChar_TestFlag(fighter, kFlagTargetInTechnique) && BtlMember_CountAlive(fighter) > 0;
}

i32 BtlReact_TickMemberChange(const BtlChar *fighter, i32 *frames)
{
    constexpr i32 kFrames = 30;

    if (!awaitsMember(fighter))
        return 0;
    // Without a counter the answer is yes at once. With one that starts at 0, the first 30 calls
    // say no and the 31st yes, because the old count is compared.
    return !frames || (*frames)++ >= kFrames;
}

void BtlReact_Decide(BtlChar *fighter, u32 allowed)
{
    if (BtlDecide_Main(fighter, allowed))
        BtlAct_Request(fighter, BtlAct_GetQueued(fighter));
}

i32 BtlReact_GetFlightDirection(const BtlChar *fighter)
{
    return BtlAct_IsAirMotion(fighter, 0) ? kDirAheadPitched : kDirBackPitched;
}

bool BtlReact_MayRecover(const BtlChar *fighter)
{
    return BtlChar_IsFree(fighter) && !BtlChar_TestFlag(fighter, kFlagNoGetUp);
}

bool BtlReact_WantsToRecover(const BtlChar *fighter)
{
    return BtlReact_MayRecover(fighter) && BtlInput_IsHeld(fighter, kDirections);
}

i32 BtlReact_FreeOr(const BtlChar *fighter, i32 action, i32 otherwise)
{
    return BtlChar_IsFree(fighter) ? action : otherwise;
}

bool BtlReact_CameFromThrow(const BtlChar *fighter)
{
    const i32 before = BtlAct_GetPrev(fighter);
    return before == kActionThrown || before == kActionStandingThrown;
}

bool BtlReact_IsWeak(const BtlChar *fighter)
{
    return BtlMember_GetActiveGauge(fighter)->dangerShown;
}

bool BtlReact_MayGetUp(const BtlChar *fighter)
{
    return !BtlReact_IsWeak(fighter) || fighter->mashOut <= 0;
}

void BtlReact_Mash(BtlChar *fighter)
{
    BtlChar_SetFlag(fighter, kFlagMashPrompt);
    if (BtlInput_IsPressed(fighter, kFaceButtons))
        fighter->mashOut--;
}
