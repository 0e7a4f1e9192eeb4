/*
 * Steps the animated textures of a stage. One pass advances the clock of each animation and raises
 * kSteps on those whose period has run out; a second pass moves the groups of the cut-out layer
 * whose animation has that flag. The order matters, since groups that share an animation read the
 * same flag and so change in the same call.
 */
#include "stages/model/textures.h"

#include "stages/file/record.h"

#include <algorithm>

namespace {

void updateAnimation(StgTextureAnimation *animation)
{
    constexpr Real kStep = Real::fromBits(0x3E088888);

    animation->elapsed += kStep;
    // The flag holds for one call; left standing, it would move the groups on at every update.
    animation->flags &= static_cast<u16>(~StgTextureAnimation::kSteps);
    if (animation->period < animation->elapsed) {
        animation->flags |= StgTextureAnimation::kSteps;
        animation->elapsed = 0.0_r;
    }
}

// The texture after the current one. An animation that goes back and forth notes its way in the highest bit.
u16 getNextTexture(const StgTextureAnimation &animation, u16 current)
{
    const i32 *textures = animation.textures, *end = textures + animation.count;
    const i32 *found = std::find(textures, end, current & ~StgGroup::kBackwards);
    // A texture outside the list stays as it is, and so does a single one, which has no neighbour
    // to go to.
    if (found == end || animation.count == 1)
        return current;
    if (animation.flags & StgTextureAnimation::kLoops)
        return static_cast<u16>(found + 1 == end ? *textures : found[1]);
    // With textures 5, 6, 7 the order is 5, 6, 7, 6, 5, 6: the bit is set on turning at 7 and
    // dropped on turning at 5.
    const bool goesBack = current & StgGroup::kBackwards ? found != textures : found + 1 == end;
    return static_cast<u16>(goesBack ? found[-1] | StgGroup::kBackwards : found[1]);
}

} // namespace

void StgModel_UpdateTextures()
{
    std::for_each_n(gBtlStage->animations.get(), gBtlStage->animationCount,
                    [](StgTextureAnimation &animation) { updateAnimation(&animation); });
    if (gBtlStage->layerCount <= StgLayer::kCutOut)
        return;
    const StgLayer &layer = gBtlStage->layers[StgLayer::kCutOut];
    std::for_each_n(layer.groups.get(), layer.count, [](StgGroup &group) {
        if (group.animation && group.animation->flags & StgTextureAnimation::kSteps)
            group.current = getNextTexture(*group.animation, group.current);
    });
}
