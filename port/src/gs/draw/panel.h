// Cuts menu panels into upright slabs that can be moved and stretched apart from one another.
#pragma once

#include "platform/types.h"

struct GsDrawVertex;

// Keeps what the triangles have between x0 and x1, with every x turned into (x + offset) * scale. Returns the vertices
// written, at most nine for each triangle.
i32 menu_panel_slice(GsDrawVertex *out, const GsDrawVertex *in, i32 count, float x0, float x1, float scale,
                     float offset);
