/*
 * Loads disc files from four archive partitions through the ADX library, either at once or by way
 * of a queue. A load at once opens the file, makes or checks a buffer and polls until the read has
 * ended. A queued one takes a descriptor from gFileReq.free, waits in gFileReq.pending and is
 * carried from state to state by File_UpdateRequests, which has to be called until it returns 1.
 * Heap blocks note the file they were filled from, which lets errors name it. File_InitAdx comes
 * first.
 */
#include "sys/files/file.h"

#include "audio/adx.h"
#include "battle/tag.h"
#include "core/files/host_files.h"
#include "core/host_state.h"
#include "core/start/exit.h"
#include "sys/disc_table.h"
#include "sys/heap.h"
#include "sys/vsync.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <set>
#include <string>
#include <string_view>

DISC_TABLE AdxPlayerSlot gAdxPlayerTbl[6];
DISC_TABLE char gFileRootDir[32];
DISC_TABLE char gFileDirName[32];

Ref<void> gAdxDvdFsParam[5];
Ref<void> gAdxFcacheParam[4];
FileRequestQueue gFileReq;

namespace {

enum QueueState : u32 {
    kIdle,
    kOpen,
    kRead,
    kWait,
    kFinish,
};

constexpr i32 kPartitionLoaded = 3;
constexpr i32 kPartitionTableSize = 2048;
constexpr const char *kPartitionNames[] = {"zuq4us0.afs", "zuq4us1.afs", "zuq4us2.afs", "zuq4us3.afs"};
Ref<void> sPartitionTables[4];

constexpr i32 kCacheSize = 400;
constexpr i32 kMaxPolls = 2400;

// A disc may need a moment; a file that is not there never comes.
constexpr i32 kOpenTries = 3;
constexpr i32 kExitNoRequest = 4;

// With the file's number. Effects and stages are bound again and again.
PORT_HOST_STATE std::set<std::pair<i32, std::string_view>> sLeftOut;

// The file that was read may be one that the player added.
[[noreturn]] void giveUp(i32 file, const char *name, const char *reason)
{
    constexpr const char *kRepair = "Run the setup (Klexane-setup) with your disc's image to repair the game's data.";
    constexpr const char *kReplace = "Take this file away, or put a whole one in its place.";
    if (name)
        Port_GiveUp(kRepair, "disc file %s: %s", name, reason);
    const DiscPlace place = File_GetPlace(file);
    char key[32], path[512];
    std::snprintf(key, sizeof key, "zuq4us%d/%05d.bin", place.partition, place.index);
    Port_FileOpenHost(key, path, sizeof path);
    // The path that would be opened is compared with the one in the game's own folder. If they
    // differ, the broken file is a replacement and the advice is another.
    const bool isOwn = std::string(Port_FileRoot()) + "/" + key == path;
    Port_GiveUp(isOwn ? kRepair : kReplace, "disc file %d: %s (%s)", file, reason, path);
}

AdxFile *openFile(i32 file, const char *name)
{
    for (i32 i = 0; i < kOpenTries; i++) {
        // The number decides; the name counts only when `file` is negative. Callers never get
        // null, as the program ends after the last try.
        if (AdxFile *handle = file < 0 && name ? ADXF_Open(name, nullptr) : File_OpenById(file))
            return handle;
    }
    giveUp(file, name, "it is missing");
}

i32 getSectors(i32 file)
{
    AdxFile *handle = openFile(file, nullptr);
    const i32 sectors = ADXF_GetFsizeSct(handle);
    ADXF_Close(handle);
    return sectors;
}

void *allocBuffer(i32 file, const char *name, i32 sectors)
{
    if (sectors == 0)
        giveUp(file, name, "it is empty");
    // Compared in sectors, so that the multiplication below can't overflow.
    if (sectors > Heap_GetTotalSize() / kSectorSize)
        giveUp(file, name, "it is too large");
    void *buffer = Heap_Alloc(sectors * kSectorSize, 64, 0, kHeapAnyRegion);
    return buffer ? buffer : Port_GameBigAlloc(sectors * kSectorSize);
}

// Some buffers have the size of the largest such file on the disc.
void checkRoom(i32 file, const char *name, const void *buffer, i32 sectors)
{
    // Buffers outside the heap have no known size and pass, since File_GetRoom gives 0xFFFFFFFF
    // for them.
    if (File_GetRoom(buffer) < static_cast<u32>(sectors) * kSectorSize)
        giveUp(file, name, "it is too large");
}

// Behind its end a file reads as zeros, whatever its buffer held before.
bool read(AdxFile *handle, i32 file, i32 sectors, void *buffer)
{
    if (DataBlock *block = Heap_FindData(buffer)) {
        const u32 size = static_cast<u32>(sectors) * kSectorSize;
        // checkRoom must have passed before: with less room than the file needs, the subtraction
        // would wrap.
        std::memset(static_cast<u8 *>(buffer) + size, 0, File_GetRoom(buffer) - size);
        block->file = std::max(file, 0);
    }
    return ADXF_ReadNw(handle, sectors, buffer) == sectors;
}

FileRequest *takeRequest()
{
    auto *request = static_cast<FileRequest *>(List_PopFront(&gFileReq.free));
    // In a tag battle an empty free list is no error: the queue is worked off here, in one go,
    // which puts descriptors back.
    if (request || !TagBattle_Active())
        return request;
    while (!File_UpdateRequests())
        ;
    return static_cast<FileRequest *>(List_PopFront(&gFileReq.free));
}

void *queueLoad(i32 file, i32 sectors, void *buffer, u32 flags)
{
    FileRequest *request = takeRequest();
    if (!request) {
        std::printf("file request descriptors exhausted\n");
        Port_Exit(kExitNoRequest);
    }
    request->flags = flags;
    request->file = file;
    request->sectors = sectors;
    request->buffer = buffer;
    List_PushBack(&gFileReq.pending, request);
    return buffer;
}

void File_AdxErrorCallback(void *, const char *) {}

} // namespace

