// An effect that runs through its emitter set. In every frame each record gets a command, which starts, moves or stops
// its emitter.
//
//     EftEmit_UpdateNodes(slot, &work->nodes);   // or EftEmit_RefreshFixedNodes
//     EftEmit_RunAll(run, events, isEnding, isCut);
// and in the post-update EftEmit_UpdateAlive.
#pragma once

#include "effects/effect_class.h"
#include "effects/shots/emitters/nodes.h"
#include "effects/shots/emitters/set.h"

enum EftEmitCommand : u32 {
    kEmitStart = 0x1,
    kEmitStop = 0x2,
    kEmitStopNow = 0x4, // with kEmitStop: without its hold
    kEmitKill = 0x8,
    kEmitFollow = 0x10,
    kEmitWarp = 0x20, // with kEmitFollow: all that it has emitted comes along
    kEmitResize = 0x40,
    kEmitTurn = 0x80,
    kEmitRestart = 0x100,
    kEmitMoveEnd = 0x200,
};

// Where an effect is in this frame, and whose it is.
struct EftEmitRun {
    const EftEmitBind *bind;
    EftEmitState *state;
    const EftEmitNodes *nodes;
    Vec4 position, direction;
    i32 actor;
    i32 effectClass; // for BtlScene_IsEffectStopped
    Real scale;
    i32 isLast = 0; // frame of the effect: what starts now is stopped by nobody, and so lives no longer
};

// When a fighter's own effects are reset, impacts and transformations go on.
constexpr bool EftEmit_OutlivesReset(i32 effectClass)
{
    return effectClass == kEftImpact || effectClass == kEftTransformation;
}

// What a record has to do by the events of the frame (EftTechEvent). `ends` starts what belongs to the effect's end and
// stops the rest, `isCut` stops everything at once.
u32 EftEmit_GetFlags(const EftEmitBind *bind, EftEmitState *state, i32 type, i32 record, u32 events, i32 ends,
                     i32 isCut);

// Takes emitters that ride on the shot along to a place to which it didn't fly.
u32 EftEmit_GetResetFlags(const EftEmitBind *bind, const EftEmitState *state, i32 type, i32 record);

void EftEmit_Spawn(const EftEmitRun &run, i32 type, i32 record, u32 command); // which may be 0

// Both for a record, and for all. An effect that runs only some of them chooses in EftEmit_ForEach.
void EftEmit_Run(const EftEmitRun &run, i32 type, i32 record, u32 events, i32 ends, i32 isCut);
void EftEmit_RunAll(const EftEmitRun &run, u32 events, i32 ends, i32 isCut);

// The effect's owner starts these records by rules of his own.
i32 EftEmit_IsPartDeferred(const EftEmitBind *bind, i32 type, i32 record);

void EftEmit_KillAll(const EftEmitBind *bind, EftEmitState *state);

// Forgets emitters that have ended. Returns a bit for each type that has live ones, but for those of the effect's end.
u32 EftEmit_UpdateAlive(const EftEmitBind *bind, EftEmitState *state);

// The moment for records that wait for a mark.
void EftEmit_StartMarked(const EftEmitBind *bind, EftEmitState *state);
// Some records change their node when an event comes, or when `ownerFlag` is set.
void EftEmit_MarkCond(const EftEmitBind *bind, EftEmitState *state, i32 actor, i32 ownerFlag);

// The sizes of the whole effect, which change over time.
void EftEmit_UpdateTrailWidth(const EftEmitBind *bind, EftEmitState *state); // state->width
void EftEmit_UpdateSpeed(const EftEmitBind *bind, EftEmitState *state);
