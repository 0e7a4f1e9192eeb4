/*
 * Manages eight slots of effect banks, from file image to queued effect. Snd_SetupBank checks an
 * image and finds memory for it; header and sequence are then copied to buffers on the I/O
 * processor, while the samples pass through one shared staging buffer to the sound processor, at
 * once or bank by bank from Snd_Update. A slot's memory and uploadPending fields decide whether
 * effects may be queued for it. Snd_Init must come first, and Snd_Update sends the queued commands
 * before it moves the uploads on.
 */
#include "sound/sound.h"

#include "audio/adx.h"
#include "battle/fighter.h"
#include "battle/script/story.h"
#include "console/console.h"
#include "core/real.h"
#include "modes/save/save_data.h"
#include "sound/commands.h"
#include "sound/sound_memory.h"
#include "sound/stream.h"
#include "sys/disc_table.h"
#include "sys/dma.h"
#include "sys/files/file.h"
#include "sys/heap.h"
#include "sys/iop_heap.h"
#include "sys/memory.h"

#include <algorithm>
#include <bit>
#include <cstdio>
#include <cstring>
#include <iterator>

Ref<SndMgr> gSndMgr;
i32 gPortSeSilent;

// How loud each slot's effects are.
DISC_TABLE i32 gSndBankVolume[8];

