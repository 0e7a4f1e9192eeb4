// The same input gives the same bits: in each run of the program, and after going back.
#include "tests/net/two_copies.h"
#include "tests/run/folder.h"
#include "tests/run/program.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <sstream>

namespace {

using testing::HasSubstr;

// A battle of two computers.
const std::map<std::string, std::string> kBattle = {
    {"KLW_DATA", kSampleData}, {"KLW_GS", "none"}, {"KLW_DEMO", "1"}, {"KLX_RENDER_TEST", "1"}};

struct LogLine {
    i32 blank;
    std::string state; // its hash, then what the battle is like
};

// The number is read first, and the rest of the line, with its leading space, becomes the state.
// The log needs at least one line, since the last one is dropped.
std::vector<LogLine> readStates(const TestFolder &folder)
{
    std::vector<LogLine> lines;
    std::istringstream log(folder.read("states"));
    for (LogLine line; log >> line.blank && std::getline(log, line.state);)
        lines.push_back(line);
    lines.pop_back(); // it may be cut off
    return lines;
}

// The state at each vertical blank, until the battle's clock shows this and some blanks more.
std::vector<LogLine> logStates(const std::string &clock)
{
    const TestFolder folder;
    std::map<std::string, std::string> environment = kBattle;
    environment["KLW_HASH"] = folder / "states";
    environment["KLW_AT"] = clock;
    // The space at the end keeps a clock of 400 from matching 4000.
    const std::string lastWords = "klw: tick " + clock + " ";
    const ProgramRun run =
        runProgram({.program = kGame, .environment = environment, .folder = folder / "", .until = lastWords});
    EXPECT_THAT(run.output, HasSubstr(lastWords)) << run.errors;
    return readStates(folder);
}

TEST(States, TwoRunsOfABattleAreTheSame)
{
    const std::vector<LogLine> first = logStates("400");
    const std::vector<LogLine> second = logStates("400");
    // The runs are stopped from outside and not at the same blank, so only the part that both have
    // is compared.
    const size_t count = std::min(first.size(), second.size());
    // Without a minimum, two logs that are almost empty would count as equal.
    ASSERT_GT(count, 1000u);
    for (size_t i = 0; i < count; i++)
        ASSERT_EQ(first[i].state, second[i].state) << "blank " << first[i].blank;
}

// From the loading screen on.
TEST(States, ABattleGoesBackEightBlanksAndOnAsBefore)
{
    constexpr char kResult[] = "sync: 600 blanks each run twice, rewinding 8 at a time; 0 ended differently\n";
    std::map<std::string, std::string> environment = kBattle;
    environment.insert({{"KLW_SYNCTEST", "180"}, {"KLW_SYNCTEST_DEPTH", "8"}, {"KLW_SYNCTEST_ROLL", "1"}});
    // Waits for the very line that is expected. If even one blank ends differently, the line never
    // comes and the check below shows what the game said instead.
    const ProgramRun run = runProgram({.program = kGame, .environment = environment, .until = kResult});
    EXPECT_THAT(run.errors, HasSubstr(kResult));
}

TEST(States, AfterASessionThePlayersGameGoesOn)
{
    const TestFolder folder;
    BadNetwork network;
    TwoCopies copies = {.environment = kBattle, .isInProgram = true, .until = "klw: tick 40 "};
    copies.environment["KLW_AT"] = "40";
    // Only the host writes its states. It leaves the session after 50 blanks and then has to go on
    // with the battle that it had before.
    copies.host = {{"KLW_SESSION_LEAVE", "50"}, {"KLW_HASH", folder / "states"}};
    const auto [host, joiner] = play(copies, network);
    EXPECT_THAT(host.run.output, HasSubstr(copies.until)) << host.run.errors;

    const std::vector<LogLine> lines = readStates(folder);
    constexpr size_t kAskedAfter = 300;
    constexpr size_t kSession = 50;
    ASSERT_GT(lines.size(), kAskedAfter + kSession);
    EXPECT_EQ(lines[kAskedAfter].blank, 1);
    EXPECT_EQ(lines[kAskedAfter].state, lines[0].state);
    EXPECT_EQ(lines[kAskedAfter + kSession - 1].blank, kSession);
    EXPECT_EQ(lines[kAskedAfter + kSession].blank, kAskedAfter + 1);
}

} // namespace
