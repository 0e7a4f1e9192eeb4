/*
 * Turns the bytes of a PNG or DDS file into a TexPackImage: one malloc block with a pointer to
 * each mipmap level in it, largest first. The PNG path decodes to RGBA, lays out a new block and
 * computes the smaller levels itself. The DDS path keeps the file's own buffer as the block and
 * points into it behind the header. Both readers own the incoming buffer from their first line, so
 * it is released on failure too. On success the block belongs to whoever holds the image and has
 * to go back through free.
 */
#include "gs/texture/packs/pack_image.h"

#include "core/files/png.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <stb_image.h>
#include <utility>

namespace {

// A chain from 8192 down to 1 takes 14 levels, just kPackLevels, and its largest level has 8192 *
// 8192 * 4 = 268435456 bytes, which fits the u32 sizes.
constexpr u32 kLargestSide = 8192;

struct Free {
    void operator()(void *memory) const { std::free(memory); }
};
using Bytes = std::unique_ptr<u8[], Free>;

bool isUsableSize(u32 width, u32 height)
{
    return width >= 1 && height >= 1 && width <= kLargestSide && height <= kLargestSide;
}

// A side stops at 1: 5 goes to 2, then to 1. Halving step by step gives the same sides as the
// shifts by level in pack_texture, so the sizes agree.
u32 half(u32 side)
{
    return std::max(side / 2, 1u);
}

// The mean of the four texels below each one.
void shrink(const u8 *from, u32 width, u32 height, u8 *to)
{
    const u32 outWidth = half(width), outHeight = half(height);
    for (u32 y = 0; y < outHeight; y++) {
        // The clamps matter once a side is 1: a 4 by 1 picture has no second row, so both pointers
        // name row 0. The 2 added below rounds to the nearest: 1, 2, 2, 2 give 9 / 4 = 2.
        const u8 *upper = from + u64{std::min(y * 2, height - 1)} * width * 4;
        const u8 *lower = from + u64{std::min(y * 2 + 1, height - 1)} * width * 4;
        for (u32 x = 0; x < outWidth; x++) {
            const u32 left = std::min(x * 2, width - 1) * 4, right = std::min(x * 2 + 1, width - 1) * 4;
            for (u32 ch = 0; ch < 4; ch++)
                *to++ = static_cast<u8>(
                    (upper[left + ch] + upper[right + ch] + lower[left + ch] + lower[right + ch] + 2) / 4);
        }
    }
}

// Lays the levels of an RGBA picture out behind one another; returns the bytes they take.
u64 planLevels(u32 width, u32 height, TexPackImage *image)
{
    *image = {};
    image->width = width;
    image->height = height;
    u64 bytes = 0;
    for (;;) {
        image->size[image->levels++] = width * height * 4;
        bytes += u64{width} * height * 4;
        if ((width == 1 && height == 1) || image->levels == kPackLevels)
            return bytes;
        width = half(width);
        height = half(height);
    }
}

struct DdsHeader {
    u32 magic;
    u32 headerSize, flags, height, width, pitch, depth;
    u32 mipmaps;
    u32 reserved[11];
    u32 formatSize, formatFlags, fourCc, bitCount;
    u32 redMask, greenMask, blueMask, alphaMask;
    u32 caps[5];
};
static_assert(sizeof(DdsHeader) == 128 && offsetof(DdsHeader, formatFlags) == 80);

constexpr u32 fourCc(const char (&text)[5])
{
    return static_cast<u32>(text[0] | text[1] << 8 | text[2] << 16 | text[3] << 24);
}

// The format as tex_create takes it, -1 when there is none for it.
i32 formatOf(const DdsHeader &header)
{
    constexpr u32 kHasFourCc = 4;
    if (!(header.formatFlags & kHasFourCc))
        return header.bitCount == 32 ? 0 : -1;
    if (header.fourCc == fourCc("DXT1"))
        return 1;
    if (header.fourCc == fourCc("DXT3"))
        return 2;
    return header.fourCc == fourCc("DXT5") ? 3 : -1;
}

// Compressed formats store blocks of 4 by 4 texels, and a partly covered block counts in full: 10
// by 6 in DXT1 is 3 * 2 blocks of 8 bytes, 48.
u32 levelBytes(i32 format, u32 width, u32 height)
{
    if (format == 0)
        return width * height * 4;
    return (width + 3) / 4 * ((height + 3) / 4) * (format == 1 ? 8 : 16);
}

void exchangeRedAndBlue(u8 *pixels, u64 bytes)
{
    for (u64 i = 0; i + 4 <= bytes; i += 4)
        std::swap(pixels[i], pixels[i + 2]);
}

} // namespace

bool PackImage_ReadPng(u8 *file, u64 bytes, TexPackImage *image)
{
    const Bytes owned(file);
    // stb_image takes the length as an int, hence the limit on bytes.
    if (bytes > 0x7FFFFFFF || !Png_Fits(file, bytes, kLargestSide))
        return false;
    int width, height, channels;
    const Bytes pixels(stbi_load_from_memory(file, static_cast<int>(bytes), &width, &height, &channels, 4));
    if (!pixels)
        return false;

    u8 *block = static_cast<u8 *>(std::malloc(planLevels(static_cast<u32>(width), static_cast<u32>(height), image)));
    if (!block)
        return false;
    image->block = block;
    std::memcpy(block, pixels.get(), image->size[0]);
    image->level[0] = block;
    u32 w = image->width, h = image->height;
    for (i32 i = 1; i < image->levels; i++) {
        u8 *next = block + (image->level[i - 1] - block) + image->size[i - 1];
        shrink(image->level[i - 1], w, h, next);
        image->level[i] = next;
        w = half(w);
        h = half(h);
    }
    return true;
}

bool PackImage_ReadDds(u8 *file, u64 bytes, TexPackImage *image)
{
    Bytes owned(file);
    DdsHeader header;
    if (bytes < sizeof header)
        return false;
    std::memcpy(&header, file, sizeof header);
    const i32 format = formatOf(header);
    if (header.magic != fourCc("DDS ") || format < 0 || !isUsableSize(header.width, header.height))
        return false;

    *image = {};
    image->width = header.width;
    image->height = header.height;
    image->format = format;
    // A header that gives 0 mipmaps still has its one picture.
    const i32 wanted = static_cast<i32>(std::clamp(header.mipmaps, 1u, static_cast<u32>(kPackLevels)));
    u64 at = sizeof header;
    while (image->levels < wanted) {
        const u32 width = std::max(header.width >> image->levels, 1u);
        const u32 height = std::max(header.height >> image->levels, 1u);
        const u32 size = levelBytes(format, width, height);
        // A file that ends early keeps the levels that are there in full; it is refused only when
        // the first one is cut off.
        if (at + size > bytes)
            break;
        image->level[image->levels] = file + at;
        image->size[image->levels++] = size;
        at += size;
        if (width < 2 && height < 2)
            break;
    }
    if (!image->levels)
        return false;
    // A red mask of 0xFF means that red is the first byte already. at has stopped behind the last
    // level taken, so just those pixels are exchanged.
    if (format == 0 && header.redMask != 0xFF)
        exchangeRedAndBlue(file + sizeof header, at - sizeof header);
    image->block = owned.release();
    return true;
}
