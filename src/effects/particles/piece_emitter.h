// How emitters of pieces run: quads, links, rings, lightning and strands.
//
// Asked to stop, an emitter first holds: it goes on for a while. Then it either fades, still sending out pieces, and is
// gone, or it sends out nothing more and waits for its last piece.
#pragma once

#include "effects/particles/emitter.h"
#include "effects/particles/keys.h"
#include "sys/containers/list.h"

struct EftPieceEmitter : EftEmitter {
    static constexpr u32 kHolds = kFirstOwn, kFades = kFirstOwn << 1;

    EftKeys keys;
    i32 frame; // that it has run
    List pieces;
};

// Also for one that holds or fades already: without a hold, it ends that. Links and rings hear only the first stop.
void EftPieceEmitter_Stop(EftEmitter *emitter);
void EftPieceEmitter_StopOnce(EftEmitter *emitter);

// For a frame's step: how much is left of its light, whether its time is over, and the end of its hold. A hold runs for
// its frames and one more, but not that of links.
Real EftPieceEmitter_Fade(EftPieceEmitter *emitter);
bool EftPieceEmitter_TestLife(EftPieceEmitter *emitter);
void EftPieceEmitter_Hold(EftPieceEmitter *emitter, i32 last = -1);

// Unlike other kinds, one that is killed while the scene stands still stays until that goes on.
template <class Emitter, u32 kTextures = 16>
void EftPieceEmitter_Update(BtlTask *task, void (*step)(Emitter *emitter))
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
