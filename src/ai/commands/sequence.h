// Carries out commands. The disc says which buttons each of their steps presses; a picker chooses among the steps of a
// stage, and a test says when the stage is done.
#pragma once

#include "ai/record.h"
#include "platform/types.h"

struct BtlAiRule;
struct BtlAiStepRec;

// Commands that the program knows.
enum BtlAiCommandId : i32 {
    kCommandNone = 1,
    kCommandPower = 2,
    kCommandInstant = 3,
    kCommandMove = 7,
    kCommandApproach = 10,
    kCommandFastDash = 14,
    kCommandCombo = 25,
    kCommandFollowUp = 26,
    kCommandLastBlow = 33,
    kCommandVanish = 46,
    kCommandBlasts = 54,
    kCommandPauseSkills = 61,
    kCommandHold = 63,
    kCommandPowerUp = 67,
    kCommandGuardSmash = 69,
};

void BtlAiSeq_Reset(BtlAiSeqState *seq);
void BtlAiSeq_PushRule(BtlAiSide *side, const BtlAiRule *rule);
void BtlAiSeq_Replace(BtlAiSide *side, i32 command); // everything by a single one

bool BtlAiSeq_HasFlag(i32 command, u32 flag);
i32 BtlAiSeq_IsInterrupted(const BtlAiSide *side, i32 command);
i32 BtlAiSeq_CheckStageAbort(BtlAiSide *side, i32 command);
i32 BtlAiSeq_CheckHeight(const BtlAiSide *side, i32 mode); // 0 too high, 1 too low
i32 BtlAiSeq_RollPowerUpChain(const BtlAiSide *side);
i32 BtlAiSeq_GetPowerUpIndex(i32 command); // of the follow-up that comes after it; -1 for none
const BtlAiStepRec *BtlAiSeq_GetStep(const BtlAiSide *side);

void BtlAiSeq_PhaseInit(BtlAiSide *side);
void BtlAiSeq_PhaseStart(BtlAiSide *side);
void BtlAiSeq_PhaseRun(BtlAiSide *side);
void BtlAiSeq_PhaseEnd(BtlAiSide *side);

using BtlAiPhase = void (*)(BtlAiSide *side);
extern const BtlAiPhase gBtlAiStateFuncs[4];

// Which of a number of steps comes; -1 ends the command.
constexpr i32 kPickers = 16;
using BtlAiPicker = i32 (*)(BtlAiSide *side, i32 count, i32 argument);
extern const BtlAiPicker gBtlAiPickFuncs[kPickers];

constexpr i32 kStepTests = 24;
using BtlAiStepTest = bool (*)(BtlAiSide *side);
extern const BtlAiStepTest gBtlAiStepFuncs[kStepTests];
