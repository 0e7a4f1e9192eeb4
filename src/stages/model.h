// The stage's model: what of it a view shows, and its drawing.
#pragma once

#include "platform/types.h"

struct View;

void StgModel_InitStage();
void StgModel_Cull(const View *view);
void StgModel_Draw(const View *view);
