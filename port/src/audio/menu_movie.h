// The moving background of the online menu.
#pragma once

#include "sys/types.h"

// A new RGBA picture, the caller's to free, when a newer frame is ready; serial counts the frames.
u8 *TagMenuMovie_Pixels(i32 *width, i32 *height, u32 *serial);
void TagMenuMovie_Maintain();
