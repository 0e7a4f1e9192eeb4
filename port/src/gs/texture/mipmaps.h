// Pictures of the port that are shown smaller than they are.
#pragma once

#include "gs/backends/backend.h"
#include "gs/texture/pixels.h"

// A texture with mipmaps, or without them when the frame can't take so many uploads; 0 when there is none.
GsTexture qvo_upload(Pixels pixels);

// The same without mipmaps.
GsTexture Mipmaps_UploadPlain(Pixels pixels);
