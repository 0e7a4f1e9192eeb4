// Shots against fighters in tag-team battles with the extended rules: they can meet several, the nearest first, and a
// shot that hits repeatedly counts its hits for each of them.
#include "battle/fighter.h"
#include "battle/fighter/change.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "core/environment.h"
#include "effects/detection.h"
#include "effects/hits/passes.h"
#include "objects/object.h"
#include "objects/table.h"
#include "sys/tasks/task.h"

#include <algorithm>
#include <cstdio>
#include <iterator>

// Actor numbers index arrays of this size, and the writes in insert, strike and storeContact don't
// test them, so TagBattle_Count() must stay at or below it.
static constexpr i32 kActors = 10;

// What a shot that hits repeatedly remembers between frames. Task and owner together are the key,
// so a shot that passes to another owner starts counting anew.
struct TagImpactEntry {
    Ref<BtlTask> task; // null for a free entry
    i32 owner;
    // The value of sTagImpactFrame at the last lookup; findEntry gives up the entry with the
    // smallest one when the table is full.
    u32 lastUsed;
    struct Target {
        u8 hitSteps, hits;
        // 0 in a cleared entry. The frame counter is kept from being 0 during a pass, so a fighter
        // not yet hit isn't mistaken for one hit in this frame.
        u32 lastHitFrame;
    } targets[kActors];
    u32 formsTaken;
};

// Counts passes of EftDet_TagFighterPass, not time.
static u32 sTagImpactFrame = 1;
static TagImpactEntry sTagImpactState[128];

void EftDet_TagImpactReset()
{
    std::ranges::fill(sTagImpactState, TagImpactEntry{});
    sTagImpactFrame = 1;
}

// Entries are matched by the task's address, so a later shot in the same task would inherit the
// old counts without this. The loop doesn't stop at the first match: one task can have an entry
// for each owner it had.
void EftDet_TagImpactForget(BtlTask *task)
{
    for (TagImpactEntry &entry : sTagImpactState) {
        if (entry.task == task)
            entry = {};
    }
}

// Doesn't return null: it takes the shot's own entry, else a free one, else the one unused for
// longest. With all 128 taken, the shot that loses its entry counts from zero at its next lookup.
static TagImpactEntry *findEntry(BtlTask *task, i32 owner)
{
    const auto isItsOwn = [=](const TagImpactEntry &entry) { return entry.task == task && entry.owner == owner; };
    TagImpactEntry *entry = std::ranges::find_if(sTagImpactState, isItsOwn);
    if (entry == std::end(sTagImpactState)) {
        entry = std::ranges::find_if(sTagImpactState, [](const TagImpactEntry &free) { return !free.task; });
        if (entry == std::end(sTagImpactState))
            entry = std::ranges::min_element(sTagImpactState, {}, &TagImpactEntry::lastUsed);
        *entry = {};
        entry->task = task;
        entry->owner = owner;
    }
    // Every lookup counts as use, also the one by EftDet_GetFormsTaken.
    entry->lastUsed = sTagImpactFrame;
    return entry;
}

// Makes an entry if the shot has none. The pointer leads into the table, so use it at once: after
// a later lookup or a reset the entry may belong to another shot.
u32 *EftDet_GetFormsTaken(const EftHitRec *record)
{
    return &findEntry(record->task, record->owner)->formsTaken;
}

namespace {

struct Contact {
    i32 actor;
    Real distance;
    Vec4 contactPos, impactPos;
};

struct Contacts {
    Contact list[kActors];
    i32 count;
};

// A record on its way through the fighters it meets.
struct Flight {
    EftHitRec *record;
    i32 index;
    i32 shooter;
    TagImpactEntry *entry; // null for a shot that hits once
    bool goesOn;

    // As they were registered.
    EftHitDetection detection;
    // Each strike starts from these values, so that the outcome with one fighter doesn't reach the
    // next.
    u32 flags, tag;
    u8 hitSteps, hits;

    // Over all contacts.
    u32 allFlags, allContacts;
    // showsImpact is set once a strike has cleared kContactShown where it was registered as set;
    // hitsTarget once the shooter's own target has felt the shot.
    bool hasStruck, showsImpact, hitsTarget, isTurned;
    u8 mostSteps, mostHits;
};

// The -1 makes testRecord pass over records whose owner is no fighter of this battle.
i32 findActor(i32 object)
{
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        if (BattleSide_GetObjId(actor) == object)
            return actor;
    }
    return -1;
}

bool canMeet(i32 shooter, i32 actor)
{
    // The order matters: hit points are asked for last, after an actor that is still loading has
    // been ruled out.
    return actor != shooter && !TagBattle_Allied(shooter, actor) && TagBattle_CanInteract(shooter, actor) &&
           !TagBattle_IsActorLoading(actor) && BtlCharApi_GetHp(BattleSide_GetObjId(actor)) > 0;
}

