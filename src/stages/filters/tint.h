// Colours over the whole picture.
#pragma once

#include "core/real.h"
#include "platform/types.h"

enum StgTintKind : i32 { kTintDark, kTintWhite, kTintFrontWhite, kTintFrontBlack };

void StgTint_Start(i32 tint, i32 fadesOut, Real seconds);
i32 StgTint_IsOn(i32 tint);
