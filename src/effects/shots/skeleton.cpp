/*
 * Holds the steps that shots of different kinds have in common, from setup through start, launch,
 * flight and hits to the end. A group's task loads the emitter set, and the shots below it borrow
 * that set. The technique's events set flags in EftShotWork and move the task's stage; speed,
 * hits, emitters and end then go by these flags. Hits are tested along the path from tail to head,
 * and the contacts and results found in the task are turned back into flags that stop the hits or
 * begin the end.
 */
#include "effects/shots/skeleton.h"

#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/aim.h"
#include "effects/effect_class.h"
#include "effects/hits.h"
#include "effects/shots/firing_nodes.h"
#include "effects/shots/manager.h"
#include "objects/nodes.h"
#include "stages/filters/blur.h"
#include "sys/math/vector.h"

#include <algorithm>

// Only for the tasks of shots; the work of a group's task is an EftShotGroup.
static EftShotWork *workOf(const BtlTask *task)
{
    return static_cast<EftShotWork *>(task->work.get());
}

void EftShotGroup_Setup(BtlTask *task, EftShotSlot *slot, u32 shotSize)
{
    constexpr i32 kSetEntry = 4;
    constexpr u32 kShots = 2;

    EftShotGroup *group = static_cast<EftShotGroup *>(task->work.get());
    EftEmit_LoadSet(slot, &group->bind, slot->pack, kEmitFromPack, kSetEntry);
    BtlTask_CreateChildList(task, kShots, shotSize);
}

void EftShotGroup_Update(BtlTask *task)
{
    EftEmit_BeginFrame(&static_cast<EftShotGroup *>(task->work.get())->bind);
}

void EftShotGroup_Term(BtlTask *task)
{
    EftEmit_FreeSet(&static_cast<EftShotGroup *>(task->work.get())->bind);
}

// The parent must be a group that EftShotGroup_Setup has prepared, since the set is read from it
// at once. The shot only points to the group's bind, so the group has to outlive it.
void EftShotKind_Setup(BtlTask *task, EftShotSlot *slot)
{
    EftShotWork *shot = workOf(task);
    shot->slot = slot;
    shot->bind = &static_cast<EftShotGroup *>(BtlTask_GetParent(task)->work.get())->bind;
    shot->speed = slot->parameters->speed;
    shot->baseSize = shot->emitSize = shot->hitSize = slot->parameters->size;
    shot->endFrames = Real(i32{shot->bind->set->endFrames});
    EftEmit_InitState(shot->bind, &shot->emitters);
    EftShot_TagTask(task, slot->request.actor);
}

void EftShotKind_Term(BtlTask *task)
{
    const EftShotWork *shot = workOf(task);
    if (shot->slot->parameters->kind != EftShotParam::kSkill)
        BtlCharApi_SetBeamFired(EftShotKind_GetActor(shot));
}

// Ends the shot at once, without the fade that EftShotKind_End leads to.
void EftShotKind_Reset(BtlTask *task)
{
    EftShotWork *shot = workOf(task);
    EftEmit_KillAll(shot->bind, &shot->emitters);
    BtlTask_SetDead(task);
}

i32 EftShotKind_GetActor(const EftShotWork *shot)
{
    return shot->slot->request.actor;
}

i32 EftShotKind_GetOpponent(const EftShotWork *shot)
{
    return BtlCharApi_GetOpponentObjId(EftShotKind_GetActor(shot));
}

Vec4 EftShot_GetNode(i32 objectId, i32 node)
{
    Vec4 position;
    BtlCharApi_GetNodePos(objectId, node, &position);
    return position;
}

i32 EftShotKind_TestBits(const EftShotWork *shot, u32 events)
{
    return EftShot_TestBits(EftShotKind_GetActor(shot), events);
}

