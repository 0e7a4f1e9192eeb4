// The console's own calls, as the game makes them: kernel, I/O processor, graphics and standard library.
//
// Most succeed at once and do nothing. Arguments without a name are the console's and mean nothing here.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

// Performs the transfer that was started on the channel, if any, and returns the channel's control register. The game
// asks for the register before it stores a start value and again while it waits, so a transfer runs at the next look.
u32 *Port_DmaChcr(i32 channel);

i32 GetThreadId();
i32 ChangeThreadPriority(i32, i32);
void FlushCache(i32);

// The part of a remote client that the game looks at.
struct SifClient {
    u32 reserved[9];
    u32 server;
};
void sceSifInitRpc(i32);
i32 sceSifBindRpc(SifClient *client, u32, u32);
i32 Port_SifIsBusy(SifClient *); // whether a remote call is still running
i32 sceSifRebootIop(const char *);
i32 sceSifSyncIop();
i32 sceSifLoadModule(const char *, i32, const char *);
i32 sceSifInitIopHeap();
void *sceSifAllocIopHeap(i32 size);
i32 sceSifFreeIopHeap(void *block);
i32 sceSifQueryTotalFreeMemSize();
i32 sceSifQueryMaxFreeMemSize();

// Transfers between the game's and the sound processor's memory. They are complete when the call returns.
struct SifDmaEntry {
    Ref<const void> source;
    Ref<void> destination;
    i32 size;
    u32 mode;
};
static_assert(sizeof(SifDmaEntry) == 16);
i32 sceSifSetDma(const SifDmaEntry *list, i32 count);
i32 sceSifDmaStat(u32);

// Calls a driver, which has finished when this returns. Both null arguments were a notice at the end.
void *sceSifCallRpc(SifClient *client, i32 function, i32 mode, const void *args, i32 bytes, void *reply, i32 replyBytes,
                    void *, void *);

// The sound library's remote call, with the two commands that the game uses.
inline constexpr i32 kSdTransfer = 0x80D0;
inline constexpr i32 kSdTransferStatus = 0x80F0; // 1 finished
i32 Port_SdCall(i32 kind, i32 command, i32 channel, i32 mode, const void *source, u32 address, i32 bytes);
i32 sceSdRemoteInit();
i32 Port_SdStart();

i32 sceFsReset();
i32 sceCdInit(i32);
i32 sceCdMmode(i32);
struct CdFile {
    u8 entry[36];
};
i32 sceCdSearchFile(CdFile *, const char *name); // not in this port: ends the process
i32 sceOpen(const char *, i32);
i32 sceLseek(i32, i32, i32);
i32 sceRead(i32, void *, i32 count);
i32 sceClose(i32);

void sceGsResetGraph(i32, i32, i32, i32);
void sceGsResetPath();
i32 sceGsSetDefStoreImage(void *, i32 base, i32, i32, i32, i32, i32 width, i32 height);
i32 sceGsExecStoreImage(void *, void *destination);
i32 sceGsSyncPath(i32 mode, i32);

i32 Port_StartSeed();     // the random seed at start
extern u64 gPortRandNext; // the state of the library's random generator
void Port_Srand(u32 seed);
i32 Port_Rand();

// Ends the process for a console function that has no host implementation.
[[noreturn]] void Console_Missing(const char *name);
