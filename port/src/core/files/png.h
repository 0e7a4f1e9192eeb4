// Pictures from files that anybody may have made.
#pragma once

#include "platform/types.h"

// Whether this is a PNG file of a picture with sides up to this length. Ask before the image library gets to see it:
// that takes other formats too, some of them unsafely, and pictures of any size would take any amount of memory.
bool Png_Fits(const void *file, u64 bytes, u32 longestSide);
