// 2D vertices that stand in the world, moved by a change of its camera: that of the selected view.
#pragma once

#include "gs/interpolation/pieces/screen_box.h"
#include "platform/types.h"

struct GsDrawVertex;

// Whether the vertex knows how far away it is.
bool Interp_HasDistance(const GsDrawVertex &vertex);

// 0 when the change takes it behind the camera.
i32 interp_reproject_with(const float change[16], const GsDrawVertex &vertex, ScreenPoint *out);
