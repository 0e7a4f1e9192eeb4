/*
 * Plays the emitter effects of hits and blasts. The manager loads every set in kSets once and owns
 * a list of impact tasks; the spawn functions pack a request and add a task to it. init then picks
 * the set, events and scale, and update places and runs the emitters until they end. All of this
 * hangs on gEftImpact, which initManager sets and termManager clears; spawn drops requests while
 * it is null.
 */
#include "effects/impacts.h"

#include "battle/scene.h"
#include "effects/effect_class.h"
#include "effects/fighter/set_effect.h"
#include "effects/managers.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

// The values choose the row in getEvents, so the order there must follow this one.
enum ImpactKind : i32 { kHit, kBlast };

// Where an emitter set lies in the common pack, and which request it belongs to. The first one of a kind also serves
// for numbers that it doesn't know.
struct ImpactSet {
    i32 entry;
    ImpactKind kind;
    i32 first, last;
};

// The position here is also the position in ImpactMgr::sets: initManager loads by it and getSet
// turns a match back into it. Keep the most general set of a kind first, as unknown numbers fall
// back to it.
static constexpr ImpactSet kSets[] = {
    {12, kHit, 0, 3},    {32, kHit, 4, 6},    {37, kHit, 7, 10},    {76, kHit, 11, 13},    {102, kHit, 14, 14},
    {115, kHit, 15, 16}, {136, kBlast, 0, 0}, {145, kBlast, 1, 1},  {164, kBlast, 2, 2},   {185, kBlast, 3, 4},
    {242, kBlast, 5, 6}, {282, kBlast, 7, 8}, {311, kBlast, 9, 10}, {344, kBlast, 11, 12},
};

struct ImpactReq {
    ImpactKind kind;
    EftImpactReq impact;
    Real scale; // of a hit, 0 or less: by the fighter's size
    Real rises;
};

struct Impact : EftSetEffect {
    static constexpr u32 kEnded = kFirstOwn;

    Real rises;
};
static_assert(sizeof(Impact) <= 1376);

struct ImpactMgr {
    EftEmitBind sets[std::size(kSets)];
    Ref<BtlTaskList> impacts;
};

static Ref<ImpactMgr> gEftImpact; // null outside battles

static Impact *impactOf(const BtlTask *task)
{
    return static_cast<Impact *>(task->work.get());
}

// Hit 12 lies in 11 to 13 and gives index 3. Hit 20 is in no range and gives the first hit set,
// index 0; blast 13 likewise gives index 6.
static const EftEmitBind *getSet(ImpactKind kind, i32 number)
{
    const auto isOfKind = [=](const ImpactSet &set) { return set.kind == kind; };
    const ImpactSet *set = std::find_if(std::begin(kSets), std::end(kSets), [=](const ImpactSet &candidate) {
        return isOfKind(candidate) && number >= candidate.first && number <= candidate.last;
    });
    if (set == std::end(kSets))
        set = std::find_if(std::begin(kSets), std::end(kSets), isOfKind);
    return &gEftImpact->sets[set - kSets];
}

// The sets of several numbers are one: each number asks for records of its own events.
static u32 getEvents(ImpactKind kind, i32 number)
{
    // One column for each number from 0 to 16. Hits 4, 5 and 6 share a set, for example, and ask
    // for the start, fire and first cue events in turn. A 0 asks for none.
    constexpr i32 kNumbers = 17;
    constexpr u32 kFive = kEventCue1 | kEventCue3;
    constexpr u32 kEvents[][kNumbers] = {
        {kEventStart, kEventStart, kEventCue1, kEventCue2, kEventStart, kEventFire, kEventCue1, kEventStart, kEventFire,
         kEventCue1, kEventCue2, kEventStart, kEventFire, kEventCue1, kEventStart, kEventStart, kEventFire},
        {kEventStart, kEventStart, kEventStart, kEventStart, kEventFire, kEventStart, kEventFire, kEventStart,
         kEventFire, kEventStart, kEventFire, kEventStart, kEventFire, 0, 0, kFive, kEventStart | kEventFire}};

    // Unknown numbers get the start event, to go with the fallback set from getSet.
    return number >= 0 && number < kNumbers ? kEvents[kind][number] : u32{kEventStart};
}

