/*
 * Hands out memory at addresses that fit in 32 bits, from two places. Port_Malloc cuts pieces off
 * the game heap and takes none back, while the port's own blocks come from an arena with a free
 * list for each block length. An allocation there reuses a freed block of exactly its rounded
 * length, or else extends the used part and commits pages as needed. Blocks lie end to end with
 * their lengths in front, so Port_LowFind can walk them. Port_StateExtra lists the arena and its
 * bookkeeping for saved states.
 */
#include "core/memory_map.h"

#include "core/host_state.h"
#include "core/start/exit.h"
#include "platform/memory.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <mutex>

namespace {

constexpr u64 kHeapRegion = 0x003B0000;
constexpr u64 kHeapRegionSize = 0x1C50000;
constexpr u32 kHeapSize = 0x1C42000;
constexpr u32 kHeapUnused = 0x730; // the console's program ended here; the game heap keeps its size to the byte

constexpr u64 kLowRegion = 0x13000000;
constexpr u64 kLowRegionSize = 0xC000000;
constexpr u64 kLowCommitStep = 0x100000;

constexpr u64 kStackSize = 0x1000000;
constexpr u64 kStackGuard = 0x1000;

constexpr u64 kHolesStart = 0x30000000;
constexpr u64 kHolesEnd = 0x7F000000;
constexpr u64 kHoleStep = 0x10000;

// The length counts this header and the rounding, so adding it to a block's address gives the next
// block. It stays valid while the block is free.
struct LowHeader {
    u32 length;
    DataBlock content; // while the block is free, its data are the next free block of this length
};
static_assert(sizeof(LowHeader) == 16);

struct LowList {
    u64 length;
    u64 first;
};

// These fit the heap at its usual place: 0x02000000 - 0x1C42000 = 0x003BE000, plus the unused
// 0x730 bytes. reserveHeap replaces both when the heap has to move.
u32 sHeapNext = 0x003BE730;
u32 sHeapEnd = 0x02000000;

PORT_HOST_STATE u64 sLowArena;
// Not among the ranges of Port_StateExtra: a restored state may move sLowNext back, but the pages
// behind it stay committed.
PORT_HOST_STATE u64 sLowCommitted;
u64 sLowNext;
LowList sLowList[256];
i32 sLowSizes;
u64 sLowFound;                 // the block that was asked for last: mostly it is the right one again
constinit std::mutex sLowLock; // blocks are taken before any constructor has run

void *sGameStackTop;

void *pointer(u64 address)
{
    return reinterpret_cast<void *>(address);
}
u64 address(const void *pointer)
{
    return reinterpret_cast<u64>(pointer);
}
u64 roundUp(u64 value, u64 unit)
{
    return (value + unit - 1) / unit * unit;
}

bool reserve(u64 base, u64 size, bool commit)
{
    if (!Memory_Reserve(pointer(base), size))
        return false;
    if (!commit || Memory_Commit(pointer(base), size))
        return true;
    Memory_Release(pointer(base), size);
    return false;
}

// Returns 0 when nothing below 2 GB is free.
u64 reserveInHole(u64 size, bool commit)
{
    for (u64 base = kHolesStart; base + size <= kHolesEnd; base += kHoleStep)
        if (reserve(base, size, commit))
            return base;
    return 0;
}

// Only addresses are reserved here; lowTakeNew commits the pages. A zero sLowArena means that this
// hasn't run yet.
void low_region_take()
{
    sLowArena = reserve(kLowRegion, kLowRegionSize, false) ? kLowRegion : reserveInHole(kLowRegionSize, false);
    if (!sLowArena)
        Port_GiveUp(nullptr, "no room below 2 GB for the port's own blocks");
    sLowCommitted = sLowNext = sLowArena;
}

void reserveHeap()
{
    if (reserve(kHeapRegion, kHeapRegionSize, true))
        return;
    const u64 base = reserveInHole(kHeapRegionSize, true);
    if (!base)
        Port_GiveUp(nullptr, "no room for the game heap (%u MB) below 2 GB", static_cast<u32>(kHeapRegionSize >> 20));
    sHeapNext = static_cast<u32>(base) + kHeapUnused;
    sHeapEnd = static_cast<u32>(base) + kHeapSize;
}

void reserveRegisters()
{
    static constexpr struct {
        const char *name;
        u32 base;
        u32 size;
    } regions[] = {
        {"the hardware registers", 0x10000000, 0x10000},
        {"the GS registers", 0x12000000, 0x2000},
        {"the scratchpad", 0x70000000, 0x4000},
    };
    for (const auto &region : regions) {
        if (!reserve(region.base, region.size, true))
            Port_GiveUp(nullptr, "cannot reserve %s at 0x%08X (error %lu)", region.name, region.base,
                        static_cast<unsigned long>(errno));
    }
}

LowList *lowList(u64 length)
{
    LowList *end = sLowList + sLowSizes;
    LowList *list = std::find_if(sLowList, end, [=](const LowList &l) { return l.length == length; });
    return list == end ? nullptr : list;
}

LowHeader *lowBlock(u64 place)
{
    return static_cast<LowHeader *>(pointer(place));
}

// Before the arena is taken both bounds are 0, so no address passes.
bool isLow(u64 place)
{
    return place >= sLowArena && place < sLowNext;
}

LowHeader *lowTakeFree(u64 length)
{
    LowList *list = lowList(length);
    if (!list || !list->first)
        return nullptr;
    LowHeader *block = lowBlock(list->first);
    // The link must be read before Port_LowAlloc clears the block.
    list->first = block->content.data.address();
    return block;
}

LowHeader *lowTakeNew(u64 length, u64 size)
{
    const u64 end = sLowArena + kLowRegionSize;
    if (end - sLowNext < length)
        Port_GiveUp(nullptr, "no memory below 4 GB for %zu bytes", static_cast<std::size_t>(size));
    const u64 block = sLowNext;
    sLowNext += length;
    if (sLowNext > sLowCommitted) {
        const u64 more = std::min(roundUp(sLowNext - sLowCommitted, kLowCommitStep), end - sLowCommitted);
        if (!Memory_Commit(pointer(sLowCommitted), more))
            Port_GiveUp(nullptr, "no memory for the port's own blocks");
        sLowCommitted += more;
    }
    return lowBlock(block);
}

} // namespace

