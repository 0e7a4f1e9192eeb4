// What the display asks about a side's fighter. Sides without one get 0 where nothing else is said.
#pragma once

#include "platform/types.h"

struct BtlObj;

BtlObj *BtlCtrl_GetObj(i32 side);
i32 BtlCtrl_GetOppUnkD50(i32 side);  // the damage that he does is shown
i32 BtlCtrl_GetFlagDEtoE2(i32 side); // text about his combo, 0 to 4, -1 for none
i32 BtlCtrl_GetClashCount(i32 side);

// Messages about him.
i32 BtlCtrl_IsFlag6Raised(i32 side);
i32 BtlCtrl_TestFlag71(i32 side);
i32 BtlCtrl_IsFlag5RaisedInFight(i32 side);
i32 BtlCtrl_TestFlagE3(i32 side);
i32 BtlCtrl_IsFlag9CRaised(i32 side);

i32 BtlCtrl_IsFlag9ERaised(i32 side); // the command that he was asked for has come
i32 BtlCtrl_IsDead(i32 side);
i32 BtlCtrl_TestFlag12B(i32 side);
i32 BtlCtrl_IsSwitching(i32 side);
i32 BtlCtrl_TestFlagE4(i32 side); // he has chosen the previous member, and the next one
i32 BtlCtrl_TestFlagE5(i32 side);

// He has to mash: with button layout 1, and with the others.
i32 BtlCtrl_TestFlagE6Pad1(i32 side);
i32 BtlCtrl_TestFlagE6Pad(i32 side, i32 *layout);

// How a group of his stats is changed.
i32 BtlCtrl_GetStatMod0(i32 side);
i32 BtlCtrl_GetStatMod1(i32 side);
i32 BtlCtrl_GetStatMod2(i32 side);
i32 BtlCtrl_GetStatMod3(i32 side);

// Prompts. They write nothing when there is none, and any pointer may be null.
i32 BtlCtrl_GetChangePrompt(i32 side, i32 *icon, i32 *kind, i32 *layout);
i32 BtlCtrl_GetTechPromptPad1(i32 side, i32 *row, i32 *buttons, i32 *slot);
i32 BtlCtrl_GetSwitchPrompt(i32 side, i32 icons[2], i32 *count, i32 *kind, i32 *layout, i32 *slot);

i32 BtlCtrl_TestProgressFrameBit(); // the lesson's task is done
i32 BtlCtrl_GetWork5A8Count();      // opponents beaten

i32 BtlCtrl_CanUseTechnique(i32 actor, i32 slot);
void BtlCtrl_SetCpuLevel(i32 actor, i32 level);
i32 BtlCtrl_TestMemberUnk70(i32 actor); // in his alternate form