// Returns 0 only while the fighter is stopped; 1 doesn't mean that the shot has started. Fire
// without a start event goes straight to fireStep. If both come in one frame, the shot waits
// first, and EftShotKind_Fly can still launch it in that frame because it tests the fire event
// itself.
i32 EftShotKind_Begin(BtlTask *task, i32 fireStep)
{
    EftShotWork *shot = workOf(task);
    const i32 actor = EftShotKind_GetActor(shot);
    if (BtlScene_IsCharStopped(actor))
        return 0;
    EftEmit_UpdateNodes(shot->slot, &shot->nodes);
    if (shot->flags & EftShotWork::kStarted || !EftShotKind_TestBits(shot, kEventStart | kEventFire))
        return 1;
    shot->flags |= EftShotWork::kStarted;
    task->stage = static_cast<u8>(fireStep);
    if (EftShotKind_TestBits(shot, kEventStart)) {
        EftAim_GetDir(&shot->direction, &shot->nodes.slots[EftEmitNodes::kStart].positions[0], actor);
        task->stage = kStepWaits;
    }
    return 1;
}

static void setVelocity(EftShotWork *shot)
{
    Vec3_Scale(&shot->path.velocity, &shot->direction, shot->speed);
}

void EftShotKind_LaunchFrom(BtlTask *task, const Vec4 *origin)
{
    EftShotWork *shot = workOf(task);
    const i32 actor = EftShotKind_GetActor(shot);
    shot->path.origin = shot->path.head = *origin;
    // The tail serves as the previous position in the hit test. Beginning at the chest, the first
    // test also reaches an opponent who stands between the body and the origin of the shot.
    BtlCharApi_GetNodePos(actor, kNodeChest, &shot->path.tail);
    EftAim_GetDirKeep(shot->slot, &shot->direction, &shot->path.head, actor);
    setVelocity(shot);
    shot->flags |= EftShotWork::kHits;
}

void EftShotKind_Launch(BtlTask *task)
{
    const Vec4 origin = workOf(task)->nodes.slots[EftEmitNodes::kFire].positions[0];
    EftShotKind_LaunchFrom(task, &origin);
}

// The old head becomes the tail before the head moves: with the head at 40 and a velocity of 40,
// the next path runs from 40 to 80. A pinned shot keeps the tail that EftShotKind_Pin has shifted
// and takes its head from the task. With kStays the head doesn't move at all.
void EftShotKind_Travel(BtlTask *task)
{
    EftShotWork *shot = workOf(task);
    const EftShotParam &parameters = *shot->slot->parameters;
    const bool isPinned = shot->flags & EftShotWork::kPinned;
    if (!isPinned)
        shot->path.tail = shot->path.head;
    if (parameters.flags & EftShotParam::kStays)
        return;
    if (isPinned) {
        shot->path.head = task->position;
        return;
    }
    if (parameters.turnRate > 0.0_r) {
        EftAim_Home(&shot->direction, &shot->path.head, &shot->direction, EftShotKind_GetActor(shot), shot->speed,
                    parameters.turnRate);
        setVelocity(shot);
    }
    Vec3_Add(&shot->path.head, &shot->path.head, &shot->path.velocity);
}

void EftShotKind_TestEnd(BtlTask *task)
{
    EftShotWork *shot = workOf(task);
    if (!EftShotKind_TestBits(shot, kEventEnd))
        return;
    EftShotKind_End(shot);
    // Remembered so that a later cancel event doesn't cut the fade short in
    // EftShotKind_TestCancel.
    shot->flags |= EftShotWork::kEndedByEvent;
    task->stage = kStepIsOver;
}

// The shot rests for a frame after its launch: if fire comes in frame 10, frame 11 only changes
// the stage and frame 12 moves it for the first time. The end event is tested only while it flies.
void EftShotKind_Fly(BtlTask *task, const EftShotFlight &flight)
{
    const EftShotWork *shot = workOf(task);
    if (!(shot->flags & EftShotWork::kStarted))
        return;
    switch (task->stage) {
    case kStepWaits:
        if (!EftShotKind_TestBits(shot, kEventFire))
            break;
        flight.launch(task);
        task->stage = kStepLeaves;
        break;
    case kStepLeaves:
        task->stage = kStepFlies;
        break;
    case kStepFlies:
        flight.travel(task);
        EftShotKind_TestEnd(task);
        break;
    default:
        break;
    }
}

void EftShotKind_End(EftShotWork *shot)
{
    shot->flags |= EftShotWork::kEnding | EftShotWork::kTimerRuns;
}

