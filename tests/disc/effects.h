// What the effects of all fighters draw with: sparks, dust, rays, lines.
#pragma once

#include "tests/disc/bytes.h"

Bytes writeEffectPack();