void File_Init()
{
    File_InitAdx();
    File_LoadPartitions();
}

void File_InitAdx()
{
    gAdxDvdFsParam[0] = gFileRootDir;
    ADXPS2_SetupDvdFs(gAdxDvdFsParam);

    gAdxFcacheParam[0] = gFileDirName;
    // The library takes its parameters as pointers, so the numbers 16 and 400 travel as addresses.
    gAdxFcacheParam[1] = Ref<void>::at(16);
    gAdxFcacheParam[2] = Heap_Alloc(kCacheSize, 32, 0, kHeapAnyRegion);
    gAdxFcacheParam[3] = Ref<void>::at(kCacheSize);
    ADXPS2_LoadFcacheDvd(gAdxFcacheParam);

    ADXPS2_SetupThrd(nullptr);
    ADXT_Init();
    Vsync_InstallHandler();
    ADXERR_EntryErrFunc(File_AdxErrorCallback, nullptr);

    for (Ref<void> &table : sPartitionTables)
        table = Heap_Alloc(kPartitionTableSize, 32, 0, kHeapAnyRegion);
    for (AdxPlayerSlot &slot : gAdxPlayerTbl) {
        slot.work = static_cast<u8 *>(Heap_Alloc(slot.workSize, 32, 0, kHeapAnyRegion));
        slot.player = ADXT_Create(2, slot.work, slot.workSize);
        ADXT_SetReloadSct(slot.player, slot.reloadSectors);
        ADXT_SetSvrFreq(slot.player, 30);
    }

    File_LoadPartitionNw(0);
    File_WaitPartition(0);
    File_InitRequests();
}

i32 File_LoadPartitions()
{
    for (i32 partition = 1; partition < 4; partition++) {
        File_LoadPartitionNw(partition);
        File_WaitPartition(partition);
    }
    return ADXF_GetPtStat(3);
}

void File_InitRequests()
{
    // Both lists link the descriptors themselves, so each lies in at most one list at a time: free
    // now, pending once queued.
    List_Init(&gFileReq.free);
    List_Init(&gFileReq.pending);
    for (FileRequest &request : gFileReq.requests) {
        request.flags = 0;
        List_PushBack(&gFileReq.free, &request);
    }
    gFileReq.state = kIdle;
    gFileReq.handle = nullptr;
}

