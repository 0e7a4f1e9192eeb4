// The key of the match's voice room: the host makes it, and the joiner gets it.
#pragma once

#include "net/packets.h"

void VoiceKey_Forget();
void VoiceKey_Send(); // while a match runs
void Match_TakeVoiceKey(const Datagram &datagram);
