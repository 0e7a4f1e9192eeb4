// Textures that were replaced. Draws that are already recorded may still name them, so they live on for some frames.
#pragma once

#include "gs/backends/backend.h"

// 0 when there is no room: the texture has to stay where it is.
i32 Texture_CanRetire();
void Texture_Retire(GsTexture texture);
