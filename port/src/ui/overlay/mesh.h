// Bent grids of coloured or textured cells, and how they fade out.
#pragma once

#include <algorithm>
#include <imgui.h>

struct MeshVertex {
    ImVec2 at, texture;
    ImU32 colour;
};

// From 0 to 1, slowly at both ends; what lies outside counts as the nearer end.
inline float smooth(float t)
{
    t = std::clamp(t, 0.0F, 1.0F);
    return t * t * (3 - 2 * t);
}

// `vertex(column, row)` gives each of them.
template <class Vertex>
void drawMesh(ImDrawList *list, i32 columns, i32 rows, Vertex vertex)
{
    list->PrimReserve(6 * (columns - 1) * (rows - 1), columns * rows);
    const auto first = static_cast<i32>(list->_VtxCurrentIdx);
    for (i32 row = 0; row < rows; row++) {
        for (i32 column = 0; column < columns; column++) {
            const MeshVertex v = vertex(column, row);
            list->PrimWriteVtx(v.at, v.texture, v.colour);
        }
    }
    for (i32 row = 0; row + 1 < rows; row++) {
        for (i32 column = 0; column + 1 < columns; column++) {
            const i32 corner = first + row * columns + column;
            for (const i32 index : {0, 1, columns + 1, 0, columns + 1, columns})
                list->PrimWriteIdx(static_cast<ImDrawIdx>(corner + index));
        }
    }
}
