// Gives letters the colours, outlines and shadows of a label.
#pragma once

#include "text/drawing/label_ink.h"

// RGBA pixels of the part of the row that the letters take. Alpha ends at 127.
std::vector<u32> LabelPaint_Draw(const MenuTextLabel &label, const LabelInk &ink);

// What the rest of the row is filled with: nothing, in the outline's colour, so that its edge has no other one.
u32 LabelPaint_Fill(const MenuTextLabel &label);
