// Sweeps: a beam that stays at the hand and swings sideways through the opponent. It ends where it meets the stage,
// which bursts there a moment later.
#include "battle/fighter.h"
#include "core/math/library.h"
#include "effects/hits.h"
#include "effects/impacts.h"
#include "effects/maths.h"
#include "effects/shots/kinds.h"
#include "effects/shots/skeleton.h"
#include "objects/nodes.h"
#include "stages/breakables/breakables.h"
#include "stages/trace.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

// A contact is kept here until its burst is due. isActive is 0 for a free place; updateMarks
// counts framesLeft down and frees the place after the burst.
struct SweepMark {
    Vec4 position;
    i32 isActive;
    Real framesLeft;
};

struct Sweep : EftShotWork {
    static constexpr u32 kPlaced = kFirstOwn; // its far end

    Vec4 pivot;
    Real angle;
    // meetStage takes at most one place per travel, and each is held for ten counts and a burst.
    // With one travel an update that makes 11 in use at once, so 15 leave room to spare.
    SweepMark marks[15];
};

static constexpr u32 kSweepSize = 1952;
static_assert(sizeof(Sweep) <= kSweepSize);

static Sweep *workOf(const BtlTask *task)
{
    return static_cast<Sweep *>(task->work.get());
}

static void initGroup(BtlTask *task, void *slot)
{
    EftShotGroup_Init<EftShotGroup>(task, slot, kSweepSize);
}

static void init(BtlTask *task, void *slot)
{
    constexpr Real kFirstAngle = Real::fromBits(0xBE545245); // some 12 degrees

    Sweep *sweep = EftShotKind_Init<Sweep>(task, slot);
    sweep->angle = kFirstAngle;
    EftShotKind_TakeSpeed(sweep, 0);
}

static void launch(BtlTask *task)
{
    EftShotKind_Launch(task);
    workOf(task)->pivot = workOf(task)->path.origin;
}

// It reaches a little farther than the opponent.
static Real getLength(i32 actor)
{
    constexpr Real kMost = 800.0_r;

    const Vec4 from = EftShot_GetNode(actor, kNodeBody),
               to = EftShot_GetNode(BtlCharApi_GetOpponentObjId(actor), kNodeBody);
    // At a distance of 300 the beam is 350 long; from 750 on it stays at 800.
    return std::min(Vec3_Dist(&to, &from) + 50.0_r, kMost);
}

// The far end is built afresh on each call: a reach along z is turned by the sweep angle and to
// the shot's direction, then set at the pivot. On a level shot the first angle of some -12 degrees
// thus puts the beam about 24 degrees to one side.
static void swing(Sweep *sweep)
{
    constexpr Real kRate = Real::fromBits(0x3C9A6A61);

    const Vec4 &direction = sweep->direction;
    Vec4 reach = {0.0_r, 0.0_r, getLength(EftShotKind_GetActor(sweep)), 1.0_r};
    Mtx turn;
    Mtx_StoreIdentity(&turn);
    Mtx_RotateY(&turn, &turn, sweep->angle);
    Mtx_MulVec4(&reach, &turn, &reach);
    // The angle counts twice: this goes on from the turn above.
    Mtx_RotateX(&turn, &turn, Port_asinf(-direction.y));
    Mtx_RotateY(&turn, &turn, Port_atan2f(direction.x, direction.z));
    Mtx_MulVec4(&reach, &turn, &reach);
    Vec3_Add(&sweep->path.head, &reach, &sweep->pivot);
    // The first far end has none before it. Setting the tail there too keeps the first stretch
    // from running all the way out from the launch point.
    if (!(sweep->flags & Sweep::kPlaced))
        sweep->path.tail = sweep->path.head;
    sweep->flags |= Sweep::kPlaced;
    sweep->angle = EftMath_WrapAngle(sweep->angle + kRate);
}

