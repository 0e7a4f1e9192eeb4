// From frequencies back to pixels.
#pragma once

#include "platform/types.h"

// Writes 8 x 8 pixels. The block lies at a multiple of 16.
void transformBlock(const i16 block[64], u8 *pixels, i32 stride);
