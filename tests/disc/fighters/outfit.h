// What a sample fighter's model is painted with: clothes, skin, hair and his face.
#pragma once

#include "tests/disc/fighters/fighter.h"

#include <vector>

// In the order of FigurePicture.
std::vector<Canvas> paintFigure(const Fighter &fighter);

// With the eyes closed, for his blinking.
Canvas paintClosedEyes(const Fighter &fighter);
