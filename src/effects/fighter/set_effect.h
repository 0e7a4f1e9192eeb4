// Effects that play one emitter set, on a fighter's body or somewhere else. Their records begin with this one.
#pragma once

#include "effects/kind.h"
#include "effects/shots/emitters/spawn.h"
#include "effects/shots/events.h"

struct EftSetEffect {
    // Of flags, besides kEftAlive.
    static constexpr u32 kEnds = 1 << 1; // as soon as its set allows
    static constexpr u32 kHasRun = 1 << 2;
    static constexpr u32 kFirstOwn = 1 << 3; // from here on the kinds have bits of their own

    u32 flags;
    i32 actor;
    i32 effectClass; // for BtlScene_IsEffectStopped
    u32 events;      // EftTechEvent: what it asks of its emitters in this frame
    i32 endFrame;    // since its end
    Real scale;
    Ref<const EftEmitBind> bind;
    Vec4 position, direction;
    EftEmitNodes nodes;
    EftEmitState emitters;
};

// For an Init: the record is cleared, and the task gets the fighter's tag.
void EftSetEffect_Setup(BtlTask *task, const EftEmitBind *bind, i32 actor, i32 effectClass, Real scale);

template <class Effect>
Effect *EftSetEffect_Init(BtlTask *task, const EftEmitBind *bind, i32 actor, i32 effectClass, Real scale)
{
    Effect *effect = EftKind_Begin<Effect>(task);
    EftSetEffect_Setup(task, bind, actor, effectClass, scale);
    return effect;
}

// An event whose emitters start at a node of the fighter's body, or where the effect is now.
void EftSetEffect_Ask(EftSetEffect *effect, EftEmitNodes::Slot place, i32 node);
void EftSetEffect_AskHere(EftSetEffect *effect, EftEmitNodes::Slot place);

// Points it from one node of the fighter's body to another.
void EftSetEffect_Aim(EftSetEffect *effect, i32 from, i32 to);

EftEmitRun EftSetEffect_GetRun(EftSetEffect *effect);
void EftSetEffect_Run(EftSetEffect *effect);
void EftSetEffect_Warp(EftSetEffect *effect); // emitters follow to where it didn't fly

// Call it in each frame; 1 once it has ended and its set's last frames are over.
i32 EftSetEffect_TestEnd(EftSetEffect *effect);

// In the post-update. Returns the types of its live emitters, as EftEmit_UpdateAlive does.
u32 EftSetEffect_EndFrame(EftSetEffect *effect);

// Callbacks.
void EftSetEffect_PostUpdate(BtlTask *task);
void EftSetEffect_Reset(BtlTask *task);

// One that can play its set at a second place, too, for the same events.
struct EftPairEffect : EftSetEffect {
    Vec4 otherPosition, otherDirection;
    EftEmitState otherEmitters;
};

template <class Effect>
Effect *EftPairEffect_Init(BtlTask *task, const EftEmitBind *bind, i32 actor, i32 effectClass, Real scale)
{
    Effect *effect = EftSetEffect_Init<Effect>(task, bind, actor, effectClass, scale);
    EftEmit_InitState(bind, &effect->otherEmitters);
    return effect;
}

void EftPairEffect_RunOther(EftPairEffect *effect);
u32 EftPairEffect_EndFrame(EftPairEffect *effect); // as EftSetEffect_EndFrame, which this replaces
void EftPairEffect_Reset(BtlTask *task);           // a callback
