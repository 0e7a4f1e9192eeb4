// Emitters: the kinds of effects that emitter sets are made of. All are started with one record and handled alike.
//
// Handles may be old: calls with one whose emitter has ended do nothing.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"

struct BtlTask;

// What a kind has no use for, it leaves out.
struct EftEmitterReq {
    Vec4 position, direction;
    Vec4 end; // of links and ribbons
    i32 actor;
    i32 effectClass; // for BtlScene_IsEffectStopped and _IsEffectHidden
    i32 texture, palette;
    i32 delay, hold, fade; // frames: before it starts; after a stop, until it fades; of the fade
    i32 inFront;           // never hidden by the scene; of some kinds only in the actor's own view
    i32 staysAtOrigin;     // each particle where it began, although the emitter moves
    i32 count;             // ribbons: their most nodes, if above 2; chains: the nodes of a strand
    i32 view;              // of animated sprites: how they face the camera
    Real life;             // seconds; 0 or less: until it is stopped
    Real size;
    Ref<void> textures; // EftTexSet<16>; <4> of light rays, <8> of quads, <32> of animated sprites
    Ref<u8> definition; // of the kind, out of an effect pack
    Ref<u8> colours;    // keys; null for light rays and animated sprites
};

// Null when too many of the kind run.
BtlTask *EftPtcl_Create(const EftEmitterReq *request);     // keyframed particles
BtlTask *EftQuad_Create(const EftEmitterReq *request);     // keyframed quads
BtlTask *EftRing_Create(const EftEmitterReq *request);     // particles in rings
BtlTask *EftZap_Create(const EftEmitterReq *request);      // lightning lines
BtlTask *EftAnimPart_Create(const EftEmitterReq *request); // animated sprites
BtlTask *EftLink_Create(const EftEmitterReq *request);     // linked particles between two points
BtlTask *EftBill_Create(const EftEmitterReq *request);     // billboards
BtlTask *EftRibbon_Create(const EftEmitterReq *request);   // ribbons
BtlTask *EftChain_Create(const EftEmitterReq *request);    // strands
BtlTask *EftRays_Create(const EftEmitterReq *request);     // light rays

i32 EftEmitter_IsAlive(const BtlTask *emitter);
void EftEmitter_Stop(BtlTask *emitter); // it holds and fades as its request says
void EftEmitter_Kill(BtlTask *emitter);
void EftEmitter_SetPos(BtlTask *emitter, const Vec4 *position);
void EftEmitter_SetEnd(BtlTask *emitter, const Vec4 *end);
void EftEmitter_SetDir(BtlTask *emitter, const Vec4 *direction);
void EftEmitter_SetSize(BtlTask *emitter, Real size);
void EftEmitter_SetHold(BtlTask *emitter, i32 frames);
void EftEmitter_Warp(BtlTask *emitter); // takes what it has emitted along to where it is now
