// What benchmarks of the game's code need of it.
#pragma once

#include "cameras/view.h"

void startGame(); // its heap, drawing commands and files; the first call counts

// The current view, along Z.
void lookFrom(View *view, const Vec4 &eye);
