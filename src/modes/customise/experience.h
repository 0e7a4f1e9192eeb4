// Levels for money: each unit buys a point of experience, and so many points a level.
#pragma once

#include "platform/types.h"

struct EvoZWork;

void EvoZ_OpenPurchase(EvoZWork *work);
void EvoZ_InputPurchase(EvoZWork *work);

// The money runs over point by point. The player may skip that.
void EvoZ_StartTransfer(EvoZWork *work);
void EvoZ_SkipTransfer(EvoZWork *work);
void EvoZ_UpdateExperience(EvoZWork *work);

i32 EvoZ_GetNextLevelExp(const EvoZWork *work); // 0 at the highest level
i32 EvoZ_GetLevelExp(const EvoZWork *work);     // that the current level took

i32 EvoZ_Pow(i32 a, i32 n); // n from 1
