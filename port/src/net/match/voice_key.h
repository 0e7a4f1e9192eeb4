// The key of the match's voice room: the host makes it, and the joiner gets it. In a room in which more than these two
// have met, both say who their rival is.
#pragma once

#include "net/packets.h"

void VoiceKey_Forget();
void VoiceKey_Send(); // while a match runs
void Match_TakeVoiceKey(const Datagram &datagram);
