/*
 * Finds the leaves of a collision tree whose boxes overlap a given box, and looks up the triangles
 * they name. ColMesh_SetBase must run first, because nodes, polygons and vertices are all reached
 * from that one shared base. Both box queries go through the same walk, which drops a subtree as
 * soon as its bounds miss the box and passes over empty leaves.
 */
#include "sys/collision/mesh.h"

#include "core/ref.h"

Ref<u32> gColMeshBase;

namespace {

constexpr i32 kNone = -1;

// The base is a u32 pointer, so an offset of 8 lies 32 bytes behind it.
template <class T>
T *table(u32 offset)
{
    return reinterpret_cast<T *>(gColMeshBase.get() + offset);
}

template <class LeafAction>
void walk(const ColMesh *mesh, const ColBox *box, const LeafAction &action)
{
    ColMesh_Walk(
        mesh, [=](const ColNode *node) { return ColNode_TestBox(node, box); }, action);
}

} // namespace

void ColMesh_SetBase(void *base)
{
    gColMeshBase = static_cast<u32 *>(base);
}

const ColNode *ColMesh_GetNodes(const ColMesh *mesh)
{
    return table<ColNode>(mesh->nodes);
}

ColPoly *ColMesh_GetPoly(const ColMesh *mesh, i32 index)
{
    return table<ColPoly>(mesh->polygons) + index;
}

void ColMesh_GetPolyVerts(const ColMesh *mesh, const ColPoly *polygon, Vec4 *v0, Vec4 *v1, Vec4 *v2)
{
    const Vec4 *vertices = table<Vec4>(mesh->vertices);
    *v0 = vertices[polygon->vertex[0]];
    *v1 = vertices[polygon->vertex[1]];
    *v2 = vertices[polygon->vertex[2]];
}

i32 ColMesh_WalkBox(const ColMesh *mesh, const ColBox *box, void *context, ColWalkCallback callback)
{
    i32 result = 0;
    if (callback)
        walk(mesh, box, [&](const ColNode *leaf) { result |= callback(leaf, context); });
    return result;
}

// With a buffer, leaves past max are neither stored nor counted; without one, max is ignored.
i32 ColMesh_CollectBox(i32 max, u16 *buffer, const ColMesh *mesh, const ColBox *box)
{
    i32 count = 0;
    walk(mesh, box, [&](const ColNode *leaf) {
        if (buffer) {
            if (count >= max)
                return;
            buffer[count] = static_cast<u16>(leaf->left);
        }
        count++;
    });
    return count;
}

i32 ColNode_TestBox(const ColNode *node, const ColBox *box)
{
    return ColBox_Overlaps(box, &node->bounds);
}

i32 ColNode_IsLeaf(const ColNode *node)
{
    return node->right == kNone;
}

i32 ColNode_IsEmptyLeaf(const ColNode *node)
{
    return node->right == kNone && node->left == kNone;
}
