// Byte-pair encoding: how the disc's sprite sheets, animations and menu files are packed.
#pragma once

#include "platform/types.h"

struct BpeHeader {
    i32 unpackedSize;
    i32 packedSize; // what follows the header
};
static_assert(sizeof(BpeHeader) == 8);

// Returns the buffer, which must hold the unpacked size. Given none, takes one from the game heap. Null when that is
// full, and for damaged data.
void *Bpe_Decode(const void *data, void *buffer, i32 *size);

// Unpacks what follows a header, on any thread. Returns the number of bytes written, -1 for damaged data.
i32 Bpe_Unpack(const u8 *packed, i32 packedSize, u8 *out, i32 capacity);
