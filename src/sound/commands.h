// What the game tells the driver of sound effects: single calls, and once a frame a queue of commands.
#pragma once

#include "console/console.h"
#include "core/ref.h"
#include "platform/types.h"

enum SndFunction : i32 {
    kSndInit,
    kSndTerm,
    kSndReset,
    kSndSetBank, // flags, sample memory, header, sequence
    kSndFreeBank,
    kSndSetMono,
    kSndSetPause,  // flags, pause
    kSndSetVolume, // flags, 0 to 127
    kSndFunction8,
    kSndTick,
    kSndStopBank,
    kSndFunction11,
    kSndFunction12,
    kSndRunQueue,
    kSndFunction14,
    kSndSetFighters,
};

struct SndCmd {
    enum Kind : u8 {
        kPlay,
        kStopEffect,
        kStopHandle,
    };

    Kind kind;
    u8 loop;
    u16 handle;
    u8 banks; // flags: an effect plays from each
    u8 effect;
    u8 volume; // 0 to 127
    u8 pan;    // 0 to 127, 64 in the middle
    i32 pitch; // in cents
};
static_assert(sizeof(SndCmd) == 12);

struct SndCmdQueue {
    static constexpr u32 kCapacity = 32;

    u32 count;
    SndCmd commands[kCapacity];
};
static_assert(sizeof(SndCmdQueue) == 388);

struct SndRpc {
    u32 reply[16];
    SifClient client;
    SndCmdQueue queue;
};
static_assert(sizeof(SndRpc) == 64 + 40 + 388);

union SndRpcArgs {
    u32 words[4];
    u16 halves[12];
    SndCmdQueue queue;
};

extern Ref<SndRpc> gSndRpc;
extern SndRpcArgs gSndRpcBuf;
extern u16 gSndSerial; // the next handle

void Snd_RpcInit();
u32 Snd_RpcCall(i32 function, const void *args, i32 bytes);
i32 Snd_RpcIsBusy();

void Snd_RpcTerm();
void Snd_RpcReset();
void Snd_RpcSetBank(i32 flags, u32 memory, const u8 *header, const u8 *sequence);
void Snd_RpcFreeBank(i32 flags);
void Snd_RpcSetMono(i32 mono);
void Snd_RpcSetPause(i32 flags, i32 pause);
void Snd_RpcSetVolume(i32 flags, i32 volume);
void Snd_RpcCmd8(u32 value);
void Snd_RpcStopBank(i32 flags);
void Snd_RpcCmd11(u32 first, u32 second);
void Snd_RpcCmd12(u32 value);
void Snd_RpcCmd14();
void Snd_RpcSetFighters(i32 count, const i32 *ids);

// Sends the frame's commands.
void Snd_RpcFlush();

// In the driver's units. Returns the new effect's handle, or -1 when a value is out of range or the queue is full.
i32 Snd_QueuePlay(i32 flags, i32 effect, i32 volume, i32 pan, i32 pitch, i32 loop);
void Snd_QueueStopId(i32 flags, i32 effect);
i32 Snd_QueueStopHandle(i32 handle); // 0 when it wasn't taken
