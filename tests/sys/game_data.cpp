/*
 * Copies bytes into a 64-byte aligned block of the game's heap and opens texture sets from such
 * copies.
 */
#include "tests/sys/game_data.h"

#include "sys/gfx/texture_set.h"
#include "sys/heap.h"

void *loadSample(const Bytes &bytes)
{
    void *data = Heap_Alloc(static_cast<i32>(bytes.size()), 64, 0, kHeapAnyRegion);
    return std::memcpy(data, bytes.data(), bytes.size());
}

TexSet *loadTextures(const Bytes &bytes)
{
    return TexSet_Open(loadSample(bytes));
}