// Without a free mark the beam goes on through the stage.
static void meetStage(Sweep *sweep, const StgColHit &contact)
{
    SweepMark *mark = std::ranges::find(sweep->marks, 0, &SweepMark::isActive);
    if (mark == std::end(sweep->marks))
        return;
    const Vec4 back = EftMath_GetDirection(contact.point, sweep->pivot);
    *mark = {{}, 1, 10.0_r};
    // Half the beam's width back towards the hand, so that the burst stands before the surface and
    // not in it. A hit size of 2 and a width of 10 give 10 units.
    Vec3_ScaleAdd(&mark->position, &back, &contact.point, sweep->hitSize * sweep->emitters.width.value * 0.5_r);
    mark->position.w = 1.0_r;
    sweep->path.head = mark->position;
    const Vec4 way = EftMath_GetDirection(sweep->pivot, sweep->path.head);
    if (contact.object >= 0)
        BtlStage_DestroyObjByAttack(EftShotKind_GetActor(sweep), contact.object, &way);
}

// Whoever is hit out of it swings no more: new marks would keep it alive for ever.
static void travel(BtlTask *task)
{
    Sweep *sweep = workOf(task);
    if (sweep->flags & Sweep::kEnding)
        return;
    // The old far end must be saved before swing overwrites it, and the trace needs the new one,
    // so the order of these steps is fixed.
    sweep->path.tail = sweep->path.head;
    sweep->pivot = sweep->nodes.slots[EftEmitNodes::kFire].positions[0];
    swing(sweep);
    ColSeg beam;
    ColSeg_Set(&beam, &sweep->pivot, &sweep->path.head);
    if (StgCol_TraceSegment(&beam))
        meetStage(sweep, *StgCol_GetHit());
}

static void burst(const Sweep &sweep, const SweepMark &mark)
{
    const EftShotParam &parameters = *sweep.slot->parameters;
    if (parameters.stageImpact < 0)
        return;
    // The direction is that of the beam now, not at the contact: it may have swung on while the
    // mark waited.
    const EftImpactReq impact = {mark.position, EftMath_GetDirection(sweep.pivot, sweep.path.head),
                                 parameters.stageImpact, EftShotKind_GetActor(&sweep), 0};
    EftImpact_SpawnBlast(&impact, parameters.stageImpactScale, 1.0_r);
}

// Returns whether one of them still waits.
static bool updateMarks(Sweep *sweep)
{
    bool isAnyWaiting = false;
    for (SweepMark &mark : sweep->marks) {
        if (!mark.isActive)
            continue;
        // A mark set in this update is already counted once here, so ten calls wait and the
        // eleventh bursts.
        if (mark.framesLeft > 0.0_r) {
            mark.framesLeft -= 1.0_r;
            isAnyWaiting = true;
        } else {
            burst(*sweep, mark);
            mark.isActive = 0;
        }
    }
    return isAnyWaiting;
}

static void update(BtlTask *task)
{
    Sweep *sweep = workOf(task);
    if (!EftShotKind_Begin(task))
        return;
    EftShotKind_Fly(task, {launch, travel});
    EftShotKind_TestCancel(sweep);
    EftShotKind_RunEmitters(sweep);
    if (EftShotKind_UpdateFadingEnd(task, updateMarks(sweep)))
        EftShotKind_AddHit(task, EftHitRec::kNeverMeetsStage);
}

static void postUpdate(BtlTask *task)
{
    // One contact with the fighter or his guard takes the hits away, and nothing here gives them
    // back while the beam swings on.
    if (EftShotKind_BeginPost(task) && task->tag & (kContactFighter | kContactGuard))
        workOf(task)->flags &= ~Sweep::kHits;
}

const BtlTaskClass gEftSweepGroupClass = {EftShotGroup_Update, initGroup, EftShotGroup_Term, nullptr, nullptr, nullptr};
const BtlTaskClass gEftSweepClass = {update, init, EftShotKind_Term, postUpdate, EftShotKind_Reset, nullptr};
