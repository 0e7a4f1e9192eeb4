#include "core/real.h"

#include <benchmark/benchmark.h>

static void Real_Add(benchmark::State &state)
{
    Real sum = 0.5_r;
    for (auto _ : state) {
        sum += 0.001_r;
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(Real_Add);

BENCHMARK_MAIN();
