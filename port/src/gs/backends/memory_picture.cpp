#include "gs/backends/memory_picture.h"

#include "gs/memory.h"

void MemoryPicture_Read(u32 which, u32 *pixels)
{
    constexpr u32 kFirstBlock[kMemoryPictures] = {0, 112 * kGsBlocksPerPage};
    constexpr u32 kBufferWidth = 8; // 512 pixels
    for (u32 y = 0; y < kMemoryPictureSide; y++) {
        for (u32 x = 0; x < kMemoryPictureSide; x++)
            *pixels++ = Gs_VramRead(kFirstBlock[which], kBufferWidth, kGsCt32, x, y) | 0xFF000000;
    }
}
