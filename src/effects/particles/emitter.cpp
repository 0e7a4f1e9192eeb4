#include "effects/particles/emitter.h"

static void finish(EftEmitter *emitter)
{
    emitter->flags |= emitter->request.fade > 0 ? EftEmitter::kFades : EftEmitter::kStopped;
}

void EftEmitter_Stop(EftEmitter *emitter)
{
    if (emitter->flags & (EftEmitter::kHolds | EftEmitter::kFades | EftEmitter::kStopped))
        return;
    if (emitter->request.hold > 0)
        emitter->flags |= EftEmitter::kHolds;
    else
        finish(emitter);
}

Real EftEmitter_Fade(EftEmitter *emitter)
{
    if (!(emitter->flags & EftEmitter::kFades) || emitter->flags & EftEmitter::kHolds)
        return 1.0_r;
    const Real left = Real(emitter->request.fade) / Real(emitter->fadeFrames);
    if (--emitter->request.fade < 0)
        emitter->flags |= EftEmitter::kEnds;
    return left;
}

bool EftEmitter_TestLife(EftEmitter *emitter)
{
    const Real life = emitter->request.life;
    if (life <= 0.0_r || life * 30.0_r > Real(emitter->frame))
        return false;
    finish(emitter);
    return true;
}

void EftEmitter_Hold(EftEmitter *emitter, i32 last)
{
    if (!(emitter->flags & EftEmitter::kHolds) || --emitter->request.hold > last)
        return;
    emitter->flags &= ~EftEmitter::kHolds;
    finish(emitter);
}

void EftEmitter_EndStep(EftEmitter *emitter, i32 last)
{
    emitter->frame++;
    EftKeys_Count(&emitter->keys);
    EftEmitter_TestLife(emitter);
    EftEmitter_Hold(emitter, last);
    if (emitter->flags & EftEmitter::kStopped && !emitter->pieces.count)
        emitter->flags |= EftEmitter::kEnds;
}
