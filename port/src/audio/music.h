// Music that isn't in the game's own format: songs that the player has added, and lossless copies of the game's music.
#pragma once

#include "platform/types.h"

// A playing MP3, WAV or FLAC file.
struct PortMaSound;

i32 PortMa_Format(const char *path);                   // 1 for a file that can be played here
PortMaSound *PortMa_Start(const char *path, i32 loop); // silent until its volume is set
void PortMa_Stop(PortMaSound *sound);
void PortMa_SetVolume(PortMaSound *sound, float gain);
void PortMa_SetPan(PortMaSound *sound, i32 pan0, i32 pan1); // the stream player's pans
void PortMa_Pause(PortMaSound *sound, i32 pause);
i32 PortMa_AtEnd(PortMaSound *sound);
i32 PortMa_Blanks(const char *path);        // how many vertical blanks the file lasts
i32 Music_GetBlanks(u64 samples, u64 rate); // the same for so many samples; 0 without a rate
void PortMa_SetMono(i32 mono);              // for sounds that start from now on

// The decoder of a lossless copy. It opens only when the copy has exactly this form.
struct PortPcmDecoder;

PortPcmDecoder *PortPcm_Open(const char *path, i32 channels, i32 rate, u32 frames);
u32 PortPcm_Read(PortPcmDecoder *decoder, i16 *out, u32 frames);
i32 PortPcm_Seek(PortPcmDecoder *decoder, u32 frame);
void PortPcm_Close(PortPcmDecoder *decoder);

// One of these tracks at random, but not the last one again. Without a list, one of the game's battle themes.
i32 PortSongs_SelectorTrack(const i32 *tracks, i32 count);
