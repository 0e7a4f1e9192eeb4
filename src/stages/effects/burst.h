// The burst that carries a battle to another stage.
#pragma once

#include "platform/types.h"

bool EftBurst_Start(); // from the transition file; false when the disc has none
i32 EftBurst_IsBusy();
void EftBurst_End();
