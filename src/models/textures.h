// Places a model's textures in GS memory.
#pragma once

#include "platform/types.h"

// Where they go, in blocks.
struct MdlTexPlaces {
    i32 image, clut;
    i32 light, lightClut;
};

// When a model is bound: moves the textures that its meshes name. `single` is given for one mesh, else `chain` is the
// model's first part. Textures are counted from the lowest one, or from these limits when they are lower.
void MdlTex_RebaseChain(i32 single, void *chain, const MdlTexPlaces &places, u32 lowestImage, u32 lowestClut);