// By distance; of equal ones, the first found stays first.
void insert(Contacts *contacts, const Contact &contact)
{
    // The count rises first, but end still marks the old end. With distances 2 and 5 in the list,
    // a 3 goes before the 5, and another 5 goes behind it.
    Contact *end = contacts->list + contacts->count++;
    Contact *place = std::upper_bound(contacts->list, end, contact,
                                      [](const Contact &a, const Contact &b) { return a.distance < b.distance; });
    // Source and destination overlap by all but one place, so the copy has to run from the back.
    std::copy_backward(place, end, end + 1);
    *place = contact;
}

void restoreDetection(EftHitRec *record, const EftHitDetection &detection)
{
    // Assigns the base part alone; the record's other members keep their values, which is why
    // loadContact sets the flags itself.
    static_cast<EftHitDetection &>(*record) = detection;
}

// The tests write their results into the record. They are copied into the contact, and then the
// record is put back, so each actor is tested against the same registered shot and the caller gets
// it back unchanged.
Contacts findContacts(EftHitRec *record, i32 shooter)
{
    Contacts contacts{};
    const EftHitDetection registered = *record;
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        const BtlObj *object = canMeet(shooter, actor) ? BtlObj_Get(BattleSide_GetObjId(actor)) : nullptr;
        if (object && EftDet_TestFighter(object, record) && EftDet_IsBeforeStage(record))
            insert(&contacts, {actor, record->fighterDist, record->contactPos, record->impactPos});
        restoreDetection(record, registered);
    }
    return contacts;
}

bool isBeam(const EftHitRec *record)
{
    const EftShotParam *parameters = EftHit_GetParameters(record);
    return parameters && parameters->kind != EftShotParam::kSkill && record->shapeType == EftHitRec::kCapsules;
}

// Through a fighter whom it has hit once.
bool fliesThrough(const EftHitRec *record)
{
    return isBeam(record) || (record->technique && !EftHit_IsStoppedByHit(record));
}

// Takes its copies before the first strike, as finish builds the final state on them. Only shots
// that hit repeatedly look up an entry, which saves the table's places for them.
Flight begin(EftHitRec *record, i32 index, i32 shooter)
{
    BtlTask *task = record->task;
    const bool isRepeated = EftHit_IsMultiHit(record);
    Flight flight{};
    flight.record = record;
    flight.index = index;
    flight.shooter = shooter;
    flight.entry = isRepeated ? findEntry(task, record->owner) : nullptr;
    flight.goesOn = isRepeated || fliesThrough(record);
    flight.detection = *record;
    flight.flags = record->flags;
    flight.tag = task->tag;
    flight.hitSteps = task->hitSteps;
    flight.hits = task->hits;
    return flight;
}

// Lends the task the counts of this one fighter, so that EftDet_StrikeFighter carries on from his
// hits and not from those of the fighter before.
void loadContact(const Flight &flight, const Contact &contact)
{
    EftHitRec *record = flight.record;
    restoreDetection(record, flight.detection);
    record->fighterDist = contact.distance;
    record->contactPos = contact.contactPos;
    record->impactPos = contact.impactPos;
    record->flags = flight.flags;
    record->task->tag = flight.tag;
    if (flight.entry) {
        record->task->hitSteps = flight.entry->targets[contact.actor].hitSteps;
        record->task->hits = flight.entry->targets[contact.actor].hits;
    }
}

void storeContact(Flight *flight, const Contact &contact)
{
    constexpr u32 kFelt = kContactFighter | kContactGuard | kContactStep;

    const BtlTask *task = flight->record->task;
    flight->hasStruck = true;
    flight->allFlags |= flight->record->flags;
    flight->allContacts |= task->tag;
    // True for a bit that was set at registration and is gone now. finish needs to know, because
    // merging the tags by OR would bring the bit back.
    flight->showsImpact |= flight->tag & ~task->tag & kContactShown;
    flight->hitsTarget |= contact.actor == TagBattle_Target(flight->shooter) && task->tag & kFelt;
    if (!flight->entry)
        return;
    TagImpactEntry::Target *target = &flight->entry->targets[contact.actor];
    target->hitSteps = task->hitSteps;
    target->hits = task->hits;
    flight->mostSteps = std::max(flight->mostSteps, task->hitSteps);
    flight->mostHits = std::max(flight->mostHits, task->hits);
}

