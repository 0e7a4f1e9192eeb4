// A moment of the game that it can go on from again.
//
// The game runs as one chain of calls that waits in each vertical blank, so its stack is part of the moment. Nothing on
// that stack may own memory of the host across a vertical blank: going back would have it freed twice.
#pragma once

#include "net/state/regions.h"

#include <memory>

struct StatePart {
    StateRegion region;
    std::unique_ptr<u8[]> bytes;
    u64 capacity; // kept from save to save
};

enum class StateScope { kWhole, kWithoutLarge };

struct StateSnapshot {
    StatePart parts[72];
    i32 partCount; // the last one is the stack
    StateScope scope;
    void *stack;
    i32 padPosition; // in a recording that is played
};

// Returns false after saving, and true each time that the snapshot is loaded.
bool state_save(StateSnapshot *snapshot, StateScope scope = StateScope::kWhole);

// Goes on where the snapshot was saved. Who keeps the large regions himself passes a function that puts them back; the
// sound stands still meanwhile.
[[noreturn]] void state_load(const StateSnapshot *snapshot, void (*putLargeBack)() = nullptr);
