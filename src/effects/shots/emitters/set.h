// Emitter sets: how the disc describes the look of an effect.
//
// A set is an entry of an effect pack. It has parts, one for each kind of emitter that it uses, and each part has
// records: one emitter each, with the moment and the place at which it starts. Textures, definitions and colours follow
// in the pack's next entries.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"
#include "effects/textures.h"

struct BtlTask;
struct EftShotSlot;

constexpr i32 kEmitRecords = 40, kEmitTextureSets = 32;

enum EftEmitType : i32 {
    kEmitRay,
    kEmitLightRays = 2,
    kEmitParticles = 5,
    kEmitQuads = 9,
    kEmitRings,
    kEmitLightning = 12,
    kEmitSprites = 14,
    kEmitLinks,
    kEmitBillboards,
    kEmitRibbons,
    kEmitChains,
    kEmitTypes,
};

// When a record starts.
enum EftEmitPhase : u8 { kAtStart, kAtFire, kAtEnd, kAtCue1, kAtCue2, kAtCue3, kAtMarked };

// A value that goes from start over middle to end.
struct EftEmitCurve {
    Real start, middle, end;
    Real seconds;
    Real middleAt; // as a fraction of the time
};

struct EftEmitSet {
    // Of flags.
    static constexpr u8 kMoves = 1 << 0, kHasSpeed = 1 << 2;

    u32 types; // a bit for each type of its parts
    u8 parts, records;
    u8 aimKind;
    u8 unused7;
    EftEmitCurve width; // without a time it grows by widthChange; an end above 0 limits it
    Real widthChange;   // each frame
    u8 endFrames;       // that the effect lives on
    u8 flags;
    u8 movement; // of technique shots
    u8 unused35[2];
    u8 aim;            // of technique shots
    u8 techniqueFlags; // the same
    u8 ownPhases;      // a bit for each phase whose records the effect's owner starts by rules of his own
    Real holdDistance; // of technique shots
    EftEmitCurve speedCurve;
};
static_assert(sizeof(EftEmitSet) == 64);

struct EftEmitPart {
    u8 type, records, textureSets;
    u8 unused3[29];
};
static_assert(sizeof(EftEmitPart) == 32);

struct EftEmitRec {
    // Of flags.
    static constexpr u8 kStays = 1 << 1, kFixedPlace = 1 << 3, kSwitch = 1 << 5, kAtNode = 1 << 6, kTurns = 1 << 7;
    // Of conditions.
    static constexpr u8 kAsksOpponent = 1 << 0, kLimitsNodes = 1 << 1, kHasOtherNode = 1 << 2, kOption = 1 << 3,
                        kOpponentHasFlag = 1 << 4;
    // Of node.
    static constexpr u8 kRidesOnShot = 5, kOnOpponent = 6;

    u8 flags;
    u8 textureSet; // of its part
    u8 texture;
    u8 count;
    u8 variant;
    u8 delay, hold, fade; // frames
    u8 startPhase;        // EftEmitPhase
    u8 stopPhase;         // one more than that, or 0 for none
    u8 node;
    u8 direction; // 0 the effect's, 1 against it, 2 and 3 across, 4 up, 5 down
    Real spread;
    Real offset, offset2; // along the direction
    Real life;
    EftEmitCurve size; // without a time it changes by sizeChange
    Real sizeChange;   // each frame
    u8 conditions;
    u8 otherNodeWhen; // bit of the events
    u8 otherNode;
    u8 scaleOf; // 0 the effect, 1 the fighter, 2 his opponent
    u8 unused56[8];
};
static_assert(sizeof(EftEmitRec) == 64);

// A set that is ready for use. Effects that look alike share one.
struct EftEmitBind {
    struct Part {
        Ref<const EftEmitPart> part; // null for a type that the set lacks
        Ref<const EftEmitRec> records;
        u8 firstRecord; // of the set
        u8 firstPair;
        u8 firstTextureSet; // of those of its size
        u8 unused11;
    };

    Ref<const EftEmitSet> set;
    Part parts[kEmitTypes];
    Ref<u8> definitions[kEmitRecords]; // rays have none; null for a record whose data the pack lacks
    Ref<u8> colours[kEmitRecords];     // the same
    Ref<EftTexSet<32>> textures32;
    Ref<EftTexSet<16>> textures16;
    Ref<EftTexSet<8>> textures8;
    Ref<EftTexSet<4>> textures4;
    i32 textureSets[4];
    Ref<EftShotSlot> owner; // null for effects that are no shots
};

// One running effect.
struct EftEmitState {
    struct Value {
        Real value;
        Real frame;
    };

    // Of flags.
    static constexpr u8 kRunning = 1 << 1, kStopped = 1 << 2, kUsesOtherNode = 1 << 5, kStartsNext = 1 << 6,
                        kRestartsNext = 1 << 7;

    Ref<BtlTask> emitters[2][kEmitRecords]; // the second where a node is a pair
    u8 flags[kEmitRecords];
    Real sizes[kEmitRecords];
    Real sizeFrames[kEmitRecords];
    Value width, speedCurve;
};

enum EftEmitSource : i32 { kEmitFromPack, kEmitFromCommonPack };

// Binds entry `entry` of a pack and loads its textures from the current arena. A damaged or missing set is replaced by
// one without parts.
void EftEmit_LoadSet(EftShotSlot *owner, EftEmitBind *bind, const void *pack, EftEmitSource source, i32 entry);
void EftEmit_FreeSet(EftEmitBind *bind);
void EftEmit_BeginFrame(EftEmitBind *bind); // the textures will be reserved anew

// The state must be zero.
void EftEmit_InitState(const EftEmitBind *bind, EftEmitState *state);

const EftEmitRec *EftEmit_GetRecord(const EftEmitBind *bind, i32 type, i32 record); // of that part

// Calls visit(type, record) for every record of the set.
template <class Visit>
void EftEmit_ForEach(const EftEmitBind *bind, Visit visit)
{
    for (i32 type = 0; type < kEmitTypes; type++)
        for (i32 i = 0; bind->parts[type].part && i < bind->parts[type].part->records; i++)
            visit(type, i);
}
