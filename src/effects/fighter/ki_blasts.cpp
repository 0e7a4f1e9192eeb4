// Balls of ki that fly straight on or after the opponent. He can turn them back.
#include "effects/fighter/ki_blasts.h"

#include "battle/fighter.h"
#include "battle/queries/blasts.h"
#include "battle/scene.h"
#include "battle/tag.h"
#include "effects/aim.h"
#include "effects/effect_class.h"
#include "effects/fighter/kinds.h"
#include "effects/fighter/set_effect.h"
#include "effects/hits.h"
#include "effects/ki_request.h"
#include "objects/nodes.h"
#include "sys/math/vector.h"

#include <utility>

// Flies a ball of ki as a task of its own. In each frame update moves it, counts its life, runs
// its emitters and leaves a hit record; postUpdate then reads the contacts in the task's tag and
// stops the blast or turns it back. Once kEnds is set the blast gives no more hits, but the task
// lives on until its emitters have had their closing frames. Turning back swaps owner and turner
// in the blast's own request, so aim and hits go by the new owner from then on.
struct KiBlast : EftSetEffect {
    // Of flags. A blast that ends stands still and can't hit any more.
    static constexpr u32 kStarted = kFirstOwn, kMoved = kFirstOwn << 1; // it first moves in its second frame
    static constexpr u32 kHomes = kFirstOwn << 2;
    static constexpr u32 kDeflected = kFirstOwn << 3; // it can't be turned again
    static constexpr u32 kStopped = kFirstOwn << 4;   // by what it hit

    EftKiReq request;
    Vec4 origin, previousPosition;
    i32 life; // frames
};
static_assert(sizeof(KiBlast) <= 1504);

static KiBlast *blastOf(const BtlTask *task)
{
    return static_cast<KiBlast *>(task->work.get());
}

static void init(BtlTask *task, void *argument)
{
    const auto *request = static_cast<const EftKiReq *>(argument);
    KiBlast *blast =
        EftSetEffect_Init<KiBlast>(task, EftChar_GetBind(task), request->owner, kEftKiBlast, request->size);
    blast->request = *request;
    // Whoever is the target now becomes the owner if the blast is turned back.
    blast->request.turner = static_cast<i16>(TagBattle_Target(request->owner));
    blast->life = request->frames;
    blast->direction = request->direction;
    BtlCharApi_GetNodePos(request->owner, request->node, &blast->position);
    // The first hit path runs from the chest to the hand, not from the hand on.
    BtlCharApi_GetNodePos(request->owner, kNodeChest, &blast->previousPosition);
    blast->origin = blast->position;
    EftSetEffect_Ask(blast, EftEmitNodes::kFire, request->node);
    EftEmit_RefreshFixedNodes(request->owner, &blast->nodes); // once: what stays behind doesn't follow the hand
    // Decided once, when it is fired: a lock gained later doesn't make it home.
    if (BtlCharApi_IsLockedOn(request->owner))
        blast->flags |= KiBlast::kHomes;
}

static void move(KiBlast *blast)
{
    const EftKiReq &request = blast->request;
    // The direction is turned before the step, so the step already follows it.
    if (blast->flags & KiBlast::kHomes)
        EftAim_Home(&blast->direction, &blast->position, &blast->direction, request.owner, request.speed,
                    request.turnRate);
    // The first frame only sets kStarted. The second takes a step but keeps the chest as
    // previousPosition; from the third on that is where the last step ended.
    if (blast->flags & KiBlast::kStarted) {
        if (blast->flags & KiBlast::kMoved)
            blast->previousPosition = blast->position;
        // An ending blast stands still, while previousPosition still catches up with it.
        if (!(blast->flags & KiBlast::kEnds))
            Vec3_ScaleAdd(&blast->position, &blast->direction, &blast->position, request.speed);
        blast->flags |= KiBlast::kMoved;
    }
    blast->flags |= KiBlast::kStarted;
}

