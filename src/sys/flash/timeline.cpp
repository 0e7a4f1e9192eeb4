/*
 * Runs timelines: each frame is a list of tags that place, move and remove shapes and clips in
 * depth slots or carry actions. FlashTl_Advance first settles a pending jump, then runs the
 * current frame, then moves on, and clips in the slots go through the same function in turn. Jumps
 * only set current and kJumpPending; replayJump does the work at the next advance. Actions and
 * tags share one read position, so every handler has to consume exactly its own data, even when it
 * does nothing with it.
 */
#include "sys/flash/timeline.h"

#include "sys/heap.h"

#include <cstdlib>
#include <cstring>

namespace {

// Other values take no data: FlashTl_RunFrame goes straight on to the next 16 bits.
enum Tag : u16 {
    kTagEnd = 1,
    kTagPlace = 4,
    kTagRemove = 5,
    kTagActions = 12,
    kTagPlace2 = 26,
    kTagRemove2 = 28,
};

enum Action : u8 {
    kActionEnd = 0,
    kActionNextFrame = 0x04,
    kActionPreviousFrame = 0x05,
    kActionPlay = 0x06,
    kActionStop = 0x07,
    kActionGoToFrame = 0x81,
    kActionSignal = 0x83,
    kActionIgnored = 0x8A,
    kActionSetTarget = 0x8B,
    kActionGoToLabel = 0x8C,
};

constexpr u8 kCharacterShape = 4;
constexpr u8 kCharacterClip = 6;

// None for a depth that the timeline does not have: files can be replaced.
FlashDepthSlot *slotAt(FlashTimeline *timeline, u16 depth)
{
    // Depths count from 1, so depth 1 is slots[0] and depth 0 has no slot.
    return depth >= 1 && depth <= timeline->depthCount ? timeline->slots + (depth - 1) : nullptr;
}

void place(FlashTimeline *timeline, const u8 *data, u32 *position)
{
    FlashDepthSlot *slot = slotAt(timeline, Flash_ReadU16(data, position));
    const u8 kind = data[(*position)++];
    const i16 id = static_cast<i16>(Flash_ReadU16(data, position));
    // For other kinds the tag ends here, after five bytes, without a matrix.
    if (kind != kCharacterShape && kind != kCharacterClip)
        return;

    FlashMatrix matrix;
    FlashCxform colour;
    Flash_ReadMtx(data, &matrix, position);
    if (kind == kCharacterClip)
        Flash_ReadCxform(data, &colour, position);
    else
        Flash_CxformIdentity(&colour);
    // Tested only now, because the matrix and colour have to be read past even when the depth is
    // unknown.
    if (!slot)
        return;
    if (kind == kCharacterClip)
        FlashSlot_SetClip(slot, id, "", &matrix, &colour, timeline->owner);
    else
        FlashSlot_SetShape(slot, id, &matrix, &colour, timeline->owner);
}

// Acts only if the slot holds the kind that the tag names. Unlike FlashSlot_Clear it resets the
// clip, which then starts from its first frame when it is placed again.
void remove(FlashTimeline *timeline, const u8 *data, u32 *position)
{
    FlashDepthSlot *slot = slotAt(timeline, Flash_ReadU16(data, position));
    const u8 kind = data[(*position)++];
    // The character's index is read only to step over it.
    Flash_ReadU16(data, position);
    if (!slot)
        return;
    if (kind == kCharacterClip && slot->clip) {
        FlashClip_Reset(slot->clip);
        slot->clip = nullptr;
    }
    if (kind == kCharacterShape && slot->shape) {
        FlashShape_Free(slot->shape);
        slot->shape = nullptr;
    }
}

// The data follow in a fixed order: flags, depth, character, matrix, colour, name. Flags 0x26 mean
// a character, a matrix and a name. A name is read only along with a character.
void place2(FlashTimeline *timeline, const u8 *data, u32 *position)
{
    constexpr u8 kHasCharacter = 0x02, kHasMatrix = 0x04, kHasColour = 0x08, kHasName = 0x20;

    const u8 flags = data[(*position)++];
    FlashDepthSlot *slot = slotAt(timeline, Flash_ReadU16(data, position));
    u8 kind = 0;
    i16 id = 0;
    FlashMatrix matrix;
    FlashCxform colour;
    char name[kFlashNameSize] = "";
    if (flags & kHasCharacter) {
        kind = data[(*position)++];
        id = static_cast<i16>(Flash_ReadU16(data, position));
    }
    if (flags & kHasMatrix)
        Flash_ReadMtx(data, &matrix, position);
    if (flags & kHasColour)
        Flash_ReadCxform(data, &colour, position);
    if ((flags & kHasCharacter) && (flags & kHasName))
        Flash_ReadString(name, sizeof name, data, position);
    if (!slot)
        return;

    // Null means not given. A move then keeps the old value, while a new shape or clip keeps
    // identity.
    const FlashMatrix *givenMatrix = flags & kHasMatrix ? &matrix : nullptr;
    const FlashCxform *givenColour = flags & kHasColour ? &colour : nullptr;
    if (!(flags & kHasCharacter))
        FlashSlot_Move(slot, givenMatrix, givenColour);
    else if (kind == kCharacterClip)
        FlashSlot_SetClip(slot, id, name, givenMatrix, givenColour, timeline->owner);
    else if (kind == kCharacterShape)
        FlashSlot_SetShape(slot, id, givenMatrix, givenColour, timeline->owner);
}

// Any other value leaves the flag as it was.
void signalPad(FlashPlayer *player, const char *value)
{
    if (std::strcmp(value, "true") == 0)
        player->flags |= FlashPlayer::kPad;
    else if (std::strcmp(value, "false") == 0)
        player->flags &= ~FlashPlayer::kPad;
}

void signal(FlashPlayer *player, const char *name, const char *value)
{
    // Value 5 gives 0x20, and 33 wraps round to bit 1. Text that is no number counts as 0.
    const u32 bit = 1u << (std::atoi(value) & 31);
    if (std::strcmp(name, "pad") == 0)
        signalPad(player, value);
    else if (std::strcmp(name, "trig") == 0)
        player->triggers |= bit;
    else if (std::strcmp(name, "se") == 0)
        player->sounds |= bit;
    else if (std::strcmp(name, "trigger") == 0 && std::strcmp(value, "end") == 0)
        player->flags |= FlashPlayer::kEnded;
}

// While a jump is replayed only the pad signal counts: everything else has been done or belongs to skipped frames.
void FlashTl_SkipActions(FlashPlayer *player, const u8 *data, u32 *position)
{
    char name[kFlashNameSize], value[kFlashNameSize];
    for (u8 action = data[(*position)++]; action != kActionEnd; action = data[(*position)++]) {
        // The operand sizes must agree with those in FlashTl_TagActions, or the rest of the tag
        // would be read from the wrong place.
        switch (action) {
        case kActionGoToFrame:
            *position += 2;
            break;
        case kActionIgnored:
            *position += 3;
            break;
        case kActionSignal:
            Flash_ReadString(name, sizeof name, data, position);
            Flash_ReadString(value, sizeof value, data, position);
            if (std::strcmp(name, "pad") == 0)
                signalPad(player, value);
            break;
        case kActionSetTarget:
        case kActionGoToLabel:
            // The text is thrown away; only the position matters, so a cut label does no harm.
            Flash_ReadString(name, sizeof name, data, position);
            break;
        default:
            break;
        }
    }
}

// A negative frame changes nothing. This covers both a label that was not found and frame number 0
// in an action.
void jumpTo(FlashTimeline *timeline, i32 frame)
{
    if (frame < 0)
        return;
    timeline->current = static_cast<u32>(frame);
    timeline->flags |= FlashTimeline::kJumpPending;
}

// An empty or unknown name gives the timeline itself.
FlashTimeline *findTarget(FlashTimeline *timeline, const char *name)
{
    FlashClip *clip = *name ? FlashClipList_FindByName(timeline->owner->clips, name) : nullptr;
    return clip ? &clip->timeline : timeline;
}

void FlashTl_TagActions(FlashTimeline *timeline, const u8 *data, u32 *position)
{
    if (timeline->flags & FlashTimeline::kReplaying)
        return FlashTl_SkipActions(timeline->owner, data, position);

    // The target holds for one tag only: each tag starts again with its own timeline.
    FlashTimeline *target = timeline;
    char name[kFlashNameSize], value[kFlashNameSize], label[kFlashLabelSize];
    for (u8 action = data[(*position)++]; action != kActionEnd; action = data[(*position)++]) {
        switch (action) {
        case kActionNextFrame:
            target->current++;
            // Tells FlashTl_Advance that current has already been moved, so that it doesn't add a
            // step of its own.
            target->flags |= FlashTimeline::kStepped;
            break;
        case kActionPreviousFrame:
            // current is unsigned and would wrap below 0.
            if (target->current > 0)
                target->current--;
            target->flags |= FlashTimeline::kStepped;
            break;
        case kActionPlay:
            target->flags |= FlashTimeline::kPlaying;
            break;
        case kActionStop:
            target->flags &= ~FlashTimeline::kPlaying;
            break;
        case kActionGoToFrame:
            // The file counts frames from 1, so number 1 means index 0.
            jumpTo(target, Flash_ReadU16(data, position) - 1);
            break;
        case kActionSignal:
            Flash_ReadString(name, sizeof name, data, position);
            Flash_ReadString(value, sizeof value, data, position);
            // Signals go to the player, whichever timeline is the target.
            signal(timeline->owner, name, value);
            break;
        case kActionIgnored:
            *position += 3;
            break;
        case kActionSetTarget:
            Flash_ReadString(name, sizeof name, data, position);
            // The search falls back to the running timeline, not to the last target, so an empty
            // name leads back from a clip.
            target = findTarget(timeline, name);
            break;
        case kActionGoToLabel:
            Flash_ReadString(label, sizeof label, data, position);
            // The label is looked up in the target's own frames. The jump waits for that
            // timeline's next step, and the remaining actions still run.
            jumpTo(target, Flash_FindName(target->frames, label));
            break;
        default:
            break;
        }
    }
}

void FlashTl_RunFrame(FlashTimeline *timeline, const u8 *entry)
{
    const u8 *tags = entry ? Flash_FrameTags(entry) : nullptr;
    // Past the last frame the timeline stops and steps back: with ten frames, current 10 meets the
    // end entry and becomes 9. The slots keep what they hold, so the last picture stays.
    if (!tags) {
        timeline->flags &= ~FlashTimeline::kPlaying;
        if (timeline->current > 0)
            timeline->current--;
        return;
    }
    u32 position = 0;
    for (u16 tag = Flash_ReadU16(tags, &position); tag != kTagEnd; tag = Flash_ReadU16(tags, &position)) {
        switch (tag) {
        case kTagPlace:
            place(timeline, tags, &position);
            break;
        case kTagRemove:
            remove(timeline, tags, &position);
            break;
        case kTagActions:
            FlashTl_TagActions(timeline, tags, &position);
            break;
        case kTagPlace2:
            place2(timeline, tags, &position);
            break;
        case kTagRemove2:
            // Clips are only detached here, so a later placement can carry on with them.
            if (FlashDepthSlot *slot = slotAt(timeline, Flash_ReadU16(tags, &position)))
                FlashSlot_Clear(slot);
            break;
        default:
            break;
        }
    }
}

void clearSlots(FlashTimeline *timeline)
{
    for (u16 i = 0; i < timeline->depthCount; i++)
        FlashSlot_Clear(timeline->slots + i);
}

// Runs the frames before the target, so that everything stands where it would have stood.
void replayJump(FlashTimeline *timeline)
{
    // Saved first, since the rewind sets current to 0.
    const u32 target = timeline->current;
    u32 start = 0;
    // Keeping the position leaves the slots alone and runs only the frames in between: from 2 to 5
    // these are 2, 3 and 4. If the target lies at or before the start, none are run.
    if (timeline->flags & FlashTimeline::kKeepPosition)
        start = static_cast<u32>(timeline->resume);
    else
        FlashTl_Rewind(timeline);
    // Set after the rewind, which clears all flags. A jump therefore also starts a stopped
    // timeline, unless the target frame stops it.
    timeline->flags |= FlashTimeline::kPlaying | FlashTimeline::kReplaying;
    const u8 *entry = start < target ? Flash_SkipNamed(timeline->frames, static_cast<i32>(start)) : nullptr;
    for (u32 frame = start; frame < target && entry; frame++) {
        FlashTl_RunFrame(timeline, entry);
        entry = Flash_SkipNamed(entry, 1);
    }
    // Restored because running an end entry during the replay changes current. The target frame
    // itself is left to FlashTl_Advance, where its actions count in full.
    timeline->current = target;
    timeline->flags &= ~(FlashTimeline::kJumpPending | FlashTimeline::kReplaying | FlashTimeline::kKeepPosition);
}

} // namespace

