/*
 * Looks up an object's nodes, tells which side a node number is on, and measures movement in the
 * object's own space. A velocity is the way covered since BtlObj_SaveNodePositions last ran, not a
 * rate per second, so positions must be saved before the nodes move.
 */
#include "objects/nodes.h"

#include "objects/object.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

BtlObjNode *BtlObj_GetNode(const BtlObj *object, i32 node)
{
    return node >= 0 && node < BtlObj::kNodes ? object->nodes[node].get() : nullptr;
}

ModelPart *BtlObj_FindBound(const BtlObj *object, i32 node)
{
    // When several parts hang on one node, the first in the file's order is returned.
    for (ModelPart *part = object->parts; part; part = part->following()) {
        if (part->node == node)
            return part;
    }
    return nullptr;
}

i32 BtlObj_GetNodeSide(i32 node)
{
    struct Range {
        i32 end;
        BtlObjSide side;
    };
    constexpr Range kRanges[] = {
        {8, kSideCenter}, {12, kSideLeft},  {16, kSideRight},  {18, kSideCenter},
        {32, kSideLeft},  {46, kSideRight}, {53, kSideCenter},
    };
    // Each end is the first number past its range: 20 fails 8, 12, 16 and 18, then stops at 32,
    // which is left.
    for (const Range &range : kRanges) {
        if (node < range.end)
            return range.side;
    }
    return kSideNone;
}

static Vec4 placeInObject(const BtlObj *object, const BtlObjNode *node)
{
    Vec4 place;
    // The inverse placement takes out the object's own movement.
    Mtx_MulVec4(&place, &object->placement.inverse, &node->world.row[3]);
    return place;
}

void BtlObj_SaveNodePositions(BtlObj *object, i32 relative)
{
    const BtlObjNode *root = object->nodes[0];
    const Vec4 origin = relative && root ? placeInObject(object, root) : Vec4{};
    for (SListNode *link = object->nodeList.head; link; link = link->next) {
        auto *node = static_cast<BtlObjNode *>(link);
        const Vec4 place = placeInObject(object, node);
        Vec4_Sub(&node->previousPosition, &place, &origin);
    }
}

void BtlObj_GetNodeVelocity(const BtlObj *object, i32 node, Vec4 *out)
{
    *out = {};
    // Must be 0 to 120. A node the model lacks gives zero.
    const BtlObjNode *n = object->nodes[node];
    if (!n)
        return;
    const Vec4 place = placeInObject(object, n);
    Vec3_Sub(out, &place, &n->previousPosition);
    out->w = 0.0_r;
}
