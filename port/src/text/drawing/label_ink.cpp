/*
 * Turns a label's text into one coverage bitmap that holds just the part of the row with ink and
 * its surroundings. The text becomes glyph numbers, fit settles scale and pen, and write renders
 * each glyph with its place in the row. The union of those places, widened for outline, shadow and
 * depth, becomes the box in LabelInk, into which draw merges the glyphs. The scale and outline
 * have to be in LabelInk before place runs, and place has to size the coverage before draw writes
 * to it.
 */
#include "text/drawing/label_ink.h"

#include "text/unicode.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {

constexpr float kSlant = 0.22f; // of italic letters, in pixels per line
// Ends the loop in write before a runaway pen gets too large to convert to i32.
constexpr float kFarthestPen = 65536;

i32 floorInt(float value)
{
    return static_cast<i32>(std::floor(value));
}

i32 ceilInt(float value)
{
    return static_cast<i32>(std::ceil(value));
}

// Letters that the font lacks are left out. Empty when the text is damaged.
std::vector<i32> findGlyphs(const MenuFace &face, std::string_view text)
{
    // Glyph 0 counts as missing. A negative letter discards the glyphs already found, so a damaged
    // text is not drawn in part.
    std::vector<i32> glyphs;
    while (!text.empty()) {
        const i32 character = Utf8_TakeLetter(&text);
        if (character < 0)
            return {};
        if (const i32 glyph = face_glyph(face, static_cast<u32>(character)))
            glyphs.push_back(glyph);
    }
    return glyphs;
}

// What stays free at both ends of a row.
i32 sideInset(const MenuTextLabel &label)
{
    if (label.font_face && label.row_width == 32)
        return label.shadow < kHardShadow ? 1 : 4;
    if (label.font_face && label.row_height == 32 && label.art_width >= label.row_width - 8)
        return 6;
    return label.row_width >= 32 ? 4 : label.row_width / 8;
}

float outline_width(const MenuTextLabel &label)
{
    // Zero is a real width here; just a negative value asks for the default, which is 3 from 48
    // pixels up, 2 for a row of 32 and at least 1.
    if (label.outline_milli >= 0)
        return static_cast<float>(label.outline_milli) / 1000;
    return label.row_width >= 48 ? 3 : static_cast<float>(std::max(1, label.row_width / 16));
}

// In font units, from where the first letter is written.
struct Extent {
    float left, width;
};

Extent measureAdvance(const MenuFace &face, const std::vector<i32> &glyphs)
{
    i32 width = 0, before = 0;
    for (const i32 glyph : glyphs) {
        width += Face_Kerning(face, before, glyph) + Face_Advance(face, glyph);
        before = glyph;
    }
    return {0, static_cast<float>(width)};
}

Extent measureInk(const MenuFace &face, const std::vector<i32> &glyphs)
{
    // A glyph without a box only moves the pen. If no glyph has one, left stays above right and
    // the zero extent makes fit measure by advances. Two letters with boxes 50 to 450 and 40 to
    // 420, an advance of 500 and no kerning give left 50 and width 870.
    i32 pen = 0, before = 0, left = INT32_MAX, right = INT32_MIN;
    for (const i32 glyph : glyphs) {
        pen += Face_Kerning(face, before, glyph);
        if (GlyphBox box; Face_Box(face, glyph, &box)) {
            left = std::min(left, pen + box.left);
            right = std::max(right, pen + box.right);
        }
        pen += Face_Advance(face, glyph);
        before = glyph;
    }
    return left < right ? Extent{static_cast<float>(left), static_cast<float>(right - left)} : Extent{};
}

// How and where the letters are written, in pixels of the drawn row.
struct Writing {
    float scaleX, scaleY; // pixels of a font unit
    float capHeight;
    float baseline;
    float pen;
};

