/*
 * Loads a TrueType font and answers for its glyphs, measures and bitmaps; characters are looked up
 * in the font's map here, outlines are left to stb_truetype. Face_Read comes first and reads,
 * checks, starts the library and measures the capitals, each step relying on the one before. It
 * returns null on success, otherwise a reason, and then the face is empty. The library keeps a
 * pointer into the face's data, so those bytes must stay in place as long as the face is used.
 */
#include "text/fonts/face.h"

#include "platform/file.h"
#include "text/fonts/big_endian.h"
#include "text/fonts/face_check.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <new>

namespace {

constexpr i64 kMostBytes = 16 << 20;
constexpr u32 kZerosBehind = 16; // for a look beyond the last table

// What drawing one glyph may take.
constexpr float kLargestScale = 64;
constexpr i32 kWidestBitmap = 4096;
constexpr i32 kTallestBitmap = 2048;
constexpr float kLargestOutline = 16384; // in pixels

const char *read_file(const char *path, std::vector<u8> *data, u32 *size)
{
    const std::unique_ptr<std::FILE, int (*)(std::FILE *)> file(File_Open(path, "rb"), std::fclose);
    if (!file)
        return "the file cannot be opened";
    const i64 length = File_Length(file.get());
    if (length < 0)
        return "the file cannot be read";
    if (length > kMostBytes)
        return "the file is larger than 16 MB";
    *size = static_cast<u32>(length);
    // The new bytes are zero and the file fills all but the last 16. The size goes on counting the
    // file alone.
    data->resize(*size + kZerosBehind);
    std::rewind(file.get());
    return std::fread(data->data(), 1, *size, file.get()) == *size ? nullptr : "the file cannot be read";
}

const char *startStbTruetype(MenuFace *face)
{
    const u8 *font = face->data.data();
    if (!stbtt_InitFont(&face->info, font, 0))
        return "stb_truetype does not take it";

    // Letters are placed by the old kerning table alone, when it is whole.
    face->info.gpos = 0;
    const std::optional<FaceTable> kern = face_table(font, "kern");
    // The headers take 18 bytes and each pair 6, with the number of pairs at byte 10. A table of
    // 100 pairs needs 618 bytes; a shorter one is switched off, as the library would read past its
    // end.
    if (kern && (kern->length < 18 || kern->length < 18 + 6u * big16(font + kern->offset + 10)))
        face->info.kern = 0;
    return nullptr;
}

const char *measureCapitals(MenuFace *face)
{
    GlyphBox box;
    const i32 glyph = face_glyph(*face, 'H');
    if (glyph && Face_Box(*face, glyph, &box))
        face->capHeight = box.top - box.bottom;
    // The height is a divisor of the scale. With at least 4 units, the largest line size of 256
    // gives at most 64, which is kLargestScale; with 2048 units to the em it must reach 256.
    if (face->capHeight < face->unitsPerEm / 8 || face->capHeight <= 3)
        return "it has no capital H to take the letter height from";
    return nullptr;
}

const char *readAndCheck(MenuFace *face, const char *path)
try {
    u32 size;
    if (const char *reason = read_file(path, &face->data, &size))
        return reason;
    if (const char *reason = Face_Check(face, size))
        return reason;
    if (const char *reason = startStbTruetype(face))
        return reason;
    return measureCapitals(face);
} catch (const std::bad_alloc &) {
    return "out of memory";
}

u32 glyphInSegments(const u8 *map, u32 length, u32 character)
{
    // The codes in this kind of map have 16 bits, so higher characters can't be in it.
    if (character > 0xFFFF)
        return 0;
    // Four lists follow one another: end and start codes, what to add, and where to look a glyph up.
    const u32 segments = big16(map + 6) / 2;
    const u32 next = 2 * segments;
    const u8 *ends = map + 14;
    u32 first = 0, last = segments;
    // Finds the first segment that doesn't end before the character, which needs the ends in
    // rising order. With ends 90, 122 and 65535, the character 97 lands in segment 1.
    while (first < last) {
        const u32 middle = (first + last) / 2;
        if (big16(ends + 2 * middle) < character)
            first = middle + 1;
        else
            last = middle;
    }
    if (first == segments)
        return 0;
    // Two unused bytes lie between the end and the start codes, hence the + 2; each further list
    // begins `next` bytes later.
    const u8 *entry = ends + 2 * first + next + 2;
    const u32 start = big16(entry), delta = big16(entry + next), lookup = big16(entry + 2 * next);
    // The character lies in the gap before this segment.
    if (start > character)
        return 0;
    // The sum wraps at 65536, which lets delta work as a negative number: 65500 and the character
    // 97 give glyph 61.
    if (lookup == 0)
        return (delta + character) & 0xFFFF;
    // The distance counts from the entry's own place in the fourth list, not from the start of the
    // map. It comes from the font, so the end is compared with the length before anything is read.
    const u32 at = static_cast<u32>(entry + 2 * next - map) + lookup + 2 * (character - start);
    if (at + 2 > length)
        return 0;
    const u32 glyph = big16(map + at);
    // A 0 in the list means no glyph and must stay 0, so delta isn't added to it.
    return glyph ? (delta + glyph) & 0xFFFF : 0;
}

// Each group has 12 bytes: first character, last character and first glyph. One from 65 to 90 that
// starts at glyph 36 gives 37 for 66. The search needs the groups in order and without overlaps.
u32 glyphInGroups(const u8 *map, u32 character)
{
    u32 first = 0, last = big32(map + 12);
    while (first < last) {
        const u32 middle = first + (last - first) / 2;
        const u8 *group = map + 16 + 12 * middle;
        if (character < big32(group))
            last = middle;
        else if (character > big32(group + 4))
            first = middle + 1;
        else
            return big32(group + 8) + character - big32(group);
    }
    return 0;
}

// The larger side of the outline with its control points, in font units.
float outlineExtent(const stbtt_vertex *vertices, i32 count)
{
    // Needs at least one vertex; face_bitmap returns before this when the glyph has none.
    i32 left = vertices->x, right = left, bottom = vertices->y, top = bottom;
    const auto include = [&](i32 x, i32 y) {
        left = std::min(left, x);
        right = std::max(right, x);
        bottom = std::min(bottom, y);
        top = std::max(top, y);
    };
    for (const stbtt_vertex *vertex = vertices; vertex != vertices + count; vertex++) {
        include(vertex->x, vertex->y);
        if (vertex->type == STBTT_vcurve)
            include(vertex->cx, vertex->cy);
    }
    return static_cast<float>(std::max(right - left, top - bottom));
}

} // namespace