void Port_ReserveMemory()
{
    if (!sLowArena)
        low_region_take();
    reserveHeap();
    reserveRegisters();
}

void *Port_LowAlloc(u64 size)
{
    const std::lock_guard lock(sLowLock);
    if (!sLowArena)
        low_region_take();
    // A size beyond the region must not wrap round to a small block.
    const u64 whole = std::min(size, kLowRegionSize) + sizeof(LowHeader);
    // Lengths are multiples of 256 up to 4096 and multiples of 4096 above: with the header, 100
    // bytes take 256 and 5000 take 8192. Fewer distinct lengths make a freed block likelier to fit
    // again.
    u64 length = roundUp(whole, 256);
    if (length > 4096)
        length = roundUp(whole, 4096);

    LowHeader *block = lowTakeFree(length);
    if (!block)
        block = lowTakeNew(length, size);
    std::memset(block, 0, length);
    block->length = static_cast<u32>(length);
    // A block in use points to its own data; one on a free list points to another header or holds
    // 0. Port_LowFind tells them apart by this.
    block->content = {block + 1, static_cast<i32>(size), 0};
    return block + 1;
}

void Port_LowFree(void *memory)
{
    if (!memory)
        return;
    // The pointer must be the very one that Port_LowAlloc returned, since the header is looked for
    // 16 bytes before it.
    LowHeader *block = static_cast<LowHeader *>(memory) - 1;
    const std::lock_guard lock(sLowLock);
    LowList *list = lowList(block->length);
    if (!list && sLowSizes < static_cast<i32>(std::size(sLowList))) {
        list = &sLowList[sLowSizes++];
        *list = {block->length, 0};
    }
    // With all lists in use for other lengths, the block is never used again.
    if (list) {
        block->content = {Ref<void>::at(static_cast<u32>(list->first)), 0, 0};
        list->first = address(block);
    }
}

