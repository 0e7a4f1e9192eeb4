/*
 * Builds the spheres or boxes that an attack covers in this frame, placed in the world at the
 * nodes named by the bits of hitNodes. BtlObjHit_BuildVolumes empties the work's volumes, then
 * adds one per node and widens the common bounds round it. The nodes' world matrices have to be
 * calculated before.
 */
#include "objects/object.h"
#include "sys/math/matrix.h"

#include <iterator>

namespace {

Vec4 placeAt(const BtlObjNode *node, const Vec3 &center)
{
    Vec4 place = {center.x, center.y, center.z, 1.0_r};
    Mtx_MulVec4(&place, &node->world, &place);
    return place;
}

ColBox addSphere(BtlAttackVolumes *attack, const Vec4 &center, Real radius)
{
    // The array isn't checked here; it suffices because the counts start at 0 and each of the
    // kMost codes adds at most one volume.
    ColSphere *sphere = &attack->spheres[attack->sphereCount++];
    ColSphere_Set(sphere, &center, radius);
    ColBox bounds;
    ColBounds_OfSphere(&bounds, sphere);
    return bounds;
}

ColBox addBox(BtlAttackVolumes *attack, const BtlObjNode *node, const Vec4 &center, const Vec3 &half)
{
    ColObb *box = &attack->boxes[attack->boxCount++];
    ColObb_Init(box, &center, half.x, half.y, half.z);
    // The box turns with the node, but its place is the hit centre and not the node's own.
    Mtx placing = node->world;
    Mtx_SetTrans(&placing, &center);
    ColObb_Update(box, &placing);
    ColBox bounds;
    ColBounds_OfObb(&bounds, box);
    return bounds;
}

void addVolume(BtlAttackVolumes *attack, const BtlObjAnim &animation, const BtlObjNode *node)
{
    const Vec4 center = placeAt(node, animation.hitCenter);
    const Vec3 &size = animation.hitSize;
    // A sphere takes its radius from size.x alone; a box takes all three as half extents.
    const ColBox bounds =
        animation.hitIsSphere ? addSphere(attack, center, size.x) : addBox(attack, node, center, size);
    // Two opposite corners are enough to widen an axis-aligned box.
    for (const Vec3 &corner : {bounds.min, bounds.max}) {
        const Vec4 point = {corner.x, corner.y, corner.z, 1.0_r};
        ColBox_AddPointKeepW(&attack->bounds, &point);
    }
}

} // namespace

BtlObjNode *BtlObj_GetNodeByCode(const BtlObj *object, i32 code)
{
    // The code is the index, so hitNodes of 5, bits 0 and 2, means nodes 3 and 10.
    constexpr i32 kNodes[BtlAttackVolumes::kMost] = {3,  7,  10, 11, 14, 15, 19, 20, 21, 33,
                                                     34, 35, 46, 64, 65, 0,  31, 45, 54};
    return code >= 0 && code < static_cast<i32>(std::size(kNodes)) ? BtlObj_GetNode(object, kNodes[code]) : nullptr;
}

void BtlObjHit_BuildVolumes(BtlObj *object)
{
    constexpr u32 kTeamContact = 0xFF000000;
    // Comes before the check for work, so the parts that can be hit are placed for objects without
    // it too.
    BtlObjBody_Update(object, 1);
    BtlCharWork *work = object->work;
    if (!work)
        return;
    BtlAttackVolumes *attack = &work->attack;
    attack->sphereCount = attack->boxCount = 0;
    work->contact &= ~kTeamContact;
    StgAabb_SetEmpty(&attack->bounds);
    const BtlObjAnim &animation = object->animation;
    // Comes after the emptying, so that outside a hit window nothing of the last attack is left.
    if (animation.hitWindow < 0)
        return;
    for (i32 code = 0; code < BtlAttackVolumes::kMost; code++) {
        const BtlObjNode *node = animation.hitNodes >> code & 1 ? BtlObj_GetNodeByCode(object, code) : nullptr;
        if (node)
            addVolume(attack, animation, node);
    }
}
