// The moving background of the online menu. A worker decodes it ahead while somebody asks for its pictures.
#pragma once

#include "platform/types.h"

// A new RGBA picture, the caller's to free, when there is a newer one than serial tells.
u8 *TagMenuMovie_Pixels(i32 *width, i32 *height, u32 *serial);
void TagMenuMovie_Maintain(); // once a frame

// The next picture asked for is the movie's first.
void Port_TagMenuMovieBegin();
