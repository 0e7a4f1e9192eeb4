// The glare of the sky. On some stages it grows while the sun is in view, then the eye gets used to it.
#pragma once

#include "platform/types.h"

void StgGlare_Init(i32 block);

// Before the new stage's parameters are loaded: it goes by those of the stage before.
void StgGlare_Reset();
void StgGlare_LoadParams();
void StgGlare_Update();
void StgGlare_Draw();
inline void StgGlare_Term() {}
