#include "sys/files/common.h"

#include "sound/sound.h"
#include "sys/files/file.h"
#include "sys/heap.h"

Ref<CommonRes> gCommonRes;

namespace {

constexpr i32 kBootFile = 5;
constexpr i32 kSoundBankFile = 331;
constexpr i32 kSoundBank = 1;

Ref<u8> makeRoom(i32 file, i32 *size)
{
    *size = File_GetSize(file);
    return static_cast<u8 *>(Heap_Alloc(*size, 64, 0, kHeapAnyRegion));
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
    common->file2 = makeRoom(2, &common->file2Size);
    common->file3 = makeRoom(3, &common->file3Size);
    common->file4 = makeRoom(4, &common->file4Size);
}

void Common_Reload()
{
    CommonRes *common = gCommonRes;
    File_CancelRequests();
    common->file2 = request(2, common->file2);
    common->file3 = request(3, common->file3);
    common->file4 = request(4, common->file4);
    void *bank = File_Request(kSoundBankFile, nullptr);
    while (!File_UpdateRequests())
        ;
    File_CancelRequests();
    Snd_LoadBank(kSoundBank, static_cast<SndBankImage *>(bank), 1);
    Heap_Free(bank);
}
