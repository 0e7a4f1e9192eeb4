/*
 * Answers the console's system calls on the host: many just return a fixed result, while a few do
 * real work. Looking up a DMA channel's control register is what runs a transfer started there, by
 * handing its addresses to the graphics code. Reading back the screen takes two calls in order:
 * the first stores the area in static variables, the second copies that area out. The random
 * generator keeps its whole state in one global, so seeding it fixes the sequence that follows.
 */
#include "console/console.h"

#include "core/host_state.h"
#include "core/memory_map.h"
#include "core/start/exit.h"
#include "gs/chain.h"
#include "gs/memory/memory.h"
#include "gs/thread/render_thread.h"

#include <cstdio>
#include <cstdlib>

namespace {

struct DmaChannel {
    u32 control;
    u32 reserved[3];
    u32 address;
    u32 reserved2[3];
    u32 quadwords;
    u32 reserved3[3];
    u32 tagAddress;
};

constexpr u32 kDmaStart = 0x100;
constexpr u32 kDmaModeMask = 0xC;
constexpr u32 kDmaChain = 0x4;
constexpr u32 kDmaTagTransfer = 0x40;

constexpr i32 kVif1 = 1;
constexpr i32 kGif = 2;

DmaChannel *channelRegisters(i32 channel)
{
    // Channel 4 lies outside the regular spacing. The others are 0x1000 apart, so channel 2 is at
    // 0x1000A000.
    const std::uintptr_t address = channel == 4 ? 0x1000B400 : 0x10008000 + channel * 0x1000;
    return reinterpret_cast<DmaChannel *>(address);
}

constexpr i32 kFreeIopMemory = 0x100000;
constexpr u32 kDefaultSeed = 0x12345678;

// What the game reads back of the screen.
PORT_GAME_STATE u16 sStoreBp, sStoreW, sStoreH;

} // namespace

PORT_GAME_STATE u64 gPortRandNext = 1;

u32 *Port_DmaChcr(i32 channel)
{
    DmaChannel *dma = channelRegisters(channel);
    if (dma->control & kDmaStart) {
        const bool chain = (dma->control & kDmaModeMask) == kDmaChain;
        if (channel == kGif)
            Port_GsGifChannel(chain ? dma->tagAddress : dma->address, dma->quadwords, chain);
        else if (channel == kVif1 && chain)
            Port_GsVif1Chain(dma->tagAddress, (dma->control & kDmaTagTransfer) != 0);
        // Clearing the start bit keeps the next look from running the same transfer again and
        // shows a waiting caller that it is over. It is cleared for channels that transfer nothing
        // here, too.
        dma->control &= ~kDmaStart;
    }
    return &dma->control;
}

i32 GetThreadId()
{
    return 1;
}

i32 ChangeThreadPriority(i32, i32)
{
    return 0;
}

void FlushCache(i32) {}

void sceSifInitRpc(i32) {}

i32 sceSifBindRpc(SifClient *client, u32, u32)
{
    // There is no remote side to supply a server, so the client's own address, cut to 32 bits, is
    // stored in its place.
    client->server = static_cast<u32>(reinterpret_cast<std::uintptr_t>(client));
    return 0;
}

i32 Port_SifIsBusy(SifClient *)
{
    return 0;
}

i32 sceSifRebootIop(const char *)
{
    return 1;
}

i32 sceSifSyncIop()
{
    return 1;
}

i32 sceSifLoadModule(const char *, i32, const char *)
{
    return 0;
}

i32 sceSifInitIopHeap()
{
    return 0;
}

void *sceSifAllocIopHeap(i32 size)
{
    return Port_LowAlloc(size);
}

i32 sceSifFreeIopHeap(void *block)
{
    Port_LowFree(block);
    return 0;
}

i32 sceSifQueryTotalFreeMemSize()
{
    return kFreeIopMemory;
}

i32 sceSifQueryMaxFreeMemSize()
{
    return kFreeIopMemory;
}

i32 sceSifDmaStat(u32)
{
    // A negative status means that the transfer is over, which holds because sceSifSetDma copies
    // before it returns.
    return -1;
}

i32 sceSdRemoteInit()
{
    return 0;
}

i32 Port_SdStart()
{
    return 0;
}

i32 sceFsReset()
{
    return 0;
}

i32 sceCdInit(i32)
{
    return 1;
}

i32 sceCdMmode(i32)
{
    return 1;
}

// The overlay loader is the only caller: the front end is part of the program, so there is nothing to open or read.
i32 sceOpen(const char *, i32)
{
    return 3;
}

i32 sceLseek(i32, i32, i32)
{
    return 0;
}

i32 sceRead(i32, void *, i32 count)
{
    // Reports the full count as read but leaves the buffer untouched.
    return count;
}

i32 sceClose(i32)
{
    return 0;
}

void sceGsResetGraph(i32, i32, i32, i32) {}

void sceGsResetPath() {}

i32 sceGsSetDefStoreImage(void *, i32 base, i32, i32, i32, i32, i32 width, i32 height)
{
    sStoreBp = static_cast<u16>(base);
    sStoreW = static_cast<u16>(width);
    sStoreH = static_cast<u16>(height);
    return 0;
}

i32 sceGsExecStoreImage(void *, void *destination)
{
    Gs_StoreImage(sStoreBp, sStoreW, sStoreH, destination);
    return 0;
}

i32 sceGsSyncPath(i32 mode, i32)
{
    return Gs_SyncPath(mode != 0);
}

i32 Port_StartSeed()
{
    const char *seed = std::getenv("KLW_SEED");
    // Base 0 accepts decimal, 0x for hexadecimal and a leading 0 for octal. Text that is no number
    // gives 0, not the default.
    return static_cast<i32>(seed ? std::strtoul(seed, nullptr, 0) : kDefaultSeed);
}

void Port_Srand(u32 seed)
{
    gPortRandNext = seed;
}

i32 Port_Rand()
{
    gPortRandNext = gPortRandNext * 0x5851F42D4C957F2D + 1;
    // Takes the upper half of the state without its top bit, so the result is never negative.
    // After a seed of 0 the state becomes 1 and the first result is 0.
    return static_cast<i32>(gPortRandNext >> 32 & 0x7FFFFFFF);
}

i32 sceCdSearchFile(CdFile *, const char *)
{
    Console_Missing("sceCdSearchFile");
}

void Console_Missing(const char *name)
{
    std::printf("klw: not implemented yet: %s\n", name);
    Port_Exit(3);
}
