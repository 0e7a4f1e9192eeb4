// Colours what is far away, as the stage's file says; under water in another way.
#pragma once

#include "platform/types.h"

struct StgDepthTintSet;

void StgDepthTint_Init(i32 block);
void StgDepthTint_LoadParams();
void StgDepthTint_BuildClut(u32 *entries, StgDepthTintSet *set);
void StgDepthTint_Draw();
inline void StgDepthTint_Term() {}
