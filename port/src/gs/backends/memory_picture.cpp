/*
 * Unscrambles a 512 by 448 picture from the paged layout of GS memory into plain rows, then widens
 * it to a square. Each pixel is found by its page first and by its place within the page, from
 * sIn32, second.
 */
#include "gs/backends/memory_picture.h"

#include "gs/memory/memory.h"
#include "gs/memory/swizzle.h"

#include <algorithm>
#include <iterator>

void MemoryPicture_Read(u32 which, u32 *pixels)
{
    constexpr u32 kFirstPage[kMemoryPictures] = {0, 112};
    constexpr u32 kPageWords = kGsVramWords / kGsPages;
    constexpr u32 kWidth = 512;
    constexpr u32 kHeight = 448;
    constexpr GsPageShape kShape = Gs_PageShape(kGsCt32, kWidth / 64);
    u32 row[kMemoryPictureSide];
    for (u32 y = 0; y < kMemoryPictureSide; y++) {
        const u32 *pages = sVram + (kFirstPage[which] + y / kShape.height * kShape.columns) * kPageWords;
        const u16 *places = sIn32[y % kShape.height];
        for (u32 x = 0; x < kWidth && y < kHeight; x++)
            row[x] = pages[x / kShape.width * kPageWords + places[x % kShape.width]] | 0xFF000000;
        std::fill(row + kWidth, std::end(row), row[kWidth - 1]);
        pixels = std::copy(std::begin(row), std::end(row), pixels);
    }
}
