// Until the rest of the battle's display is built.
#include "battle/tag/hud.h"
#include "hud/combo.h"
#include "hud/node.h"
#include "hud/notices.h"
#include "hud/prompts.h"
#include "hud/queries.h"
#include "menus/port_screen.h"
#include "net/session.h"
#include "ui/panels.h"

#define PENDING __attribute__((weak))

static HudNode sNothing;

PENDING void HudCombo_Init(Ref<HudNode> *root, TexSet *)
{
    *root = &sNothing;
}
PENDING void HudCombo_Term() {}
PENDING void HudCombo_Reset() {}
PENDING void HudCombo_SelectSide(i32) {}
PENDING void HudCombo_SetHits(i32, u32) {}
PENDING void HudCombo_SetDamage(i32, i32, i32) {}
PENDING void HudCombo_SetMessage(i32, i32) {}
PENDING void HudCombo_SetText(i32, i32) {}
PENDING void HudCombo_SlideOut(Real) {}
PENDING void HudCombo_SlideIn(Real) {}
PENDING void HudCombo_DrawText() {}

PENDING void HudNotice_Init(Ref<HudNode> *root, TexSet *)
{
    *root = &sNothing;
}
PENDING void HudNotice_Term() {}
PENDING void HudNotice_Reset() {}
PENDING void HudNotice_ShowReplayMark(i32) {}

PENDING void HudPrompt_Init(Ref<HudNode> *root, TexSet *)
{
    *root = &sNothing;
}
PENDING void HudPrompt_Term() {}
PENDING void HudPrompt_Reset() {}
PENDING void HudPrompt_SelectSide(i32) {}
PENDING void HudPrompt_SlideOut(Real) {}
PENDING void HudPrompt_SlideIn(Real) {}
PENDING void HudPrompt_SetButton(i32, u32, i32) {}
PENDING void HudPrompt_ClearButton(i32) {}
PENDING void HudPrompt_SetCommand(i32, u32, const i32 *, const i32 *, i32) {}
PENDING void HudPrompt_ClearCommand(i32) {}
PENDING void HudPrompt_AcceptCommand(i32) {}
PENDING void HudPrompt_DrawNames() {}

PENDING BtlObj *BtlCtrl_GetObj(i32) { return {}; }
PENDING i32 BtlCtrl_GetOppUnkD50(i32) { return {}; }
PENDING i32 BtlCtrl_GetFlagDEtoE2(i32) { return -1; }
PENDING i32 BtlCtrl_GetClashCount(i32) { return {}; }
PENDING i32 BtlCtrl_IsFlag6Raised(i32) { return {}; }
PENDING i32 BtlCtrl_TestFlag71(i32) { return {}; }
PENDING i32 BtlCtrl_IsFlag5RaisedInFight(i32) { return {}; }
PENDING i32 BtlCtrl_TestFlagE3(i32) { return {}; }
PENDING i32 BtlCtrl_IsFlag9CRaised(i32) { return {}; }
PENDING i32 BtlCtrl_IsFlag9ERaised(i32) { return {}; }
PENDING i32 BtlCtrl_IsSwitching(i32) { return {}; }
PENDING i32 BtlCtrl_TestFlagE4(i32) { return {}; }
PENDING i32 BtlCtrl_TestFlagE5(i32) { return {}; }
PENDING i32 BtlCtrl_TestFlagE6Pad1(i32) { return {}; }
PENDING i32 BtlCtrl_TestFlagE6Pad(i32, i32 *) { return {}; }
PENDING i32 BtlCtrl_GetStatMod0(i32) { return {}; }
PENDING i32 BtlCtrl_GetStatMod1(i32) { return {}; }
PENDING i32 BtlCtrl_GetStatMod2(i32) { return {}; }
PENDING i32 BtlCtrl_GetStatMod3(i32) { return {}; }
PENDING i32 BtlCtrl_GetChangePrompt(i32, i32 *, i32 *, i32 *) { return {}; }
PENDING i32 BtlCtrl_GetTechPromptPad1(i32, i32 *, i32 *, i32 *) { return {}; }
PENDING i32 BtlCtrl_GetSwitchPrompt(i32, i32[2], i32 *, i32 *, i32 *, i32 *) { return {}; }
PENDING i32 BtlCtrl_TestProgressFrameBit() { return {}; }
PENDING i32 BtlCtrl_GetWork5A8Count() { return {}; }

PENDING void PortQvo_SparSign() {}
PENDING void TagBattle_DrawRoster() {}
PENDING void Port_HudFeed(u32, u32, i32, i32) {}

PENDING i32 Port_HudSwap()
{
    return 0;
}
