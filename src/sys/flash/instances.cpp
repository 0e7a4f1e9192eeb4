// Shapes and clips: taken from their pool and list, placed in depth slots, given back.
#include "sys/flash/timeline.h"

#include "sys/heap.h"

#include <cstring>

namespace {

// A null part leaves the old value, which lets a move change the matrix and keep the colour, or
// the reverse.
void setPlacement(FlashMatrix *matrix, FlashCxform *colour, const FlashMatrix *newMatrix, const FlashCxform *newColour)
{
    if (newMatrix)
        *matrix = *newMatrix;
    if (newColour)
        *colour = *newColour;
}

// All zeros would not be neutral: the matrix would collapse every corner into one point and the
// colour would lead to alpha 0, which FlashDraw_Quad skips.
void clearDrawState(FlashDrawState *draw)
{
    *draw = {};
    draw->alpha = 1.0_r;
    Flash_MtxIdentity(&draw->matrix);
    Flash_CxformIdentity(&draw->colour);
}

void clearCallbacks(FlashClip *clip)
{
    clip->preDraw = nullptr;
    clip->postDraw = nullptr;
    clip->preDrawArgument = nullptr;
    clip->postDrawArgument = nullptr;
}

} // namespace

// The shape goes back to its pool, but the clip is only detached: it keeps its name and timeline,
// and FlashClip_Start can take it up again where it was.
void FlashSlot_Clear(FlashDepthSlot *slot)
{
    if (slot->shape)
        FlashShape_Free(slot->shape);
    if (slot->clip)
        slot->clip->state &= ~FlashClip::kPlaced;
    *slot = {};
}

void FlashSlot_SetShape(FlashDepthSlot *slot, i16 index, const FlashMatrix *matrix, const FlashCxform *colour,
                        FlashPlayer *player)
{
    // Freed first, so that the old shape's place can serve the new one even when the pool is full.
    if (slot->shape)
        FlashShape_Free(slot->shape);
    slot->shape = FlashShape_Create(player->shapes, index, matrix, colour);
}

void FlashSlot_SetClip(FlashDepthSlot *slot, i16 definition, const char *name, const FlashMatrix *matrix,
                       const FlashCxform *colour, FlashPlayer *player)
{
    // The reset comes before the start, since it makes this instance free again. If the definition
    // is the same, FlashClip_Start may pick it once more, now from its first frame.
    if (slot->clip)
        FlashClip_Reset(slot->clip);
    slot->clip = FlashClip_Start(player->clips, definition, name, matrix, colour);
}

// A slot can hold a shape and a clip at once, and both are moved.
void FlashSlot_Move(FlashDepthSlot *slot, const FlashMatrix *matrix, const FlashCxform *colour)
{
    if (FlashShape *shape = slot->shape)
        setPlacement(&shape->matrix, &shape->colour, matrix, colour);
    if (FlashClip *clip = slot->clip)
        setPlacement(&clip->draw.matrix, &clip->draw.colour, matrix, colour);
}

void FlashShapePool_Init(FlashShapePool *pool, u32 capacity)
{
    pool->capacity = capacity;
    pool->shapes = Heap_New<FlashShape>(capacity);
}

void FlashShapePool_Term(FlashShapePool *pool)
{
    Heap_Free(pool->shapes);
    *pool = {};
}

// Slots that point into the pool are not told. Flash_Reset therefore rewinds the timelines first,
// which empties their slots.
void FlashShapePool_Clear(FlashShapePool *pool)
{
    for (u32 i = 0; i < pool->capacity; i++)
        pool->shapes[i] = {};
}

// Takes the first unused shape, or gives null when none is left, and the slot then stays without a
// shape. Identity is set before the placement because either argument may be null.
FlashShape *FlashShape_Create(FlashShapePool *pool, i16 index, const FlashMatrix *matrix, const FlashCxform *colour)
{
    for (u32 i = 0; i < pool->capacity; i++) {
        FlashShape *shape = pool->shapes + i;
        if (shape->inUse)
            continue;
        shape->inUse = 1;
        shape->index = index;
        Flash_MtxIdentity(&shape->matrix);
        Flash_CxformIdentity(&shape->colour);
        setPlacement(&shape->matrix, &shape->colour, matrix, colour);
        return shape;
    }
    return nullptr;
}