// Who never fired hears of no end.
void EftShotKind_TestCancel(EftShotWork *shot)
{
    if (!EftTechEvt_IsWatched(EftShotKind_GetActor(shot)))
        EftShotKind_End(shot);
    if (!EftShotKind_TestBits(shot, kEventCancel))
        return;
    EftShotKind_End(shot);
    if (!(shot->flags & EftShotWork::kEndedByEvent))
        shot->flags |= EftShotWork::kFastEnd;
}

// Doesn't change the velocity; the new speed counts from the next setVelocity on. The flag lets
// EftShotKind_UpdateSpeed follow the curve, and there the size is multiplied in whatever scaled
// was.
void EftShotKind_TakeSpeed(EftShotWork *shot, i32 scaled)
{
    if (!(shot->bind->set->flags & EftEmitSet::kHasSpeed))
        return;
    shot->flags |= EftShotWork::kSpeedOfSet;
    shot->speed = shot->emitters.speedCurve.value;
    if (scaled)
        shot->speed *= shot->slot->parameters->size;
}

// Waits for kHits, which the launch sets, so the curve doesn't advance here before the shot has
// left.
void EftShotKind_UpdateSpeed(EftShotWork *shot)
{
    constexpr u32 kBoth = EftShotWork::kSpeedOfSet | EftShotWork::kHits;

    if ((shot->flags & kBoth) != kBoth)
        return;
    EftEmit_UpdateSpeed(shot->bind, &shot->emitters);
    shot->speed = shot->emitters.speedCurve.value * shot->slot->parameters->size;
    setVelocity(shot);
}

EftEmitRun EftShotKind_GetRun(EftShotWork *shot, const Vec4 &position)
{
    EftEmitRun run{shot->bind, &shot->emitters, &shot->nodes, position, shot->direction, EftShotKind_GetActor(shot),
                   kEftShot,   shot->emitSize};
    run.isLast = (shot->flags & EftShotWork::kEnded) != 0;
    return run;
}

// The mask endsBy picks the flags of the shot that count as the end for its emitters. Without a
// filter none is left out.
void EftShotKind_RunEmitters(EftShotWork *shot, EftEmitFilter leavesOut, u32 endsBy)
{
    const u32 events = EftTechEvt_GetEvents(EftShotKind_GetActor(shot));
    const EftEmitRun run = EftShotKind_GetRun(shot, shot->path.head);
    EftEmit_ForEach(shot->bind, [&](i32 type, i32 i) {
        if (!leavesOut || !leavesOut(shot->bind, type, i))
            EftEmit_Run(run, type, i, events, shot->flags & endsBy, shot->flags & EftShotWork::kFastEnd);
    });
}

// Emitters with stop phase 0 and a positive life aren't told of the end. The order of the records
// matters: if only the second of three is such an emitter, a fast end cuts the first but neither
// the second nor the third.
void EftShotKind_RunHoldingEmitters(EftShotWork *shot, const Vec4 *position)
{
    const u32 events = EftTechEvt_GetEvents(EftShotKind_GetActor(shot));
    EftEmitRun run = EftShotKind_GetRun(shot, *position);
    i32 isCut = shot->flags & EftShotWork::kFastEnd;
    EftEmit_ForEach(shot->bind, [&](i32 type, i32 i) {
        const EftEmitRec &record = *EftEmit_GetRecord(shot->bind, type, i);
        const bool lives = record.stopPhase == 0 && record.life > 0.0_r;
        if (lives)
            isCut = 0; // for all that follow, too
        run.isLast = !lives && shot->flags & EftShotWork::kEnded;
        EftEmit_Run(run, type, i, events, lives ? 0 : shot->flags & EftShotWork::kEnding, isCut);
    });
}

