// The largest part of a stage's file: its model, what fighters and shots run into, and what breaks.
//
// In the file, addresses are numbers of words from the record's start. They are replaced once, when it is loaded.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"

struct ColMesh;
struct StgInfo;
struct TexSet;

struct StgTextureAnimation {
    static constexpr u16 kLoops = 1; // else it goes back and forth
    static constexpr u16 kSteps = 4; // in this frame

    u16 flags;
    u16 count;
    Ref<i32> textures;
    Real elapsed, period; // in 7.5 frames
};
static_assert(sizeof(StgTextureAnimation) == 16);

// A strip of the model that one packet draws.
struct StgChunk {
    u16 mark; // its place among the marks
    u8 unused2;
    u8 isExtra; // layers that draw their chunks in several ways leave it out
    u8 alpha;   // of debris
    u8 unused5[3];
    Ref<u8> packet;
    Ref<Mtx> matrix; // of debris
};
static_assert(sizeof(StgChunk) == 16);

// Chunks with the same texture.
struct StgGroup {
    static constexpr u16 kTexture = 0xFF, kBackwards = 0x8000; // in `current`

    u16 texture;
    u16 count;
    Ref<StgChunk> chunks;
    Ref<StgTextureAnimation> animation; // one of the stage's
    u16 current;                        // the texture that it shows now
    u16 unused14;
};
static_assert(sizeof(StgGroup) == 16);

struct StgLayer {
    enum Kind : i32 {
        kBackground,
        kSolid,
        kCutOut, // and with textures that change
        kTranslucentWithDepth,
        kTranslucent,
        kTranslucentLast,
        kDebris,
    };

    u16 unused0;
    u16 count;
    Ref<StgGroup> groups;
};
static_assert(sizeof(StgLayer) == 8);

struct StgKey {
    Vec3 position;
    i32 frame;
    Vec3 degrees;
    u32 unused28;
};
static_assert(sizeof(StgKey) == 32);

// Where a part that moves is.
struct StgNode {
    Mtx placing;
    i32 keyCount;
    Ref<StgKey> keys;
    i32 end;  // frame
    i32 body; // of debris
};
static_assert(sizeof(StgNode) == 80);

struct StgPart {
    static constexpr u8 kShown = 1;

    u16 count;
    u8 flags;
    u8 unused3;
    Ref<Ref<StgChunk>> chunks;
    Ref<StgNode> node;
    Real radius;
    Vec3 center;
    u32 unused28;
};
static_assert(sizeof(StgPart) == 32);

struct StgPartSet {
    i32 count;
    Ref<StgPart> parts;
};
static_assert(sizeof(StgPartSet) == 8);

// What a breakable object is made of for collisions, before or after it broke.
struct StgObjMesh {
    i32 isBroken;
    i32 object;
    Ref<ColMesh> mesh;
    u32 unused12;
};
static_assert(sizeof(StgObjMesh) == 16);

// A column of the stage's space.
struct StgZone {
    i32 isVisited; // by a trace
    Ref<ColMesh> mesh;
    i32 neighbourCount;
    Ref<i32> neighbours;
    Ref<u8> unused16;
    i32 objectMeshCount;
    Ref<StgObjMesh> objectMeshes;
    u32 unused28;
    Vec4 center, half; // only x and z count
};
static_assert(sizeof(StgZone) == 64);

struct StgObjState {
    static constexpr i32 kBroken = 1, kFalling = 2;

    struct Look {
        Ref<StgPart> whole, broken;
    };

    i32 state;
    u32 unused4;
    i32 health;
    Look looks[3];
    i32 pieceCount;
    Ref<Ref<StgPart>> pieces;
    i32 fallDuration; // in frames
    i32 fallTime;
    u32 flags; // StgObjDef
    i32 parent;
    u32 unused60;
    Vec4 motion; // of what broke it
};
static_assert(sizeof(StgObjState) == 80);

// A cube of the model. Each level is half as large as the one above.
struct StgCell {
    static constexpr u32 kLevel = 0x1F;

    Ref<u8> unused0;
    Ref<StgCell> children[8];
    i32 visibility;
    Vec3 center;
    u32 level;
    i32 count;
    Ref<Ref<StgPart>> parts;
};
static_assert(sizeof(StgCell) == 64);

struct StgLimits {
    Real radius;
    Real top, bottom;
};

struct BtlStageRecord {
    static constexpr u32 kInactive = 1; // a menu hides the stage

    u32 unused0;
    Ref<StgInfo> info;
    u32 flags;
    u32 unused12;
    i32 animationCount;
    Ref<StgTextureAnimation> animations;
    i32 layerCount;
    Ref<StgLayer> layers;
    i32 partSetCount;
    Ref<StgPartSet> partSets; // the first one is drawn always
    i32 markCount;
    Ref<u8> marks; // of the chunks that a view sees
    i32 nodeCount;
    Ref<StgNode> nodes;
    i32 zoneCount;
    Ref<StgZone> zones;
    Ref<StgLimits> limits;
    i32 objectCount;
    Ref<StgObjState> objects;
    Real cellSize;
    Ref<StgCell> cells;
    u32 textureOffset; // in words
    Ref<TexSet> textures;
    Ref<u8> base;
};
static_assert(sizeof(BtlStageRecord) == 96);

extern Ref<BtlStageRecord> gBtlStage;
