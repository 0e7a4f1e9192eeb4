// Until sound and movies are built: silence, and a movie ends at once.
#include "sound/sound.h"
#include "sound/movie.h"
#include "sound/stream.h"

#define PENDING __attribute__((weak))

PENDING void Snd_Init() {}
PENDING void Snd_Update() {}

PENDING i32 Snd_PlaySe(i32, i32)
{
    return -1;
}

PENDING void Snd_LoadBank(i32, SndBankImage *, i32) {}
PENDING void Snd_LoadBankFile(i32, i32) {}
PENDING void Snd_UnloadBank(i32) {}
PENDING void Bgm_Play(i32) {}
PENDING void Adx_StopAll() {}
PENDING void Movie_Init() {}
PENDING void Movie_PlayOpening() {}
