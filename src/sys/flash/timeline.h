// The moving parts of a running animation: timelines, and the shapes and clips that stand in their depth slots.
//
// A player takes all its memory at creation; shapes and clip instances come from its pool and its list.
#pragma once

#include "sys/flash/clip.h"
#include "sys/flash/format.h"
#include "sys/flash/player.h"

struct FlashShape {
    i16 inUse;
    i16 index;
    FlashMatrix matrix;
    FlashCxform colour;
};
static_assert(sizeof(FlashShape) == 64);

struct FlashShapePool {
    Ref<FlashShape> shapes;
    u32 capacity;
    i32 textureCount; // that the player has for them
};

struct FlashDepthSlot {
    Ref<FlashShape> shape;
    Ref<FlashClip> clip;
};

struct FlashTimeline {
    static constexpr u8 kPlaying = 0x01;
    static constexpr u8 kStepped = 0x02; // set by the next-frame and previous-frame actions: steps stay on the frame
    static constexpr u8 kJumpPending = 0x04;
    static constexpr u8 kReplaying = 0x08;
    static constexpr u8 kKeepPosition = 0x10; // the pending jump replays from the resume frame, not from the start

    Ref<FlashPlayer> owner;
    Ref<FlashDepthSlot> slots;
    Ref<const u8> frames;
    u32 current;
    i32 resume;
    u8 flags;
    u16 depthCount;
};
static_assert(sizeof(FlashTimeline) == 24);

struct FlashDrawState {
    enum Override : u32 {
        kTexture = 0x1,
        kOffset = 0x2,
        kUv = 0x4,
        kAlpha = 0x8,
        kScale = 0x10,
        kBrightness = 0x20,
        kFlipU = 0x40,
        kFlipV = 0x80,
        kRepeat = 0x100,
        kIgnorePlayerOffset = 0x200,
        kAdditive = 0x400,
        kSubtractive = 0x800,
        kMasked = 0x1000,
        kMaskSource = 0x2000,
    };

    u32 overrides;
    Real offsetX, offsetY;
    Real alpha;
    Real scaleX, scaleY;
    Real brightness;
    i32 uv[4];
    i32 textureRecord;
    FlashMatrix matrix;
    FlashCxform colour;
};
static_assert(sizeof(FlashDrawState) == 108);

struct FlashClip {
    static constexpr u32 kPlaced = 0x01;
    static constexpr u32 kVisible = 0x02;
    static constexpr u32 kChildrenAdvance = 0x08; // also while its own timeline is stopped
    static constexpr u32 kChildrenHidden = 0x10;

    char name[kFlashNameSize];
    i16 definition;
    i16 index;
    u32 state;
    FlashDrawState draw;
    Ref<FlashCallback> preDraw;
    Ref<FlashCallback> postDraw;
    Ref<void> preDrawArgument;
    Ref<void> postDrawArgument;
    Ref<FlashDrawOver> drawOver;
    Ref<void> drawOverArgument;
    FlashTimeline timeline;
};
static_assert(sizeof(FlashClip) == 228);

struct FlashClipList {
    Ref<FlashClip> clips;
    i32 count;
    i32 depthCount;
};

void FlashTl_Init(FlashTimeline *timeline, const u8 *record, FlashPlayer *owner);
void FlashTl_Term(FlashTimeline *timeline);
void FlashTl_Rewind(FlashTimeline *timeline);
i32 FlashTl_GotoLabel(FlashTimeline *timeline, const char *label, i32 fromStart);
void FlashTl_StepFrames(FlashTimeline *timeline, i32 count);

// perStep: the clips in its slots advance with every step; they do so while it is stopped, too, if childrenAdvance.
void FlashTl_Advance(FlashTimeline *timeline, i32 count, bool perStep, bool childrenAdvance);
void FlashTl_AdvanceChildren(FlashTimeline *timeline, i32 count);

void FlashSlot_Clear(FlashDepthSlot *slot);
void FlashSlot_SetShape(FlashDepthSlot *slot, i16 index, const FlashMatrix *matrix, const FlashCxform *colour,
                        FlashPlayer *player);
void FlashSlot_SetClip(FlashDepthSlot *slot, i16 definition, const char *name, const FlashMatrix *matrix,
                       const FlashCxform *colour, FlashPlayer *player);
void FlashSlot_Move(FlashDepthSlot *slot, const FlashMatrix *matrix, const FlashCxform *colour);

void FlashShapePool_Init(FlashShapePool *pool, u32 capacity);
void FlashShapePool_Term(FlashShapePool *pool);
void FlashShapePool_Clear(FlashShapePool *pool);
FlashShape *FlashShape_Create(FlashShapePool *pool, i16 index, const FlashMatrix *matrix, const FlashCxform *colour);
void FlashShape_Free(FlashShape *shape);

void FlashClipList_Init(FlashClipList *list, FlashPlayer *player);
void FlashClipList_Term(FlashClipList *list);
void FlashClipList_Reset(FlashClipList *list);
FlashClip *FlashClipList_FindFree(FlashClipList *list, i16 definition);
FlashClip *FlashClipList_FindByName(FlashClipList *list, const char *name);

// A free instance of the definition, placed and playing; none when all are taken.
FlashClip *FlashClip_Start(FlashClipList *list, i16 definition, const char *name, const FlashMatrix *matrix,
                           const FlashCxform *colour);
void FlashClip_Reset(FlashClip *clip);