static void addHit(BtlTask *task, KiBlast *blast)
{
    EftHitRec *hit = EftHit_GetNew();
    hit->origin = blast->origin;
    hit->position = blast->position;
    hit->previousPosition = blast->previousPosition;
    hit->velocity = blast->direction;
    hit->task = task;
    // Points into the task's work, so the record sees the present owner, and must not outlive the
    // task.
    hit->blast = &blast->request;
    EftHit_AddSpheres(hit, blast->request.size * blast->emitters.width.value);
}

static void update(BtlTask *task)
{
    KiBlast *blast = blastOf(task);
    // A stop holds everything, the count of life too.
    if (BtlScene_IsEffectStopped(blast->request.owner, blast->effectClass))
        return;
    if (!(blast->flags & KiBlast::kStopped))
        move(blast);
    // Counted after the move: with a life of 30 the blast still moves in its 30th update, but
    // leaves no hit there.
    if (--blast->life <= 0)
        blast->flags |= KiBlast::kEnds;
    EftEmit_RunAll(EftSetEffect_GetRun(blast), blast->events, blast->flags & KiBlast::kEnds, 0);
    if (blast->flags & KiBlast::kEnds) {
        // Compared before it is raised: counting from 0 with endFrames 10, the twelfth ending
        // update kills the task.
        if (blast->endFrame++ > blast->bind->set->endFrames)
            BtlTask_SetDead(task);
    } else if (blast->request.hits) {
        addHit(task, blast);
    }
}

// It jumps to where it has met something, and its trail begins anew there.
static void jump(KiBlast *blast, const Vec4 &contact)
{
    blast->position = contact;
    EftSetEffect_Warp(blast);
    // A set without ribbons has no part here. The others restart, or a ribbon would stretch from
    // the old place to the contact.
    const EftEmitBind::Part &ribbons = blast->bind->parts[kEmitRibbons];
    for (i32 i = 0; ribbons.part && i < ribbons.part->records; i++)
        blast->emitters.flags[ribbons.firstRecord + i] |= EftEmitState::kRestartsNext;
}

static void stop(KiBlast *blast, const Vec4 &contact)
{
    blast->life = 0;
    blast->flags |= KiBlast::kEnds;
    // The tag can still hold the stop in later frames. The blast then keeps the place of its first
    // contact.
    if (blast->flags & KiBlast::kStopped)
        EftSetEffect_Warp(blast);
    else
        jump(blast, contact);
    blast->flags |= KiBlast::kStopped;
}

static void turnBack(BtlTask *task, KiBlast *blast)
{
    EftKiReq *request = &blast->request;
    // Swapped first, since the direction below is asked for the new owner.
    std::swap(request->owner, request->turner);
    BtlCharApi_GetDeflectDir(request->owner, &blast->direction);
    // A deflected blast flies straight on with the life it has left. Otherwise it gets its full
    // life back, keeps homing if it did, and can be turned again.
    if (task->tag & kContactDeflected) {
        blast->flags &= ~KiBlast::kHomes;
        blast->flags |= KiBlast::kDeflected;
    } else {
        blast->life = request->frames;
    }
    jump(blast, task->position);
    // Without this the same contact would turn it back again in the next frame.
    task->tag &= ~u32{kContactTurned};
}

static void postUpdate(BtlTask *task)
{
    KiBlast *blast = blastOf(task);
    EftEmit_UpdateAlive(blast->bind, &blast->emitters);
    blast->events = 0;
    // A stop goes before a turn when both are in the tag.
    if (task->tag & kContactStops)
        stop(blast, task->position);
    else if (task->tag & kContactTurned && !(blast->flags & KiBlast::kDeflected))
        turnBack(task, blast);
}

static const BtlTaskClass gEftKiBlastClass = {update, init, nullptr, postUpdate, EftSetEffect_Reset, nullptr};

void EftKiBlast_Fire(const EftKiReq *request)
{
    // Any type but 0 counts as charged.
    const EftCharKind kind = request->type == 0 ? kKindKiBlast : kKindChargedKiBlast;
    EftKiReq copy = *request;
    BtlTaskList_AddTail(EftChar_GetListUnder(request->owner, kind, gEftCharSetMgrClass), &gEftKiBlastClass, &copy);
}
