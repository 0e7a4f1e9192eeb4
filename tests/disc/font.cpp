/*
 * Draws letters row by row into one square sheet, notes the place of each in a glyph, and joins
 * header, texture record, glyphs, image and palette into one font. The offsets are worked out
 * before the bytes are written, so the parts must follow in just that order.
 */
#include "tests/disc/font.h"

#include "sys/font/glyph.h"
#include "tests/disc/texture.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string>

namespace {

constexpr u32 kSheetSize = 256;

// The console's dots are wider than tall, so letters are drawn in small square ones first.
constexpr u32 kAcross = 7, kDown = 6;

u32 widthOf(std::u16string_view letter, float size, bool bold)
{
    return static_cast<u32>(std::lround(Canvas::textWidth(size * kDown, letter, bold) / kAcross));
}

Canvas drawLetter(std::u16string_view letter, float size, bool bold, u32 width, u32 height)
{
    Canvas large(width * kAcross, height * kDown);
    // The baseline is rounded before it is multiplied, so it falls between two whole dots of the
    // finished letter.
    large.text(0, std::round(size * 0.93f) * kDown, size * kDown, letter, {255, 255, 255}, bold);
    return large.resized(width, height);
}

} // namespace

Bytes writeFont(float size, bool bold, std::u16string_view more)
{
    std::u16string codes;
    // Leaves out 0x7F to 0xA0, the control codes and the no-break space. The codes must stay
    // ascending.
    for (char16_t code = ' '; code <= 0xFF; code++) {
        if (code < 0x7F || code > 0xA0)
            codes += code;
    }
    codes += more;

    const u32 lineHeight = static_cast<u32>(std::ceil(size * 1.2f));
    Canvas sheet(kSheetSize, kSheetSize);
    std::vector<FontGlyph> glyphs;
    u32 x = 0, y = 0;
    for (const char16_t code : codes) {
        const std::u16string_view letter(&code, 1);
        const u32 width = widthOf(letter, size, bold);
        if (x + width + 1 > kSheetSize) {
            x = 0;
            y += lineHeight + 1;
        }
        // The glyph keeps five bits each for width and height, hence 31; size 26 already needs 32
        // rows. After this check the masks below cut nothing off.
        if (y + lineHeight > kSheetSize || width > 31 || lineHeight > 31) {
            std::fprintf(stderr, "disc: font of size %g does not fit its sheet\n", static_cast<double>(size));
            std::exit(1);
        }
        // A letter without width gets no picture but still its entry in the table.
        if (width)
            sheet.draw(static_cast<i32>(x), static_cast<i32>(y), drawLetter(letter, size, bold, width, lineHeight));
        FontGlyph glyph{};
        glyph.code = code;
        glyph.u = x & 0x3FF;
        glyph.v = y & 0x3FF;
        glyph.width = width & 0x1F;
        glyph.height = lineHeight & 0x1F;
        glyphs.push_back(glyph);
        x += width + 1;
    }

    Texture texture = writeAlphaTexture(sheet, 128);
    const u32 glyphStart = 128, glyphBytes = static_cast<u32>(glyphs.size() * sizeof(FontGlyph));
    const u32 textureStart = sizeof(FontFile) + 28;
    // Rounded up like the align below: glyphs that end at 1128 put the image at 1136.
    texture.record.imageOffset = (glyphStart + glyphBytes + 15) / 16 * 16;
    texture.record.clutOffset = texture.record.imageOffset + texture.image.size();

    Bytes font;
    font.zeros(12).u32s({textureStart, 0, glyphStart, static_cast<u32>(glyphs.size()), 0, lineHeight});
    font.zeros(textureStart - font.size()).put(texture.record);
    for (const FontGlyph &glyph : glyphs)
        font.put(glyph);
    return font.align(16).add(texture.image).add(texture.clut);
}
