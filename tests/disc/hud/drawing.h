// Draws the small pictures of the battle's display, in their own dots: discs come out round on the screen, whose dots
// are wider than tall.
#pragma once

#include "tests/disc/canvas.h"
#include "tests/disc/menu_art.h"

#include <string_view>

class HudDrawing {
public:
    HudDrawing(u32 width, u32 height) : art_(menuArt(width, height)) {}

    HudDrawing &box(float left, float top, float right, float bottom, float radius, Colour from, Colour to)
    {
        art_.box(across(left), down(top), across(right), down(bottom), radius * kDown, from, to);
        return *this;
    }
    HudDrawing &box(float left, float top, float right, float bottom, float radius, Colour colour)
    {
        return box(left, top, right, bottom, radius, colour, colour);
    }
    HudDrawing &disc(float x, float y, float radius, Colour colour)
    {
        art_.disc(x * kAcross, y * kDown, radius * kDown, colour);
        return *this;
    }

    // Letters around the middle x, standing on the line y.
    HudDrawing &text(float x, float y, float size, std::u16string_view text, Colour colour, Colour border,
                     float width = 1.3f)
    {
        const float half = Canvas::textWidth(size * kDown, text, true) / 2;
        art_.title(x * kAcross - half, y * kDown, size * kDown, text, colour, border, width * kDown);
        return *this;
    }
    Canvas finish() const { return finishArt(art_); }

private:
    static constexpr float kAcross = 3.5f, kDown = 3;

    static i32 across(float x) { return static_cast<i32>(x * kAcross); }
    static i32 down(float y) { return static_cast<i32>(y * kDown); }

    Canvas art_;
};

// In cells of 32, four a row: four rows have all ten, two rows those up to 7.
inline HudDrawing drawDigits(u32 rows, float size, Colour colour, Colour border)
{
    HudDrawing picture(128, rows * 32);
    const i32 count = rows == 4 ? 10 : 8;
    for (i32 digit = 0; digit < count; digit++) {
        const char16_t text = static_cast<char16_t>(u'0' + digit);
        const float x = static_cast<float>(digit % 4 * 32 + 16), middle = static_cast<float>(digit / 4 * 32 + 16);
        picture.text(x, middle + size * 0.365f, size, {&text, 1}, colour, border);
    }
    return picture;
}
