/*
 * Turns lists of 16-bit codes into animated button icons inside text. FontIcon_Init moves the
 * disc's tables to their place in memory and hooks the icons into the current text style. From
 * then on FontIcon_Begin sends the textures during a flush, while the tag code takes entries from
 * FontIcon_Find, picks a frame for each and writes a sprite. The hooks live in gFontStyle, which
 * Font_Init clears, so FontIcon_Init has to run after it.
 */
#include "sys/font/tags.h"

#include "sys/disc_table.h"
#include "sys/files/archive.h"
#include "sys/files/common.h"
#include "sys/font/draw.h"
#include "sys/font/font.h"
#include "sys/font/icon_tables.h"
#include "sys/gfx/texture_set.h"
#include "sys/gif.h"

#include <algorithm>

// One row for each pad type. FontIcon_Find stops only at an entry without a sequence, so a row
// needs such an entry and holds at most 63 icons.
DISC_TABLE FontIconEntry gFontIconEntries[kFontPadTypes][kFontIconsPerType];
DISC_TABLE FontIconSeq gFontIconSeqs[kFontPadTypes * kFontIconsPerType];
DISC_TABLE u8 gFontIconDefs[4096];

Ref<FontIconEntry> gFontIconTables[kFontPadTypes];
Ref<TexSet> gFontIconRes;
i32 gFontIconPadType;

namespace {

i32 gFontIconFrame;
i32 gFontIconTick;
i32 gFontIconUploaded;

// The disc's entries hold the console's addresses. Sequences and definitions lie there in one block each, whose start
// is the lowest address that any entry names.
template <class T, class Table>
void relocate(Ref<T> FontIconEntry::*field, Table &table)
{
    // Two passes, because the lowest address must be known before the first one is changed. With a
    // lowest address of 0x1000 and a table at 0x5000, an entry that names 0x1018 ends up at
    // 0x5018.
    u32 start = 0xFFFFFFFF;
    const auto forAll = [&](auto visit) {
        for (auto &entries : gFontIconEntries) {
            for (FontIconEntry &entry : entries) {
                if (!entry.sequence)
                    break;
                visit(&(entry.*field));
            }
        }
    };
    forAll([&](Ref<T> *ref) { start = std::min(start, ref->address()); });
    forAll([&](Ref<T> *ref) { *ref = Ref<T>::at(ref->address() - start + Ref(&table).address()); });
}

i32 duration(const FontIconDef *icon)
{
    i32 sum = 0;
    for (u16 i = 0; i < icon->frameCount; i++)
        sum += icon->durations()[i];
    return sum;
}

bool matches(const FontIconSeq *sequence, const char16_t *codes)
{
    for (i32 i = 0; i < sequence->count; i++) {
        if (codes[i] == 0 || codes[i] != sequence->codes[i])
            return false;
    }
    return true;
}

} // namespace

void FontIcon_Init()
{
    relocate(&FontIconEntry::icon, gFontIconDefs);
    relocate(&FontIconEntry::sequence, gFontIconSeqs);
    for (i32 type = 0; type < kFontPadTypes; type++)
        gFontIconTables[type] = gFontIconEntries[type];

    constexpr i32 kIcons = 8;
    gFontIconRes = Archive_BindTextures(gCommonRes->bootFile, kIcons);
    FontTag_Init();
    Font_SetBeginCallback(FontIcon_Begin);
    // The pad type is handed over by address, so text that is already queued follows a later
    // FontIcon_SetPadType.
    Font_SetTagCallback(FontTag_Handle, &gFontIconPadType);
}

// The type indexes gFontIconTables without a check, so it must lie from 0 to 3.
void FontIcon_SetPadType(i32 type)
{
    gFontIconPadType = type;
}

TexSet *FontIcon_GetRes()
{
    return gFontIconRes;
}

const FontIconDef *FontIcon_GetDefs()
{
    return reinterpret_cast<const FontIconDef *>(gFontIconDefs);
}

void FontIcon_ResetAnim()
{
    gFontIconFrame = 0;
}

void FontIcon_Tick(i32 blanks)
{
    // From 0, with one blank per call, the toggle goes 1, 0, 1, 0 and only the first and third
    // call count. With two blanks each call does.
    gFontIconTick ^= 1;
    if (blanks != 1 || gFontIconTick)
        gFontIconFrame++;
}

void FontIcon_StartFlush()
{
    gFontIconUploaded = 0;
}

i32 FontIcon_Begin(i32 base)
{
    if (!gFontIconUploaded)
        FontIcon_Upload(base);
    gFontIconUploaded = 1;
    return 0;
}

