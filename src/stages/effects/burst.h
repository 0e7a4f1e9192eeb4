// The burst that carries a battle to another stage.
#pragma once

#include "platform/types.h"

void EftBurst_Start(); // from the transition file
i32 EftBurst_IsBusy();
void EftBurst_End();
