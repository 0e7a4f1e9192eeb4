// How loud a voice is, by where its fighter stands.
#pragma once

#include "voice/state.h"

float PortVoice_ProximityGain(float distance);

// For whoever is in a battle, those who aren't are silent. Outside of one, all voices are equal.
float Voice_GainOf(const VoicePeer &peer, const VoiceWishes &wishes, u64 now);
