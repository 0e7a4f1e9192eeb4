// Combos, follow-ups and ki blasts: blow by blow, with charges of changing length.
#pragma once

#include "ai/commands/sequence.h"

void BtlAiCombo_Dispatch(BtlAiSide *side);
void BtlAiFollow_Dispatch(BtlAiSide *side);
void BtlAiBlast_Dispatch(BtlAiSide *side);

extern const BtlAiPhase gBtlAiComboPhases[4], gBtlAiFollowPhases[4], gBtlAiBlastPhases[4];

// What they share.
void BtlAiAtk_Reset(i32 objId, BtlAiAtkWork *work);
void BtlAiAtk_Run(BtlAiSide *side);
void BtlAiAtk_End(BtlAiSide *side);

// How far he charges, 0 to 1: in a part of the cases for `full` tenths, else for fewer than `range` tenths.
Real BtlAiAtk_RollCharge(const BtlAiSide *side, i32 full, i32 range);
Real BtlAiAtk_RollBlastCharge(const BtlAiSide *side);

// The buttons of an attack.
enum BtlAiInput : i32 {
    kInputBlast,
    kInputBlastUp,
    kInputBlastDown,
    kInputSmash, // in any direction
    kInputGuard,
    kInputSidestep,
    kInputDash,
    kInputChase,
    kInputDashAside,
};
void BtlAiAtk_SetInput(BtlAiSide *side, i32 input);

// The next blow, by rows of percentages; 0: none of them.
i32 BtlAiAtk_PickOption(BtlAiSide *side, i32 rows);
i32 BtlAiAtk_PickLastStep(BtlAiSide *side, i32 rates);
