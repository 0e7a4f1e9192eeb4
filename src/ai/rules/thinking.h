// Chooses what a fighter does next: the first rule that holds gives him its commands.
#pragma once

#include "platform/types.h"

struct BtlAiRuleList;
struct BtlAiSide;

void AiThink_Think(BtlAiSide *side);
void AiThink_EvalRules(BtlAiSide *side, const BtlAiRuleList *list);
void AiThink_TickCooldown(BtlAiSide *side);

// Up to where the rolls go that a run of rules shares.
i32 AiThink_GetRollRange(const BtlAiSide *side, i32 kind);
i32 AiThink_GetLowKiRange(const BtlAiSide *side);
i32 AiThink_RollGroupGate(BtlAiSide *side); // 1: he doesn't answer this

// The conditions that share a roll. Each takes its part of the range.
i32 AiThink_TestBasic(BtlAiSide *side);
i32 AiThink_TestWeighted(BtlAiSide *side, i32 byGauge);
i32 AiThink_TestMove(BtlAiSide *side);
i32 AiThink_TestSkill(BtlAiSide *side);

i32 AiThink_RollActRate(const BtlAiSide *side, i32 code);
i32 AiThink_GetBlastStep(const BtlAiSide *side); // how far his smash or rush is
