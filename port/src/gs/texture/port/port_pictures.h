// Pictures of the port's own screens, which a draw names by number instead of pointing at GS memory.
#pragma once

#include "gs/backends/backend.h"
#include "platform/types.h"

// The picture's texture, gsWhite when there is none.
GsTexture qvo_texture(i32 number);

// Lets go of the menu movie's picture when nobody has asked for it lately.
void TagMenuMovie_RetireTexture();