namespace {

constexpr u32 kStagingSize = 0xA4800;
constexpr i32 kAllBanks = 255;
constexpr i32 kFullVolume = 127;

constexpr i32 kVoiceBanks[] = {16, 32};

struct PartSizes {
    u32 body, header, sequence;
};
// Other slots get memory to measure, but a body still has to fit in the staging buffer.
constexpr PartSizes kLargest = {kStagingSize, kStagingSize, kStagingSize};
constexpr PartSizes kStageSizes = {0x13800, 2048, 2048};
constexpr PartSizes kVoiceSizes = {0x8F000, 4096, 2048};

// Battles refill these slots in place, so they have room for the largest bank that may come. Null for other slots.
const PartSizes *fixedSizes(i32 flags)
{
    if (flags == kSndStage)
        return &kStageSizes;
    return flags == kVoiceBanks[0] || flags == kVoiceBanks[1] ? &kVoiceSizes : nullptr;
}

SndBank *slotOf(i32 flags)
{
    return &gSndMgr->banks[Snd_BankIndex(flags)];
}

const u8 *partOf(const SndBankImage *image, u32 offset)
{
    // Offsets are rounded down to a multiple of four, so 0x1003 is read as 0x1000.
    return reinterpret_cast<const u8 *>(image) + (offset & ~3u);
}

PartSizes sizesOf(const SndBankImage *image)
{
    return {image->header - image->body, image->sequence - image->header, image->end - image->sequence};
}

bool fits(const SndBankImage *image, const PartSizes &room)
{
    // The offsets must rise, or the unsigned differences in sizesOf would wrap to huge sizes.
    // Equal offsets pass, as a part may be empty.
    if (image->body < sizeof(SndBankImage) || image->header < image->body || image->sequence < image->header ||
        image->end < image->sequence || image->end > File_GetRoom(image))
        return false;
    const PartSizes sizes = sizesOf(image);
    return sizes.body <= room.body && sizes.header <= room.header && sizes.sequence <= room.sequence;
}

// The table of samples in the image's header: null when it doesn't lie there whole.
const u8 *vagInfo(const SndBankImage *image)
{
    constexpr u32 offsetField = 48;
    const u8 *header = partOf(image, image->header);
    const u32 size = image->sequence - image->header;
    // The word at 48 holds the table's offset, so the header needs at least 52 bytes before it can
    // be read.
    if (size < offsetField + 4)
        return nullptr;
    const u32 start = static_cast<u32>(SndHd_GetVagInfo(header) - header);
    if (start > size || size - start < 16)
        return nullptr;
    // The table stores its highest effect number, so there is one effect more. In 64 bits the sum
    // can't wrap to 0. With a highest number of 9, ten effects need 16 + 120 = 136 bytes.
    const u64 effects = u64{Mem_LoadWord(header + start + 12)} + 1;
    return 16 + effects * 12 <= size - start ? header + start : nullptr;
}

// Calls function(effect) for each looping effect below the limit.
template <class Function>
void forLoops(const SndBankImage *image, i32 limit, Function function)
{
    const u8 *info = vagInfo(image);
    if (!info)
        return;
    const i32 effects = static_cast<i32>(Mem_LoadWord(info + 12)) + 1;
    // After the 16 bytes at the start come four bytes per effect, then eight per effect with the
    // loop flag at byte 6. For ten effects the flags are at 62, 70 and so on up to 134.
    const u8 *loopFlag = info + 16 + 4 * effects + 6;
    for (i32 i = 0; i < std::min(effects, limit); i++, loopFlag += 8) {
        if (*loopFlag)
            function(i);
    }
}

// A bank without samples takes some memory, too: without any the slot would count as empty.
bool allocate(SndBank *bank, const PartSizes &sizes)
{
    // This comes first, so that on failure memory stays 0 and the slot still counts as empty.
    bank->memory = SpuHeap_Alloc(static_cast<i32>(std::max(sizes.body, 1u)));
    if (!bank->memory)
        return false;
    bank->memorySize = static_cast<i32>(sizes.body);
    bank->headerBufferSize = static_cast<i32>(sizes.header);
    bank->sequenceBufferSize = static_cast<i32>(sizes.sequence);
    bank->headerBuffer = static_cast<u8 *>(IopHeap_Alloc(bank->headerBufferSize));
    bank->sequenceBuffer = static_cast<u8 *>(IopHeap_Alloc(bank->sequenceBufferSize));
    return true;
}

// The image is null when its file is empty.
bool Snd_SetupBank(SndBank *bank, i32 flags, const SndBankImage *image, bool isNew)
{
    // Cleared before the checks, so a slot whose reload fails doesn't keep the old bank's effects.
    // The loop bits must start at 0 because SndHd_GetLoopBits only sets bits.
    bank->bodySize = 0;
    bank->highestEffect = 0;
    std::ranges::fill(bank->loopBits, 0);
    const PartSizes *fixed = fixedSizes(flags);
    // A fixed slot is measured against its own room even at first load, since a reload gets no new
    // memory.
    const bool isSound = image && fits(image, fixed ? *fixed : kLargest);
    if (image && !isSound)
        std::fprintf(stderr, "klw: the sound bank for slot %d is empty, damaged or too large\n", Snd_BankIndex(flags));
    // The slots that battles refill get their memory even without a bank: the next one may be sound.
    if (isNew && (isSound || fixed) && !allocate(bank, fixed ? *fixed : sizesOf(image))) {
        std::fprintf(stderr, "klw: no sound memory for the bank of slot %d\n", Snd_BankIndex(flags));
        return false;
    }
    if (!isSound)
        return false;
    const PartSizes sizes = sizesOf(image);
    // These point into the image and copy nothing, so the image must live until the samples have
    // been sent.
    bank->body = partOf(image, image->body);
    bank->header = partOf(image, image->header);
    bank->sequence = partOf(image, image->sequence);
    bank->bodySize = static_cast<i32>(sizes.body);
    bank->headerSize = static_cast<i32>(sizes.header);
    bank->sequenceSize = static_cast<i32>(sizes.sequence);
    bank->highestEffect = static_cast<u8>(SndHd_GetVagMax(image));
    SndHd_GetLoopBits(image, bank->loopBits);
    return true;
}

void startUpload(const SndBank *bank)
{
    // There is one staging buffer, so a second body must not be sent before the first has left it
    // for the sound memory.
    Dma_SendToIop(gSndMgr->staging, bank->body, bank->bodySize);
    Snd_SpuTransfer(gSndMgr->staging, bank->memory, bank->bodySize);
}

// The driver looks for chunks in the whole buffer, and those of a larger bank may lie there from before.
void sendPart(u8 *buffer, i32 room, const u8 *part, i32 size)
{
    Dma_SendToIop(buffer, part, size);
    // The difference can't be negative: fits has compared the part with a fixed slot's room, and
    // in other slots the buffer is exactly as large as the part.
    std::memset(buffer + size, 0, room - size);
}

void Snd_SendBank(SndBank *bank, i32 now)
{
    sendPart(bank->headerBuffer, bank->headerBufferSize, bank->header, bank->headerSize);
    sendPart(bank->sequenceBuffer, bank->sequenceBufferSize, bank->sequence, bank->sequenceSize);
    if (now) {
        startUpload(bank);
        Snd_SpuTransferWait();
    } else {
        // Only the samples wait. The header and the sequence have already been sent, and
        // advanceUploads does the rest.
        bank->uploadPending = 1;
    }
}

void abandonUpload(SndBank *bank)
{
    // A running transfer can't be dropped halfway, as it still writes to this bank's sample
    // memory; one that only waits is just forgotten.
    if (bank->uploadRunning)
        Snd_SpuTransferWait();
    bank->uploadPending = bank->uploadRunning = 0;
}

void sendAndRegister(SndBank *bank, i32 flags, i32 now)
{
    Snd_SendBank(bank, now);
    // With now 0 the driver knows the bank before its samples have arrived. Snd_PlaySeEx holds
    // effects back until then.
    Snd_RpcSetBank(flags, bank->memory, bank->headerBuffer, bank->sequenceBuffer);
}

SndBank *findUpload(i32 SndBank::*flag)
{
    SndBank *end = std::end(gSndMgr->banks);
    SndBank *bank = std::find_if(gSndMgr->banks, end, [=](const SndBank &b) { return b.*flag; });
    return bank == end ? nullptr : bank;
}

void advanceUploads()
{
    // At most one upload from here runs at a time. With two banks pending, the lower slot starts
    // first; the call that finds it finished clears its flags and starts the other at once.
    if (SndBank *bank = findUpload(&SndBank::uploadRunning)) {
        if (!Snd_SpuTransferCheck())
            return;
        bank->uploadPending = bank->uploadRunning = 0;
    }
    if (SndBank *bank = findUpload(&SndBank::uploadPending)) {
        // uploadPending stays set while the transfer runs, so that flag alone covers both waiting
        // and running uploads.
        bank->uploadRunning = 1;
        startUpload(bank);
    }
}

// The story's own lines have the voices to themselves.
bool isKeptByScript(i32 flags)
{
    return (flags == kVoiceBanks[0] && BtlScript_IsSlotBusy(0, 0)) ||
           (flags == kVoiceBanks[1] && BtlScript_IsSlotBusy(1, 0));
}

} // namespace

