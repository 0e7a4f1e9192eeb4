#include "tests/net/two_copies.h"

#include <benchmark/benchmark.h>

#include <cstdio>
#include <cstdlib>
#include <string_view>

using namespace std::chrono_literals;

namespace {

// From the character select on, the games keep their pace.
constexpr i32 kFirstBlank = 1709, kLastBlank = 2400;
constexpr double kSeconds = (kLastBlank - kFirstBlank) / 60.0;

double waitedPerBlank(const NetCopy &copy)
{
    double milliseconds = 0;
    const size_t line = copy.run.errors.rfind("net: blank 2400:");
    if (line != std::string::npos)
        std::sscanf(copy.run.errors.c_str() + line, "net: blank 2400: waited for the other player %lf", &milliseconds);
    return milliseconds;
}

// Blanks that came later than the pace wants: a player sees them.
i32 lateBlanks(const NetCopy &copy)
{
    constexpr std::string_view kMark = " ms apart, ";
    i32 count = 0;
    for (size_t place = 0; (place = copy.run.errors.find(kMark, place)) != std::string::npos;)
        count += std::atoi(copy.run.errors.c_str() + (place += kMark.size()));
    return count;
}

} // namespace

// Over a line with a round trip of 60 ms, where each blank waits for the other player's input. The smallest delay
// without late blanks is the one to play with. A game that is a little ahead of the other still waits then, but always
// for the same time.
static void Match_Waits(benchmark::State &state)
{
    for (auto _ : state) {
        BadNetwork network({.fastest = 30ms, .slowest = 30ms});
        const auto [host, joiner] = play({.environment = {{"KLW_NET_SESSION", "1"},
                                                          {"KLW_NET_DELAY", std::to_string(state.range(0))},
                                                          {"KLW_PACED", "1"},
                                                          {"KLW_GS_VERBOSE", "1"}},
                                          .until = "net: blank 2400:"},
                                         network);
        state.SetIterationTime((waitedPerBlank(host) + waitedPerBlank(joiner)) / 2 / 1000);
        state.counters["late_blanks"] = lateBlanks(host) + lateBlanks(joiner);
        state.counters["packets_per_second"] = network.packets() / kSeconds / 2;
        state.counters["bytes_per_second"] = static_cast<double>(network.bytes()) / kSeconds / 2;
    }
}
BENCHMARK(Match_Waits)
    ->ArgName("delay")
    ->DenseRange(0, 4)
    ->UseManualTime()
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);
