/*
 * Hands out battle memory from numbered arenas, each filled from its start. Init cuts the first
 * nine from one block and adds two for each fighter beyond the second. BtlPool_Alloc moves a mark
 * forward and BtlPool_Reset puts it back; single blocks aren't returned. A request that doesn't
 * fit gets a block of its own, chained to its arena.
 */
#include "objects/pool.h"

#include "battle/tag.h"
#include "core/memory_map.h"
#include "core/ref.h"
#include "core/start/exit.h"
#include "sys/heap.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <iterator>
#include <numeric>

namespace {

// What no longer fits into an arena has blocks of its own.
struct alignas(16) Spill {
    Ref<Spill> next;
};

struct Arena {
    Ref<u8> base;
    u32 capacity;
    // Counts spilled requests too, so it can exceed the capacity.
    u32 used;
    Ref<Spill> spills;
};

// For every two fighters. They lie in one block.
constexpr u32 kSizes[] = {40960, 1126400, 122880, 5120, 102400, 102400, 1024, 102400, 102400};
// Each size is a multiple of 32, so arenas laid end to end keep the alignment of their block.
constexpr u32 kUnitSize = std::accumulate(std::begin(kSizes), std::end(kSizes), 0u);

// Two more for each fighter from the third on.
constexpr i32 kFirstExtra = std::size(kSizes);
constexpr i32 kExtraSize = 0x80000;

constexpr i32 kExitPool = 3;

} // namespace

static Arena sArenas[kBtlPools];
static i32 sCurrentArena;

static Arena *checked(i32 pool)
{
    if (0 <= pool && pool < kBtlPools)
        return &sArenas[pool];
    std::fprintf(stderr, "tag pool: invalid slot %d\n", pool);
    Port_Exit(kExitPool);
}

static Ref<u8> allocBlock(i32 size)
{
    if (TagBattle_Active())
        return static_cast<u8 *>(Port_GameBigAlloc(size));
    void *block = Heap_Alloc(size, 32, 0, kHeapAnyRegion);
    return static_cast<u8 *>(std::memset(block, 0, static_cast<u32>(size)));
}

static void freeSpills(Arena *arena)
{
    while (Spill *spill = arena->spills) {
        // Read before the block that holds it is freed.
        arena->spills = spill->next;
        Heap_Free(spill);
    }
}

static u8 *allocSpill(Arena *arena, u32 size)
{
    auto *spill = static_cast<Spill *>(Port_GameBigAlloc(static_cast<i32>(sizeof(Spill) + size)));
    spill->next = arena->spills;
    arena->spills = spill;
    return reinterpret_cast<u8 *>(spill + 1);
}

void BtlPool_Init(i32)
{
    const i32 fighters = TagBattle_Count();
    // Rounded up: 2 fighters need one unit, 3 or 4 need two.
    const u32 units = static_cast<u32>(fighters + 1) / 2;
    sCurrentArena = 0;
    std::fill(std::begin(sArenas), std::end(sArenas), Arena{});
    u8 *next = allocBlock(static_cast<i32>(units * kUnitSize));
    for (i32 i = 0; i < kFirstExtra; i++) {
        sArenas[i] = {next, units * kSizes[i], 0, nullptr};
        next += sArenas[i].capacity;
    }
    // Four fighters fill arenas 9 to 12. Those not filled keep capacity 0, which BtlPool_Alloc
    // takes as a reason to exit.
    for (i32 i = 0; i < 2 * (fighters - 2); i++)
        sArenas[kFirstExtra + i] = {static_cast<u8 *>(Port_GameBigAlloc(kExtraSize)), kExtraSize, 0, nullptr};
}

void BtlPool_Term()
{
    for (Arena &arena : sArenas)
        freeSpills(&arena);
    Heap_Free(sArenas[0].base); // with the others of its block
    for (i32 i = kFirstExtra; i < kBtlPools; i++)
        Heap_Free(sArenas[i].base);
    std::fill(std::begin(sArenas), std::end(sArenas), Arena{});
}

i32 BtlPool_GetCurrent()
{
    return sCurrentArena;
}

void BtlPool_SetCurrent(i32 pool)
{
    // Just remembered here: BtlPool_Alloc goes by its own argument.
    sCurrentArena = pool;
}

void *BtlPool_Alloc(i32 pool, u32 size)
{
    Arena *arena = checked(pool);
    const u32 rounded = (size + 31) & ~31u;
    // The sum is made in 64 bits so that it can't wrap round and seem to fit.
    const bool fits = u64{arena->used} + rounded <= arena->capacity;
    if (!arena->capacity) {
        std::fprintf(stderr, "tag pool overflow: slot %d used %u request %u capacity %u\n", pool, arena->used, rounded,
                     arena->capacity);
        Port_Exit(kExitPool);
    }
    // Only now: whoever emptied the arena still read what lay there.
    if (!arena->used)
        freeSpills(arena);
    u8 *block = fits ? arena->base + arena->used : allocSpill(arena, rounded);
    // After a spill the arena counts as full until it is reset. With 992 of 1024 bytes used, a
    // request for 64 spills and makes this 1056, so one for 32 then spills too.
    arena->used += rounded;
    return block;
}

u32 BtlPool_GetRoom(i32 pool)
{
    constexpr u32 kElsewhere = 1 << 20;
    const Arena *arena = checked(pool);
    // The minimum keeps the difference from wrapping below 0 after a spill. Outside a tag battle a
    // fixed 1048576 is reported, however full the arena is.
    return TagBattle_Active() ? arena->capacity - std::min(arena->used, arena->capacity) : kElsewhere;
}

void BtlPool_Reset(i32 pool)
{
    // Spills stay until the next BtlPool_Alloc from this pool, which also starts to hand out the
    // old bytes again.
    checked(pool)->used = 0;
}
