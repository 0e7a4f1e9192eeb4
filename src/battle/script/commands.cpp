/*
 * Binds the 46 commands of the battle scripts to their handlers. A handler gets a mode and the
 * command's work memory, and returns 1 when the command is done or 0 while it still waits. Two
 * wrappers cover the common cases: atOnce turns a plain function into a handler, and inBattle
 * passes the call on only when there are fighters. BtlScript_BindCommands copies the handlers by
 * position and must run before a script uses the table.
 */
#include "battle/script/commands.h"

#include "battle/fighter/record.h"
#include "battle/script/story_work.h"
#include "sys/disc_table.h"
#include "sys/tasks/operands.h"

DISC_TABLE GscCommand gBtlScriptCommands[kBtlScriptCommands + 1];

// For commands that are done when they begin.
template <void command()>
static i32 atOnce(i32 mode, void *)
{
    // Abort counts as a beginning too, so a skipped script still leaves its settings behind, while
    // other calls don't run the command a second time.
    if (BtlScript_Begins(mode))
        command();
    return 1;
}

// A script that sets up a battle runs before there is one: it describes fighters, and has none to steer.
template <GscHandler handler>
static i32 inBattle(i32 mode, void *work)
{
    return gBtlChars ? handler(mode, work) : 1;
}

static i32 nothing(i32, void *)
{
    return 1;
}

static i32 wait(i32 mode, void *)
{
    if (mode == kGscAbort)
        return 1;
    // The operand is in seconds and the clock runs 300 units in each: 1.5 ends the wait at 450.
    return mode == kGscUpdate && Gsc_GetCurrentTime() >= static_cast<i32>(Gsc_GetFloat() * 300.0_r);
}

static void setStory()
{
    gBtlScript.story = Gsc_GetInt();
}

// The position here picks the table entry, so a command without effect still needs its nothing, or
// the later handlers would shift.
static GscHandler *const kHandlers[kBtlScriptCommands] = {
    wait,
    atOnce<setStory>,
    nothing,
    inBattle<atOnce<BtlScriptCmd_EndEvent>>,
    inBattle<BtlScriptCmd_BeginScene>,
    inBattle<atOnce<BtlScriptCmd_EndScene>>,
    inBattle<atOnce<BtlScriptCmd_Battle>>,
    inBattle<BtlScriptCmd_SetResult>,
    atOnce<BtlScriptCmd_SetTriggers>,
    atOnce<BtlScriptCmd_SetRule>,
    atOnce<BtlScriptCmd_SetSide>,
    atOnce<BtlScriptCmd_SetMember>,
    atOnce<BtlScriptCmd_SetStatus0>,
    atOnce<BtlScriptCmd_SetStatus1>,
    atOnce<BtlScriptCmd_SetSpeakers>,
    atOnce<BtlScriptCmd_SetRewards>,
    inBattle<atOnce<BtlScriptCmd_PlaceChar>>,
    inBattle<atOnce<BtlScriptCmd_SetCharPos>>,
    inBattle<atOnce<BtlScriptCmd_SetCharDir>>,
    inBattle<atOnce<BtlScriptCmd_ShowChar>>,
    inBattle<atOnce<BtlScriptCmd_HideChar>>,
    inBattle<atOnce<BtlScriptCmd_SetAuraOn>>,
    inBattle<atOnce<BtlScriptCmd_SetAuraOff>>,
    inBattle<BtlScriptCmd_SetChargeFx>,
    inBattle<atOnce<BtlScriptCmd_ClearChargeFx>>,
    inBattle<atOnce<BtlScriptCmd_BurstChargeFx>>,
    inBattle<BtlScriptCmd_MoveChar>,
    inBattle<atOnce<BtlScriptCmd_StopCharMoves>>,
    atOnce<BtlScriptCmd_LoadText>,
    atOnce<BtlScriptCmd_LoadLips>,
    nothing,
    atOnce<BtlScriptCmd_SetWindow>,
    BtlScriptCmd_FadeIn,
    BtlScriptCmd_FadeOut,
    atOnce<BtlScriptCmd_ResetFades>,
    inBattle<atOnce<BtlScriptCmd_SetCamera>>,
    inBattle<BtlScriptCmd_MoveCamera>,
    inBattle<atOnce<BtlScriptCmd_ClearCamera>>,
    inBattle<BtlScriptCmd_ShakeCamera>,
    inBattle<atOnce<BtlScriptCmd_StopShake>>,
    atOnce<BtlScriptCmd_PlayBgm>,
    BtlScriptCmd_StopBgm,
    BtlScriptCmd_PlaySe,
    BtlScriptCmd_PlayVoice,
    inBattle<BtlScriptCmd_Talk>,
    BtlScriptCmd_WaitButton,
};

void BtlScript_BindCommands()
{
    for (i32 i = 0; i < kBtlScriptCommands; i++)
        gBtlScriptCommands[i].handler = kHandlers[i];
    gBtlScriptCommands[kBtlScriptCommands].handler = nullptr;
}
