#include "battle/script/commands.h"

#include "battle/script/story_work.h"
#include "sys/disc_table.h"
#include "sys/tasks/operands.h"

DISC_TABLE GscCommand gBtlScriptCommands[kBtlScriptCommands + 1];

// For commands that are done when they begin.
template <void command()>
static i32 atOnce(i32 mode, void *)
{
    if (BtlScript_Begins(mode))
        command();
    return 1;
}

static i32 nothing(i32, void *)
{
    return 1;
}

static i32 wait(i32 mode, void *)
{
    if (mode == kGscAbort)
        return 1;
    return mode == kGscUpdate && Gsc_GetCurrentTime() >= static_cast<i32>(Gsc_GetFloat() * 300.0_r);
}

static void setStory()
{
    gBtlScript.story = Gsc_GetInt();
}

static GscHandler *const kHandlers[kBtlScriptCommands] = {
    wait,
    atOnce<setStory>,
    nothing,
    atOnce<BtlScriptCmd_EndEvent>,
    atOnce<BtlScriptCmd_BeginScene>,
    atOnce<BtlScriptCmd_EndScene>,
    atOnce<BtlScriptCmd_Battle>,
    BtlScriptCmd_SetResult,
    atOnce<BtlScriptCmd_SetTriggers>,
    atOnce<BtlScriptCmd_SetRule>,
    atOnce<BtlScriptCmd_SetSide>,
    atOnce<BtlScriptCmd_SetMember>,
    atOnce<BtlScriptCmd_SetStatus0>,
    atOnce<BtlScriptCmd_SetStatus1>,
    atOnce<BtlScriptCmd_SetSpeakers>,
    atOnce<BtlScriptCmd_SetRewards>,
    atOnce<BtlScriptCmd_PlaceChar>,
    atOnce<BtlScriptCmd_SetCharPos>,
    atOnce<BtlScriptCmd_SetCharDir>,
    atOnce<BtlScriptCmd_ShowChar>,
    atOnce<BtlScriptCmd_HideChar>,
    atOnce<BtlScriptCmd_SetAuraOn>,
    atOnce<BtlScriptCmd_SetAuraOff>,
    BtlScriptCmd_SetChargeFx,
    atOnce<BtlScriptCmd_ClearChargeFx>,
    atOnce<BtlScriptCmd_BurstChargeFx>,
    BtlScriptCmd_MoveChar,
    atOnce<BtlScriptCmd_StopCharMoves>,
    atOnce<BtlScriptCmd_LoadText>,
    atOnce<BtlScriptCmd_LoadLips>,
    nothing,
    atOnce<BtlScriptCmd_SetWindow>,
    BtlScriptCmd_FadeIn,
    BtlScriptCmd_FadeOut,
    atOnce<BtlScriptCmd_ResetFades>,
    atOnce<BtlScriptCmd_SetCamera>,
    BtlScriptCmd_MoveCamera,
    atOnce<BtlScriptCmd_ClearCamera>,
    BtlScriptCmd_ShakeCamera,
    atOnce<BtlScriptCmd_StopShake>,
    atOnce<BtlScriptCmd_PlayBgm>,
    BtlScriptCmd_StopBgm,
    BtlScriptCmd_PlaySe,
    BtlScriptCmd_PlayVoice,
    BtlScriptCmd_Talk,
    BtlScriptCmd_WaitButton,
};

void BtlScript_BindCommands()
{
    for (i32 i = 0; i < kBtlScriptCommands; i++)
        gBtlScriptCommands[i].handler = kHandlers[i];
    gBtlScriptCommands[kBtlScriptCommands].handler = nullptr;
}
