/*
 * Tells the effects of a shot, by fighter and frame, which moments of its technique have come. One
 * task clears the fighters' events in each update; a child task for each watched shot then adds
 * events from marks on the motion or from frame numbers, and dies when the technique ends or
 * breaks off. Others read them with EftTechEvt_GetEvents and ask for a stop, a restart or an early
 * end, which the shot's task takes up in its draw step, where the time is counted.
 */
#include "effects/shots/events.h"

#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/kind.h"
#include "effects/shots/firing_nodes.h"
#include "effects/shots/manager.h"

#include <cstdio>
#include <iterator>

struct TechEvtEntry {
    static constexpr u32 kStop = 1 << 1, kRestart = 1 << 2, kExpire = 1 << 3;

    u32 events; // of this frame
    // Kept over frames until drawEvent has taken them up or a new shot begins.
    u32 requests;
};

struct TechEvtWork {
    Ref<BtlTaskList> tasks;
    Ref<TechEvtEntry> entries; // by fighter
    i32 count;
};

// Of one shot.
struct TechEvt {
    // kCharges and kFires mean that leadLeft or timeLeft is to be counted down; kSkillFired stays
    // set and decides in getBreak how a skill ends.
    static constexpr u32 kCharges = 1 << 1, kFires = 1 << 2, kConnected = 1 << 3, kCounted = 1 << 4,
                         kSkillFired = 1 << 5;

    Ref<EftShotSlot> slot;
    i32 leadLeft, timeLeft;
    i32 time;
    u32 flags;
    i32 frame;
    i32 hasFrames; // the events come at the slot's frame numbers
};
static_assert(sizeof(TechEvt) == 28);

static constexpr u32 kFirstMarks = kEventStart | kEventFire | kEventEnd | kEventCue1 | kEventCue2 | kEventCue3;
static constexpr u32 kLaterMarks = kEventCue4 | kEventCue5 | kEventCue6;

static Ref<TechEvtWork> gEftTechEvt;

static void init(BtlTask *task, void *)
{
    gEftTechEvt = EftKind_New<TechEvtWork>();
    gEftTechEvt->count = BtlScene_GetCharCount();
    gEftTechEvt->entries = EftKind_New<TechEvtEntry>(static_cast<u32>(gEftTechEvt->count));
    gEftTechEvt->tasks = BtlTask_CreateChildList(task, static_cast<u32>(gEftTechEvt->count), sizeof(TechEvt));
}

static void update(BtlTask *)
{
    // Has to run before the shots' tasks, which add their bits to what is left here.
    for (i32 i = 0; i < gEftTechEvt->count; i++)
        gEftTechEvt->entries[i].events = 0;
}

static void term(BtlTask *)
{
    // Null tells EftTechEvt_GetEvents, EftTechEvt_IsWatched and EftTechEvt_Start that there is no
    // manager. The request functions don't ask and need one.
    gEftTechEvt = nullptr;
}

const BtlTaskClass gEftTechEvtClass = {update, init, term, nullptr, nullptr, nullptr};

u32 EftTechEvt_GetEvents(i32 actor)
{
    return gEftTechEvt ? gEftTechEvt->entries[actor].events : 0;
}

i32 EftTechEvt_IsWatched(i32 actor)
{
    const BtlTask *task = gEftTechEvt ? gEftTechEvt->tasks->head.get() : nullptr;
    while (task && static_cast<const TechEvt *>(task->work.get())->slot->request.actor != actor)
        task = task->next;
    return task != nullptr;
}

void EftTechEvt_RequestStop(i32 actor)
{
    TechEvtEntry *entry = &gEftTechEvt->entries[actor];
    entry->requests |= TechEvtEntry::kStop;
    // Taken back from this frame too, so whoever reads the events after this call doesn't see the
    // end.
    entry->events &= ~u32{kEventEnd};
}

static void requestUnlessEnded(i32 actor, u32 request)
{
    TechEvtEntry *entry = &gEftTechEvt->entries[actor];
    if (!(entry->events & kEventEnd))
        entry->requests |= request;
}

void EftTechEvt_RequestRestart(i32 actor)
{
    requestUnlessEnded(actor, TechEvtEntry::kRestart);
}

