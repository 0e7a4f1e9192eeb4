/*
 * Times the arithmetic of Real and VuReal on 1024 pseudo-random numbers. run gives neighbouring
 * pairs to an operation and folds the bits of the results together, so none of them can be dropped
 * and no operation waits for another's result. Real_AddInTurn chains its sums instead.
 */
#include "core/math/library.h"
#include "core/vu_real.h"

#include <benchmark/benchmark.h>

#include <array>
#include <random>

namespace {

// Sizes and signs as in a battle, and every tenth number a zero.
std::array<Real, 1024> someNumbers()
{
    // The fixed seed gives the same numbers in each run, so figures can be compared.
    std::mt19937 random(1);
    std::array<Real, 1024> numbers;
    for (Real &number : numbers) {
        const u32 bits = static_cast<u32>(random());
        // The mask keeps sign and fraction, and the exponent field becomes 120 to 135: sizes from
        // 1/128 to just below 512.
        number = Real::fromBits(bits % 10 == 0 ? 0 : (bits & 0x807FFFFF) | (120 + random() % 16) << 23);
    }
    return numbers;
}

template <class Number, class Operation>
void run(benchmark::State &state, Operation operation)
{
    const std::array<Real, 1024> numbers = someNumbers();
    u32 all = 0;
    for (auto _ : state) {
        for (std::size_t i = 1; i < numbers.size(); i++)
            all ^= operation(Number(numbers[i - 1]), Number(numbers[i])).bits();
        benchmark::DoNotOptimize(all);
    }
    // Neighbours overlap, so 1024 numbers make 1023 operations.
    state.SetItemsProcessed(static_cast<i64>(state.iterations() * (numbers.size() - 1)));
}

void Real_Add(benchmark::State &state)
{
    run<Real>(state, [](Real a, Real b) { return a + b; });
}
BENCHMARK(Real_Add);

void Real_Multiply(benchmark::State &state)
{
    run<Real>(state, [](Real a, Real b) { return a * b; });
}
BENCHMARK(Real_Multiply);

void Real_Divide(benchmark::State &state)
{
    // Some divisors are zero, because someNumbers mixes zeros in.
    run<Real>(state, [](Real a, Real b) { return a / b; });
}
BENCHMARK(Real_Divide);

void VuReal_Add(benchmark::State &state)
{
    run<VuReal>(state, [](VuReal a, VuReal b) { return a + b; });
}
BENCHMARK(VuReal_Add);

// Each sum needs the one before it.
void Real_AddInTurn(benchmark::State &state)
{
    const std::array<Real, 1024> numbers = someNumbers();
    Real sum = 0.0_r;
    for (auto _ : state) {
        for (Real number : numbers)
            sum += number;
        benchmark::DoNotOptimize(sum);
    }
    state.SetItemsProcessed(static_cast<i64>(state.iterations() * numbers.size()));
}
BENCHMARK(Real_AddInTurn);

void Real_Sine(benchmark::State &state)
{
    run<Real>(state, [](Real a, Real) { return Port_sinf(a); });
}
BENCHMARK(Real_Sine);

} // namespace

BENCHMARK_MAIN();
