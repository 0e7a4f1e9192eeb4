// Texts and headings of the port's own screens.
#include "text/drawing/label_row.h"
#include "text/fonts/menu_fonts.h"
#include "text/menu_text.h"
#include "text/unicode.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr i32 kLineFonts = 2;
// The font number that callers pass is an index into this list and into sLines.fonts alike.
constexpr MenuFontRole kLineRoles[kLineFonts] = {kMenuFontRole, kSharedFontRole};
constexpr i32 kMostTries = 4;

constexpr i32 kMostLetters = 160;
constexpr i32 kLeastSize = 4, kMostSize = 256;
constexpr i32 kMostPad = 64;
// With the largest pad an image is at most 4224 by 4096 pixels, so the products of width and
// height stay far inside an i32.
constexpr float kLongestLine = 4096;
constexpr i32 kTallestLine = 4096; // a font may claim any height

constexpr i32 kHeadingScale = 4;
constexpr i32 kHeadingCapHeight = 22;
constexpr i32 kLongestHeading = 1000;

struct LineFont {
    MenuFace face;
    i32 choice;
};
// The generation goes up whenever one of the faces is dropped, so measures taken under another
// number may no longer hold.
struct LineFonts {
    LineFont fonts[kLineFonts];
    i32 generation;
};
LineFonts &sLines = *new LineFonts{};

// Returns the position plus one, as choices count from 1 and 0 stands for no font.
template <class Condition>
i32 firstFont(Condition condition)
{
    const std::vector<MenuFontEntry> &fonts = sText.list.fonts;
    const auto found = std::ranges::find_if(fonts, condition);
    return found == fonts.end() ? 0 : static_cast<i32>(found - fonts.begin()) + 1;
}

// The player's font, or any that will do: these screens can't be without text.
i32 wantedChoice(MenuFontRole role)
{
    menu_text_fonts();
    const MenuFontUse &use = sText.uses[role];
    i32 choice = use.choice;
    if (role == kMenuFontRole && !choice && sText.awaitsLanguage && use.wantedId)
        choice = MenuFonts_Choice(use.wantedId);
    // The wanted font comes first, then the first one that serves the role, then the first usable
    // one. The result is 0 only when the list has none of these.
    if (const MenuFontEntry *font = MenuFonts_Of(choice); font && font->serves(role))
        return choice;
    if (const i32 serving = firstFont([=](const MenuFontEntry &font) { return font.serves(role); }))
        return serving;
    return firstFont(&MenuFontEntry::usable);
}

// Keeps one open face per number and opens another only when the wanted choice differs. The
// callers hold sLock, and the pointer is good only until a later call replaces the face.
const MenuFace *line_face(i32 number)
{
    LineFont &font = sLines.fonts[number];
    for (i32 i = 0; i < kMostTries; i++) {
        const i32 choice = wantedChoice(kLineRoles[number]);
        if (choice == font.choice)
            break;
        // A font that turns out to be unusable is no longer offered, so the next try finds another one.
        font = {};
        // Counted even when the new font fails to open, because the old face is already gone. Its
        // choice is then 0, so the next try starts from there; after the last one the result is
        // null.
        sLines.generation++;
        if (choice && font_open(MenuFonts_Of(choice), sText.list.folder, &font.face))
            font.choice = choice;
    }
    return font.choice ? &font.face : nullptr;
}

// The pen is in pixels from the start of the text and isn't rounded, so that small errors don't
// add up along the line.
struct PlacedGlyph {
    i32 glyph;
    float pen;
};

// The advance is that of the text alone. Width and height include the pad on both sides, and the
// baseline is counted from the top of the image.
struct Line {
    std::vector<PlacedGlyph> glyphs;
    float scale;
    i32 advance, width, height, baseline;
};