void File_LoadPartitionNw(i32 partition)
{
    ADXF_LoadPartitionNw(partition, kPartitionNames[partition], nullptr, sPartitionTables[partition]);
}

i32 File_IsPartitionLoaded(i32 partition)
{
    return ADXF_GetPtStat(partition) == kPartitionLoaded;
}

i32 File_WaitPartition(i32 partition)
{
    while (!File_IsPartitionLoaded(partition))
        ADXM_ExecMain();
    return 1;
}

i32 File_WaitPartitionTimeout(i32 partition)
{
    i32 status = 0;
    // After 2400 polls the last status is returned, loaded or not, so the caller has to compare
    // it. File_WaitPartition would go on for ever.
    for (i32 i = 0; i < kMaxPolls; i++) {
        status = ADXF_GetPtStat(partition);
        if (status == kPartitionLoaded)
            break;
        ADXM_ExecMain();
    }
    return status;
}

void *File_LoadSync(i32 file, void *buffer)
{
    return File_LoadSyncEx(file, nullptr, buffer);
}

void *File_TryLoad(i32 file)
{
    // Null for a file that is missing or empty, and when the heap is full, where File_LoadSync
    // would end the program or go outside the heap.
    void *buffer = File_IsOnDisc(file) ? Heap_Alloc(File_GetSize(file), 64, 0, kHeapAnyRegion) : nullptr;
    return buffer ? File_LoadSync(file, buffer) : nullptr;
}

void *File_LoadSyncByName(const char *name, void *buffer)
{
    return File_LoadSyncEx(-1, name, buffer);
}

void *File_LoadSyncEx(i32 file, const char *name, void *buffer)
{
    AdxFile *handle = openFile(file, name);
    const i32 sectors = ADXF_GetFsizeSct(handle);
    if (!buffer)
        buffer = allocBuffer(file, name, sectors);
    checkRoom(file, name, buffer, sectors);
    while (!read(handle, file, sectors, buffer))
        ;
    while (ADXF_GetStat(handle) != AdxFile::kReadEnded)
        ADXM_ExecMain();
    ADXF_Close(handle);
    return buffer;
}

i32 File_GetSize(i32 file)
{
    return getSectors(file) * kSectorSize;
}

bool File_IsOnDisc(i32 file)
{
    // Opened directly and just once, because openFile ends the program for a missing file.
    AdxFile *handle = File_OpenById(file);
    const bool hasContent = handle && ADXF_GetFsizeSct(handle) > 0;
    if (handle)
        ADXF_Close(handle);
    return hasContent;
}

AdxFile *File_OpenById(i32 file)
{
    const DiscPlace place = File_GetPlace(file);
    return ADXF_OpenAfs(place.partition, place.index);
}

void File_StartAdxById(PortAdxPlayer *player, i32 file)
{
    const DiscPlace place = File_GetPlace(file);
    ADXT_StartAfs(player, place.partition, place.index);
}

void *File_Request(i32 file, void *buffer)
{
    const i32 sectors = getSectors(file);
    // Marks buffers made here, which File_CancelRequests frees; a caller's own buffer stays with
    // the caller.
    const u32 flags = buffer ? 0 : FileRequest::kOwnsBuffer;
    if (!buffer)
        buffer = allocBuffer(file, nullptr, sectors);
    checkRoom(file, nullptr, buffer, sectors);
    return queueLoad(file, sectors, buffer, flags);
}

void *File_TryRequest(i32 file, void *buffer)
{
    // File_IsOnDisc goes first, as File_GetSize ends the program for a missing file. A file that
    // doesn't fit still queues an empty request, which passes through the same states and yields
    // null.
    const bool fits = File_IsOnDisc(file) && (!buffer || static_cast<u32>(File_GetSize(file)) <= File_GetRoom(buffer));
    return fits ? File_Request(file, buffer) : queueLoad(file, 0, nullptr, 0);
}

