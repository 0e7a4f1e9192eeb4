// The player's volumes, in percent. The sound's threads read them.
#pragma once

#include "platform/types.h"

#include <atomic>

extern std::atomic<i32> gPortMusicPercent;
extern std::atomic<i32> gPortSePercent;
extern std::atomic<i32> gPortVoicePercent;
extern std::atomic<i32> gPortStagePercent;

void Volume_LoadSettings();
