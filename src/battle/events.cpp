/*
 * Collects numbered events per side as bits and answers whether one is new or has ever been
 * raised. Raising sets a pending bit; the update first acts on the new events, then moves pending
 * to current, adds it to the accumulated bits and empties it, and last raises the reached times
 * into the empty set. Both sides' sets, the interrupt request and the wait flag live in the shared
 * event work.
 */
#include "battle/events.h"

#include "battle/script/facade.h"
#include "battle/script/story.h"
#include "battle/sequence.h"
#include "battle/work.h"
#include "hud/hud.h"

#include <iterator>

namespace {

BtlEventSet *eventsOf(i32 side)
{
    return &Battle_GetEventWork()->sides[side & 1];
}

bool has(const u64 *words, i32 event)
{
    // The shift binds tighter than the mask: event 85 is bit 21 of word 1.
    return words[event / 64] >> event % 64 & 1;
}

i32 isNewForAnyone(i32 event)
{
    return BtlEvent_IsNew(0, event) || BtlEvent_IsNew(1, event);
}

constexpr Real kHudSlide = 1.0_r; // seconds

} // namespace

void BtlEvent_SetBit(u64 *words, i32 event)
{
    words[event / 64] |= u64{1} << event % 64;
}

void BtlEventSet_Rotate(BtlEventSet *set)
{
    for (i32 i = 0; i < 2; i++) {
        set->current[i] = set->pending[i];
        set->accumulated[i] |= set->pending[i];
        set->pending[i] = 0;
    }
}

i32 BtlEventSet_IsNew(const BtlEventSet *set, i32 event)
{
    // An event raised in several frames running is new in the first of them alone, because current
    // then holds it.
    return has(set->pending, event) && !has(set->current, event);
}

i32 BtlEventSet_WasRaised(const BtlEventSet *set, i32 event)
{
    return has(set->accumulated, event);
}

void BtlEvent_Raise(i32 side, i32 event)
{
    BtlEvent_SetBit(eventsOf(side)->pending, event);
    if (event == kEventFormReady || event == kEventMemberReady)
        BtlScript_StartWaitEvents();
}

i32 BtlEvent_IsNew(i32 side, i32 event)
{
    return BtlEventSet_IsNew(eventsOf(side), event);
}

i32 BtlEvent_WasRaised(i32 side, i32 event)
{
    return BtlEventSet_WasRaised(eventsOf(side), event);
}

void BtlEvent_Update()
{
    // Has to come before the rotation, which empties pending and would leave nothing new to react
    // to.
    BtlEvent_UpdateRequests();
    for (BtlEventSet &set : Battle_GetEventWork()->sides)
        BtlEventSet_Rotate(&set);
    BtlEvent_RaiseTimeEvents();
}

void BtlEvent_RaiseTimeEvents()
{
    constexpr u8 kTimes[] = {10, 15, 20, 25, 30, 35, 40, 45, 50, 55, 60, 70, 80, 90, 100, 120, 140, 160, 180};

    const i32 seconds = BtlClock_ToSeconds(BtlSeq_GetSubClock());
    // The times must ascend, as the loop stops at the first one not reached: 27 seconds raises
    // events 0 to 3, again in every update.
    for (i32 i = 0; i < static_cast<i32>(std::size(kTimes)) && seconds >= kTimes[i]; i++) {
        BtlEvent_SetBit(eventsOf(0)->pending, i);
        BtlEvent_SetBit(eventsOf(1)->pending, i);
    }
}

void BtlEvent_UpdateRequests()
{
    BtlEventWork *work = Battle_GetEventWork();
    // The request stays set until both can be interrupted, so this may take many frames.
    if (work->interruptRequest && BtlFacade_AreBothInterruptible()) {
        BtlEvent_Raise(0, kEventInterrupted);
        BtlEvent_Raise(1, kEventInterrupted);
        BtlFacade_ClearOutsideFight();
        work->interruptRequest = 0;
    }
    if (isNewForAnyone(kEventFormChanged) || isNewForAnyone(kEventMemberChanged))
        work->wait = 0;
    if (isNewForAnyone(kEventFreeCamera))
        BtlFacade_ClearFixedCamera();
}

void BtlEvent_BeginInterrupt()
{
    Battle_GetEventWork()->interruptRequest = 1;
    BtlFacade_SetOutsideFight();
    Hud_SlideOut(kHudSlide);
}

void BtlEvent_EndInterrupt()
{
    Hud_SlideIn(kHudSlide);
}

void BtlEvent_SetWaitOff(i32 off)
{
    Battle_GetEventWork()->wait = !off;
}

i32 BtlEvent_IsWaitOff()
{
    return !Battle_GetEventWork()->wait;
}

void BtlEvent_ClearAll()
{
    *Battle_GetEventWork() = {};
}

void BtlEvent_Reset()
{
    // Saved because the clearing zeroes it, and 0 would pass for a valid handle.
    const u32 file = Battle_GetEventWork()->scriptFile;
    BtlEvent_ClearAll();
    Battle_GetEventWork()->scriptFile = file;
}

i32 BtlClock_ToSeconds(const BtlClock *clock)
{
    return clock->hours * 3600 + clock->minutes * 60 + clock->seconds;
}
