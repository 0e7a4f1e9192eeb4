// The running burst, for the files of this folder.
//
// Everything lies around a point of a world of its own, which the burst's camera films.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"
#include "sys/gfx/texture_set.h"

struct BurstModel;
struct CamAnim;

constexpr Real kBurstPi = Real::fromBits(0x40490FDB); // the nearest float, unlike kPi

// Where textures lie in GS memory while they are drawn.
constexpr i32 kBurstImage = 0x2D00, kBurstClut = 0x2A00;

enum BurstImage : i32 {
    kImageFlash,
    kImageRing,
    kImageStreak = 3,
    kImageGlow,
    kImageSpark,
    kImageOverlay,
    kBurstImages
};

enum BurstKind : i32 { kBurstRing, kBurstFlash, kBurstStreak, kBurstSpark, kBurstDebris, kBurstGlow };

struct BurstPiece {
    Vec4 position, velocity;
    Vec4 turns; // about y, again about y, about z
    Real spin;  // of the first one
    BurstKind kind;
    i32 life, lifetime; // frames; a piece without life is free
    Real size, sizeRange;
    i32 alpha;
    i32 isDim; // streaks: not added to the picture
    i32 isSeen;
};

struct EftBurst {
    static constexpr i32 kFrames = 150;

    i32 frame;
    Real radius; // within which the model glows
    Real wobble;
    i32 wobbleAngle; // degrees
    i32 glowDelay, soundDelay;
    Ref<const TexRecord> texture; // the last one that was sent
    BurstPiece pieces[350];
};

// What the transition file holds, and what the battle's loader asks for.
struct EftBurstRes {
    Ref<TexSet> textures;
    Ref<CamAnim> camera;
    Ref<BurstModel> model;
    i32 isRequested, hasEnded;
};

extern EftBurstRes gEftBurstRes;
extern Ref<EftBurst> gEftBurst; // null while there is none

void EftBurst_SpawnPieces();
void EftBurst_UpdatePieces();
void EftBurst_DrawPieces();
