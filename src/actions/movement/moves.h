// What fighters who stand, move, fly and dash have in common.
#pragma once

#include "actions/decisions.h"
#include "actions/units.h"
#include "battle/fighter/movement.h"

constexpr i32 kHangsInAir = 395; // the motion of one who can't fly and is held there

// What many allow together.
constexpr u32 kMayFlyFast = kMayFastAscend | kMayFastDescend;
constexpr u32 kMayChase = kMayHomingDash | kMayFlyFast;
constexpr u32 kMayMoveOn =
    kMayMove | kMayJump | kMayDashFar | kMayAscend | kMayDescend | kMayCharge | kMayTransform | kMayFuse | kMayChase;
constexpr u32 kMayFireDashing = kMayDashKiBlast | kMayDashChargedKiBlast;
constexpr u32 kMayStrikeInAir = kMayLiftStrike | kMayDownKiBlast | kMayDownChargedKiBlast;
constexpr u32 kMayAllCommon = kMayFall | kMayCollapse | kMayTire | kMayStagger;

i32 BtlAct_GetIdleMotion(const BtlChar *fighter);
i32 BtlActMove_GetStance(const BtlChar *fighter); // the motion between others: he stands or hovers
bool BtlActMove_IsInStance(const BtlChar *fighter);
void BtlAct_PlayLandFx(BtlChar *fighter, i32 soft);

bool BtlActMove_HangsInAir(const BtlChar *fighter);
void BtlActMove_Settle(BtlChar *fighter);     // falls, or sinks if he hangs in the air
void BtlActMove_FindGround(BtlChar *fighter); // stands where there is ground, and flies in water
void BtlActMove_ShowDanger(BtlChar *fighter); // he looks hurt while his health is low
void BtlActMove_ShowFlight(BtlChar *fighter, Real inner, Real outer); // around his target, with all that shows on him

Real BtlActMove_GetSpeed(const BtlChar *fighter, i32 index); // under water the next one

// The whole body leans, by a motion on the sub layer: the first one for a positive side.
void BtlActMove_LeanAside(BtlChar *fighter, Real side, i32 positive, i32 negative);
void BtlActMove_LeanToTarget(BtlChar *fighter, Real share); // forwards, when he flies up or down to him

// Where the stick points, turning not faster than that.
void BtlActMove_Steer(BtlChar *fighter, Real turn, i32 pitch, Real pitchTurn, Real speed, Real acceleration);
void BtlActMove_TurnToStick(BtlChar *fighter); // at once

// Beside the target, whom he faces. Nothing moves him there while he can't see the target.
void BtlActMove_WarpBehind(BtlChar *fighter);
void BtlActMove_WarpAhead(BtlChar *fighter, Real frames); // of where the target will be by then