void Snd_Init()
{
    gSndMgr = Heap_New<SndMgr>();
    gSndMgr->staging = static_cast<u8 *>(IopHeap_Alloc(kStagingSize));
    SpuHeap_Init();
    sceSdRemoteInit();
    Port_SdStart();
    Snd_RpcInit();
    Snd_RpcSetVolume(kAllBanks, kFullVolume);
}

void Snd_Reset()
{
    Snd_RpcReset();
    // The transfer has to end before its flags are cleared, or a new upload could reuse the
    // staging buffer too early. The slots keep their memory.
    Snd_SpuTransferWait();
    for (SndBank &bank : gSndMgr->banks)
        bank.uploadPending = bank.uploadRunning = 0;
}

void Snd_Update()
{
    Snd_RpcFlush();
    advanceUploads();
}

void Snd_LoadBank(i32 flags, SndBankImage *image, i32 now)
{
    SndBank *bank = slotOf(flags);
    // An occupied slot is left as it is; it has to be unloaded first, or refilled with
    // Snd_ReloadBank.
    if (bank->memory)
        return;
    // Even a slot without memory may be marked as pending, by an earlier load that had no usable
    // bank.
    abandonUpload(bank);
    if (Snd_SetupBank(bank, flags, image, true))
        sendAndRegister(bank, flags, now);
    else
        bank->uploadPending = !now; // of nothing: the frames that a battle loads for must be the same for all online
}

void Snd_LoadBankFile(i32 flags, i32 file)
{
    void *image = File_TryLoad(file);
    // The 1 makes the load wait for the samples to be sent, as the image is freed right after it.
    Snd_LoadBank(flags, static_cast<SndBankImage *>(image), 1);
    Heap_Free(image);
}

void Snd_ReloadBank(i32 flags, SndBankImage *image, i32 now)
{
    SndBank *bank = slotOf(flags);
    if (!fixedSizes(flags) || !bank->memory)
        return;
    abandonUpload(bank);
    // The bank's effects are stopped before its header, sequence and samples are overwritten in
    // place.
    Snd_RpcStopBank(flags);
    if (Snd_SetupBank(bank, flags, image, false))
        sendAndRegister(bank, flags, now);
    else
        Snd_RpcFreeBank(flags);
}

void Snd_UnloadBank(i32 flags)
{
    SndBank *bank = slotOf(flags);
    if (!bank->memory)
        return;
    // An upload must not go on writing to sample memory that is about to be freed.
    abandonUpload(bank);
    SpuHeap_Free(bank->memory);
    IopHeap_Free(bank->headerBuffer);
    IopHeap_Free(bank->sequenceBuffer);
    bank->memory = 0;
    bank->headerBuffer = bank->sequenceBuffer = nullptr;
    Snd_RpcFreeBank(flags);
}

i32 Snd_IsBankLoaded(i32 flags)
{
    return slotOf(flags)->memory != 0;
}

i32 Snd_IsUploadDone()
{
    return !findUpload(&SndBank::uploadPending);
}

i32 Snd_PlaySe(i32 flags, i32 effect)
{
    return Snd_PlaySeEx(flags, effect, 64, 0, 0);
}

i32 Snd_PlaySeEx(i32 flags, i32 effect, i32 volume, i32 pan, i32 pitch)
{
    const SndBank *bank = slotOf(flags);
    if (!bank->memory || bank->uploadPending || isKeptByScript(flags))
        return -1;
    // While silent, effects are still queued, at volume 0, so callers get a handle as usual.
    const i32 scaled = gPortSeSilent ? 0 : Snd_ScaleVolume(Snd_BankIndex(flags), volume);
    return Snd_QueuePlay(flags, effect, scaled, Snd_ScalePan(pan), Snd_ScalePitch(pitch), Snd_IsLoopSe(flags, effect));
}