void EftTechEvt_RequestExpire(i32 actor)
{
    requestUnlessEnded(actor, TechEvtEntry::kExpire);
}

static void initEvent(BtlTask *task, void *arg)
{
    TechEvt *event = static_cast<TechEvt *>(task->work.get());
    *event = *static_cast<const TechEvt *>(arg);
    const EftShotParam &shot = *event->slot->parameters;
    // Only skills can go by frame numbers; -1 means none, and a single other value is enough.
    if (shot.kind == EftShotParam::kSkill)
        for (const i16 frame : shot.eventFrames)
            event->hasFrames |= frame != -1;
    // A stop asked of an earlier shot would otherwise hold this one's clock.
    gEftTechEvt->entries[event->slot->request.actor].requests = 0;
}

static u32 getMarks(i32 actor, u32 events)
{
    u32 marks = 0;
    for (u32 event = kEventStart; event <= kEventCue6; event <<= 1)
        if (events & event && BtlCharApi_ObjTestAttr(actor, EftShot_AttrMaskFromBits(event)))
            marks |= event;
    return marks;
}

static u32 getMarksByFrame(const TechEvt &event)
{
    const EftShotParam &shot = *event.slot->parameters;
    u32 marks = 0;
    // Entry i stands for kEventStart << i: with 12 in entry 1, frame 12 gives kEventStart << 1.
    // The count begins at 0, so -1 never matches.
    for (u32 i = 0; i < std::size(shot.eventFrames); i++)
        if (event.frame == shot.eventFrames[i])
            marks |= u32{kEventStart} << i;
    return marks;
}

static void trace(const TechEvt &event, u32 marks)
{
    if (!EftShot_IsTraced())
        return;
    struct Name {
        u32 event;
        const char *text;
    };
    constexpr Name kNames[] = {{kEventStart, "START"}, {kEventFire, "FIRE"}, {kEventEnd, "END"}};
    for (const Name &name : kNames)
        if (marks & name.event)
            std::printf("tag shot: %s actor=%d frame=%d\n", name.text, event.slot->request.actor, event.frame);
}

// What ends a shot before its own end event, if anything. Who is hit out of a skill that has fired meets both events:
// his shot may fade.
static u32 getBreak(const TechEvt &event)
{
    const i32 actor = event.slot->request.actor;
    const u32 hurt = BtlCharApi_IsStaggering(actor) ? u32{kEventCancel} : 0;
    if (event.slot->parameters->kind != EftShotParam::kSkill)
        return BtlCharApi_IsInTechnique(actor) ? hurt : u32{kEventCancel};
    if (BtlCharApi_IsInSkill(actor))
        return hurt;
    return hurt | (event.flags & TechEvt::kSkillFired ? kEventEnd : kEventCancel);
}

static void updateShot(BtlTask *task, TechEvt *event)
{
    const i32 actor = event->slot->request.actor;
    const bool isSkill = event->slot->parameters->kind == EftShotParam::kSkill;
    u32 marks = getMarks(actor, kLaterMarks);
    // Frame numbers replace the first marks only; the later cues come from the motion in both
    // cases. The number is compared before it goes up, so the first update is frame 0.
    marks |= event->hasFrames ? getMarksByFrame(*event) : getMarks(actor, kFirstMarks);
    event->frame++;
    trace(*event, marks);
    if (marks & kEventStart)
        event->flags |= TechEvt::kCharges;
    if (marks & kEventFire)
        event->flags |= isSkill ? TechEvt::kSkillFired : TechEvt::kFires;
    // Asked after kSkillFired is set, so a skill that fires and is left in the same frame gets an
    // end, not a cancel.
    const u32 broken = getBreak(*event);
    if (marks & kEventEnd || broken)
        BtlTask_SetDead(task);
    // Time that is up sends the end but keeps the task, which goes on watching the motion and
    // sends it again while timeLeft is 0.
    if (event->timeLeft <= 0)
        marks |= kEventEnd;
    gEftTechEvt->entries[actor].events |= marks | broken;
}