// The record is a sub-record, whose count gives the depths. Frames stay in the file, and the
// timeline starts out stopped.
void FlashTl_Init(FlashTimeline *timeline, const u8 *record, FlashPlayer *owner)
{
    *timeline = {};
    timeline->owner = owner;
    timeline->depthCount = Flash_ReadHeader(record).count;
    timeline->frames = record + sizeof(FlashRecordHeader);
    timeline->slots = Heap_New<FlashDepthSlot>(timeline->depthCount);
}

void FlashTl_Term(FlashTimeline *timeline)
{
    // Only the slots belong to the timeline; the shapes and clips in them belong to the pool and
    // the clip list.
    Heap_Free(timeline->slots);
    *timeline = {};
}

// Clears kPlaying as well, so a caller that wants the timeline to run has to set it again.
void FlashTl_Rewind(FlashTimeline *timeline)
{
    timeline->current = 0;
    timeline->resume = 0;
    timeline->flags = 0;
    clearSlots(timeline);
}

i32 FlashTl_GotoLabel(FlashTimeline *timeline, const char *label, i32 fromStart)
{
    const i32 frame = Flash_FindName(timeline->frames, label);
    if (frame < 0)
        return frame;
    // Must come before jumpTo, which overwrites current. With kKeepPosition the replay starts from
    // this frame.
    timeline->resume = static_cast<i32>(timeline->current);
    jumpTo(timeline, frame);
    if (!fromStart)
        timeline->flags |= FlashTimeline::kKeepPosition;
    return frame;
}

