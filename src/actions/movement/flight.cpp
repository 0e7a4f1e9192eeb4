// Flying up and down, and the hop of those who can't.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/movement/vertical.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/input.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"

// Two stages have a ring above a floor on which only those land who have left it.
bool BtlVertical_ReachesGround(const BtlChar *fighter, Real frames)
{
    constexpr Real kRing = -10.0_r;

    if (BtlAct_GetFramesToGround(fighter) >= frames)
        return false;
    // Height counts downwards, so ground below -10 is the raised ring, where everyone lands. With
    // ground at 0 on such a stage, only a fighter with kFlagRingOut reaches it.
    return !BtlChar_IsRingStage() || BtlChar_TestFlag(fighter, kFlagRingOut) || BtlAct_GetGroundY(fighter) < kRing;
}

namespace {

constexpr i32 kRiseAcceleration = 0, kSinkAcceleration = 1;

// The level part of rising, sinking and hopping. The share scales the running speed, so a stick
// pushed halfway gives half of it, and 0 lets him come to rest sideways.
void moveLevel(BtlChar *fighter, i32 direction, Real share)
{
    BtlMove_Step(fighter, kYawStick, kPitchLevel, direction,
                 BtlActMove_GetSpeed(fighter, BtlMoveParams::kSpeedRun) * share, Unit_Speed(5.0_r));
    BtlChar_SetFlag(fighter, kFlagCamSteered);
}

} // namespace

namespace {

void ascend(BtlChar *fighter)
{
    // The motion loops, so the sound is tied to its first frame.
    if (BtlAnim_IsNew(fighter))
        BtlCharSnd_PlayCommon(fighter, kCommonRise);
    BtlAnim_AdvanceLoop(fighter, 0);
    moveLevel(fighter, kDirAheadPitched, BtlInput_GetStickLength(fighter));
    // Negative is up. The level movement is made separately, so the stick doesn't slow the climb.
    BtlMove_MoveVertical(fighter, -BtlMoveParam_GetSpeed(fighter, BtlMoveParams::kSpeedRise),
                         BtlMoveParam_GetAccel(fighter, kRiseAcceleration));
    BtlActMove_ShowFlight(fighter, 20.0_r, 50.0_r);
}

void decideInAscent(BtlChar *fighter)
{
    // Letting go brings in moving and sinking as ways to go on. The fast flights and the attacks
    // below are open to him whether he lets go or not.
    if (BtlDecide_Asks(fighter, kAskStopRising)) {
        BtlAct_Request(fighter, kActionNeutral);
        BtlDecide_Main(fighter, kMayMove | kMayDescend);
    }
    BtlDecide_Main(fighter, kMayFlyFast);
    BtlDecide_Attack(fighter, kMayStrikeInAir);
    BtlDecide_Follow(fighter);
}

} // namespace

void BtlAct_AscendHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kRises = 43;

    if (phase == kActEnter) {
        BtlAnim_Play(fighter, kRises, kBlend);
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
    } else if (phase == kActUpdate) {
        ascend(fighter);
    } else if (phase == kActDecide) {
        decideInAscent(fighter);
    }
}

