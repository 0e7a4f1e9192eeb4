// How emitters of pieces run: quads, links, rings, lightning and strands.
//
// Asked to stop, an emitter first holds: it goes on for a while. Then it either fades, still sending out pieces, and is
// gone, or it sends out nothing more and waits for its last piece.
#pragma once

#include "battle/scene.h"
#include "cameras/view.h"
#include "effects/kind.h"
#include "effects/particles/emitters.h"
#include "effects/particles/keys.h"
#include "effects/particles/pieces.h"
#include "effects/textures.h"
#include "sys/containers/list.h"
#include "sys/math/matrix_stack.h"

struct EftEmitter {
    // Of flags, besides kEftAlive.
    static constexpr u32 kHolds = 1 << 1, kFades = 1 << 2, kStopped = 1 << 3, kEnds = 1 << 4, kFirstOwn = 1 << 5;

    u32 flags;
    EftEmitterReq request; // delay, hold and fade run down in it
    EftKeys keys;
    i32 frame; // that it has run
    i32 fadeFrames;
    u64 tex0;
    List pieces;
};

template <class Emitter>
Emitter *EftEmitter_Begin(BtlTask *task, void *request)
{
    Emitter *emitter = EftKind_Begin<Emitter>(task);
    emitter->request = *static_cast<const EftEmitterReq *>(request);
    emitter->fadeFrames = emitter->request.fade;
    return emitter;
}

void EftEmitter_Stop(EftEmitter *emitter);

// For a frame's step: how much is left of its light, whether its time is over, and the end of its hold. A hold runs for
// its frames and one more, but not that of links.
Real EftEmitter_Fade(EftEmitter *emitter);
bool EftEmitter_TestLife(EftEmitter *emitter);
void EftEmitter_Hold(EftEmitter *emitter, i32 last = -1);
void EftEmitter_EndStep(EftEmitter *emitter, i32 last = -1); // both of them, and whether it ends

template <u32 kTextures = 16, class Emitter>
void EftEmitter_KeepTexture(Emitter *emitter)
{
    const EftEmitterReq &request = emitter->request;
    auto *textures = static_cast<EftTexSet<kTextures> *>(request.textures.get());
    emitter->tex0 = EftTexSet_KeepOne(textures, request.texture, &textures->entries[request.texture],
                                      &textures->entries[request.palette]);
}

template <class Emitter, u32 kTextures = 16>
void EftEmitter_Update(BtlTask *task, void (*step)(Emitter *emitter))
{
    Emitter *emitter = static_cast<Emitter *>(task->work.get());
    EftEmitterReq *request = &emitter->request;
    if (!BtlScene_IsEffectStopped(request->actor, request->effectClass)) {
        if (request->delay > 0)
            request->delay--;
        else
            step(emitter);
        if (emitter->flags & EftEmitter::kEnds) {
            BtlTask_SetDead(task);
            return;
        }
    }
    EftEmitter_KeepTexture<kTextures>(emitter);
}

// The emitters of a kind, with the pieces that wait.
struct EftEmitterMgr {
    List free;
    Ref<BtlTaskList> emitters;
};

template <class Emitter, class Piece>
EftEmitterMgr *EftEmitters_Init(BtlTask *task, u32 emitters, u32 pieces)
{
    auto *manager = EftKind_New<EftEmitterMgr>();
    EftPieces_Init<Piece>(&manager->free, pieces);
    manager->emitters = BtlTask_CreateChildList(task, emitters, sizeof(Emitter));
    return manager;
}

inline BtlTask *EftEmitters_Start(const EftEmitterMgr *manager, const BtlTaskClass &kind, const EftEmitterReq *request)
{
    return manager ? BtlTaskList_AddTail(manager->emitters, &kind, const_cast<EftEmitterReq *>(request)) : nullptr;
}

template <class Emitter>
void EftEmitters_Draw(const BtlTask *task, void (*draw)(const Emitter &emitter))
{
    const Emitter &emitter = *static_cast<const Emitter *>(task->work.get());
    const EftEmitterReq &request = emitter.request;
    if (BtlScene_IsEffectHidden(request.actor, request.effectClass) ||
        (request.inFront && !BtlScene_IsCharInView(request.actor)))
        return;
    Vu0Cur_Push();
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    draw(emitter);
    Vu0Cur_Pop();
}
