/*
 * Carries out calls on running emitters of any kind through their task handles. Each call first
 * checks that the record is still alive, then changes the request inside it, sets a flag or hands
 * over to the kind's own function. Flags set here take effect later, when the kind's update runs.
 */
#include "effects/particles/emitter.h"

#include "sys/math/vector.h"

// A life of 2 seconds starts as 60 and reaches 0 in the 60th call. This only stops the emitter;
// the kind decides when its hold and fade are over.
void EftEmitter_Age(EftEmitter *emitter)
{
    if (emitter->request.life <= 0.0_r)
        return;
    emitter->lifeLeft -= 1.0_r;
    if (emitter->lifeLeft <= 0.0_r)
        emitter->flags |= EftEmitter::kStopped;
}

bool EftEmitter_IsHidden(const EftEmitter &emitter)
{
    const EftEmitterReq &request = emitter.request;
    return BtlScene_IsEffectHidden(request.actor, request.effectClass) ||
           (request.inFront && !BtlScene_IsCharInView(request.actor));
}

// Null when it has ended. Its task has served none but emitters of its kind.
static EftEmitter *get(const BtlTask *task)
{
    // The kinds clear the flags when their task ends, which is how a reused or finished record is
    // told from a running one.
    EftEmitter *emitter = task ? static_cast<EftEmitter *>(task->work.get()) : nullptr;
    return emitter && emitter->flags & kEftAlive ? emitter : nullptr;
}

static const EftEmitterClass &classOf(const BtlTask *task)
{
    // The cast holds only for tasks made with an EftEmitterClass, so call this after get has found
    // an emitter.
    return static_cast<const EftEmitterClass &>(*task->taskClass);
}

i32 EftEmitter_IsAlive(const BtlTask *task)
{
    return get(task) != nullptr;
}

void EftEmitter_Stop(BtlTask *task)
{
    EftEmitter *emitter = get(task);
    if (!emitter)
        return;
    // A kind's own stop replaces the flag, so it must set kStopped itself if it wants the usual
    // ending.
    if (const auto stop = classOf(task).stop)
        stop(emitter);
    else
        emitter->flags |= EftEmitter::kStopped;
}

void EftEmitter_Kill(BtlTask *task)
{
    if (EftEmitter *emitter = get(task))
        emitter->flags |= EftEmitter::kEnds;
}

void EftEmitter_SetPos(BtlTask *task, const Vec4 *position)
{
    if (EftEmitter *emitter = get(task))
        Vec3_Copy(&emitter->request.position, position);
}

void EftEmitter_SetEnd(BtlTask *task, const Vec4 *end)
{
    if (EftEmitter *emitter = get(task))
        Vec3_Copy(&emitter->request.end, end);
}

void EftEmitter_Warp(BtlTask *task)
{
    EftEmitter *emitter = get(task);
    if (emitter && classOf(task).warp)
        classOf(task).warp(emitter);
}

void EftEmitter_SetDir(BtlTask *task, const Vec4 *direction)
{
    EftEmitter *emitter = get(task);
    if (!emitter)
        return;
    // Copied first, because turn works on the direction in the record.
    Vec3_Copy(&emitter->request.direction, direction);
    if (const auto turn = classOf(task).turn)
        turn(emitter);
}

void EftEmitter_SetSize(BtlTask *task, Real size)
{
    if (EftEmitter *emitter = get(task))
        emitter->request.size = size;
}

void EftEmitter_SetHold(BtlTask *task, i32 frames)
{
    if (EftEmitter *emitter = get(task))
        emitter->request.hold = frames;
}
