// The pictures that the game writes straight into its two frame buffers in GS memory (gGsFbUploads).
#pragma once

#include "platform/types.h"

constexpr u32 kMemoryPictures = 2;
constexpr u32 kMemoryPictureSide = 1024;

// 1024 rows of 1024 opaque pixels. Around the frame its edge goes on, since enlarging mixes each pixel with the next.
void MemoryPicture_Read(u32 which, u32 *pixels);
