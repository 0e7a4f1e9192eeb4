// The step machines of the game's modes. Each either fills the battle setup and returns 1, so that the battle runs, or
// writes another progress step and returns 0.
#pragma once

#include "platform/types.h"

i32 Hist_Main();
i32 Ub_Main();
i32 Tour_Main();
i32 Duel_Main();
i32 TrainMode_Main();
i32 Dc_Main();

// These never lead into a battle.
void EvoMode_Main();
void CharRefMode_Main();
void OptMode_Main();
void Qorin_Main();
