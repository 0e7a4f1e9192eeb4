#include "tests/random/random_disc.h"

#include "tests/disc/draw.h"
#include "tests/run/pad_tape.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdio>
#include <sstream>

namespace {

// What a program has to say when data don't fit.
bool complains(const ProgramRun &run)
{
    for (const char *complaint : {"file not found", "damaged", "tag pool", "runtime error"}) {
        if (run.errors.find(complaint) != run.errors.npos)
            return true;
    }
    return false;
}

std::string describe(const ProgramRun &run)
{
    return "exit code " + std::to_string(run.exitCode) + "\n" + run.output + run.errors;
}

} // namespace

RandomDisc::RandomDisc(u32 seed, const std::string &themes) : seed_(seed)
{
    std::vector<std::string> arguments = {path_, kSampleData, std::to_string(seed)};
    std::istringstream names(themes);
    for (std::string name; names >> name;)
        arguments.push_back(name);
    const ProgramRun run = runProgram({.program = kDiscWriter, .arguments = arguments});
    EXPECT_EQ(run.exitCode, 0) << run.errors;
    description_ = run.output;
}

std::vector<RandomDisc::Theme> RandomDisc::themes() const
{
    std::vector<Theme> themes;
    std::istringstream lines(description_);
    for (std::string line; std::getline(lines, line);) {
        const std::size_t colon = line.find(':');
        i32 changes;
        if (colon != line.npos && std::sscanf(line.c_str() + colon, ": %d changes", &changes) == 1)
            themes.push_back({line.substr(0, colon), changes});
    }
    return themes;
}

ProgramRun RandomDisc::fight(const std::string &name, u32 later) const
{
    return runProgram({.program = "/proc/self/exe",
                       .environment = {{"KLX_TEST_DATA", path_},
                                       {"KLX_RANDOM_SEED", std::to_string(seed_ + later)},
                                       {"KLX_RENDER_TEST", "1"},
                                       {"KLX_TEST_EFFECT_CAPACITY", "1"}},
                       .arguments = {"--gtest_also_run_disabled_tests", "--gtest_filter=RandomFight.DISABLED_" + name},
                       .folder = folder_.path(),
                       .limit = kPatience});
}

std::string RandomDisc::playMenus(u32 later) const
{
    constexpr i32 kSteps[] = {1, 4, 6, 13, 14, 18, 20, 23, 24, 33, 38, 39, 44, 48, 53, 60, 62, 70, 80};
    constexpr PadButton kButtons[] = {kPadCross, kPadCross, kPadCross,  kPadStart,  kPadUp,      kPadDown,
                                      kPadLeft,  kPadRight, kPadSquare, kPadCircle, kPadTriangle};
    constexpr char kEnd[] = "the recorded input has ended";
    constexpr i32 kPresses = 400, kLongestWait = 40;

    Draw draw(seed_ + later);
    PadTape pads;
    for (i32 i = 0; i < kPresses; i++)
        pads.press(draw.any(kButtons)).wait(draw.between(1, kLongestWait));
    folder_.write("settings", "skip_logos=1\nskip_intro=1\nskip_copyright=1\n");
    const ProgramRun run = runProgram({.program = kGame,
                                       .environment = {{"KLW_DATA", path_},
                                                       {"KLW_SAVES", folder_ / "saves"},
                                                       {"KLW_SETTINGS", folder_ / "settings"},
                                                       {"KLW_PAD_PLAY", pads.write(folder_ / "pads")},
                                                       {"KLX_TEST_MODE", std::to_string(draw.any(kSteps))},
                                                       {"KLW_GS", "none"},
                                                       {"KLW_NOSOUND", "1"}},
                                       .folder = folder_.path(),
                                       .until = kEnd,
                                       .limit = kPatience});
    const bool hasEnded = run.exitCode == -SIGKILL && run.errors.find(kEnd) != run.errors.npos;
    return !hasEnded || complains(run) ? describe(run) : "";
}

std::string RandomDisc::play(const std::string &what, u32 later) const
{
    if (what == "Menus")
        return playMenus(later);
    const ProgramRun run = fight(what, later);
    return run.exitCode || complains(run) ? describe(run) : "";
}
