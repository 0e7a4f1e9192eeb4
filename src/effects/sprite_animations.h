// Sprite animations: layers of pictures that move, turn, grow and change their colour by keys.
//
//     EftSprAnim_Create(&player, pack, &textures);
//     EftSprAnim_Step(&player);          // once a frame
//     EftSprAnim_KeepTextures(player);   // the same
//     EftSprAnim_Draw(player, flags);    // in each view
//     EftSprAnim_Destroy(&player);
//
// What runs in a player lies in a pool that there is for the length of a battle.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"
#include "effects/textures.h"

struct EftSprKey {
    Vec4 offset;   // from the player's position, along his direction
    Vec4 rotation; // degrees
    Vec4 scale;    // of a square of 10 units
    u8 colour[4];
    i32 frame;
    u8 unused56[8];
};
static_assert(sizeof(EftSprKey) == 64);

struct EftSprLayer {
    // Of flags.
    static constexpr u32 kLoops = 1 << 0, kInFront = 1 << 1, kFacesCamera = 1 << 2, kFourfold = 1 << 3,
                         kHasSheet = 1 << 4, kAnyCell = 1 << 5, kSpins = 1 << 6, kBlinks = 1 << 7, kJitters = 1 << 8,
                         kJittersWide = 1 << 9, kJittersHigh = 1 << 10;

    u8 texture;
    u8 unused1;
    u8 drawLayer; // as in effects/primitives.h
    u8 rate;      // half of the frames that it goes on in each update
    u8 keyCount;
    u8 loopEnd, loopStart; // keys
    i8 loops;              // -1: for ever
    i16 length;
    i16 jitterPeriod;
    u8 sheet; // kind
    i8 on, off;
    i8 spread; // with a sheet: how long it shows a cell; else what blinking adds to the times at random
    u32 flags;
    Ref<const EftSprKey> keys; // set when a player is created
    i32 fade;                  // updates after its end
    i16 jitter[2];             // thousandths
};
static_assert(sizeof(EftSprLayer) == 32);

struct EftSprPack {
    static constexpr i32 kMostLayers = 16;

    u32 magic; // "V000"
    u8 layerCount;
    u8 repeats;
    u8 unused6[2];
    u32 keys; // in bytes from here, those of all layers in turn
    u8 unused12[20];
    EftSprLayer layers[];
};
static_assert(sizeof(EftSprPack) == 32);

struct EftSprLayerState {
    Ref<const EftSprLayer> layer;
    Real loopStart, end; // frames
    Real frame, elapsed; // the second never jumps back
    Real fadeLeft;
    Real light;
    i32 loopsLeft;
    i32 random[2]; // new ones in each update
    i32 isFinished;
    Vec4 angle; // of a spinning layer, in degrees
};

struct EftSprAnimSlot {
    EftSprLayerState layers[EftSprPack::kMostLayers];
    i32 isUsed;
};

struct EftSprAnim {
    Ref<const EftSprPack> pack;
    Ref<EftTexSet<32>> textures;
    Ref<EftSprAnimSlot> slot; // null when there was none: it shows nothing
    i32 layerCount;
    Vec4 position, direction;
    Vec4 colour; // times that of the keys
    Real scale;
};

void EftSprAnim_InitPool();
void EftSprAnim_TermPool();

void EftSprAnim_Create(EftSprAnim *player, EftSprPack *pack, EftTexSet<32> *textures);
void EftSprAnim_Destroy(EftSprAnim *player);
void EftSprAnim_Step(EftSprAnim *player);
i32 EftSprAnim_IsPlaying(const EftSprAnim &player);
void EftSprAnim_KeepTextures(const EftSprAnim &player);

// How all layers are drawn, whatever they say themselves; the later ones win.
enum EftSprDraw : i32 {
    kSprFacesCamera = 1 << 0,
    kSprAlongDirection = 1 << 1,
    kSprInFront = 1 << 2,
    kSprAtOwnDepth = 1 << 3,
    kSprOverAll = 1 << 4, // in front, and after everything else
};
void EftSprAnim_Draw(const EftSprAnim &player, i32 flags);
