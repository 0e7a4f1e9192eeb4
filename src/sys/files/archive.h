// The game's packs: a count, then the offset of each entry from the pack's start, and that of the end. The first entry
// is number 1. An entry may be a pack, too.
#pragma once

#include "sys/files/file.h"
#include "sys/gfx/texture_set.h"
#include "sys/memory.h"

#include <span>

// Ends the program for an entry that leads out of the file. One that is empty, or that the pack lacks, reads as zeros.
std::span<u8> Pack_GetEntry(const void *pack, i32 index);

template <class T = u8>
T *Archive_GetEntry(const void *archive, i32 index)
{
    return reinterpret_cast<T *>(Pack_GetEntry(archive, index).data());
}

// Null in place of zeros.
template <class T = u8>
T *Pack_Find(const void *pack, i32 index)
{
    const std::span<u8> entry = Pack_GetEntry(pack, index);
    return entry.empty() ? nullptr : reinterpret_cast<T *>(entry.data());
}

// An entry that is a texture set, made ready for drawing. Doing so twice is harmless.
inline TexSet *Archive_BindTextures(const void *archive, i32 index)
{
    TexSet *set = Archive_GetEntry<TexSet>(archive, index);
    Ref<TexSet> holder;
    Res_RelocateOffsets(&holder, set, set);
    return holder;
}
