/*
 * Keeps the player's volume percentages as atomics that start at 100 and fills them from the
 * settings.
 */
#include "audio/volume.h"

#include "core/settings.h"

std::atomic<i32> gPortMusicPercent = 100;
std::atomic<i32> gPortSePercent = 100;
std::atomic<i32> gPortVoicePercent = 100;
std::atomic<i32> gPortStagePercent = 100;

void Volume_LoadSettings()
{
    gPortMusicPercent = Port_Setting("music", 100);
    gPortSePercent = Port_Setting("effects", 100);
    // The effects volume must be loaded before this, since it is the fallback for voices and stage
    // sounds.
    gPortVoicePercent = Port_Setting("voices", gPortSePercent);
    gPortStagePercent = Port_Setting("stage_sounds", gPortSePercent);
}
