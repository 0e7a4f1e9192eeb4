/*
 * Sets the music volume to 64 and applies the save's mono setting.
 */
#include "sound/options.h"

#include "modes/save/save_data.h"
#include "sound/sound.h"
#include "sound/stream.h"

void SndOpt_Apply()
{
    Bgm_SetVolume(64);
    Snd_SetStereo(!gSaveData->soundMono);
}