// Returns whether the shot comes to the next one.
bool strike(Flight *flight, const Contact &contact)
{
    TagImpactEntry *entry = flight->entry;
    // Asked again, since the contacts were gathered before any strike and an earlier one may have
    // changed the answer. Records with the same task and owner share an entry, so together they
    // hit a fighter once a frame at most.
    if (!TagBattle_CanInteract(flight->shooter, contact.actor) ||
        (entry && entry->targets[contact.actor].lastHitFrame == sTagImpactFrame))
        return true;
    loadContact(*flight, contact);
    const EftHitAnswer answer = EftDet_StrikeFighter(flight->record, BattleSide_GetObjId(contact.actor), flight->index);
    // A dodge leaves no frame mark and no contact, so another record of the same shot can still
    // hit this fighter in this frame.
    if (answer == kAnswerDodged)
        return true;
    if (entry)
        entry->targets[contact.actor].lastHitFrame = sTagImpactFrame;
    storeContact(flight, contact);
    flight->isTurned = answer == kAnswerTurned;
    // A shot that doesn't go on stops at the first fighter who is hit or guards; with kContactStep
    // alone it still reaches the next. One that is turned back stops in any case.
    return !flight->isTurned && (flight->goesOn || !(flight->record->task->tag & (kContactFighter | kContactGuard)));
}

// What the shot itself counts. A beam goes by its owner's target.
void setCounters(const Flight &flight)
{
    BtlTask *task = flight.record->task;
    // The registered counts come back first, and they stay for a shot that hits once or struck
    // nobody.
    task->hitSteps = flight.hitSteps;
    task->hits = flight.hits;
    if (!flight.entry || !flight.hasStruck)
        return;
    // The highest count stands for the whole shot: after 2, 5 and 3 hits on three fighters, the
    // task says 5.
    if (!isBeam(flight.record) || flight.isTurned) {
        task->hitSteps = flight.mostSteps;
        task->hits = flight.mostHits;
        return;
    }
    if (!flight.hitsTarget)
        task->tag &= ~u32{kContactStep};
    const i32 target = TagBattle_Target(flight.shooter);
    if (target >= 0 && target < kActors) {
        task->hitSteps = flight.entry->targets[target].hitSteps;
        task->hits = flight.entry->targets[target].hits;
    }
}

// Flags and tags of all contacts are added to the registered ones. kContactShown is cleared after
// that merge, and setCounters comes last because it may take kContactStep out of the merged tag.
void finish(const Flight &flight)
{
    BtlTask *task = flight.record->task;
    flight.record->flags = flight.flags | flight.allFlags;
    task->tag = flight.tag | flight.allContacts;
    if (flight.showsImpact)
        task->tag &= ~u32{kContactShown};
    setCounters(flight);
}

bool isTraced(i32 shooter)
{
    return shooter == 0 && Port_GetEnv("KLX_RENDER_TEST") && Port_GetEnv("KLX_TAG_IMPACT_TRACE");
}

void traceContacts(const EftHitRec *record, i32 index, const Contacts &contacts)
{
    constexpr i32 kWatched = 3;

    const EftShotParam *parameters = EftHit_GetParameters(record);
    std::fprintf(
        stderr, "tag impact: frame=%u record=%d type=%d shape=%d class=%d kind=%d multi=%d contacts=%d flags=%X\n",
        sTagImpactFrame, index, record->isTechnique, record->shapeType, parameters ? parameters->kind : -1,
        parameters ? parameters->attackKind : -1, EftHit_IsMultiHit(record), contacts.count, record->task->tag);
    for (i32 i = 0; i < contacts.count; i++) {
        if (contacts.list[i].actor != kWatched)
            continue;
        const ColSphere mover = EftHit_GetMover(record);
        const i32 object = BattleSide_GetObjId(kWatched);
        Vec4 place;
        BtlCharApi_GetBasePos(object, &place);
        const auto number = [](Real value) { return static_cast<double>(value); };
        std::fprintf(
            stderr, "tag impact secondary: shape=%d radius=%.2f center=%.2f,%.2f,%.2f actor=%.2f,%.2f,%.2f hp=%d\n",
            record->shapeType, number(mover.radius), number(mover.center.x), number(mover.center.y),
            number(mover.center.z), number(place.x), number(place.y), number(place.z), BtlCharApi_GetHp(object));
    }
}

void testRecord(EftHitRec *record, i32 index)
{
    const i32 shooter = findActor(record->owner);
    if (shooter < 0 || !EftHit_MeetsFighters(record))
        return;
    const Contacts contacts = findContacts(record, shooter);
    if (contacts.count == 0)
        return;
    if (isTraced(shooter))
        traceContacts(record, index, contacts);
    // Comes after the test for contacts, so a shot that meets nobody doesn't take or refresh an
    // entry.
    Flight flight = begin(record, index, shooter);
    for (i32 i = 0; i < contacts.count && strike(&flight, contacts.list[i]); i++) {
    }
    finish(flight);
}

} // namespace

void EftDet_TagFighterPass()
{
    // When the counter wraps to 0, the whole table is cleared and counting restarts at 1.
    // Otherwise cleared targets would pass for hit in this frame, and old entries would look newer
    // than new ones.
    if (++sTagImpactFrame == 0)
        EftDet_TagImpactReset();
    EftHitList *list = EftHit_GetList();
    for (i32 i = 0; i < list->count; i++)
        testRecord(&list->records[i], i);
}