// Zeroing also clears inUse, which is all that returns the shape to the pool.
void FlashShape_Free(FlashShape *shape)
{
    *shape = {};
}

// Each entry of the clip table makes one instance, so a definition can be on screen as many times
// as the table lists it. The list must come in zeroed, as depthCount is only added to and clips
// stays as it is when the table is empty.
void FlashClipList_Init(FlashClipList *list, FlashPlayer *player)
{
    const u8 *records = player->records;
    list->count = Flash_GetRecordCount(records, kFlashClipTable);
    if (list->count == 0)
        return;
    list->clips = Heap_New<FlashClip>(static_cast<u32>(list->count));
    for (i32 i = 0; i < list->count; i++) {
        const u8 *entry = Flash_GetRecord(records, kFlashClipTable, i);
        // The definition's index stands behind the sub-record's header.
        u32 position = sizeof(FlashRecordHeader);
        FlashClip *clip = list->clips + i;
        clip->definition = static_cast<i16>(Flash_ReadU16(entry, &position));
        clip->index = static_cast<i16>(i);
        clearDrawState(&clip->draw);
        // A definition beyond the file's clips gets the empty record, and so a timeline without
        // depths or frames.
        FlashTl_Init(&clip->timeline, Flash_GetRecord(records, kFlashClips, clip->definition), player);
        list->depthCount += clip->timeline.depthCount;
    }
}

// The slots of each timeline are freed before the array that holds the timelines.
void FlashClipList_Term(FlashClipList *list)
{
    for (i32 i = 0; i < list->count; i++)
        FlashTl_Term(&list->clips[i].timeline);
    if (list->clips)
        Heap_Free(list->clips);
    *list = {};
}

void FlashClipList_Reset(FlashClipList *list)
{
    for (i32 i = 0; i < list->count; i++)
        FlashClip_Reset(list->clips + i);
}

// Detached instances count as free, whether or not they have been reset.
FlashClip *FlashClipList_FindFree(FlashClipList *list, i16 definition)
{
    for (i32 i = 0; i < list->count; i++) {
        FlashClip *clip = list->clips + i;
        if (!(clip->state & FlashClip::kPlaced) && clip->definition == definition)
            return clip;
    }
    return nullptr;
}

// Detached clips keep their names and are found as well. Among equal names the first in table
// order wins.
FlashClip *FlashClipList_FindByName(FlashClipList *list, const char *name)
{
    for (i32 i = 0; i < list->count; i++) {
        if (std::strcmp(list->clips[i].name, name) == 0)
            return list->clips + i;
    }
    return nullptr;
}

// An instance that was detached and is placed again carries on from where it was, so its timeline is kept.
FlashClip *FlashClip_Start(FlashClipList *list, i16 definition, const char *name, const FlashMatrix *matrix,
                           const FlashCxform *colour)
{
    FlashClip *clip = FlashClipList_FindFree(list, definition);
    if (!clip)
        return nullptr;
    // A longer name is cut. The last byte is not written here; FlashClip_Reset sets it to zero.
    std::strncpy(clip->name, name, sizeof clip->name - 1);
    clip->state |= FlashClip::kPlaced | FlashClip::kVisible;
    clearDrawState(&clip->draw);
    setPlacement(&clip->draw.matrix, &clip->draw.colour, matrix, colour);
    clearCallbacks(clip);

    FlashTimeline *timeline = &clip->timeline;
    timeline->flags |= FlashTimeline::kPlaying;
    // With resume 12 the next FlashTl_Advance replays frames 0 to 11 and then runs 12. Clearing
    // resume makes this happen once, and makes the replay start at 0.
    if (timeline->resume != 0) {
        timeline->current = static_cast<u32>(timeline->resume);
        timeline->flags |= FlashTimeline::kJumpPending;
        timeline->resume = 0;
    }
    return clip;
}

// State 0 makes the instance free for FlashClip_Start. The rewind returns its shapes to the pool,
// detaches the clips inside it and leaves the timeline stopped.
void FlashClip_Reset(FlashClip *clip)
{
    std::memset(clip->name, 0, sizeof clip->name);
    clip->state = 0;
    clearDrawState(&clip->draw);
    clearCallbacks(clip);
    FlashTl_Rewind(&clip->timeline);
}
