// Sounds that come some frames after an event.
#pragma once

#include "platform/types.h"

struct EftDelaySeEntry {
    i32 sound;
    i32 delay; // frames
};

void EftDelaySe_Start(i32 actor, const EftDelaySeEntry *sounds, i32 count);
