/*
 * Keeps the common files and reads them in. Common_Init makes the record that the others fill;
 * Common_LoadBoot then loads the boot file and sets buffers aside; Common_Reload reads into those
 * same buffers and waits until the queue is done.
 */
#include "sys/files/common.h"

#include "core/memory_map.h"
#include "sound/sound.h"
#include "sys/files/file.h"
#include "sys/heap.h"

Ref<CommonRes> gCommonRes;

namespace {

constexpr i32 kBootFile = 5;
constexpr i32 kSoundBankFile = 331;

// Outside the heap: battles need nearly all of it, however large these files are. The request names a file that can't
// be right.
Ref<u8> makeRoom(i32 file, i32 *size)
{
    *size = File_GetSize(file);
    const bool isUsable = 0 < *size && *size <= Heap_GetTotalSize();
    return isUsable ? static_cast<u8 *>(Port_GameBigAlloc(*size)) : nullptr;
}

Ref<u8> request(i32 file, u8 *buffer)
{
    return static_cast<u8 *>(File_Request(file, buffer));
}

} // namespace

void Common_Init()
{
    gCommonRes = Heap_New<CommonRes>();
}

void Common_LoadBoot()
{
    CommonRes *common = gCommonRes;
    common->bootFile = static_cast<u8 *>(File_LoadSync(kBootFile, nullptr));
    common->commonBattle = makeRoom(2, &common->commonBattleSize);
    common->commonEffects = makeRoom(3, &common->commonEffectsSize);
    common->commonRoster = makeRoom(4, &common->commonRosterSize);
}

void Common_Reload()
{
    CommonRes *common = gCommonRes;
    // A request still queued could otherwise write into these buffers or delay the wait below.
    File_CancelRequests();
    common->commonBattle = request(2, common->commonBattle);
    common->commonEffects = request(3, common->commonEffects);
    common->commonRoster = request(4, common->commonRoster);
    void *bank = File_TryRequest(kSoundBankFile);
    while (!File_UpdateRequests())
        ;
    // The queue is empty by now, so this frees no buffers, and `bank` stays valid until the sound
    // code has taken it.
    File_CancelRequests();
    Snd_LoadBank(kSndMenus, static_cast<SndBankImage *>(bank), 1);
    Heap_Free(bank);
}
