#include "gs/gif.h"

#include "gs/chain.h"
#include "gs/memory/memory.h"
#include "gs/registers.h"
#include "gs/vertex.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace {

struct Quadword {
    u64 low;
    u64 high;
};

struct GifTag {
    u64 loops : 15;
    u64 end : 1;
    u64 : 30;
    u64 setsPrim : 1;
    u64 prim : 11;
    u64 format : 2;
    u64 registers : 4;
};

enum GifFormat { kPacked, kRegList };

// The tag whose data comes next.
struct {
    GifTag tag;
    u64 descriptors;
    u32 registers;
    u32 index; // of the register that is next
    u32 loopsLeft;
} sGif;

void begin(const Quadword &quadword)
{
    sStat.gifTags++;
    const auto tag = std::bit_cast<GifTag>(quadword.low);
    const u32 registers = tag.registers ? tag.registers : 16;
    sGif = {tag, quadword.high, registers, 0, static_cast<u32>(tag.loops)};
    if (tag.loops && tag.setsPrim && tag.format == kPacked)
        reg_write(kGsPrim, tag.prim);
}

// The register that the next value is for.
inline u32 takeDescriptor()
{
    const u32 descriptor = sGif.descriptors >> sGif.index * 4 & 0xF;
    if (++sGif.index == sGif.registers) {
        sGif.index = 0;
        sGif.loopsLeft--;
    }
    return descriptor;
}

void packedVertex(const Quadword &data, bool hasFog, i32 kick)
{
    const u32 z = hasFog ? data.high >> 4 & 0xFFFFFF : data.high;
    const bool disabled = data.high >> 47 & 1;
    vertex(data.low & 0xFFFF, data.low >> 32 & 0xFFFF, z, kick && !disabled);
}

void writePacked(u32 descriptor, const Quadword &data)
{
    switch (descriptor) {
    case kGsPrim:
        return reg_write(kGsPrim, data.low & (kGsPrimMarks | 0x7FF));
    case kGsRgbaq: {
        const u64 colour = (data.low & 0xFF) | (data.low >> 32 & 0xFF) << 8 | (data.high & 0xFF) << 16 |
                           (data.high >> 32 & 0xFF) << 24;
        return reg_write(kGsRgbaq, colour | u64{std::bit_cast<u32>(gGs.q)} << 32);
    }
    case kGsSt:
        gGs.st = data.low;
        gGs.q = std::bit_cast<float>(static_cast<u32>(data.high));
        return;
    case kGsUv:
        return reg_write(kGsUv, (data.low & 0x3FFF) | (data.low >> 16 & 0x3FFF0000));
    case kGsXyzf2:
        return packedVertex(data, true, 1);
    case kGsXyz2:
        return packedVertex(data, false, 1);
    case kGsXyzf3:
        return packedVertex(data, true, 0);
    case kGsXyz3:
        return packedVertex(data, false, 0);
    case kGsAd:
        return reg_write(data.high & 0xFF, data.low);
    case kGsNop:
        return;
    default:
        return reg_write(descriptor, data.low);
    }
}

void writeList(const Quadword &data)
{
    for (const u64 value : {data.low, data.high}) {
        if (!sGif.loopsLeft)
            return;
        const u32 descriptor = takeDescriptor();
        if (descriptor != kGsAd && descriptor != kGsNop)
            reg_write(descriptor, value);
    }
}

} // namespace

void Gs_Gif(const void *data, u32 quadwords)
{
    const auto *next = static_cast<const Quadword *>(data);
    const Quadword *const end = next + quadwords;
    while (next < end) {
        if (!sGif.loopsLeft) {
            begin(*next++);
        } else if (sGif.tag.format == kPacked) {
            const u32 descriptor = takeDescriptor();
            writePacked(descriptor, *next++);
        } else if (sGif.tag.format == kRegList) {
            writeList(*next++);
        } else {
            const u32 image = std::min(static_cast<u32>(end - next), sGif.loopsLeft);
            Gs_ImageData(next, image);
            sGif.loopsLeft -= image;
            next += image;
        }
    }
}
