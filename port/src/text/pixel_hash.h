// A quick look at a texture's pixels.
#pragma once

#include "core/fnv_hash.h"

// Of 64 pixels, spread evenly. Enough to tell that a texture is another one.
inline u64 PixelHash_OfSamples(const u32 *pixels, i32 width, i32 height)
{
    constexpr u64 kSamples = 64;
    const u64 count = static_cast<u64>(width) * static_cast<u64>(height);
    u64 hash = kFnvStart;
    for (u64 k = 0; count && k < kSamples; k++)
        hash = FnvHash_Of(&pixels[k * count / kSamples], sizeof(u32), hash);
    return hash;
}
