/*
 * Turns the PNG of an added stage into textures laid out as the disc has them: a round chip and a
 * preview cut into eight tiles. The first valid request for a stage runs makeArt, which reads and
 * decodes the file and has build scale it and write it, tile by tile, as records and transfer
 * packets into reserved memory. What comes of it stays in sArt for the rest of the run, failures
 * included, so each stage is tried once. The memory is not given back, as the records point into
 * it.
 */
#include "text/stage_art.h"

#include "core/files/content.h"
#include "core/files/png.h"
#include "platform/file.h"
#include "platform/memory.h"
#include "sys/gfx/texture_set.h"
#include "sys/gif.h"

#include <SDL3/SDL_surface.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <memory>
#include <optional>
#include <stb_image.h>
#include <string>

namespace {

constexpr i32 kFirstStage = 99;
constexpr i64 kLongestFile = 8 << 20;
constexpr u32 kLongestSide = 2048;
// On the GS an alpha of 128 counts as 1.0, so this, not 255, is full opacity.
constexpr u32 kOpaque = 128;

// What a picture is cut into.
struct Layout {
    u32 side; // of the whole picture
    u32 columns, rows;

    u32 count() const { return columns * rows; }
    u32 width() const { return side / columns; }
    u32 height() const { return side / rows; }
    u32 pixelBytes() const { return 4 * width() * height(); }
    // In front of the pixels stand 16 bytes of head, 64 for a tag with three registers and 16 for
    // the image tag; behind them 32 for a tag with one register. The chip comes to 96 + 16384 + 32
    // = 16512 bytes.
    u32 packetSize() const { return 96 + pixelBytes() + 32; }
};
constexpr Layout kChip = {64, 1, 1};
// Gives eight tiles, each 128 wide and 256 high.
constexpr Layout kPreview = {512, 4, 2};

struct Art {
    bool tried;
    void *pictures[2];
};
Art sArt[kMaxStages];

struct FreeSurface {
    void operator()(SDL_Surface *surface) const { SDL_DestroySurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

// Game memory that is free, for good.
u8 *takeMemory(u64 size)
{
    constexpr u64 kStep = 0x10000, kEnd = 0xE0000000;
    static u64 next = 0x60000000;
    // Rounded up to whole steps of 64 KB: 70000 bytes become 131072.
    size = (size + kStep - 1) / kStep * kStep;
    while (next + size <= kEnd) {
        void *block = reinterpret_cast<void *>(next);
        // Moves on before the attempt, so a range that can't be had is passed over, now and in
        // later calls.
        next += size;
        if (!Memory_Reserve(block, size))
            continue;
        if (Memory_Commit(block, size))
            return static_cast<u8 *>(block);
        Memory_Release(block, size);
    }
    return nullptr;
}

// Chips are round, with a soft edge.
u32 chipAlpha(u32 x, u32 y)
{
    // The middle lies between pixels 31 and 32 of the 64. Pixel (1, 31) is 30.504 away and gets
    // 127; pixel (0, 31) is 31.504 away, outside the radius, and gets 0.
    constexpr float kMiddle = 31.5f, kRadius = 31.25f, kEdge = 0.75f;
    const float distance = std::hypot(static_cast<float>(x) - kMiddle, static_cast<float>(y) - kMiddle);
    return static_cast<u32>(std::clamp((kRadius - distance) / kEdge, 0.0f, 1.0f) * kOpaque);
}

// A picture's transfer to graphics memory, as the disc has them.
void writePacket(const SDL_Surface &picture, const Layout &layout, u32 part, u8 *packet)
{
    constexpr u64 kImage = 2ull << 58, kEop = 0x8000;
    const u32 width = layout.width(), height = layout.height();
    // Counts the units of 16 bytes that follow the head: 16512 / 16 - 1 = 1031 for the chip. It
    // goes into the last four bytes of the head.
    const u32 direct = 0x50000000 | (layout.packetSize() / 16 - 1);
    std::memcpy(packet + 12, &direct, 4);
    auto *cursor = reinterpret_cast<u64 *>(packet + 16);
    Gif_PutRegisters(&cursor, true, {{kGsTrxpos, 0}, {kGsTrxreg, u64{height} << 32 | width}, {kGsTrxdir, 0}});
    *cursor++ = kImage | kEop | layout.pixelBytes() / 16;
    *cursor++ = 0;

    auto *pixel = reinterpret_cast<u32 *>(cursor);
    for (u32 y = 0; y < height; y++) {
        const u32 row = part / layout.columns * height + y;
        const u8 *source = static_cast<const u8 *>(picture.pixels) + row * static_cast<u32>(picture.pitch) +
                           4 * width * (part % layout.columns);
        // The alpha of the PNG is dropped: a layout of one part gets the round mask, the others
        // are opaque.
        for (u32 x = 0; x < width; x++, source += 4)
            *pixel++ =
                source[0] | source[1] << 8 | source[2] << 16 | (layout.count() == 1 ? chipAlpha(x, y) : kOpaque) << 24;
    }
    cursor = reinterpret_cast<u64 *>(pixel);
    Gif_PutRegisters(&cursor, true, {{kGsTexflush, 0}});
}

TexSet *build(SDL_Surface *picture, const Layout &layout)
{
    constexpr u32 kRecords = 64;
    const i32 side = static_cast<i32>(layout.side);
    // Both sides are forced to the same length, so a picture that isn't square is stretched.
    const Surface scaled(SDL_ScaleSurface(picture, side, side, SDL_SCALEMODE_LINEAR));
    const u32 packets = kRecords + layout.count() * sizeof(TexRecord);
    u8 *block = scaled ? takeMemory(packets + layout.count() * layout.packetSize()) : nullptr;
    if (!block)
        return nullptr;

    auto *set = reinterpret_cast<TexSet *>(block);
    set->count = layout.count();
    set->recordOffset = kRecords / 4;
    set->records = reinterpret_cast<TexRecord *>(block + kRecords);
    const u32 pages = layout.width() / 64;
    for (u32 i = 0; i < layout.count(); i++) {
        TexRecord &record = set->records[i];
        record.imageOffset = 1;
        record.imageSize = layout.packetSize();
        record.imageAdvance = layout.pixelBytes() / 256;
        record.imageTransfer = pages;
        // The buffer width counts in 64 pixels: 1 for the chip, 2 for a preview tile. The height's
        // field begins at bit 30 and runs past bit 32, hence the 64-bit arithmetic.
        record.tex0 = u64{pages} << 14 | static_cast<u64>(Tex_Log2Size(static_cast<i32>(layout.width()))) << 26 |
                      static_cast<u64>(Tex_Log2Size(static_cast<i32>(layout.height()))) << 30;
        record.image = block + packets + i * layout.packetSize();
        writePacket(*scaled, layout, i, record.image);
    }
    return set;
}

void makeArt(i32 stage, Art *art)
{
    char path[600];
    if (!PortStages_ImagePath(stage - kFirstStage, path, sizeof(path)))
        return;
    const std::optional<std::string> file = File_ReadWhole(path, kLongestFile);
    // Asked before decoding, while only the packed file is in memory.
    if (!file || !Png_Fits(file->data(), file->size(), kLongestSide))
        return;
    int width, height, channels;
    const std::unique_ptr<stbi_uc, void (*)(void *)> pixels(
        stbi_load_from_memory(reinterpret_cast<const stbi_uc *>(file->data()), static_cast<int>(file->size()), &width,
                              &height, &channels, 4),
        stbi_image_free);
    // The surface borrows the pixels instead of copying them. It is declared after them and so is
    // destroyed first.
    const Surface picture(pixels ? SDL_CreateSurfaceFrom(width, height, SDL_PIXELFORMAT_RGBA32, pixels.get(), 4 * width)
                                 : nullptr);
    if (!picture) {
        std::fprintf(stderr, "map art: unreadable PNG, native fallback: %s\n", path);
        return;
    }
    // The chip is handed out as its single record, the preview as the whole set. Either may fail
    // without the other.
    if (TexSet *chip = build(picture.get(), kChip))
        art->pictures[kStageChip] = &chip->records[0];
    art->pictures[kStagePreview] = build(picture.get(), kPreview);
    std::fprintf(stderr, "map art: stage=%d native-chip=%d native-preview=%d path=%s\n", stage,
                 art->pictures[kStageChip] != nullptr, art->pictures[kStagePreview] != nullptr, path);
}

} // namespace

void *Port_StageArt(i32 stage, i32 kind)
{
    // Keeps the index below in range, as stage 99 has entry 0. PortStages_Count must not exceed
    // kMaxStages.
    if (stage < kFirstStage || stage - kFirstStage >= PortStages_Count() || kind < kStageChip || kind > kStagePreview)
        return nullptr;
    Art *art = &sArt[stage - kFirstStage];
    if (!art->tried) {
        art->tried = true;
        makeArt(stage, art);
    }
    return art->pictures[kind];
}
