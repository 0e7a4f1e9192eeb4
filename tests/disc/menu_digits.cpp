/*
 * Draws the ten digits on one sheet and lays out a row of clips for the places of a number, units
 * rightmost.
 */
#include "tests/disc/menu_digits.h"

#include "tests/disc/menu_art.h"

#include <cstdio>

Canvas drawMenuDigits()
{
    constexpr i32 kCell = 32;
    Canvas sheet(kDigitSheet, kDigitSheet);
    for (i32 digit = 0; digit < 10; digit++) {
        Canvas art = menuArt(kCell, kCell);
        const char16_t letter = static_cast<char16_t>(u'0' + digit);
        const float size = 84,
                    left = (static_cast<float>(art.width()) - Canvas::textWidth(size, {&letter, 1}, true)) / 2;
        art.title(left, 78, size, {&letter, 1}, {255, 255, 255}, {28, 60, 110}, 7);
        // Four cells stand in a row, so the 9 lands at x 32, y 64.
        sheet.draw(digit % 4 * kCell, digit / 4 * kCell, finishArt(art));
    }
    return sheet;
}

std::vector<MovieClip> digitClips(const DigitRow &row)
{
    std::vector<MovieClip> clips;
    for (i32 digit = 0; digit < row.count; digit++) {
        char name[64];
        std::snprintf(name, sizeof(name), row.clips, row.first + digit);
        // A width of 22 gives a step of 16: with `right` at 100 the units begin at 78 and the tens
        // at 62, overlapping by 6.
        const i32 step = row.width * 3 / 4; // digits are narrower than their cells
        clips.push_back({.name = name,
                         .x = row.right - row.width - digit * step,
                         .y = row.y,
                         .slot = row.slot,
                         .width = row.width,
                         .height = row.height});
    }
    return clips;
}
