// Model textures shaded like a drawing: light and shadow meet at an edge, and shadows turn cool.
#pragma once

#include "platform/types.h"

// The width of the filtered picture; its height is the texture's.
i32 LookFilter_Width(i32 width);

// strength: 1 to 100.
void LookFilter_Apply(const u32 *pixels, i32 width, i32 height, i32 strength, u32 *out);
