/*
 * Draws an object in the pose of an emote without touching its animation. The pose is worked out
 * for one moment, walked down the skeleton into the nodes' world and parent matrices, drawn, and
 * then the former matrices are put back. Nothing is kept between calls: the time that the caller
 * passes decides the frame, the easing in and whether the emote is being repeated.
 */
#include "core/math/library.h"
#include "objects/animation/emote_clips.h"
#include "objects/animation/sampling.h"
#include "objects/nodes.h"
#include "objects/object.h"
#include "sys/math/matrix.h"
#include "sys/math/quaternion.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <array>

namespace {

constexpr i32 kMostNodes = 128, kMostLevels = 64;

// Small and large bodies move as far as their height asks for.
Real bodyScale(const ModelPart *center)
{
    const Real scale = center->rest.y / -10.09_r;
    // A centre that rests at -20.18 gives 2. Outside 0.3 to 4 the body counts as one of common
    // size.
    return scale >= 0.3_r && scale <= 4.0_r ? scale : 1.0_r;
}

struct EmotePose {
    const BtlMotion *clip;
    Real scale;
    Real time;
    Real ease;     // below 1 it begins
    bool isRepeat; // then it begins where it ended
};

EmotePose makePose(const ModelPart *center, i32 emote, Real time)
{
    constexpr Real kBeginning = 6.0_r;
    // The emote must be within 1 to kEmotes; it isn't checked here.
    const BtlMotion *clip = reinterpret_cast<const BtlMotion *>(kBattleEmotes[static_cast<std::size_t>(emote - 1)]);
    const Real length = Real(i32{clip->length});
    const Real now = Port_fmodf(time, length);
    const Real u = now / kBeginning;
    // Eases in over six frames: 0.5 at frame 3. For a length of 120, time 123 is frame 3 of a
    // repeat.
    return {clip, bodyScale(center), now, u < 1.0_r ? u * u * (3.0_r - 2.0_r * u) : 1.0_r, time >= length};
}

void BtlObjEmote_Sample(const BtlMotion *clip, const ModelPart *part, const BtlObjNode *node, Real time, Real scale,
                        Vec4 *position, Quat *rotation)
{
    const MotionTrack *track = MotionClip_GetTrack(clip, part->node);
    if (!track) {
        *position = node->position;
        *rotation = node->rotation;
        return;
    }
    // No place is remembered from one draw to the next, so each search starts at the first key.
    u16 cursor = 0;
    BtlObjAnim_SampleTrack(track, part->rest, position, rotation, &cursor, time);
    // The centre's track holds offsets from its rest, and only the height grows with the body: at
    // scale 2, a sampled 5 becomes 10.
    if (part->node == kNodeCenter && !(track->flags & MotionTrack::kOnlyTurns))
        *position = {part->rest.x + position->x, part->rest.y + scale * position->y, part->rest.z + position->z, 1.0_r};
}

Mtx localMatrix(const EmotePose &pose, const ModelPart *part, const BtlObjNode *node)
{
    Vec4 position, from = node->position;
    Quat rotation, fromRotation = node->rotation;
    BtlObjEmote_Sample(pose.clip, part, node, pose.time, pose.scale, &position, &rotation);
    if (pose.ease < 1.0_r) {
        // A first run starts from the node's present pose, a repeat from the clip's last frame.
        if (pose.isRepeat)
            BtlObjEmote_Sample(pose.clip, part, node, Real(pose.clip->length - 1), pose.scale, &from, &fromRotation);
        Vec4_Lerp(&position, &position, &from, pose.ease);
        Quat_Slerp(&rotation, &fromRotation, &rotation, pose.ease);
    }
    Mtx local;
    Quat_ToMtx(&local, &rotation);
    position.w = 1.0_r;
    Mtx_SetTrans(&local, &position);
    return local;
}

class SavedMatrices {
public:
    bool save(BtlObjNode *node)
    {
        if (count_ == kMostNodes)
            return false;
        nodes_[count_++] = {node, node->world, node->parent};
        return true;
    }
    void restore() const
    {
        // Backwards, so that a node saved twice ends up with its first, original matrices.
        for (i32 i = count_ - 1; i >= 0; i--) {
            nodes_[i].node->world = nodes_[i].world;
            nodes_[i].node->parent = nodes_[i].parent;
        }
    }

private:
    struct Saved {
        BtlObjNode *node;
        Mtx world, parent;
    };
    std::array<Saved, kMostNodes> nodes_;
    i32 count_ = 0;
};

// Returns false for a skeleton that is too large.
bool strike(BtlObj *object, const EmotePose &pose, SavedMatrices *saved)
{
    Mtx stack[kMostLevels];
    stack[0] = object->placement.world;
    i32 level = 0;
    for (ModelPart *part = object->parts; part; part = part->following()) {
        BtlObjNode *node = BtlObj_GetNode(object, part->node);
        // Must save before the matrices below are overwritten. On failure the nodes already done
        // stay changed, and the caller has to restore them.
        if (!node || level + 1 >= kMostLevels || !saved->save(node))
            return false;
        const Mtx local = localMatrix(pose, part, node);
        node->parent = stack[level];
        Mtx_Mul(&node->world, &node->parent, &local);
        stack[level + 1] = node->world;
        // Pops say how many levels end with this part. From level 2, 0 goes on to a child at 3, 1
        // to a sibling at 2, and 3 back to the object itself.
        level = std::max(level + 1 - part->pops, 0);
    }
    return true;
}

} // namespace

void BtlObjEmote_Draw(BtlObj *object, void (*draw)(BtlObj *), i32 emote, Real time)
{
    const ModelPart *center = object->parts ? BtlObj_FindBound(object, kNodeCenter) : nullptr;
    SavedMatrices saved;
    if (!center || !strike(object, makePose(center, emote, time), &saved)) {
        // The skeleton may be half posed by now, so it is restored first and then drawn as it was.
        saved.restore();
        draw(object);
        return;
    }
    draw(object);
    saved.restore();
}
