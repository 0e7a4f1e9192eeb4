/*
 * Finds what a motion's events ask for at the present frame. BtlObjAnim_UpdateEvents compares the
 * clip of the main layer with the previous and present frame and leaves the open hit and a short
 * list of active events in the object's animation. BtlObjAnim_TestEvent and BtlObjAnim_GetEventArg
 * read only that list, so they need the update to have run before. BtlObjAnim_QueryEvent goes
 * through the clip itself and can look ahead, in either layer.
 */
#include "objects/animation/clip.h"
#include "objects/object.h"

#include <algorithm>
#include <iterator>

namespace {

using Event = BtlMotionEvent;

struct Frames {
    i32 previous, now;
};

Frames framesOf(const BtlObjAnim &animation)
{
    constexpr Real kTolerance = Real::fromBits(0x3C888888); // 1/60
    // The tolerance lets a sum that falls just short count as the whole frame: 11.99 gives 12.
    const auto whole = [](Real frame) { return static_cast<i32>(frame + kTolerance); };
    const i32 now = whole(animation.frame), previous = whole(animation.previousFrame);
    // A step from 12.0 to 12.5 stays in frame 12 and gives 11 and 12. The range is then never
    // empty, but the same event can be found in several updates.
    return {now == previous ? now - 1 : previous, now};
}

void open(BtlObjAnim *animation, const BtlMotion *clip, const Event &event)
{
    const MotionHit *hit = MotionClip_GetHit(clip, event);
    const Real scale = animation->hitScale;
    animation->hitCenter = hit->center;
    // Only the size grows with the scale; the centre stays as the clip has it.
    animation->hitSize = {hit->size.x * scale, hit->size.y * scale, hit->size.z * scale};
    animation->hitNodes = event.argument;
    animation->hitIsSphere = (event.mask & Event::kSphere) != 0;
}

// Between two hits, the window's number says how many have begun.
void findHit(BtlObjAnim *animation, BtlMotion *clip, const Frames &frames)
{
    const Event *opener = nullptr;
    i32 opened = 0, closed = 0, begun = 0;
    for (const Event &event : MotionClip_GetEvents(clip)) {
        if (event.mask & Event::kOpensHit) {
            opener = &event;
            opened++;
            begun += event.frame <= frames.now;
        }
        if (!(event.mask & Event::kClosesHit))
            continue;
        // A window ends at the closing event that evens out the count. As closed is at least 1
        // here, equality also means that there is an opener.
        if (opened == ++closed) {
            // A hit from 10 to 14 is open while the present frame is at least 10 and the previous
            // one below 14. The first window that fits is kept.
            if (animation->hitWindow < 0 && opener->frame <= frames.now && frames.previous < event.frame) {
                animation->hitWindow = static_cast<i8>(animation->hitWindowCount);
                open(animation, clip, *opener);
            }
            animation->hitWindowCount++;
        }
    }
    // Zero or more is an open window. With one hit over and the next still to come, this gives -1
    // - 1 = -2; before the first it gives -1.
    if (animation->hitWindowCount && animation->hitWindow < 0)
        animation->hitWindow = static_cast<i8>(-1 - begun);
}

void keep(BtlObjAnim *animation, const Event &event)
{
    i32 kept = 0;
    // Events with the very same mask share an entry and join their arguments: 1 and 4 become 5.
    // Different masks stay apart, so that an argument can be asked for by mask.
    while (kept < animation->activeCount && animation->activeMasks[kept] != event.mask)
        kept++;
    // The list is full and has no such mask, so the event is dropped. This has to come before the
    // entry is written.
    if (kept == BtlObjAnim::kEvents)
        return;
    if (kept == animation->activeCount) {
        animation->activeCount++;
        animation->activeMasks[kept] = event.mask;
        animation->activeArguments[kept] = 0;
    }
    animation->activeArguments[kept] |= event.argument;
}

void findActive(BtlObjAnim *animation, BtlMotion *clip, const Frames &frames)
{
    animation->activeCount = 0;
    for (const Event &event : MotionClip_GetEvents(clip)) {
        // An event at frame 0 could never lie behind a previous frame of 0, so at the start
        // everything up to now counts.
        if (event.frame <= frames.now && (frames.previous <= 0 || frames.previous < event.frame))
            keep(animation, event);
    }
}

} // namespace

