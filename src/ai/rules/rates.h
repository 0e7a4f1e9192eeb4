// Percentages of the computer's play. They grow or shrink with its level.
#pragma once

#include "ai/data.h"
#include "core/real.h"

struct BtlAiSide;

i32 BtlAi_ScaleByLevel(i32 level, i32 lowest, i32 highest); // levels 0 to 29
void BtlAi_ScaleByGauge(const BtlAiSide *side, i32 *lowest, i32 *highest);
Real BtlAi_GetLowGaugeFactor(const BtlAiSide *side);

// One of his type's percentages, or of his own; places are those of the blocks in data.h.
i32 BtlAi_GetTypeRate(const BtlAiSide *side, i32 place);
i32 BtlAi_GetFighterRate(const BtlAiSide *side, i32 place);

// Of a group's column in a table of the type's that has 8 or 4 columns. byGauge: the more max power, the less.
i32 BtlAi_GetPairRate(const BtlAiSide *side, i32 group, i32 column, i32 table, bool byGauge);
i32 BtlAi_GetQuadRate(const BtlAiSide *side, i32 group, i32 column, i32 table, bool byGauge);

// Tables by level have five rows.
constexpr i32 kLevelRows = 5;
i32 BtlAi_GetLevelRow(i32 level);

i32 BtlAi_Roll(); // 0 to 99
