// Rows of lettering that were drawn lately, since textures with the same ones keep coming back.
#pragma once

#include "text/drawing/label_row.h"

#include <memory>

// A row of the list of labels in the current fonts. Null when it can't be drawn.
std::shared_ptr<const MenuTextRow> LabelRows_Get(u32 label, i32 scale);

void LabelRows_Forget();
