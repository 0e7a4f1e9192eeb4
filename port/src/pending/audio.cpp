// Until the mixer and the stream players are built.
#include "audio/adx.h"
#include "audio/device.h"
#include "audio/menu_movie.h"
#include "audio/netplay.h"
#include "audio/tag_sound.h"
#include "core/console.h"

#include <cstring>

// Weak symbols give way at link time: an ordinary definition of the same name in another object
// file replaces the one here without a duplicate-symbol error, and without one callers still link.
// What they get is silence: no player, no device, calls that do nothing. Only the DMA transfer
// does real work, since it moves memory and not sound.
#define PENDING __attribute__((weak))

PENDING void ADXT_Init() {}

PENDING PortAdxPlayer *ADXT_Create(i32, void *, i32)
{
    return nullptr;
}

PENDING void ADXT_SetReloadSct(PortAdxPlayer *, i32) {}
PENDING void ADXT_SetSvrFreq(PortAdxPlayer *, i32) {}
PENDING void ADXT_StartAfs(PortAdxPlayer *, i32, i32) {}
PENDING void ADXT_StartFname(PortAdxPlayer *, const char *) {}
PENDING void ADXT_Stop(PortAdxPlayer *) {}
PENDING void ADXT_Pause(PortAdxPlayer *, i32) {}
PENDING void ADXT_SetOutVol(PortAdxPlayer *, i32) {}
PENDING void ADXT_SetOutPan(PortAdxPlayer *, i32, i32) {}
PENDING void ADXT_SetOutputMono(i32) {}

PENDING i32 ADXT_GetOutVol(PortAdxPlayer *)
{
    return kAdxSilence;
}

// Agrees with the null players above: whoever waits for a stream to stop sees it stopped at the
// first look.
PENDING i32 ADXT_GetStat(PortAdxPlayer *)
{
    return kAdxStopped;
}

PENDING PortAdxPlayer *Adx_Player(i32)
{
    return nullptr;
}

PENDING u32 Port_AudioDevice()
{
    return 0;
}

PENDING void PortSe_BlankBegins(u32) {}
PENDING void PortSe_RunAgainEnds(u32, u32) {}
PENDING void Port_AdxTick() {}
PENDING void Port_AudioRefresh() {}
PENDING void PortAudio_World(i32, i32, i32, i32, const Vec4 *, const i32 *) {}

PENDING u8 *TagMenuMovie_Pixels(i32 *, i32 *, u32 *)
{
    return nullptr;
}

PENDING void TagMenuMovie_Maintain() {}

// Copies before it returns, so the data is in place at once. Entries with a null pointer or
// without a positive size are skipped silently, and the result is 1 even then or for an empty
// list.
PENDING i32 sceSifSetDma(const SifDmaEntry *list, i32 count)
{
    for (i32 i = 0; i < count; i++) {
        if (list[i].source && list[i].destination && list[i].size > 0)
            std::memcpy(list[i].destination, list[i].source, list[i].size);
    }
    return 1;
}

PENDING bool PortSe_HeardBefore(i32, i32, i32)
{
    return false;
}

PENDING void PortSe_Started(const PortSeVoice *) {}
PENDING void PortSe_BankRegistered(i32) {}
