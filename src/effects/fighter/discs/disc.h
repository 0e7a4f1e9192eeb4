// One disc, as its files in this folder share it.
#pragma once

#include "effects/fighter/discs.h"
#include "effects/ki_request.h"
#include "effects/kind.h"
#include "effects/mesh.h"

struct DiscLook {
    EftTexSet<32> textures;
    EftMesh mesh;
};

struct DiscMgr {
    DiscLook thrown, flying; // by how a disc begins
    Ref<BtlTaskList> discs;
};

struct Disc {
    // Of flags, besides kEftAlive.
    static constexpr u32 kHeld = 1 << 1, kFlies = 1 << 2, kHasFlown = 1 << 3;
    static constexpr u32 kDropped = 1 << 4; // its owner won't throw it any more
    static constexpr u32 kCut = 1 << 5;     // its emitters stop at once
    static constexpr u32 kDies = 1 << 6;

    DiscReq request; // from its start on with the present values
    EftKiReq attack; // of a ki blast
    u32 flags;
    Ref<EftTexSet<32>> textures;
    EftMesh mesh;
    EftEmitState emitters; // of a technique's piece
    Vec4 hitPosition, previousHitPosition;
    Real alpha;
    Real scale; // 0 to 1, while it grows
    Real bodyScale;
    Real spinSpeed, spinX, spinY, bank, spinPhase;
    Real age, growFrames;
    Real flown, flightFrames;
    Real fade, fadeFrames;
    Real spinUp, spinUpFrames;
};
static_assert(sizeof(Disc) <= 1216);

extern Ref<DiscMgr> gEftDisc; // null outside battles
extern const BtlTaskClass gEftDiscClass;

constexpr Real kDiscAlpha = 127.0_r; // of 128

i32 EftDisc_IsPiece(const Disc *disc);    // of a technique
i32 EftDisc_StartsHeld(const Disc *disc); // at a hand; the others start in flight

void EftDisc_Launch(Disc *disc);
void EftDisc_Step(Disc *disc); // a frame's growth or flight
