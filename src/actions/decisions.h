// What a fighter does next, by his input and his state.
//
// Actions ask with a set of what they allow. Functions that queue return how many actions they queued, 0 for none; the
// action requests the head of the queue when it can end. Many questions leave marks for the computer and for menus, so
// they are asked in a fixed order.
#pragma once

#include "platform/types.h"

struct BtlChar;

// For BtlDecide_Main. "Near" ones only beside the target, "far" ones only away from him.
enum BtlMainDecision : u32 {
    kMayMove = 0x1,
    kMayJump = 0x2,
    kMayDashJump = 0x4,
    kMayDashFar = 0x8,
    kMayDash = 0x10,
    kMayAscend = 0x20,
    kMayDescend = 0x40,
    kMayCharge = 0x80,
    kMayTransform = 0x100,
    kMayFuse = 0x200,
    kMayHomingDash = 0x400,
    kMayFastAscend = 0x800,
    kMayFastDescend = 0x1000,
    kMayStepNear = 0x2000,
    kMayStep = 0x4000,
    kMayStepInNear = 0x8000,
    kMayStepIn = 0x10000,
    kMayVanishStep = 0x20000,
    kMayVanishBehind = 0x40000,
    kMayGuard = 0x80000,
    kMayTechnique = 0x100000,
    kMaySearch = 0x200000,
    kMaySwitch = 0x400000,
    kMaySkill = 0x800000,
    kMayDeflect = 0x1000000, // blasts, or absorb them
    kMayReflect = 0x2000000,
    kMayCircleDash = 0x8000000,
    kMayBurst = 0x10000000,
    kMayVanishDash = 0x20000000,
};
i32 BtlDecide_Main(BtlChar *fighter, u32 allowed);

// For BtlDecide_Common: what he can't help.
enum BtlCommonDecision : u32 {
    kMayFall = 0x1,
    kMayCollapse = 0x2, // without health
    kMayTire = 0x4,     // without ki
    kMayStagger = 0x8,  // stunned
};
i32 BtlDecide_Common(BtlChar *fighter, u32 allowed);

// For BtlDecide_Attack. The ki blasts are those that he fires standing, dashing, and downwards.
enum BtlAttackDecision : u32 {
    kMayRush = 0x1,
    kMaySmash = 0x2,
    kMayKiBlast = 0x4,
    kMayChargedKiBlast = 0x8,
    kMayRushFinishUp = 0x10,
    kMayRushFinishDown = 0x20,
    kMayGrabNear = 0x40,
    kMayGrab = 0x80,
    kMayDashGrabNear = 0x100,
    kMayDashGrab = 0x200,
    kMayCounterStance = 0x400,
    kMayStepCounterStance = 0x800,
    kMayComboCounterStance = 0x1000,
    kMayDashSmash = 0x2000,
    kMayDashKiBlast = 0x4000,
    kMayDashChargedKiBlast = 0x8000,
    kMayLiftStrike = 0x10000,
    kMayDownKiBlast = 0x20000,
    kMayDownChargedKiBlast = 0x40000,
    kMayFollowDash = 0x80000,
    kMayFollowVanish = 0x100000,
    kMayRushFinishByStep = 0x200000,
    kMayFinish0 = 0x400000,
    kMayFinish1 = 0x800000,
    kMayFinish2 = 0x1000000,
    kMayFinish3 = 0x2000000,
    kMayDashStrike = 0x4000000,
    kMayFinish4 = 0x8000000, // instead of a ki blast
};
i32 BtlDecide_Attack(BtlChar *fighter, u32 allowed);
i32 BtlDecide_QueueAttack(BtlChar *fighter, i32 action); // one that all fighters share, with what leads into it
i32 BtlAct_QueueComboFinish(BtlChar *fighter);

// Transformations are in the slots 0 to 3. A player's request must also be paid and allowed by the room; the option is
// the side's permission for changes.
i32 BtlAct_CanTransform(const BtlChar *fighter, i32 slot, i32 playerAsks, i32 checksOption);
i32 BtlAct_CheckTransformInput(BtlChar *fighter);
i32 BtlAct_QueueTransform(BtlChar *fighter, i32 slot);

// Fusions are in the slots 0 to 2. A partner is a member's index; null when it isn't wanted, -1 to find it.
i32 BtlAct_CanFuse(const BtlChar *fighter, i32 slot, i32 checksCost, i32 checksOption, i32 *partner);
i32 BtlAct_CheckFusionInput(BtlChar *fighter);
i32 BtlAct_QueueFusion(BtlChar *fighter, i32 slot, i32 partner);

i32 BtlAct_CanSwitch(const BtlChar *fighter, i32 checksGauge, i32 checksOption);
i32 BtlAct_CheckSwitchInput(BtlChar *fighter);
i32 BtlAct_QueueSwitch(BtlChar *fighter);

// Techniques are in the slots 2 to 4, skills in 0 and 1.
i32 BtlAct_GetTechniqueAction(const BtlChar *fighter, i32 slot);
i32 BtlAct_CanUseTechnique(const BtlChar *fighter, i32 slot);
i32 BtlAct_CanQueueTechnique(const BtlChar *fighter, i32 slot); // also: now
i32 BtlAct_QueueTechnique(BtlChar *fighter, i32 slot);
i32 BtlAct_CheckTechniqueInput(BtlChar *fighter);
i32 BtlAct_GetSkillAction(const BtlChar *fighter, i32 slot);
i32 BtlAct_CanUseSkill(const BtlChar *fighter, i32 slot);
i32 BtlAct_CheckSkillInput(BtlChar *fighter);

i32 BtlAct_QueueReaction(BtlChar *fighter, i32 code); // to a hit
i32 BtlAct_CheckRecoveryInput(BtlChar *fighter, i32 usesHeld);
i32 BtlAct_CheckStoryForced(BtlChar *fighter);

// The action that follows.
i32 BtlAct_GetLandingAction(i32 landingKind);
i32 BtlAct_GetDownAction(const BtlChar *fighter);
i32 BtlAct_GetEvasionAttack(const BtlChar *fighter);
i32 BtlAct_GetChainAction(BtlChar *fighter, i32 chainKind); // queues an attack
i32 BtlAct_GetIdleFollowUp(BtlChar *fighter);               // queues it
i32 BtlAct_GetAscendAction(const BtlChar *fighter);
i32 BtlAct_GetDescendAction(const BtlChar *fighter);
i32 BtlAct_QueueFloorRecovery(BtlChar *fighter);
i32 BtlAct_QueueWallRecovery(BtlChar *fighter);