// A blast's scale is taken as it is, even 0. A hit without one follows the fighter, who counts as
// at least 0.7: a fighter of 1.0 gives 0.75, one of 0.5 gives 0.525, and set 1 makes it 1.2 times
// as much, so 0.9 for the first.
static Real getScale(const ImpactReq &request)
{
    constexpr i32 kStrong = 1;

    if (request.kind == kBlast || request.scale > 0.0_r)
        return request.scale;
    const i32 actor = request.impact.actor;
    const Real height = BtlScene_GetCharScale(actor < BtlScene_GetCharCount() ? actor : 0); // or he is a partner
    const Real scale = std::max(height, 0.7_r) * 0.75_r;
    return request.impact.set == kStrong ? scale * 1.2_r : scale;
}

static void place(Impact *impact)
{
    // Slot n belongs to the event bit n places above kEventStart; only slots whose events were
    // asked for get a place.
    for (i32 slot = 0; slot < EftEmitNodes::kSlots; slot++)
        if (impact->events & u32{kEventStart} << slot)
            EftEmit_SetNode(&impact->nodes, slot, EftEmitNode::kPlace, &impact->position);
}

static void init(BtlTask *task, void *argument)
{
    const auto &request = *static_cast<const ImpactReq *>(argument);
    // Clears the whole record, so it has to come before any field is set.
    Impact *impact = EftKind_Begin<Impact>(task);
    impact->bind = getSet(request.kind, request.impact.set);
    impact->actor = request.impact.actor;
    impact->effectClass = kEftImpact;
    impact->events = getEvents(request.kind, request.impact.set);
    impact->scale = getScale(request);
    impact->position = request.impact.position;
    Vec3_Normalize(&impact->direction, &request.impact.direction);
    impact->direction.w = 1.0_r;
    impact->rises = request.rises;
    EftEmit_InitState(impact->bind, &impact->emitters);
}

static void update(BtlTask *task)
{
    Impact *impact = impactOf(task);
    // Returns before the move, so a stopped impact neither rises nor ages.
    if (BtlScene_IsEffectStopped(impact->actor, impact->effectClass))
        return;
    // Up is towards negative y, hence the minus.
    impact->position.y -= impact->rises;
    place(impact);
    EftSetEffect_Run(impact);
    // The end takes two updates: the one that finds it sets the flag, and the next one runs the
    // effect once more and then ends the task.
    if (impact->flags & Impact::kEnded)
        BtlTask_SetDead(task);
    else if (EftSetEffect_TestEnd(impact))
        impact->flags |= Impact::kEnded;
}

static void postUpdate(BtlTask *task)
{
    Impact *impact = impactOf(task);
    if (!BtlScene_IsTimeStopped() && !EftSetEffect_EndFrame(impact))
        impact->flags |= Impact::kEnds;
}

static void term(BtlTask *task)
{
    // Clears kEftAlive too, so EftKind_Get gives null for a handle that somebody still holds.
    impactOf(task)->flags = 0;
}

static const BtlTaskClass gEftImpactClass = {update, init, term, postUpdate, EftSetEffect_Reset, nullptr};

static void initManager(BtlTask *task, void *)
{
    constexpr u32 kImpacts = 30;

    // Comes zeroed from the current pool, which the effect layer must have chosen before.
    gEftImpact = EftKind_New<ImpactMgr>();
    for (u32 i = 0; i < std::size(kSets); i++)
        EftEmit_LoadSet(nullptr, &gEftImpact->sets[i], nullptr, kEmitFromCommonPack, kSets[i].entry);
    gEftImpact->impacts = BtlTask_CreateChildList(task, kImpacts, sizeof(Impact));
}

static void updateManager(BtlTask *)
{
    for (EftEmitBind &set : gEftImpact->sets)
        EftEmit_BeginFrame(&set);
}

static void termManager(BtlTask *)
{
    // The memory stays with the pool; without the pointer, late requests do nothing.
    gEftImpact = nullptr;
}

const BtlTaskClass gEftImpactMgrClass = {updateManager, initManager, termManager, nullptr, nullptr, nullptr};

static void spawn(ImpactReq request)
{
    if (gEftImpact)
        BtlTaskList_AddTail(gEftImpact->impacts, &gEftImpactClass, &request);
}

void EftImpact_SpawnHit(const EftImpactReq *request)
{
    // A scale of 0 leaves the size to the fighter, see getScale.
    EftImpact_SpawnHitScaled(request, 0.0_r);
}

void EftImpact_SpawnHitScaled(const EftImpactReq *request, Real scale)
{
    spawn({kHit, *request, scale, 0.0_r});
}

void EftImpact_SpawnBlast(const EftImpactReq *request, Real scale, Real rises)
{
    spawn({kBlast, *request, scale, rises});
}
