// A burst that costs health and throws off whoever is near, and a taunt that takes the target's ki.
#include "actions/action.h"
#include "actions/handlers.h"
#include "actions/movement/moves.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/vibration.h"
#include "battle/fighter/voices.h"

#include <algorithm>

namespace {

// Holds two actions that pay and gain at different moments. The burst takes its price in health on
// entry and keeps its reach up for the first half of the motion. The taunt counts itself on entry
// but pays out only when its motion has ended, so one that is broken off brings nothing and still
// lowers the yield of the next.
void beginBurst(BtlChar *fighter)
{
    constexpr i32 kMotion = 402, kSound = 36, kShout = 6;
    constexpr i32 kPrice = 8000; // health

    BtlAnim_Play(fighter, kMotion, kBlend);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
    BtlMember_Damage(fighter, kPrice, kDamageUnscaled | kDamageExact | kDamageNoHit | kDamageQuiet | kDamageSpares);
    // A held flag that must be taken down by hand: burst does so past the middle of the motion,
    // and the handler does so on leaving.
    BtlChar_SetHeldFlag(fighter, kFlagTouchReach);
    BtlCharSnd_PlayCommon(fighter, kSound);
    BtlChar_PlayVoice(fighter, kShout);
    BtlChar_SetFxBit(fighter, kFxFootImpact);
    BtlChar_Vibrate(fighter, 0.8_r, 0.4_r);
}

void burst(BtlChar *fighter)
{
    BtlAnim_SetDuration(fighter, 0.83333333_r);
    BtlAct_PlayThen(fighter, kActionNeutral);
    if (BtlAnim_GetProgress(fighter) > 0.5_r)
        BtlChar_ClearFlag(fighter, kFlagTouchReach);
    BtlAct_Brake(fighter);
    BtlChar_SetFlags(fighter, {kFlagCamSteered, kFlagCamNoDrift});
    BtlAct_Swim(fighter);
}

} // namespace

// The clearing on leaving matters when the action is broken off in the first half; otherwise the
// reach would outlast the burst.
void BtlAct_BurstHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginBurst(fighter);
    else if (phase == kActUpdate)
        burst(fighter);
    else if (phase == kActLeave)
        BtlChar_ClearFlag(fighter, kFlagTouchReach);
}

// The more often he has taunted, the less it brings.
static void steal(BtlChar *fighter)
{
    constexpr i32 kBlast = 50000, kKi = 40000;

    // At least 1, so that the divisions below cannot be by zero. The first taunt brings 50000
    // blast and asks for 40000 ki, the third 16666 and 13333.
    const i32 taunts = std::max(BtlMember_GetActiveGauge(fighter)->taunts, 1);
    BtlMember_AddBlast(fighter, kBlast / taunts);
    BtlChar *target = BtlOpp_Get(fighter);
    // A target whose max power gauge is partly filled, without being in max power, loses no ki,
    // nor does an exhausted one.
    if (!BtlChar_TestFlag(target, kFlagExhausted) &&
        (BtlChar_TestFlag(target, kFlagMaxPower) || BtlMember_IsMaxPowerEmpty(target)))
        Klx_SpendTransformKi(target, kKi / taunts);
}

void BtlAct_StealGaugeHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kMotion = 389, kVoice = 35;

    if (phase == kActEnter) {
        BtlAnim_Play(fighter, kMotion, kBlend);
        BtlChar_PlayVoice(fighter, kVoice);
        // Counted before steal reads it, so the first taunt already finds 1.
        BtlMember_GetActiveGauge(fighter)->taunts++;
    } else if (phase == kActUpdate) {
        // The gain comes in the update that ends the motion, together with the request for
        // neutral.
        if (BtlAnim_Advance(fighter, 0)) {
            BtlAct_Request(fighter, kActionNeutral);
            steal(fighter);
        }
        BtlAct_Move(fighter, kYawKeep, kPitchLevel, kDirAhead, 0.0_r, kTenKmh);
        BtlAct_Swim(fighter);
    }
}
