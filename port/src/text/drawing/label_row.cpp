/*
 * Picks the face, has the label's letters turned into ink and then into painted pixels with their
 * place in the row, and copies such a row into a target rectangle.
 */
#include "text/drawing/label_row.h"

#include "text/drawing/label_paint.h"
#include "text/fonts/menu_fonts.h"
#include "text/menu_text.h"

#include <algorithm>
#include <new>

bool menu_text_row(const MenuFace &face, const MenuTextLabel &label, i32 scale, MenuTextRow *out)
try {
    LabelInk ink;
    if (!LabelInk_Of(label.font_face ? sText.uses[kBattleFontRole].face : face, label, scale, &ink))
        return false;
    *out = {ink.left, ink.top, ink.width, ink.height, LabelPaint_Draw(label, ink), LabelPaint_Fill(label)};
    return true;
} catch (const std::bad_alloc &) {
    return false;
}

void row_paste(const PixelRect &target, const MenuTextRow &row)
{
    for (i32 i = 0; i < target.height; i++) {
        u32 *line = target.line(i);
        std::fill_n(line, target.width, row.fill);
        // Lines above and below the letters keep the fill alone. Columns aren't clipped, so row.x
        // + row.width must fit the target.
        if (i >= row.y && i < row.y + row.height)
            std::copy_n(&row.pixels[static_cast<u32>((i - row.y) * row.width)], row.width, line + row.x);
    }
}
