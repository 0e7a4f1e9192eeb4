// The last picture of one scene stays and fades out over the next scene.
#pragma once

#include "core/real.h"
#include "platform/types.h"

void ScrXfade_Reset();

// At the cut, both: the picture is taken when this frame has been drawn.
void ScrXfade_RequestCapture();
void ScrXfade_Start(i32 capture, Real seconds);
i32 ScrXfade_IsActive();

void ScrXfade_PostDraw();
void ScrXfade_Update();
