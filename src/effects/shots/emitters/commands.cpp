// What the records of a set do in a frame, and what they know of their emitters.
#include "battle/fighter.h"
#include "effects/shots/emitters/spawn.h"
#include "effects/shots/events.h"

// The events in the order of the phases; there is none for the effect's end.
static u32 eventOf(i32 phase)
{
    // Indexed by phase, so its order has to match the phase values. A 0 matches no event, and such
    // records are started by other means.
    constexpr u32 kEvents[] = {kEventStart, kEventFire, 0, kEventCue1, kEventCue2, kEventCue3, 0};

    // The range test is needed: a stopPhase of 0 arrives here as -1 and so never stops by event,
    // while a stopPhase of 2 arrives as 1 and stops at kEventFire.
    return phase >= 0 && phase <= kAtMarked ? kEvents[phase] : 0;
}

// Tells how an emitter moves in this frame, from the state before the frame's start is carried
// out. One that isn't running thus gets no kEmitFollow along with its kEmitStart. Records that
// stay put never follow, but their ribbons and links still have the far end moved, even when not
// running.
static u32 getMoves(const EftEmitRec &record, i32 type, u8 state)
{
    u32 command = 0;
    if (record.flags & EftEmitRec::kStays) {
        if (type == kEmitRibbons || type == kEmitLinks)
            command = kEmitMoveEnd;
        if (!(state & EftEmitState::kRunning))
            return command;
    } else {
        if (!(state & EftEmitState::kRunning))
            return 0;
        if (record.startPhase != kAtEnd)
            command = kEmitFollow;
    }
    // A stopped emitter may still follow, but it no longer turns or changes size.
    if (state & EftEmitState::kStopped)
        return command;
    const u8 node = state & EftEmitState::kUsesOtherNode ? record.otherNode : record.node;
    if (node == EftEmitRec::kRidesOnShot || record.flags & EftEmitRec::kTurns)
        command |= kEmitTurn;
    return command | kEmitResize;
}

u32 EftEmit_GetFlags(const EftEmitBind *bind, EftEmitState *state, i32 type, i32 index, u32 events, i32 ends, i32 isCut)
{
    if (isCut)
        return kEmitStop | kEmitStopNow;
    const EftEmitRec &record = *EftEmit_GetRecord(bind, type, index);
    u8 *flags = &state->flags[bind->parts[type].firstRecord + index];
    u32 command = 0;
    if (events & eventOf(record.startPhase) || *flags & EftEmitState::kStartsNext)
        command |= kEmitStart;
    if (events & eventOf(record.stopPhase - 1))
        command |= kEmitStop;
    if (type == kEmitRibbons && *flags & EftEmitState::kRestartsNext) {
        *flags &= static_cast<u8>(~EftEmitState::kRestartsNext);
        command |= kEmitRestart;
    }
    // At the effect's end, records of kAtEnd begin and the others stop; marked ones are left to
    // themselves.
    if (ends && record.startPhase != kAtMarked)
        command |= record.startPhase == kAtEnd ? kEmitStart : kEmitStop;
    if (*flags & EftEmitState::kRunning)
        command &= ~u32{kEmitStart};
    if (*flags & EftEmitState::kStopped) // a ribbon that begins anew has to hear of it again
        command = command & kEmitRestart ? command | kEmitStop : command & ~u32{kEmitStop};
    return command | getMoves(record, type, *flags);
}

// After a reset, running emitters that ride along jump to their new place instead of being drawn
// across to it; the rest get no command.
u32 EftEmit_GetResetFlags(const EftEmitBind *bind, const EftEmitState *state, i32 type, i32 index)
{
    const u8 flags = state->flags[bind->parts[type].firstRecord + index];
    const bool runs = flags & EftEmitState::kRunning && !(flags & EftEmitState::kStopped);
    const bool ridesAlong =
        type == kEmitRibbons || EftEmit_GetRecord(bind, type, index)->node == EftEmitRec::kRidesOnShot;
    return runs && ridesAlong ? kEmitFollow | kEmitWarp : 0;
}

i32 EftEmit_IsPartDeferred(const EftEmitBind *bind, i32 type, i32 index)
{
    constexpr u8 kNoNode = 0xFF;
    constexpr u8 kNodes[] = {0, 1, kNoNode, 2, 3, 4, kNoNode}; // by phase

    const EftEmitRec &record = *EftEmit_GetRecord(bind, type, index);
    // ownPhases has a bit for each phase: with 8, only records of start phase 3 pass, and of these
    // the ones that ride on the shot or have node 2.
    if (record.startPhase > kAtMarked || !(bind->set->ownPhases >> record.startPhase & 1))
        return 0;
    return record.node == EftEmitRec::kRidesOnShot || record.node == kNodes[record.startPhase];
}

void EftEmit_StartMarked(const EftEmitBind *bind, EftEmitState *state)
{
    EftEmit_ForEach(bind, [&](i32 type, i32 i) {
        u8 *flags = &state->flags[bind->parts[type].firstRecord + i];
        // No event stands for this phase, so the flag set here is what starts these records in
        // EftEmit_GetFlags. One that has been stopped isn't started again.
        if (EftEmit_GetRecord(bind, type, i)->startPhase == kAtMarked &&
            !(*flags & (EftEmitState::kRunning | EftEmitState::kStopped)))
            *flags |= EftEmitState::kStartsNext;
    });
}

void EftEmit_MarkCond(const EftEmitBind *bind, EftEmitState *state, i32 actor, i32 ownerFlag)
{
    // Numbered without the gaps of the phases: condition 3 is kEventCue2, whereas phase 3 is
    // kEventCue1. Condition 5 asks for the owner's flag, and higher ones never hold.
    constexpr u32 kEvents[] = {kEventStart, kEventFire, kEventCue1, kEventCue2, kEventCue3};
    constexpr u32 kOwner = 5;

    const u32 events = EftTechEvt_GetEvents(actor);
    const auto holds = [&](u32 condition) {
        return condition < kOwner ? (events & kEvents[condition]) != 0 : condition == kOwner && ownerFlag;
    };
    EftEmit_ForEach(bind, [&](i32 type, i32 i) {
        const EftEmitRec &record = *EftEmit_GetRecord(bind, type, i);
        if (record.conditions & EftEmitRec::kHasOtherNode && holds(record.otherNodeWhen))
            state->flags[bind->parts[type].firstRecord + i] |= EftEmitState::kUsesOtherNode;
    });
}
