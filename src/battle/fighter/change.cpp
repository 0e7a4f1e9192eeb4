/*
 * Queues requests to change a fighter or load an object for him and works through them one at a
 * time. BtlChange_Update makes the oldest request current and pending; the setters then move its
 * state through taken, loaded and ready to done, after which the update clears it. All of this
 * lives in the change work of the battle's fighters, so apart from BtlChars_IsTimeStopped and what
 * relies on its answer, the functions need a running battle.
 */
#include "battle/fighter/change.h"

#include "battle/tag.h"
#include "battle/work.h"

constexpr i32 kNobody = -1;

static i32 following(i32 index)
{
    return (index + 1) % BtlChangeWork::kEntries;
}

static BtlChangeEntry *queueEntry()
{
    BtlChangeWork *work = &gBtlChars->change;
    // One slot stays free, as equal indices mean an empty ring. The free slot is the one just
    // behind the read index, where the current entry lies, so new requests can't overwrite it
    // while it is in use.
    if (following(work->write) == work->read)
        return nullptr;
    BtlChangeEntry *entry = &work->ring[work->write];
    work->write = following(work->write);
    return entry;
}

static BtlChangeEntry *takeOldest()
{
    BtlChangeWork *work = &gBtlChars->change;
    while (work->read != work->write) {
        BtlChangeEntry *entry = &work->ring[work->read];
        work->read = following(work->read);
        // Entries abandoned while they waited are skipped here.
        if (entry->actor != kNobody)
            return entry;
    }
    return nullptr;
}

i32 BtlChange_TryRequestChara(i32 actor, i32 character, i32 costume, i32 formWord, i32 motions, i32 extras, i32 voice)
{
    BtlChangeEntry *entry = queueEntry();
    if (!entry)
        return 0;
    *entry = {actor, BtlChangeEntry::kFighter, {character, costume, formWord, motions, extras, voice, 0}};
    return 1;
}

// With a full ring the request is dropped without notice; callers who need to know use
// BtlChange_TryRequestChara.
void BtlChange_RequestChara(i32 actor, i32 character, i32 costume, i32 formWord, i32 motions, i32 extras, i32 voice)
{
    BtlChange_TryRequestChara(actor, character, costume, formWord, motions, extras, voice);
}

void BtlChange_RequestForm(i32 actor, const BtlFormRequest &form)
{
    BtlChange_RequestChara(actor, form.chara, form.costume, form.formWord, form.motions, form.extras, form.voice);
}

BtlChangeEntry *BtlChange_RequestObject(i32 actor, i32 model, i32 costume, i32 value, i32 last)
{
    BtlChangeEntry *entry = queueEntry();
    if (entry)
        *entry = {actor, BtlChangeEntry::kObject, {model, costume, value, -1, -1, -1, last}};
    return entry;
}

void BtlChange_SetTaken()
{
    BtlChangeWork *work = &gBtlChars->change;
    if (work->current)
        work->state = BtlChangeWork::kTaken;
}

void BtlChange_SetLoaded()
{
    BtlChangeWork *work = &gBtlChars->change;
    if (!work->current)
        return;
    work->state = BtlChangeWork::kLoaded;
    // Kept apart from the state, so the answer stays 1 when the state goes on to ready.
    work->isLoaded = 1;
}

void BtlChange_SetReady(i32 actor)
{
    if (BtlChange_GetPlayer() == actor)
        gBtlChars->change.state = BtlChangeWork::kReady;
}

void BtlChange_SetDone(i32 actor)
{
    if (BtlChange_GetPlayer() == actor)
        gBtlChars->change.state = BtlChangeWork::kDone;
}

i32 BtlChange_IsLoaded()
{
    const BtlChangeWork *work = &gBtlChars->change;
    return work->current ? work->isLoaded : 0;
}

i32 BtlChange_IsLoadedFor(i32 actor)
{
    return BtlChange_GetPlayer() == actor ? BtlChange_IsLoaded() : 0;
}

i32 BtlChange_GetPlayer()
{
    const BtlChangeWork *work = &gBtlChars->change;
    return work->current ? work->current->actor : kNobody;
}

