// How the parts of a stage's model meet what is drawn already.
#pragma once

#include "platform/types.h"

void StgModel_SetDrawEnv();
void StgModel_SetAnimDrawEnv();
void StgModel_SetTestOpaque();
void StgModel_SetTestDefault();
void StgModel_SetTestDebris();

// From now on each pixel takes only the first surface: what lies behind a window shows through it once.
void StgModel_SetBlendEnv();

void StgModel_WriteDepth(bool on);
