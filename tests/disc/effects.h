// What the effects of all fighters draw with: sparks, dust, rays, lines.
#pragma once

#include "tests/disc/texture.h"

Bytes writeEffectPack();

// A white picture that covers what `cover` says: x goes from -1 to 1, y from 0 at its top to 1.
Texture paintLight(const std::function<float(float x, float y)> &cover);
