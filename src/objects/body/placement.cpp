/*
 * Turns an object's position, rotation and scale into its world matrix, and its nodes' local poses
 * into world matrices. BtlObjPose_CalcMatrices builds on the placement and on the sampled
 * positions and rotations, so both must be up to date first. The stage sphere, the body parts and
 * the attack volumes read its results.
 */
#include "objects/nodes.h"
#include "objects/object.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/quaternion.h"

void BtlObjXf_Reset(BtlObj *object)
{
    BtlObjPlacement *placement = &object->placement;
    placement->position = placement->rotation = {0.0_r, 0.0_r, 0.0_r, 1.0_r};
    placement->scale = 1.0_r;
    BtlObjXf_Update(object);
    // No pose has been calculated yet, so the root starts at the object's own place.
    placement->root = placement->position;
}

// The model looks the other way than the fighter.
void BtlObjXf_Update(BtlObj *object)
{
    BtlObjPlacement *placement = &object->placement;
    placement->position.w = 1.0_r;
    placement->rotation.w = 0.0_r;
    placement->usedPosition = placement->position;
    // The half turn goes into a copy, so repeated updates don't add it up.
    placement->usedRotation = placement->rotation;
    Real *yaw = &placement->usedRotation.y;
    *yaw += kPi;
    // Brings the yaw back into range: 2.0 plus pi is about 5.14, which becomes -1.14.
    if (*yaw > kPi)
        *yaw -= kTwoPi;

    Vu0Cur_LoadIdentity();
    Vu0Cur_ScaleDiagUniform(placement->scale);
    Vu0Cur_RotateZXYTranslate(&placement->usedRotation, &placement->usedPosition);
    Vu0Cur_StoreMtx(&placement->world);
    Mtx_InverseRT(&placement->inverse, &placement->world);
}

void BtlObjXf_SetMtx(BtlObj *object, const Mtx *world)
{
    // Position and rotation aren't changed to match, and the next BtlObjXf_Update replaces this
    // matrix.
    object->placement.world = *world;
    Mtx_InverseRT(&object->placement.inverse, world);
}

static Quat turnOf(const BtlObj *object, const BtlObjNode *node)
{
    const BtlObjAnim &animation = object->animation;
    // Works on a copy, so the looks don't get into the sampled rotation or a pose saved from it.
    // With a weight of 0 the neck and the head keep the clip's turn.
    Quat turn = node->rotation;
    if (object->type != BtlObj::kFighter)
        return turn;
    if (node->index == kNodeCenter)
        Quat_Mul(&turn, &animation.turn, &node->rotation);
    else if (node->index == kNodeNeck)
        Quat_Slerp(&turn, &node->rotation, &animation.neckLook, animation.neckWeight);
    else if (node->index == kNodeHead)
        Quat_Slerp(&turn, &node->rotation, &animation.headLook, animation.headWeight);
    else if (node->index == kNodeJaw && BtlObj_IsJawActive(object))
        BtlObj_GetJawRot(object, &turn);
    return turn;
}

void BtlObjPose_GetNodeMtx(const BtlObj *object, Mtx *out, const BtlObjNode *node)
{
    const Quat turn = turnOf(object, node);
    Quat_ToMtx(out, &turn);
}

void BtlObjPose_CalcMatrices(BtlObj *object)
{
    // The parts come parents first, and the stack's top is the matrix of the parent of the part at
    // hand. For the first one that is the object's world matrix.
    Vu0Cur_ResetStack();
    Vu0Cur_LoadMtx(&object->placement.world);
    for (ModelPart *part = object->parts; part; part = part->following()) {
        BtlObjNode *node = object->nodes[part->node];
        Vu0Cur_Push();
        Vu0Cur_StoreMtx(&node->parent);
        Mtx local;
        BtlObjPose_GetNodeMtx(object, &local, node);
        Mtx_SetTrans(&local, &node->position);
        Mtx_Mul(&node->world, &node->parent, &local);
        Vu0Cur_LoadMtx(&node->world);
        // Goes back up to the next part's parent: 0 pops make this node the parent, 1 pop makes
        // the next part its sibling, and more climb further.
        Vu0Cur_PopN(part->pops);
    }
    if (const BtlObjNode *root = object->nodes[0])
        object->placement.root = root->world.row[3];
}
