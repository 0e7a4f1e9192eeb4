// The game's archives: a count, then the offset of each entry from the archive's start. The first entry is number 1.
#pragma once

#include "sys/files/file.h"
#include "sys/gfx/texture_set.h"
#include "sys/memory.h"

template <class T = u8>
T *Archive_GetEntry(const void *archive, i32 index)
{
    constexpr u32 kFlags = 3; // in an offset's low bits
    auto *start = static_cast<u8 *>(const_cast<void *>(archive));
    const u32 offset = Mem_ReadU32(start + 4 * index) & ~kFlags;
    if (index <= Mem_ReadS32(start) && offset > File_GetRoom(start))
        File_Refuse(archive);
    return reinterpret_cast<T *>(start + offset);
}

// An entry that is a texture set, made ready for drawing. Doing so twice is harmless.
inline TexSet *Archive_BindTextures(const void *archive, i32 index)
{
    TexSet *set = Archive_GetEntry<TexSet>(archive, index);
    Ref<TexSet> holder;
    Res_RelocateOffsets(&holder, set, set);
    return holder;
}
