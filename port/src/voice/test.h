// Switches voice chat on and off while teams fight, when a test asks for it: nobody may notice anything of it.
#pragma once

#include "platform/types.h"

void VoiceTest_World(i32 kind); // once a frame, of a battle
