/*
 * Leads a battle through its states. The mode picks a table of handlers, and gBtlSeq holds the
 * running state with the data its handlers share. Each update calls the state's handler, which
 * returns the state it wants next; if that differs, the old one's exit and the new one's enter run
 * in that order. BtlSeq_Init() must come before the updates, and BtlSeq_Reset() enters the first
 * state itself.
 */
#include "battle/sequence.h"

#include "battle/battle.h"
#include "battle/result.h"
#include "battle/sequence/states.h"
#include "hud/menu/pause_menu.h"
#include "sound/stream.h"
#include "sys/heap.h"

#include <cstring>

Ref<BtlSeqWork> gBtlSeq;

constexpr BtlSeqState kReadyState = {BtlSeqReady_Enter, nullptr, BtlSeqReady_Update,
                                     BtlSeqReady_Exit,  nullptr, nullptr};
constexpr BtlSeqState kFightState = {BtlSeqFight_Enter, nullptr, BtlSeqFight_Update,
                                     nullptr,           nullptr, BtlPause_CheckOpen};
constexpr BtlSeqState kFinishState = {BtlSeqFinish_Enter, nullptr, BtlSeqFinish_Update, nullptr, nullptr, nullptr};
constexpr BtlSeqState kEndState = {BtlSeqEnd_Enter, nullptr, BtlSeqEnd_Update, BtlSeqEnd_Exit, nullptr, nullptr};

// The entries stand in the order of BtlSeqWork::State, which indexes them. Those left empty mark
// states that the mode doesn't have.
static const BtlSeqState gBtlSeqTblDefault[BtlSeqWork::kStates] = {
    {BtlSeqStageIntro_Enter, BtlSeqStageIntro_PreUpdate, BtlSeqStageIntro_Update, BtlSeqStageIntro_Exit, nullptr,
     BtlPause_CheckStart},
    {BtlSeqIntroTalk_Enter, BtlSeqIntroTalk_PreUpdate, BtlSeqIntroTalk_Update, BtlSeqIntroTalk_Exit, nullptr,
     BtlPause_CheckStart},
    kReadyState,
    kFightState,
    kFinishState,
    {BtlSeqWinTalk_Enter, BtlSeqWinTalk_PreUpdate, BtlSeqWinTalk_Update, BtlSeqWinTalk_Exit, nullptr,
     BtlPause_CheckStart},
    kEndState,
};

// Story battles: their script can skip the talks.
static const BtlSeqState gBtlSeqTblStory[BtlSeqWork::kStates] = {
    {},
    {BtlSeqIntroTalk_Enter, BtlSeqIntroTalk_PreUpdate, BtlSeqIntroTalk_Update, BtlSeqIntroTalk_Exit, BtlSeq_SkipTalk,
     BtlPause_CheckStart},
    kReadyState,
    kFightState,
    kFinishState,
    {BtlSeqWinTalk_Enter, BtlSeqWinTalk_PreUpdate, BtlSeqWinTalk_Update, BtlSeqWinTalk_Exit, BtlSeq_SkipTalk,
     BtlPause_CheckStart},
    kEndState,
};

static const BtlSeqState gBtlSeqTblPlain[BtlSeqWork::kStates] = {{},           {}, kReadyState, kFightState,
                                                                 kFinishState, {}, kEndState};

static const BtlSeqState *chooseTable(i32 mode)
{
    if (mode == kModeStory)
        return gBtlSeqTblStory;
    // This relies on the modes from lesson to demo being numbered in a row.
    return mode >= kModeLesson && mode <= kModeDemo ? gBtlSeqTblPlain : gBtlSeqTblDefault;
}

static const BtlSeqState *current(const BtlSeqWork *seq)
{
    return &seq->table[seq->state];
}

void BtlSeq_Init()
{
    gBtlSeq = Heap_New<BtlSeqWork>();
    BtlSeq_Reset();
}

void BtlSeq_Term()
{
    Heap_Free(gBtlSeq);
    gBtlSeq = nullptr;
}

static i32 BtlSeq_FirstState(const BtlSeqState *table)
{
    // Story tables begin with the talk and plain ones with the ready state, as the entries before
    // have no enter.
    for (i32 state = 0; state < BtlSeqWork::kStates; state++)
        if (table[state].enter)
            return state;
    return 0;
}

i32 BtlSeq_Reset()
{
    BtlSeqWork *seq = gBtlSeq;
    // This also puts the end check back on and both clocks to zero.
    std::memset(static_cast<void *>(seq), 0, sizeof *seq);
    // Set by hand, since the clock first works it out when it ticks, and the display would show 0
    // until then.
    seq->clock.secondsLeft = Battle_GetTimeLimit();
    seq->table = chooseTable(Battle_GetMode());
    seq->state = BtlSeq_FirstState(seq->table);
    for (i32 side = 0; side < 2; side++)
        Voice_Stop(side);
    // The state before gets no exit call here.
    current(seq)->enter(seq);
    return 1;
}

i32 BtlSeq_PreUpdate()
{
    if (current(gBtlSeq)->preUpdate)
        current(gBtlSeq)->preUpdate(gBtlSeq);
    return gBtlSeq->state;
}

// Some battles begin again instead of ending.
static bool beginsAgain()
{
    // Either a rematch has been asked for, or somebody left the ring in training.
    return Battle_IsRematchRequested() ||
           (Battle_GetMode() == kModeTraining && BattleResult_GetReason() & BattleResult::kRingOut);
}

i32 BtlSeq_Update()
{
    BtlSeqWork *seq = gBtlSeq;
    const i32 next = current(seq)->update(seq);
    if (next == seq->state)
        return 0;
    // The exit must run before the state changes, because current() looks the handler up by it.
    if (current(seq)->exit)
        current(seq)->exit(seq);
    seq->state = next;
    // The value is 99, far behind the table's end, so it's handled before current() is used again.
    // On a restart the state keeps it until BtlSeq_Reset().
    if (next == BtlSeqWork::kLeft) {
        if (!beginsAgain())
            return 1;
        gBattleWork.flags |= BattleWork::kRestart;
        return 0;
    }
    // A state that the mode lacks leads to the end: in a lesson the win talk is empty, so kFinish
    // is followed by kOver.
    if (!current(seq)->enter)
        seq->state = BtlSeqWork::kOver;
    current(seq)->enter(seq);
    return 0;
}

i32 BtlSeq_CallExtra()
{
    // In these tables just the story's two talks can be skipped; elsewhere the caller gets -1.
    if (!current(gBtlSeq)->skip)
        return -1;
    current(gBtlSeq)->skip(gBtlSeq);
    return 1;
}

i32 BtlSeq_IsAskedFor(const BtlSeqWork *seq)
{
    // States without a check, such as ready and finish, never react to the button.
    return current(seq)->check && current(seq)->check();
}

// Outside battles no state is running.
i32 BtlSeq_GetState()
{
    // As -1 is no state, the questions below answer no outside battles.
    return gBtlSeq ? gBtlSeq->state : -1;
}

i32 BtlSeq_IsFighting()
{
    return BtlSeq_GetState() == BtlSeqWork::kFighting;
}

i32 BtlSeq_IsFinish()
{
    return BtlSeq_GetState() == BtlSeqWork::kFinish;
}

void BtlSeq_SetEndCheckOff(i32 off)
{
    // BtlSeq_CheckBattleEnd() reads this, and results already set still end the battle.
    gBtlSeq->endCheckOff = off;
}

i32 BtlSeq_GetEndCheckOff()
{
    return gBtlSeq->endCheckOff;
}