const char *Face_Read(MenuFace *face, const char *path)
{
    *face = {};
    const char *reason = readAndCheck(face, path);
    if (reason)
        *face = {};
    return reason;
}

i32 face_glyph(const MenuFace &face, u32 character)
{
    const u8 *map = face.data.data() + face.cmapOffset;
    const u32 glyph =
        face.cmapFormat == 12 ? glyphInGroups(map, character) : glyphInSegments(map, face.cmapLength, character);
    // A number beyond the font's glyphs becomes 0, the same as a missing character, so callers
    // need only one test.
    return glyph < static_cast<u32>(face.glyphCount) ? static_cast<i32>(glyph) : 0;
}

bool Face_Box(const MenuFace &face, i32 glyph, GlyphBox *box)
{
    // False for a glyph without an outline, such as a space, and for a box without area.
    return stbtt_GetGlyphBox(&face.info, glyph, &box->left, &box->bottom, &box->right, &box->top) &&
           box->left < box->right && box->bottom < box->top;
}

i32 Face_Advance(const MenuFace &face, i32 glyph)
{
    i32 advance, bearing;
    stbtt_GetGlyphHMetrics(&face.info, glyph, &advance, &bearing);
    return advance;
}

i32 Face_Kerning(const MenuFace &face, i32 before, i32 glyph)
{
    // Glyph 0 stands for no letter before this one.
    return before ? stbtt_GetGlyphKernAdvance(&face.info, before, glyph) : 0;
}

FaceLine Face_Line(const MenuFace &face)
{
    FaceLine line;
    stbtt_GetFontVMetrics(&face.info, &line.ascender, &line.descender, nullptr);
    return line;
}

GlyphBitmap face_bitmap(const MenuFace &face, i32 glyph, float scaleX, float scaleY, float shiftX, float shiftY)
{
    // Written as a negation so that a scale that isn't a number is turned down too.
    if (!(scaleX > 0 && scaleX <= kLargestScale && scaleY > 0 && scaleY <= kLargestScale))
        return {};
    stbtt_vertex *shape = nullptr;
    const i32 count = stbtt_GetGlyphShape(&face.info, glyph, &shape);
    // The library allocates the outline; this frees it on every way out.
    const std::unique_ptr<stbtt_vertex, void (*)(void *)> vertices(shape, std::free);
    if (count <= 0)
        return {};

    i32 right, bottom;
    GlyphBitmap bitmap;
    // Here y grows downwards from the baseline, so bitmap.y is negative for what stands above it.
    // Callers add it to their baseline.
    stbtt_GetGlyphBitmapBoxSubpixel(&face.info, glyph, scaleX, scaleY, shiftX, shiftY, &bitmap.x, &bitmap.y, &right,
                                    &bottom);
    bitmap.width = right - bitmap.x;
    bitmap.height = bottom - bitmap.y;
    // Checked before memory is taken, which is thus 8 MiB at most. The outline has a limit of its
    // own: 2000 units at a scale of 2 make 4000 pixels and pass.
    if (bitmap.width < 1 || bitmap.width > kWidestBitmap || bitmap.height < 1 || bitmap.height > kTallestBitmap ||
        outlineExtent(shape, count) * std::max(scaleX, scaleY) > kLargestOutline)
        return {};

    bitmap.coverage.resize(static_cast<u32>(bitmap.width * bitmap.height));
    // The stride equals the width, so coverage is read as y * width + x, without gaps.
    stbtt__bitmap target = {bitmap.width, bitmap.height, bitmap.width, bitmap.coverage.data()};
    // Curves may stray 0.35 pixels from their true course. The 1 turns the outline over, since
    // fonts count upwards and the bitmap downwards.
    stbtt_Rasterize(&target, 0.35f, shape, count, scaleX, scaleY, shiftX, shiftY, bitmap.x, bitmap.y, 1, nullptr);
    return bitmap;
}
