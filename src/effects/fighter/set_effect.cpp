/*
 * Runs the common part of effects that play one emitter set. In a frame an effect asks for events,
 * which collect as bits, and a run then hands these to the emitters together with position,
 * direction and nodes. The post-update clears the events and looks which emitters are still alive.
 * Pair effects play the same set a second time, with a state and a place of their own but the same
 * events and nodes.
 */
#include "effects/fighter/set_effect.h"

#include "battle/fighter.h"
#include "effects/shots/manager.h"
#include "sys/math/vector.h"

static EftSetEffect *effectOf(const BtlTask *task)
{
    return static_cast<EftSetEffect *>(task->work.get());
}

void EftSetEffect_Setup(BtlTask *task, const EftEmitBind *bind, i32 actor, i32 effectClass, Real scale)
{
    EftSetEffect *effect = effectOf(task);
    effect->bind = bind;
    effect->actor = actor;
    effect->effectClass = effectClass;
    effect->scale = scale;
    EftEmit_InitState(bind, &effect->emitters);
    // The tag marks the task as the fighter's. An effect whose class outlives a reset goes without
    // it.
    if (!EftEmit_OutlivesReset(effectClass))
        EftShot_TagTask(task, actor);
}

void EftSetEffect_Ask(EftSetEffect *effect, EftEmitNodes::Slot place, i32 node)
{
    // The slot serves twice, as the shift of the event bit and as the index of the node, so the
    // two always belong together.
    effect->events |= kEventStart << place;
    EftEmit_SetNode(&effect->nodes, place, node, nullptr);
}

void EftSetEffect_AskHere(EftSetEffect *effect, EftEmitNodes::Slot place)
{
    effect->events |= kEventStart << place;
    EftEmit_SetNode(&effect->nodes, place, EftEmitNode::kPlace, &effect->position);
}

void EftSetEffect_Aim(EftSetEffect *effect, i32 from, i32 to)
{
    Vec4 start, end;
    BtlCharApi_GetNodePos(effect->actor, from, &start);
    BtlCharApi_GetNodePos(effect->actor, to, &end);
    // From here on, end holds the way between the nodes and no longer a position.
    Vec3_Sub(&end, &end, &start);
    Vec3_Normalize(&effect->direction, &end);
    effect->direction.w = 1.0_r;
}

EftEmitRun EftSetEffect_GetRun(EftSetEffect *effect)
{
    return {effect->bind,      &effect->emitters, &effect->nodes,      effect->position,
            effect->direction, effect->actor,     effect->effectClass, effect->scale};
}

void EftSetEffect_Run(EftSetEffect *effect)
{
    EftEmit_RefreshFixedNodes(effect->actor, &effect->nodes);
    EftEmit_RunAll(EftSetEffect_GetRun(effect), effect->events, effect->flags & EftSetEffect::kEnds, 0);
}

void EftSetEffect_Warp(EftSetEffect *effect)
{
    const EftEmitRun run = EftSetEffect_GetRun(effect);
    EftEmit_ForEach(run.bind, [&](i32 type, i32 i) {
        EftEmit_Spawn(run, type, i, EftEmit_GetResetFlags(run.bind, run.state, type, i));
    });
}

i32 EftSetEffect_TestEnd(EftSetEffect *effect)
{
    // The counter moves only while kEnds is set, and once per call, so a second call in a frame
    // would shorten the end. With endFrames at 3, the third call returns 1; with 0, the first one
    // does.
    return effect->flags & EftSetEffect::kEnds && ++effect->endFrame >= effect->bind->set->endFrames;
}

u32 EftSetEffect_EndFrame(EftSetEffect *effect)
{
    // It may have been made after the frame's update: what it asks for must reach the next one.
    if (!(effect->flags & EftSetEffect::kHasRun)) {
        effect->flags |= EftSetEffect::kHasRun;
        // All bits are set, so that a caller doesn't take an effect whose emitters haven't started
        // yet for one that has run out of them.
        return ~0u;
    }
    effect->events = 0;
    return EftEmit_UpdateAlive(effect->bind, &effect->emitters);
}

void EftSetEffect_PostUpdate(BtlTask *task)
{
    EftSetEffect_EndFrame(effectOf(task));
}

void EftSetEffect_Reset(BtlTask *task)
{
    EftEmit_KillAll(effectOf(task)->bind, &effectOf(task)->emitters);
    BtlTask_SetDead(task);
}

void EftPairEffect_RunOther(EftPairEffect *effect)
{
    // Only state, position and direction differ from the main run. The nodes aren't refreshed
    // here; EftSetEffect_Run does that.
    EftEmitRun run = EftSetEffect_GetRun(effect);
    run.state = &effect->otherEmitters;
    run.position = effect->otherPosition;
    run.direction = effect->otherDirection;
    EftEmit_RunAll(run, effect->events, effect->flags & EftSetEffect::kEnds, 0);
}

u32 EftPairEffect_EndFrame(EftPairEffect *effect)
{
    // This must come before EftSetEffect_EndFrame, which sets kHasRun: otherwise the second state
    // would be updated in the frame that the first one skips. The result covers the first state
    // only.
    if (effect->flags & EftSetEffect::kHasRun)
        EftEmit_UpdateAlive(effect->bind, &effect->otherEmitters);
    return EftSetEffect_EndFrame(effect);
}

void EftPairEffect_Reset(BtlTask *task)
{
    EftPairEffect *effect = static_cast<EftPairEffect *>(task->work.get());
    // The base reset knows only the first state, so the second one's emitters are killed here.
    EftEmit_KillAll(effect->bind, &effect->otherEmitters);
    EftSetEffect_Reset(task);
}
