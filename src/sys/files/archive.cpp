/*
 * Finds the bytes of a pack's entry by number and opens texture sets from them. Pack_FindEntry
 * checks the table and the offsets against the memory left; the others build on it and read zeros
 * where an entry is missing.
 */
#include "sys/files/archive.h"

#include "core/memory_map.h"

#include <algorithm>
#include <cstring>

std::span<u8> Pack_FindEntry(const void *pack, i32 index)
{
    constexpr u32 kFlags = 3; // in an offset's low bits
    const u32 room = pack ? File_GetRoom(pack) : 0;
    const auto offset = [=](i32 i) { return static_cast<const u32 *>(pack)[i] & ~kFlags; };
    const u64 table = (u64{static_cast<u32>(index)} + 1) * sizeof(u32);
    if (index < 1 || table + sizeof(u32) > room || table > offset(1))
        return {};
    // `table` is where the next offset lies. With offsets in bytes 4 to 15 and data from 16, entry
    // 3 has none; being counted, it runs to the file's end.
    const bool isCounted = static_cast<u32>(index) <= Mem_ReadU32(pack), hasNext = table < offset(1);
    if (!isCounted && !hasNext)
        return {};
    const u32 start = offset(index), next = hasNext ? offset(index + 1) : 0;
    if (start == next)
        return {};
    if (start > room)
        File_Refuse(pack);
    // Tables of texts may lack the end of the last one, and have them in any order.
    const u32 end = next < start && isCounted ? room : std::min(next, room);
    u8 *bytes = static_cast<u8 *>(const_cast<void *>(pack));
    return start < end ? std::span<u8>(bytes + start, bytes + end) : std::span<u8>();
}

std::span<u8> Pack_GetEntry(const void *pack, i32 index)
{
    constexpr i32 kZeros = 16384;
    static Ref<u8> sZeros;
    const std::span<u8> entry = Pack_FindEntry(pack, index);
    if (entry.data())
        return entry;
    if (!sZeros)
        sZeros = static_cast<u8 *>(Port_GameBigAlloc(kZeros));
    // All missing entries share these zeros, so a later call wipes what a caller kept there.
    std::memset(sZeros, 0, kZeros); // whoever had them before may have bound a file there
    File_SetOrigin(sZeros, pack);
    return {sZeros.get(), 0};
}

TexSet *Archive_BindTextures(const void *archive, i32 index)
{
    return TexSet_Open(Archive_GetEntry(archive, index));
}

TexRecord *Archive_GetTexture(const void *archive, i32 index, i32 record)
{
    return TexSet_Get(Archive_BindTextures(archive, index), record);
}