void BtlChange_Abandon(i32 actor)
{
    constexpr u64 kLoads = BattleWork::kLoadsFighter | BattleWork::kLoadsObject;

    BtlChangeWork *work = &gBtlChars->change;
    // Marks the waiting entries instead of removing them, which keeps the ring's order. The
    // current entry lies outside this stretch and is dealt with below.
    for (i32 i = work->read; i != work->write; i = following(i))
        if (work->ring[i].actor == actor)
            work->ring[i].actor = kNobody;
    if (BtlChange_GetPlayer() != actor)
        return;
    // Once the change is taken, or a load is running, it can't just be ended: it is marked as
    // abandoned and stays current until something sets it done.
    const bool isTaken = work->state == BtlChangeWork::kTaken || work->state == BtlChangeWork::kLoaded;
    if (isTaken || Battle_GetWork()->flags & kLoads)
        work->isAbandoned = 1;
    else
        BtlChange_SetDone(actor);
}

i32 BtlChange_IsAbandoned()
{
    return gBtlChars->change.isAbandoned;
}

static i32 isPending(i32 actor, BtlChangeEntry::Kind kind)
{
    const BtlChangeWork *work = &gBtlChars->change;
    // The pending state is set together with a current entry, so the pointer needs no check after
    // the first test.
    return work->state == BtlChangeWork::kPending && work->current->actor == actor && work->current->kind == kind;
}

i32 BtlChange_IsFighterPending(i32 actor)
{
    return isPending(actor, BtlChangeEntry::kFighter);
}

i32 BtlChange_IsObjectPending(i32 actor)
{
    return isPending(actor, BtlChangeEntry::kObject);
}

void BtlChange_GetArgs(i32 *a, i32 *b, i32 *c, i32 *d, i32 *e, i32 *f, i32 *g)
{
    const BtlChangeEntry *entry = gBtlChars->change.current;
    if (!entry)
        return;
    const i32 *argument = entry->args;
    for (i32 *out : {a, b, c, d, e, f, g}) {
        // A null pointer skips its value but still uses up the argument, so the later ones keep
        // their places. Without a current entry the outputs stay untouched.
        if (out)
            *out = *argument;
        argument++;
    }
}

void BtlChange_NotifyTaken()
{
    BtlChange_SetTaken();
}

void BtlChange_NotifyLoaded()
{
    BtlChange_SetLoaded();
}

i32 BtlChange_IsReady()
{
    return gBtlChars->change.state == BtlChangeWork::kReady && !(Battle_GetWork()->flags & BattleWork::kPaused);
}

// The scene's random numbers ask outside battles, too.
i32 BtlChars_IsTimeStopped()
{
    return gBtlChars ? gBtlChars->change.busy : 0;
}

i32 TagBattle_IsActorLoading(i32 actor)
{
    if (!BtlChars_IsTimeStopped())
        return 0;
    // Outside a tag battle a change holds up everybody, in one just the actor it is for.
    return !TagBattle_Active() || BtlChange_GetPlayer() == actor;
}

void BtlChange_Update()
{
    BtlChangeWork *work = &gBtlChars->change;
    if (work->state == BtlChangeWork::kDone) {
        work->state = BtlChangeWork::kIdle;
        work->isLoaded = work->isAbandoned = 0;
        work->current = nullptr;
        // Returns before busy is worked out, so it stays set until the next call, which either
        // takes another request or clears it. Changes queued back to back thus leave no gap in
        // between.
        return;
    }
    if (!work->current && (work->current = takeOldest())) {
        work->state = BtlChangeWork::kPending;
        work->isLoaded = 0;
    }
    work->busy = work->current != nullptr;
}

void BtlChange_Reset()
{
    gBtlChars->change = {};
}

void BtlColl_NextPoolMember(BtlChar *fighter)
{
    BattlePool *pool = Battle_GetPool();
    const i32 next = pool->index + 1;
    if (fighter->actor != 1 || next >= pool->count)
        return;
    // The index moves on only if the replacement succeeds, so a failed one leaves the same member
    // next in line.
    if (BtlMember_Replace(fighter, &pool->members[next]) >= 0)
        pool->index = next;
}
