// Image data on its way into local memory.
#include "gs/chain.h"
#include "gs/draw/statistics.h"
#include "gs/frame.h"
#include "gs/memory/memory.h"
#include "gs/memory/swizzle.h"
#include "gs/registers.h"
#include "gs/snapshots.h"
#include "gs/thread/render_thread.h"
#include "platform/clock.h"

#include <algorithm>
#include <bit>

u32 gGsFbUploads;

namespace {

constexpr u32 kFrameWidth = 8;  // of the game's frame buffers, in 64 pixels
constexpr u32 kFrameRows = 448; // the second frame buffer lies right below the first

// Frame buffers that were written while nothing was shown, as gGsFbUploads.
u32 sUnshownUploads;

void announceUpload(u32 frameBuffer)
{
    const u32 bit = 1u << frameBuffer;
    if (gGsFbUploads & bit)
        return;
    if (gGsResim || gsSkipFrame) {
        sUnshownUploads |= bit;
        return;
    }
    sUnshownUploads &= ~bit;
    gGsFbUploads |= bit;
    if (GsGpu_Enabled())
        GsGpu_FbUpload(static_cast<i32>(frameBuffer));
}

// Calls write(x, y, first, count) for each stretch of pixels that lies in one row.
template <class Write>
void forEachRun(u32 pixels, Write write)
{
    const u32 width = static_cast<u32>(gGs.rrw);
    const u32 total = width * static_cast<u32>(gGs.rrh);
    for (u32 taken = 0; taken < pixels && static_cast<u32>(gGs.done) < total;) {
        const u32 column = static_cast<u32>(gGs.done) % width;
        const u32 row = static_cast<u32>(gGs.done) / width;
        const u32 count = std::min(width - column, pixels - taken);
        write(static_cast<u32>(gGs.dsax) + column, static_cast<u32>(gGs.dsay) + row, taken, count);
        taken += count;
        gGs.done += static_cast<i32>(count);
    }
}

// Nothing here overlaps, and the compiler must know: a byte that is written could else be any of the variables.
template <class Pixel>
void scatter(Pixel *__restrict page, const u16 *__restrict places, const Pixel *__restrict source, u32 count)
{
    for (u32 i = 0; i < count; i++)
        page[places[i]] = source[i];
}

template <class Pixel, u32 kWidth, u32 kHeight>
void copyPixels(const GsPageTable<kWidth, kHeight> &table, u32 base, u32 pageColumns, const void *data, u32 pixels)
{
    constexpr u32 kPerPage = 8192 / sizeof(Pixel);
    constexpr u32 kPerMemory = kPerPage * kGsPages;
    auto *const memory = reinterpret_cast<Pixel *>(sVram);
    const auto *const source = static_cast<const Pixel *>(data);
    forEachRun(pixels, [&](u32 x, u32 y, u32 first, u32 count) {
        const u16 *const inPage = table[y % kHeight];
        const u32 row = base * (256 / sizeof(Pixel)) + y / kHeight * pageColumns * kPerPage;
        for (u32 taken = 0; taken < count;) {
            const u32 column = (x + taken) % kWidth, part = std::min(kWidth - column, count - taken);
            const u32 page = (row + (x + taken) / kWidth * kPerPage) % kPerMemory;
            if (page + kPerPage <= kPerMemory) {
                scatter(memory + page, inPage + column, source + first + taken, part);
            } else {
                // A page that begins near the end of memory goes on at its start.
                for (u32 i = 0; i < part; i++)
                    memory[(page + inPage[column + i]) % kPerMemory] = source[first + taken + i];
            }
            taken += part;
        }
    });
}

void copyNibbles(u32 base, u32 pageColumns, const void *data, u32 pixels)
{
    constexpr u32 kPerPage = 8192 * 2;
    constexpr u32 kPerMemory = kPerPage * kGsPages;
    auto *const memory = reinterpret_cast<u8 *>(sVram);
    const auto *const source = static_cast<const u8 *>(data);
    forEachRun(pixels, [&](u32 x, u32 y, u32 first, u32 count) {
        const u16 *const inPage = sIn4[y % 128];
        const u32 row = base * 512 + y / 128 * pageColumns * kPerPage;
        for (u32 i = first; i < first + count; i++, x++) {
            const u32 value = source[i / 2] >> i % 2 * 4 & 0xF;
            const u32 place = (row + x / 128 * kPerPage + inPage[x % 128]) % kPerMemory;
            const u32 shift = place % 2 * 4;
            memory[place / 2] = static_cast<u8>((memory[place / 2] & ~(0xF << shift)) | value << shift);
        }
    });
}

// Pixels of 24 bits don't fill a quadword evenly, so a chunk may end inside one.
void copyThreeByteColours(const GsBitbltbuf &to, const u8 *data, u32 bytes)
{
    const i32 total = gGs.rrw * gGs.rrh;
    for (u32 i = 0; i < bytes && gGs.done < total; i++) {
        gGs.cutPixel[gGs.cutBytes++] = data[i];
        if (gGs.cutBytes < 3)
            continue;
        gGs.cutBytes = 0;
        const u32 colour = gGs.cutPixel[0] | gGs.cutPixel[1] << 8 | gGs.cutPixel[2] << 16;
        const u32 x = static_cast<u32>(gGs.dsax + gGs.done % gGs.rrw);
        const u32 y = static_cast<u32>(gGs.dsay + gGs.done / gGs.rrw);
        vram_rw(to.base, to.width, to.psm, x, y, 1, colour);
        gGs.done++;
    }
}

void copyOtherPixels(const GsBitbltbuf &to, u32 bits, const u32 *data, u32 pixels)
{
    forEachRun(pixels, [&](u32 x, u32 y, u32 first, u32 count) {
        for (u32 i = first; i < first + count; i++, x++)
            vram_rw(to.base, to.width, to.psm, x, y, 1, data[i * bits / 32] >> i * bits % 32);
    });
}

void copyImage(const GsBitbltbuf &to, const void *data, u32 quadwords)
{
    const u32 bits = Gs_PsmBits(to.psm);
    const u32 pixels = quadwords * 128 / bits;
    const u32 pageColumns = Gs_PageShape(to.psm, to.width).columns;
    switch (to.psm) {
    case kGsCt32:
        return copyPixels<u32>(sIn32, to.base, pageColumns, data, pixels);
    case kGsCt16:
        return copyPixels<u16>(sIn16, to.base, pageColumns, data, pixels);
    case kGsCt16S:
        return copyPixels<u16>(sIn16S, to.base, pageColumns, data, pixels);
    case kGsT8:
        return copyPixels<u8>(sIn8, to.base, pageColumns, data, pixels);
    case kGsT4:
        return copyNibbles(to.base, pageColumns, data, pixels);
    default:
        break;
    }
    if (bits == 24)
        copyThreeByteColours(to, static_cast<const u8 *>(data), quadwords * 16);
    else
        copyOtherPixels(to, bits, static_cast<const u32 *>(data), pixels);
}

void markPages(u32 first, u32 last)
{
    for (u32 page = first; page <= last; page++)
        gGsPageGen[page % kGsPages]++;
}

// Callers count on the pages that the rectangle's rows would fill if they lay end to end; the pixels may lie on others.
void markRectangle(const GsBitbltbuf &to)
{
    const u32 firstPage = to.base / kGsBlocksPerPage;
    const u32 rowBytes = (to.width ? to.width : 1) * 64 * Gs_PsmBits(to.psm) / 8;
    const u32 top = static_cast<u32>(gGs.dsay);
    const u32 rows = static_cast<u32>(gGs.rrh);
    markPages(firstPage + top * rowBytes / 8192, firstPage + ((top + rows) * rowBytes + 8191) / 8192);

    Gs_ForEachPageRow(to.base, to.width, to.psm, static_cast<u32>(gGs.dsax), top, static_cast<u32>(gGs.rrw), rows,
                      markPages);
}

} // namespace

void Gs_ImageData(const void *data, u32 quadwords)
{
    const u64 start = Clock_Now();
    sStat.imageQuadwords += quadwords;
    if (gGs.upload && gGs.rrw) {
        const auto to = std::bit_cast<GsBitbltbuf>(gGs.bitbltbuf);
        if (to.base == 0 && to.width == kFrameWidth && Gs_PsmBits(to.psm) == 32)
            announceUpload(static_cast<u32>(gGs.dsay) < kFrameRows ? 0 : 1);
        copyImage(to, data, quadwords);
        markRectangle(to);
    }
    gDrawXferNs += Clock_Now() - start;
}

void Gs_ResumeFbUploads()
{
    for (u32 frameBuffer = 0; frameBuffer < 2; frameBuffer++)
        if (sUnshownUploads & 1u << frameBuffer)
            announceUpload(frameBuffer);
}