// A frame before the first or past the end entry changes nothing. A single step forward builds on
// what the slots hold, while any other count needs a replay: from 10 by -3 it leads to 7.
void FlashTl_StepFrames(FlashTimeline *timeline, i32 count)
{
    const i32 frame = static_cast<i32>(timeline->current) + count;
    if (frame < 0 || !Flash_SkipNamed(timeline->frames, frame))
        return;
    timeline->current = static_cast<u32>(frame);
    timeline->flags |= FlashTimeline::kPlaying;
    if (count != 1)
        timeline->flags |= FlashTimeline::kJumpPending;
}

void FlashTl_AdvanceChildren(FlashTimeline *timeline, i32 count)
{
    for (u16 i = 0; i < timeline->depthCount; i++) {
        if (FlashClip *clip = timeline->slots[i].clip)
            FlashTl_Advance(&clip->timeline, count, true, clip->state & FlashClip::kChildrenAdvance);
    }
}

// With perStep the clips inside advance after every step, by the full count each time. The root is
// called without it, and Flash_Advance advances its clips afterwards.
void FlashTl_Advance(FlashTimeline *timeline, i32 count, bool perStep, bool childrenAdvance)
{
    for (i32 step = 0; step < count; step++) {
        // Noted before the frame runs, so that clips inside still advance in the step in which the
        // frame stops its timeline.
        const bool runs = timeline->flags & (FlashTimeline::kPlaying | FlashTimeline::kJumpPending);
        if (runs) {
            if (timeline->flags & FlashTimeline::kJumpPending)
                replayJump(timeline);
            FlashTl_RunFrame(timeline, Flash_SkipNamed(timeline->frames, static_cast<i32>(timeline->current)));
            constexpr u8 kMoves = FlashTimeline::kPlaying | FlashTimeline::kStepped | FlashTimeline::kJumpPending;
            // Moves on only if the frame neither stopped, stepped nor jumped. Otherwise current
            // already names the frame to run next, and adding one would skip it.
            if ((timeline->flags & kMoves) == FlashTimeline::kPlaying)
                timeline->current++;
        }
        // Clips inside a stopped timeline stand still too, unless its kChildrenAdvance is set.
        if (perStep && (runs || childrenAdvance))
            FlashTl_AdvanceChildren(timeline, count);
    }
}