void Snd_StopSe(i32 flags, i32 effect)
{
    if (Snd_IsBankLoaded(flags))
        Snd_QueueStopId(flags, effect);
}

i32 Snd_StopHandle(i32 handle)
{
    return Snd_QueueStopHandle(handle);
}

void Snd_StopBank(i32 flags)
{
    Snd_RpcStopBank(flags);
}

void Snd_StopBankAndResume(i32 flags)
{
    // Stopping comes before the pause is lifted, so paused effects end instead of playing on.
    Snd_RpcStopBank(flags);
    Snd_RpcSetPause(flags, 0);
}

void Snd_SetPause(i32 flags, i32 pause)
{
    Snd_RpcSetPause(flags, pause);
}

void Snd_SetStereo(i32 stereo)
{
    Snd_RpcSetMono(!stereo);
    Adx_SetMono(!stereo);
}

void Snd_SendFighters()
{
    constexpr i32 mostEach = 4;
    i32 ids[2 * mostEach] = {};
    i32 count = 0;
    for (i32 fighter = 0; fighter < 2; fighter++) {
        const i32 sounds = std::min(BtlCharApi_GetSoundCount(fighter), mostEach);
        // The ids are packed without a gap: if the first fighter has two, those of the second
        // start at ids[2]. At most eight result, within the eleven that Snd_RpcSetFighters can
        // send.
        for (i32 i = 0; i < sounds; i++)
            BtlCharApi_GetSound(fighter, i, &ids[count++], nullptr, nullptr);
    }
    Snd_RpcSetFighters(count, ids);
}

i32 Snd_IsLoopSe(i32 flags, i32 effect)
{
    const SndBank *bank = slotOf(flags);
    if (!bank->memory || effect < 0 || effect >= SndBank::kLoopBits)
        return 0;
    // Effect 10 is bit 2 of byte 1.
    return bank->loopBits[effect / 8] >> effect % 8 & 1;
}

i32 Snd_GetVagMax(i32 flags)
{
    const SndBank *bank = slotOf(flags);
    return bank->memory ? bank->highestEffect : 0;
}

i32 Snd_ScaleVolume(i32 slot, i32 volume)
{
    // The division comes last to keep precision. Volume 64 with factors whose product is 576 gives
    // 64 * 576 / 1152 = 32.
    return std::clamp(volume * gSndBankVolume[slot] * gSaveData->effectVolume / kSndVolumeUnit, 0, kFullVolume);
}

i32 Snd_ScalePan(i32 pan)
{
    // -64 becomes 0, the middle 0 becomes 64, and 63 becomes 127.
    return std::clamp(pan, -64, 63) + 64;
}

i32 Snd_ScalePitch(i32 pitch)
{
    // An octave is 1200 cents or 64 steps, so a step is 18.75 cents and 16 steps are 300. The
    // limits match those of Snd_QueuePlay, which refuses anything beyond.
    return std::clamp(static_cast<i32>(Real(pitch) * 18.75_r), -1200, 1200);
}

i32 Snd_BankIndex(i32 flags)
{
    // The lowest set flag chooses the slot: 16 gives 4, and so does 48. Without any of the eight
    // flags it is slot 0, so the index stays within the array.
    return (flags & kAllBanks) ? std::countr_zero(static_cast<u32>(flags)) : 0;
}

i32 SndHd_GetVagMax(const SndBankImage *image)
{
    const u8 *info = vagInfo(image);
    // Without a usable table the result is 0, the same as for a bank whose only effect is number
    // 0.
    return info ? Mem_ReadS32(info + 12) : 0;
}

void SndHd_GetLoopBits(const SndBankImage *image, u8 *bits)
{
    // Bits are only added, so the caller clears the array first. Effects from 256 on have no bit
    // and are passed over.
    forLoops(image, SndBank::kLoopBits, [=](i32 effect) { bits[effect / 8] |= 1 << effect % 8; });
}

void SndHd_GetLoopFlags(const SndBankImage *image, u8 *flags)
{
    // The caller's array needs one byte more than the highest effect number, so at least one byte
    // is written even without a table.
    std::memset(flags, 0, SndHd_GetVagMax(image) + 1);
    forLoops(image, SndHd_GetVagMax(image) + 1, [=](i32 effect) { flags[effect] = 1; });
}

const u8 *SndHd_GetVagInfo(const u8 *header)
{
    // The header must reach past byte 51. vagInfo makes sure of that before the call and tests the
    // resulting position afterwards.
    return header + (Mem_LoadWord(header + 48) & ~3u);
}
