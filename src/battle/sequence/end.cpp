// The menu after a battle, and the way out.
#include "battle/battle.h"
#include "battle/result.h"
#include "battle/sequence/states.h"
#include "battle/tag.h"
#include "battle/tag/result.h"
#include "cameras/demo_camera.h"
#include "hud/menu/pause_menu.h"
#include "net/session.h"
#include "sys/screen/fade.h"

enum EndStep : i32 { kMenu, kFadesOut, kTagMenu };

static void fadeOut(BtlSeqWork *seq)
{
    Fade_GoOn(kFadePicture, kFadeToColour, 1.0_r); // a story may have darkened the picture
    Ramp_Start(&seq->ramp, 1.2_r, 0.0_r, 1.0_r);
    // From here on BtlSeqEnd_Update() just runs the ramp, and its end leaves the battle.
    seq->step = kFadesOut;
}

// The winner chooses what comes next, when two have played.
static i32 choosingPad()
{
    const bool isRankedWin = Port_RankedActive() && BattleResult_HasWinner();
    // With one pad and no ranked win, pad 0 chooses, even if side 1 has won.
    return isRankedWin || BtlPause_GetPadCount() != 1 ? BattleResult_GetWinnerSide() : 0;
}

void BtlSeqEnd_Enter(BtlSeqWork *seq)
{
    gBattleWork.flags |= BattleWork::kOutsideFight;
    // The tag battle's own result comes first. An aborted battle of any kind fades out at once,
    // and the menu is left to free battles.
    if (TagBattle_Active() && !BattleResult_IsAborted()) {
        TagBattle_ResultBegin();
        seq->step = kTagMenu;
    } else if (BattleResult_IsAborted() || Battle_GetMode() != kModeFree || TagBattle_Active()) {
        fadeOut(seq);
    } else {
        seq->step = kMenu;
        BtlPause_SetPad(choosingPad());
    }
}

i32 BtlSeqEnd_Update(BtlSeqWork *seq)
{
    switch (seq->step) {
    case kMenu:
        PauseMenu_Update(BtlPause_GetMenuPad(), 1);
        PauseMenu_Draw();
        // Asked after the menu has run, so an abort set there starts the fade in the same call.
        if (BattleResult_IsAborted())
            fadeOut(seq);
        break;
    case kFadesOut:
        // BtlSeq_Update() turns this value into the end of the battle or a new beginning.
        if (Ramp_Step(&seq->ramp))
            return BtlSeqWork::kLeft;
        break;
    case kTagMenu:
        if (TagBattle_ResultUpdate())
            fadeOut(seq);
        break;
    }
    return BtlSeqWork::kOver;
}

void BtlSeqEnd_Exit(BtlSeqWork *)
{
    if (DemoCam_IsInUse())
        DemoCam_Stop();
    // This is reset even if the camera was not in use.
    DemoCam_SetScaleHeight(0);
}