// What the font lacks, and what can't be read, is shown as a question mark.
std::vector<PlacedGlyph> placeGlyphs(const MenuFace &face, std::string_view text, float scale, float *advance)
{
    const i32 unknown = face_glyph(face, '?');
    std::vector<PlacedGlyph> glyphs;
    float pen = 0;
    // The limit counts placed glyphs, not bytes; the text behind the 160th is left out without an
    // error.
    while (!text.empty() && glyphs.size() < kMostLetters) {
        const i32 character = Utf8_TakeLetter(&text);
        const i32 own = character < 0 ? 0 : face_glyph(face, static_cast<u32>(character));
        const i32 glyph = own ? own : unknown;
        // Happens when the font lacks the question mark too. The letter is then left out and takes
        // no room.
        if (!glyph)
            continue;
        // Kerning goes with the last glyph that was placed, so a letter that was left out doesn't
        // stand between a pair.
        if (!glyphs.empty())
            pen += static_cast<float>(Face_Kerning(face, glyphs.back().glyph, glyph)) * scale;
        glyphs.push_back({glyph, pen});
        pen += static_cast<float>(Face_Advance(face, glyph)) * scale;
    }
    *advance = pen;
    return glyphs;
}

// Returns the text's width, 0 when it can't be shown.
i32 line_layout(const MenuFace *face, const char *text, i32 size, i32 pad, Line *line)
{
    // On 0 the line may be partly filled in, so callers must look at the result before they use
    // it.
    if (!face || !text || !*text || size < kLeastSize || size > kMostSize || pad < 0 || pad > kMostPad)
        return 0;
    const auto up = [](float length) { return static_cast<i32>(std::ceil(length)); };
    // The size is the height of a capital H, not of the whole font: 22 pixels with 1400 units give
    // about 0.0157 pixels per unit.
    line->scale = static_cast<float>(size) / static_cast<float>(face->capHeight);
    float advance;
    line->glyphs = placeGlyphs(*face, text, line->scale, &advance);
    if (advance <= 0 || advance > kLongestLine)
        return 0;
    const auto [ascender, descender] = Face_Line(*face);
    // The descender is negative below the baseline, hence the turned sign. With 1900 and -500
    // units, a scale of 0.02 and a pad of 4, above is 38, below 10, the height 56 and the baseline
    // 42.
    const i32 above = up(static_cast<float>(ascender) * line->scale);
    const i32 below = up(static_cast<float>(-descender) * line->scale);
    line->advance = up(advance);
    line->width = line->advance + 2 * pad;
    line->height = std::max(size, above + below) + 2 * pad;
    line->baseline = pad + above;
    return line->height <= kTallestLine ? line->advance : 0;
}

std::unique_ptr<u8[], Free> draw_line(const MenuFace &face, const Line &line, i32 pad)
{
    std::unique_ptr<u8[], Free> image(Picture_NewPixels<u8>(static_cast<u32>(line.width * line.height)));
    for (const auto &[glyph, pen] : line.glyphs) {
        // The whole part of the pen picks the column and the rest shifts the outline: a pen of
        // 12.4 draws at column 12 with a shift of 0.4.
        const float column = std::floor(pen);
        const GlyphBitmap bitmap = face_bitmap(face, glyph, line.scale, line.scale, pen - column, 0);
        const i32 left = pad + static_cast<i32>(column) + bitmap.x, top = line.baseline + bitmap.y;
        // Cuts the glyph to the image. One that begins at -3 is read from its column 3 on, so the
        // index never leaves the image.
        for (i32 y = std::max(0, -top); y < std::min(bitmap.height, line.height - top); y++)
            for (i32 x = std::max(0, -left); x < std::min(bitmap.width, line.width - left); x++) {
                u8 &pixel = image[(top + y) * line.width + left + x];
                // Neighbours may overlap; the larger coverage wins, where a sum could run over
                // 255.
                pixel = std::max(pixel, bitmap.coverage[static_cast<u32>(y * bitmap.width + x)]);
            }
    }
    return image;
}

