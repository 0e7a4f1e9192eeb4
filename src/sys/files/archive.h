// The game's packs: a count, then the offset of each entry from the pack's start, and that of the end. The first entry
// is number 1. An entry may be a pack, too.
#pragma once

#include "sys/files/file.h"
#include "sys/gfx/texture_set.h"
#include "sys/memory.h"

#include <algorithm>
#include <span>

// An entry's bytes. One that is empty, or that the pack lacks, has none and is null. Ends the program for an entry that
// begins outside the file.
std::span<u8> Pack_FindEntry(const void *pack, i32 index);

// The same, but one without bytes can be read all the same: it has zeros.
std::span<u8> Pack_GetEntry(const void *pack, i32 index);

template <class T = u8>
T *Pack_Find(const void *pack, i32 index)
{
    return reinterpret_cast<T *>(Pack_FindEntry(pack, index).data());
}

template <class T = u8>
T *Archive_GetEntry(const void *archive, i32 index)
{
    return reinterpret_cast<T *>(Pack_GetEntry(archive, index).data());
}

// An entry that is a list: the number of rows, and from byte 16 on the rows. Those outside the entry don't count.
template <class T>
std::span<T> Archive_GetList(const void *archive, i32 index)
{
    constexpr u32 kHead = 16;
    const std::span<u8> list = Pack_GetEntry(archive, index);
    const u32 room = (std::max(static_cast<u32>(list.size()), kHead) - kHead) / sizeof(T);
    return {reinterpret_cast<T *>(list.data() + kHead),
            std::min(static_cast<u32>(std::max(Mem_ReadS32(list.data()), 0)), room)};
}

// A row of a table that doesn't say how many it has; null when it lies outside the file.
template <class T>
T *Archive_FindRow(T *table, i32 row)
{
    return static_cast<u32>(row) < File_GetRoom(table) / sizeof(T) ? table + row : nullptr;
}

// An entry that is a texture set, made ready for drawing. Doing so twice is harmless.
TexSet *Archive_BindTextures(const void *archive, i32 index);

// One of its pictures; null when it isn't there.
TexRecord *Archive_GetTexture(const void *archive, i32 index, i32 record = 0);
