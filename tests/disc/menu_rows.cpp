/*
 * Draws strips of words and describes the menu rows that show them. A row is a plate clip whose
 * labels change its look, with the word as a child clip that stays the same when the plate lights
 * up.
 */
#include "tests/disc/menu_rows.h"

#include "tests/disc/menu_art.h"

#include <algorithm>
#include <bit>

Canvas drawWordStrip(const std::vector<std::u16string_view> &words, u32 width, bool lit, bool centred)
{
    // One word still gives 64; three need 96 and get 128, the rest staying empty.
    const u32 height = std::max(64u, std::bit_ceil(static_cast<u32>(words.size()) * kWordHeight));
    Canvas strip(width, height);
    i32 y = 0;
    for (const std::u16string_view word : words) {
        // The middle is that of the strip, not of the wider plate picture, which is then cut to
        // the strip's width.
        const Canvas art = drawPlateWord(word, lit, centred ? static_cast<i32>(width) / 2 : 0);
        strip.draw(0, y, art.stretched(0, 0, width, kWordHeight, width, kWordHeight));
        y += kWordHeight;
    }
    return strip;
}

MovieClip rowClip(const std::string &name, i32 x, i32 y, const RowPlate &plate, const RowWord &word,
                  const MovieShift &outside)
{
    const MovieClip lettering = {.name = word.clip,
                                 .x = word.left,
                                 .y = (plate.height - kWordHeight) / 2,
                                 .slot = word.slot,
                                 .width = word.width,
                                 .height = kWordHeight};
    return {.name = name,
            .x = x,
            .y = y,
            .slot = plate.plain,
            .width = plate.width,
            .height = plate.height,
            .labels = plateLabels(plate.plain, plate.lit),
            .children = {lettering},
            .outside = outside};
}

std::vector<std::string> numberedNames(const std::string &start, i32 count)
{
    std::vector<std::string> names;
    for (i32 i = 1; i <= count; i++)
        names.push_back(start + std::to_string(i));
    return names;
}
