// Lightning about fighters whose parameters have it, with or without an aura.
#pragma once

#include "platform/types.h"

// Of the first word of his parameters.
constexpr u32 kHasBolts = 1 << 2, kHasManyBolts = 1 << 3;

void EftBolt_Enable(i32 fighter);
void EftBolt_Disable(i32 fighter);
