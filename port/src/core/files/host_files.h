// The console's disc on host files: one host file for each numbered file of the disc's four partitions.
//
// A disc file is named by its key, its path inside the data folder: "zuq4us1/00042.bin", "disc/DATA/WQ4USOP.PSS".
// Added songs and stages, the mods folder and translations may answer for a key before the data folder does.
#pragma once

#include "platform/types.h"

#include <cstdio>

inline constexpr i32 kSectorSize = 2048;

// An open disc file as the game sees it. It holds the key, no host file, so that a saved state can hold it.
struct AdxFile {
    static constexpr i32 kStopped = 1;
    static constexpr i32 kReadEnded = 3;

    char key[128];
    i32 sectors;
    i32 position; // in sectors
    i32 status;
};

// The folder with the player's data.
const char *Port_FileRoot();

// These three find a file for reading; the first leaves the last path that it tried in path.
std::FILE *Port_FileOpenHost(const char *key, char *path, i32 pathSize);
i32 Port_FileSize(const char *key); // -1 when there is no such file
u64 Port_FileReadAt(const char *key, i32 offset, void *buffer, u64 length);

// The host path of a disc file, for players that read it themselves: by name, or by partition and index when name is
// null. Returns 0 when there is no such file.
i32 Port_FilePath(u32 partition, i32 index, const char *name, char *path, i32 pathSize);

// The host path of the movie that was opened last.
extern char gPortMoviePath[512];

// The console's file calls. Reads are complete when they return.
i32 ADXF_LoadPartitionNw(i32 partition, const char *fileName, void *directory, void *table);
i32 ADXF_GetPtStat(i32 partition); // 3 once the partition is loaded
AdxFile *ADXF_OpenAfs(i32 partition, i32 index);
AdxFile *ADXF_Open(const char *name, void *attribute);
void ADXF_Close(AdxFile *file);
i32 ADXF_GetFsizeSct(AdxFile *file);
i32 ADXF_ReadNw(AdxFile *file, i32 sectors, void *buffer);
i32 ADXF_Stop(AdxFile *file);
i32 ADXF_GetStat(AdxFile *file);
i32 ADXF_Tell(AdxFile *file);

// The console's file server and disc drive have nothing to do here.
void ADXPS2_ExecVint(i32 mode);
void ADXPS2_SetupDvdFs(void *parameters);
void ADXPS2_LoadFcacheDvd(void *parameters);
void ADXPS2_SetupThrd(void *parameters);
void ADXM_ExecMain();
void ADXERR_EntryErrFunc(void (*report)(void *object, const char *message), void *object);
i32 sceCdGetDiskTypeSafe();
i32 sceCdStatus();
