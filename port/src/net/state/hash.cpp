/*
 * Feeds the regions in turn to one XXH3 state on the stack, so splitting a region changes nothing
 * but reordering does.
 */
#include "net/state/hash.h"

#define XXH_STATIC_LINKING_ONLY // for a state without an allocation
#include <xxhash.h>

u64 State_Hash(std::span<const StateRegion> regions)
{
    XXH3_state_t state;
    XXH3_64bits_reset(&state);
    for (const StateRegion &region : regions)
        XXH3_64bits_update(&state, region.data(), region.size);
    return XXH3_64bits_digest(&state);
}
