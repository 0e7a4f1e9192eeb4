#include "core/memory_map.h"
#include "platform/write_watch.h"

#include <benchmark/benchmark.h>

#include <vector>

// A frame of online play: the game writes some pages of its heap, and the rollback asks which.
static void WriteWatch_Frame(benchmark::State &state)
{
    u64 start;
    u32 size;
    Port_HeapRegion(&start, &size);
    auto *heap = reinterpret_cast<u8 *>(start);
    std::vector<u32> pages(size / kPageSize);
    WriteWatch_Start(heap, size);
    const u64 written = static_cast<u64>(state.range(0));
    for (auto _ : state) {
        for (u64 i = 0; i < written; i++)
            heap[i * 13 % pages.size() * kPageSize]++;
        benchmark::DoNotOptimize(WriteWatch_Take(heap, size, pages.data()));
    }
}
BENCHMARK(WriteWatch_Frame)->Arg(0)->Arg(500);
