// What all kinds of emitters have alike. A kind gives
//
// - its record, which begins with an EftEmitter,
// - an EftEmitterClass: how it starts (with EftEmitter_Begin), runs, ends and is drawn, and what it does otherwise than
//   the others,
// - the function that creates it.
#pragma once

#include "battle/scene.h"
#include "effects/kind.h"
#include "effects/particles/emitters.h"
#include "effects/textures.h"

struct EftEmitter {
    // Of flags, besides kEftAlive. From kFirstOwn on the kinds have bits of their own.
    static constexpr u32 kStopped = 1 << 1, kEnds = 1 << 2, kFirstOwn = 1 << 3;

    u32 flags;
    EftEmitterReq request; // delay, hold and fade run down in it
    i32 fadeFrames;
    Real lifeLeft;
    u64 tex0;
};

struct EftEmitterClass : BtlTaskClass {
    // Null where the record's beginning says all.
    void (*turn)(EftEmitter *emitter) = nullptr; // it has a new direction
    void (*warp)(EftEmitter *emitter) = nullptr; // takes along what it has emitted
    void (*stop)(EftEmitter *emitter) = nullptr;
};

template <class Emitter>
Emitter *EftEmitter_Begin(BtlTask *task, void *request)
{
    Emitter *emitter = EftKind_Begin<Emitter>(task);
    emitter->request = *static_cast<const EftEmitterReq *>(request);
    emitter->fadeFrames = emitter->request.fade;
    emitter->lifeLeft = emitter->request.life * 30.0_r;
    return emitter;
}

void EftEmitter_Age(EftEmitter *emitter); // by a frame; stops it at the end of its life

template <u32 kTextures = 16>
void EftEmitter_KeepTexture(EftEmitter *emitter)
{
    const EftEmitterReq &request = emitter->request;
    auto *textures = static_cast<EftTexSet<kTextures> *>(request.textures.get());
    emitter->tex0 = EftTexSet_KeepOne(textures, request.texture, &textures->entries[request.texture],
                                      &textures->entries[request.palette]);
}

// A frame of an emitter. `step` runs it when its delay is over, `settle` decides whether it ends. False when it has.
template <class Emitter>
bool EftEmitter_Run(BtlTask *task, void (*step)(Emitter *emitter), void (*settle)(Emitter *emitter))
{
    Emitter *emitter = static_cast<Emitter *>(task->work.get());
    EftEmitterReq *request = &emitter->request;
    if (!BtlScene_IsEffectStopped(request->actor, request->effectClass)) {
        if (request->delay > 0)
            request->delay--;
        else
            step(emitter);
        settle(emitter);
    }
    if (emitter->flags & EftEmitter::kEnds)
        BtlTask_SetDead(task);
    return !(emitter->flags & EftEmitter::kEnds);
}

bool EftEmitter_IsHidden(const EftEmitter &emitter); // by the scene, or outside of its actor's own view
