// Streamed sound: music, a stage's ambience, two long effects and two voices.
//
// Volumes go from 0 to 128, pans from -64 (left) to 64. A status is 0 when stopped, 3 while playing, 5 at the end.
#pragma once

#include "platform/types.h"

enum AdxSlot {
    kMusicSlot,
    kAmbienceSlot,
    kEffectSlot,
    kVoiceSlot = 4,
    kAdxSlots = 6,
};

// In tenths of a decibel; -960 is silence.
i32 Adx_CalcOutVol(i32 slot, i32 volume);
i32 Adx_ConvPan(i32 pan);

void Adx_Play(i32 slot, i32 file, i32 volume, i32 pan);
void Adx_PlayPaused(i32 slot, i32 file, i32 volume, i32 pan);
void Adx_PlayFilePaused(i32 slot, const char *name, i32 volume, i32 pan);
void Adx_Resume(i32 slot);
void Adx_Stop(i32 slot);
i32 Adx_GetStat(i32 slot);
i32 Adx_IsStopped(i32 slot); // also at the end
void Adx_SetVolume(i32 slot, i32 volume);
void Adx_SetPan(i32 slot, i32 pan0, i32 pan1); // of the stream's two channels

// Makes the stream 12 dB quieter. Called once a frame until it is silent.
void Adx_FadeOutStep(i32 slot);

void Adx_SetMono(i32 mono);
void Adx_StopAll();
void Adx_PauseSeVoice(); // all but music and ambience
void Adx_ResumeSeVoice();

// The disc file of a piece of music, by its number in the game's lists. The player's songs lie elsewhere.
i32 Bgm_GetFile(i32 music);

void Bgm_Play(i32 file);
void Bgm_PlayEx(i32 file, i32 volume, i32 pan);
void Bgm_Stop();
void Bgm_SetVolume(i32 volume);
i32 Bgm_GetStat();
i32 Bgm_IsStopped();
i32 Bgm_IsSilent(); // also when it has been faded out: a song that loops never stops by itself
void Bgm_FadeOutStep();

void MapBgm_Play(i32 file);
void MapBgm_PlayEx(i32 file, i32 volume, i32 pan);
void MapBgm_Stop();
void MapBgm_SetVolume(i32 volume);
i32 MapBgm_GetStat();
i32 MapBgm_IsStopped();
void MapBgm_FadeOutStep();

// There are two streamed effects, 0 and 1, and two voices.
void StreamSe_Play(i32 effect, i32 file, i32 volume, i32 pan);
void StreamSe_PlayDefault(i32 effect, i32 file);
void StreamSe_PlayPaused(i32 effect, i32 file, i32 volume, i32 pan);
void StreamSe_PlayPausedDefault(i32 effect, i32 file);
void StreamSe_Resume(i32 effect);
void StreamSe_Stop(i32 effect);
i32 StreamSe_GetStat(i32 effect);
i32 StreamSe_IsStopped(i32 effect);
void StreamSe_FadeOutStep(i32 effect);

void Voice_Play(i32 voice, i32 file, i32 volume, i32 pan);
void Voice_PlayDefault(i32 voice, i32 file);
void Voice_PlayChara(i32 voice, i32 character, i32 line);
void Voice_PlayCharaEx(i32 voice, i32 character, i32 line, i32 volume, i32 pan);
void Voice_PlayPaused(i32 voice, i32 file, i32 volume, i32 pan);
void Voice_PlayPausedDefault(i32 voice, i32 file);
void Voice_Resume(i32 voice);
void Voice_Stop(i32 voice);
i32 Voice_GetStat(i32 voice);
i32 Voice_IsStopped(i32 voice);
void Voice_FadeOutStep(i32 voice);

// The file of a character's line, in the language that the player chose.
i32 Voice_CharaFile(i32 character, i32 line);
