// What eight kinds of shots have alike; a kind writes only its own. Its records begin with these two:
//
//     struct Blast : EftShotWork { ... };
//     static_assert(sizeof(Blast) <= kBlastSize);
//
//     static void init(BtlTask *task, void *slot)
//     {
//         Blast *blast = EftShotKind_Init<Blast>(task, slot);
//         ...
//     }
//
// A shot's step is task->stage.
#pragma once

#include "effects/shots/emitters/spawn.h"
#include "effects/shots/events.h"
#include "effects/shots/slot.h"
#include "sys/tasks/task.h"

#include <cstring>

enum EftShotStep : u8 { kStepWaits, kStepLeaves, kStepFlies, kStepIsOver };

struct EftShotGroup {
    EftEmitBind bind;
};

struct EftShotPath {
    Vec4 origin;     // where it was fired
    Vec4 head, tail; // now and a frame ago
    Vec4 velocity;
};

struct EftShotWork {
    // Of flags.
    static constexpr u32 kTimerRuns = 0x1;
    static constexpr u32 kEnding = 0x2;
    static constexpr u32 kEnded = 0x4;
    static constexpr u32 kFastEnd = 0x8; // without the frames that its emitters need
    static constexpr u32 kEndedByEvent = 0x10;
    static constexpr u32 kHits = 0x20;
    static constexpr u32 kPinned = 0x40; // a hit holds its head
    static constexpr u32 kStarted = 0x80;
    static constexpr u32 kSpeedOfSet = 0x200; // its emitter set's second width
    static constexpr u32 kBlurs = 0x400;
    static constexpr u32 kFirstOwn = 0x800; // from here on the kinds have bits of their own

    Ref<EftShotSlot> slot;
    Ref<EftEmitBind> bind;
    u32 flags;
    Real speed; // each frame
    Real baseSize, emitSize, hitSize;
    Real endTimer, endFrames;
    Real blurStrength;
    Vec4 direction;
    EftShotPath path;
    EftEmitNodes nodes;
    EftEmitState emitters;
};

// Groups. Their Reset is null.
void EftShotGroup_Setup(BtlTask *task, EftShotSlot *slot, u32 shotSize);
void EftShotGroup_Update(BtlTask *task);
void EftShotGroup_Term(BtlTask *task);

template <class Group>
Group *EftShotGroup_Init(BtlTask *task, void *slot, u32 shotSize)
{
    std::memset(task->work.get(), 0, sizeof(Group));
    EftShotGroup_Setup(task, static_cast<EftShotSlot *>(slot), shotSize);
    return static_cast<Group *>(task->work.get());
}

// Shots. Their Draw is null.
void EftShotKind_Setup(BtlTask *task, EftShotSlot *slot);
void EftShotKind_Term(BtlTask *task);
void EftShotKind_Reset(BtlTask *task);

template <class Shot>
Shot *EftShotKind_Init(BtlTask *task, void *slot)
{
    std::memset(task->work.get(), 0, sizeof(Shot));
    EftShotKind_Setup(task, static_cast<EftShotSlot *>(slot));
    return static_cast<Shot *>(task->work.get());
}

i32 EftShotKind_GetActor(const EftShotWork *shot);
i32 EftShotKind_GetOpponent(const EftShotWork *shot); // of his fighter
Vec4 EftShot_GetNode(i32 objectId, i32 node);
i32 EftShotKind_TestBits(const EftShotWork *shot, u32 events); // of his fighter, in this frame

// An update begins with this; 0 while the fighter is frozen, and then nothing else happens. The shot starts with the
// start event, which aims it, or with the fire event alone (then in step `fireStep`).
i32 EftShotKind_Begin(BtlTask *task, i32 fireStep = 0);

// The steps of most kinds. Fly calls the others, or what a kind has instead of the first two.
void EftShotKind_Launch(BtlTask *task); // at the fire event, from the fire node
void EftShotKind_LaunchFrom(BtlTask *task, const Vec4 *origin);
void EftShotKind_Travel(BtlTask *task);  // one frame's way, towards the opponent if it homes
void EftShotKind_TestEnd(BtlTask *task); // the end event: step 3

struct EftShotFlight {
    void (*launch)(BtlTask *task) = EftShotKind_Launch;
    void (*travel)(BtlTask *task) = EftShotKind_Travel;
};
void EftShotKind_Fly(BtlTask *task, const EftShotFlight &flight = {});

void EftShotKind_TestCancel(EftShotWork *shot);
void EftShotKind_End(EftShotWork *shot);

// For an Init: with a set that has a second width, that is the speed (times the slot's size, if `scaled`).
void EftShotKind_TakeSpeed(EftShotWork *shot, i32 scaled);
void EftShotKind_UpdateSpeed(EftShotWork *shot); // in every frame, scaled

EftEmitRun EftShotKind_GetRun(EftShotWork *shot, const Vec4 &position); // for its emitters

// Emitters start at the head. `leavesOut`, if given, tells records that the kind starts itself.
using EftEmitFilter = i32 (*)(const EftEmitBind *bind, i32 type, i32 record);
// They stop once the shot has one of the flags `endsBy`.
void EftShotKind_RunEmitters(EftShotWork *shot, EftEmitFilter leavesOut = nullptr, u32 endsBy = EftShotWork::kEnding);

// For shots that hold whom they have caught: only emitters with a stop phase, or without a life of their own, stop.
void EftShotKind_RunHoldingEmitters(EftShotWork *shot, const Vec4 *position);

// The picture streaks away from where the shot goes, between two events that the slot names.
void EftShotKind_UpdateBlur(EftShotWork *shot, Vec4 *direction);

// The same by any events: `inner` and `outer` say how strong it is around the centre, in 128ths.
struct EftShotBlurReq {
    i32 actor;
    i32 starts, stops; // in this frame
    i32 inner, outer;
};
void EftShot_UpdateBlur(const EftShotBlurReq &request, i32 *isOn, Real *strength, Vec4 *direction);

// An update ends with this; the task dies when all is over and nothing of the kind's own keeps it (`isBusy`).
// Returns 1 for a shot that can hit in this frame.
i32 EftShotKind_UpdateEnd(BtlTask *task, i32 isBusy = 0);

// The same for kinds that hit until their light is gone, also when a wall has stopped them.
i32 EftShotKind_UpdateFadingEnd(BtlTask *task, i32 isBusy = 0);

// Registers its hit, if the slot's shots hit at all, and lets its width grow. Flags are those of EftHitRec.
void EftShotKind_AddHit(BtlTask *task, u32 flags = 0);
void EftShotKind_AddHitAt(BtlTask *task, const EftShotPath *path, u32 flags);

// A hit of any shape, without these conditions. A spent shot has none.
struct EftShotHit {
    enum Shape : i32 { kSpheres, kCapsules };

    EftShotPath path;
    Real radius;
    i32 shape;
    Vec4 hand; // from which capsules reach to the head
    u32 flags;
};
void EftShot_AddHit(BtlTask *task, EftShotSlot *slot, const EftShotHit &hit);

// A post-update begins with this; 0 while the fighter is frozen.
i32 EftShotKind_BeginPost(BtlTask *task);
void EftShotKind_Pin(BtlTask *task);        // the head where something holds it
void EftShotKind_TakeResult(BtlTask *task); // Pin, and the end of a shot that was stopped

// The same for shots that strike once and then hold the opponent. Returns 1 when it has hit him and he didn't guard.
i32 EftShotKind_TakeStrike(BtlTask *task);
