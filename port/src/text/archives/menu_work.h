// One job that reads lettering: the menu archives that it has loaded, what it has unpacked of them, and the first thing
// that went wrong. A job belongs to one thread, and what it hands out lasts as long as it does.
#pragma once

#include "text/archives/menu_archive.h"

#include <memory>
#include <string>

struct MlFile {
    i32 number;
    u32 size;
    u32 crc; // 0: not known
};

inline constexpr i32 kMlFileCount = 12;
extern const MlFile kMlFiles[kMlFileCount];

// Where the bytes of an uploaded picture lie in graphics memory. Textures of one file mostly share an upload.
struct MlUpload {
    u32 width; // in words
    u32 height;
    u32 bufferWidth;
    i32 *offsets; // in the uploaded data, for each byte of the first megabyte; negative where nothing was written
};

struct MlWork {
    struct Member {
        i32 file;
        i32 member;
        MlView content;
    };

    std::vector<std::unique_ptr<u8[]>> blocks;
    std::string message;
    MlView archives[kMlFileCount] = {};
    std::vector<Member> members;
    MlUpload upload = {};
};

// Cleared. Null, with the job's message set, when there is no memory.
u8 *ml_alloc(MlWork *work, u64 size);

// Keeps the first message only: it names the cause. Returns 0.
[[gnu::format(printf, 2, 3)]] i32 ml_fail(MlWork *work, const char *format, ...);

// Loads an archive of kMlFiles by its place there. Returns 0 when it is loaded, 1 when it is missing or from another
// edition, -1 when it can't be read. Unchecked, any edition's will do.
i32 ml_read_one(MlWork *work, const char *dataFolder, i32 file, i32 unchecked);

// The same archive of the data that the game itself runs on.
i32 MenuWork_ReadOwn(MlWork *work, const char *dataFolder, i32 file);

// An archive from a member on, which says itself where it ends. Returns 0, with the job's message set, without it.
i32 MenuWork_Rest(MlWork *work, MlView archive, i32 member, MlView *out);

// What a member of a loaded archive holds. Returns 0, with the job's message set, when it can't be had.
i32 ml_screen(MlWork *work, i32 number, i32 member, MlView *out);
