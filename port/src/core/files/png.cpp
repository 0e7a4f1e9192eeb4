/*
 * Compares the fixed start of a PNG file and reads the two sides behind it, without decoding
 * anything.
 */
#include "core/files/png.h"

#include <cstring>

bool Png_Fits(const void *file, u64 bytes, u32 longestSide)
{
    static constexpr char kHead[] = "\x89PNG\r\n\x1A\n\0\0\0\rIHDR";
    constexpr u64 kHeadSize = sizeof kHead - 1;
    // The two sides take four bytes each, so eight more must be there.
    if (bytes < kHeadSize + 8 || std::memcmp(file, kHead, kHeadSize) != 0)
        return false;
    const u8 *sides = static_cast<const u8 *>(file) + kHeadSize;
    const auto fits = [&](const u8 *side) {
        const u32 length = u32{side[0]} << 24 | u32{side[1]} << 16 | u32{side[2]} << 8 | side[3];
        return length >= 1 && length <= longestSide;
    };
    return fits(sides) && fits(sides + 4);
}
