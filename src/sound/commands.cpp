/*
 * Sends sound requests over one SIF RPC client to the driver. Direct calls place their arguments
 * in the shared gSndRpcBuf and go out at once, while play requests and stops of single effects
 * collect in gSndRpc's queue until Snd_RpcFlush sends them together. Snd_RpcInit must run first,
 * since the rest uses the client and the queue that it makes.
 */
#include "sound/commands.h"

#include "audio/tag_sound.h"
#include "sys/heap.h"

#include <algorithm>
#include <iterator>

Ref<SndRpc> gSndRpc;
SndRpcArgs gSndRpcBuf;
u16 gSndSerial;

namespace {

constexpr u32 kDriver = 0x2000004;
constexpr i32 kMaxPitch = 1200;
constexpr i32 kFightersBytes = sizeof gSndRpcBuf.halves;

void call(SndFunction function, i32 bytes)
{
    Snd_RpcCall(function, &gSndRpcBuf, bytes);
}

// Functions without arguments send a word too.
template <class... Words>
void callWith(SndFunction function, Words... words)
{
    // At most four arguments fit in words, as many as Snd_RpcSetBank has. Without any, the word
    // sent is whatever the buffer held.
    i32 count = 0;
    ((gSndRpcBuf.words[count++] = static_cast<u32>(words)), ...);
    call(function, std::max(count, 1) * 4);
}

void clearQueue()
{
    // The commands are zeroed too, so fields that a later command doesn't set go out as 0.
    gSndRpc->queue = {};
}

// Null when the queue is full.
SndCmd *addCommand(SndCmd::Kind kind)
{
    SndCmdQueue &queue = gSndRpc->queue;
    if (queue.count >= SndCmdQueue::kCapacity)
        return nullptr;
    SndCmd *command = &queue.commands[queue.count++];
    command->kind = kind;
    return command;
}

bool isByte(i32 value, i32 limit)
{
    return value >= 0 && value < limit;
}

} // namespace

void Snd_RpcInit()
{
    gSndRpc = Heap_New<SndRpc>();
    sceSifInitRpc(0);
    // A bind can return before the driver has registered, so it is repeated until the client has a
    // server.
    do
        sceSifBindRpc(&gSndRpc->client, kDriver, 0);
    while (!gSndRpc->client.server);
    callWith(kSndInit);
}

u32 Snd_RpcCall(i32 function, const void *args, i32 bytes)
{
    SndRpc *rpc = gSndRpc;
    // The arguments leave by DMA, which reads main memory, so the data cache is written back
    // first. Mode 0 waits for the reply.
    FlushCache(0);
    sceSifCallRpc(&rpc->client, function, 0, args, bytes, rpc->reply, sizeof rpc->reply, nullptr, nullptr);
    return rpc->reply[0];
}

i32 Snd_RpcIsBusy()
{
    return Port_SifIsBusy(&gSndRpc->client);
}

void Snd_RpcTerm()
{
    callWith(kSndTerm);
}

void Snd_RpcReset()
{
    clearQueue();
    callWith(kSndReset);
}

void Snd_RpcSetBank(i32 flags, u32 memory, const u8 *header, const u8 *sequence)
{
    callWith(kSndSetBank, flags, memory, Ref<const u8>(header).address(), Ref<const u8>(sequence).address());
}

void Snd_RpcFreeBank(i32 flags)
{
    callWith(kSndFreeBank, flags);
}

void Snd_RpcSetMono(i32 mono)
{
    callWith(kSndSetMono, mono);
}

void Snd_RpcSetPause(i32 flags, i32 pause)
{
    callWith(kSndSetPause, flags, pause);
}

void Snd_RpcSetVolume(i32 flags, i32 volume)
{
    callWith(kSndSetVolume, flags, volume);
}

void Snd_RpcCmd8(u32 value)
{
    callWith(kSndFunction8, value);
}

void Snd_RpcStopBank(i32 flags)
{
    callWith(kSndStopBank, flags);
}

void Snd_RpcCmd11(u32 first, u32 second)
{
    callWith(kSndFunction11, first, second);
}

void Snd_RpcCmd12(u32 value)
{
    callWith(kSndFunction12, value);
}

void Snd_RpcCmd14()
{
    callWith(kSndFunction14);
}

void Snd_RpcSetFighters(i32 count, const i32 *ids)
{
    // The count comes first, then room for eleven ids; further ones are dropped. All 24 bytes go
    // out whatever the count.
    u16 *out = gSndRpcBuf.halves;
    const i32 sent = std::min<i32>(count, std::size(gSndRpcBuf.halves) - 1);
    *out++ = static_cast<u16>(sent);
    std::copy_n(ids, sent, out);
    call(kSndSetFighters, kFightersBytes);
}

void Snd_RpcFlush()
{
    // The tick is sent even when no command waits. The queue goes out whole, 388 bytes, however
    // few commands it holds.
    callWith(kSndTick);
    if (gSndRpc->queue.count) {
        gSndRpcBuf.queue = gSndRpc->queue;
        call(kSndRunQueue, sizeof(SndCmdQueue));
    }
    clearQueue();
}

i32 Snd_QueuePlay(i32 flags, i32 effect, i32 volume, i32 pan, i32 pitch, i32 loop)
{
    if (pitch < -kMaxPitch || pitch > kMaxPitch || !isByte(volume, 128) || !isByte(pan, 128) || !isByte(effect, 256))
        return -1;
    SndCmd *command = addCommand(SndCmd::kPlay);
    if (!command)
        return -1;
    command->loop = loop != 0;
    // Handles wrap from 65535 to 0, so none equals the -1 of a refusal, and a refused effect uses
    // up no number.
    command->handle = gSndSerial++;
    command->banks = static_cast<u8>(flags);
    command->effect = static_cast<u8>(effect);
    command->volume = static_cast<u8>(volume);
    command->pan = static_cast<u8>(pan);
    command->pitch = pitch;
    Port_SeBind(command->handle, -1);
    return command->handle;
}

void Snd_QueueStopId(i32 flags, i32 effect)
{
    if (!isByte(effect, 256))
        return;
    if (SndCmd *command = addCommand(SndCmd::kStopEffect)) {
        command->banks = static_cast<u8>(flags);
        command->effect = static_cast<u8>(effect);
    }
}

i32 Snd_QueueStopHandle(i32 handle)
{
    // A negative handle, such as the -1 of a refused effect, takes no room in the queue.
    SndCmd *command = handle < 0 ? nullptr : addCommand(SndCmd::kStopHandle);
    if (command)
        command->handle = static_cast<u16>(handle);
    return command != nullptr;
}