static bool isInRush(const EftShotSlot &slot)
{
    constexpr i32 kRush = 5;

    const EftShotParam &shot = *slot.parameters;
    return shot.kind != EftShotParam::kSkill && (shot.attackKind == kRush || BtlCharApi_IsInRushSequence(slot.fighter));
}

// A rush moves his opponent, too, and the motions of both have marks for it.
static void updateRush(BtlTask *task, TechEvt *event)
{
    const i32 actor = event->slot->request.actor;
    u32 *events = &gEftTechEvt->entries[actor].events;
    if (BtlCharApi_IsRushConnected(actor))
        event->flags |= TechEvt::kConnected;
    const bool isConnected = event->flags & TechEvt::kConnected;
    event->frame += isConnected;
    // Leaving the technique is a cancel at any time; once the rush has connected, leaving its
    // sequence is one too.
    if (!BtlCharApi_IsInTechnique(actor) || (isConnected && !BtlCharApi_IsInRushSequence(actor))) {
        *events |= kEventCancel;
        BtlTask_SetDead(task);
        return;
    }
    if (getMarks(actor, kEventEnd)) {
        *events |= kEventEnd;
        BtlTask_SetDead(task);
        return;
    }
    for (i32 i = 0; i < gEftTechEvt->count; i++) {
        // Without the end: only the shot's own fighter may end it, which was settled above.
        const u32 marks = getMarks(i, (kFirstMarks | kLaterMarks) & ~u32{kEventEnd});
        gEftTechEvt->entries[i].events |= marks;
        if (marks & kEventStart)
            event->flags |= TechEvt::kCharges;
        if (marks & kEventFire)
            event->flags |= TechEvt::kFires;
    }
}

static void updateEvent(BtlTask *task)
{
    TechEvt *event = static_cast<TechEvt *>(task->work.get());
    event->flags &= ~TechEvt::kCounted;
    if (BtlScene_IsCharStopped(event->slot->request.actor))
        return;
    if (isInRush(*event->slot))
        updateRush(task, event);
    else
        updateShot(task, event);
}

// Returns whether the time is up with this frame.
static bool countDown(i32 *frames)
{
    // With 3 the calls return false, false, true and leave 0; a count of 1 or 0 is up at once.
    return (*frames)-- <= 1;
}

// Time is counted once everybody has made his requests. Two views of a frame count once.
static void drawEvent(BtlTask *task, i32)
{
    TechEvt *event = static_cast<TechEvt *>(task->work.get());
    const i32 actor = event->slot->request.actor;
    if (event->flags & TechEvt::kCounted)
        return;
    event->flags |= TechEvt::kCounted;
    u32 *requests = &gEftTechEvt->entries[actor].requests;
    // The requests stay for a later frame here. A stop therefore holds the clock until a new shot
    // of the fighter clears it.
    if (isInRush(*event->slot) || BtlScene_IsCharStopped(actor) || *requests & TechEvtEntry::kStop)
        return;
    if (*requests & TechEvtEntry::kRestart)
        event->timeLeft = event->time;
    // Comes after the restart, so expiry wins if both were asked.
    if (*requests & TechEvtEntry::kExpire)
        event->timeLeft = 0;
    *requests = 0;
    if (event->flags & TechEvt::kCharges && countDown(&event->leadLeft)) {
        BtlCharApi_SetBeamCharged(actor);
        event->flags &= ~TechEvt::kCharges;
    }
    if (event->flags & TechEvt::kFires && countDown(&event->timeLeft)) {
        event->timeLeft = 0;
        event->flags &= ~TechEvt::kFires;
    }
}

static const BtlTaskClass gEftTechEvtTaskClass = {updateEvent, initEvent, nullptr, nullptr, BtlTask_SetDead, drawEvent};

BtlTask *EftTechEvt_Start(EftShotSlot *slot, i32 lead, i32 frames)
{
    if (!gEftTechEvt)
        return nullptr;
    // The frame of the fire mark counts as the first: with 30 frames timeLeft is 29, and a mark in
    // frame 100 brings the end in frame 129 if nothing holds the clock.
    TechEvt event{slot, lead, frames - 1, frames - 1, 0, 0, 0};
    return BtlTaskList_AddTail(gEftTechEvt->tasks, &gEftTechEvtTaskClass, &event);
}
