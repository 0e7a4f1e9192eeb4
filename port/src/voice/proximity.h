// How loud a voice is, by where its fighter stands.
#pragma once

#include "voice/state.h"

float PortVoice_ProximityGain(float distance);

// Who isn't in the battle is silent there. Outside of one, all voices are equal.
float Voice_GainOf(i32 seat, const VoiceWishes &wishes, u64 now);
