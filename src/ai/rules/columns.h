// How the computer's choices are shared out. For each group of situations the disc has rows of choices (columns), and a
// type of character a percentage for each of them.
#pragma once

#include "platform/types.h"

enum class BtlAiSituation : i16;
struct BtlAiSide;

extern u8 gAiKind0Choices[14][8]; // the choices of the first kind, by group

constexpr i32 kColumnKinds = 6;
constexpr i32 kAnswerKind = 5; // of the rules that are tested in every frame

i32 AiThink_GetGroupClass(BtlAiSituation situation); // kGroups for none
i32 AiThink_FindBasicColumn(i32 group, i32 value);
i32 AiThink_FindWeightColumn(const BtlAiSide *side); // of the condition that is being tested
i32 AiThink_GetWeight(const BtlAiSide *side, i32 column, bool byGauge);
i32 AiThink_GetSubRate(const BtlAiSide *side, i32 column, i32 table);
i32 AiThink_GetAnswerRate(const BtlAiSide *side, i32 column, i32 table);

i32 AiThink_IsCodeUsable(const BtlAiSide *side, i32 value);                      // he has what the choice needs
i32 AiThink_SumRates(const BtlAiSide *side, i32 kind, i32 row, bool onlyUsable); // a group's or a sub-group's row
void AiThink_BuildTotals(BtlAiSide *side);

i32 AiThink_GetActRate(const BtlAiSide *side, i32 code); // -1 for none

// What he has, as the disc sorts skills, techniques and abilities.
i32 AiThink_HasMoveKind(const BtlAiSide *side, i32 kind);
i32 AiThink_HasSkillKind(const BtlAiSide *side, i32 kind);
i32 AiThink_HasAbility(const BtlAiSide *side, u32 bits);
