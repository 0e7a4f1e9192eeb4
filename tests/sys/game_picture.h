// What the game's drawing looks like, as the software rasteriser shows it.
#pragma once

#include "tests/gs/scenes.h"

#include <functional>

// Brings up the game's services.
void startGameWithPictures();

// One frame. The second buffer's frames come out the same, so it doesn't matter which one it is.
Picture drawGameFrame(const std::function<void()> &draw);
