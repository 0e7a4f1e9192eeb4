/*
 * Takes a font apart in the order in which its parts depend on each other: the table directory,
 * the tables with fixed fields, the widths, the glyph index, the outlines and last the character
 * map. Each step reads only at offsets that an earlier step has bounded, so the order matters. The
 * first failure ends the check with its reason. Values go into the face as they are found, so a
 * refused face may be partly filled in.
 */
#include "text/fonts/face_check.h"

#include "text/fonts/big_endian.h"
#include "text/fonts/face_outline.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr u32 kRecordBytes = 16;
constexpr u32 kMostTables = 512;
constexpr u32 kShortestMap = 16;

struct Tables {
    FaceTable head, hhea, maxp, hmtx, loca, glyf, cmap;
};

const char *checkDirectory(const u8 *font, u32 size)
{
    // The 12 bytes are the header before the first record; the signature and the count below are
    // read from them.
    if (size < 12)
        return "the file is too short";
    if (big32(font) != 0x00010000 && std::memcmp(font, "true", 4) != 0)
        return "not a TrueType font (a .ttf with glyf outlines is needed; .otf, collections and web fonts are not "
               "read)";
    const u32 count = big16(font + 4);
    // The count has 16 bits, so the product can't overflow. Ten tables, for example, need 12 + 160
    // = 172 bytes.
    if (count < 1 || count > kMostTables || size < 12 + kRecordBytes * count)
        return "the table directory is damaged";
    for (const u8 *record = font + 12; record != font + 12 + kRecordBytes * count; record += kRecordBytes) {
        const u32 offset = big32(record + 8), length = big32(record + 12);
        // The offset is compared first so that size - offset can't wrap. Adding offset and length
        // instead could overflow 32 bits and let a damaged record pass.
        if (offset > size || length > size - offset)
            return "a table lies outside the file (the file is cut short or damaged)";
    }
    return nullptr;
}

bool findTables(const u8 *font, Tables *tables)
{
    // The least lengths cover the fixed fields that are read later, such as the two bytes at 34 in
    // hhea and at 50 in head. Tables with 0 here have a length that depends on counts, which is
    // checked once those are known.
    const struct {
        const char *tag;
        u32 least;
        FaceTable *table;
    } needed[] = {
        {"head", 54, &tables->head}, {"hhea", 36, &tables->hhea}, {"maxp", 6, &tables->maxp},
        {"hmtx", 0, &tables->hmtx},  {"loca", 0, &tables->loca},  {"glyf", 0, &tables->glyf},
        {"cmap", 4, &tables->cmap},
    };
    for (const auto &[tag, least, table] : needed) {
        const std::optional<FaceTable> found = face_table(font, tag);
        if (!found || found->length < least)
            return false;
        *table = *found;
    }
    return true;
}

bool widthsAreSound(const u8 *font, const Tables &tables)
{
    const u32 glyphs = big16(font + tables.maxp.offset + 4);
    const u32 widths = big16(font + tables.hhea.offset + 34);
    // A full entry has 4 bytes, and each glyph beyond them only 2: 100 glyphs with 40 widths need
    // 160 + 120 = 280 bytes. Comparing glyphs with widths first keeps the subtraction from
    // wrapping.
    return glyphs > 0 && widths > 0 && glyphs >= widths && tables.hmtx.length >= 4 * widths + 2 * (glyphs - widths);
}

// Whether a map that lies within its table is whole. Others may follow it, so its own length doesn't matter.
bool mapIsWhole(const u8 *map, u32 length, i32 format)
{
    // Groups have 12 bytes each after a header of 16. Dividing the length avoids multiplying a
    // 32-bit count that could overflow, and findMap has ensured that length is at least 16.
    if (format == 12)
        return (length - 16) / 12 >= big32(map + 12);
    // The field holds twice the number of segments. Each segment takes 8 bytes in four arrays,
    // beside 16 fixed bytes, so 3 segments need 40.
    const u32 segments = big16(map + 6) / 2;
    return segments > 0 && length >= 8 * (segments + 2);
}

bool isUnicode(u32 platform, u32 encoding)
{
    return platform == 0 || (platform == 3 && (encoding == 1 || encoding == 10));
}

const char *findMap(const u8 *font, FaceTable cmap, MenuFace *face)
{
    const u8 *table = font + cmap.offset;
    const u32 count = big16(table + 2);
    if (cmap.length < 4 + 8 * count)
        return "the character map is damaged";

    // 0 means none found yet, and being below both formats it lets the first usable map win.
    face->cmapFormat = 0;
    for (const u8 *record = table + 4; record != table + 4 + 8 * count; record += 8) {
        // Maps that are of no use here are passed over rather than refused, as a later record may
        // have a better one.
        const u32 start = big32(record + 4);
        if (!isUnicode(big16(record), big16(record + 2)) || start > cmap.length || cmap.length - start < kShortestMap)
            continue;
        const i32 format = big16(table + start);
        // Format 12 also has the characters beyond the first 65536.
        if ((format != 4 && format != 12) || format <= face->cmapFormat)
            continue;
        face->cmapFormat = format;
        face->cmapOffset = cmap.offset + start;
        face->cmapLength = cmap.length - start;
    }
    if (!face->cmapFormat)
        return "no Unicode character map";
    return mapIsWhole(font + face->cmapOffset, face->cmapLength, face->cmapFormat) ? nullptr
                                                                                   : "the character map is damaged";
}

} // namespace

std::optional<FaceTable> face_table(const u8 *font, const char *tag)
{
    const u32 count = big16(font + 4);
    // When a tag occurs twice, the first record counts.
    for (const u8 *record = font + 12; record != font + 12 + kRecordBytes * count; record += kRecordBytes)
        if (!std::memcmp(record, tag, 4))
            return FaceTable{big32(record + 8), big32(record + 12)};
    return std::nullopt;
}

const char *Face_Check(MenuFace *face, u32 size)
{
    const u8 *font = face->data.data();
    if (const char *reason = checkDirectory(font, size))
        return reason;
    if (face_table(font, "fvar"))
        return "a variable font (a static one is needed)";
    Tables tables;
    if (!findTables(font, &tables))
        return "a table a TrueType font needs is missing or too short";

    face->unitsPerEm = big16(font + tables.head.offset + 18);
    const u32 indexFormat = big16(font + tables.head.offset + 50);
    if (face->unitsPerEm < 16 || face->unitsPerEm > 16384 || indexFormat > 1)
        return "the font header is damaged";
    if (!widthsAreSound(font, tables))
        return "the glyph widths are damaged";
    face->glyphCount = big16(font + tables.maxp.offset + 4);

    const FaceOutlines outlines = {font + tables.glyf.offset, font + tables.loca.offset, indexFormat == 1,
                                   static_cast<u32>(face->glyphCount)};
    // The index has one entry more than there are glyphs, so that the last one has an end too: 100
    // glyphs need 202 bytes with short offsets and 404 with long ones.
    if (tables.loca.length < (outlines.count + 1) * (outlines.longOffsets ? 4 : 2))
        return "the glyph index is too short";
    // Face_OutlinesAreSound takes a glyph's size as the difference of neighbouring offsets, so
    // they must not fall before it runs.
    for (u32 i = 0; i < outlines.count; i++)
        if (outlines.offset(i) > outlines.offset(i + 1) || outlines.offset(i + 1) > tables.glyf.length)
            return "the glyph index points outside the glyphs";
    if (!Face_OutlinesAreSound(outlines))
        return "a glyph's outline is damaged";
    return findMap(font, tables.cmap, face);
}