// The strength grows by 0.1 a frame, beginning with the frame of the start, and is held at 1. A
// stop wins over a start in the same frame and still writes the colors once, with zero strength,
// to clear the picture.
void EftShot_UpdateBlur(const EftShotBlurReq &request, i32 *isOn, Real *strength, Vec4 *direction)
{
    if (request.starts) {
        Vec4 body;
        BtlCharApi_GetNodePos(request.actor, kNodeChest, &body);
        EftAim_GetDir(direction, &body, request.actor);
        *isOn = 1;
    }
    if (request.stops) {
        *strength = 0.0_r;
        *isOn = 0;
    } else if (*isOn) {
        *strength = std::min(*strength + 0.1_r, 1.0_r);
    } else {
        return; // a dash or another shot may blur the picture meanwhile
    }
    // At strength 0.5, inner 32, outer 64 and the fixed 128 give alphas of 16, 32 and 64.
    const i32 alphas[] = {request.inner, request.outer, 128};
    for (const i32 view : {request.actor, BtlCharApi_GetOpponentObjId(request.actor)}) {
        for (i32 i = 0; i < 3; i++)
            StgBlur_SetColor(view, i, 128, 128, 128, static_cast<u32>(*strength * Real(alphas[i])));
        StgBlur_SetColor(view, 3, 128, 128, 128, 64);
        StgBlur_SetCenter(view, direction, 0);
    }
}

void EftShotKind_UpdateBlur(EftShotWork *shot, Vec4 *direction)
{
    constexpr i16 kNever = 2, kEvents = 6;

    const EftShotParam &parameters = *shot->slot->parameters;
    if (!(parameters.flags & EftShotParam::kBlurs) || parameters.blurStart == kNever)
        return;
    // An event's number is its distance from kEventStart in bits, so 0 is the start itself.
    // Numbers outside 0 to 5 never come, which also keeps the shift in range.
    const auto comes = [shot](i16 event) {
        return event >= 0 && event < kEvents && EftShotKind_TestBits(shot, u32{kEventStart} << event);
    };
    i32 isOn = (shot->flags & EftShotWork::kBlurs) != 0;
    EftShot_UpdateBlur({EftShotKind_GetActor(shot), comes(parameters.blurStart), comes(parameters.blurStop), 32, 64},
                       &isOn, &shot->blurStrength, direction);
    shot->flags = isOn ? shot->flags | EftShotWork::kBlurs : shot->flags & ~EftShotWork::kBlurs;
}

// Returns whether the shot may still hit. The end takes two steps: one call sets kEnded, so that
// the emitters can run once more with isLast, and only a later call kills the task, once isBusy is
// 0. With endFrames 3 and the timer running, the third call sets kEnded.
i32 EftShotKind_UpdateEnd(BtlTask *task, i32 isBusy)
{
    EftShotWork *shot = workOf(task);
    if (shot->flags & EftShotWork::kTimerRuns)
        shot->endTimer += 1.0_r;
    if (shot->flags & EftShotWork::kEnded) {
        if (!isBusy)
            BtlTask_SetDead(task);
        return 0;
    }
    if (!(shot->flags & EftShotWork::kEnding))
        return (shot->flags & EftShotWork::kHits) != 0;
    if (shot->flags & EftShotWork::kFastEnd || shot->endTimer >= shot->endFrames)
        shot->flags |= EftShotWork::kEnded;
    return 0;
}

// Unlike EftShotKind_UpdateEnd it lets the shot hit while it fades, until kEnded, and marks such
// contacts with kContactFades.
i32 EftShotKind_UpdateFadingEnd(BtlTask *task, i32 isBusy)
{
    constexpr u32 kHits = EftShotWork::kHits;

    EftShotKind_UpdateEnd(task, isBusy);
    const u32 flags = workOf(task)->flags;
    if (flags & EftShotWork::kEnding)
        task->tag |= kContactFades;
    return (flags & (kHits | EftShotWork::kEnded)) == kHits;
}

static void setSpheres(EftHitRec *record, const EftShotHit &hit)
{
    ColSphere *now = EftHitArena_AllocSphere(), *before = EftHitArena_AllocSphere();
    ColSphere_Set(now, &hit.path.head, hit.radius);
    ColSphere_Set(before, &hit.path.tail, hit.radius);
    EftHit_SetShapeSpheres(record, now, before);
}

// The whole beam, from the hand on.
static void setCapsules(EftHitRec *record, const EftShotHit &hit)
{
    ColCapsule *now = EftHitArena_AllocBox(), *before = EftHitArena_AllocBox();
    ColCapsule_Set(now, &hit.hand, &hit.path.head, hit.radius);
    ColCapsule_Set(before, &hit.hand, &hit.path.tail, hit.radius);
    EftHit_SetShapeBoxes(record, now, before);
}

