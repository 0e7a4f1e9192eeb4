/*
 * Runs the battle frame by frame until it is over. Battle_Loop deals with a pending restart and
 * with the lockstep step, then runs the jobs and one Battle_RunFrame, whose result ends the loop.
 * Within a frame, control goes from pads and scripts through the fighters' input to the battle's
 * update and only then to drawing, so a picture shows the state of its own frame.
 */
#include "ai/manager.h"
#include "battle/battle.h"
#include "battle/fighter/frame.h"
#include "battle/frame.h"
#include "battle/game.h"
#include "battle/random.h"
#include "battle/script/story.h"
#include "battle/sequence.h"
#include "battle/tag.h"
#include "battle/tag/assist.h"
#include "battle/tag/frame.h"
#include "battle/tag/lockstep.h"
#include "battle/tag/result.h"
#include "battle/tag/revive.h"
#include "battle/work.h"
#include "cameras/battle_camera.h"
#include "core/pace.h"
#include "hud/menu/training.h"
#include "net/rollback.h"
#include "net/session.h"
#include "objects/visibility.h"
#include "sound/sound.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/pads/pad.h"
#include "sys/tasks/job.h"
#include "sys/tasks/script.h"
#include "ui/mods.h"
#include "watch/selftests/tag_scenes.h"

static void runScripts()
{
    // A pause stops both script systems but nothing else here; the rest of the frame still runs
    // and draws.
    if (gBattleWork.flags & BattleWork::kPaused)
        return;
    Gsc_Update();
    BtlScript_Update();
}

static void updateWorld()
{
    Snd_Update();
    Snd_SendFighters();
    Training_Tick();
    BtlGame_PreUpdate();
    Battle_UpdateWork();
    BtlAiMgr_Update();
    TagScenes_HoldComputers();
    TagRevive_PrepareInput();
    TagAssist_PrepareInput();
    BtlChars_SampleInput();
}

// For a mod: the battle as two views, although it is played in one.
static void drawPresentationSplit()
{
    // BtlCam_PresentationSplitBegin has succeeded before this is called. Save and restore, drawing
    // on and off, and the camera's end must stay paired, so don't return early.
    BtlObj_PresentationSplitSave();
    Port_PresentationSplitDrawing(1);
    for (i32 view = 0; view < 2; view++) {
        BtlCam_SelectView(view);
        BtlCam_ApplyView(0);
        BtlObj_UpdateVisibility(view);
    }
    BtlObj_FinishVisibility(1);
    Battle_DrawSplit();
    Port_PresentationSplitDrawing(0);
    BtlObj_PresentationSplitRestore();
    BtlCam_PresentationSplitEnd();
}

static void draw(i32 allowsSplit)
{
    const PictureNumbers numbers;
    // The camera's begin must stay the last test: it may run only when drawPresentationSplit
    // follows and ends it.
    if (!gPortResim && Mods_SplitScreen() && BtlSeq_IsFighting() && BtlCam_PresentationSplitBegin())
        drawPresentationSplit();
    else if (Battle_IsSplitScreen() && allowsSplit)
        Battle_DrawSplit();
    else
        Battle_Draw();
    TagBattle_ResultDraw();
}

i32 Battle_RunFrame()
{
    const bool readsOnline = TagBattle_Network(); // lockstep has read the pads
    Gfx_BeginFrame();
    // Peers must see the pads before the scripts do.
    const bool readsFirst = Port_NetActive();
    if (!readsOnline && readsFirst)
        Pad_Update();
    runScripts();
    BtlChars_CheckStart();
    // Without a network the scripts run first. In each frame the pads are read in one of three
    // ways: by lockstep, above the scripts, or here.
    if (!readsOnline && !readsFirst)
        Pad_Update();
    if (TagBattle_Active())
        TagFrame_Update();

    updateWorld();
    const i32 allowsSplit = Battle_Update();
    TagScenes_Check();
    const i32 isOver = BtlGame_Update();
    TagOnline_SendHash();

    draw(allowsSplit);
    Gfx_EndFrame(2);
    Dma_Flush();
    return isOver;
}

void Battle_Loop()
{
    for (;;) {
        if (gBattleWork.flags & BattleWork::kRestart) {
            Battle_Restart();
            // Widened to 64 bits before it is inverted, so that the upper flags survive.
            gBattleWork.flags &= ~u64{BattleWork::kRestart};
        }

        const TagOnlineStep step = TagBattle_Network() ? TagOnline_Step() : TagOnlineStep::kGo;
        if (step == TagOnlineStep::kLost)
            return;
        // Goes back to the top without jobs or a frame, so nothing advances while a peer is
        // awaited.
        if (step == TagOnlineStep::kWait)
            continue;

        Job_Run();
        if (Battle_RunFrame())
            return;
    }
}