bool fit(const MenuFace &face, const MenuTextLabel &label, float scale, const std::vector<i32> &glyphs, Writing *out)
{
    const float width = scale * static_cast<float>(label.row_width);
    const float middle = scale * static_cast<float>(label.row_height) / 2;
    const float stretch = static_cast<float>(label.width_milli) / 1000;
    Writing writing;
    writing.capHeight = scale * static_cast<float>(label.cap_height);
    writing.scaleY = writing.capHeight / static_cast<float>(face.capHeight);
    writing.scaleX = writing.scaleY * stretch;
    writing.baseline = scale * static_cast<float>(label.baseline);

    // A text that replaces the game's own letter for letter takes exactly its width.
    Extent extent = label.art_width ? measureInk(face, glyphs) : Extent{};
    const bool byInk = extent.width > 0;
    // With art_width 60, scale 4 and 3000 units of ink, scaleX is 240 / 3000 = 0.08 before the
    // stretch. The height still follows cap_height alone.
    if (byInk)
        writing.scaleX = scale * static_cast<float>(label.art_width) / extent.width * stretch;
    else
        extent = measureAdvance(face, glyphs);

    // Inset and margin count at both ends even if the text is not centred. A slanted capital is
    // wider by kSlant times its height, half of it at each side.
    float room = width - 2 * scale * static_cast<float>(sideInset(label) + label.margin);
    if (label.italic)
        room -= kSlant * writing.capHeight;
    if (extent.width <= 0 || room <= 0)
        return false;
    // Both axes shrink alike, so letters keep their proportions, and the baseline moves towards
    // the row's middle by the same factor: with middle 16, baseline 24 and factor 0.5 it becomes
    // 20.
    if (extent.width * writing.scaleX > room) {
        const float factor = room / (extent.width * writing.scaleX);
        writing.scaleX *= factor;
        writing.scaleY *= factor;
        writing.capHeight *= factor;
        writing.baseline = middle + factor * (writing.baseline - middle);
    }

    writing.pen = label.center ? (width - extent.width * writing.scaleX) / 2 : scale * static_cast<float>(label.margin);
    // An extent measured by ink starts at its own left, which has to come off the pen. Otherwise a
    // text that is not centred drops the first letter's left bearing in whole pixels: 2.7 takes
    // off 2, and the ink starts 0.7 after the margin.
    if (byInk)
        writing.pen -= extent.left * writing.scaleX;
    else if (GlyphBox box; !label.center && Face_Box(face, glyphs.front(), &box))
        writing.pen -= std::floor(static_cast<float>(box.left) * writing.scaleX);
    *out = writing;
    return true;
}

// Bitmaps with their places in the drawn row.
std::vector<GlyphBitmap> write(const MenuFace &face, const std::vector<i32> &glyphs, const Writing &writing)
{
    // The renderer gets the fractions and the whole pixels are added afterwards. Rounding down
    // keeps fractions from 0 to below 1 for negative pens too: -0.25 is column -1 and 0.75.
    const float line = std::floor(writing.baseline);
    std::vector<GlyphBitmap> bitmaps;
    float pen = writing.pen;
    for (std::size_t i = 0; i < glyphs.size() && std::abs(pen) < kFarthestPen; i++) {
        const float column = std::floor(pen);
        GlyphBitmap bitmap =
            face_bitmap(face, glyphs[i], writing.scaleX, writing.scaleY, pen - column, writing.baseline - line);
        bitmap.x += static_cast<i32>(column);
        bitmap.y += static_cast<i32>(line);
        if (!bitmap.coverage.empty())
            bitmaps.push_back(std::move(bitmap));
        pen += static_cast<float>(Face_Advance(face, glyphs[i])) * writing.scaleX;
        if (i + 1 < glyphs.size())
            pen += static_cast<float>(Face_Kerning(face, glyphs[i], glyphs[i + 1])) * writing.scaleX;
    }
    return bitmaps;
}

// How far a line of an italic letter moves to the right.
float slant(const MenuTextLabel &label, const Writing &writing, i32 line)
{
    return label.italic ? kSlant * (writing.baseline - writing.capHeight / 2 - static_cast<float>(line)) : 0;
}

struct Box {
    i32 left, top, right, bottom;
};

