/*
 * Checks the GS's memory by writing pixels one at a time or as image transfers, then reading them
 * back singly or straight from sVram. Further tests cover what hangs on those writes: page
 * generations and hashes, and the announcement of frames that were uploaded. The expansion of
 * colours is tested by itself. All of it works on global state, so a test clears the memory,
 * generations or counters that it depends on before it writes.
 */
#include "gs/memory/memory.h"

#include "gs/chain.h"
#include "gs/frame.h"
#include "gs/gif.h"
#include "gs/registers.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <random>
#include <set>
#include <vector>

namespace {

constexpr u32 kFormats[] = {kGsCt32, kGsCt24, kGsCt16, kGsCt16S, kGsT8,  kGsT4,  kGsT8H,
                            kGsT4HL, kGsT4HH, kGsZ32,  kGsZ24,   kGsZ16, kGsZ16S};

// The destination takes the upper half of the register. Base counts blocks of 256 bytes and width
// counts 64 pixels, so a width of 4 means rows of 256.
u64 destination(u32 base, u32 width, u32 psm)
{
    return u64{base} << 32 | u64{width} << 48 | u64{psm} << 56;
}

void beginTransfer(u64 to, u32 x, u32 y, u32 columns, u32 rows)
{
    reg_write(kGsBitbltbuf, to);
    reg_write(kGsTrxpos, u64{x} << 32 | u64{y} << 48);
    reg_write(kGsTrxreg, columns | u64{rows} << 32);
    // Writing the direction starts the transfer, so the other three registers must be set by now.
    reg_write(kGsTrxdir, 0);
}

std::vector<u32> randomWords(std::size_t count)
{
    // The fixed seed gives the same data in each run, so a failure can be repeated.
    std::mt19937 random(7);
    std::vector<u32> words(count);
    std::generate(words.begin(), words.end(), std::ref(random));
    return words;
}

// Pixel `index` of image data, as the GIF packs it.
u32 packedPixel(const std::vector<u32> &data, u32 bits, u32 index)
{
    // Five bytes hold any pixel of up to 32 bits wherever it starts, but for the last pixels they
    // reach past the image, so the data needs some spare words at its end.
    u64 window = 0;
    const u32 bit = index * bits;
    std::memcpy(&window, reinterpret_cast<const u8 *>(data.data()) + bit / 8, 5);
    // With 4 bits, pixel 3 starts at bit 12: byte 1 is loaded first and shifted by 4, which leaves
    // its upper nibble.
    return static_cast<u32>(window >> bit % 8 & ~u64{0} >> (64 - bits));
}

TEST(GsMemory, PixelsLieWhereTheConsoleHasThem)
{
    struct Case {
        u32 psm, x, y;
        u32 byte;
        u32 shift; // of nibbles
    };
    // The numbers follow from the order of blocks and columns in a page. Pixel 63, 31 is the last
    // word of a 32-bit page, at 8192 - 4, and the Z formats begin at block 24 instead of block 0.
    const Case cases[] = {
        {kGsCt32, 1, 0, 4, 0},          {kGsCt32, 0, 1, 8, 0},        {kGsCt32, 8, 0, 256, 0}, {kGsCt32, 0, 8, 512, 0},
        {kGsCt32, 63, 31, 8188, 0},     {kGsZ32, 0, 0, 24 * 256, 0},  {kGsCt16, 8, 0, 2, 0},   {kGsCt16, 16, 0, 512, 0},
        {kGsCt16S, 32, 0, 16 * 256, 0}, {kGsZ16S, 0, 0, 24 * 256, 0}, {kGsT8, 1, 0, 4, 0},     {kGsT8, 0, 2, 33, 0},
        {kGsT8, 0, 4, 96, 0},           {kGsT8H, 0, 0, 3, 0},         {kGsT4, 8, 0, 1, 0},     {kGsT4, 0, 2, 32, 4},
        {kGsT4HL, 0, 0, 3, 0},          {kGsT4HH, 0, 0, 3, 4},
    };
    for (const Case &c : cases) {
        std::memset(sVram, 0, 8192);
        // Writing the value 1 sets a single bit, so the first byte that isn't zero gives the
        // place, and its value tells the lower nibble (1) from the upper one (16).
        vram_rw(0, 2, c.psm, c.x, c.y, 1, 1);
        const u8 *const memory = reinterpret_cast<const u8 *>(sVram);
        const u8 *const written = std::find_if(memory, memory + 8192, [](u8 byte) { return byte != 0; });
        EXPECT_EQ(written - memory, c.byte) << std::hex << c.psm << " at " << c.x << ", " << c.y;
        EXPECT_EQ(*written, 1 << c.shift) << std::hex << c.psm << " at " << c.x << ", " << c.y;
    }
}

TEST(GsMemory, EachPixelHasAPlaceOfItsOwn)
{
    for (const u32 psm : kFormats) {
        std::memset(sVram, 0, sizeof sVram);
        std::mt19937 random(psm);
        // The generator gives 32 bits but a pixel keeps only its own low ones: for 8 bits the mask
        // is 0xFF.
        const u32 mask = static_cast<u32>(~u64{0} >> (64 - Gs_PsmBits(psm)));
        for (u32 y = 0; y < 150; y++)
            for (u32 x = 0; x < 256; x++)
                vram_rw(0, 4, psm, x, y, 1, random());
        // The same seed repeats the same values, so this loop must visit the pixels in the order
        // in which they were written. Had two pixels shared a place, the earlier one would now
        // read wrong.
        random.seed(psm);
        u32 wrong = 0;
        for (u32 y = 0; y < 150; y++)
            for (u32 x = 0; x < 256; x++)
                wrong += Gs_VramRead(0, 4, psm, x, y) != (random() & mask);
        EXPECT_EQ(wrong, 0u) << std::hex << psm;
    }
}

TEST(GsMemory, FormatsInOneWordLeaveOneAnotherAlone)
{
    vram_rw(0, 1, kGsCt32, 3, 5, 1, 0x12345678);
    vram_rw(0, 1, kGsCt24, 3, 5, 1, 0xABCDEF);
    vram_rw(0, 1, kGsT4HL, 3, 5, 1, 0xE);
    // The 24-bit write replaces the low three bytes and leaves 0x12 on top, then the 4-bit write
    // changes only the lower nibble of that byte, from 2 to E.
    EXPECT_EQ(Gs_VramRead(0, 1, kGsCt32, 3, 5), 0x1EABCDEFu);
}

TEST(GsMemory, AddressesWrapAtTheEnd)
{
    const u32 lastPage = (kGsPages - 1) * kGsBlocksPerPage;
    // A 32-bit page is 32 rows high and the buffer is one page wide, so row 32 lies one page
    // further on, which is page 0 again.
    vram_rw(lastPage, 1, kGsCt32, 0, 32, 1, 0x11223344);
    EXPECT_EQ(Gs_VramRead(0, 1, kGsCt32, 0, 0), 0x11223344u);
    EXPECT_EQ(Gs_BlockPtr(lastPage, 1, kGsCt32, 0, 32), reinterpret_cast<const u8 *>(sVram));
}

// Whatever way the data comes in, each pixel must end where single pixels are read.
TEST(GsMemory, ImagesArriveInEveryFormatAndInAnyPieces)
{
    struct Case {
        u32 base, x, y, columns, rows;
    };
    const Case cases[] = {
        {5000, 37, 51, 75, 62},  // from inside a page, and no column is whole
        {16300, 32, 52, 96, 62}, // over the end of memory
    };
    // Enough for the larger image at 32 bits a pixel, with spare words for the last quadword and
    // for the window in packedPixel.
    const std::vector<u32> data = randomWords(96 * 62 + 8);
    for (const u32 psm : kFormats) {
        for (const Case &c : cases) {
            // Single quadwords, a count that doesn't line up with rows or columns, and everything
            // at once.
            for (const u32 piece : {1u, 7u, 100000u}) {
                std::memset(sVram, 0, sizeof sVram);
                const u32 bits = Gs_PsmBits(psm);
                beginTransfer(destination(c.base, 4, psm), c.x, c.y, c.columns, c.rows);
                // Rounded up to whole quadwords: 75 x 62 pixels of 4 bits are 18,600 bits, which
                // takes 146 of them.
                const u32 quadwords = (c.columns * c.rows * bits + 127) / 128;
                for (u32 sent = 0; sent < quadwords; sent += piece)
                    Gs_ImageData(&data[sent * 4], std::min(piece, quadwords - sent));

                u32 wrong = 0;
                for (u32 i = 0; i < c.columns * c.rows; i++)
                    wrong += Gs_VramRead(c.base, 4, psm, c.x + i % c.columns, c.y + i / c.columns) !=
                             packedPixel(data, bits, i);
                EXPECT_EQ(wrong, 0u) << std::hex << psm << " at " << c.base << " in pieces of " << piece;
                // The pixel just right of the first row has to stay zero, which shows that no row
                // runs over its end.
                EXPECT_EQ(Gs_VramRead(c.base, 4, psm, c.x + c.columns, c.y), 0u) << std::hex << psm;
            }
        }
    }
}

// A page that changed without its generation would show an old texture.
TEST(GsMemory, EveryPageThatAnImageTouchesIsMarked)
{
    struct Case {
        u32 base, width, x, y, columns, rows;
    };
    // An image at the right edge, one that starts inside a page, one that runs over the end of
    // memory, and one of 400 columns in a buffer only 64 wide.
    const Case cases[] = {
        {0, 8, 448, 0, 64, 64}, {40, 4, 0, 100, 200, 70}, {16300, 10, 64, 500, 500, 30}, {32, 1, 0, 0, 400, 8}};
    const std::vector<u32> data = randomWords(300 * 300);
    for (const u32 psm : kFormats) {
        for (const Case &c : cases) {
            std::memset(sVram, 0, sizeof sVram);
            std::memset(gGsPageGen, 0, sizeof gGsPageGen);
            beginTransfer(destination(c.base, c.width, psm), c.x, c.y, c.columns, c.rows);
            // Rounded down, so the end of an image may stay unsent. That does no harm, as only
            // pages that did change are looked at.
            Gs_ImageData(data.data(), c.columns * c.rows * Gs_PsmBits(psm) / 128);
            for (u32 page = 0; page < kGsPages; page++) {
                const u32 *const words = sVram + page * 2048;
                // This goes one way only: a changed page must be marked, but a marked page may be
                // unchanged.
                if (std::any_of(words, words + 2048, [](u32 word) { return word != 0; })) {
                    EXPECT_NE(gGsPageGen[page], 0u) << std::hex << psm << " page " << page << " of base " << c.base;
                }
            }
        }
    }
}

TEST(GsMemory, APageHashFollowsTheGeneration)
{
    const u32 before = Gs_PageHash(3);
    // Changes the memory without touching the generation, so an equal hash can only be the
    // remembered one.
    sVram[3 * 2048 + 5] ^= 1;
    EXPECT_EQ(Gs_PageHash(3), before) << "read again without need";
    gGsPageGen[3]++;
    // The page number wraps as addresses do, so this is page 3 again.
    EXPECT_NE(Gs_PageHash(3 + kGsPages), before);
}

TEST(GsMemory, ColoursExpandByTexa)
{
    constexpr u64 kBlackIsClear = 0x8000;
    struct Case {
        u64 texa;
        u32 psm, value, expected;
    };
    // The low byte of texa is the alpha for 24-bit pixels and for 16-bit ones whose top bit is
    // clear, and bits 32 to 39 serve those with the bit set. Five-bit channels move up by three:
    // 1, 2, 3 become 0x08, 0x10, 0x18. Black turns clear only when the top bit is clear too, so
    // 0x8000 keeps its 0x40.
    const Case cases[] = {
        {0x20, kGsCt32, 0x12345678, 0x12345678},
        {0x20, kGsCt24, 0x99345678, 0x20345678},
        {0x20 | kBlackIsClear, kGsCt24, 0xFF000000, 0},
        {0x40'0000'0020, kGsCt16, 0x8000 | 3 << 10 | 2 << 5 | 1, 0x40181008},
        {0x20, kGsCt16S, 31, 0x200000F8},
        {0x20, kGsZ16, 0, 0x20000000},
        {0x20 | kBlackIsClear, kGsCt16, 0, 0},
        {0x40'0000'0020 | kBlackIsClear, kGsCt16, 0x8000, 0x40000000},
    };
    for (const Case &c : cases) {
        gGs.texa = c.texa;
        EXPECT_EQ(Gs_Expand(c.value, c.psm), c.expected) << std::hex << c.psm << " " << c.value;
    }
}

TEST(GsMemory, AFrameWrittenWhileNothingIsShownIsAnnouncedLater)
{
    const u32 pixel[4] = {};
    const auto writeSecondFrame = [&] {
        // Row 448 is the first below a frame of 512 x 448, so this touches the second frame only.
        // Four 32-bit pixels fill exactly one quadword.
        beginTransfer(destination(0, 8, kGsCt32), 0, 448, 4, 1);
        Gs_ImageData(pixel, 1);
    };
    gGsFbUploads = 0;
    gsSkipFrame = 1;
    writeSecondFrame();
    // Frames are still being skipped here, so the upload has to stay pending and must not be lost.
    Gs_ResumeFbUploads();
    EXPECT_EQ(gGsFbUploads, 0u);
    gsSkipFrame = 0;
    Gs_ResumeFbUploads();
    EXPECT_EQ(gGsFbUploads, 2u);
    gGsFbUploads = 0; // drawn
    // An upload is announced once. After the counter is cleared, resuming again brings nothing
    // back.
    Gs_ResumeFbUploads();
    EXPECT_EQ(gGsFbUploads, 0u);
}

} // namespace
