// The conditions of the computer's rules. Each takes the rule's argument and answers 0 or 1.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlAiSide;

// Rules name conditions by codes, and the disc says which slot each code leads to. A code without one never holds.
constexpr i32 kConditionCodes = 128;
extern i32 gAiConditionOfCode[kConditionCodes];
i32 BtlAi_GetConditionSlot(i32 code);
i32 BtlAi_TestCondition(BtlAiSide *side, i32 code, i32 argument);

constexpr i32 kSlotSparesKi = 38; // a slot whose choices depend on his ki

// Those that share a roll by their rates (weights.cpp), and with rates of the type.
i32 AiThCond_Basic(BtlAiSide *side, i32 argument);
i32 AiThCond_BasicUnpowered(BtlAiSide *side, i32 argument);
i32 AiThCond_Weighted(BtlAiSide *side, i32 argument);
i32 AiThCond_WeightedIfStepsIn(BtlAiSide *side, i32 argument);
i32 AiThCond_WeightedIfAbility(BtlAiSide *side, i32 argument);
i32 AiThCond_WeightedByHeight(BtlAiSide *side, i32 argument);
i32 AiThCond_Move(BtlAiSide *side, i32 argument);
i32 AiThCond_Skill(BtlAiSide *side, i32 argument);
i32 AiThCond_ActRateByFlags(BtlAiSide *side, i32 argument);
i32 AiThCond_MiscRate0Or3(BtlAiSide *side, i32 argument);
i32 AiThCond_MiscRate1(BtlAiSide *side, i32 argument);
i32 AiThCond_MiscRate2(BtlAiSide *side, i32 argument);
i32 AiThCond_MiscRate4(BtlAiSide *side, i32 argument);
i32 AiThCond_AnswerDown(BtlAiSide *side, i32 argument);
i32 AiThCond_AnswerRecovery(BtlAiSide *side, i32 argument);
