// A stage's collision mesh: triangles in a tree of boxes.
#pragma once

#include "sys/collision/shapes.h"

struct ColNode {
    ColBox bounds;
    i32 left;  // a child, or the polygon of a leaf
    i32 right; // -1 in a leaf
};
static_assert(sizeof(ColNode) == 32);

struct ColPoly {
    u32 attributes;
    u32 vertex[3];
    Vec4 normal;
};
static_assert(sizeof(ColPoly) == 32);

// Its tables lie that many words behind the stage's collision data.
struct ColMesh {
    i32 count;
    u32 reserved[2];
    u32 nodes;
    u32 polygons;
    u32 vertices;
};

// Called for a leaf; the results of all calls are joined by "or".
using ColWalkCallback = i32 (*)(const ColNode *leaf, void *context);

void ColMesh_SetBase(void *base);
const ColNode *ColMesh_GetNodes(const ColMesh *mesh);
ColPoly *ColMesh_GetPoly(const ColMesh *mesh, i32 index);
void ColMesh_GetPolyVerts(const ColMesh *mesh, const ColPoly *polygon, Vec4 *v0, Vec4 *v1, Vec4 *v2);

i32 ColMesh_WalkBox(const ColMesh *mesh, const ColBox *box, void *context, ColWalkCallback callback);
// The polygons of all leaves that the box touches, at most max; without a buffer they are only counted.
i32 ColMesh_CollectBox(i32 max, u16 *buffer, const ColMesh *mesh, const ColBox *box);

i32 ColNode_TestBox(const ColNode *node, const ColBox *box);
i32 ColNode_IsLeaf(const ColNode *node);
i32 ColNode_IsEmptyLeaf(const ColNode *node);

template <class Test, class Action>
void ColNode_Walk(const ColNode *nodes, const ColNode *node, const Test &test, const Action &action)
{
    while (test(node)) {
        if (ColNode_IsEmptyLeaf(node))
            return;
        if (ColNode_IsLeaf(node))
            return action(node);
        ColNode_Walk(nodes, nodes + node->left, test, action);
        node = nodes + node->right;
    }
}

// All leaves with polygons to which a test of the nodes leads; none without a mesh.
template <class Test, class Action>
void ColMesh_Walk(const ColMesh *mesh, const Test &test, const Action &action)
{
    if (!mesh || mesh->count <= 0)
        return;
    const ColNode *nodes = ColMesh_GetNodes(mesh);
    ColNode_Walk(nodes, nodes, test, action);
}
