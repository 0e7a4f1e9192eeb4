/*
 * Turns the texture sheets that show stage and song names into a font, once, and then composes new
 * names from it. Port_NameFontSheets undoes the console's memory layout and keeps the sheets as
 * RGBA, buildOnce has them cut into letters, and NameFont_Has and NameFont_Compose use the result.
 * They share sFont, and sState says who may touch it: it goes from kWaiting through kStored and
 * kBuilding to kReady and doesn't go back. sFont is written before the state moves on, so a thread
 * that sees kReady can read it without a lock.
 */
#include "text/lettering/name_font.h"

#include "gs/memory/swizzle.h"
#include "sys/gfx/texture_set.h"
#include "text/catalogues/translations.h"
#include "text/disc_names.h"
#include "text/lettering/name_font_report.h"
#include "text/lettering/name_lettering.h"
#include "text/picture.h"

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <vector>

namespace {

// Sheets needed of each style: nine of 256 / 64 = 4 rows have room for 36 stage names, three of
// 256 / 32 = 8 rows for 24 song names.
constexpr i32 kNeed[kLetteringStyles] = {9, 3, 3};
constexpr i32 kStageRowHeight = 64;
constexpr i32 kSongRowHeight = 32;

enum State { kWaiting, kStored, kBuilding, kReady };

constinit std::atomic<State> sState = kWaiting;
constinit NameLettering sFont;

// A sheet is sent as 32-bit pixels and read as 8-bit ones of twice the size each way.
constexpr u32 kUploadWidth = kSheetWidth / 2;
constexpr u32 kUploadHeight = kSheetHeight / 2;
constexpr u32 kPagesAcross = 4;
constexpr u64 kPixels = 96; // where they begin in an upload

struct Upload {
    u32 bytes;
    u32 width;
    u32 height;
    u32 quadwords;
};
// The size is that of the pixels and 128 bytes more: 0x2000 quadwords are 131072 bytes, or 256 x
// 128 pixels of 4 bytes. 96 of the others come before the pixels and 32 after them.
constexpr Upload kImageUpload = {131200, kUploadWidth, kUploadHeight, 0x2000};
constexpr Upload kClutUpload = {1152, 16, 16, 0x40};

template <class T>
T read(const u8 *packet, u32 offset)
{
    T value;
    std::memcpy(&value, packet + offset, sizeof(T));
    return value;
}

// The size is compared before anything is read, so the fixed offsets below are inside the packet.
bool isUpload(const u8 *packet, u32 bytes, const Upload &wanted)
{
    constexpr u32 kTrxReg = 0x52, kImage = 2;
    if (!packet || bytes != wanted.bytes)
        return false;
    const u64 tag = read<u64>(packet, 80);
    return read<u32>(packet, 48) == wanted.width && read<u32>(packet, 52) == wanted.height && packet[56] == kTrxReg &&
           (tag & 0x7FFF) == wanted.quadwords && (tag >> 58 & 3) == kImage;
}

bool isSheet(const TexRecord &record)
{
    // Width, format and size of the texture, and a palette of 32 bits in the usual order.
    constexpr u64 kTex0Mask = 0xFFFFFull << 14 | 0x1Full << 51;
    // A buffer width of 8 means 8 * 64 = 512 pixels, and 9 and 8 are the exponents of 512 x 256.
    // The palette bits are in the mask but not in this value, so they have to be zero.
    constexpr u64 kTex0 = 8ull << 14 | u64{kGsT8} << 20 | 9ull << 26 | 8ull << 30;
    constexpr u32 kFormat = 0x3F00;
    return (record.tex0 & kTex0Mask) == kTex0 && (record.imageTransfer & (kFormat | 0x3F)) == kPagesAcross &&
           (record.clutTransfer & kFormat) == 0 && isUpload(record.image, record.imageSize, kImageUpload) &&
           isUpload(record.clut, record.clutSize, kClutUpload);
}

// Lays the upload out as the console's memory would hold it, then reads that memory as 8-bit
// palette indices. A page is 8192 bytes either way, 64 x 32 or 128 x 64 pixels, and both pictures
// are four pages across, so the page numbers agree. The index at (130, 70) is in page 130 / 128 +
// 70 / 64 * 4 = 5, at sIn8[6][2].
u8 *readSheet(const TexRecord &record)
{
    const auto pageOf = [](u32 x, u32 y, u32 width, u32 height) { return x / width + y / height * kPagesAcross; };
    std::vector<u8> memory(kUploadWidth * kUploadHeight * 4);
    const u8 *pixel = record.image + kPixels;
    for (u32 y = 0; y < kUploadHeight; y++) {
        for (u32 x = 0; x < kUploadWidth; x++, pixel += 4)
            std::memcpy(&memory[4 * (pageOf(x, y, 64, 32) * 2048 + sIn32[y % 32][x % 64])], pixel, 4);
    }

    u8 *sheet = Picture_NewPixels<u8>(kSheetBytes);
    u8 *out = sheet;
    for (u32 y = 0; y < kSheetHeight; y++) {
        for (u32 x = 0; x < kSheetWidth; x++, out += 4) {
            const u32 index = memory[pageOf(x, y, 128, 64) * 8192 + sIn8[y % 64][x % 128]];
            std::memcpy(out, record.clut + kPixels + 4 * Gs_ClutPlace(index), 4);
        }
    }
    return sheet;
}

void readSheets(const TexRecord *records, i32 style)
{
    // A reference, so the count is right after each sheet, even if the next one runs out of
    // memory. Reading stops at the first record that isn't a sheet.
    i32 &count = sFont.sheetCounts[style];
    for (; records && count < kNeed[style] && isSheet(records[count]); count++)
        sFont.sheets[style][count] = readSheet(records[count]);
}

void learnFromLabels()
{
    if (!MenuTranslation_Ensure())
        return;
    style_build(&sFont, 0, MenuTranslation_StageNames(), kStageLabels, kStageRowHeight);
    style_build(&sFont, 1, MenuTranslation_SongNames(), kSongLabels, kSongRowHeight);
    style_build(&sFont, 2, MenuTranslation_SongNames(), kSongLabels, kSongRowHeight);

    auto &[stages, songs, litSongs] = sFont.styles;
    if (stages.built && songs.built) {
        // Lent letters are neither measured nor passed on, so the second call gives stages only
        // what songs had cut itself.
        style_lend(&stages, &songs);
        style_lend(&songs, &stages);
    }
    if (stages.built && litSongs.built)
        style_lend(&litSongs, &stages);
}

// Returns whether the letters are those of the names that the owner of the disc read. Without memory for more, the
// styles that are finished stay.
bool learnLetters()
try {
    // The labels are the fallback, used only when klx_stage_style returns 0.
    if (!klx_stage_style(&sFont)) {
        learnFromLabels();
        return false;
    }
    std::fprintf(stderr, "klx map font: native-stage-atlas=1 samples=%d glyphs=%d\n", sFont.styles[0].nameCount,
                 sFont.styles[0].namesCut);
    return true;
} catch (const std::bad_alloc &) {
    return false;
}

// Returns whether the font is ready. The first call with sheets builds it.
bool buildOnce()
{
    // One caller alone can move the state from kStored to kBuilding. For others the exchange puts
    // the actual state in stored, and they return without waiting: true for kReady, false for
    // kWaiting and kBuilding.
    State stored = kStored;
    if (!sState.compare_exchange_strong(stored, kBuilding))
        return stored == kReady;

    const bool native = learnLetters();
    // The report compares letters with the rows they came from, so it needs the sheets, and the
    // names in the order of those rows. Otherwise the sheets can go, as glyphs have pixels of
    // their own.
    if (std::getenv("KLW_NAMEFONT_TEST")) {
        const char *const *stages = native ? Disc_StageNames().names.data() : MenuTranslation_StageNames();
        NameFont_Report(sFont, {stages, MenuTranslation_SongNames(), MenuTranslation_SongNames()});
    } else {
        for (i32 i = 0; i < kLetteringStyles; i++)
            Lettering_FreeSheets(&sFont, i);
    }
    // Comes last, because readers use sFont from here on. It is set even when no style could be
    // built: ready means that learning is over, not that a certain letter exists.
    sState = kReady;
    return true;
}

} // namespace

