// Lettering as the game's menus have it: a bright fill that changes from top to bottom, in a dark outline.
#pragma once

#include "tests/disc/canvas.h"

struct LetteringStyle {
    float size;
    Colour top;
    Colour bottom;
    Colour outline;
};

// Letters that stand on the line y. Returns where the next one would begin.
float drawLettering(Canvas *canvas, float x, float y, std::u16string_view text, const LetteringStyle &style);
float letteringWidth(std::u16string_view text, const LetteringStyle &style);
