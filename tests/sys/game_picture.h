// What the game's drawing looks like.
#pragma once

#include "tests/gs/scenes.h"

#include <functional>

// Brings up the game's services. The software rasteriser draws, which takes the nearest texel; graphics cards mix them.
void startGameWithPictures(bool onCard = false);

// One frame. The second buffer's frames come out the same, so it doesn't matter which one it is.
Screenshot drawGameFrame(const std::function<void()> &draw);
