/*
 * Takes an emitter from a stop to its end. A stop starts the hold if there is one; after it,
 * finish() chooses between fading and waiting for the last piece. A life that runs out goes to
 * finish() directly, without a hold.
 */
#include "effects/particles/piece_emitter.h"

static void finish(EftEmitter *emitter)
{
    emitter->flags |= emitter->fadeFrames > 0 ? EftPieceEmitter::kFades : EftPieceEmitter::kStopped;
}

void EftPieceEmitter_Stop(EftEmitter *emitter)
{
    if (emitter->request.hold > 0)
        emitter->flags |= EftPieceEmitter::kHolds;
    else
        finish(emitter);
}

void EftPieceEmitter_StopOnce(EftEmitter *emitter)
{
    if (!(emitter->flags & (EftPieceEmitter::kHolds | EftPieceEmitter::kFades | EftPieceEmitter::kStopped)))
        EftPieceEmitter_Stop(emitter);
}

// With 2 fade frames, successive calls return 1, 0.5 and 0, and the third marks the end.
Real EftPieceEmitter_Fade(EftPieceEmitter *emitter)
{
    if (!(emitter->flags & EftPieceEmitter::kFades) || emitter->flags & EftPieceEmitter::kHolds)
        return 1.0_r;
    const Real left = Real(emitter->request.fade) / Real(emitter->fadeFrames);
    if (--emitter->request.fade < 0)
        emitter->flags |= EftPieceEmitter::kEnds;
    return left;
}

bool EftPieceEmitter_TestLife(EftPieceEmitter *emitter)
{
    const Real life = emitter->request.life;
    if (life <= 0.0_r || life * 30.0_r > Real(emitter->frame))
        return false;
    finish(emitter);
    return true;
}

// With a hold of 2 and last at -1, the third call finishes; with last at 0, the second.
void EftPieceEmitter_Hold(EftPieceEmitter *emitter, i32 last)
{
    if (!(emitter->flags & EftPieceEmitter::kHolds) || --emitter->request.hold > last)
        return;
    emitter->flags &= ~EftPieceEmitter::kHolds;
    finish(emitter);
}
