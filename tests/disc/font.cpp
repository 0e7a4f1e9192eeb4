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

} // namespace

Bytes writeFont(float size, bool bold, std::u16string_view more)
{
    std::u16string codes;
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
        const u32 width = static_cast<u32>(std::lround(Canvas::textWidth(size, letter, bold)));
        if (x + width + 1 > kSheetSize) {
            x = 0;
            y += lineHeight + 1;
        }
        if (y + lineHeight > kSheetSize || width > 31 || lineHeight > 31) {
            std::fprintf(stderr, "disc: font of size %g does not fit its sheet\n", static_cast<double>(size));
            std::exit(1);
        }
        sheet.text(static_cast<float>(x), static_cast<float>(y) + std::round(size * 0.93f), size, letter,
                   {255, 255, 255}, bold);
        FontGlyph glyph{};
        glyph.code = code;
        glyph.u = x & 0x3FF;
        glyph.v = y & 0x3FF;
        glyph.width = width & 0x1F;
        glyph.height = lineHeight & 0x1F;
        glyphs.push_back(glyph);
        x += width + 1;
    }

    Texture texture = writeAlphaTexture(sheet);
    const u32 glyphStart = 128, glyphBytes = static_cast<u32>(glyphs.size() * sizeof(FontGlyph));
    const u32 textureStart = sizeof(FontFile) + 28;
    texture.record.imageOffset = (glyphStart + glyphBytes + 15) / 16 * 16;
    texture.record.clutOffset = texture.record.imageOffset + texture.image.size();

    Bytes font;
    font.zeros(12).u32s({textureStart, 0, glyphStart, static_cast<u32>(glyphs.size()), 0, lineHeight});
    font.zeros(textureStart - font.size()).put(texture.record);
    for (const FontGlyph &glyph : glyphs)
        font.put(glyph);
    return font.align(16).add(texture.image).add(texture.clut);
}
