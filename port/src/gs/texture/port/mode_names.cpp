/*
 * Draws a mode's name as letters of one colour with a border of another. The text renderer gives a
 * coverage map; each pixel then takes its colour from the coverage at its own spot and its alpha
 * from the strongest coverage nearby, so the border is what shows where only a neighbour is
 * covered.
 */
#include "gs/texture/port/mode_names.h"

#include "text/menu_text.h"

#include <algorithm>

namespace {

constexpr i32 kWidth = 512, kHeight = 32;
constexpr i32 kMenuFont = 0;
constexpr i32 kCapitals = 14;
constexpr i32 kBaseline = 23;
constexpr i32 kBorder = 2;

struct Look {
    u32 letters, border;
};
constexpr Look kPlain = {0xFFFFFF, 0x6E3C1C}, kLit = {0xD6FAFF, 0x144696};

// How much of each pixel the text covers.
struct Coverage {
    std::unique_ptr<u8[], Pixels::Free> bytes;
    i32 width = 0, height = 0, baseline = 0;

    // Outside the text everything reads as 0, so around() may probe past the edges.
    i32 at(i32 x, i32 y) const { return x < 0 || y < 0 || x >= width || y >= height ? 0 : bytes[y * width + x]; }

    i32 around(i32 x, i32 y) const
    {
        i32 most = 0;
        for (i32 dy = -kBorder; dy <= kBorder; dy++) {
            for (i32 dx = -kBorder; dx <= kBorder; dx++) {
                // The limit is 5: an offset of 2, 1 counts, the corner at 2, 2 with its 8 does
                // not, which rounds the border.
                if (dx * dx + dy * dy <= kBorder * kBorder + 1)
                    most = std::max(most, at(x + dx, y + dy));
            }
        }
        return most;
    }
};

u32 mix(u32 under, u32 over, i32 part)
{
    u32 mixed = 0;
    for (u32 shift = 0; shift < 24; shift += 8) {
        const i32 from = under >> shift & 0xFF, to = over >> shift & 0xFF;
        mixed |= static_cast<u32>(from + (to - from) * part / 255) << shift;
    }
    return mixed;
}

} // namespace

Pixels ModeName_Draw(const char *name, bool lit)
{
    Coverage text;
    text.bytes.reset(MenuText_LineRender(kMenuFont, name, kCapitals, 0, &text.width, &text.height, &text.baseline));
    Pixels picture(kWidth, kHeight);
    if (!text.bytes || !picture.words)
        return {};
    const Look &look = lit ? kLit : kPlain;
    for (i32 y = 0; y < kHeight; y++) {
        for (i32 x = 0; x < kWidth; x++) {
            // The text's baseline lands on picture row 23, and the shift to the right leaves room
            // for the border before the first letter.
            const i32 column = x - kBorder, row = y - kBaseline + text.baseline;
            picture.words[y * kWidth + x] =
                mix(look.border, look.letters, text.at(column, row)) | static_cast<u32>(text.around(column, row)) << 24;
        }
    }
    return picture;
}
