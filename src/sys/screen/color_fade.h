// The colour that menus fade in from and out to. The battle's fades are in fade.h.
#pragma once

#include "platform/types.h"

void ColorFade_StartIn(u8 r, u8 g, u8 b, i32 frames);
void ColorFade_StartOut(u8 r, u8 g, u8 b, i32 frames);
void ColorFade_Update();
void ColorFade_Draw();
i32 ColorFade_IsFadingIn();
i32 ColorFade_IsFadingOut();
i32 ColorFade_IsInDone();
i32 ColorFade_IsOutDone();
