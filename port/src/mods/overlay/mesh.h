// A bent grid of coloured or textured cells.
#pragma once

#include <imgui.h>

struct MeshVertex {
    ImVec2 at, texture;
    ImU32 colour;
};

// `vertex(column, row)` gives each of them.
template <class Vertex>
void drawMesh(ImDrawList *list, i32 columns, i32 rows, Vertex vertex)
{
    // Two triangles for each cell: 25 by 25 vertices make 576 cells and 3456 indices. The loops
    // below must write exactly what is reserved.
    list->PrimReserve(6 * (columns - 1) * (rows - 1), columns * rows);
    // Read after PrimReserve, which may start a new vertex offset and count from 0 again, and
    // before PrimWriteVtx, which moves it on.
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
