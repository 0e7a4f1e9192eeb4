// What the display asks about a side's fighter. Sides without one get 0 where nothing else is said.
#pragma once

#include "platform/types.h"

struct BtlObj;

BtlObj *BtlCtrl_GetObj(i32 side);
i32 BtlCtrl_StandsStill(i32 side);  // frozen, or with the whole battle
i32 BtlCtrl_GetNewDamage(i32 side); // the damage that he does is shown
i32 BtlCtrl_GetComboText(i32 side); // text about his combo, 0 to 4, -1 for none
i32 BtlCtrl_GetClashCount(i32 side);

// Messages about him.
i32 BtlCtrl_IsMaxPowerNew(i32 side);
i32 BtlCtrl_TestFlag71(i32 side);
i32 BtlCtrl_IsLockOnNew(i32 side);
i32 BtlCtrl_HitFirst(i32 side);
i32 BtlCtrl_IsPromptAnswered(i32 side);

i32 BtlCtrl_IsPromptAccepted(i32 side); // the command that he was asked for has come
i32 BtlCtrl_IsDead(i32 side);
i32 BtlCtrl_IsModelNew(i32 side);
i32 BtlCtrl_IsSwitching(i32 side);
i32 BtlCtrl_ChosePreviousMember(i32 side); // he has chosen the previous member, and the next one
i32 BtlCtrl_ChoseNextMember(i32 side);

// He has to mash: with button layout 1, and with the others.
i32 BtlCtrl_MustMashAlt(i32 side);
i32 BtlCtrl_MustMash(i32 side, i32 *layout);

// How a group of his stats is changed.
i32 BtlCtrl_GetAttackMod(i32 side);
i32 BtlCtrl_GetDefenceMod(i32 side);
i32 BtlCtrl_GetSpeedMod(i32 side);
i32 BtlCtrl_GetTechniqueMod(i32 side);

// Prompts. They write nothing when there is none, and any pointer may be null.
i32 BtlCtrl_GetChangePrompt(i32 side, i32 *icon, i32 *kind, i32 *layout);
i32 BtlCtrl_GetTechPromptAlt(i32 side, i32 *row, i32 *buttons, i32 *slot);
i32 BtlCtrl_GetSwitchPrompt(i32 side, i32 icons[2], i32 *count, i32 *kind, i32 *layout, i32 *slot);

i32 BtlCtrl_TestProgressFrameBit(); // the lesson's task is done
i32 BtlCtrl_CountBeaten();

i32 BtlCtrl_CanUseTechnique(i32 actor, i32 slot);
void BtlCtrl_SetCpuLevel(i32 actor, i32 level);
i32 BtlCtrl_UsesCommonTables(i32 actor); // his model's tables are those that all share
