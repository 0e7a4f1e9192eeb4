/*
 * Draws outlined lettering with a vertical change of colour, letter by letter. The outlines go
 * straight to the canvas, while the letters themselves collect in a mask of the same size. The
 * mask is painted only after the loop, so no outline covers a neighbouring letter.
 */
#include "tests/disc/lettering.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr i32 kOutlineWidth = 3;
constexpr float kSpacing = 2; // so that letters don't touch

// Puts the colour where the mask is.
void paint(Canvas *canvas, const Canvas &mask, const LetteringStyle &style, i32 baseline)
{
    const i32 top = baseline - static_cast<i32>(style.size);
    for (i32 y = 0; y < static_cast<i32>(mask.height()); y++) {
        // With size 20 and baseline 50, row 40 gives 0.5. The clamp gives whatever hangs below the
        // line the bottom colour.
        const float part = std::clamp(static_cast<float>(y - top) / style.size, 0.0f, 1.0f);
        Colour colour = mix(style.top, style.bottom, part);
        for (i32 x = 0; x < static_cast<i32>(mask.width()); x++) {
            colour.a = mask.at(x, y).a;
            if (colour.a)
                canvas->fill(x, y, x + 1, y + 1, colour);
        }
    }
}

} // namespace

float drawLettering(Canvas *canvas, float x, float y, std::u16string_view text, const LetteringStyle &style)
{
    constexpr i32 kSides = 16;
    Canvas letters(canvas->width(), canvas->height());
    // Takes one char16_t at a time, so the text must not hold characters that need two.
    for (const char16_t letter : text) {
        letters.text(std::floor(x), y, style.size, {&letter, 1}, {255, 255, 255}, true);
        // Sixteen copies on a circle of kOutlineWidth merge into the outline.
        for (i32 i = 0; i < kSides; i++) {
            const float angle = static_cast<float>(i) * 6.2831853f / kSides;
            canvas->text(std::floor(x) + kOutlineWidth * std::cos(angle),
                         y + std::round(kOutlineWidth * std::sin(angle)), style.size, {&letter, 1}, style.outline,
                         true);
        }
        x += letteringWidth({&letter, 1}, style);
    }
    paint(canvas, letters, style, static_cast<i32>(y));
    return x;
}

float letteringWidth(std::u16string_view text, const LetteringStyle &style)
{
    return Canvas::textWidth(style.size, text, true) + kSpacing * static_cast<float>(text.size());
}
