/*
 * Works out each node's local position and rotation for the current frame. The main layer gives
 * the pose, the sub layer is mixed over it by its weight, and a pose saved by
 * BtlObjAnim_StartBlend fades out on top. The save takes what the nodes hold at that moment, so it
 * has to come before the new clip is sampled.
 */
#include "objects/animation/sampling.h"
#include "objects/object.h"
#include "sys/frame_rate.h"
#include "sys/math/quaternion.h"
#include "sys/math/vector.h"

#include <algorithm>

namespace {

// The sub layer runs along with the main one, so its own length only stretches it.
Real subTime(const BtlObj *object)
{
    // With a main length of 60 and a sub length of 30, frame 40 samples the sub clip at 20. The
    // minimum keeps rounding from going past its last key.
    const Real frame = object->animation.frame, main = object->mainLayer.length, sub = object->subLayer.length;
    return main == sub ? frame : std::min(frame * (sub / main), sub);
}

void sampleMain(BtlObj *object, const ModelPart *part, BtlObjNode *node)
{
    BtlAnimLayer *layer = &object->mainLayer;
    if (const MotionTrack *track = MotionClip_GetTrack(layer->clip, part->node)) {
        BtlObjAnim_SampleTrack(track, part->rest, &node->position, &node->rotation, &layer->keys[part->node],
                               object->animation.frame);
        return;
    }
    // A node the clip has no track for stands at rest, unturned.
    node->position = {part->rest.x, part->rest.y, part->rest.z, 1.0_r};
    Quat_SetIdentity(&node->rotation);
}

void blendSub(BtlObj *object, const ModelPart *part, BtlObjNode *node)
{
    const Real weight = object->animation.subWeight;
    BtlAnimLayer *layer = &object->subLayer;
    // At weight 0 the sub clip isn't touched, so the layer may be empty then. A node without a sub
    // track keeps the main pose.
    const MotionTrack *track = weight > 0.0_r ? MotionClip_GetTrack(layer->clip, part->node) : nullptr;
    if (!track)
        return;
    Vec4 position;
    Quat rotation;
    BtlObjAnim_SampleTrack(track, part->rest, &position, &rotation, &layer->keys[part->node], subTime(object));
    // The sub position is the first end here, but the sub rotation is the second end for
    // Quat_Slerp below.
    Vec4_Lerp(&node->position, &position, &node->position, weight);
    node->position.w = 1.0_r;
    Quat_Slerp(&node->rotation, &node->rotation, &rotation, weight);
}

void blendSaved(BtlObjNode *node, Real fade)
{
    // Eases in and out: a fade of 1 gives 1, 0.5 gives 0.5, and 0.25 gives about 0.16.
    const Real weight = 3.0_r * fade * fade - 2.0_r * fade * fade * fade;
    Vec4_Lerp(&node->position, &node->savedPosition, &node->position, weight);
    node->position.w = 1.0_r;
    Quat_Slerp(&node->rotation, &node->rotation, &node->savedRotation, weight);
}

} // namespace

void BtlObjAnim_StartBlend(BtlObj *object, Real seconds)
{
    BtlObjAnim *animation = &object->animation;
    // A blend of one frame or less is none: with fade at 0 the saved pose isn't used.
    if (seconds <= kSecondsPerFrame) {
        animation->fade = 0.0_r;
        animation->fadeStep = 1.0_r;
        return;
    }
    animation->fade = 1.0_r;
    // Counts in thirtieths of a second: half a second gives a step of 1/15.
    animation->fadeStep = 1.0_r / (seconds * 30.0_r);
    for (ModelPart *part = object->parts; part; part = part->following()) {
        BtlObjNode *node = object->nodes[part->node];
        // These may already be a mix, so a blend begun during another goes on from what is seen.
        node->savedPosition = node->position;
        node->savedRotation = node->rotation;
    }
}

void BtlObjAnim_SamplePose(BtlObj *object)
{
    if (!object->mainLayer.clip)
        return;
    for (ModelPart *part = object->parts; part; part = part->following()) {
        BtlObjNode *node = object->nodes[part->node];
        node->flags &= ~1u;
        sampleMain(object, part, node);
        blendSub(object, part, node);
        // Node 0 is left out of the fade and takes its new place at once.
        if (part->node && object->animation.fade > 0.0_r)
            blendSaved(node, object->animation.fade);
    }
}
