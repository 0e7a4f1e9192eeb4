#include "sys/files/bpe.h"

#include "sys/files/file.h"
#include "sys/heap.h"
#include "sys/memory.h"

#include <cstring>

namespace {

// Every reader stops at `end`: players replace disc files, and some of those are broken.
struct PackedBytes {
    const u8 *next;
    const u8 *end;
};

// A code whose left byte is itself stands for itself, any other for its pair.
struct PairTable {
    u8 left[256];
    u8 right[256];
};

bool readPairs(PackedBytes *in, PairTable *pairs)
{
    for (i32 code = 0; code < 256; code++)
        pairs->left[code] = static_cast<u8>(code);

    for (i32 code = 0; code < 256;) {
        if (in->next >= in->end)
            return false;
        i32 count = *in->next++ + 1;
        if (count > 128) {
            code += count - 128;
            if (code == 256)
                return true;
            count = 1;
        }
        if (code + count > 256)
            return false;
        for (; count > 0; count--, code++) {
            if (in->end - in->next < 2)
                return false;
            pairs->left[code] = *in->next++;
            if (pairs->left[code] != code)
                pairs->right[code] = *in->next++;
        }
    }
    return true;
}

// Returns where the output ended, or null when the block breaks off or does not fit.
u8 *expandBlock(PackedBytes *in, const PairTable *pairs, u8 *out, const u8 *outEnd)
{
    if (in->end - in->next < 2)
        return nullptr;
    const i32 size = in->next[0] << 8 | in->next[1];
    in->next += 2;
    if (in->end - in->next < size)
        return nullptr;

    // Pairs that do not contain themselves nest at most 255 deep.
    u8 stack[256];
    for (const u8 *end = in->next + size; in->next != end;) {
        u32 depth = 0;
        for (u8 code = *in->next++;;) {
            if (pairs->left[code] != code) {
                if (depth == sizeof stack)
                    return nullptr;
                stack[depth++] = pairs->right[code];
                code = pairs->left[code];
                continue;
            }
            if (out >= outEnd)
                return nullptr;
            *out++ = code;
            if (depth == 0)
                break;
            code = stack[--depth];
        }
    }
    return out;
}

} // namespace

void *Bpe_Decode(const void *data, void *buffer, i32 *size)
{
    const auto header = Mem_Read<BpeHeader>(data);
    if (size)
        *size = header.unpackedSize;
    if (i64{header.packedSize} + i64{sizeof header} > File_GetRoom(data))
        return nullptr;
    void *out = buffer ? buffer : Heap_Alloc(header.unpackedSize, 32, 0, kHeapAnyRegion);
    if (!out)
        return nullptr;

    const u8 *packed = static_cast<const u8 *>(data) + sizeof header;
    const i32 written = Bpe_Unpack(packed, header.packedSize, static_cast<u8 *>(out), header.unpackedSize);
    if (written < 0) {
        if (!buffer)
            Heap_Free(out);
        return nullptr;
    }
    // Some of the disc's data say that they are longer than they are.
    std::memset(static_cast<u8 *>(out) + written, 0, static_cast<u32>(header.unpackedSize - written));
    File_SetOrigin(out, data);
    return out;
}

i32 Bpe_Unpack(const u8 *packed, i32 packedSize, u8 *out, i32 capacity)
{
    if (packedSize < 0 || capacity < 0)
        return -1;
    PackedBytes in = {packed, packed + packedSize};
    u8 *end = out;
    while (in.next != in.end) {
        PairTable pairs;
        end = readPairs(&in, &pairs) ? expandBlock(&in, &pairs, end, out + capacity) : nullptr;
        if (!end)
            return -1;
    }
    return static_cast<i32>(end - out);
}