namespace {

constexpr i32 kSinks = 44, kLands = 45;

// Set when the landing motion has played out, and read by decideInDescent. Until then he can't
// stand up or walk off.
i32 &hasLanded(BtlChar *fighter)
{
    return fighter->actionLocals[1];
}

void land(BtlChar *fighter)
{
    // Entering the action set this flag, and it has to go now that he stands on the ground.
    BtlChar_ClearFlag(fighter, kFlagFlying);
    hasLanded(fighter) |= BtlAnim_Advance(fighter, 0);
    BtlAct_Move(fighter, kYawStick, kPitchLevel, kDirAheadPitched, 0.0_r, kTenKmh);
}

void sink(BtlChar *fighter)
{
    constexpr i32 kSound = 26;
    constexpr u32 kNoLanding = 1 << 6; // of the ground

    if (BtlAnim_IsNew(fighter))
        BtlCharSnd_PlayCommon(fighter, kSound);
    BtlAnim_AdvanceLoop(fighter, 0);
    // Looks one frame ahead, so the landing begins just before he would touch the ground. He still
    // sinks in this frame, because the movement below runs in either case.
    if (BtlVertical_ReachesGround(fighter, 1.0_r) && !(fighter->pose.groundAttributes & kNoLanding)) {
        BtlAnim_Request(fighter, kLands, 0.0_r);
        BtlAct_PlayLandFx(fighter, 1);
    }
    moveLevel(fighter, kDirAheadPitched, BtlInput_GetStickLength(fighter));
    BtlMove_MoveVertical(fighter, BtlMoveParam_GetSpeed(fighter, BtlMoveParams::kSpeedSink),
                         BtlMoveParam_GetAccel(fighter, kSinkAcceleration));
}

void decideInDescent(BtlChar *fighter)
{
    // Asked only while he sinks. Once the landing has begun, letting go no longer breaks it off.
    if (fighter->animation == kSinks && BtlDecide_Asks(fighter, kAskStopSinking)) {
        BtlAct_Request(fighter, kActionNeutral);
        BtlDecide_Main(fighter, kMayMove | kMayAscend);
        BtlDecide_Follow(fighter);
    }
    // If he wants to move he goes straight into it and skips neutral.
    if (fighter->animation == kLands && hasLanded(fighter))
        BtlAct_Request(fighter, BtlDecide_Asks(fighter, kAskMove) ? kActionMove : kActionNeutral);
    BtlDecide_Main(fighter, kMayFlyFast);
    BtlDecide_Follow(fighter);
}

} // namespace

void BtlAct_DescendHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        BtlAnim_Play(fighter, kSinks, kBlend);
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
    } else if (phase == kActUpdate) {
        if (fighter->animation == kLands)
            land(fighter);
        else
            sink(fighter);
        BtlActMove_ShowFlight(fighter, 20.0_r, 50.0_r);
    } else if (phase == kActDecide) {
        decideInDescent(fighter);
    }
}

namespace {

void beginHop(BtlChar *fighter)
{
    constexpr i32 kHops = 396;

    BtlAnim_Play(fighter, kHops, kBlend);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    BtlCharSnd_PlayCommon(fighter, kCommonHop);
    // Speed from an earlier fall or climb would otherwise carry over into the hop.
    fighter->pose.verticalSpeed = 0.0_r;
}

void hop(BtlChar *fighter)
{
    // Read before the motion advances, so the hop begins at full strength. It fades evenly: at a
    // progress of 0.75 a quarter of the speed is left, both upwards and along the ground.
    const Real left = 1.0_r - BtlAnim_GetProgress(fighter);
    BtlAct_PlayThen(fighter, kActionNeutral);
    moveLevel(fighter, kDirAhead, BtlInput_GetStickLength(fighter) * left);
    BtlMove_MoveVertical(fighter, -(BtlMoveParam_GetSpeed(fighter, BtlMoveParams::kSpeedRise) * left),
                         BtlMoveParam_GetAccel(fighter, kRiseAcceleration) * 0.5_r);
    BtlMove_RequestOrbit(fighter, 20.0_r, 50.0_r);
    BtlChar_SetFxBit(fighter, kFxCharacter);
}

} // namespace

void BtlAct_HopHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        beginHop(fighter);
    } else if (phase == kActUpdate) {
        hop(fighter);
    } else if (phase == kActDecide) {
        // Nothing asks whether he lets go. A hop lasts as long as its motion unless a fast flight
        // or an attack takes over.
        BtlDecide_Main(fighter, kMayFlyFast);
        BtlDecide_Attack(fighter, kMayStrikeInAir);
        BtlDecide_Follow(fighter);
    }
}
