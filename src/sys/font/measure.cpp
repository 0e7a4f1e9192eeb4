/*
 * Measures text without drawing it, by walking through its characters. Widths and the height of
 * 16-bit text follow the current gFontStyle, so the style must be set before measuring. The queue
 * uses the same width and line counts to decide whether a text lies beside the picture.
 */
#include "sys/font/font.h"

#include "sys/font/glyph.h"
#include "text/catalogues/ui_text.h"

#include <algorithm>

namespace {

u32 addressOf(const void *text)
{
    return Ref(text).address();
}

// The player sees the translation, so that is what is measured.
u32 shownText(u32 text, u32 kind)
{
    return kind == kFontText ? addressOf(UiText_TranslateString(Ref<const char16_t>::at(text))) : text;
}

} // namespace

i32 Font_MeasureWidthEx(u32 text, u32 kind, Real factor)
{
    const FontStyle &style = gFontStyle;
    i32 widest = 0, width = 0;
    u32 at = shownText(text, kind);
    for (u32 code = Font_ReadChar(kind, at); code; code = Font_ReadChar(kind, at)) {
        at += Font_CharSize(kind);
        if (Font_IsNewline(code)) {
            if (style.flags & FontStyle::kFirstLineOnly)
                break;
            widest = std::max(widest, width);
            width = 0;
            continue;
        }
        const FontSlot *slot;
        if (const FontGlyph *glyph = Font_FindGlyph(code, &slot))
            width += style.spacing + gFontGlyphGap + i32(style.scale * (factor * (style.scaleX * Real(glyph->width))));
    }
    // Each glyph added its gap, the last one too, so one gap comes off again: at scale 1, three
    // glyphs of width 10 with spacing 2 and gap 1 give 39 - 3 = 36. An empty text gives -3 with
    // the same values.
    return std::max(widest, width) - style.spacing - gFontGlyphGap;
}

i32 Font_GetWidth(const char16_t *text)
{
    return Font_MeasureWidthEx(addressOf(text), kFontText, 1.0_r);
}

i32 Font_GetWidthAscii(const char *text)
{
    return Font_MeasureWidthEx(addressOf(text), kFontAscii, 1.0_r);
}

Real Font_FitScale(const char16_t *text, i32 limit)
{
    Real scale = 1.0_r;
    // The factor comes on top of the style's own scales. The result is strictly narrower than the
    // limit, unless the floor near 0.01 is reached first.
    while (Font_MeasureWidthEx(addressOf(text), kFontText, scale) >= limit) {
        scale -= 0.01_r;
        if (scale <= 0.01_r)
            break;
    }
    return scale;
}

i32 Font_CountLinesEx(u32 text, u32 kind)
{
    i32 lines = 1;
    u32 at = shownText(text, kind);
    for (u32 code = Font_ReadChar(kind, at); code; code = Font_ReadChar(kind, at)) {
        at += Font_CharSize(kind);
        lines += Font_IsNewline(code);
    }
    return lines;
}

i32 Font_CountLines(const char16_t *text)
{
    return Font_CountLinesEx(addressOf(text), kFontText);
}

i32 Font_CountLinesAscii(const char *text)
{
    return Font_CountLinesEx(addressOf(text), kFontAscii);
}

i32 Font_GetHeight(const char16_t *text)
{
    const FontStyle &style = gFontStyle;
    const i32 line = style.lineSpacing + i32(style.scaleY * Real(gFontLineHeight) * style.scale);
    // No spacing follows the last line: two lines of height 20 with spacing 4 give 2 * 24 - 4 =
    // 44.
    return Font_CountLines(text) * line - style.lineSpacing;
}

i32 Font_GetHeightAscii(const char *text)
{
    return Font_CountLinesAscii(text) * gFontLineHeight;
}

i32 Font_GetLineHeight()
{
    return gFontLineHeight;
}

i32 Font_GetGlyphHeight()
{
    return gFontLineHeight;
}

// Gives the value of the leading place in a number of n digits: 3 gives 100, and 1 or less gives
// 1.
i32 Font_Pow10(i32 n)
{
    i32 power = 1;
    for (; n > 1; n--)
        power *= 10;
    return power;
}

// Zero and negative numbers count as one digit.
i32 Font_CountDigits(i32 number)
{
    i32 digits = 1;
    for (; number >= 10; number /= 10)
        digits++;
    return digits;
}