Box inkBox(const std::vector<GlyphBitmap> &bitmaps, const MenuTextLabel &label, const Writing &writing)
{
    // The bottom line of a slanted glyph reaches farthest left and its top line farthest right, so
    // those two bound it. Without bitmaps the box stays inverted and place refuses it.
    Box box = {INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    for (const GlyphBitmap &bitmap : bitmaps) {
        const i32 bottom = bitmap.y + bitmap.height;
        box.left = std::min(box.left, bitmap.x + floorInt(slant(label, writing, bottom - 1)));
        box.right = std::max(box.right, bitmap.x + bitmap.width + ceilInt(slant(label, writing, bitmap.y)));
        box.top = std::min(box.top, bitmap.y);
        box.bottom = std::max(box.bottom, bottom);
    }
    return box;
}

// Leaves room for the outlines, the shadow and the depth. Returns false when no ink lies in the row.
bool place(Box box, const MenuTextLabel &label, LabelInk *ink)
{
    const i32 scale = ink->scale;
    const i32 width = scale * label.row_width, height = scale * label.row_height;
    box = {std::max(box.left, 0), std::max(box.top, 0), std::min(box.right, width), std::min(box.bottom, height)};
    if (box.left >= box.right || box.top >= box.bottom)
        return false;
    const float outlines = static_cast<float>(label.outer_milli) / 1000 + ink->outline;
    // At scale 4 with outlines of 3 in all, this is 4 + 13 + 1 = 18. The right and bottom get
    // more, because shadow and depth fall that way, a soft shadow by up to 4 columns and 3 lines
    // of the label.
    const i32 around = scale + ceilInt(outlines * static_cast<float>(scale) + 0.5f) + 1;
    const i32 depth = LabelInk_Depth(label, scale);
    ink->left = std::max(box.left - around, 0);
    ink->top = std::max(box.top - around, 0);
    ink->width = std::min(box.right + around + std::max(4 * scale, depth), width) - ink->left;
    ink->height = std::min(box.bottom + around + std::max(3 * scale, depth), height) - ink->top;
    ink->coverage.assign(static_cast<u32>(ink->width * ink->height), 0);
    return true;
}

void draw_line(const u8 *coverage, i32 count, i32 column, u8 *line, i32 width)
{
    // Where neighbouring letters overlap, the stronger coverage wins instead of the sum.
    for (i32 i = 0; i < count; i++)
        if (const i32 x = column + i; x >= 0 && x < width)
            line[x] = std::max(line[x], coverage[i]);
}

// Moved by less than a pixel, a letter's edge falls on two.
void drawSlantedLine(const u8 *coverage, i32 count, float column, u8 *line, i32 width)
{
    // At column 3.25 a coverage of 200 gives 150 to column 3 and 50 to column 4. They are added,
    // as neighbouring source pixels share a target, and capped at 255.
    const i32 first = floorInt(column);
    const float part = column - static_cast<float>(first);
    const auto add = [=](i32 x, float value) {
        if (x >= 0 && x < width)
            line[x] = static_cast<u8>(std::min<long>(line[x] + std::lround(value), 255));
    };
    for (i32 i = 0; i < count; i++) {
        add(first + i, coverage[i] * (1 - part));
        add(first + i + 1, coverage[i] * part);
    }
}

void draw(const GlyphBitmap &bitmap, const MenuTextLabel &label, const Writing &writing, LabelInk *ink)
{
    for (i32 i = 0; i < bitmap.height; i++) {
        const i32 y = bitmap.y + i;
        if (y < ink->top || y >= ink->top + ink->height)
            continue;
        const u8 *coverage = &bitmap.coverage[static_cast<u32>(i * bitmap.width)];
        u8 *line = &ink->coverage[static_cast<u32>((y - ink->top) * ink->width)];
        const i32 column = bitmap.x - ink->left;
        if (label.italic)
            drawSlantedLine(coverage, bitmap.width, static_cast<float>(column) + slant(label, writing, y), line,
                            ink->width);
        else
            draw_line(coverage, bitmap.width, column, line, ink->width);
    }
}

} // namespace

i32 LabelInk_Depth(const MenuTextLabel &label, i32 scale)
{
    // Rounds up, so a small depth still takes a pixel: 300 at scale 4 gives 2, while 0 stays 0.
    return (scale * label.depth_milli + 999) / 1000;
}

// If place fails, scale, outline, capHeight and baseline are already set but the coverage is not,
// so the ink is of use only after true.
bool LabelInk_Of(const MenuFace &face, const MenuTextLabel &label, i32 scale, LabelInk *ink)
{
    const std::vector<i32> glyphs = findGlyphs(face, label.text);
    Writing writing;
    if (glyphs.empty() || !fit(face, label, static_cast<float>(scale), glyphs, &writing))
        return false;
    const std::vector<GlyphBitmap> bitmaps = write(face, glyphs, writing);
    ink->scale = scale;
    ink->outline = outline_width(label);
    ink->capHeight = writing.capHeight;
    ink->baseline = writing.baseline;
    if (!place(inkBox(bitmaps, label, writing), label, ink))
        return false;
    for (const GlyphBitmap &bitmap : bitmaps)
        draw(bitmap, label, writing, ink);
    return true;
}
