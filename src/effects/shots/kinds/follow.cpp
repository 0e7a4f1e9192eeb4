// Shots that stay on the fighter's body and hit what he touches.
#include "battle/fighter.h"
#include "effects/hits.h"
#include "effects/maths.h"
#include "effects/shots/kinds.h"
#include "effects/shots/skeleton.h"
#include "objects/nodes.h"

static constexpr u32 kFollowSize = 1456;
static_assert(sizeof(EftShotWork) <= kFollowSize);

static EftShotWork *workOf(const BtlTask *task)
{
    return static_cast<EftShotWork *>(task->work.get());
}

static void initGroup(BtlTask *task, void *slot)
{
    EftShotGroup_Init<EftShotGroup>(task, slot, kFollowSize);
}

static void init(BtlTask *task, void *slot)
{
    EftShotKind_Init<EftShotWork>(task, slot);
}

// Given to EftShotKind_Fly in place of the usual launch. Origin and head both begin at the body
// node, as there is no hand to leave, and kHits is set here.
static void launch(BtlTask *task)
{
    EftShotWork *shot = workOf(task);
    shot->path.origin = shot->path.head = EftShot_GetNode(EftShotKind_GetActor(shot), kNodeBody);
    shot->flags |= EftShotWork::kHits;
}

// The travelling step has nothing to do, since follow places the path in every frame that update
// gets through, whatever the step.
static void stay(BtlTask *) {}

static void follow(EftShotWork *shot)
{
    const i32 actor = EftShotKind_GetActor(shot);
    // The tail must take the old head before the head moves on, so that the path covers what the
    // body moved since the last frame.
    shot->path.tail = shot->path.head;
    shot->path.head = EftShot_GetNode(actor, kNodeBody);
    // Taken between the body and neck nodes, so it turns with the fighter's trunk; the blur uses
    // it too.
    shot->direction = EftMath_GetDirection(shot->path.head, EftShot_GetNode(actor, kNodeNeck));
    shot->direction.w = 1.0_r;
}

// Always, whatever the slot says of hits.
static void addHit(BtlTask *task)
{
    EftShotWork *shot = workOf(task);
    // The width has to be brought up to date first, because it scales the hit below: a hit size of
    // 2 at width 0.5 gives 1.
    EftEmit_UpdateTrailWidth(shot->bind, &shot->emitters);
    EftShot_AddHit(task, shot->slot,
                   {shot->path,
                    shot->hitSize * shot->emitters.width.value,
                    EftShotHit::kSpheres,
                    {},
                    EftHitRec::kNeverMeetsStage});
}

static void update(BtlTask *task)
{
    EftShotWork *shot = workOf(task);
    if (!EftShotKind_Begin(task))
        return;
    EftShotKind_Fly(task, {launch, stay});
    EftShotKind_TestCancel(shot);
    // Comes after the launch, whose head becomes the tail here. In that frame both are the same
    // body node, so the path has no length yet.
    follow(shot);
    EftShotKind_RunEmitters(shot);
    EftShotKind_UpdateBlur(shot, &shot->direction);
    if (EftShotKind_UpdateFadingEnd(task))
        addHit(task);
}

static void postUpdate(BtlTask *task)
{
    EftShotWork *shot = workOf(task);
    if (!EftShotKind_BeginPost(task))
        return;
    if (task->tag & kContactFighter)
        EftEmit_StartMarked(shot->bind, &shot->emitters);
    // A guarded contact takes kHits away just as a full one does, but only contact with the
    // fighter starts the marked emitters above.
    if (task->tag & (kContactFighter | kContactGuard))
        shot->flags &= ~EftShotWork::kHits;
}

static void term(BtlTask *task)
{
    BtlCharApi_SetBeamFired(EftShotKind_GetActor(workOf(task)));
}

const BtlTaskClass gEftFollowGroupClass = {
    EftShotGroup_Update, initGroup, EftShotGroup_Term, nullptr, nullptr, nullptr};
const BtlTaskClass gEftFollowClass = {update, init, term, postUpdate, EftShotKind_Reset, nullptr};
