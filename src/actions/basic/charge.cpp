// Gathering ki. Whoever goes on with all of it, and a blast stock to spend, bursts into max power.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/movement/moves.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/record.h"
#include "battle/fighter/stats.h"
#include "battle/fighter/vibration.h"
#include "battle/fighter/voices.h"
#include "core/math/library.h"

namespace {

// Gathers ki in three motions: a start that plays once, a loop that fills the gauges, and a burst
// that ends the action. The current motion is the state, by which the update picks its step. The
// loop adds ki on each update; once ki is full and a blast stock is at hand, max power grows too,
// and when that is full the burst is requested. Letting go of the charge leads back to neutral,
// but no longer once the burst has been asked for.
enum Motion { kStarts = 52, kCharges, kBursts };
constexpr i32 kCry = 13;

void start(BtlChar *fighter)
{
    constexpr i32 kFastCharacter = 221;

    // Set before the motion is advanced below, and on each update of the start.
    if (BtlMember_GetChara(fighter) == kFastCharacter)
        BtlAnim_SetStep(fighter, 3.0_r);
    // The sound and the cry wait until this returns true; until then every update of the start
    // ends here.
    if (!BtlAnim_AdvanceThen(fighter, 1, kCharges, kBlend))
        return;
    BtlCharSnd_PlayCommon(fighter, BtlParam_GetChargeStartSound(fighter));
    BtlChar_PlayVoice(fighter, kCry);
}

void blowHair(BtlChar *fighter)
{
    const Real yaw = fighter->pose.rotation.y;
    // Up is negative y. The horizontal part turns with his yaw and is as long as the vertical one:
    // at yaw 0 this is (0, -1, -1), a slant of 45 degrees. The vector is not of unit length.
    const Vec4 upwards = {-Port_sinf(yaw), -1.0_r, -Port_cosf(yaw), 0.0_r};
    BtlAct_PushDir(fighter, &upwards, 0.3_r, 3.0_r);
}

void showCharge(BtlChar *fighter)
{
    BtlCharSnd_PlayCommon(fighter, BtlParam_GetChargeLoopSound(fighter));
    BtlChar_SetFxBit(fighter, kFxCharge);
    BtlChar_SetFlag(fighter, kFlagCharging);
    if (BtlParam_GetTraits(fighter) != BtlParamBlock::kArtificial)
        blowHair(fighter);
    BtlChar_SetVibration(fighter, 0.8_r, 0.1_r);
    if (BtlChar_TestFlag(fighter, kFlagGrounded))
        BtlChar_SetFxBit(fighter, kFxChargeDust);
}

void burst(BtlChar *fighter)
{
    constexpr i32 kShout = 19;

    BtlAnim_Request(fighter, kBursts, kBlend);
    BtlChar_SetFxBit(fighter, kFxChargeBurst);
    BtlChar_SetFlag(fighter, kFlagMaxPowerStarted);
    // The stock is paid here and not while max power fills, so whoever breaks off earlier keeps
    // it.
    BtlMember_SubBlast(fighter, BtlGauge::kBlastStock);
    BtlCharSnd_PlayCommon(fighter, BtlParam_GetMaxPowerSound(fighter));
    BtlChar_PlayVoice(fighter, kShout);
    BtlChar_SetHeldFlag(fighter, kFlagMaxPower);
    ChrCam_AddShake(fighter, 4.0_r, 0.3_r);
    BtlChar_Vibrate(fighter, 0.8_r, 0.4_r);
}

void charge(BtlChar *fighter)
{
    BtlAnim_AdvanceLoop(fighter, 0);
    showCharge(fighter);
    const bool isInWater = BtlChar_TestFlag(fighter, kFlagInWater);
    BtlMember_AddKi(fighter, isInWater ? BtlParam_GetWaterChargeRate(fighter) : BtlParam_GetChargeRate(fighter));
    // Comes after the ki is added, so the update that fills the gauge already counts towards max
    // power.
    if (BtlMember_IsKiFull(fighter)) {
        // Without a stock, going on at full ki adds no max power, but the penalty is still
        // cleared.
        if (BtlMember_HasBlast(fighter, BtlGauge::kBlastStock)) {
            BtlMember_AddMaxPower(fighter, BtlParam_GetMaxPowerGain(fighter));
            BtlChar_SetFlag(fighter, kFlagKeepsMaxPower);
        }
        BtlStat_ClearPenalty(fighter);
    }
    if (BtlMember_IsMaxPowerFull(fighter))
        burst(fighter);
}

// The burst knocks back whoever is near, once.
void endBurst(BtlChar *fighter)
{
    if (BtlAnim_Advance(fighter, 0))
        BtlAct_Request(fighter, BtlAct_GetIdleFollowUp(fighter));
    // Characters with kQuietKi in their parameters leave out this contact.
    if (!(BtlParam_GetFlags(fighter) & BtlParamBlock::kQuietKi) && BtlAnim_PassedRatio(fighter, 0.25_r))
        BtlChar_SetFlag(fighter, kFlagNearContact);
    BtlChar_SetFlags(fighter, {kFlagKeepsMaxPower, kFlagRepels});
}

void update(BtlChar *fighter)
{
    if (fighter->animation == kBursts)
        endBurst(fighter);
    else if (fighter->animation == kCharges)
        charge(fighter);
    else
        start(fighter);
    // The wanted speed is 0 with a limited change, so speed that he brings into the charge runs
    // down instead of stopping at once.
    BtlMove_Step(fighter, kYawKeep, kPitchKeep, kDirKeep, 0.0_r, kTenKmh);
    BtlActMove_Settle(fighter);
    BtlChar_SetFlags(fighter, {kFlagCamSteered, kFlagBobs});
    BtlActMove_FindGround(fighter);
}

void decide(BtlChar *fighter)
{
    // The requested motion must be tested as well: burst only asks for it, and until it starts the
    // current motion is still the loop. Otherwise letting go in between would ask for neutral
    // after the stock has been spent.
    if (fighter->animation == kBursts || fighter->requestedAnimation == kBursts)
        return;
    if (!BtlDecide_Asks(fighter, kAskCharge))
        BtlAct_Request(fighter, kActionNeutral);
    BtlDecide_Main(fighter, kMayChase | kMayTechnique | kMaySwitch | kMaySkill);
    BtlDecide_Common(fighter, kMayCollapse | kMayTire);
    BtlDecide_Follow(fighter);
}

} // namespace

void BtlAct_ChargeHandler(BtlChar *fighter, BtlActPhase phase)
{
    switch (phase) {
    case kActEnter:
        return BtlAnim_Play(fighter, kStarts, kBlend);
    case kActUpdate:
        return update(fighter);
    case kActDecide:
        return decide(fighter);
    case kActLeave:
        return BtlChar_PlayVoiceSingle(fighter, kCry);
    }
}