u32 File_GetRoom(const void *data)
{
    // From `data` to the block's end: in a block of 0x800 bytes at 0x1000, address 0x1200 has
    // 0x600 left.
    if (const DataBlock *block = Heap_FindData(data))
        return block->data.address() + static_cast<u32>(block->size) - Ref(data).address();
    // An address in the heap but in no block has no room; outside the heap the size is unknown and
    // no limit applies.
    return Heap_Holds(data) ? 0 : 0xFFFFFFFF;
}

void File_SetOrigin(const void *data, const void *source)
{
    const DataBlock *from = Heap_FindData(source);
    if (DataBlock *to = Heap_FindData(data))
        to->file = from ? from->file : 0;
}

void File_LeaveOut(const void *data, const char *what)
{
    const DataBlock *block = Heap_FindData(data);
    const i32 file = block ? block->file : 0;
    // Only the first report per file and text is printed. The set keeps a view of `what`, so pass
    // text that stays valid, such as a literal.
    if (sLeftOut.emplace(file, what).second)
        std::fprintf(stderr, "klw: disc file %d: %s is damaged and left out\n", file, what);
}

void File_Refuse(const void *data)
{
    const DataBlock *block = Heap_FindData(data);
    const bool isKnown = block && block->file;
    giveUp(isKnown ? block->file : 0, isKnown ? nullptr : "without a number", "it is damaged");
}

// Each state takes a call of its own on the fastest drive too: the loading screens count frames, and online peers must
// count the same.
i32 File_UpdateRequests()
{
    // Only the head of the list is worked on. A single request needs at least four calls: open,
    // read, wait and finish, and the last returns 1.
    auto *request = static_cast<FileRequest *>(List_GetHead(&gFileReq.pending));
    if (!request)
        return 1;

    switch (gFileReq.state) {
    case kIdle:
        // Done flags outlast their batch and are cleared when the next one starts. Further
        // requests of the same batch begin at kOpen and leave them.
        for (FileRequest &r : gFileReq.requests)
            r.flags &= ~FileRequest::kDone;
        gFileReq.state = kOpen;
        [[fallthrough]];
    case kOpen:
        // Without a buffer nothing is opened, and the null handle lets the request through the
        // next two states.
        if (request->buffer)
            gFileReq.handle = openFile(request->file, nullptr);
        gFileReq.state = kRead;
        return 0;
    case kRead:
        if (!gFileReq.handle || read(gFileReq.handle, request->file, request->sectors, request->buffer))
            gFileReq.state = kWait;
        return 0;
    case kWait:
        if (!gFileReq.handle || ADXF_GetStat(gFileReq.handle) == AdxFile::kReadEnded) {
            ADXF_Close(gFileReq.handle);
            gFileReq.handle = nullptr;
            gFileReq.state = kFinish;
        }
        return 0;
    case kFinish:
        request->flags |= FileRequest::kDone;
        List_Remove(&gFileReq.pending, request);
        List_PushBack(&gFileReq.free, request);
        gFileReq.state = List_GetCount(&gFileReq.pending) ? kOpen : kIdle;
        return gFileReq.state == kIdle;
    default:
        return 0;
    }
}

void File_CancelRequests()
{
    // The read is stopped before the buffers are freed, or it could still write into memory that
    // has a new owner.
    if (gFileReq.handle) {
        ADXF_Stop(gFileReq.handle);
        ADXF_Close(gFileReq.handle);
    }
    // Finished requests have left this list, so their buffers are not freed.
    for (ListNode *node = List_GetHead(&gFileReq.pending); node; node = List_GetNext(node)) {
        auto *request = static_cast<FileRequest *>(node);
        if (request->flags & FileRequest::kOwnsBuffer)
            Heap_Free(request->buffer);
        request->flags = 0;
    }
    gFileReq.state = kIdle;
    gFileReq.handle = nullptr;
    List_AppendList(&gFileReq.free, &gFileReq.pending);
}

i32 File_IsBusy()
{
    // A request just queued doesn't count until the first File_UpdateRequests;
    // File_GetPendingCount shows it at once.
    return gFileReq.state != kIdle;
}

i32 File_GetPendingCount()
{
    return List_GetCount(&gFileReq.pending);
}

FileRequestQueue *File_GetRequestQueue()
{
    return &gFileReq;
}
