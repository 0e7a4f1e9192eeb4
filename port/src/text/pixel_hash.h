// Hashes by which a texture's pixels are recognised.
#pragma once

#include "platform/types.h"

inline constexpr u64 kPixelHashStart = 0xCBF29CE484222325;

inline u64 PixelHash_Of(const void *pixels, u64 size, u64 hash = kPixelHashStart)
{
    const u8 *bytes = static_cast<const u8 *>(pixels);
    for (u64 i = 0; i < size; i++)
        hash = (hash ^ bytes[i]) * 0x100000001B3;
    return hash;
}

// Of 64 pixels, spread evenly. Enough to tell that a texture is another one.
inline u64 PixelHash_OfSamples(const u32 *pixels, i32 width, i32 height)
{
    constexpr u64 kSamples = 64;
    const u64 count = static_cast<u64>(width) * static_cast<u64>(height);
    u64 hash = kPixelHashStart;
    for (u64 k = 0; count && k < kSamples; k++)
        hash = PixelHash_Of(&pixels[k * count / kSamples], sizeof(u32), hash);
    return hash;
}
