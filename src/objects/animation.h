// Motion clips, and how a battle object plays them: a main layer, and a sub layer that can replace it in part.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"

struct BtlObj;

// A clip as the disc holds it. Tracks and event records lie behind it; their places count from the clip, in words.
struct BtlMotion {
    static constexpr i32 kTracks = 71;

    u8 unused0;
    u8 eventCount;
    u16 length; // frames
    u16 unused4;
    u16 tracks[kTracks]; // by node; 0 for none
};
static_assert(sizeof(BtlMotion) == 148);

struct BtlMotionEvent {
    // What happens at its frame. An event may have several of these.
    enum Kind : u64 {
        kOpensHit = 1 << 0,
        kClosesHit = 1 << 1,  // which is heard as a swing
        kFiresBlast = 1 << 2, // from the node that its argument names
        kStreaks = 1 << 3,
        kShowsPart2 = 1 << 5,
        kHidesPart2 = 1 << 6,
        kStrikes = 1 << 7,
        kStrikesLightly = 1 << 8,
        kBegins = 1 << 9, // a technique, a transformation or a charge; what follows are its next points
        kFires = 1 << 10,
        kCue1 = 1 << 12,
        kCue2 = 1 << 13,
        kCue3 = 1 << 14,
        kSpeaks = 1 << 15,
        kSounds =
            1 << 16, // four sounds of the technique; the second and third one also say from when to when it drains
        kDrainBegins = 1 << 17,
        kDrainEnds = 1 << 18,
        kFlashes = 1 << 24,
        kHides = 1 << 25,
        kShows = 1 << 26,
        kNoSpark = 1 << 27,
        kSphere = 1ull << 32, // the volume that hits; else a box
        kHurts = 1ull << 33,
        kSelectsNode = 1ull << 34,
        kSpeaksAgain = 1ull << 39,
        kVanishes = 1ull << 42,
        kShowsPart3 = 1ull << 43,
        kHidesPart3 = 1ull << 44,
        kVibrates = 1ull << 45,
        kShakesCamera = 1ull << 46,
        kMovesMouth = 1ull << 56, // three shapes
        kWidensEyes = 1ull << 59,
        kFreesFace = 1ull << 60,
    };

    u64 mask;
    u16 frame;
    u16 record; // of a hit's volume
    u32 argument;
} __attribute__((packed, aligned(4)));
static_assert(sizeof(BtlMotionEvent) == 16);

struct BtlAnimLayer {
    Ref<BtlMotion> clip; // null for none
    Real length;
    u16 motion;
    u16 keys[BtlMotion::kTracks]; // where the last sample was found
};

struct BtlObjAnim {
    static constexpr i32 kEvents = 8;

    i32 held;     // its owner drives it, not the object's own update
    i32 autoMode; // 1 once, 2 in a loop
    Real frame, previousFrame;
    Real step;
    Real fade, fadeStep; // from the pose before; 1 at its start
    Real subWeight;

    // The hit that is open.
    Vec3 hitCenter;
    u32 hitNodes;
    Vec3 hitSize;
    u8 hitWindowCount;
    i8 hitWindow; // -1 for none
    u8 activeCount;
    u32 hitIsSphere;
    i32 eventNode;
    Real hitScale;
    u64 activeMasks[kEvents];
    u32 activeArguments[kEvents];

    // Added to the pose: the body's turn, and the look of neck and head.
    Quat turn, neckLook, headLook;
    Real neckWeight, headWeight;
};

void BtlObjAnim_Init(BtlObj *object);
i32 BtlObjAnim_GetMode(const BtlObj *object);

// The clip of a motion, unpacked into a buffer of BtlCharWork::kClipSize; null for none. The model's own clips stay
// where they are and give the size 1.
BtlMotion *BtlObjAnim_Load(const BtlObj *object, u8 *buffer, i32 motion, i32 *size);

// The main layer (sub 0) or the sub layer (1); `restart` begins at the first frame. Returns the clip.
BtlMotion *BtlObjAnim_Play(BtlObj *object, i32 sub, i32 motion, i32 restart);

// Another object's motion: fitted to this body from the donor's (mode 0), or from the reference skeleton.
BtlMotion *BtlObjAnim_PlayFrom(BtlObj *object, const BtlObj *donor, i32 motion, i32 mode);
void BtlObjAnim_PromoteLayer(BtlObj *object);

// Play a motion, or one of the model's own, without its owner's care: 1 once, 2 again and again.
void BtlObjAnim_PlayAuto(BtlObj *object, i32 motion, i32 mode);
void BtlObjAnim_PlayModel(BtlObj *object, i32 clip, i32 mode);

void BtlObjAnim_Step(BtlObj *object);
void BtlObjAnim_StartBlend(BtlObj *object, Real seconds);
void BtlObjAnim_SamplePose(BtlObj *object);

// Edit a clip that was unpacked.
void BtlObjAnim_ZeroRootAxes(BtlMotion *clip, i32 x, i32 y, i32 z);
void BtlObjAnim_RebaseRoot(BtlMotion *clip);
void BtlObjAnim_ClearNodeRot(BtlMotion *clip, i32 node);

// Finds the events of this frame, and the hit that is open.
void BtlObjAnim_UpdateEvents(BtlObj *object);
i32 BtlObjAnim_TestEvent(const BtlObj *object, u64 mask);
u32 BtlObjAnim_GetEventArg(const BtlObj *object, u64 mask);
i32 BtlObjAnim_MaskToNode(u32 bits);

// Of the events that share a bit with the mask; "next" ones are still to come. Frames are -1 for none.
enum BtlEventQuery : i32 {
    kEventFirstFrame,
    kEventNextFrame,
    kEventLastFrame,
    kEventCount,
    kEventsToCome,
    kEventsPassed,
    kEventFirstArgument,
    kEventNextArgument,
    kEventLastArgument,
};
i32 BtlObjAnim_QueryEvent(const BtlObj *object, u64 mask, i32 layer, i32 query); // layer 0 or 1, the sub layer

// Draws an object once in the pose of an emote, 1 to 27.
void BtlObjEmote_Draw(BtlObj *object, void (*draw)(BtlObj *), i32 emote, Real time);
