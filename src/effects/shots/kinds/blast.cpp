// Blasts and beams: they leave the hand and fly, perhaps after the opponent. Some grow with the charge.
#include "battle/fighter.h"
#include "effects/hits.h"
#include "effects/shots/kinds.h"
#include "effects/shots/manager.h"
#include "effects/shots/skeleton.h"
#include "sys/math/vector.h"

#include <algorithm>

struct Blast : EftShotWork {
    static constexpr u32 kFixedSize = kFirstOwn;  // the charge doesn't change it
    static constexpr u32 kGrows = kFirstOwn << 1; // after it has left

    Real charge; // 0 to 1
    Vec4 blurDirection;
};

// The group is given this size for the work of its shots, so a field added to Blast must still fit
// into it.
static constexpr u32 kBlastSize = 1472;
static_assert(sizeof(Blast) <= kBlastSize);

static void initGroup(BtlTask *task, void *slot)
{
    EftShotGroup_Init<EftShotGroup>(task, slot, kBlastSize);
}

static void init(BtlTask *task, void *slot)
{
    enum Technique : i16 { kNeverCharged = 331, kGrowing = 616, kStored = 717 };

    Blast *blast = EftShotKind_Init<Blast>(task, slot);
    const i32 actor = EftShotKind_GetActor(blast);
    switch (blast->slot->parameters->technique) {
    case kGrowing:
        // The ratio is taken once, here. kFixedSize keeps growInHand from overwriting it, since
        // fly needs it again when the shot leaves the hand.
        blast->charge = BtlCharApi_GetStrengthenRatio(actor);
        blast->baseSize += blast->charge * 0.3_r;
        blast->flags |= Blast::kFixedSize | Blast::kGrows;
        break;
    case kStored:
        blast->charge = BtlCharApi_GetStackRatio(actor);
        // The stored ratio counts up to 0.7: with a base size of 1, a ratio of 0.5 gives 1.3 and a
        // full one 1.5.
        blast->baseSize = std::min(blast->charge, 0.7_r) + blast->baseSize * 0.8_r;
        blast->flags |= Blast::kFixedSize;
        break;
    case kNeverCharged:
        blast->flags |= Blast::kFixedSize;
        break;
    default:
        break;
    }
    blast->emitSize = blast->hitSize = blast->baseSize;
    EftShotKind_TakeSpeed(blast, 1);
}

static void growInHand(Blast *blast)
{
    if (blast->flags & Blast::kFixedSize)
        return;
    blast->charge = BtlCharApi_GetTechCharge(EftShotKind_GetActor(blast));
    // What is seen swells with the charge while the hit keeps the base size: base 2 at charge 0.5
    // is shown at 2.5 and hits at 2.
    blast->emitSize = blast->baseSize * (blast->charge * 0.5_r + 1.0_r);
    blast->hitSize = blast->baseSize;
}

static bool growsInFlight(const Blast &blast)
{
    return blast.flags & Blast::kGrows && blast.charge > 0.0_r;
}

static void fly(BtlTask *task, Blast *blast)
{
    if (!(blast->flags & Blast::kStarted))
        return;
    // The step is read before EftShotKind_Fly, which can move the stage on. The tests below thus
    // go by the step at which the frame began, and comparing it with the stage afterwards finds
    // the one frame in which the shot leaves.
    const u8 step = task->stage;
    const EftShotParam &parameters = *blast->slot->parameters;
    if (step == kStepWaits)
        growInHand(blast);
    if (step == kStepFlies && growsInFlight(*blast) && blast->emitSize < blast->baseSize)
        blast->emitSize = std::min(blast->emitSize + 0.1_r, blast->baseSize);
    // A technique that goes on keeps its shot moving after the last step, by adding the velocity
    // here.
    if (step == kStepIsOver && parameters.flags & EftShotParam::kGoesOn)
        Vec3_Add(&blast->path.head, &blast->path.head, &blast->path.velocity);
    EftShotKind_Fly(task);
    // Only the target size is raised here. emitSize stays behind and closes the gap by at most 0.1
    // a frame in flight. At charge 0.5 and a parameter size of 1 the target is 1.6.
    if (step == kStepWaits && task->stage == kStepLeaves && growsInFlight(*blast))
        blast->baseSize = blast->charge * 0.3_r * 4.0_r + parameters.size;
}

static void update(BtlTask *task)
{
    Blast *blast = static_cast<Blast *>(task->work.get());
    if (!EftShotKind_Begin(task))
        return;
    EftShot_PlayFireSound(blast->slot);
    fly(task, blast);
    EftShotKind_TestCancel(blast);
    EftShotKind_RunEmitters(blast);
    EftShotKind_UpdateSpeed(blast);
    EftShotKind_UpdateBlur(blast, &blast->blurDirection);
    // The hit comes last, when path, size and speed have their values for this frame, and is left
    // out once the end says so.
    if (EftShotKind_UpdateFadingEnd(task))
        EftShotKind_AddHit(task);
}

static void postUpdate(BtlTask *task)
{
    Blast *blast = static_cast<Blast *>(task->work.get());
    if (!EftShotKind_BeginPost(task))
        return;
    if (task->tag & kContactFighter) {
        EftEmit_StartMarked(blast->bind, &blast->emitters);
        // Contact with a fighter takes kHits away from a shot that hits once; other contacts leave
        // the flag alone here.
        if (blast->slot->parameters->flags & EftShotParam::kHitsOnce)
            blast->flags &= ~Blast::kHits;
    }
    EftShotKind_TakeResult(task);
}

const BtlTaskClass gEftBlastMgrClass = {EftShotGroup_Update, initGroup, EftShotGroup_Term, nullptr, nullptr, nullptr};
const BtlTaskClass gEftBlastClass = {update, init, EftShotKind_Term, postUpdate, EftShotKind_Reset, nullptr};
