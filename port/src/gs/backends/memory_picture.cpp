#include "gs/backends/memory_picture.h"

#include "gs/memory.h"

#include <algorithm>
#include <iterator>

void MemoryPicture_Read(u32 which, u32 *pixels)
{
    constexpr u32 kFirstBlock[kMemoryPictures] = {0, 112 * kGsBlocksPerPage};
    constexpr u32 kWidth = 512;
    constexpr u32 kHeight = 448;
    u32 row[kMemoryPictureSide];
    for (u32 y = 0; y < kMemoryPictureSide; y++) {
        for (u32 x = 0; x < kWidth && y < kHeight; x++)
            row[x] = Gs_VramRead(kFirstBlock[which], kWidth / 64, kGsCt32, x, y) | 0xFF000000;
        std::fill(row + kWidth, std::end(row), row[kWidth - 1]);
        pixels = std::copy(std::begin(row), std::end(row), pixels);
    }
}
