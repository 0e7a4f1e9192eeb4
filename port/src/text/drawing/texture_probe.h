// Recognises the textures with lettering by their pixels.
#pragma once

#include "platform/types.h"

// A quick look that rules most textures out.
bool label_could_be(const u8 *pixels, i32 width, i32 height, bool battleOnly);

// The hashes of the last texture are kept until MenuText_NewTexture.
u64 texture_hash(const u8 *pixels, i32 width, i32 height);
