// The letters of a label, fitted into its row.
#pragma once

#include "text/fonts/face.h"
#include "text/labels/label.h"

// Lengths are pixels of the drawn row, which is `scale` times as large as the label's.
struct LabelInk {
    i32 scale;
    i32 left, top, width, height; // the part of the row that the letters and everything around them takes
    std::vector<u8> coverage;     // of the letters there
    float capHeight;
    float baseline; // from the row's top
    float outline;  // its width in pixels of the label
};

// How far a label's letters reach back, in pixels of the drawn row.
i32 LabelInk_Depth(const MenuTextLabel &label, i32 scale);

// Returns false when there is nothing to draw: a damaged text, no letter in the font, no room.
bool LabelInk_Of(const MenuFace &face, const MenuTextLabel &label, i32 scale, LabelInk *ink);
