/*
 * Turns a packed portrait file into a 256 by 512 RGBA picture. Portrait_Decode unpacks the bytes,
 * finds the pixel indices and the palette through two word offsets, rebuilds the picture memory as
 * the upload left it, then looks up a colour for each pixel. A check that fails on the way gives
 * an empty result, not a partial picture.
 */
#include "ui/panels/portrait.h"

#include "gs/memory/swizzle.h"
#include "sys/files/bpe.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace {

// Where the unpacked file says how many words after its start, and after the upload's commands, the parts lie.
struct Parts {
    static constexpr u64 kAt = 32;

    u32 pixels, palette;
};
constexpr u64 kCommands = 96;
constexpr u64 kColours = 256;
constexpr u32 kPixels = kPortraitWidth * kPortraitHeight;

std::vector<u8> unpack(const std::string &file)
{
    constexpr i32 kLongest = 0x800000;
    BpeHeader header;
    // Comes first so that subtracting the header's size below can't wrap around.
    if (file.size() < sizeof(header))
        return {};
    std::memcpy(&header, file.data(), sizeof(header));
    if (header.unpackedSize <= 0 || header.unpackedSize > kLongest || header.packedSize < 0 ||
        static_cast<u64>(header.packedSize) > file.size() - sizeof(header))
        return {};
    std::vector<u8> data(static_cast<u64>(header.unpackedSize));
    const auto *packed = reinterpret_cast<const u8 *>(file.data()) + sizeof(header);
    if (Bpe_Unpack(packed, header.packedSize, data.data(), header.unpackedSize) < 0)
        return {};
    return data;
}

const u8 *findPart(const std::vector<u8> &data, u32 words, u64 size)
{
    // Counted in 64 bits, as 0x40000000 words times 4 would wrap to 0 in 32. An offset of 16 words
    // gives 16 * 4 + 96, byte 160.
    const u64 start = u64{words} * 4 + kCommands;
    return start + size <= data.size() ? data.data() + start : nullptr;
}

// From the console's alpha, in which 128 is opaque.
u32 opaque(u32 colour)
{
    // 64 becomes 128, and 128 becomes 256, which is held at 255.
    const u32 alpha = colour >> 24;
    return (colour & 0xFFFFFF) | std::min(alpha * 2, 255u) << 24;
}

// The picture was uploaded as words, half as wide and half as high, and is read as bytes.
std::vector<u8> layOut(const u8 *pixels)
{
    constexpr u32 kColumns = 2, kWidth = kPortraitWidth / 2;
    std::vector<u8> memory(kPixels);
    // Word 130 goes to column 2 of row 1. The base 0 and the width 2 must match the bytewise read
    // in Portrait_Decode.
    for (u32 i = 0; i < kPixels / 4; i++)
        std::memcpy(&memory[4 * Gs_PixelPlace(sIn32, 0, kColumns, i % kWidth, i / kWidth)], pixels + 4 * i, 4);
    return memory;
}

} // namespace

RgbaPicture Portrait_Decode(const std::string &file)
{
    const std::vector<u8> data = unpack(file);
    Parts parts;
    // The two offsets end at byte 40, so this also covers the copy below.
    if (data.size() < kCommands)
        return {};
    std::memcpy(&parts, data.data() + Parts::kAt, sizeof(parts));
    const u8 *pixels = findPart(data, parts.pixels, kPixels);
    const u8 *palette = findPart(data, parts.palette, kColours * 4);
    if (!pixels || !palette)
        return {};

    u32 colours[kColours];
    for (u32 i = 0; i < kColours; i++) {
        std::memcpy(&colours[i], palette + 4 * Gs_ClutPlace(i), 4);
        colours[i] = opaque(colours[i]);
    }
    const std::vector<u8> memory = layOut(pixels);
    RgbaPicture picture = Picture_New(kPortraitWidth, kPortraitHeight);
    for (u32 i = 0; i < kPixels; i++)
        picture.pixels[i] = colours[memory[Gs_PixelPlace(sIn8, 0, 2, i % kPortraitWidth, i / kPortraitWidth)]];
    return picture;
}
