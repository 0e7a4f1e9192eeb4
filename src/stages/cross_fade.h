// The cross-fade from the last picture of one scene to the next.
#pragma once

#include "core/real.h"
#include "platform/types.h"

void ScrXfade_RequestCapture();
void ScrXfade_Start(i32 kind, Real duration);
