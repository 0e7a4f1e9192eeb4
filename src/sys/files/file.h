// Disc files: loads that wait, and a queue of loads that the game steps once a frame.
//
// A file is known by its number, which also says in which of the disc's four partitions it lies.
#pragma once

#include "core/ref.h"
#include "platform/types.h"
#include "sys/containers/list.h"

struct AdxFile;
struct PortAdxPlayer;

struct FileRequest : ListNode {
    static constexpr u32 kOwnsBuffer = 1;
    static constexpr u32 kDone = 0x10; // since the queue last started

    u32 flags;
    i32 file;
    i32 sectors;
    Ref<void> buffer;
};
static_assert(sizeof(FileRequest) == 24);

struct FileRequestQueue {
    u32 state;
    Ref<AdxFile> handle;
    List free;
    List pending;
    FileRequest requests[32];
};

struct DiscPlace {
    i32 partition;
    i32 index;
};
constexpr DiscPlace File_GetPlace(i32 file)
{
    if (file >= 0x20000)
        return {3, file - 0x20000};
    if (file >= 68800 || file < 1)
        return {0, file - 68800};
    return file >= 3400 ? DiscPlace{2, file - 3400} : DiscPlace{1, file - 1};
}

// The players of music and voices. File_InitAdx makes them.
struct AdxPlayerSlot {
    u32 unused;
    i32 workSize;
    i32 reloadSectors;
    Ref<u8> work;
    Ref<PortAdxPlayer> player;
};
static_assert(sizeof(AdxPlayerSlot) == 20);
extern AdxPlayerSlot gAdxPlayerTbl[6];

void File_Init();
void File_InitAdx();
i32 File_LoadPartitions();
void File_InitRequests();

void File_LoadPartitionNw(i32 partition);
i32 File_IsPartitionLoaded(i32 partition);
i32 File_WaitPartition(i32 partition);
i32 File_WaitPartitionTimeout(i32 partition);

// These return the buffer. Given none they take one from the game heap, in whole sectors; it then belongs to the
// caller. Some callers pass the size as well: the disc knows it better. Without the file, or with an empty one where a
// buffer is asked for, the program ends.
void *File_LoadSync(i32 file, void *buffer);
void *File_LoadSyncByName(const char *name, void *buffer);
void *File_LoadSyncEx(i32 file, const char *name, void *buffer);
void *File_Request(i32 file, void *buffer);

// For what the game can do without: null when the file is missing or the heap has no room for it.
void *File_TryLoad(i32 file);

// The same in the queue. A file that is missing or empty, as several of the disc's are, or too large for a given buffer
// takes its steps there, too.
void *File_TryRequest(i32 file, void *buffer = nullptr);

bool File_IsOnDisc(i32 file); // not if it is empty, as an installation has what its disc lacks

// In bytes, rounded up to whole sectors.
i32 File_GetSize(i32 file);
AdxFile *File_OpenById(i32 file);
void File_StartAdxById(PortAdxPlayer *player, i32 file);

// Players replace disc files, and some of those are cut or damaged. Whoever follows what a file in memory says of
// itself first compares it with the number of bytes that are left from an address to the end of the file's block. Data
// that lies elsewhere is the program's own and has no limit.
u32 File_GetRoom(const void *data);

// Data that was unpacked or copied from a file belongs to that file, too.
void File_SetOrigin(const void *data, const void *source);

// Says in the log, once, what of the data's file the game goes on without: "an animation of its textures".
void File_LeaveOut(const void *data, const char *what);

// Names the file that the data belongs to and ends the program, for damage that nothing works with.
[[noreturn]] void File_Refuse(const void *data);

// One step of the queue; returns 1 when nothing is left to load.
i32 File_UpdateRequests();
void File_CancelRequests();
i32 File_IsBusy();
i32 File_GetPendingCount();
FileRequestQueue *File_GetRequestQueue();

// Landmarks of the menus' frame loops.
