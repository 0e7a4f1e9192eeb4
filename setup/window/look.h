// How the window looks: colours, sizes, and the pieces that its pages are made of.
#pragma once

#include "platform/types.h"

#include <imgui.h>

inline constexpr ImVec4 kDim(0.60F, 0.63F, 0.70F, 1); // secondary text
inline constexpr ImVec4 kRed(0.93F, 0.36F, 0.33F, 1); // warnings
inline constexpr ImVec4 kAccent(0.96F, 0.55F, 0.13F, 1);

void style(); // of a new context of the library

// Before each frame of the library. Pages are made for a window of the usual size and follow the real one: sizes are
// given in pixels of the usual one and go through scaled.
void Look_Scale();
float scaled(float pixels);

// Left and right of the pages. In a wide window they stay in its middle.
float Look_PageMargin();

void Look_SizedText(float size, const char *text);
void gap(float height);
void Look_DimText(const char *text); // wrapped

void heading(const char *title, const char *text);

// A row of so many big buttons at the bottom right.
void bottom_row(i32 buttons);
bool big_button(const char *label, bool isPrimary, bool isEnabled = true);

// Has the keyboard begin at the last item when the page opens, instead of at the first one.
void Look_FirstFocus();

// A card to choose from several. Returns whether it was clicked.
bool language_choice(const char *id, const char *title, const char *text, bool isSelected, float width);
