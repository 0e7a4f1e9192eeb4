// The memory that holds the whole state of the game, but for its stack.
#pragma once

#include "platform/types.h"

#include <array>
#include <span>

struct StateRegion {
    u64 base;
    u64 size;
    const char *name;
    u64 room; // of a large region, how far it may grow; 0 for others

    void *data() const { return reinterpret_cast<void *>(base); }

    // The heap and the port's own blocks: rollbacks copy only their written pages.
    bool isLarge() const { return room != 0; }
};

// The game's globals, its heap and the scratchpad. They stay where they are.
std::span<const StateRegion> State_GetRegions();

// Those, and what the host keeps for the game. The last region, the port's own blocks, grows.
struct StateRegionList {
    std::array<StateRegion, 68> regions;
    i32 count;

    const StateRegion *begin() const { return regions.data(); }
    const StateRegion *end() const { return regions.data() + count; }
};
StateRegionList State_GetAllRegions();

// Whether the list of the game's globals is there and belongs to this program. Without it no state is whole.
bool State_IsListed();
