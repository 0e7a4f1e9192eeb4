/*
 * Finds named clips in a running animation and changes how they play and draw. Flash_FindLabel
 * turns a name into a FlashClipRef, which has to be filled before the other functions use it; the
 * setters hand it to forGroup, which repeats one change on the clips it covers. The display
 * setters store a value in the clip's draw state and raise its override bit, which the drawing
 * code reads at the next draw. A ref with index -1 changes nothing.
 */
#include "sys/flash/clip.h"

#include "sys/flash/timeline.h"

#include <algorithm>
#include <cstring>

namespace {

// Applies to the first clip and to those of the same name that the reference counts.
template <class Change>
void forGroup(FlashPlayer *player, const FlashClipRef *ref, Change change)
{
    if (ref->index < 0)
        return;
    FlashClipList *list = player->clips;
    FlashClip *first = list->clips + ref->index;
    change(first);
    // The ref keeps a count and not the other indices, so names are compared again: {3, 2} changes
    // clip 3 and the next two clips of its name, however many others lie between.
    i32 left = ref->more;
    for (i32 i = ref->index + 1; i < list->count && left > 0; i++) {
        FlashClip *clip = list->clips + i;
        if (std::strcmp(clip->name, first->name) == 0) {
            change(clip);
            left--;
        }
    }
}

// A bit of 0 leaves the word as it is either way, which lets Flash_ClipSetFlags apply both columns
// of its table without a test. The cast is for words narrower than u32.
template <class Word>
void switchBit(Word *word, u32 bit, i32 on)
{
    *word = static_cast<Word>(on ? *word | bit : *word & ~bit);
}

// Where one public flag goes: a bit of draw.overrides or of the clip's state, with 0 for the word
// it leaves alone. kFlashClipPlaying has no row because its bit is in the timeline's flags.
struct FlagMeaning {
    u32 flag;
    u32 override, state;
};
constexpr FlagMeaning kFlagMeanings[] = {
    {kFlashClipVisible, 0, FlashClip::kVisible},
    {kFlashClipFlipU, FlashDrawState::kFlipU, 0},
    {kFlashClipFlipV, FlashDrawState::kFlipV, 0},
    {kFlashClipIgnoreOffset, FlashDrawState::kIgnorePlayerOffset, 0},
    {kFlashClipAdditive, FlashDrawState::kAdditive, 0},
    {kFlashClipSubtractive, FlashDrawState::kSubtractive, 0},
    {kFlashClipMasked, FlashDrawState::kMasked, 0},
    {kFlashClipMaskSource, FlashDrawState::kMaskSource, 0},
    {kFlashClipRepeat, FlashDrawState::kRepeat, 0},
    {kFlashClipChildrenAdvance, 0, FlashClip::kChildrenAdvance},
    {kFlashClipChildrenHidden, 0, FlashClip::kChildrenHidden},
};

Real atMostOne(Real value)
{
    return value > 1.0_r ? 1.0_r : value;
}

} // namespace

// With a parent, only the clips now in that holder's slots are searched and the first match ends
// it, so more stays 0. Without one the whole list counts: matches at 2, 5 and 9 give {2, 2}.
void Flash_FindLabel(FlashPlayer *player, const char *parent, const char *name, FlashClipRef *ref)
{
    *ref = {-1, 0};
    FlashClipList *list = player->clips;
    if (parent) {
        FlashClip *holder = FlashClipList_FindByName(list, parent);
        for (u16 i = 0; holder && i < holder->timeline.depthCount; i++) {
            FlashClip *clip = holder->timeline.slots[i].clip;
            if (clip && std::strcmp(clip->name, name) == 0) {
                ref->index = clip->index;
                return;
            }
        }
        return;
    }
    for (i32 i = 0; i < list->count; i++) {
        if (std::strcmp(list->clips[i].name, name) != 0)
            continue;
        if (ref->index < 0)
            ref->index = i;
        else
            ref->more++;
    }
}

// The clip advances at once, so that the label's frame is in place before the next draw.
void Flash_ClipGotoLabel(FlashPlayer *player, const FlashClipRef *ref, const char *label)
{
    forGroup(player, ref, [=](FlashClip *clip) {
        FlashTl_GotoLabel(&clip->timeline, label, 1);
        // The extra advance is only for a jump that still waits; otherwise the clip keeps to its
        // normal steps.
        if (clip->timeline.flags & FlashTimeline::kJumpPending)
            FlashTl_Advance(&clip->timeline, player->stepCount, true, clip->state & FlashClip::kChildrenAdvance);
    });
}

void Flash_ClipSetPreDraw(FlashPlayer *player, const FlashClipRef *ref, FlashCallback *callback, void *argument)
{
    forGroup(player, ref, [=](FlashClip *clip) {
        clip->preDraw = callback;
        clip->preDrawArgument = argument;
    });
}

void Flash_ClipSetPostDraw(FlashPlayer *player, const FlashClipRef *ref, FlashCallback *callback, void *argument)
{
    forGroup(player, ref, [=](FlashClip *clip) {
        clip->postDraw = callback;
        clip->postDrawArgument = argument;
    });
}

