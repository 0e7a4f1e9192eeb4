/*
 * Builds up the charge of a held strike and paces its motion to match. The rate lies between two
 * of the fighter's parameters, mixed by chargeMomentum, and BtlAct_StepCharge adds it to
 * chargeFill once per call and derives chargeLevel from that.
 */
#include "actions/melee/charge.h"

#include "actions/parameters.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/record.h"

#include <algorithm>

static Real rateByMomentum(const BtlChar *fighter)
{
    const Real momentum = Real(fighter->chargeMomentum) / Real(BtlChar::kFullMomentum);
    return momentum * BtlParam_GetTopSmashChargeRate(fighter) +
           BtlParam_GetSmashChargeRate(fighter) * (1.0_r - momentum);
}

Real BtlAct_GetChargeRate(const BtlChar *fighter)
{
    // The lower limit keeps the divisions by the rate, here and in the duration of the motion,
    // away from zero.
    return std::max(rateByMomentum(fighter), 0.1_r);
}

i32 BtlAct_StepCharge(BtlChar *fighter)
{
    constexpr Real kStep = Real::fromBits(0x3D360B60); // 1 / 22.5

    const Real rate = BtlAct_GetChargeRate(fighter);
    fighter->chargeFill = std::min(fighter->chargeFill + rate * kStep, 1.0_r);
    // Until the fill is full, the level is divided by the rate and follows time alone. At rate 2
    // the 11th step gives a fill of 0.98 but a level of 0.49; the 12th fills it and the level
    // jumps to 1.
    fighter->chargeLevel = fighter->chargeFill < 1.0_r ? fighter->chargeFill / rate : 1.0_r;
    return fighter->chargeLevel >= 1.0_r;
}

Real BtlAct_SetChargeFromAnim(BtlChar *fighter)
{
    return fighter->chargeLevel = BtlAnim_GetProgress(fighter);
}

void BtlAct_CountFullCharge(BtlChar *fighter)
{
    constexpr i32 kSounds[] = {19, 15};

    if (fighter->fullChargeFrames++ > 0)
        return;
    for (const i32 sound : kSounds)
        BtlCharSnd_PlayCommon(fighter, sound);
}

void BtlAct_SetChargeAnimDuration(BtlChar *fighter)
{
    BtlAnim_SetDuration(fighter, std::max(1.5_r / BtlAct_GetChargeRate(fighter), 0.75_r));
}

void BtlAct_SetChargeAnimStep(BtlChar *fighter)
{
    BtlAnim_SetStep(fighter, 2.0_r * rateByMomentum(fighter));
}
