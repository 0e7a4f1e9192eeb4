/*
 * Writes a mesh as one block: head, one group, triangles, then vertices.
 */
#include "tests/disc/effect_mesh.h"

Bytes writeEffectMesh(const std::vector<EftMeshModel::Triangle> &triangles,
                      const std::vector<EftMeshModel::Vertex> &vertices)
{
    constexpr u32 kHead = sizeof(EftMeshModel) + sizeof(EftMeshModel::Group);

    // The vertices' offset counts on the triangles being written first, without gaps. An empty
    // list is fine, as sizeof reads no element.
    const u32 places = kHead + static_cast<u32>(triangles.size() * sizeof triangles[0]);
    Bytes mesh;
    mesh.u32s({0, 1, kHead, places}).put(EftMeshModel::Group{static_cast<i32>(triangles.size()), 0, 0, 0});
    for (const auto &triangle : triangles)
        mesh.put(triangle);
    for (const auto &vertex : vertices)
        mesh.put(vertex);
    return mesh;
}