void Port_NameFontSheets(const TexRecord *stages, const TexRecord *songs, const TexRecord *litSongs)
try {
    // Calls have to come one at a time, since the state changes only after the sheets are in.
    if (sState != kWaiting)
        return;
    readSheets(stages, 0);
    // Only the stage sheets are required. Dropping an incomplete set also resets its count, so the
    // next call begins again with the first record.
    if (sFont.sheetCounts[0] < kNeed[0]) {
        Lettering_FreeSheets(&sFont, 0);
        return;
    }
    readSheets(songs, 1);
    readSheets(litSongs, 2);
    sState = kStored;
    if (std::getenv("KLW_NAMEFONT_TEST"))
        buildOnce();
} catch (const std::bad_alloc &) {
    for (i32 i = 0; i < kLetteringStyles; i++)
        Lettering_FreeSheets(&sFont, i);
}

i32 NameFont_Ready()
{
    return buildOnce();
}

i32 NameFont_Has(i32 style, i32 character)
{
    // Unlike NameFont_Ready and NameFont_Compose, this doesn't start the learning. The range check
    // keeps the character inside the glyph table and makes the answer for a space 0.
    if (sState != kReady || style < 0 || style >= kLetteringStyles || character < kFirstLetter ||
        character > kLastLetter)
        return 0;
    const NameFontStyle &letters = Lettering_Style(&sFont, style);
    return letters.built && letters.glyphs[character].pixels;
}

u8 *NameFont_Compose(i32 style, const char *text, i32 *width, i32 *height)
try {
    return buildOnce() ? Lettering_Compose(&sFont, style, text, width, height) : nullptr;
} catch (const std::bad_alloc &) {
    return nullptr;
}
