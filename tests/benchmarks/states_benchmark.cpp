#include "tests/run/program.h"

#include <benchmark/benchmark.h>

#include <cstdio>

namespace {

struct BlankTimes {
    double silent, shown, saving, restoring; // in milliseconds
};

// What the program's own test says of the last 600 vertical blanks of a battle between computers.
BlankTimes measureBattle(bool isTagBattle)
{
    std::map<std::string, std::string> environment = {
        {"KLW_DATA", kSampleData},   {"KLW_GS", "none"},         {"KLX_RENDER_TEST", "1"}, {"KLW_SYNCTEST", "900"},
        {"KLW_SYNCTEST_DEPTH", "8"}, {"KLW_SYNCTEST_ROLL", "1"}, {"KLW_GS_VERBOSE", "1"},
    };
    if (isTagBattle)
        environment.insert({{"KLW_TAG", "55"}, {"KLX_TAG_VIDEO_TEST", "1"}});
    else
        environment.insert({{"KLW_DEMO", "1"}, {"KLX_NATIVE_DUEL_TEST", "1"}});
    const ProgramRun run = runProgram({.program = kGame, .environment = environment, .until = "sync: 1800 blanks"});

    BlankTimes times = {};
    const size_t line = run.errors.rfind("sync:   per blank");
    if (line != std::string::npos) {
        std::sscanf(run.errors.c_str() + line,
                    "sync:   per blank: re-run without output %lf ms, with output %lf ms; saving the state %lf ms, "
                    "restoring it %lf ms",
                    &times.silent, &times.shown, &times.saving, &times.restoring);
    }
    return times;
}

} // namespace

// Online play corrects the past: it goes back eight blanks and runs them again, saving each. All must fit into one
// blank of 16.7 ms.
static void States_EightBlanksAgain(benchmark::State &state)
{
    for (auto _ : state) {
        const BlankTimes times = measureBattle(state.range(0) > 2);
        if (!times.silent) {
            state.SkipWithError("the battle gave no figures");
            return;
        }
        state.SetIterationTime((times.restoring + 8 * (times.silent + times.saving)) / 1000);
        state.counters["blank_ms"] = times.silent;
        state.counters["saving_ms"] = times.saving;
        state.counters["going_back_ms"] = times.restoring;
    }
}
BENCHMARK(States_EightBlanksAgain)
    ->ArgName("fighters")
    ->Arg(2)
    ->Arg(10)
    ->UseManualTime()
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);
