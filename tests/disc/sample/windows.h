// The shared windows of the menus, as their screens bring them along.
#pragma once

#include "tests/disc/bytes.h"

Bytes writeMessageWindow(i32 top = 320);

// The legend of the buttons, and the words in it: what the first one does, then so many meanings of the second. In wide
// pictures, the usual one keeps its distance from the middle, except in the main menu.
constexpr const char *kUsualLegend = "mc_window_up_02", *kLegendAtEdge = "mc_guide_buttons";
Bytes writeIconWindow(const char *legend = kUsualLegend);
Bytes writeIconWords(i32 icons = 1);

// "You have got ...", with all that there is to get.
Bytes writeGetWindow();
