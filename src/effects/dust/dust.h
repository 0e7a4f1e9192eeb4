// Ground dust: clouds of small pieces. Some kinds end with their last piece; the trails of fighters go on.
#pragma once

#include "core/math/types.h"
#include "sys/containers/list.h"

struct DustPieceStart {
    static constexpr u32 kFollows = 1 << 0; // the fighter, until its trail lets it go
    static constexpr u32 kTurns = 1 << 1;   // always away behind him
    static constexpr u32 kUpright = 1 << 2; // a curtain along its direction, else a puff

    Vec4 position{}, direction{};
    Real speed = 0.0_r;
    i32 picksSpeed = 0; // a random part of the range is added, and the sum grows with the dust's scale
    Real speedRange = 0.0_r;
    Real drag = 1.0_r;
    Real lift = 0.0_r;
    Real width = 1.0_r, height = 1.0_r;
    Real widthGrowth = 0.0_r, heightGrowth = 0.0_r;
    Real growthDrag = 1.0_r;
    Real unit = 10.0_r; // of width and height: units of the world for curtains, sixteenths for half of a puff
    Real angle = 0.0_r;
    Real spin = 0.0_r; // degrees a frame, either way round
    i32 life = 0, fade = 0;
    u32 flags = 0;
};

struct DustPiece : ListNode {
    DustPieceStart now;
    Vec4 velocity;
    Vec4 followed; // where the fighter is
    i32 lifeLeft, fadeLeft;
};
static_assert(sizeof(DustPiece) <= 192);

struct DustColours {
    Vec4 start, end;
};

enum DustKind : i32 { kDustPuff, kDustSlide, kDustDash, kDustBurst, kDustLanding, kDustImpact };

struct DustReq {
    DustKind kind;
    i32 actor;
    Vec4 position;
    Real scale;
    Real brightness;
};

struct Dust {
    // Of flags, besides kEftAlive.
    static constexpr u32 kEmits = 1 << 1, kStops = 1 << 2, kLetsGo = 1 << 3;

    u32 flags;
    DustReq request;
    DustColours colours;
    Vec4 actorPosition, backward;
    Vec4 movement; // in the frame before
    i32 emitFrame;
    u64 puffTexture, curtainTexture;
    List pieces;
};

// How pieces of broken stage objects look; the stage's file can change it.
struct DustDebris {
    DustColours colours;
    Real speed, speedRange;
    Real unit;
    Real near, far;
};
const DustDebris &Dust_GetDebris();

// Does nothing when the kind's pieces are all in use.
void Dust_Add(Dust *dust, const DustPieceStart &start);

// The first pieces of each kind.
void Dust_BeginPuff(Dust *dust);
void Dust_BeginSlide(Dust *dust);
void Dust_BeginDash(Dust *dust);
void Dust_BeginBurst(Dust *dust);
void Dust_BeginLanding(Dust *dust);
void Dust_BeginImpact(Dust *dust);

// In each frame.
void Dust_UpdateActor(Dust *dust);
void Dust_UpdateTrail(Dust *dust);
void Dust_StepPieces(Dust *dust, List *free);

void Dust_Draw(const Dust &dust);