void BtlObjAnim_UpdateEvents(BtlObj *object)
{
    BtlObjAnim *animation = &object->animation;
    animation->hitNodes = 0;
    animation->hitWindowCount = 0;
    animation->hitWindow = -1;
    BtlMotion *clip = object->mainLayer.clip;
    if (!clip)
        return;
    const Frames frames = framesOf(*animation);
    findHit(animation, clip, frames);
    findActive(animation, clip, frames);
    // Needs the list that findActive has just made. Without such an event, the node chosen earlier
    // stays.
    if (BtlObjAnim_TestEvent(object, Event::kSelectsNode))
        animation->eventNode = BtlObjAnim_MaskToNode(BtlObjAnim_GetEventArg(object, Event::kSelectsNode));
}

i32 BtlObjAnim_TestEvent(const BtlObj *object, u64 mask)
{
    const BtlObjAnim &animation = object->animation;
    // One shared bit is enough.
    return std::any_of(animation.activeMasks, animation.activeMasks + animation.activeCount,
                       [mask](u64 active) { return (active & mask) != 0; });
}

u32 BtlObjAnim_GetEventArg(const BtlObj *object, u64 mask)
{
    const BtlObjAnim &animation = object->animation;
    u32 arguments = 0;
    for (i32 i = 0; i < animation.activeCount; i++) {
        if (animation.activeMasks[i] & mask)
            arguments |= animation.activeArguments[i];
    }
    return arguments;
}

i32 BtlObjAnim_MaskToNode(u32 bits)
{
    struct Choice {
        i32 bit, node;
    };
    constexpr Choice kChoices[] = {{0, 3},   {1, 4},  {2, 10},  {3, 11},  {6, 19},  {7, 20},  {8, 21},
                                   {4, 14},  {5, 15}, {9, 33},  {10, 34}, {11, 35}, {12, 46}, {13, 64},
                                   {14, 65}, {15, 0}, {16, 31}, {17, 45}, {18, 54}};
    // The order of the table decides when several bits are set, not the order of the bits: with 4
    // and 6, node 19 of bit 6 wins. The result 0 stands for bit 15 as well as for no match.
    const auto choice = std::ranges::find_if(kChoices, [bits](const Choice &c) { return bits >> c.bit & 1; });
    return choice == std::end(kChoices) ? 0 : choice->node;
}

i32 BtlObjAnim_QueryEvent(const BtlObj *object, u64 mask, i32 layer, i32 query)
{
    BtlMotion *clip = layer ? object->subLayer.clip : object->mainLayer.clip;
    // Without a clip each query gives 0, even those for frames.
    if (!clip)
        return 0;
    const Event *first = nullptr, *next = nullptr, *last = nullptr;
    i32 count = 0, passed = 0;
    for (const Event &event : MotionClip_GetEvents(clip)) {
        if (!(event.mask & mask))
            continue;
        // Compares without the tolerance of framesOf. At 10.5, events at 5, 10 and 20 give two
        // passed and one to come. Both layers are measured by the same frame.
        const bool isToCome = object->animation.frame < Real(i32{event.frame});
        first = first ? first : &event;
        // First, next and last follow the order of the events in the clip, whatever their frames
        // are.
        next = next || !isToCome ? next : &event;
        last = &event;
        count++;
        passed += !isToCome;
    }
    const auto frame = [](const Event *event) { return event ? i32{event->frame} : -1; };
    const auto argument = [](const Event *event) { return event ? static_cast<i32>(event->argument) : 0; };
    switch (query) {
    case kEventFirstFrame:
        return frame(first);
    case kEventNextFrame:
        return frame(next);
    case kEventLastFrame:
        return frame(last);
    case kEventCount:
        return count;
    case kEventsToCome:
        return count - passed;
    case kEventsPassed:
        return passed;
    case kEventFirstArgument:
        return argument(first);
    case kEventNextArgument:
        return argument(next);
    case kEventLastArgument:
        return argument(last);
    default:
        return 0;
    }
}
