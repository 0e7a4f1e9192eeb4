// What fighters do and where they are, by their objects' ids. Ids of nobody get neutral answers; places are also those
// of other objects.
#pragma once

#include "core/math/types.h"

i32 BtlCharApi_IsFighter(i32 objectId);
i32 BtlCharApi_GetPlayer(i32 objectId); // -1 for nobody
i32 BtlCharApi_GetObjIdOfPlayer(i32 actor);
i32 BtlCharApi_GetOpponentObjId(i32 objectId);
i32 BtlCharApi_GetPartnerObjId(i32 objectId); // the object beside him, else himself

void BtlCharApi_GetPos(i32 objectId, Vec4 *out);     // where he is shown
void BtlCharApi_GetBasePos(i32 objectId, Vec4 *out); // where he is
void BtlCharApi_GetRot(i32 objectId, Vec4 *out);
void BtlCharApi_GetModelRot(i32 objectId, Vec4 *out); // as his motion turns him
Real BtlCharApi_GetYaw(i32 objectId);
void BtlCharApi_GetVelocity(i32 objectId, Vec4 *out);
void BtlCharApi_GetFrameMove(i32 objectId, Vec4 *out);
void BtlCharApi_GetDir(i32 objectId, Vec4 *out);
Real BtlCharApi_GetSpeed(i32 objectId);
Real BtlCharApi_GetFallSpeed(i32 objectId);
Real BtlCharApi_GetGroundY(i32 objectId);
Real BtlCharApi_GetAltitude(i32 objectId);
Real BtlCharApi_GetCloseRange(i32 objectId);
i32 BtlCharApi_IsOverRing(i32 objectId,
                          i32 force); // the ground below him is the ring's; force: also on stages without one
i32 BtlCharApi_IsBlockedByOpponent(i32 objectId);

// His camera.
void BtlCharApi_GetCamPose(i32 objectId, Vec4 *eye, Vec4 *rotation);
void BtlCharApi_GetCamReference(i32 objectId, Vec4 *out); // the middle of his body
Real BtlCharApi_GetCamYaw(i32 objectId);
i32 BtlCharApi_HasCamPriority(i32 objectId);
i32 BtlCharApi_AnyCamPriority();
i32 BtlCharApi_IsCamShown(i32 objectId); // he is the one whose camera is seen
void BtlCharApi_ShakeCamsNear(const Vec4 *position, Real nearDistance, Real farDistance, Real strength, Real time);

// State flags.
i32 BtlCharApi_IsLockedOn(i32 objectId);
i32 BtlCharApi_IsOnGround(i32 objectId);
i32 BtlCharApi_IsInWater(i32 objectId);
i32 BtlCharApi_IsClose(i32 objectId); // to his target
i32 BtlCharApi_IsChargingKi(i32 objectId);
i32 BtlCharApi_IsMaxPowerStart(i32 objectId);
i32 BtlCharApi_IsChargingKiBlast(i32 objectId);
i32 BtlCharApi_IsSkillApplied(i32 objectId);
i32 BtlCharApi_IsRushConnected(i32 objectId);
i32 BtlCharApi_IsSightBlocked(i32 objectId);
i32 BtlCharApi_IsModelNew(i32 objectId);
i32 BtlCharApi_IsMotionNew(i32 objectId);
i32 BtlCharApi_IsBlowSpent(i32 objectId); // his blow has hit or missed
i32 BtlCharApi_HasGuarded(i32 objectId);
i32 BtlCharApi_IsKiDraining(i32 objectId);
i32 BtlCharApi_IsQuickTechnique(i32 objectId);
i32 BtlCharApi_IsExhausted(i32 objectId);
i32 BtlCharApi_AnyChanging(); // somebody changes his form, or a member comes in
void BtlCharApi_SetBeamCharged(i32 objectId);
void BtlCharApi_SetBeamFired(i32 objectId);
void BtlCharApi_SetSecondShotEnded(i32 objectId);
void BtlCharApi_SetStruggling(i32 objectId);
void BtlCharApi_SetClashLost(i32 objectId);
i32 BtlCharApi_IsFrozen(i32 objectId);
i32 BtlCharApi_AnyFrozen();
i32 BtlCharApi_BreaksStageMoving(i32 objectId);
i32 BtlCharApi_BreaksStageThrown(i32 objectId);

// Actions.
i32 BtlCharApi_GetAction(i32 objectId);
i32 BtlCharApi_IsCircleDash(i32 objectId);
i32 BtlCharApi_IsInSkill(i32 objectId);
i32 BtlCharApi_IsSkillStart(i32 objectId);
i32 BtlCharApi_IsInBeamClash(i32 objectId);
i32 BtlCharApi_IsInBlowClash(i32 objectId);
i32 BtlCharApi_IsChanging(i32 objectId);     // form or member
i32 BtlCharApi_IsChangingForm(i32 objectId); // not his member
i32 BtlCharApi_IsInRushSequence(i32 objectId);
i32 BtlCharApi_HasJustLostClash(i32 objectId);
i32 BtlCharApi_IsChangingBody(i32 objectId);
i32 BtlCharApi_IsInTechnique(i32 objectId);
i32 BtlCharApi_IsPairInTechnique(i32 objectId); // he or his opponent
i32 BtlCharApi_EnteredTechnique(i32 objectId);
i32 BtlCharApi_GetActionFxKind(i32 objectId);

// The motion.
i32 BtlCharApi_GetMotion(i32 objectId);
u32 BtlCharApi_GetMotionFlags(i32 objectId);
i32 BtlCharApi_IsStaggering(i32 objectId);
i32 BtlCharApi_IsOnBack(i32 objectId);

// Techniques in time.
Real BtlCharApi_GetChargeRate(i32 objectId);
Real BtlCharApi_GetSequenceFrame(i32 objectId);     // frames of a rush sequence, over all its steps
i32 BtlCharApi_GetRushFinishPhase(i32 objectId);    // -1 outside, 0 without one, 2 before it, 1 from it on
Real BtlCharApi_GetTechniqueProgress(i32 objectId); // frames until he can hit, -1 for never
Real BtlCharApi_GetTechCharge(i32 objectId);
i32 BtlCharApi_GetTechCooldown(i32 objectId); // frames until the next one

// What holds him.
i32 BtlCharApi_GetStunTimer(i32 objectId);
Real BtlCharApi_GetBlindRatio(i32 objectId);
i32 BtlCharApi_IsGuardRested(i32 objectId);   // he hasn't pressed guard for a second
i32 BtlCharApi_HasTriedCounter(i32 objectId); // he has pressed the counter within the last second
Real BtlCharApi_GetMgrTimerRatio();
Real BtlCharApi_GetClashBias();

// The computer's input.
i32 BtlCharApi_IsInputInjected(i32 objectId);
void BtlCharApi_SetInjectedInput(i32 objectId, u32 buttons, Real x, Real y);
u64 BtlCharApi_GetActionBits(i32 objectId); // what he could do
i32 BtlCharApi_GetStoryWord(i32 objectId);
