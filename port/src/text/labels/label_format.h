// The rows of "labels.tsv", for those who write the file and those who read it: the hash of the texture's pixels, these
// columns, the label's id and the quick hash, between tabs.
#pragma once

#include "text/labels/label.h"

#include <span>
#include <string_view>

struct LabelColumn {
    std::string_view name;
    i32 MenuTextLabel::*field;
    i32 least, most;
    i32 base = 10; // 16: a colour, of six digits
};

std::span<const LabelColumn> LabelFormat_Columns();

// In the first line of a file that is up to date.
inline constexpr std::string_view kLabelVersion = "KLW menu text v13:";

// Whether the columns are within their limits and the row lies in its texture, with the text that it has.
bool LabelFormat_IsSound(const MenuTextLabel &label);
