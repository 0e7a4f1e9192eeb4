/*
 * Defines the columns of a label row, with their order and limits, and checks a filled label
 * against them. The table pairs a column's name with a pointer to a member, so code that handles
 * rows can walk the table instead of naming fields. The check walks the same table first and then
 * compares the fields with one another.
 */
#include "text/labels/label_format.h"

#include <algorithm>
#include <bit>

namespace {

constexpr LabelColumn colour(std::string_view name, i32 MenuTextLabel::*field)
{
    return {name, field, 0, 0xFFFFFF, 16};
}

// Rows are read piece by piece in this order. Adding, moving or removing an entry changes the
// file's format, so kLabelVersion has to change with it, or an older file would pass as current.
constexpr LabelColumn kColumns[] = {
    {"width", &MenuTextLabel::width, 8, 512},
    {"height", &MenuTextLabel::height, 1, 512},
    {"y", &MenuTextLabel::y, 0, 512},
    {"row_height", &MenuTextLabel::row_height, 1, 64},
    {"cap_height", &MenuTextLabel::cap_height, 1, 64},
    {"baseline", &MenuTextLabel::baseline, 0, 64},
    {"center", &MenuTextLabel::center, INT32_MIN, INT32_MAX},
    {"margin", &MenuTextLabel::margin, 0, 512},
    {"width_milli", &MenuTextLabel::width_milli, 500, 2000},
    {"x", &MenuTextLabel::x, 0, 512},
    {"row_width", &MenuTextLabel::row_width, 1, 512},
    {"art_width", &MenuTextLabel::art_width, 0, 512},
    colour("top", &MenuTextLabel::top),
    colour("bottom", &MenuTextLabel::bottom),
    colour("middle_rgb", &MenuTextLabel::middle_rgb),
    {"has_middle", &MenuTextLabel::has_middle, 0, 1},
    colour("outline", &MenuTextLabel::outline),
    {"italic", &MenuTextLabel::italic, 0, 1},
    {"outline_milli", &MenuTextLabel::outline_milli, -1, 8000},
    {"outer_milli", &MenuTextLabel::outer_milli, 0, 8000},
    colour("outer_rgb", &MenuTextLabel::outer_rgb),
    {"shadow", &MenuTextLabel::shadow, 0, 3},
    colour("outline_bottom", &MenuTextLabel::outline_bottom),
    {"bevel_milli", &MenuTextLabel::bevel_milli, 0, 4000},
    colour("bevel_light", &MenuTextLabel::bevel_light),
    colour("bevel_dark", &MenuTextLabel::bevel_dark),
    {"depth_milli", &MenuTextLabel::depth_milli, 0, 8000},
    {"mid_gradient", &MenuTextLabel::mid_gradient, 0, 1},
    {"font_face", &MenuTextLabel::font_face, 0, 1},
};

// The sign for endless time hangs below its row.
bool mayHang(const MenuTextLabel &label)
{
    // Excuses nothing but the baseline; the other limits hold for this label too.
    return label.row_height == 32 && label.row_width == 64 && label.text == "∞";
}

} // namespace

std::span<const LabelColumn> LabelFormat_Columns()
{
    return kColumns;
}

bool LabelFormat_IsSound(const MenuTextLabel &label)
{
    const auto isWithin = [&label](const LabelColumn &column) {
        return label.*column.field >= column.least && label.*column.field <= column.most;
    };
    // The limits are checked first, so these sums stay small. A label with x 200 and row_width 64
    // ends at 264 and is refused in a texture 256 wide. Twice the margin has to leave at least one
    // column for the text.
    return std::ranges::all_of(kColumns, isWithin) && std::has_single_bit(static_cast<u32>(label.width)) &&
           label.y + label.row_height <= label.height && label.x + label.row_width <= label.width &&
           2 * label.margin < label.row_width && label.art_width <= label.row_width &&
           (label.baseline <= label.row_height || mayHang(label));
}
