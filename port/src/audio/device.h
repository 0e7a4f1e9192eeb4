// The sound device that all sound of the game goes to.
#pragma once

#include "platform/types.h"

// SDL's id of the device, which the first call opens; 0 when there is none, or none yet.
u32 Port_AudioDevice();
u32 Port_AudioPeekDevice(); // doesn't open it

// Whoever uses SDL's audio without that device asks for it here, from any thread. It is never ended: each start reports
// all devices as new.
bool Port_StartAudio();
