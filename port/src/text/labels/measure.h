// Finds the labels on the sheets and measures them.
#pragma once

#include "text/labels/sheets.h"

struct MlLabel {
    std::string id; // group, texture and row
    bool isCell;
    const MlColors *style;
    MenuTextLabel row; // without its text and colours
};

// Measures the lettering on a piece of a sheet. With background 0, that is the most frequent colour. Returns 0 when
// there is no lettering.
i32 ml_row_style(std::span<const u32> pixels, i32 width, i32 background, i32 centred, MenuTextLabel *label);

// The labels of all sheets, in their order.
std::vector<MlLabel> Label_Measure(const std::vector<MlCatalogEntry> &entries);
