/*
 * Takes a battle from loading to unloading. Battle_Main sets the running mark, then calls
 * Battle_Init, Battle_Loop and Battle_Term in turn. Battle_Init sets up the systems and ends with
 * Battle_Restart, which puts them all in their starting state, so a first start and a later
 * restart share one path. Battle_Term takes the systems down again.
 */
#include "ai/manager.h"
#include "battle/battle.h"
#include "battle/emote.h"
#include "battle/fighter/table.h"
#include "battle/frame.h"
#include "battle/game.h"
#include "battle/replay.h"
#include "battle/result.h"
#include "battle/scene.h"
#include "battle/tag.h"
#include "battle/tag/assist.h"
#include "battle/tag/beans.h"
#include "battle/tag/fusion.h"
#include "battle/tag/lockstep.h"
#include "battle/tag/relay.h"
#include "battle/tag/result.h"
#include "battle/tag/revive.h"
#include "battle/work.h"
#include "cameras/battle_camera.h"
#include "console/console.h"
#include "hud/menu/training.h"
#include "menus/quit_question.h"
#include "peer/tag_room.h"
#include "sound/sound.h"
#include "sound/stream.h"
#include "stages/filters/filters.h"
#include "stages/model.h"
#include "stages/navigation.h"
#include "stages/stage.h"
#include "sys/dma.h"
#include "sys/gfx/ordering_table.h"
#include "sys/screen/fade.h"
#include "sys/tasks/job.h"
#include "ui/panels.h"

#include <cstdio>

i32 Battle_Main(i32)
{
    gBattleWork.running = 1;
    TagOnline_Reset();
    Battle_Init();
    Battle_Loop();

    // Asked before Battle_Term, because the answer is needed after the battle has been unloaded.
    const i32 wasLocalTag = TagBattle_Local();
    Battle_Term();
    if (wasLocalTag) {
        std::printf("tag local: finished and unloaded\n");
        std::fflush(nullptr);
    }
    gBattleWork.running = 0;
    return 1;
}

i32 Battle_Init()
{
    if (TagBattle_Network())
        PortQuit_Close();
    Port_TagBattleRenderSet(TagBattle_Active());
    Battle_Load();
    StgFx_Init();
    StgModel_InitStage();
    BtlChar_AllocAll(TagBattle_Count());
    BtlAiMgr_Init();
    BtlCam_Init();
    StgNav_Init();
    BtlGame_Init();
    Ot_Init();
    BtlScene_Init(0);
    // Comes after all the inits, since it resets the very systems they set up.
    Battle_Restart();
    PortPanels_SetBattleActive(1);
    return 0;
}

i32 Battle_Term()
{
    // The panels go off first here and come on last in Battle_Init, so they are active only while
    // the battle is complete.
    PortPanels_SetBattleActive(0);
    // Waits until the drawing in progress is through, before anything it may use is freed.
    sceGsSyncPath(0, 0);
    Port_TagBattleRenderSet(0);
    BattleResult_Finish();
    Adx_StopAll();
    BtlChar_FreeAll();
    BtlCam_Term();
    BtlScene_Term();
    Ot_Term();
    StgFx_Term();
    BtlStage_Term();
    BtlAiMgr_Term();
    StgNav_Term();
    BtlGame_Term();
    Battle_Unload();
    Fade_ResetAll();
    Dma_ResetBuffers();
    Job_Clear();
    return 0;
}

i32 Battle_Restart()
{
    constexpr i32 kMusicAndVoices = 60;

    sceGsSyncPath(0, 0);
    BtlEmote_Reset();
    Snd_StopBankAndResume(kMusicAndVoices);
    BtlCam_Reset();
    TagFusion_Reset();
    TagBattle_ResetPairs();
    // For a network battle the players are replaced before Battle_ResetWork, and the stage is
    // restarted after it. Keep both on their side of that call.
    if (TagBattle_Network()) {
        TagOnline_Reset();
        TagBattle_ReplacePlayers();
    }
    sTagResultActive = 0;
    if (TagBattle_Active())
        BattleReplay_SetActive(0);
    Battle_ResetWork();
    if (TagBattle_Network())
        TagOnline_RestartStage();
    BtlScene_Reset(0);
    StgFx_Reset();
    BtlGame_Reset();
    BtlStage_Reset();
    BtlChar_ResetAll();
    BtlAiMgr_Restart();
    Training_Restart();
    TagBeans_Reset();
    TagAssist_Reset();
    TagRelay_Reset();
    TagRevive_Reset();
    Fade_ResetAll();
    // Needs the fades cleared first; the new one then brings the picture in.
    Fade_Start(kFadePicture, kFadeToPicture, 1.0_r);
    return 0;
}
