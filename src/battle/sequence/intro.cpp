// The flight over the stage, and the call to fight.
#include "battle/battle.h"
#include "battle/sequence/states.h"
#include "cameras/demo_camera.h"
#include "hud/hud.h"
#include "hud/notices.h"

constexpr i32 kReadyNotice = 0, kFightNotice = 1;

void BtlSeqStageIntro_Enter(BtlSeqWork *seq)
{
    seq->step = 0;
    gBattleWork.flags |= BattleWork::kOutsideFight;
}

// Even steps begin one of the stage's three flights, odd ones run it.
void BtlSeqStageIntro_PreUpdate(BtlSeqWork *seq)
{
    // Steps 0, 2 and 4 begin flights 0, 1 and 2; the step then turns odd, so that none is begun
    // twice.
    if (seq->step % 2 || seq->step > 4)
        return;
    DemoCam_PlayStageAnim(seq->step / 2);
    seq->step++;
}

i32 BtlSeqStageIntro_Update(BtlSeqWork *seq)
{
    if (seq->step < 6 && !DemoCam_IsActive()) {
        // After flights 0 and 1 the step goes from 1 to 2 or from 3 to 4, and the next pre-update
        // begins another. The end of the third, at step 5, leads to the talk.
        if (seq->step < 4)
            BtlSeq_CrossFade();
        else
            return BtlSeqWork::kIntroTalk;
        seq->step++;
        return BtlSeqWork::kStageIntro;
    }
    return BtlSeq_IsAskedFor(seq) ? BtlSeqWork::kIntroTalk : BtlSeqWork::kStageIntro;
}

void BtlSeqStageIntro_Exit(BtlSeqWork *)
{
    // A flight is still active here when a button has cut it short.
    if (DemoCam_IsActive())
        DemoCam_Stop();
    BtlSeq_CrossFade();
}

void BtlSeqReady_Enter(BtlSeqWork *seq)
{
    gBattleWork.flags |= BattleWork::kOutsideFight;
    seq->step = 0;
    Ramp_Start(&seq->ramp, 0.8_r, 0.0_r, 1.0_r);
    Hud_ShowAll(1);
}

i32 BtlSeqReady_Update(BtlSeqWork *seq)
{
    if (!Ramp_Step(&seq->ramp))
        return BtlSeqWork::kReady;
    // Two ramps run in turn: step 0 waits before the notice, step 1 while it shows.
    if (seq->step == 1)
        return BtlSeqWork::kFighting;

    HudNotice_Show(kReadyNotice);
    // The fight's flag is cleared with the notice, before the state changes; kReadyDone marks the
    // time between until BtlSeqFight_Enter().
    gBattleWork.flags &= ~u64{BattleWork::kOutsideFight};
    gBattleWork.flags |= BattleWork::kReadyDone;
    Ramp_Start(&seq->ramp, 2.0_r, 0.0_r, 1.0_r);
    seq->step = 1;
    return BtlSeqWork::kReady;
}

void BtlSeqReady_Exit(BtlSeqWork *)
{
    HudNotice_Show(kFightNotice);
}
