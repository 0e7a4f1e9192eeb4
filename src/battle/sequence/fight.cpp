/*
 * Runs the fight and the finish after it. Each update handles the pause menu first and then asks
 * the judge whether the battle is decided; the result picks the next state. Two flags in
 * gBattleWork carry the pause: kMenuShown for the open menu, and kPaused, which also stops the
 * judge and its clocks. Where the fight can't stop, kPaused is not set, so it can be decided
 * behind the menu. The finish shows why it ended and waits for its ramp.
 */
#include "battle/battle.h"
#include "battle/replay.h"
#include "battle/result.h"
#include "battle/script/story.h"
#include "battle/sequence/states.h"
#include "battle/tag.h"
#include "core/environment.h"
#include "hud/hud.h"
#include "hud/menu/pause_menu.h"
#include "hud/notices.h"
#include "net/session.h"
#include "sound/sound.h"
#include "sound/stream.h"
#include "sys/pads/pad.h"
#include "watch/selftests/hud_menu_scene.h"

#include <cstdio>

void BtlSeqFight_Enter(BtlSeqWork *)
{
    // The ready state has set kReadyDone, and it ends here.
    gBattleWork.flags &= ~u64{BattleWork::kOutsideFight | BattleWork::kReadyDone};
    if (Battle_GetMode() == kModeMission)
        Hud_ShowAll(1);
}

// Online the fight goes on behind the menu.
static bool cannotStop()
{
    return Port_NetActive() || TagBattle_Network();
}

static void openPause()
{
    // The order of the cases matters: a demo ends and a running story event is cut off instead of
    // opening the menu.
    if (Battle_GetMode() == kModeDemo) { // ends with any button
        BattleResult_Set(BattleResult::kAborted, 0);
    } else if (BattleReplay_IsLoaded() && BattleReplay_IsActive() && BtlPause_GetPad() == 1) {
        return;
    } else if (Battle_GetMode() == kModeStory && BtlScript_IsEventRunning()) {
        BtlScript_AbortEvents(); // skips a scene of the story
    } else if (cannotStop()) {
        // Without kPaused the clocks and the judge go on.
        gBattleWork.flags |= BattleWork::kMenuShown;
    } else {
        gBattleWork.flags |= BattleWork::kMenuShown | BattleWork::kPaused;
        Adx_PauseSeVoice();
        Snd_SetPause(kSndBattle, 1);
    }
}

static void updatePause()
{
    const i32 pad = BtlPause_GetMenuPad();
    if (cannotStop()) {
        // This is global, so it must go back to 0 right after the menu's update, or other sounds
        // would be silenced, too.
        gPortSeSilent = BtlPause_IsOthers(); // makes no sound here
        if (!PauseMenu_Update(pad, 0))
            gBattleWork.flags &= ~u64{BattleWork::kMenuShown};
        gPortSeSilent = 0;
    } else if (!PauseMenu_Update(pad, 0)) {
        // Both flags and the battle's sounds, stopped together in openPause(), come back together.
        gBattleWork.flags &= ~u64{BattleWork::kMenuShown | BattleWork::kPaused};
        Snd_SetPause(kSndBattle, 0);
    }
}

static void tracePause(const BtlSeqWork *seq)
{
    static i32 last = -1;

    const i32 isOpen = (gBattleWork.flags & BattleWork::kMenuShown) != 0;
    const u32 pressed = gPad[0].gamePressed;
    // Reports when the menu opens or closes or a button is pressed. As last starts with -1, the
    // first call that gets this far always reports.
    if (!TagBattle_Network() || !Port_GetTestEnv("KLX_TAG_PAUSE_TEST") || (isOpen == last && !pressed))
        return;
    last = isOpen;
    std::fprintf(stderr, "tag native pause: clock=%d mode=%d menu=%d frozen=%d pressed=%x pads=%d poll=%d\n",
                 seq->clock.ticks, Battle_GetMode(), isOpen, (gBattleWork.flags & BattleWork::kPaused) != 0, pressed,
                 BtlPause_GetPadCount(), seq->table[seq->state].check != nullptr);
}

i32 BtlSeqFight_Update(BtlSeqWork *seq)
{
    HudMenuScene_Step();
    tracePause(seq);
    // Missions have no pause unless they are played as a tag battle.
    const bool canPause = Battle_GetMode() != kModeMission || TagBattle_Active();
    if (canPause && !(gBattleWork.flags & BattleWork::kMenuShown) && BtlSeq_IsAskedFor(seq))
        openPause();
    // Not an else: a menu opened just above gets its first update in the same call.
    if (gBattleWork.flags & BattleWork::kMenuShown)
        updatePause();
    // This call also ticks the clocks, so it must be made just once a frame.
    if (!BtlSeq_CheckBattleEnd())
        return BtlSeqWork::kFighting;

    // The fight may be decided while the menu is open, and the menu must not stay over what
    // follows.
    if (cannotStop() && gBattleWork.flags & BattleWork::kMenuShown && !BattleResult_IsAborted()) {
        PauseMenu_Reset();
        gBattleWork.flags &= ~u64{BattleWork::kMenuShown};
    }
    // Demos, tag battles and aborted battles skip the finish and go straight to the end.
    const bool hasFinish = Battle_GetMode() != kModeDemo && !TagBattle_Active() && !BattleResult_IsAborted();
    return hasFinish ? BtlSeqWork::kFinish : BtlSeqWork::kOver;
}

void BtlSeqFinish_Enter(BtlSeqWork *seq)
{
    // 0 and 1 are the notices of the ready state, so these go on from 2.
    enum { kKoNotice = 2, kPerfectNotice, kRingOutNotice, kTimeUpNotice };

    gBattleWork.flags |= BattleWork::kOutsideFight;
    // Started first, because the last case below replaces it with a shorter one.
    Ramp_Start(&seq->ramp, 3.5_r, 0.0_r, 1.0_r);
    if (BattleResult_IsKo())
        HudNotice_Show(BattleResult_IsPerfect() ? kPerfectNotice : kKoNotice);
    else if (BattleResult_IsTimeUp())
        HudNotice_Show(kTimeUpNotice);
    else if (BattleResult_GetReason() & BattleResult::kRingOut)
        HudNotice_Show(kRingOutNotice);
    else if (BattleResult_GetReason() & BattleResult::kInputRanOut)
        Ramp_Start(&seq->ramp, 1.1_r, 0.0_r, 1.0_r);
}

i32 BtlSeqFinish_Update(BtlSeqWork *seq)
{
    if (!Ramp_Step(&seq->ramp))
        return BtlSeqWork::kFinish;
    // A draw has nobody to speak. In a mode without a win talk BtlSeq_Update() goes on to the end
    // instead.
    return Battle_GetMode() != kModeMission && BattleResult_HasWinner() ? BtlSeqWork::kWinTalk : BtlSeqWork::kOver;
}
