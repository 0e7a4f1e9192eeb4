// Lightning about fighters whose parameters have it, with or without an aura.
#pragma once

#include "platform/types.h"

void EftBolt_Enable(i32 fighter);
void EftBolt_Disable(i32 fighter);
