// Until the mixer and the stream players are built.
#include "audio/adx.h"
#include "audio/menu_movie.h"
#include "audio/tag_sound.h"
#include "core/console.h"

#include <cstring>

#define PENDING __attribute__((weak))

PENDING void ADXT_Init() {}

PENDING AdxPlayer *ADXT_Create(i32, void *, i32)
{
    return nullptr;
}

PENDING void ADXT_SetReloadSct(AdxPlayer *, i32) {}
PENDING void ADXT_SetSvrFreq(AdxPlayer *, i32) {}
PENDING void ADXT_StartAfs(AdxPlayer *, i32, i32) {}
PENDING void Port_AdxTick() {}
PENDING void Port_AudioRefresh() {}
PENDING void PortAudio_World(i32, i32, i32, i32, const Vec4 *, const i32 *) {}

PENDING u8 *TagMenuMovie_Pixels(i32 *, i32 *, u32 *)
{
    return nullptr;
}

PENDING void TagMenuMovie_Maintain() {}

PENDING i32 sceSifSetDma(const SifDmaEntry *list, i32 count)
{
    for (i32 i = 0; i < count; i++) {
        if (list[i].source && list[i].destination && list[i].size > 0)
            std::memcpy(list[i].destination, list[i].source, list[i].size);
    }
    return 1;
}