// It may still fade or, as a skill's, fly on. But whoever has guarded it or taken it in would have to do so again in
// each frame, and it would hurt after another shot has beaten it.
static bool isSpent(const BtlTask *task)
{
    constexpr u32 kSpent = kContactAbsorbed | kContactClash;

    // A guard uses the shot up only if its contacts don't repeat; absorbing or a clash does so in
    // both cases.
    return task->tag & (task->tag & kContactRepeats ? kSpent : kSpent | kContactGuard);
}

void EftShot_AddHit(BtlTask *task, EftShotSlot *slot, const EftShotHit &hit)
{
    if (isSpent(task) || (hit.shape != EftShotHit::kSpheres && hit.shape != EftShotHit::kCapsules))
        return;
    EftHitRec *record = EftHit_GetNew();
    record->origin = hit.path.origin;
    record->position = hit.path.head;
    record->previousPosition = hit.path.tail;
    record->velocity = hit.path.velocity;
    record->flags = hit.flags;
    record->task = task;
    record->technique = slot;
    if (hit.shape == EftShotHit::kSpheres)
        setSpheres(record, hit);
    else
        setCapsules(record, hit);
    EftHit_Add(record);
}

void EftShotKind_AddHitAt(BtlTask *task, const EftShotPath *path, u32 flags)
{
    EftShotWork *shot = workOf(task);
    const EftShotParam &parameters = *shot->slot->parameters;
    if (!(parameters.flags & EftShotParam::kHits))
        return;
    // The width must be brought up to date first, as it scales the radius: a hit size of 2 and a
    // width of 1.5 give 3.
    EftEmit_UpdateTrailWidth(shot->bind, &shot->emitters);
    EftShot_AddHit(task, shot->slot,
                   {*path, shot->hitSize * shot->emitters.width.value, parameters.hitShape,
                    shot->nodes.slots[EftEmitNodes::kFire].positions[0], flags});
}

void EftShotKind_AddHit(BtlTask *task, u32 flags)
{
    EftShotKind_AddHitAt(task, &workOf(task)->path, flags);
}

// Stops under the same condition as EftShotKind_Begin, so a stopped fighter's shot rests in both
// halves of the frame.
i32 EftShotKind_BeginPost(BtlTask *task)
{
    EftShotWork *shot = workOf(task);
    if (BtlScene_IsCharStopped(EftShotKind_GetActor(shot)))
        return 0;
    EftEmit_UpdateAlive(shot->bind, &shot->emitters);
    return 1;
}

// Holds for one frame and must be renewed by the result. The tail moves as far as the head, which
// keeps the path's length: with head 100, tail 60 and the task at 90, they become 90 and 50.
void EftShotKind_Pin(BtlTask *task)
{
    EftShotWork *shot = workOf(task);
    shot->flags &= ~EftShotWork::kPinned;
    if (!(task->result & kHitHolds))
        return;
    Vec4 way;
    Vec3_Sub(&way, &task->position, &shot->path.head);
    Vec3_Add(&shot->path.tail, &shot->path.tail, &way);
    shot->path.head = task->position;
    shot->flags |= EftShotWork::kPinned;
}

void EftShotKind_TakeResult(BtlTask *task)
{
    EftShotKind_Pin(task);
    if (task->result >= kHitStopped)
        EftShotKind_End(workOf(task));
}

// Returns 1 for a fighter hit without guard, even if the stage was touched as well. Each of these
// contacts stops further hits. A guard or the stage alone also begins the end, while after a
// strike kEnding is left to the caller. The end timer waits for a result of at least kHitStopped.
i32 EftShotKind_TakeStrike(BtlTask *task)
{
    EftShotWork *shot = workOf(task);
    EftShotKind_Pin(task);
    const u32 contacts = task->tag & (kContactFighter | kContactGuard | kContactStage);
    const bool strikes = contacts & kContactFighter && !(contacts & kContactGuard);
    if (contacts)
        shot->flags &= ~EftShotWork::kHits;
    if (contacts && !strikes)
        shot->flags |= EftShotWork::kEnding;
    if (task->result >= kHitStopped) {
        shot->flags |= EftShotWork::kTimerRuns;
        shot->flags &= ~EftShotWork::kHits;
    }
    return strikes;
}
