// FNV-1a: for files, texts and pictures that are recognised by their content. With 64 bits, if not said otherwise.
#pragma once

#include "platform/types.h"

#include <string_view>

inline constexpr u64 kFnvStart = 0xCBF29CE484222325;

// A unit is a byte in the usual form. Some hashes take larger ones.
constexpr u64 FnvHash_Add(u64 hash, u64 unit)
{
    return (hash ^ unit) * 0x100000001B3;
}

constexpr u64 FnvHash_Of(std::string_view bytes, u64 hash = kFnvStart)
{
    for (const char byte : bytes)
        hash = FnvHash_Add(hash, static_cast<u8>(byte));
    return hash;
}

inline u64 FnvHash_Of(const void *bytes, u64 size, u64 hash = kFnvStart)
{
    return FnvHash_Of({static_cast<const char *>(bytes), size}, hash);
}

// The same with 32 bits.
inline constexpr u32 kFnv32Start = 0x811C9DC5;

constexpr u32 FnvHash_Add32(u32 hash, u32 unit)
{
    return (hash ^ unit) * 16777619;
}

// For whole words. A product's bits depend on none above them, so signs and alphas have to count further down, too: two
// that change would cancel each other out.
constexpr u32 FnvHash_AddWord(u32 hash, u32 word)
{
    return FnvHash_Add32(hash, word ^ word >> 16);
}
