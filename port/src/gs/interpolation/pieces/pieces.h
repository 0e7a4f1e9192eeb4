// Effects, particles and 2D art between two ticks. The game draws them as triangles on the screen, so that nothing
// tells how they moved but the triangles of the tick before, and the change of the camera.
#pragma once

#include "platform/types.h"

struct GsDrawVertex;
struct InterpCamera;

// Moves the tick's 2D vertices to time t into sInterpBlendVerts. interp_build has been there for this time.
void interp_build_verts(float t);

// The tick's pieces have to be looked at anew.
void Interp_PiecesStale();
