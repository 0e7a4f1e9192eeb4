/*
 * Puts motion clips on an object's main and sub layers and moves the main layer's time forward.
 * Playing loads a clip into the layer's buffer, lets start() reset the layer, and has
 * BtlObjAnim_Retarget fit clips that aren't the model's own. BtlObjAnim_Step then advances the
 * frame for the automatic modes, while the pose sampling reads the layers and the frame set here.
 */
#include "objects/animation.h"

#include "objects/animation/clip.h"
#include "objects/object.h"
#include "objects/table.h"
#include "sys/math/quaternion.h"

#include <algorithm>
#include <cstring>

namespace {

enum AutoMode { kNone, kOnce, kLoop };

constexpr i32 kFirstEventNode = 3;

// Null for an object without work, so Play and PlayFrom may hand a null buffer to the loader.
u8 *bufferOf(const BtlObj *object, i32 sub)
{
    return object->work ? object->work->clips[sub] : nullptr;
}

void start(BtlAnimLayer *layer, i32 motion)
{
    // The layer's clip must be set before this call, as the length is read from it. The keys are
    // search cursors into the tracks of the clip before, so they go back to the first key.
    layer->motion = static_cast<u16>(motion);
    layer->length = Real(i32{layer->clip->length});
    std::ranges::fill(layer->keys, u16{0});
}

void rewind(BtlObjAnim *animation)
{
    animation->frame = animation->previousFrame = 0.0_r;
}

bool isModelsOwn(i32 motion)
{
    return motion >= BtlObjFiles::kMotions;
}

} // namespace

void BtlObjAnim_Init(BtlObj *object)
{
    BtlObjAnim *animation = &object->animation;
    animation->step = BtlObj_GetDefaultStep();
    animation->hitScale = 1.0_r;
    // An identity turn leaves a node's rotation as it is when multiplied with it.
    for (Quat *turn : {&animation->turn, &animation->neckLook, &animation->headLook})
        Quat_SetIdentity(turn);
}

i32 BtlObjAnim_GetMode(const BtlObj *object)
{
    return object->animation.autoMode;
}

// Null if the clip can't be loaded; the layer then has no clip, but its motion, length and the
// object's frame stay as they were.
BtlMotion *BtlObjAnim_Play(BtlObj *object, i32 sub, i32 motion, i32 restart)
{
    BtlAnimLayer *layer = sub ? &object->subLayer : &object->mainLayer;
    BtlObjAnim *animation = &object->animation;
    i32 size;
    layer->clip = BtlObjAnim_Load(object, bufferOf(object, sub), motion, &size);
    if (!layer->clip)
        return nullptr;
    animation->held = 1;
    start(layer, motion);
    if (!sub) {
        animation->eventNode = kFirstEventNode;
        // Without a restart the time runs on in the new clip, cut to its length: frame 40 becomes
        // 30 in a clip of 30. start() has to come first, since it sets that length.
        animation->frame = restart ? 0.0_r : std::min(animation->frame, layer->length);
        animation->previousFrame = restart ? 0.0_r : std::min(animation->previousFrame, layer->length);
    }
    if (object->work && object->work->commonTables && !isModelsOwn(motion))
        BtlObjAnim_Retarget(layer->clip, object, object, kFromCommon);
    return layer->clip;
}

BtlMotion *BtlObjAnim_PlayFrom(BtlObj *object, const BtlObj *donor, i32 motion, i32 mode)
{
    BtlAnimLayer *layer = &object->mainLayer;
    i32 size;
    // The clip comes from the donor's files but goes into this object's main buffer.
    layer->clip = BtlObjAnim_Load(donor, bufferOf(object, 0), motion, &size);
    object->animation.eventNode = kFirstEventNode;
    if (!layer->clip)
        return nullptr;
    object->animation.held = 1;
    start(layer, motion);
    rewind(&object->animation);
    if (!isModelsOwn(motion))
        BtlObjAnim_Retarget(layer->clip, object, donor, mode ? kFromReference : kFromDonor);
    return layer->clip;
}

// A clip of the model's own stays in its file.
void BtlObjAnim_PromoteLayer(BtlObj *object)
{
    const BtlAnimLayer &sub = object->subLayer;
    if (!sub.clip)
        return;
    BtlMotion *clip = sub.clip;
    // The data has to move along with the layer: the next clip loaded for the sub layer would
    // otherwise overwrite the one the main layer plays.
    if (!isModelsOwn(sub.motion)) {
        std::memcpy(bufferOf(object, 0), bufferOf(object, 1), BtlCharWork::kClipSize);
        clip = reinterpret_cast<BtlMotion *>(bufferOf(object, 0));
    }
    object->mainLayer.clip = clip;
    start(&object->mainLayer, sub.motion);
    rewind(&object->animation);
}

void BtlObjAnim_PlayAuto(BtlObj *object, i32 motion, i32 mode)
{
    if (motion < 0 || isModelsOwn(motion))
        return;
    const BtlMotion *clip = BtlObjAnim_Play(object, 0, motion, 1);
    // Play has just set held, so it is cleared afterwards. A clip that failed to load leaves
    // kNone, and Step does nothing.
    object->animation.held = 0;
    object->animation.autoMode = clip ? mode : kNone;
}

void BtlObjAnim_PlayModel(BtlObj *object, i32 clip, i32 mode)
{
    if (clip < 0 || clip >= BtlObjFiles::kOwnMotions)
        return;
    BtlAnimLayer *layer = &object->mainLayer;
    i32 size;
    // No buffer is passed, because the model's own clips are used where they lie in its file. They
    // aren't retargeted either.
    layer->clip = BtlObjAnim_Load(object, nullptr, BtlObjFiles::kMotions + clip, &size);
    object->animation.autoMode = layer->clip ? mode : kNone;
    if (!layer->clip)
        return;
    start(layer, clip);
    rewind(&object->animation);
}

void BtlObjAnim_Step(BtlObj *object)
{
    BtlObjAnim *animation = &object->animation;
    if (animation->autoMode != kOnce && animation->autoMode != kLoop)
        return;
    const Real length = object->mainLayer.length;
    animation->previousFrame = animation->frame;
    animation->frame += animation->step;
    // Reaching the length exactly already counts as the end.
    if (animation->frame < length)
        return;
    // A loop starts again at 0 and drops what it ran over: at length 30, frame 29.5 plus a step of
    // 1 gives 0, not 0.5.
    if (animation->autoMode == kLoop) {
        rewind(animation);
        return;
    }
    // The last frame stays in place, and with kNone later steps return at once.
    animation->autoMode = kNone;
    animation->frame = animation->previousFrame = length;
}
