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

// Keyframed particles.
BtlTask *EftPtcl_Create(const EftEmitterReq *request);
i32 EftPtcl_IsAlive(const BtlTask *emitter);
void EftPtcl_Stop(BtlTask *emitter);
void EftPtcl_Kill(BtlTask *emitter);
void EftPtcl_SetPos(BtlTask *emitter, const Vec4 *position);
void EftPtcl_Warp(BtlTask *emitter, const Vec4 *position); // with its particles
void EftPtcl_SetSize(BtlTask *emitter, Real size);
void EftPtcl_SetDir(BtlTask *emitter, const Vec4 *direction);
void EftPtcl_SetStopDelay(BtlTask *emitter, i32 frames);

// Keyframed quads.
BtlTask *EftQuad_Create(const EftEmitterReq *request);
i32 EftQuad_IsAlive(const BtlTask *emitter);
void EftQuad_Stop(BtlTask *emitter);
void EftQuad_Kill(BtlTask *emitter);
void EftQuad_SetPos(BtlTask *emitter, const Vec4 *position);
void EftQuad_Warp(BtlTask *emitter, const Vec4 *position);
void EftQuad_SetSize(BtlTask *emitter, Real size);
void EftQuad_SetDir(BtlTask *emitter, const Vec4 *direction);
void EftQuad_SetStopDelay(BtlTask *emitter, i32 frames);

// Particles in rings.
BtlTask *EftRing_Create(const EftEmitterReq *request);
i32 EftRing_IsAlive(const BtlTask *emitter);
void EftRing_Stop(BtlTask *emitter);
void EftRing_Kill(BtlTask *emitter);
void EftRing_SetPos(BtlTask *emitter, const Vec4 *position);
void EftRing_Warp(BtlTask *emitter, const Vec4 *position);
void EftRing_SetSize(BtlTask *emitter, Real size);
void EftRing_SetDir(BtlTask *emitter, const Vec4 *direction);
void EftRing_SetHold(BtlTask *emitter, i32 frames);

// Lightning lines.
BtlTask *EftZap_Create(const EftEmitterReq *request);
i32 EftZap_IsAlive(const BtlTask *emitter);
void EftZap_Stop(BtlTask *emitter);
void EftZap_Kill(BtlTask *emitter);
void EftZap_SetPos(BtlTask *emitter, const Vec4 *position);
void EftZap_SetSize(BtlTask *emitter, Real size);
void EftZap_SetDir(BtlTask *emitter, const Vec4 *direction);
void EftZap_SetFadeDelay(BtlTask *emitter, i32 frames);

// Animated sprites.
BtlTask *EftAnimPart_Create(const EftEmitterReq *request);
i32 EftAnimPart_IsAlive(const BtlTask *emitter);
void EftAnimPart_Stop(BtlTask *emitter);
void EftAnimPart_Kill(BtlTask *emitter);
void EftAnimPart_SetPos(BtlTask *emitter, const Vec4 *position);
void EftAnimPart_SetSize(BtlTask *emitter, Real size);
void EftAnimPart_SetDir(BtlTask *emitter, const Vec4 *direction);
void EftAnimPart_SetHold(BtlTask *emitter, i32 frames);

// Linked particles between two points.
BtlTask *EftLink_Create(const EftEmitterReq *request);
i32 EftLink_IsAlive(const BtlTask *emitter);
void EftLink_Stop(BtlTask *emitter);
void EftLink_Kill(BtlTask *emitter);
void EftLink_SetPos(BtlTask *emitter, const Vec4 *position);
void EftLink_SetEnd(BtlTask *emitter, const Vec4 *end);
void EftLink_SetSize(BtlTask *emitter, Real size);
void EftLink_SetStopDelay(BtlTask *emitter, i32 frames);

// Billboards.
BtlTask *EftBill_Create(const EftEmitterReq *request);
i32 EftBill_IsAlive(const BtlTask *emitter);
void EftBill_Stop(BtlTask *emitter);
void EftBill_Kill(BtlTask *emitter);
void EftBill_SetPos(BtlTask *emitter, const Vec4 *position);
void EftBill_SetSize(BtlTask *emitter, Real size);
void EftBill_SetDir(BtlTask *emitter, const Vec4 *direction);
void EftBill_SetEndDelay(BtlTask *emitter, i32 frames);

// Ribbons.
BtlTask *EftRibbon_Create(const EftEmitterReq *request);
i32 EftRibbon_IsAlive(const BtlTask *emitter);
void EftRibbon_Stop(BtlTask *emitter);
void EftRibbon_Kill(BtlTask *emitter);
void EftRibbon_SetPos(BtlTask *emitter, const Vec4 *position);
void EftRibbon_SetEnd(BtlTask *emitter, const Vec4 *end, i32 atOnce); // a strip is laid out anew
void EftRibbon_SetSize(BtlTask *emitter, Real size);

// Strands.
BtlTask *EftChain_Create(const EftEmitterReq *request);
i32 EftChain_IsAlive(const BtlTask *emitter);
void EftChain_Stop(BtlTask *emitter);
void EftChain_Kill(BtlTask *emitter);
void EftChain_SetPos(BtlTask *emitter, const Vec4 *position);
void EftChain_Warp(BtlTask *emitter, const Vec4 *position);
void EftChain_SetSize(BtlTask *emitter, Real size);
void EftChain_SetDir(BtlTask *emitter, const Vec4 *direction);
void EftChain_SetHold(BtlTask *emitter, i32 frames);

// Light rays.
BtlTask *EftRays_Create(const EftEmitterReq *request);
i32 EftRays_IsAlive(const BtlTask *emitter);
void EftRays_Stop(BtlTask *emitter);
void EftRays_Kill(BtlTask *emitter);
void EftRays_SetPos(BtlTask *emitter, const Vec4 *position);
void EftRays_SetSize(BtlTask *emitter, Real size);