// Returns the text's width at the heading's own size, 0 when it can't be shown.
i32 heading_label(const char *text, MenuTextLabel *label)
{
    Line line;
    // Uses face 0, the one MenuText_HeadingRender draws with, so the measured and the drawn width
    // belong together.
    const i32 width = line_layout(line_face(0), text, kHeadingCapHeight, 0, &line);
    if (width < 1 || width > kLongestHeading || std::string_view(text).size() > 255)
        return 0;
    *label = {};
    // These lengths are for a scale of 1. A text 300 wide makes a row of 326, which the heading
    // methods turn into 1304 pixels.
    label->row_width = width + 26;
    label->row_height = 42;
    label->cap_height = kHeadingCapHeight;
    label->baseline = 30;
    label->margin = 8;
    label->width_milli = 1000;
    label->top = 0xFFBE2F;
    label->bottom = 0xFF2222;
    label->outline = 0x7C3025;
    label->outline_bottom = 0x64180C;
    label->outline_milli = 3000;
    label->outer_milli = 2000;
    label->outer_rgb = 0xFFEED8;
    label->bevel_milli = 1000;
    label->bevel_light = 0xA86C5B;
    label->bevel_dark = 0x180603;
    label->text = text;
    return width;
}

} // namespace

i32 MenuText_LineGeneration()
{
    const std::lock_guard lock(sLock);
    // Opening a face can raise the generation, so both are brought up to date before it is read.
    for (i32 i = 0; i < kLineFonts; i++)
        line_face(i);
    return sLines.generation;
}

i32 MenuText_LineMeasure(i32 font, const char *text, i32 size, i32 pad, i32 *width, i32 *height, i32 *baseline)
{
    if (font < 0 || font >= kLineFonts)
        return 0;
    const std::lock_guard lock(sLock);
    Line line;
    if (!line_layout(line_face(font), text, size, pad, &line))
        return 0;
    *width = line.width;
    *height = line.height;
    *baseline = line.baseline;
    // Without the pads, while *width has them. The outputs are written only on success.
    return line.advance;
}

u8 *MenuText_LineRender(i32 font, const char *text, i32 size, i32 pad, i32 *width, i32 *height, i32 *baseline)
try {
    if (font < 0 || font >= kLineFonts)
        return nullptr;
    const std::lock_guard lock(sLock);
    // One lock spans layout and drawing, since the glyph numbers in the line mean something only
    // in this face.
    const MenuFace *face = line_face(font);
    Line line;
    if (!line_layout(face, text, size, pad, &line))
        return nullptr;
    *width = line.width;
    *height = line.height;
    *baseline = line.baseline;
    return draw_line(*face, line, pad).release();
} catch (const std::bad_alloc &) {
    return nullptr;
}

i32 MenuText_HeadingMeasure(const char *text, i32 *capHeight, i32 *width, i32 *height, i32 *baseline, i32 *margin)
{
    const std::lock_guard lock(sLock);
    MenuTextLabel label;
    const i32 textWidth = heading_label(text, &label);
    if (!textWidth)
        return 0;
    *capHeight = kHeadingScale * label.cap_height;
    *width = kHeadingScale * label.row_width;
    *height = kHeadingScale * label.row_height;
    *baseline = kHeadingScale * label.baseline;
    *margin = kHeadingScale * label.margin;
    return kHeadingScale * textWidth;
}

u8 *MenuText_HeadingRender(const char *text, i32 *width, i32 *height)
try {
    const std::lock_guard lock(sLock);
    MenuTextLabel label;
    MenuTextRow row;
    // The order matters: a width other than 0 proves that line_face(0) has a face, and only then
    // may it be dereferenced.
    if (!heading_label(text, &label) || !menu_text_row(*line_face(0), label, kHeadingScale, &row))
        return nullptr;
    RgbaPicture picture = Picture_New(kHeadingScale * label.row_width, kHeadingScale * label.row_height);
    row_paste({picture.pixels.get(), picture.width, 0, 0, picture.width, picture.height}, row);
    return picture.release(width, height);
} catch (const std::bad_alloc &) {
    return nullptr;
}
