// Draws a row of lettering in the style of the game's.
#pragma once

#include "text/labels/label.h"
#include "text/picture.h"

#include <vector>

struct MenuFace;

// Pixels are RGBA; their alpha ends at 127.
struct MenuTextRow {
    i32 x, y; // in the row's rectangle, which is larger by the scale than the label's
    i32 width, height;
    std::vector<u32> pixels;
    u32 fill; // of the rest of the rectangle

    u64 bytes() const { return pixels.size() * sizeof(u32); }
};

// The scale is 1 to 4. Labels of the battle are drawn in the battle's font, whatever the face. Returns false when there
// is nothing to draw.
bool menu_text_row(const MenuFace &face, const MenuTextLabel &label, i32 scale, MenuTextRow *out);

// Fills the rectangle of a row.
void row_paste(const PixelRect &target, const MenuTextRow &row);
