// Whole matches between two copies of the program.
#include "tests/net/players.h"
#include "tests/net/two_copies.h"
#include "tests/run/folder.h"
#include "tests/run/pad_tape.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

namespace {

using namespace std::chrono_literals;

// Nothing paces the games, so a short delay is many blanks long.
constexpr BadNetworkLine kBad = {
    .loss = 20, .doubled = 5, .fastest = 1ms, .slowest = 5ms, .silence = 100ms, .hasStranger = true};

struct MatchWay {
    const char *name;
    const char *until;
    std::map<std::string, std::string> environment;
};

class Match : public testing::TestWithParam<MatchWay> {};

TEST_P(Match, IsTheSameForBothOverABadLine)
{
    const TestFolder folder;
    BadNetwork network(kBad);
    TwoCopies copies = {.environment = GetParam().environment, .until = GetParam().until};
    copies.environment["KLW_NET_SCRIPT"] = writeFight(folder / "script");
    const auto [host, joiner] = play(copies, network);
    EXPECT_GT(expectSameBattles(host, joiner), 1000) << host.run.errors << joiner.run.errors;
}

// KLX_MATCH_BLANKS plays for so many blanks of battles, one match after the other.
TEST(LongMatches, AreTheSameForBoth)
{
    const char *wanted = std::getenv("KLX_MATCH_BLANKS");
    if (!wanted)
        GTEST_SKIP() << "by hand only";
    i32 blanks = 0;
    constexpr const char *kRules[] = {"0x400", "0x401", "0x402"}; // single battles, teams, teams by points
    for (u32 seed = 1; blanks < std::atoi(wanted) && !HasFailure(); seed++) {
        const TestFolder folder;
        BadNetwork network(kBad, seed);
        const auto [host, joiner] = play({.environment = {{"KLW_NET_SESSION", "1"},
                                                          {"KLW_NET_RULES", kRules[seed % 3]},
                                                          {"KLW_NET_ROLLBACK", seed % 4 ? "8" : "0"},
                                                          {"KLW_NET_SCRIPT", writeFight(folder / "script", seed)}},
                                          .until = "vb   20000 ",
                                          .limit = std::chrono::minutes(10)},
                                         network);
        const i32 same = expectSameBattles(host, joiner);
        std::printf("match %u: %d blanks, until %d\n", seed, same,
                    host.blanks.empty() ? 0 : host.blanks.rbegin()->first);
        blanks += same;
        if (HasFailure())
            std::fputs((host.run.errors + joiner.run.errors).c_str(), stderr);
    }
}

// A killed game says no goodbye.
TEST(MatchEnd, AfterTheOtherGameWasKilledThePlayersOwnGoesOn)
{
    const TestFolder folder;
    BadNetwork network;
    TwoCopies copies = {.environment = {{"KLW_NET_SCRIPT", writeFight(folder / "script")}},
                        .joiner = {{"KLW_PAD_PLAY", PadTape().wait(1000).write(folder / "pads")}},
                        .isInProgram = true,
                        .until = "vb    2700 ",
                        .joinerUntil = "the recorded input has ended"};
    const auto [host, joiner] = play(copies, network);
    EXPECT_TRUE(joiner.said("The connection to the other player was lost.")) << joiner.run.errors;
    EXPECT_TRUE(joiner.said("the recorded input has ended")) << joiner.run.errors;
}

constexpr char kDemoEnds[] = "vb    2000 ", kFightEnds[] = "vb    4000 ";
const MatchWay kWays[] = {
    {"PlainWaiting", kDemoEnds, {{"KLW_DEMO", "1"}}},
    {"PlainRollback", kDemoEnds, {{"KLW_DEMO", "1"}, {"KLW_NET_ROLLBACK", "8"}}},
    {"MenuWaiting", kFightEnds, {{"KLW_NET_SESSION", "1"}}},
    {"MenuRollback", kFightEnds, {{"KLW_NET_SESSION", "1"}, {"KLW_NET_ROLLBACK", "8"}}},
    {"MenuAdaptive", kFightEnds, {{"KLW_NET_SESSION", "1"}, {"KLW_NET_ROLLBACK", "auto"}, {"KLW_NET_DELAY", "auto"}}},
};

INSTANTIATE_TEST_SUITE_P(Ways, Match, testing::ValuesIn(kWays),
                         [](const testing::TestParamInfo<MatchWay> &way) { return way.param.name; });

} // namespace
