// Where a 2D piece goes when the picture is wider than the console's.
#pragma once

#include "gs/draw/records.h"
#include "platform/types.h"

// One primitive on its way into the lists.
struct GsPiece {
    GsDraw *record;
    GsDrawVertex *vertices; // the last ones of gsVerts
    i32 count;
    bool sprite;
    bool flat; // 2D: a sprite, or addressed in texels
    bool textured;
    bool portPicture; // the port's screens place their pictures themselves
    bool battleLettering;
};

// Moves, stretches or cuts the piece and its scissor. Cutting changes its number of vertices.
void placeOnWideScreen(GsPiece *piece);
