// Gauges, teams and parameters of fighters by their objects' ids; 0 for nobody.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlChar;
struct BtlSkillBlock;
struct BtlSuperBlock;

i32 BtlCharApi_GetHp(i32 objectId);
i32 BtlCharApi_GetHpMax(i32 objectId);
i32 BtlCharApi_IsHpEmpty(i32 objectId);
i32 BtlCharApi_GetKi(i32 objectId);
i32 BtlCharApi_GetBlast(i32 objectId);
i32 BtlCharApi_GetBlastMax(i32 objectId);
i32 BtlCharApi_GetMaxPower(i32 objectId);
i32 BtlCharApi_GetVariant(i32 objectId);       // he has his alternate look
i32 BtlCharApi_UsesCommonTables(i32 objectId); // he uses the model tables that all share
i32 BtlCharApi_IsTargetBelowHalfHp(i32 objectId, i32 targetId);

// The team.
i32 BtlCharApi_GetSwitchGauge(i32 objectId);
i32 BtlCharApi_GetCostume(i32 objectId);
i32 BtlCharApi_GetCpuLevel(i32 objectId);
i32 BtlCharApi_GetAiType(i32 objectId);
i32 BtlCharApi_GetMemberCount(i32 objectId);
i32 BtlCharApi_GetActiveMember(i32 objectId);
i32 BtlCharApi_GetSwitchTarget(i32 objectId);
i32 BtlCharApi_GetMemberHpPercent(i32 objectId, i32 member); // at least 1 while there is any
i32 BtlCharApi_GetMemberKiPercent(i32 objectId, i32 member);

// Changes that he could make now.
i32 BtlCharApi_CanTransform(i32 objectId);
i32 BtlCharApi_CanFuse(i32 objectId);
i32 BtlCharApi_CanSwitch(i32 objectId);
i32 BtlCharApi_GetTransformCost(i32 objectId);
i32 BtlCharApi_PickTransformSlot(i32 side); // for the computer; -1 for none
i32 BtlCharApi_PickFusionSlot(i32 side);

// Parameters.
i32 BtlCharApi_IsArtificial(i32 objectId);
u32 BtlCharApi_GetFeats(i32 objectId);
u32 BtlCharApi_GetParamFlags(i32 objectId);
u32 BtlCharApi_GetPoweredFeats(i32 objectId);
i32 BtlCharApi_GetBodyType(i32 objectId);
i32 BtlCharApi_GetRushOption(i32 objectId, i32 index);
i32 BtlCharApi_GetComboFinishOption(i32 objectId, i32 index);
i32 BtlCharApi_GetStepInFinish(i32 objectId);
i32 BtlCharApi_GetSecondStepInFinish(i32 objectId);
const BtlSuperBlock *BtlCharApi_GetPlayerSuperData(i32 actor);
const BtlSkillBlock *BtlCharApi_GetPlayerSkillData(i32 actor);
const BtlSuperBlock *BtlCharApi_GetSkillTable(i32 objectId);
const BtlSkillBlock *BtlCharApi_GetMoveTable(i32 objectId);

// Attacks.
u32 BtlCharApi_GetAttackAttr(i32 objectId);
i32 BtlCharApi_GetArmorBreakLevel(i32 objectId); // the weakest strike that his target can't stand; 4 for none
i32 BtlCharApi_GetBlastShots(i32 objectId);
i32 BtlCharApi_HasBlastLimit(i32 objectId);
i32 BtlCharApi_GetBlastRoom(i32 objectId); // how many ki blasts he may still fire,
i32 BtlCharApi_GetChargedBlastRoom(i32 objectId);
i32 BtlCharApi_GetVanishesLeft(i32 objectId); // vanishes left in his chain, -1 for no limit
Real BtlCharApi_GetStrengthenRatio(i32 objectId);
Real BtlCharApi_GetStackRatio(i32 objectId);
i32 BtlCharApi_GetBeamClashCount(i32 objectId);
i32 BtlCharApi_GetBlowClashCount(i32 objectId);
i32 BtlCharApi_IsMoveSlotActive(i32 objectId, i32 slot); // a skill still works
i32 BtlCharApi_IsMoveStackable(i32 objectId, i32 slot);
i32 BtlCharApi_CanTechniqueFinish(i32 objectId, i32 targetId);

// What his target does; -1 when it is something else.
i32 BtlCharApi_GetOppSkillClass(i32 objectId);
i32 BtlCharApi_GetOppSkillKind(i32 objectId);
i32 BtlCharApi_IsOppSkillAbsorbable(i32 objectId);
i32 BtlCharApi_TestOppSkillFlags(i32 objectId);
i32 BtlCharApi_GetOppMoveKind(i32 objectId);

// The buttons that a technique asks for, and the pictures of buttons.
i32 BtlCharApi_GetPromptButtons(i32 objectId);
i32 BtlCharApi_GetButtonIcon(const BtlChar *fighter, i32 button); // -1 for none

void BtlCharApi_PlayTechniqueSound(i32 objectId, i32 number);
i32 BtlCharApi_GetSoundCount(i32 fighter);
// Null is allowed for what isn't wanted.
void BtlCharApi_GetSound(i32 fighter, i32 index, i32 *handle, i32 *banks, i32 *value);
