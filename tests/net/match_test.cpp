// Whole matches between two copies of the program.
#include "core/input/pad_record.h"
#include "tests/net/two_copies.h"
#include "tests/run/folder.h"
#include "tests/run/pad_tape.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <random>

namespace {

using namespace std::chrono_literals;

// Nothing paces the games, so a short delay is many blanks long.
constexpr BadNetworkLine kBad = {
    .loss = 20, .doubled = 5, .fastest = 1ms, .slowest = 5ms, .silence = 100ms, .hasStranger = true};

// The players choose somebody, or a whole team, and then fight without any sense.
class Players {
public:
    explicit Players(u32 seed) : random_(seed) {}

    void press(u32 blank, PadRecord *pad)
    {
        constexpr u32 kSelect = 1710, kFight = kSelect + 2000, kPressEvery = 20;
        if (blank >= kFight)
            fight(pad);
        else if (blank >= kSelect && blank % kPressEvery == 0)
            pad->buttons = static_cast<u16>(~choice(blank / kPressEvery));
        else if (blank % kPressEvery == 3)
            pad->buttons = 0xFFFF;
    }

private:
    PadButton choice(u32 press)
    {
        constexpr PadButton kDirections[] = {kPadRight, kPadDown, kPadLeft};
        if (press % 12 == 11)
            return kPadStart;
        return press % 2 ? kDirections[random_() % 3] : kPadCross;
    }

    void fight(PadRecord *pad)
    {
        if (random_() % 8)
            return;
        const u16 seldom = random_() % 100 ? kPadStart | kPadSelect : 0;
        pad->buttons = static_cast<u16>(random_() | random_() | seldom);
        pad->leftX = static_cast<u8>(random_());
        pad->leftY = static_cast<u8>(random_());
    }

    std::mt19937 random_;
};

std::string writeFight(const std::string &path, u32 seed = 2)
{
    constexpr u32 kBlanks = 25000;
    Players players(seed);
    std::ofstream file(path, std::ios::binary);
    PadRecord pads[2] = {kNeutralPad, kNeutralPad};
    for (u32 blank = 0; blank < kBlanks; blank++) {
        for (PadRecord &pad : pads)
            players.press(blank, &pad);
        file.write(reinterpret_cast<const char *>(pads), sizeof pads);
    }
    return path;
}

// Fails where a battle was not the same for both. Returns how many blanks were.
i32 expectSameBattles(const NetCopy &one, const NetCopy &other)
{
    // The newest blanks may still have run with wrong guesses.
    constexpr i32 kGuessed = 40;
    i32 count = 0;
    if (one.blanks.empty() || other.blanks.empty())
        return 0;
    const i32 last = std::min(one.blanks.rbegin()->first, other.blanks.rbegin()->first) - kGuessed;
    for (const auto &[blank, state] : one.blanks) {
        const auto theirs = other.blanks.find(blank);
        if (blank > last)
            break;
        if (theirs == other.blanks.end() || theirs->second != state) {
            ADD_FAILURE() << "the games differ from blank " << blank << " on:\n"
                          << state << "\n"
                          << (theirs == other.blanks.end() ? "nothing" : theirs->second);
            break;
        }
        count++;
    }
    return count;
}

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
