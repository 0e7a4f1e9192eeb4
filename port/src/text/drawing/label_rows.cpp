/*
 * Keeps drawn rows in a list ordered by last use and looks them up by label index and scale. The
 * index and the drawing hold only for the current labels and fonts, so LabelRows_Forget has to run
 * when either changes.
 */
#include "text/drawing/label_rows.h"

#include "text/fonts/menu_fonts.h"
#include "text/labels/label_list.h"
#include "text/menu_text.h"

#include <algorithm>
#include <list>

namespace {

constexpr u32 kMostRows = 256;
constexpr u64 kMostBytes = 0x1800000;
constexpr u64 kLargestRow = 0x600000;

struct RowSlot {
    u32 label;
    i32 scale;
    std::shared_ptr<const MenuTextRow> row;
};

struct RowCache {
    std::list<RowSlot> rows; // the last one used comes first
    u64 bytes;
};
RowCache &sRows = *new RowCache{};

} // namespace

std::shared_ptr<const MenuTextRow> LabelRows_Get(u32 label, i32 scale)
{
    const auto known = std::ranges::find_if(
        sRows.rows, [=](const RowSlot &slot) { return slot.label == label && slot.scale == scale; });
    if (known != sRows.rows.end()) {
        sRows.rows.splice(sRows.rows.begin(), sRows.rows, known);
        return known->row;
    }

    const auto row = std::make_shared<MenuTextRow>();
    if (!menu_text_row(sText.uses[kMenuFontRole].face, LabelList_Get()[label], scale, row.get()))
        return nullptr;
    // A row above 6 MiB is handed out but not kept, since one alone would push more than a quarter
    // of the 24 MiB out.
    if (row->bytes() > kLargestRow)
        return row;
    while (!sRows.rows.empty() && (sRows.rows.size() == kMostRows || sRows.bytes + row->bytes() > kMostBytes)) {
        sRows.bytes -= sRows.rows.back().row->bytes();
        sRows.rows.pop_back();
    }
    sRows.rows.push_front({label, scale, row});
    sRows.bytes += row->bytes();
    return row;
}

void LabelRows_Forget()
{
    sRows.rows.clear();
    sRows.bytes = 0;
}
