// Colours over the whole picture.
#pragma once

#include "core/math/types.h"

// The first two lie under the scene, the others over everything.
enum StgTintKind : i32 { kTintDark, kTintWhite, kTintFrontWhite, kTintFrontBlack };

void StgTint_Start(i32 tint, i32 fadesOut, Real seconds);
i32 StgTint_IsOn(i32 tint);
void StgTint_GetDarkColor(IVec4 *out); // r, g, b, a of the dark one as it is drawn; 0 while there is none

void StgTint_Init();
void StgTint_Reset(); // colours stay
void StgTint_Update();
void StgTint_DrawBack();
void StgTint_DrawFront();
void StgTint_Release(); // those that have faded out
