// The states of a battle's sequence, and what they share.
#pragma once

#include "battle/sequence.h"

// A state that lacks `enter` is left out.
struct BtlSeqState {
    void (*enter)(BtlSeqWork *seq);
    void (*preUpdate)(BtlSeqWork *seq);
    i32 (*update)(BtlSeqWork *seq); // returns the next state
    void (*exit)(BtlSeqWork *seq);
    void (*skip)(BtlSeqWork *seq);
    i32 (*check)(); // whether the player asks to skip or to pause
};

// The story's script does what the state would do, and ends it.
constexpr i32 kStepScripted = 99;

i32 BtlSeq_IsAskedFor(const BtlSeqWork *seq); // by the state's check
void BtlSeq_CrossFade();

// A fighter says a line. Numbers below 0 are silence.
void BtlSeq_Speak(i32 side, i32 character, i32 line);
bool BtlSeq_HasSpoken(BtlSeqWork *seq, i32 side); // or has had time enough to
void BtlSeq_EndTalk();
void BtlSeq_SkipTalk(BtlSeqWork *seq);

void BtlSeqStageIntro_Enter(BtlSeqWork *seq);
void BtlSeqStageIntro_PreUpdate(BtlSeqWork *seq);
i32 BtlSeqStageIntro_Update(BtlSeqWork *seq);
void BtlSeqStageIntro_Exit(BtlSeqWork *seq);

void BtlSeqIntroTalk_Enter(BtlSeqWork *seq);
void BtlSeqIntroTalk_PreUpdate(BtlSeqWork *seq);
i32 BtlSeqIntroTalk_Update(BtlSeqWork *seq);
void BtlSeqIntroTalk_Exit(BtlSeqWork *seq);

void BtlSeqReady_Enter(BtlSeqWork *seq);
i32 BtlSeqReady_Update(BtlSeqWork *seq);
void BtlSeqReady_Exit(BtlSeqWork *seq);

void BtlSeqFight_Enter(BtlSeqWork *seq);
i32 BtlSeqFight_Update(BtlSeqWork *seq);

void BtlSeqFinish_Enter(BtlSeqWork *seq);
i32 BtlSeqFinish_Update(BtlSeqWork *seq);

void BtlSeqWinTalk_Enter(BtlSeqWork *seq);
void BtlSeqWinTalk_PreUpdate(BtlSeqWork *seq);
i32 BtlSeqWinTalk_Update(BtlSeqWork *seq);
void BtlSeqWinTalk_Exit(BtlSeqWork *seq);

void BtlSeqEnd_Enter(BtlSeqWork *seq);
i32 BtlSeqEnd_Update(BtlSeqWork *seq);
void BtlSeqEnd_Exit(BtlSeqWork *seq);