void FontIcon_Upload(i32 base)
{
    // FontIcon_PutSprite adds the same offsets to its base. Both must agree, or sprites read the
    // wrong blocks.
    TexFile_UploadAll(gFontIconRes, base + kFontIconImages, base);
}

void FontIcon_PutSprite(u64 **cursor, const FontIconDef *icon, i32 frame, i32 x, i32 y, Real scale, u32 colour,
                        i32 iconBase)
{
    const i32 cell = icon->cellSize;
    const i32 size = i32(scale * Real(cell));
    const TexRecord *record = TexSet_Get(gFontIconRes, icon->record);
    if (!record || !Font_IsInGsRange(x, y, x + size, y + size))
        return;
    // Bits 26 to 29 of TEX0 hold the width as a power of two. With 8 there and cells of 32, a row
    // has 256 / 32 = 8 cells, so frame 10 is column 2 of row 1. The minimum of 1 prevents a
    // division by zero below.
    const i32 cellsPerRow = std::max((1 << (record->tex0 >> 26 & 15)) / cell, 1);
    const i32 column = frame % cellsPerRow, row = frame / cellsPerRow;
    const auto uv = [cell](i32 u, i32 v) { return static_cast<u64>(cell * u * 16 | cell * v * 16 << 16); };
    const auto xyz = [](i32 px, i32 py) {
        constexpr u64 kNearest = 0xFFFFFFF0;
        return kNearest << 32 | Gif_Xyz2(static_cast<u32>(kScreenX + px * 16), static_cast<u32>(kScreenY + py * 16));
    };
    u64 *out = *cursor;
    *out++ = record->tex0 | Tex_Places(iconBase + record->imagePlace + kFontIconImages, iconBase + record->clutPlace);
    *out++ = Gif_Rgbaq(colour);
    *out++ = uv(column, row);
    *out++ = xyz(x, y);
    *out++ = uv(column + 1, row + 1);
    *out++ = xyz(x + size, y + size);
    *cursor = out;
}

// Entries without codes would match everywhere and never move on.
const FontIconEntry *FontIcon_Find(const char16_t *codes, i32 type)
{
    // A longer match replaces a shorter one, and of equally long ones the first stays. For the
    // codes A, B, C and entries for A and for A, B the second wins, and the callers move on by two
    // codes.
    const FontIconEntry *best = nullptr;
    for (const FontIconEntry *entry = gFontIconTables[type]; entry->sequence; entry++) {
        const FontIconSeq *sequence = entry->sequence;
        const i32 length = best ? best->sequence->count : 0;
        if (sequence->count > length && sequence->count <= 4 && matches(sequence, codes))
            best = entry;
    }
    return best;
}

i32 FontIcon_GetMaxSize(const char16_t *codes, i32 type)
{
    i32 size = 0;
    while (const FontIconEntry *entry = FontIcon_Find(codes, type)) {
        size = std::max<i32>(size, entry->icon->cellSize);
        codes += entry->sequence->count;
    }
    return size;
}

i32 FontIcon_GetTotalLength(const char16_t *codes, i32 type)
{
    i32 length = 0;
    while (const FontIconEntry *entry = FontIcon_Find(codes, type)) {
        length += FontIcon_GetAnimLength(entry);
        codes += entry->sequence->count;
    }
    return length;
}

i32 FontIcon_GetAnimLength(const FontIconEntry *entry)
{
    return duration(entry->icon);
}

// Before its start an icon shows frame 0, and once its frames have run out it holds the last one
// until the period begins anew. With durations 10, 5, 5, period 40 and start 20, counter 72 gives
// time 32, which is 12 into the icon and so frame 1.
i32 FontIcon_GetFrame(i32, const FontIconDef *icon, i32 period, i32 start)
{
    const i32 time = period > 0 ? gFontIconFrame % period : 0;
    if (icon->frameCount < 2 || time <= start)
        return 0;
    i32 end = 0;
    for (i32 frame = 0; frame < icon->frameCount; frame++) {
        end += icon->durations()[frame];
        if (end > time - start)
            return frame;
    }
    return icon->frameCount - 1;
}

i32 FontIcon_GetPadTagSize(const char16_t *tag)
{
    constexpr i32 kBeforeCodes = 5; // "<", a name of three and "="
    char16_t codes[kFontIconCodes + 1];
    const char16_t *position = tag + kBeforeCodes;
    FontTag_CopyArg(&position, codes, kFontIconCodes, '>');
    return FontIcon_GetMaxSize(codes, gFontIconPadType);
}

bool FontIcon_IsOnScreen(i32 x0, i32 y0, i32 x1, i32 y1)
{
    return x0 > 0 && y0 > 0 && x1 < 4096 && y1 < 4096;
}
