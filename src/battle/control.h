// How scripts, training and online tools steer fighters, by their places in the table. Those that make a fighter do
// something return 1 when he will.
#pragma once

#include "core/math/types.h"

// Poses of the battle's course.
void BtlCtrl_StartEntrance(i32 actor);
void BtlCtrl_EndEntrance(i32 actor);
void BtlCtrl_StartWinPose(i32 actor);
void BtlCtrl_StartLosePose(i32 actor);
i32 BtlCtrl_IsInEndPose(i32 actor);
i32 BtlCtrl_IsPoseReached(i32 actor);

void BtlCtrl_PlayMotion(i32 actor, i32 motion, i32 loop, i32 frame);
i32 BtlCtrl_IsMotionPlaying(i32 actor);
void BtlCtrl_StopMotion(i32 actor);
void BtlCtrl_SetPos(i32 actor, const Vec4 *position);
void BtlCtrl_SetRot(i32 actor, const Vec4 *rotation);
void BtlCtrl_GetPos(i32 actor, Vec4 *out);
void BtlCtrl_GetRot(i32 actor, Vec4 *out);
i32 BtlCtrl_IsInScriptMotion(i32 actor);

void BtlCtrl_SetAuraOn(i32 actor);
void BtlCtrl_SetAuraOff(i32 actor);
void BtlCtrl_SetChargeFx(i32 actor, i32 on);
void BtlCtrl_BurstChargeFx(i32 actor);
void BtlCtrl_SetHidden(i32 actor);
void BtlCtrl_ClearHidden(i32 actor);
void BtlCtrl_SetScriptControl(i32 actor);
void BtlCtrl_ClearScriptControl(i32 actor);

// Members from 0; with the next frame.
void BtlCtrl_ReloadMemberBonus(i32 actor, i32 member);
void BtlCtrl_ReloadMemberAbilities(i32 actor, i32 member);

// Gauges of a member: adds, or raises to at least, or lowers to at most. Health in percent, ki in bars, blast in
// stocks.
void BtlCtrl_AddHp(i32 actor, i32 member, Real percent);
void BtlCtrl_RaiseHp(i32 actor, i32 member, Real percent);
void BtlCtrl_LowerHp(i32 actor, i32 member, Real percent);
void BtlCtrl_AddKi(i32 actor, i32 member, Real bars);
void BtlCtrl_RaiseKi(i32 actor, i32 member, Real bars);
void BtlCtrl_LowerKi(i32 actor, i32 member, Real bars);
void BtlCtrl_AddBlast(i32 actor, i32 member, Real stocks);
void BtlCtrl_RaiseBlast(i32 actor, i32 member, Real stocks);
void BtlCtrl_LowerBlast(i32 actor, i32 member, Real stocks);
void BtlCtrl_SetMaxPower(i32 actor, i32 on);

i32 BtlCtrl_Transform(i32 actor, i32 character);
i32 BtlCtrl_Fuse(i32 actor, i32 character);
i32 BtlCtrl_ChangeMember(i32 actor, i32 member);
i32 BtlCtrl_UseTechnique(i32 actor, i32 slot);
i32 BtlCtrl_ForceDash(i32 actor, i32 kind);
i32 BtlCtrl_ForceReaction(i32 actor, i32 reaction); // 0 to 3

i32 BtlCtrl_CanAct(i32 actor);
i32 BtlCtrl_IsInterruptible(i32 actor);
i32 BtlCtrl_IsActiveDead(i32 actor);
i32 BtlCtrl_IsTeamDead(i32 actor);
i32 BtlCtrl_IsOutOfRing(i32 actor);
i32 BtlCtrl_GetActiveMember(i32 actor);
void BtlCtrl_AttachPartner(i32 actor, i32 resource, i32 objectId);