void Flash_ClipSetDrawOver(FlashPlayer *player, const FlashClipRef *ref, FlashDrawOver *callback, void *argument)
{
    forGroup(player, ref, [=](FlashClip *clip) {
        clip->drawOver = callback;
        clip->drawOverArgument = argument;
    });
}

// A callback hides the clip's own content but is still called in its place, since drawPlacedClip
// tests kChildrenHidden for the timeline alone. Null removes the callback and shows the content
// again.
void Flash_ClipSetCustomDraw(FlashPlayer *player, const FlashClipRef *ref, FlashDrawOver *callback, void *argument)
{
    if (ref->index < 0)
        return;
    switchBit(&player->clips->clips[ref->index].state, FlashClip::kChildrenHidden, callback != nullptr);
    Flash_ClipSetDrawOver(player, ref, callback, argument);
}

void Flash_ClipSetFlags(FlashPlayer *player, const FlashClipRef *ref, u32 flags, i32 on)
{
    forGroup(player, ref, [=](FlashClip *clip) {
        if (flags & kFlashClipPlaying)
            switchBit(&clip->timeline.flags, FlashTimeline::kPlaying, on);
        // Several flags may be combined. Visible with FlipU and on = 0 clears kVisible in the
        // state and kFlipU in the overrides; flags not given keep their value.
        for (const FlagMeaning &meaning : kFlagMeanings) {
            if (!(flags & meaning.flag))
                continue;
            switchBit(&clip->draw.overrides, meaning.override, on);
            switchBit(&clip->state, meaning.state, on);
        }
    });
}

void Flash_ClipSetOffset(FlashPlayer *player, const FlashClipRef *ref, i32 x, i32 y)
{
    forGroup(player, ref, [=](FlashClip *clip) {
        clip->draw.offsetX = Real(x);
        clip->draw.offsetY = Real(y);
        clip->draw.overrides |= FlashDrawState::kOffset;
    });
}

void Flash_ClipSetScale(FlashPlayer *player, const FlashClipRef *ref, Real x, Real y)
{
    // One negative factor rejects both, so the clip keeps its earlier scale. Zero is accepted.
    if (x < 0.0_r || y < 0.0_r)
        return;
    forGroup(player, ref, [=](FlashClip *clip) {
        clip->draw.scaleX = x;
        clip->draw.scaleY = y;
        clip->draw.overrides |= FlashDrawState::kScale;
    });
}

void Flash_ClipSetAlpha(FlashPlayer *player, const FlashClipRef *ref, Real alpha)
{
    // A negative alpha leaves value and override as they were. To undo an alpha, set 1, which is
    // neutral in the multiplication.
    if (alpha < 0.0_r)
        return;
    forGroup(player, ref, [=](FlashClip *clip) {
        clip->draw.alpha = atMostOne(alpha);
        clip->draw.overrides |= FlashDrawState::kAlpha;
    });
}

void Flash_ClipSetColor(FlashPlayer *player, const FlashClipRef *ref, Real brightness)
{
    if (brightness < 0.0_r)
        return;
    forGroup(player, ref, [=](FlashClip *clip) {
        clip->draw.brightness = atMostOne(brightness);
        clip->draw.overrides |= FlashDrawState::kBrightness;
    });
}

void Flash_ClipSetTex(FlashPlayer *player, const FlashClipRef *ref, i32 record)
{
    forGroup(player, ref, [=](FlashClip *clip) {
        clip->draw.textureRecord = record;
        clip->draw.overrides |= FlashDrawState::kTexture;
    });
}

void Flash_ClipSetUv(FlashPlayer *player, const FlashClipRef *ref, const i32 uv[4])
{
    forGroup(player, ref, [=](FlashClip *clip) {
        std::copy_n(uv, 4, clip->draw.uv);
        clip->draw.overrides |= FlashDrawState::kUv;
    });
}

// Gives the first clip's position within its parent, not on the screen. Without a clip neither
// output is written, so the caller has to set them beforehand.
void Flash_ClipGetPos(FlashPlayer *player, const FlashClipRef *ref, i32 *x, i32 *y)
{
    if (ref->index < 0)
        return;
    const FlashDrawState &draw = player->clips->clips[ref->index].draw;
    *x = i32(draw.matrix.tx);
    *y = i32(draw.matrix.ty);
    if (draw.overrides & FlashDrawState::kOffset) {
        *x += i32(draw.offsetX);
        *y += i32(draw.offsetY);
    }
}

Real Flash_ClipGetAlpha(FlashPlayer *player, const FlashClipRef *ref)
{
    if (ref->index < 0)
        return 0.0_r;
    const FlashDrawState &draw = player->clips->clips[ref->index].draw;
    // Alpha counts 128 as full. A multiply of 0.5 and an add of 32 give 64 + 32 = 96; an override
    // of 0.5 makes it 48, returned as 0.375. The limit of 255 lets the result come close to 2.
    const i32 whole = i32(draw.colour.multiply[3] * 128.0_r) + draw.colour.add[3];
    Real alpha(std::clamp(whole, 0, 255));
    if (draw.overrides & FlashDrawState::kAlpha)
        alpha *= draw.alpha;
    return alpha / 128.0_r;
}
