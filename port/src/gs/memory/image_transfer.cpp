// Image data on its way into local memory.
#include "gs/chain.h"
#include "gs/draw/statistics.h"
#include "gs/frame.h"
#include "gs/memory/columns.h"
#include "gs/memory/memory.h"
#include "gs/memory/swizzle.h"
#include "gs/registers.h"
#include "gs/snapshots.h"
#include "gs/thread/render_thread.h"
#include "platform/clock.h"

#include <algorithm>
#include <bit>
#include <cstring>

u32 gGsFbUploads;

namespace {

constexpr u32 kFrameWidth = 8;  // of the game's frame buffers, in 64 pixels
constexpr u32 kFrameRows = 448; // the second frame buffer lies right below the first

// Frame buffers that were written while nothing was shown, as gGsFbUploads.
u32 sUnshownUploads;

// A picture may come in many chunks, but it is announced once, as the bit stays set until the back
// end has drawn it. While gGsResim or gsSkipFrame is set, the bit is only put aside for
// Gs_ResumeFbUploads.
void announceUpload(u32 frameBuffer)
{
    const u32 bit = 1u << frameBuffer;
    if (gGsFbUploads & bit)
        return;
    if (gGsResim || gsSkipFrame) {
        sUnshownUploads |= bit;
        return;
    }
    // Taken off the waiting ones, so that Gs_ResumeFbUploads doesn't announce the buffer a second
    // time.
    sUnshownUploads &= ~bit;
    gGsFbUploads |= bit;
    if (GsGpu_Enabled())
        GsGpu_FbUpload(static_cast<i32>(frameBuffer));
}

// The game's images consist of whole columns, but for the smallest and where a chunk ends inside.
template <u32 kBits, u32 kWidth, u32 kHeight>
void copyPixels(const GsPageTable<kWidth, kHeight> &table, const GsBitbltbuf &to, const u8 *data, u32 bytes)
{
    using Column = GsColumn<kBits>;
    // Shifting 64 bits keeps the shift count legal and gives 0xF for 4 bits and 0xFFFFFFFF for 32.
    constexpr u32 kMask = static_cast<u32>(~u64{0} >> (64 - kBits));
    const u32 base = to.base, pageColumns = Gs_PageShape(to.psm, to.width).columns;
    const u32 left = static_cast<u32>(gGs.dsax), top = static_cast<u32>(gGs.dsay);
    const u32 width = static_cast<u32>(gGs.rrw), height = static_cast<u32>(gGs.rrh);
    const bool aligned = left % Column::kWidth == 0 && width % Column::kWidth == 0;
    const u32 first = static_cast<u32>(gGs.done);
    const u32 end = std::min(first + bytes * 8 / kBits, width * height);
    for (u32 done = first; done < end;) {
        const u32 start = done % width, y = top + done / width;
        const auto bitOf = [&](u32 x) { return Gs_PixelPlace(table, base, pageColumns, left + x, y) * kBits; };
        // Whole columns need a position at the start of a row and of a column, and a chunk that
        // still holds all the column's rows. With 32 bits a column is 8 by 2 pixels, so a
        // rectangle 64 wide takes 128 pixels, or 512 bytes, each time.
        if (aligned && start == 0 && y % Column::kHeight == 0 && end - done >= width * Column::kHeight) {
            const u8 *const pixels = data + (done - first) * kBits / 8;
            // A column is 512 bits or 16 words, so the quotient is its number and the product its
            // first word, aligned as store() needs.
            for (u32 x = 0; x < width; x += Column::kWidth)
                Column(pixels + x * kBits / 8, width * kBits / 8, y).store(sVram + bitOf(x) / 512 * 16);
            done += width * Column::kHeight;
            continue;
        }
        // Runs to the end of the row at most, so that the next row can try whole columns again.
        for (u32 x = start; x < width && done < end; x++, done++) {
            const u32 from = (done - first) * kBits, bit = bitOf(x);
            u32 value;
            std::memcpy(&value, data + from / 32 * 4, sizeof value);
            u32 &word = sVram[bit / 32];
            word = (word & ~(kMask << bit % 32)) | (value >> from % 32 & kMask) << bit % 32;
        }
    }
    gGs.done = static_cast<i32>(end);
}

// The place follows from gGs.done alone, so a chunk goes on where the last one ended. rrw is a
// divisor and must not be 0; Gs_ImageData sees to that.
void putNextPixel(const GsBitbltbuf &to, u32 value)
{
    const u32 x = static_cast<u32>(gGs.dsax + gGs.done % gGs.rrw);
    const u32 y = static_cast<u32>(gGs.dsay + gGs.done / gGs.rrw);
    vram_rw(to.base, to.width, to.psm, x, y, 1, value);
    gGs.done++;
}

// Pixels of 24 bits don't fill a quadword evenly, so a chunk may end inside one.
void copyThreeByteColours(const GsBitbltbuf &to, const u8 *data, u32 bytes)
{
    for (u32 i = 0; i < bytes && gGs.done < gGs.rrw * gGs.rrh; i++) {
        // cutPixel and cutBytes outlive the call: 16 bytes are five pixels and one byte, which
        // waits for the next chunk's first two.
        gGs.cutPixel[gGs.cutBytes++] = data[i];
        if (gGs.cutBytes < 3)
            continue;
        gGs.cutBytes = 0;
        putNextPixel(to, gGs.cutPixel[0] | gGs.cutPixel[1] << 8 | gGs.cutPixel[2] << 16);
    }
}

void copyOtherPixels(const GsBitbltbuf &to, u32 bits, const u8 *data, u32 bytes)
{
    for (u32 bit = 0; bit < bytes * 8 && gGs.done < gGs.rrw * gGs.rrh; bit += bits) {
        u32 word;
        std::memcpy(&word, data + bit / 32 * 4, sizeof word);
        // The bits above the pixel needn't be cleared, since vram_rw masks the value by the
        // format.
        putNextPixel(to, word >> bit % 32);
    }
}

void copyImage(const GsBitbltbuf &to, const u8 *data, u32 bytes)
{
    switch (to.psm) {
    case kGsCt32:
        return copyPixels<32>(sIn32, to, data, bytes);
    case kGsCt16:
        return copyPixels<16>(sIn16, to, data, bytes);
    case kGsCt16S:
        return copyPixels<16>(sIn16S, to, data, bytes);
    case kGsT8:
        return copyPixels<8>(sIn8, to, data, bytes);
    case kGsT4:
        return copyPixels<4>(sIn4, to, data, bytes);
    default:
        break;
    }
    const u32 bits = Gs_PsmBits(to.psm);
    if (bits == 24)
        copyThreeByteColours(to, data, bytes);
    else
        copyOtherPixels(to, bits, data, bytes);
}

void markPages(u32 first, u32 last)
{
    for (u32 page = first; page <= last; page++)
        gGsPageGen[page % kGsPages]++;
}

// Callers count on the pages that the rectangle's rows would fill if they lay end to end; the pixels may lie on others.
void markRectangle(const GsBitbltbuf &to)
{
    // In a buffer 8 wide with 32 bits a row has 2048 bytes, so 32 rows from the top of base 0 mark
    // pages 0 to 8. Pages that the second marking meets again are counted twice, which doesn't
    // matter to Gs_PageHash: it only asks whether the number changed.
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
        copyImage(to, static_cast<const u8 *>(data), quadwords * 16);
        // Each chunk marks the whole rectangle, not only its own part.
        markRectangle(to);
    }
    gDrawXferNs += Clock_Now() - start;
}

void Gs_ResumeFbUploads()
{
    // While pictures are still skipped, announceUpload leaves the bits waiting for the next call.
    for (u32 frameBuffer = 0; frameBuffer < 2; frameBuffer++)
        if (sUnshownUploads & 1u << frameBuffer)
            announceUpload(frameBuffer);
}