DataBlock *Port_LowFind(const void *data)
{
    const std::lock_guard lock(sLowLock);
    if (!isLow(address(data)))
        return nullptr;
    // A rollback may have put other blocks in its place.
    const auto found = [=] {
        LowHeader *block = lowBlock(sLowFound);
        return block->content.data == block + 1 && block->content.holds(data);
    };
    // The range is checked first, because sLowFound starts at 0 and may lie beyond sLowNext after
    // a rollback. The walk goes block by block from the start; when it reaches sLowNext, no block
    // holds the address and the result is null.
    if (!isLow(sLowFound) || !found()) {
        sLowFound = sLowArena;
        while (isLow(sLowFound) && !found())
            sLowFound += lowBlock(sLowFound)->length;
    }
    return isLow(sLowFound) ? &lowBlock(sLowFound)->content : nullptr;
}

bool Port_IsLow(const void *data)
{
    return isLow(address(data));
}

u32 Port_LowRegionSize()
{
    return kLowRegionSize;
}

void *Port_GameBigAlloc(i32 size)
{
    // A negative size becomes a huge unsigned one, which ends the process instead of yielding a
    // small block.
    return Port_LowAlloc(static_cast<u64>(i64{size}));
}

i32 Port_GameBigFree(void *block)
{
    if (!sLowArena || address(block) < sLowArena || address(block) >= sLowArena + kLowRegionSize)
        return 0;
    Port_LowFree(block);
    return 1;
}

void *Port_Malloc(u32 size)
{
    const u32 block = (sHeapNext + 15) / 16 * 16;
    // Comparing with the space left can't overflow, as block + size could. The heap's end is a
    // multiple of 16, so rounding up never passes it.
    if (size > sHeapEnd - block)
        Port_GiveUp(nullptr, "malloc(0x%X) does not fit in the game heap", size);
    sHeapNext = block + size;
    return pointer(block);
}

void Port_HeapRegion(u64 *start, u32 *size)
{
    *start = sHeapEnd - kHeapSize;
    *size = kHeapSize;
}

i32 Port_StateExtra(void *addresses[], u64 sizes[], i32 capacity)
{
    if (capacity < 4 || !sLowArena)
        return 0;
    // The free lists run through the block headers, so lists and blocks must be saved and restored
    // together. The last size changes with sLowNext.
    const struct {
        void *address;
        u64 size;
    } ranges[] = {
        {&sLowNext, sizeof(sLowNext)},
        {sLowList, sizeof(sLowList)},
        {&sLowSizes, sizeof(sLowSizes)},
        {pointer(sLowArena), sLowNext - sLowArena},
    };
    i32 count = 0;
    for (const auto &range : ranges) {
        addresses[count] = range.address;
        sizes[count++] = range.size;
    }
    return count;
}

void *Port_GameStackTop()
{
    return sGameStackTop;
}

void Port_SetGameStackTop(void *top)
{
    sGameStackTop = top;
}

void *Port_ReserveGameStack()
{
    // The lowest page stays out of reach, so that running past the end doesn't write into what lies below.
    const u64 base = reserveInHole(kStackSize, false);
    if (!base || !Memory_Commit(pointer(base + kStackGuard), kStackSize - kStackGuard))
        return nullptr;
    // For a hole at 0x30000000 the usable stack spans 0x30001000 to 0x31000000, and the upper end
    // is returned because the stack grows down.
    return pointer(base + kStackSize);
}
