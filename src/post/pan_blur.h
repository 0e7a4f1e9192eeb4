// Smears the scenery while the camera swings round.
#pragma once

#include "platform/types.h"

struct StgPanBlurView;

void StgPanBlur_Init(i32 block);
void StgPanBlur_Term();
void StgPanBlur_Draw();

// Follows the view's camera. 1 when the view is to be blurred.
i32 StgPanBlur_UpdateView(StgPanBlurView *view);
void StgPanBlur_CopyScreen();
void StgPanBlur_DrawView(const StgPanBlurView *view, i32 split);
