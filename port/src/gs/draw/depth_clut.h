// The depth buffer read through a palette: distance haze, and the tint of fighters hidden behind the scenery.
#pragma once

#include "platform/types.h"

// For a sprite that the game textures with the depth buffer's top byte: the back end draws it from its own depth.
void drawDepthClut(i32 context);
