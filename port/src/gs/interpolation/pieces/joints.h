// Corners that pieces have in common, like the quads of a ribbon. Each piece looks for its own way from the previous
// tick, so that they would gape in between.
#pragma once

// For the tick's pieces, whose motions are known.
void Interp_FindJoints();

// In sInterpBlendVerts.
void Interp_CloseJoints();
