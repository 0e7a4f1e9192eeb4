/*
 * Copies the game's memory regions and the used part of its stack into a snapshot, and writes them
 * back later so that the program goes on from the save. state_save has Resume_Mark call saveParts,
 * while state_load moves to a separate stack, on which loader copies the parts back and resumes.
 * The loader takes no arguments, so sLoading and sPutLargeBack carry them.
 */
#include "net/state/snapshot.h"

#include "audio/mixer.h"
#include "console/pads.h"
#include "core/memory_map.h"
#include "core/start/start.h"
#include "net/rollback.h"
#include "net/state/resume.h"

#include <cstring>

namespace {

constexpr u64 kSpareBytes = 4096;
constexpr u64 kLoaderStackSize = 0x100000;
constexpr u64 kLoaderStackEnd = 64;

const StateSnapshot *sLoading;
void (*sPutLargeBack)();

void part_save(StateSnapshot *snapshot, const StateRegion &region)
{
    StatePart &part = snapshot->parts[snapshot->partCount++];
    // Buffers are reused from save to save. A region of 10000 bytes gets 14096, so it can grow by
    // 4096 before a new buffer is needed.
    if (part.capacity < region.size) {
        part.capacity = region.size + kSpareBytes;
        part.bytes = std::make_unique_for_overwrite<u8[]>(part.capacity);
    }
    part.region = region;
    std::memcpy(part.bytes.get(), region.data(), region.size);
}

void saveParts(void *argument)
{
    auto *snapshot = static_cast<StateSnapshot *>(argument);
    snapshot->partCount = 0;
    for (const StateRegion &region : State_GetAllRegions()) {
        if (!region.isLarge() || snapshot->scope == StateScope::kWhole)
            part_save(snapshot, region);
    }
    snapshot->padPosition = Port_PadPlayPos();
    // The stack grows down, so its used part reaches from the marked place up to the top. It must
    // stay the last part, because the sync test leaves out the last one when it compares.
    const u64 stack = reinterpret_cast<u64>(snapshot->stack);
    part_save(snapshot, {stack, reinterpret_cast<u64>(Port_GameStackTop()) - stack, "stack", 0});
}

// Runs on a stack of its own, since the game's is overwritten.
void loader()
{
    {
        // The inner block frees the lock before Resume_At, which doesn't come back to run
        // destructors.
        const MixerLock lock;
        if (sPutLargeBack)
            sPutLargeBack();
        for (i32 i = 0; i < sLoading->partCount; i++) {
            const StatePart &part = sLoading->parts[i];
            std::memcpy(part.region.data(), part.bytes.get(), part.region.size);
        }
    }
    Port_PadPlaySeek(sLoading->padPosition);
    Resume_At(sLoading->stack);
}

} // namespace

bool state_save(StateSnapshot *snapshot, StateScope scope)
{
    snapshot->scope = scope;
    return Resume_Mark(saveParts, snapshot, &snapshot->stack) != 0;
}

void state_load(const StateSnapshot *snapshot, void (*putLargeBack)())
{
    // Without the function this is a load of everything, after which the saves in the ring no
    // longer fit the memory.
    if (!putLargeBack)
        Port_RollForget();
    // Made once and kept. The start is near the upper end, since the stack grows down.
    static u8 *const stack = new u8[kLoaderStackSize];
    sLoading = snapshot;
    sPutLargeBack = putLargeBack;
    Port_CallOnStack(loader, stack + kLoaderStackSize - kLoaderStackEnd);
    __builtin_unreachable();
}
