// Sound effects and their banks.
#pragma once

#include "sys/types.h"

void Snd_Init();
void Snd_Update();
void Snd_PlaySe(i32 bank, i32 effect);

// An image of a sound bank. With `now` 0 the caller keeps it until the sound processor has taken it.
struct SndBankImage;
void Snd_LoadBank(i32 slot, SndBankImage *image, i32 now);
void Snd_LoadBankFile(i32 slot, i32 file);
void Snd_UnloadBank(i32 slot);
